/*
 * Lists the language names, selects the one the format already carries, and on OK turns the
 * selection into a format that sets a language and nothing else.
 */
#include "editor/dialogs/HLELanguageDlg.h"

#include "editor/dialogs/LanguageNames.h"
#include "editor/dialogs/ResourceIds.h"

static constexpr DWORD controlTopics[] = {IDC_LANGUAGE_LIST, 9351, IDOK, 9352, IDCANCEL, 9353, 0, 0};

BEGIN_MESSAGE_MAP(CHLELanguageDlg, CHLEDialog)
ON_LBN_DBLCLK(IDC_LANGUAGE_LIST, &CHLELanguageDlg::OnOK)
END_MESSAGE_MAP()

CHLELanguageDlg::CHLELanguageDlg(CHLEView* pView, CWnd* pParent)
    : CHLEDialog(IDD_HLE_LANGUAGE, {9350, controlTopics}, pView, pParent) {}

void CHLELanguageDlg::DoDataExchange(CDataExchange* pDX) { DDX_Control(pDX, IDC_LANGUAGE_LIST, m_list); }

BOOL CHLELanguageDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    // The language number travels as item data, so a row still finds its language if the list
    // sorts its names.
    for (int nLanguage = 0; nLanguage < HLE_LANGUAGE_COUNT; ++nLanguage)
        m_list.SetItemData(m_list.AddString(GetLanguageName(nLanguage)), DWORD_PTR(nLanguage));
    if (m_format.mask & LLE_CHAR_LANGUAGE)
        m_list.SetCurSel(
            m_format.language < 0 ? -1 : m_list.FindStringExact(-1, GetLanguageName(m_format.language)));
    return TRUE;
}

void CHLELanguageDlg::OnOK() {
    m_format.mask = 0;
    // Without a selection the mask stays 0, and OK then reports that no language was chosen.
    if (const int nItem = m_list.GetCurSel(); nItem >= 0)
        m_format = {.mask = LLE_CHAR_LANGUAGE, .language = int(m_list.GetItemData(nItem))};
    EndDialog(IDOK);
}
