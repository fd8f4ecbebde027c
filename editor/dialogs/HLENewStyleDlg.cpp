/*
 * Edits a copy of one character or paragraph style. OnInitDialog settles the kind and takes the
 * name out of the style into m_strFormerName; the Format menu then opens further dialogs, which
 * start from m_charStyle or m_paraStyle and write their results back there after OK.
 * UpdateControls renews the description after such a change. OnOK checks the name and puts it into
 * the style of the selected kind, and by that name the caller knows which of the two is the
 * result.
 */
#include "editor/dialogs/HLENewStyleDlg.h"

#include "editor/dialogs/HLEFontDlg.h"
#include "editor/dialogs/HLELanguageDlg.h"
#include "editor/dialogs/HLEParaDlg.h"
#include "editor/dialogs/HLEStyleDlg.h"
#include "editor/dialogs/HLETabsDlg.h"
#include "editor/dialogs/ResourceIds.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "platform/mfc/App.h"

#include <algorithm>

namespace {

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_NEWSTYLE_NAME, 9252, IDC_NEWSTYLE_KIND_LABEL, 9253, IDC_NEWSTYLE_KIND, 9253,
    IDC_NEWSTYLE_DESCRIPTION, 9254, IDC_NEWSTYLE_FORMAT, 9255, IDOK, 9256, IDCANCEL, 9257, 0, 0};
// clang-format on
constexpr DWORD newTopic = 9250, modifyTopic = 9251;

constexpr int longestName = 255, lastDefaultNumber = 31999;

} // namespace

BEGIN_MESSAGE_MAP(CHLENewStyleDlg, CHLEDialog)
ON_EN_CHANGE(IDC_NEWSTYLE_NAME, &CHLENewStyleDlg::UpdateControls)
ON_CBN_SELCHANGE(IDC_NEWSTYLE_KIND, &CHLENewStyleDlg::UpdateControls)
ON_BN_CLICKED(IDC_NEWSTYLE_FORMAT, &CHLENewStyleDlg::OnFormat)
END_MESSAGE_MAP()

CHLENewStyleDlg::CHLENewStyleDlg(CHLEView* pView, CWnd* pParent)
    : CHLEDialog(IDD_HLE_NEWSTYLE, {newTopic, controlTopics}, pView, pParent),
      m_nUnit(m_link.GetUnit()), m_charStyle{.format = {.mask = 0}, .font = {.name = {}}},
      m_paraStyle{.format = {.mask = LLE_PARA_ALL & ~LLE_PARA_DROPCAP}, .character = m_charStyle} {}

void CHLENewStyleDlg::DoDataExchange(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_NEWSTYLE_NAME, m_editName);
    DDX_Control(pDX, IDC_NEWSTYLE_KIND, m_comboKind);
    DDX_Control(pDX, IDC_NEWSTYLE_FORMAT, m_buttonFormat);
}

BOOL CHLENewStyleDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    if (m_bChooser)
        SetWindowText(HLELoadString(m_bModify ? IDS_NEWSTYLE_MODIFY_CHAR : IDS_NEWSTYLE_NEW_CHAR));
    else if (m_bModify)
        SetWindowText(HLELoadString(IDS_NEWSTYLE_MODIFY));
    // The owner sets m_bModify after construction, so the help topic can't be settled before this
    // point.
    m_help.nTopic = m_bModify ? modifyTopic : newTopic;

    // A style to modify shows its kind by where its name is: no paragraph name means a character
    // style. A new one starts as a paragraph style unless a character style is required.
    const bool bCharacter = m_bModify ? m_paraStyle.name.IsEmpty() : m_bChooser;
    HLEFillChoices(m_comboKind, {{IDS_NEWSTYLE_PARAGRAPH, Paragraph}, {IDS_NEWSTYLE_CHARACTER, Character}});
    // IsCharacterStyle and OnFormat compare the row with a Kind, so the choices must be filled in
    // the order of the enum.
    m_comboKind.SetCurSel(bCharacter ? Character : Paragraph);
    HLEEnableItems(*this, {IDC_NEWSTYLE_KIND_LABEL, IDC_NEWSTYLE_KIND}, !m_bModify && !m_bChooser);

    // The title has to be built while the style still has its name, which the next statement takes
    // away.
    if (m_bModify)
        m_strTitle = (bCharacter ? CStyleDesc(m_charStyle) : CStyleDesc(m_paraStyle)).GetTitle();
    m_strFormerName = std::exchange(bCharacter ? m_charStyle.name : m_paraStyle.name, CString());
    m_editName.LimitText(longestName);
    m_editName.SetWindowText(m_bModify ? m_strTitle : GetDefaultName());
    m_editName.SetSel(0, -1);
    UpdateControls();
    return TRUE;
}

