/*
 * Fills a list with the document's named styles, describes the selected one in words, and hands
 * back a copy of the chosen one. New and Modify run a second dialog and pass its result to the
 * view straight away; the list is then filled again and the style selected by name. Two facts
 * steer the rest: whether the person has chosen anything, which decides if OK returns a style, and
 * whether the view still exists, which is asked again after each modal run. The description
 * builders are static and need no open dialog.
 */
#include "editor/dialogs/HLEStyleDlg.h"

#include "editor/dialogs/HLEFontComboBox.h"
#include "editor/dialogs/HLENewStyleDlg.h"
#include "editor/dialogs/LanguageNames.h"
#include "editor/dialogs/ResourceIds.h"
#include "editor/view/HLEView.h"
#include "frame/text/HLEColors.h"
#include "frame/text/HLEMeasure.h"
#include "platform/mfc/App.h"

// clang-format off
static constexpr DWORD controlTopics[] = {
    IDC_STYLES_LIST, 9241, IDC_STYLES_DESCRIPTION, 9242, IDC_STYLES_NEW, 9243, IDC_STYLES_MODIFY, 9244,
    IDOK, 9245, IDCANCEL, 9246, 0, 0};
// clang-format on

BEGIN_MESSAGE_MAP(CHLEStyleDlg, CHLEDialog)
ON_LBN_SELCHANGE(IDC_STYLES_LIST, &CHLEStyleDlg::OnStyleChosen)
ON_LBN_DBLCLK(IDC_STYLES_LIST, &CHLEStyleDlg::OnOK)
ON_CONTROL_RANGE(BN_CLICKED, IDC_STYLES_NEW, IDC_STYLES_MODIFY, &CHLEStyleDlg::OnEditStyle)
END_MESSAGE_MAP()

CHLEStyleDlg::CHLEStyleDlg(CHLEView* pView, CWnd* pParent)
    : CHLEDialog(IDD_HLE_STYLES, {9240, controlTopics}, pView, pParent), m_nUnit(m_link.GetUnit()) {}

void CHLEStyleDlg::DoDataExchange(CDataExchange* pDX) { DDX_Control(pDX, IDC_STYLES_LIST, m_list); }

BOOL CHLEStyleDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    if (m_bChooser)
        SetWindowText(HLELoadString(IDS_STYLES_CHOOSER));
    FillList();
    // A character style name takes precedence: the paragraph style is looked for only when there
    // is none and the list shows both kinds.
    const bool bParagraph = !m_bChooser && m_strCharStyle.IsEmpty();
    m_list.FindStyle(bParagraph ? m_strParaStyle : m_strCharStyle, bParagraph, TRUE);
    UpdateControls();
    return TRUE;
}

void CHLEStyleDlg::FillList() {
    const CHLERedrawLock lock(&m_list);
    // The old items go even when the view is gone, so the list is then empty and UpdateControls
    // finds no style to work with.
    m_list.ResetContent();
    if (!GetView())
        return;
    const LLEDocument& document = GetView()->GetLLEDocument();
    for (const LLECharStyle& style : document.GetCharStyles())
        if (!style.name.IsEmpty())
            m_list.AddCharStyle(style);
    for (const LLEParaStyle& style : document.GetParaStyles())
        if (!m_bChooser && !style.name.IsEmpty())
            m_list.AddParaStyle(style);
}

void CHLEStyleDlg::UpdateControls() {
    // Both commands must be enabled, the one for paragraph styles and the one for character
    // styles. Without a view nothing is allowed.
    const auto allows = [pView = GetView()](int nOne, int nOther) {
        return pView && pView->GetLLEDocument().IsCommandEnabled(nOne) &&
               pView->GetLLEDocument().IsCommandEnabled(nOther);
    };
    const CStyleDesc* pStyle = m_list.GetItemStyle(m_list.GetCurSel());
    // Without a selection pStyle is null: OK and Modify are disabled and the description is
    // emptied.
    HLEEnableItems(*this, {IDOK}, pStyle != nullptr);
    HLEEnableItems(*this, {IDC_STYLES_NEW}, allows(LLC_ADDPARASTYLE, LLC_ADDCHARSTYLE));
    HLEEnableItems(*this, {IDC_STYLES_MODIFY}, pStyle && allows(LLC_EDITPARASTYLE, LLC_EDITCHARSTYLE));

    CString strText;
    if (pStyle && pStyle->IsParagraph())
        strText = DescribeWithBase(*pStyle->m_pParaStyle, m_nUnit);
    else if (pStyle)
        BuildDescription(*pStyle->m_pCharStyle, m_nUnit, strText);
    SetDlgItemText(IDC_STYLES_DESCRIPTION, strText);
}

