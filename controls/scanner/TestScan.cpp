/*
 * Runs one scan into a private temporary folder and keeps the path of the resulting page, or the
 * reason for its failure. The constructor does the whole work: it makes the folder, connects an
 * event sink to the scanner, scans, disconnects and then looks for the file. During the scan the
 * sink ends a feeder's run after one sheet and collects error text under a lock. The destructor
 * removes the folder with its content.
 */
#include "controls/scanner/TestScan.h"

#include "controls/scanner/ScannerTrace.h"
#include "frame/control/Platform.h"
#include "platform/com/Connect.h"

#include <filesystem>
#include <mutex>

namespace {

// Stops a feeder after its first sheet, and hears why a scan has failed. The scanner may call it on any
// thread.
class CCoSink final : public ground::Object<IScannerEvents> {
public:
    explicit CCoSink(const IScanner* pScanner) : m_pScanner(pScanner) {}

    HRESULT ScanStarted(IScanner* pSender, LONG nSource, BSTR path) override { return S_OK; }
    HRESULT ScanFinished(IScanner* pSender, LONG nPages, HRESULT result) override { return S_OK; }
    HRESULT StatusChanged(IScanner* pSender, LONG nStatus, LONG nPercent, BSTR text) override {
        const std::lock_guard guard(m_lock);
        // Events of another scanner are ignored. A failing HRESULT is negative, so ordinary states
        // leave the reason alone; a later failure replaces an earlier one.
        if (pSender == m_pScanner && FAILED(nStatus))
            m_strReason = text;
        return S_OK;
    }
    HRESULT PageScanned(IScanner* pSender, LONG nPage, VARIANT_BOOL* pbContinue) override {
        TRACE_MESSAGE(Detail, "CoSink.OnScanContinue.");
        if (pSender == m_pScanner && pbContinue)
            *pbContinue = VARIANT_FALSE;
        return S_OK;
    }

    // Returns a copy made under the lock, since a reference could be read while another thread
    // assigns the text.
    CString GetReason() const {
        const std::lock_guard guard(m_lock);
        return m_strReason;
    }

private:
    const IScanner* const m_pScanner; // only compared
    mutable std::mutex m_lock;
    CString m_strReason;
};

// Empty on failure. The system reserves names for files only, so the folder takes the place of one.
CString MakePrivateFolder() {
    WCHAR parent[MAX_PATH], name[MAX_PATH];
    // With 0 as its number, GetTempFileName creates the file to reserve the name. The file must go
    // before a folder can have that name, and CreateDirectory fails if something else has taken it
    // meanwhile.
    if (!GetTempPath(MAX_PATH, parent) || !GetTempFileName(parent, u"ZRT", 0, name) || !DeleteFile(name) ||
        !CreateDirectory(name, nullptr))
        return {};
    std::error_code ignored;
    std::filesystem::permissions(ground::nativePath(name), std::filesystem::perms::owner_all, ignored);
    return name;
}

} // namespace

CTestScan::CTestScan(CScannerSettings& settings) : m_strFolder(MakePrivateFolder()) {
    if (m_strFolder.IsEmpty()) {
        TRACE_MESSAGE(Error, "ScannerSettings.PerformTestScan: no temporary file could be made!");
        return;
    }
    const CComPtr<CCoSink> pSink = new CCoSink(settings.m_pScanner);
    DWORD dwCookie = 0;
    // Without the connection the scan still runs, but then no reason is heard and a feeder is not
    // stopped by the sink.
    const bool bConnected = SUCCEEDED(AtlAdvise(settings.m_pScanner, pSink, IID_IScannerEvents, &dwCookie));
    const HRESULT result = settings.PerformTestScan(m_strFolder + u"/scan.tmp");
    if (bConnected)
        AtlUnadvise(settings.m_pScanner, IID_IScannerEvents, dwCookie);
    m_bStopped = result == E_ABORT;
    // Fetched before the check for failure, because a failed scan is the very case that needs it.
    m_strReason = pSink->GetReason();
    if (FAILED(result))
        return;
    m_szTestScanFile = m_strFolder + u"/scan0001.tmp"; // sheets from a feeder are numbered
    std::error_code ignored;
    // A source that does not number its sheets has written to the name as given.
    if (!std::filesystem::exists(ground::nativePath(m_szTestScanFile.view()), ignored))
        m_szTestScanFile = m_strFolder + u"/scan.tmp";
}

CTestScan::~CTestScan() {
    std::error_code ignored;
    if (!m_strFolder.IsEmpty())
        std::filesystem::remove_all(ground::nativePath(m_strFolder.view()), ignored);
}