void CHLENewStyleDlg::UpdateControls() {
    CString strText;
    if (IsCharacterStyle())
        CHLEStyleDlg::BuildDescription(m_charStyle, m_nUnit, strText);
    else
        strText = CHLEStyleDlg::DescribeWithBase(m_paraStyle, m_nUnit);
    SetDlgItemText(IDC_NEWSTYLE_DESCRIPTION, strText);
    // Blanks alone still enable OK here; OnOK trims them and refuses the name.
    HLEEnableItems(*this, {IDOK}, m_editName.GetWindowTextLength() > 0);
}

// ---- the name ----

bool CHLENewStyleDlg::IsNameTaken(const CString& strName) const {
    // Upper and lower case count as equal, and character and paragraph styles share one set of
    // names. Without a view only the two built-in names can be checked.
    const auto isSame = [&](const CString& strOther) { return strName.CompareNoCase(strOther) == 0; };
    if (isSame(HLELoadString(IDS_NORMAL_PARA_STYLE)) || isSame(HLELoadString(IDS_DEFAULT_CHAR_STYLE)))
        return true;
    CHLEView* pView = GetView();
    return pView &&
           (std::ranges::any_of(pView->GetLLEDocument().GetCharStyles(), isSame, &LLECharStyle::name) ||
            std::ranges::any_of(pView->GetLLEDocument().GetParaStyles(), isSame, &LLEParaStyle::name));
}

// With Style 1 and Style 2 taken this gives Style 3. The search stops at lastDefaultNumber and
// returns that name even if it is taken; OnOK would then refuse it.
CString CHLENewStyleDlg::GetDefaultName() const {
    CString strName;
    int nNumber = 0;
    do
        strName.Format(u"Style %d", ++nNumber);
    while (nNumber < lastDefaultNumber && IsNameTaken(strName));
    return strName;
}

void CHLENewStyleDlg::OnOK() {
    CString strName = HLEGetText(m_editName).Trim();
    // The field shows the title, which may differ from the stored name. Left unchanged, it is
    // turned back into the stored name, which then passes the test below although the document
    // already contains it.
    if (strName == m_strTitle)
        strName = m_strFormerName;
    // LimitText restrains typing but not text set by the program, so the length is checked again.
    // A refused name leaves the dialog open.
    if (strName.IsEmpty() || strName.GetLength() > longestName) {
        HLERefuseField(m_editName, IDS_NEWSTYLE_BAD_NAME);
    } else if (strName != m_strFormerName && IsNameTaken(strName)) {
        HLERefuseField(m_editName, IDS_NEWSTYLE_TAKEN);
    } else {
        (IsCharacterStyle() ? m_charStyle.name : m_paraStyle.name) = strName;
        EndDialog(IDOK);
    }
}

// ---- the Format menu ----

