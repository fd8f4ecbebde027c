// Dialogs made from templates, the exchange of data with their controls, property sheets, and the dialogs
// that every program shares.
#pragma once

#include "platform/dialogs/CommonDialog.h"
#include "platform/dialogs/Dialog.h"
#include "platform/dialogs/PropertySheet.h"
#include "platform/mfc/Wnd.h"

#include <vector>

class CDialog : public CWnd {
    DECLARE_DYNAMIC(CDialog)
public:
    CDialog() = default; // for modeless ones, which `Create` makes; also within a derived constructor
    explicit CDialog(UINT templateId, CWnd* parent = nullptr)
        : CDialog(MAKEINTRESOURCE(int(templateId)), parent) {}
    explicit CDialog(LPCWSTR templateName, CWnd* parent = nullptr)
        : m_lpszTemplateName(templateName), m_pParentWnd(parent) {}
    ~CDialog() override;

    using CWnd::Create;
    BOOL Create(UINT templateId, CWnd* parent = nullptr) {
        return Create(MAKEINTRESOURCE(int(templateId)), parent);
    }
    virtual BOOL Create(LPCWSTR templateName, CWnd* parent = nullptr);
    virtual INT_PTR DoModal(); // what EndDialog was given, -1 when the dialog couldn't be made
    void EndDialog(int result);

    void GotoDlgCtrl(CWnd* control) { ::SendMessageW(m_hWnd, WM_NEXTDLGCTL, WPARAM(control->m_hWnd), 1); }
    void SetDefID(UINT id) { SendMessage(DM_SETDEFID, id); }

    virtual BOOL OnInitDialog(); // FALSE: it has set the focus itself
    virtual void OnOK();         // reads the data from the controls and closes the dialog
    virtual void OnCancel() { EndDialog(IDCANCEL); }
    BOOL PreTranslateMessage(MSG* message) override;
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) override;

protected:
    LPCWSTR m_lpszTemplateName = nullptr;
    CWnd* m_pParentWnd = nullptr;

    afx_msg LRESULT HandleInitDialog(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    HWND make(HWND owner);
};

// One exchange between members and controls, in the order of `DoDataExchange`.
class CDataExchange {
public:
    CDataExchange(CWnd* dialog, BOOL saveAndValidate)
        : m_bSaveAndValidate(saveAndValidate), m_pDlgWnd(dialog) {}
    BOOL m_bSaveAndValidate; // from the controls into the members
    CWnd* m_pDlgWnd;
    HWND PrepareCtrl(int id); // throws when the dialog has no such control
    HWND PrepareEditCtrl(int id);
    [[noreturn]] void Fail(); // focuses the last edit control and aborts the exchange

private:
    HWND m_lastEdit = nullptr;
};

void DDX_Control(CDataExchange* exchange, int id, CWnd& control);
void DDX_Text(CDataExchange* exchange, int id, CString& value);
void DDX_Text(CDataExchange* exchange, int id, int& value);

// ---- property sheets --------------------------------------------------------------------------------------

class CPropertyPage : public CDialog {
    DECLARE_DYNAMIC(CPropertyPage)
public:
    explicit CPropertyPage(UINT templateId, UINT captionId = 0); // without a caption the template's title

    PROPSHEETPAGE m_psp{}; // its flags may be changed before the run

    void SetModified(BOOL changed = TRUE);
    virtual BOOL OnSetActive() { return TRUE; }
    virtual BOOL OnKillActive(); // reads the data from the controls; FALSE keeps the page open
    virtual BOOL OnApply();
    virtual void OnReset() { OnCancel(); }
    virtual BOOL OnQueryCancel() { return TRUE; }
    void OnOK() override {}
    void OnCancel() override {}
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    CString m_strCaption;

private:
    static UINT prepare(HWND, UINT message, PROPSHEETPAGE* page);
};

class CPropertySheet : public CWnd {
    DECLARE_DYNAMIC(CPropertySheet)
public:
    explicit CPropertySheet(UINT captionId, CWnd* parent = nullptr, UINT firstPage = 0);
    explicit CPropertySheet(LPCWSTR caption, CWnd* parent = nullptr, UINT firstPage = 0);

    PROPSHEETHEADER m_psh{}; // its flags may be changed before the run

    void AddPage(CPropertyPage* page);
    void RemovePage(int index);
    int GetPageCount() const { return int(m_pages.size()); }
    CPropertyPage* GetPage(int index) const { return m_pages.at(size_t(index)); }
    int GetPageIndex(CPropertyPage* page) const;
    int GetActiveIndex() const;
    CPropertyPage* GetActivePage() const { return GetPage(GetActiveIndex()); }
    BOOL SetActivePage(int index);
    BOOL SetActivePage(CPropertyPage* page) { return SetActivePage(GetPageIndex(page)); }
    BOOL PressButton(int button) { return BOOL(SendMessage(PSM_PRESSBUTTON, WPARAM(button))); }
    void EndDialog(int result) { ::EndDialog(m_hWnd, result); }

    virtual INT_PTR DoModal();
    virtual BOOL OnInitDialog() { return TRUE; }
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    CWnd* m_pParentWnd = nullptr;
    CString m_strCaption;

    afx_msg LRESULT HandleInitDialog(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    std::vector<CPropertyPage*> m_pages;
};

// ---- dialogs that every program shares --------------------------------------------------------------------

class CFileDialog : public CDialog {
    DECLARE_DYNAMIC(CFileDialog)
public:
    // `filter`: pairs of text and patterns, separated by "|", with "||" at the end.
    explicit CFileDialog(BOOL open, LPCWSTR defaultExtension = nullptr, LPCWSTR fileName = nullptr,
                         DWORD flags = OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, LPCWSTR filter = nullptr,
                         CWnd* parent = nullptr);
    OPENFILENAME m_ofn{};
    INT_PTR DoModal() override;
    CString GetPathName() const { return m_ofn.lpstrFile; }

private:
    const BOOL m_open;
    std::u16string m_filter, m_extension;
    std::vector<WCHAR> m_file;
};

class CColorDialog : public CDialog {
    DECLARE_DYNAMIC(CColorDialog)
public:
    explicit CColorDialog(COLORREF initial = 0, DWORD flags = 0, CWnd* parent = nullptr);
    CHOOSECOLOR m_cc{};
    INT_PTR DoModal() override;
    COLORREF GetColor() const { return m_cc.rgbResult; }
    static COLORREF* GetSavedCustomColors(); // 16, kept while the program runs
};

class CPrintDialog : public CDialog {
    DECLARE_DYNAMIC(CPrintDialog)
public:
    explicit CPrintDialog(BOOL setupOnly,
                          DWORD flags = PD_ALLPAGES | PD_USEDEVMODECOPIES | PD_NOPAGENUMS |
                                        PD_HIDEPRINTTOFILE | PD_NOSELECTION,
                          CWnd* parent = nullptr);
    PRINTDLG m_pd{};
    INT_PTR DoModal() override;
    BOOL GetDefaults();    // the default printer, without showing anything
    HDC CreatePrinterDC(); // of the chosen printer, kept in `m_pd`
    CString GetDriverName() const { return name(&DEVNAMES::wDriverOffset); }
    CString GetDeviceName() const { return name(&DEVNAMES::wDeviceOffset); }
    CString GetPortName() const { return name(&DEVNAMES::wOutputOffset); }
    BOOL PrintRange() const { return (m_pd.Flags & PD_PAGENUMS) != 0; }
    BOOL PrintSelection() const { return (m_pd.Flags & PD_SELECTION) != 0; }

private:
    CString name(WORD DEVNAMES::*offset) const;
};
