/*
 * Lets the user choose a drop capital's position, letters, lines and distance. OnInitDialog copies
 * m_dropCap to the working record m_edited and clicks the button of its position; the click
 * handler then sets the kind and enables or disables the fields. Until OK, changes reach only the
 * fields and m_edited. OnOK checks them and writes m_dropCap, so a cancelled dialog leaves the
 * caller's record as it was.
 */
#include "editor/dialogs/HLEDropCapDlg.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"

namespace {

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_DROPCAP_FIRST, 9221, IDC_DROPCAP_NAME_FIRST, 9221, IDC_DROPCAP_FIRST + 1, 9222,
    IDC_DROPCAP_NAME_FIRST + 1, 9222, IDC_DROPCAP_LAST, 9223, IDC_DROPCAP_NAME_FIRST + 2, 9223,
    IDC_DROPCAP_LETTERS, 9224, IDC_DROPCAP_LETTERS_SPIN, 9224, IDC_DROPCAP_LETTERS_LABEL, 9224,
    IDC_DROPCAP_LINES, 9225, IDC_DROPCAP_LINES_SPIN, 9225, IDC_DROPCAP_LINES_LABEL, 9225,
    IDC_DROPCAP_DISTANCE, 9226, IDC_DROPCAP_DISTANCE_SPIN, 9226, IDC_DROPCAP_DISTANCE_LABEL, 9226,
    IDOK, 9227, IDCANCEL, 9228, 0, 0};
// clang-format on

constexpr int minCount = 1, maxCount = 10;
// Shown when the position without a drop capital is chosen, so that going on to another position
// starts from these values.
constexpr LLEDropCap usualValues{.lines = 3, .distance = 0, .letters = 1};

// The character after "&", or without that the first.
CString GetMnemonic(const CString& strLabel) { return strLabel.Mid(strLabel.Find(u'&') + 1, 1); }

} // namespace

BEGIN_MESSAGE_MAP(CHLEDropCapDlg, CHLEDialog)
ON_CONTROL_RANGE(BN_CLICKED, IDC_DROPCAP_FIRST, IDC_DROPCAP_LAST, &CHLEDropCapDlg::OnPositionClicked)
ON_NOTIFY(UDN_DELTAPOS, IDC_DROPCAP_DISTANCE_SPIN, &CHLEDropCapDlg::OnDistanceSpin)
END_MESSAGE_MAP()

CHLEDropCapDlg::CHLEDropCapDlg(CHLEView* pView, CWnd* pParent)
    : CHLEDialog(IDD_HLE_DROPCAP, {9220, controlTopics}, pView, pParent) {}

void CHLEDropCapDlg::DoDataExchange(CDataExchange* pDX) {
    for (int i = 0; i < std::ssize(m_positions); ++i)
        DDX_Control(pDX, IDC_DROPCAP_FIRST + i, m_positions[i]);
    // The distance is only attached here. Its text carries a unit, so it goes through SetValue and
    // HLEValidateUnitEdit instead of DDX_Text.
    DDX_Control(pDX, IDC_DROPCAP_DISTANCE, m_editDistance);
    DDX_Control(pDX, IDC_DROPCAP_DISTANCE_SPIN, m_spinDistance);
    DDX_Text(pDX, IDC_DROPCAP_LETTERS, m_edited.letters);
    DDX_Text(pDX, IDC_DROPCAP_LINES, m_edited.lines);
}

BOOL CHLEDropCapDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    if (m_nUnit >= HLE_UNIT_COUNT) {
        EndDialog(IDCANCEL);
        return TRUE;
    }
    // The base's OnInitDialog has already exchanged data with m_edited, so the caller's record
    // goes in afterwards and ShowValues fills the fields from it.
    m_edited = m_dropCap;
    HLESetEditUnit(m_editDistance, m_nUnit);
    for (UINT i = 0; i < std::size(m_positions); ++i)
        m_positions[i].SetImage(IDB_DROPCAP_FIRST + i);
    // UDM_SETRANGE takes the upper limit in the low word, so maxCount comes first.
    for (const int nSpin : {IDC_DROPCAP_LINES_SPIN, IDC_DROPCAP_LETTERS_SPIN})
        SendDlgItemMessage(nSpin, UDM_SETRANGE, 0, MAKELPARAM(maxCount, minCount));
    ShowValues(m_dropCap);
    // The cast to size_t turns a negative kind into a huge number, so -1 and 3 both fall back to
    // the first position.
    CHLEImageRadioButton& position =
        m_positions[size_t(m_dropCap.kind) < std::size(m_positions) ? m_dropCap.kind : 0];
    // The click runs OnPositionClicked. For LLE_DROPCAP_NONE that replaces the values just shown
    // with the usual ones.
    position.SendMessage(BM_CLICK);
    position.SetFocus();
    return FALSE;
}