void CHLENewStyleDlg::OnFormat() {
    // Each command belongs to one kind of style. The table serves twice: to grey out the commands
    // of the other kind and to find the method for the chosen one.
    static constexpr struct {
        UINT nID;
        Kind kind;
        void (CHLENewStyleDlg::*edit)();
    } commands[] = {{ID_TEC_FONTDLG, Character, &CHLENewStyleDlg::EditFont},
                    {ID_TEC_LANGUAGEDLG, Character, &CHLENewStyleDlg::EditLanguage},
                    {ID_TEC_PARADLG, Paragraph, &CHLENewStyleDlg::EditParagraph},
                    {ID_TEC_TABSDLG, Paragraph, &CHLENewStyleDlg::EditTabs},
                    {ID_TEC_STYLEDLG, Paragraph, &CHLENewStyleDlg::ChooseCharStyle}};

    CMenu menu;
    if (!menu.LoadMenu(IDR_NEWSTYLE_FORMAT))
        return;
    CMenu& popup = *menu.GetSubMenu(0);
    for (const auto& command : commands)
        popup.EnableMenuItem(command.nID, command.kind == m_comboKind.GetCurSel() ? MF_ENABLED : MF_GRAYED);
    CRect button;
    m_buttonFormat.GetWindowRect(button);
    // Keeps the button pressed while its menu is open.
    m_buttonFormat.SetState(TRUE);
    // TPM_RETURNCMD hands the choice back as the result instead of sending WM_COMMAND. A dismissed
    // menu gives 0, for which no command is run.
    const UINT nChosen =
        UINT(popup.TrackPopupMenu(TPM_RETURNCMD | TPM_NONOTIFY, button.right, button.top, this));
    m_buttonFormat.SetState(FALSE);

    for (const auto& command : commands)
        if (command.nID == nChosen && m_hWnd)
            (this->*command.edit)();
    UpdateControls();
}

void CHLENewStyleDlg::EditFont() {
    CDC printer;
    AfxGetApp()->CreatePrinterDC(printer);
    CHLEFontDlg dialog(GetView(), this);
    dialog.m_fontSource = m_charStyle.font;
    dialog.m_cfSource = m_charStyle.format;
    // The dialog receives only the address, so the printer DC has to live until DoModal has
    // returned.
    dialog.m_pPrinterDC = &printer;
    if (dialog.DoModal() != IDOK)
        return;
    m_charStyle.format.CopyEx(dialog.m_cfResult);
    // An empty font name in the result leaves the font of the style as it was, while the format is
    // taken over in either case.
    if (!dialog.m_fontResult.name.IsEmpty())
        m_charStyle.font = dialog.m_fontResult;
}

void CHLENewStyleDlg::EditLanguage() {
    CHLELanguageDlg dialog(GetView(), this);
    dialog.SetCharFormat(m_charStyle.format);
    if (dialog.DoModal() == IDOK)
        m_charStyle.format.CopyEx(dialog.GetCharFormat());
}

void CHLENewStyleDlg::EditParagraph() {
    CHLEParaDlg dialog(GetView(), this, TRUE);
    dialog.m_pfSource = m_paraStyle.format;
    dialog.m_nUnit = m_nUnit;
    if (dialog.DoModal() == IDOK)
        m_paraStyle.format.CopyEx(dialog.m_pfResult);
}

// Works on the same paragraph format as EditParagraph, so each of the two dialogs starts from what
// the other has changed.
void CHLENewStyleDlg::EditTabs() {
    CHLETabsDlg dialog(GetView(), this);
    dialog.m_pfSource = m_paraStyle.format;
    dialog.m_nUnit = m_nUnit;
    if (dialog.DoModal() == IDOK)
        m_paraStyle.format.CopyEx(dialog.m_pfResult);
}

void CHLENewStyleDlg::ChooseCharStyle() {
    CHLEStyleDlg dialog(GetView(), this);
    dialog.m_bChooser = TRUE;
    dialog.m_nUnit = m_nUnit;
    dialog.m_strCharStyle = m_paraStyle.character.name;
    // The paragraph style receives a copy of the whole character style, not just its name. OK
    // without a chosen style keeps the former one.
    if (dialog.DoModal() == IDOK && dialog.m_charStyle)
        m_paraStyle.character = *dialog.m_charStyle;
}
