/*
 * Edits the text and address of a link held in m_attr. The caller sets the attribute before the
 * run; OnInitDialog copies it into the two fields, and OnOK checks them and writes them back,
 * completing a changed address to a URL. In between, the text field mirrors the address as long as
 * the two agree, which m_strLastAddress keeps track of. The browse buttons offer a file or start
 * the default browser, whose path is looked up once on opening.
 */
#include "editor/dialogs/HLEHyperlinkDlg.h"

#include "editor/dialogs/HLEFileDialog.h"
#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"
#include "editor/view/CommandIds.h"
#include "editor/view/controls/EditorFonts.h"
#include "frame/control/Platform.h"
#include "platform/dialogs/Shell.h"
#include "toolkit/store/LLEText.h"

#include <algorithm>

namespace {

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_LINK_TEXT, 9322, IDC_LINK_ADDRESS, 9323, IDC_LINK_FILE, 9324, IDC_LINK_WEB, 9325, IDC_LINK_REMOVE, 9326,
    IDOK, 9327, IDCANCEL, 9328, 0, 0};
// clang-format on
constexpr DWORD insertTopic = 9320, editTopic = 9321;
constexpr int longestText = 255;

// An address that begins with one of these is complete.
constexpr LPCWSTR schemes[] = {u"file://", u"file:///", u"ftp://",  u"gopher://",   u"http://",   u"https://",
                               u"mailto:", u"news:",    u"nntp://", u"prospero://", u"telnet://", u"wais://"};

bool StartsWith(const CString& strText, LPCWSTR pszPrefix) {
    // A text shorter than the prefix is compared whole and so doesn't match. Case is ignored.
    return strText.Left(lstrlen(pszPrefix)).CompareNoCase(pszPrefix) == 0;
}

bool Exists(const CString& strPath) { return GetFileAttributes(strPath) != INVALID_FILE_ATTRIBUTES; }

bool IsProgramPath(const CString& strPath) {
    return ground::isAbsolutePath(strPath.view()) && Exists(strPath) &&
           !(GetFileAttributes(strPath) & FILE_ATTRIBUTE_DIRECTORY);
}

CString ReadBrowserCommand() {
    HKEY hKey = nullptr;
    if (RegOpenKeyExW(HKEY_CLASSES_ROOT, u"http\\shell\\open\\command", 0, KEY_READ, &hKey) != ERROR_SUCCESS)
        return {};
    WCHAR command[1024] = {};
    // One character is held back from the size, so the zeroed buffer still ends in a null if the
    // stored value has none. A value too long for the rest makes the query fail, and the result is
    // empty.
    DWORD dwType = 0, dwSize = sizeof command - sizeof(WCHAR);
    const LSTATUS status =
        RegQueryValueExW(hKey, nullptr, nullptr, &dwType, reinterpret_cast<BYTE*>(command), &dwSize);
    RegCloseKey(hKey);
    return status == ERROR_SUCCESS && dwType == REG_SZ ? command : u"";
}

// Empty when the address names no file.
CString GetPathOf(const CString& strAddress) {
    constexpr WCHAR prefix[] = u"file://";
    // A path that exists just as typed is taken as it is, before the prefix is considered.
    if (!Exists(strAddress) && !StartsWith(strAddress, prefix))
        return {};
    CString strPath = Exists(strAddress) ? strAddress : strAddress.Mid(lstrlen(prefix));
    if (strPath.Find(u':') == 2 && strPath[0] == u'/') // the third slash stands before a drive
        strPath.Delete(0);
    if (strPath.Find(u':') == 1)
        strPath.Replace(u'/', u'\\');
    return strPath;
}

} // namespace

BEGIN_MESSAGE_MAP(CHLEHyperlinkDlg, CHLEDialog)
ON_EN_CHANGE(IDC_LINK_ADDRESS, &CHLEHyperlinkDlg::OnAddressChanged)
ON_BN_CLICKED(IDC_LINK_FILE, &CHLEHyperlinkDlg::OnBrowseFile)
ON_BN_CLICKED(IDC_LINK_WEB, &CHLEHyperlinkDlg::OnBrowseWeb)
ON_BN_CLICKED(IDC_LINK_REMOVE, &CHLEHyperlinkDlg::OnRemove)
END_MESSAGE_MAP()

CHLEHyperlinkDlg::CHLEHyperlinkDlg(CHLEView* pView)
    : CHLEDialog(IDD_HLE_HYPERLINK, {editTopic, controlTopics}, pView, nullptr) {}

CString CHLEHyperlinkDlg::NormalizeAddress(const CString& strTyped) {
    const auto isPrefix = [&](LPCWSTR pszScheme) { return StartsWith(strTyped, pszScheme); };
    // The attempts go from certain to vague: a known scheme or a :// leaves the address alone,
    // then the system may guess a protocol, then an @ makes it mail, and last an existing file
    // gets its prefix. What fits nothing is returned as typed.
    if (std::ranges::any_of(schemes, isPrefix) || strTyped.Find(u"://") >= 0)
        return strTyped;
    // S_OK means that a new string was made, which is copied and then freed here. For an address
    // that needs no change the result is S_FALSE, and the later attempts go on.
    if (LPWSTR pszURL = nullptr; TranslateURL(strTyped, TRANSLATEURL_FL_GUESS_PROTOCOL, &pszURL) == S_OK) {
        const CString strURL(pszURL);
        CoTaskMemFree(pszURL);
        return strURL;
    }
    if (strTyped.Find(u'@') >= 0)
        return u"mailto:" + strTyped;
    return Exists(strTyped) ? u"file://" + strTyped : strTyped;
}