void CHLEDropCapDlg::ShowValues(const LLEDropCap& values) {
    SetDlgItemInt(IDC_DROPCAP_LINES, UINT(values.lines));
    SetDlgItemInt(IDC_DROPCAP_LETTERS, UINT(values.letters));
    m_editDistance.SetValue(values.distance);
}

void CHLEDropCapDlg::OnPositionClicked(UINT nID) {
    // The ids of the buttons must follow each other in the order of the kinds: IDC_DROPCAP_FIRST +
    // 2 gives kind 2.
    m_edited.kind = int(nID - IDC_DROPCAP_FIRST);
    if (m_edited.kind == LLE_DROPCAP_NONE)
        ShowValues(usualValues);
    HLEEnableItems(*this,
                   {IDC_DROPCAP_LETTERS_LABEL, IDC_DROPCAP_LETTERS, IDC_DROPCAP_LETTERS_SPIN,
                    IDC_DROPCAP_LINES_LABEL, IDC_DROPCAP_LINES, IDC_DROPCAP_LINES_SPIN,
                    IDC_DROPCAP_DISTANCE_LABEL, IDC_DROPCAP_DISTANCE, IDC_DROPCAP_DISTANCE_SPIN},
                   m_edited.kind != LLE_DROPCAP_NONE);
}

void CHLEDropCapDlg::OnDistanceSpin(NMHDR* pHeader, LRESULT* pResult) {
    // HLESpinUnitEdit does the step in the field; the TRUE result keeps the spin control from
    // changing its own position as well.
    HLESpinUnitEdit(m_editDistance, pHeader, 0, HLE_MAX_LENGTH);
    *pResult = TRUE;
}

// The names of the positions are labels of their own, so their mnemonics need help. Without Alt, a letter in
// a field is text: it may be part of a unit's name.
BOOL CHLEDropCapDlg::PreTranslateMessage(MSG* pMessage) {
    const bool bMnemonic = pMessage->message == WM_SYSCHAR ||
                           (pMessage->message == WM_CHAR &&
                            !(::SendMessage(pMessage->hwnd, WM_GETDLGCODE, 0, 0) & DLGC_WANTCHARS));
    for (int i = 0; bMnemonic && i < std::ssize(m_positions); ++i) {
        // A label such as "In &text" gives "t". Without "&", Find returns -1, so Mid starts at 0.
        const CString strKey = GetMnemonic(HLEGetText(*GetDlgItem(IDC_DROPCAP_NAME_FIRST + i)));
        if (strKey.CompareNoCase(CString(WCHAR(pMessage->wParam))) == 0) {
            m_positions[i].SetFocus();
            m_positions[i].SendMessage(BM_CLICK);
            return TRUE;
        }
    }
    return CHLEDialog::PreTranslateMessage(pMessage);
}

BOOL CHLEDropCapDlg::CheckCount(int nID, int nCount) {
    return (nCount >= minCount && nCount <= maxCount) ||
           HLERefuseField(*GetDlgItem(nID), IDS_MSG_OUT_OF_RANGE, minCount, maxCount);
}

void CHLEDropCapDlg::OnOK() {
    const bool bHadOne = m_dropCap.kind != LLE_DROPCAP_NONE;
    if (m_edited.kind != LLE_DROPCAP_NONE) {
        // UpdateData must come first, since it reads the counts that CheckCount tests. The chain
        // stops at the first field that fails, and the dialog stays open.
        if (!UpdateData(TRUE) || !HLEValidateUnitEdit(m_editDistance, 0, HLE_MAX_LENGTH, m_edited.distance) ||
            !CheckCount(IDC_DROPCAP_LETTERS, m_edited.letters) ||
            !CheckCount(IDC_DROPCAP_LINES, m_edited.lines))
            return;
        // A blank distance keeps the one that the paragraph had, provided that it had a drop
        // capital before.
        if (bHadOne && HLEIsBlank(m_editDistance))
            m_edited.distance = m_dropCap.distance;
        // m_edited began as a copy of m_dropCap, so members that have no field here, such as
        // reserved, come back unchanged.
        m_dropCap = m_edited;
    } else if (bHadOne) {
        m_dropCap = {.reserved = m_dropCap.reserved}; // equal to any other paragraph without one
    }
    EndDialog(IDOK);
}