// The list is read from the document again, so it shows only what the engine has taken.
void CHLEStyleDlg::OnEditStyle(UINT nID) {
    CHLENewStyleDlg dialog(GetView(), this);
    dialog.m_bModify = nID == IDC_STYLES_MODIFY;
    dialog.m_bChooser = m_bChooser;
    dialog.m_nUnit = m_nUnit;
    // The inner dialog works on a copy of the selected style, so cancelling it changes nothing.
    // For a new style both records stay as constructed.
    const CStyleDesc* pSelected = m_list.GetItemStyle(m_list.GetCurSel());
    if (dialog.m_bModify && pSelected && pSelected->IsParagraph())
        dialog.m_paraStyle = *pSelected->m_pParaStyle;
    else if (dialog.m_bModify && pSelected)
        dialog.m_charStyle = *pSelected->m_pCharStyle;
    if (dialog.DoModal() != IDOK || !GetView())
        return;

    const CWaitCursor wait;
    CHLEView& view = *GetView();
    const LLEParaStyle& para = dialog.m_paraStyle;
    const LLECharStyle& character = dialog.m_charStyle;
    // The name tells the kind: a paragraph style comes back with its name filled in, and otherwise
    // the character style is used.
    const bool bParagraph = !para.name.IsEmpty();
    BOOL bDone = FALSE;
    if (dialog.m_bModify)
        bDone =
            bParagraph ? view.ModifyParaStyle(para.id, para) : view.ModifyCharStyle(character.id, character);
    else
        bDone = bParagraph ? view.AddParaStyle(para) : view.AddCharStyle(character);
    // The window is tested because the dialog may have been destroyed while the engine made the
    // change.
    if (!bDone || !m_hWnd)
        return;
    // The change is already in the document and cancelling would not take it back, so the button
    // now reads as closing.
    SetDlgItemText(IDCANCEL, HLELoadString(IDS_STYLES_CLOSE));
    FillList();
    m_list.FindStyle(bParagraph ? para.name : character.name, bParagraph, TRUE);
    // A list box sends no LBN_SELCHANGE when code sets the selection, so the handler is called
    // directly. The new or changed style thus counts as chosen, and OK will return it.
    OnStyleChosen();
}

void CHLEStyleDlg::OnStyleChosen() {
    m_bChosen = true;
    UpdateControls();
}

// Applying even the present style would take from the text the formats of its own.
void CHLEStyleDlg::OnOK() {
    // Without a choice both results stay empty, yet the dialog still ends with IDOK. Callers must
    // look at the two optionals and not just at the return value.
    const CStyleDesc* pStyle = m_bChosen ? m_list.GetItemStyle(m_list.GetCurSel()) : nullptr;
    if (pStyle && pStyle->IsParagraph())
        m_paraStyle = *pStyle->m_pParaStyle;
    else if (pStyle)
        m_charStyle = *pStyle->m_pCharStyle;
    EndDialog(IDOK);
}

// ---- styles in words ----

