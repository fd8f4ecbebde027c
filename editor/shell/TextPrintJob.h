// One print job of the editor, from the print dialog to the last page. The view prints each page; the job
// chooses them, drives the printer and shows the progress. Messages are dispatched between pages, so the
// caller holds a CLifeGuard of the view.
#pragma once

#include "platform/mfc/App.h"
#include "platform/mfc/Graphics.h"

#include <optional>
#include <vector>

class CEditorView;

class CTextPrintJob {
public:
    struct CRange {
        UINT nFirst, nLast; // counted from 1; downwards when the last is the smaller
    };

    CTextPrintJob(CEditorView& view, CString strAppName)
        : m_view(view), m_strAppName(std::move(strAppName)) {}
    void Run(std::optional<CRange> range); // with a range no dialog is shown

private:
    bool IsPrinterRefused();
    bool ChooseOutputFile();
    CString GetTitle() const;
    std::vector<UINT> GetPages(std::optional<CRange> range) const;
    UINT PrintDocument(const std::vector<UINT>& pages);
    bool PrintPage(UINT nPage, CWnd& progress);
    bool IsJobRestarted() const;

    CEditorView& m_view;
    const CString m_strAppName;
    CPrintInfo m_info;
    CDC m_printer;
    CString m_strOutputFile;
};