// A name without a folder would be looked for along the search path, so it doesn't count.
CString CHLEHyperlinkDlg::GetDefaultBrowser() {
    CString strPath = ReadBrowserCommand();
    // A quoted command ends at its second quote. An unquoted one loses words from the right until
    // a program remains: C:\My Apps\b.exe -url %1 drops %1, then -url, and the space in the folder
    // name survives.
    if (strPath[0] == u'"')
        strPath = strPath.Mid(1).SpanExcluding(u"\"");
    else
        while (!IsProgramPath(strPath) && strPath.Find(u' ') >= 0)
            strPath = strPath.Left(strPath.ReverseFind(u' ')).TrimRight();
    return IsProgramPath(strPath) ? strPath : CString();
}

BOOL CHLEHyperlinkDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    CreateDialogUnicodeFont(m_font, GetFont());
    const auto initEdit = [this](CHLEUnicodeEdit& edit, UINT nID, const CString& strText) {
        edit.SubclassDlgItem(nID, this);
        edit.SetFont(&m_font);
        edit.SetText(strText);
        edit.LimitText(longestText);
        edit.SetEventMask(edit.GetEventMask() | ENM_CHANGE);
    };
    // Soft hyphens are hidden from the person editing. The stripped text is kept so that OnOK can
    // tell whether the words were changed.
    m_strShownText = m_attr.text;
    m_strShownText.Remove(LLE_SOFT_HYPHEN);
    initEdit(m_editText, IDC_LINK_TEXT, m_strShownText);
    initEdit(m_editAddress, IDC_LINK_ADDRESS, m_attr.address);
    m_strLastAddress = m_attr.address;
    m_strBrowser = GetDefaultBrowser();

    const bool bExisting = m_attr.type != LLE_CROSSREF_NONE;
    if (!bExisting) {
        SetWindowText(HLELoadString(IDS_LINK_INSERT));
        m_help.nTopic = insertTopic;
    }
    HLEShowItems(*this, {IDC_LINK_REMOVE}, bExisting);
    HLEEnableItems(*this, {IDC_LINK_WEB}, !m_strBrowser.IsEmpty());
    HLEEnableItems(*this, {IDOK}, !m_attr.address.IsEmpty());
    HLESelectField(m_editAddress);
    // FALSE keeps the dialog manager from moving the focus to the first control.
    return FALSE;
}

// The text follows the address until the person makes them differ.
void CHLEHyperlinkDlg::OnAddressChanged() {
    const CString strAddress = m_editAddress.GetText(), strText = m_editText.GetText();
    HLEEnableItems(*this, {IDOK}, !strAddress.IsEmpty());
    // The text is compared with the address before this change. If both were "ab" and the address
    // becomes "abc", the text follows; a text of "Home" stays. The last address may therefore be
    // updated only afterwards.
    if (strText.IsEmpty() || strText == m_strLastAddress)
        m_editText.SetText(strAddress);
    m_strLastAddress = strAddress;
}

void CHLEHyperlinkDlg::OnBrowseFile() {
    const CString strStart = GetPathOf(m_editAddress.GetText());
    CBrowseFileDlg dialog(GetView(), strStart, this);
    // The window is checked because this dialog may have been closed while the file dialog ran.
    // Choosing the same file again leaves the address in the form it had.
    if (dialog.DoModal() != IDOK || dialog.GetPathName() == strStart || !m_hWnd)
        return;
    m_editAddress.SetText(dialog.GetPathName());
    // Called directly so that the text and the OK button follow in any case; a second call for the
    // same address leaves the same result.
    OnAddressChanged();
}

void CHLEHyperlinkDlg::OnBrowseWeb() {
    ShellExecute(m_hWnd, u"open", m_strBrowser, nullptr, nullptr, SW_SHOWNORMAL);
}

// The command ID itself is the dialog's result, and m_attr stays as it was set.
void CHLEHyperlinkDlg::OnRemove() { EndDialog(ID_TEC_HLINK_REMOVE); }

void CHLEHyperlinkDlg::OnOK() {
    const CString strAddress = m_editAddress.GetText(), strText = m_editText.GetText();
    // The lengths are measured again, because text put in by the program, such as a browsed path,
    // needn't obey the typing limit. A field that fails is selected and the dialog stays open.
    if (strAddress.IsEmpty() || strAddress.GetLength() > longestText)
        return HLESelectField(m_editAddress);
    if (strText.GetLength() > longestText)
        return HLESelectField(m_editText);
    m_attr.type = LLE_CROSSREF_LINK;
    // Without a text the link shows the address as typed, not the completed URL.
    if (strText.IsEmpty())
        m_attr.text = strAddress;
    else if (strText != m_strShownText) // otherwise the words keep their soft hyphens
        m_attr.text = strText;
    // An address that wasn't touched is not normalized, so opening a link and pressing OK can't
    // rewrite it.
    if (strAddress != m_attr.address)
        m_attr.address = NormalizeAddress(strAddress);
    EndDialog(IDOK);
}
