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
    const CString& GetReason() const { return m_strReason; }    // of the failure, if the scanner tells any
    bool IsStopped() const { return m_bStopped; }               // by the person

private:
    CString m_strFolder;
    CString m_szTestScanFile;
    CString m_strReason;
    bool m_bStopped = false;
};