// Sizes and spacing are given in points, whatever the unit.
void CHLEStyleDlg::BuildDescription(const LLECharStyle& style, int, CString& strText) {
    const LLECharFormat& format = style.format;
    CString strItems;
    // An item appears only if the style sets that value, as its mask bit tells, and each brings
    // its own trailing comma.
    const auto add = [&](DWORD dwBit, const CString& strItem) {
        if ((format.mask & dwBit) && !strItem.IsEmpty())
            strItems += strItem + u", ";
    };
    // The text for each value, from 0; 0: none.
    const auto addNamed = [&](DWORD dwBit, int nValue, std::initializer_list<UINT> texts) {
        // The cast makes a negative value huge, so one comparison rejects values on both sides of
        // the list.
        if (size_t(nValue) < texts.size() && texts.begin()[nValue])
            add(dwBit, HLELoadString(texts.begin()[nValue]));
    };
    const auto addColor = [&](DWORD dwBit, UINT nLabel, int nColor) {
        add(dwBit, HLELoadString(nLabel) + u": " + HLEGetColorName(COLORREF(nColor)));
    };

    if (!style.font.name.IsEmpty())
        strItems = style.font.name + u", ";
    // The size is stored in finer units than twips, so it is divided down before being formatted
    // as points.
    add(LLE_CHAR_SIZE,
        HLEFormatMeasure(format.size / CHLEFontSizeComboBox::EngineUnitsPerTwip, HLE_POINTS, 1));
    addNamed(LLE_CHAR_STYLE, format.style,
             {IDS_FONT_REGULAR, IDS_FONT_BOLD, IDS_FONT_ITALIC, IDS_FONT_BOLDITALIC});
    // Must come after name, size and style and before the rest, so that the label stands in front
    // of those three and is left out when none of them is given.
    if (!strItems.IsEmpty())
        strItems = HLELoadString(IDS_CHARDESC_FONT) + u": " + strItems;
    addNamed(LLE_CHAR_UNDERLINE, format.underline,
             {IDS_CHARDESC_NO_UNDERLINE, IDS_CHARDESC_UNDERLINE, IDS_CHARDESC_DOUBLE_UNDERLINE});
    addColor(LLE_CHAR_TEXTCOLOUR, IDS_CHARDESC_COLOR, format.textColour);
    addColor(LLE_CHAR_BACKGROUND, IDS_CHARDESC_BACKGROUND, format.background);
    addNamed(LLE_CHAR_STRIKEOUT, format.strikeOut, {IDS_CHARDESC_NO_STRIKEOUT, IDS_CHARDESC_STRIKEOUT});
    addNamed(LLE_CHAR_POSITION, format.position,
             {0, IDS_CHARDESC_BASELINE, IDS_CHARDESC_SUBSCRIPT, IDS_CHARDESC_SUPERSCRIPT});
    addNamed(LLE_CHAR_SMALLCAPITALS, format.smallCapitals, {0, IDS_CHARDESC_SMALLCAPS});
    // The sign is told by the word and the number is shown without it: -20 gives the condensed
    // text and 1 point. Zero adds nothing, even with its bit set.
    if (format.spacing != 0)
        add(LLE_CHAR_SPACING, HLELoadString(format.spacing > 0 ? IDS_FONT_EXPANDED : IDS_FONT_CONDENSED) +
                                  u" " + HLEFormatMeasure(std::abs(format.spacing), HLE_POINTS, 1));
    add(LLE_CHAR_LANGUAGE, GetLanguageName(format.language));
    // Removes the comma and space left by the last item, then appends, so what the caller already
    // had in strText stays in front.
    strText += strItems.TrimRight(u", ");
}

void CHLEStyleDlg::BuildDescription(const LLEParaStyle& style, int nUnit, CString& strText) {
    CString strLetters;
    // The letters are built in a string of their own, so that the comma is added only if they gave
    // any text.
    if (!style.character.name.IsEmpty())
        BuildDescription(style.character, nUnit, strLetters);
    if (!strLetters.IsEmpty())
        strText += strLetters + u", ";
    HLEDescribeStyle(style, nUnit, strText);
}

// A style that sets nothing of its own is described by the base name alone, without the plus sign.
CString CHLEStyleDlg::DescribeWithBase(const LLEParaStyle& style, int nUnit) {
    CString strOwn;
    BuildDescription(style, nUnit, strOwn);
    const CString strBase = HLELoadString(IDS_NORMAL_PARA_STYLE);
    return strOwn.IsEmpty() ? strBase : strBase + u" + " + strOwn;
}
