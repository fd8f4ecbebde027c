// One page scanned for the preview. Its file lies in a private folder, which ends with this object together
// with whatever the scanner has put there.
#pragma once

#include "controls/scanner/ScannerSettings.h"

class CTestScan {
public:
    explicit CTestScan(CScannerSettings& settings); // returns when the scan is over
    ~CTestScan();
    CTestScan(const CTestScan&) = delete;
    CTestScan& operator=(const CTestScan&) = delete;

    const CString& GetFile() const { return m_szTestScanFile; } // empty after a failure

private:
    CString m_strFolder;
    CString m_szTestScanFile;
};
