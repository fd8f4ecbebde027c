/*
 * Edits the character format and the font of a selection. OnInitDialog shows m_cfSource and
 * m_fontSource, leaving a value blank or indeterminate where its mask bit is missing because the
 * selection is mixed. From then on OnCommand looks up each notification in a table, collects the
 * touched values as bits in m_dwChanged and refreshes the sample. OnOK reads and checks the
 * controls, then leaves in m_cfResult's mask just what was touched and may differ from the source.
 * The face has no bit there and is returned separately in m_fontResult.
 */
#include "editor/dialogs/HLEFontDlg.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/dialogs/UnitChecks.h"
#include "frame/text/HLEGlobals.h"
#include "frame/text/HLEMeasure.h"

namespace {

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_FONT_FACE, 9101, IDC_FONT_STYLE, 9102, IDC_FONT_SIZE, 9103, IDC_FONT_UNDERLINE, 9104,
    IDC_FONT_COLOR, 9105, IDC_FONT_BACKGROUND, 9106,
    IDC_FONT_STRIKEOUT, 9107, IDC_FONT_SUPERSCRIPT, 9107, IDC_FONT_SUBSCRIPT, 9107, IDC_FONT_SMALLCAPS, 9107,
    IDC_FONT_SCALE, 9108, IDC_FONT_SPACING_KIND, 9109, IDC_FONT_SPACING, 9109, IDC_FONT_SPACING_SPIN, 9109,
    IDC_FONT_PREVIEW, 9110, IDOK, 9111, IDCANCEL, 9112, 0, 0};
// clang-format on

// The notifications that mean a change, and the value of the format that each control edits.
constexpr struct {
    UINT nID, nCode;
    // This is 0 for the face, which CheckFace compares by name instead. Superscript and subscript
    // share a bit, as they are two views of one position.
    DWORD dwBit;
} changes[] = {
    {IDC_FONT_FACE, CBN_SELCHANGE, 0},
    {IDC_FONT_FACE, CBN_EDITCHANGE, 0},
    {IDC_FONT_STYLE, CBN_SELCHANGE, LLE_CHAR_STYLE},
    {IDC_FONT_STYLE, CBN_EDITCHANGE, LLE_CHAR_STYLE},
    {IDC_FONT_SIZE, CBN_SELCHANGE, LLE_CHAR_SIZE},
    {IDC_FONT_SIZE, CBN_EDITCHANGE, LLE_CHAR_SIZE},
    {IDC_FONT_SCALE, CBN_SELCHANGE, LLE_CHAR_SCALE},
    {IDC_FONT_SCALE, CBN_EDITCHANGE, LLE_CHAR_SCALE},
    {IDC_FONT_UNDERLINE, CBN_SELCHANGE, LLE_CHAR_UNDERLINE},
    {IDC_FONT_COLOR, CBN_SELENDOK, LLE_CHAR_TEXTCOLOUR},
    {IDC_FONT_BACKGROUND, CBN_SELENDOK, LLE_CHAR_BACKGROUND},
    {IDC_FONT_SPACING_KIND, CBN_SELCHANGE, LLE_CHAR_SPACING},
    {IDC_FONT_SPACING, EN_CHANGE, LLE_CHAR_SPACING},
    {IDC_FONT_STRIKEOUT, BN_CLICKED, LLE_CHAR_STRIKEOUT},
    {IDC_FONT_SUPERSCRIPT, BN_CLICKED, LLE_CHAR_POSITION},
    {IDC_FONT_SUBSCRIPT, BN_CLICKED, LLE_CHAR_POSITION},
    {IDC_FONT_SMALLCAPS, BN_CLICKED, LLE_CHAR_SMALLCAPITALS},
};

constexpr int minScale = 1, maxScale = 600; // per cent
// The engine counts tenths of a percent, so 80% is 800.
constexpr int engineUnitsPerPercent = 10;
using SizeCombo = CHLEFontSizeComboBox;

// Used both as the step of the spin button and as the first value when a kind of spacing is chosen
// while the field is blank.
int GetSpacingStep() { return HLEUnitTable[HLE_POINTS].spinStep; }

} // namespace

// The two range entries go by numeric id, so the ids of the controls they serve must stay between
// the two ends. RefillSizes answers a choice from the list, not typing in the face field.
BEGIN_MESSAGE_MAP(CHLEFontDlg, CHLEDialog)
ON_CBN_SELCHANGE(IDC_FONT_FACE, &CHLEFontDlg::RefillSizes)
ON_CONTROL_RANGE(BN_CLICKED, IDC_FONT_STRIKEOUT, IDC_FONT_SMALLCAPS, &CHLEFontDlg::OnEffectClicked)
ON_CBN_SELCHANGE(IDC_FONT_SPACING_KIND, &CHLEFontDlg::OnSpacingKindChosen)
ON_EN_CHANGE(IDC_FONT_SPACING, &CHLEFontDlg::OnSpacingTyped)
ON_NOTIFY(UDN_DELTAPOS, IDC_FONT_SPACING_SPIN, &CHLEFontDlg::OnSpacingSpin)
ON_NOTIFY_RANGE(NM_RETURN, IDC_FONT_FACE, IDC_FONT_SCALE, &CHLEFontDlg::OnReturn)
END_MESSAGE_MAP()

CHLEFontDlg::CHLEFontDlg(CHLEView* pView, CWnd* pParent)
    : CHLEDialog(IDD_HLE_FONT, {9100, controlTopics}, pView, pParent) {}

// ---- opening ----

void CHLEFontDlg::DoDataExchange(CDataExchange* pDX) {
    // Attaches the members to their controls and transfers no values; OnInitDialog and the checks
    // behind OnOK do that.
    DDX_Control(pDX, IDC_FONT_FACE, m_comboFace);
    DDX_Control(pDX, IDC_FONT_STYLE, m_comboStyle);
    DDX_Control(pDX, IDC_FONT_SIZE, m_comboSize);
    DDX_Control(pDX, IDC_FONT_UNDERLINE, m_comboUnderline);
    DDX_Control(pDX, IDC_FONT_COLOR, m_comboColor);
    DDX_Control(pDX, IDC_FONT_BACKGROUND, m_comboBackground);
    DDX_Control(pDX, IDC_FONT_SCALE, m_comboScale);
    DDX_Control(pDX, IDC_FONT_SPACING_KIND, m_comboSpacing);
    DDX_Control(pDX, IDC_FONT_SPACING, m_editSpacing);
    DDX_Control(pDX, IDC_FONT_SPACING_SPIN, m_spinSpacing);
    DDX_Control(pDX, IDC_FONT_PREVIEW, m_preview);
}

BOOL CHLEFontDlg::OnInitDialog() {
    // Has to come first, since the members have no windows until the data exchange has attached
    // them.
    CHLEDialog::OnInitDialog();
    const LLECharFormat& source = m_cfSource;

    // A LOGFONT has room for LF_FACESIZE characters including the terminating null.
    m_comboFace.LimitText(LF_FACESIZE - 1);
    m_comboFace.FillFonts(m_pPrinterDC, DEFAULT_CHARSET);
    HLEUsePlainHeight(m_comboFace);
    m_comboFace.SelectFont(m_fontSource.name, ANSI_CHARSET);

    HLEFillChoices(m_comboStyle, {{IDS_FONT_REGULAR, 0},
                                  {IDS_FONT_ITALIC, LLE_STYLE_ITALIC},
                                  {IDS_FONT_BOLD, LLE_STYLE_BOLD},
                                  {IDS_FONT_BOLDITALIC, LLE_STYLE_BOLD | LLE_STYLE_ITALIC}});
    if (source.mask & LLE_CHAR_STYLE)
        SelectComboItemByData(m_comboStyle, source.style);

    m_comboSize.LimitText(5);
    // Needs the face to be selected already, because it looks the font up by the text shown. The
    // size box is still empty here, so the source's size is what appears.
    RefillSizes();

    HLEFillChoices(m_comboUnderline, {{IDS_FONT_UNDERLINE_NONE, LLE_UNDERLINE_NONE},
                                      {IDS_FONT_UNDERLINE_SINGLE, LLE_UNDERLINE_SINGLE},
                                      {IDS_FONT_UNDERLINE_DOUBLE, LLE_UNDERLINE_DOUBLE}});
    if (source.mask & LLE_CHAR_UNDERLINE)
        SelectComboItemByData(m_comboUnderline, source.underline);

    InitColor(m_comboColor, LLE_CHAR_TEXTCOLOUR, source.textColour);
    InitColor(m_comboBackground, LLE_CHAR_BACKGROUND, source.background);

    InitEffect(IDC_FONT_STRIKEOUT, LLE_CHAR_STRIKEOUT, source.strikeOut);
    InitEffect(IDC_FONT_SUPERSCRIPT, LLE_CHAR_POSITION, source.position == LLE_POSITION_SUPERSCRIPT);
    InitEffect(IDC_FONT_SUBSCRIPT, LLE_CHAR_POSITION, source.position == LLE_POSITION_SUBSCRIPT);
    InitEffect(IDC_FONT_SMALLCAPS, LLE_CHAR_SMALLCAPITALS, source.smallCapitals);
    // The box is set up although it is not shown, because ReadChoices still reads it for the
    // sample.
    HLEShowItems(*this, {IDC_FONT_SMALLCAPS}, false);

    m_comboScale.LimitText(4);
    m_comboScale.FillScales();
    // Integer division drops tenths of a percent: 805 is shown as 80%. OnOK allows for that.
    if (source.mask & LLE_CHAR_SCALE)
        m_comboScale.SetScale(source.scale / engineUnitsPerPercent);

    HLEFillChoices(
        m_comboSpacing,
        {{IDS_FONT_SPACING_NORMAL, Normal}, {IDS_FONT_EXPANDED, Expanded}, {IDS_FONT_CONDENSED, Condensed}});
    HLESetEditUnit(m_editSpacing, HLE_POINTS);
    m_editSpacing.m_bShowZero = FALSE;
    if (source.mask & LLE_CHAR_SPACING)
        ShowSpacing(source.spacing);

    // From here on notifications count as changes. Those caused by filling the controls above must
    // not, or untouched values would be marked in m_dwChanged.
    m_bOpen = true;
    UpdatePreview();
    // Windows sets the focus itself when OnInitDialog returns TRUE, so the result must be FALSE
    // once a control has been given it here.
    CWnd* pFocus = m_nFocusID ? GetDlgItem(m_nFocusID) : nullptr;
    if (pFocus)
        GotoDlgCtrl(pFocus);
    return !pFocus;
}

void CHLEFontDlg::InitColor(CHLEColorComboBox& combo, DWORD dwBit, int nColor) {
    combo.Fill(dwBit == LLE_CHAR_TEXTCOLOUR, TRUE);
    combo.SetDroppedWidth(150);
    HLEUsePlainHeight(combo);
    // With a mixed colour nothing is selected, and ReadChoices then leaves the bit out.
    if (m_cfSource.mask & dwBit)
        combo.SetColor(COLORREF(nColor));
}

// A known value gets an ordinary automatic box with two states. A mixed one gets BS_3STATE, which
// doesn't change by itself when clicked; OnEffectClicked steps it, and recognises it by this
// style.
void CHLEFontDlg::InitEffect(int nID, DWORD dwBit, bool bOn) {
    const bool bKnown = m_cfSource.mask & dwBit;
    SendDlgItemMessage(nID, BM_SETSTYLE, bKnown ? BS_AUTOCHECKBOX : BS_3STATE);
    CheckDlgButton(nID, !bKnown ? BST_INDETERMINATE : bOn ? BST_CHECKED : BST_UNCHECKED);
}

// Converts the source's size from hundredths of a point to twips: 1200 / 5 = 240, or 12 points. A
// mixed size becomes -1, which shows an empty field. Refill uses this value only if the box holds
// no valid size of its own.
void CHLEFontDlg::RefillSizes() {
    CString strFace;
    m_comboFace.GetCurrentText(strFace);
    const int nSource =
        m_cfSource.mask & LLE_CHAR_SIZE ? m_cfSource.size / SizeCombo::EngineUnitsPerTwip : -1;
    m_comboSize.Refill(m_comboFace.FindFont(strFace), m_pPrinterDC, nSource);
}

// ---- editing ----

BOOL CHLEFontDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
    // The base class runs the message map first, so the handlers have already adjusted dependent
    // controls, such as the other position box, when the sample is built below.
    const BOOL bHandled = CHLEDialog::OnCommand(wParam, lParam);
    for (const auto& change : changes)
        if (m_bOpen && m_hWnd && change.nID == LOWORD(wParam) && change.nCode == HIWORD(wParam)) {
            // Records that the value was touched, not that it differs; OnOK compares it with the
            // source later.
            m_dwChanged |= change.dwBit;
            UpdatePreview();
            // A half-typed size, style or scale waits for the next repaint.
            if (change.nCode != CBN_EDITCHANGE || change.nID == IDC_FONT_FACE)
                m_preview.Invalidate(FALSE);
        }
    return bHandled;
}

// The editor's combo boxes keep the Enter key from the dialog, and report it.
void CHLEFontDlg::OnReturn(UINT, NMHDR*, LRESULT*) { OnOK(); }

void CHLEFontDlg::OnEffectClicked(UINT nID) {
    const int nBox = int(nID);
    UINT nState = IsDlgButtonChecked(nBox);
    // Steps a box that began as mixed: indeterminate, checked, unchecked and back to
    // indeterminate, so that the person can return to leaving the selection as it is. Automatic
    // boxes have already changed by now.
    if ((GetDlgItem(nBox)->GetStyle() & BS_TYPEMASK) == BS_3STATE) {
        nState = nState == BST_INDETERMINATE ? BST_CHECKED
                 : nState == BST_CHECKED     ? BST_UNCHECKED
                                             : BST_INDETERMINATE;
        CheckDlgButton(nBox, nState);
    }
    // Keeps the two position boxes consistent. Checking one clears the other, and making one mixed
    // makes both mixed, which is why ReadChoices can take the mask bit from the superscript box
    // alone. Clearing a box leaves the other as it is.
    if (nState != BST_UNCHECKED && (nID == IDC_FONT_SUPERSCRIPT || nID == IDC_FONT_SUBSCRIPT))
        CheckDlgButton(nID == IDC_FONT_SUBSCRIPT ? IDC_FONT_SUPERSCRIPT : IDC_FONT_SUBSCRIPT,
                       nState == BST_CHECKED ? BST_UNCHECKED : BST_INDETERMINATE);
}

// Mixed boxes give the normal position too. The missing LLE_CHAR_POSITION bit is what tells them
// apart.
int CHLEFontDlg::GetPosition() const {
    return IsDlgButtonChecked(IDC_FONT_SUPERSCRIPT) == BST_CHECKED ? LLE_POSITION_SUPERSCRIPT
           : IsDlgButtonChecked(IDC_FONT_SUBSCRIPT) == BST_CHECKED ? LLE_POSITION_SUBSCRIPT
                                                                   : LLE_POSITION_NORMAL;
}

// The sign moves into the kind and the field shows the absolute value: -30 twips is Condensed with
// 30. The enumerators serve as list positions, so their values must match the order in which
// OnInitDialog fills the box.
void CHLEFontDlg::ShowSpacing(int nTwips) {
    m_comboSpacing.SetCurSel(nTwips > 0 ? Expanded : nTwips < 0 ? Condensed : Normal);
    m_editSpacing.SetValue(std::abs(nTwips));
}

// The inverse of ShowSpacing: 30 twips gives -30 if Condensed is selected, and 30 for any other
// selection, including none.
int CHLEFontDlg::GetSpacing() {
    int nTwips = 0;
    HLEReadUnitEdit(m_editSpacing, nTwips);
    nTwips = std::clamp(nTwips, 0, HLE_MAX_LENGTH);
    return m_comboSpacing.GetCurSel() == Condensed ? -nTwips : nTwips;
}

// Normal resets the number. Another kind with a blank field gets one step, as it would otherwise
// have no effect; a number already there is kept.
void CHLEFontDlg::OnSpacingKindChosen() {
    if (m_comboSpacing.GetCurSel() == Normal)
        m_editSpacing.SetValue(0);
    else if (HLEIsBlank(m_editSpacing))
        m_editSpacing.SetValue(GetSpacingStep());
}

void CHLEFontDlg::OnSpacingTyped() {
    // Text that the dialog itself sets must not change the kind, or showing a value could override
    // what was just selected.
    if (m_editSpacing.m_bSettingText)
        return;
    // A number typed while the kind is Normal or not selected (-1) is taken as Expanded. Condensed
    // stays, so its number can be edited.
    if (HLEIsBlank(m_editSpacing))
        m_comboSpacing.SetCurSel(Normal);
    else if (m_comboSpacing.GetCurSel() <= Normal)
        m_comboSpacing.SetCurSel(Expanded);
}

// Steps the signed value, so the button passes through zero: from one step condensed, up leads to
// Normal and then to Expanded. The nonzero result keeps the spin control from changing its own
// position.
void CHLEFontDlg::OnSpacingSpin(NMHDR* pHeader, LRESULT* pResult) {
    const int nStep = HLEIsSpinUp(pHeader) ? GetSpacingStep() : -GetSpacingStep();
    ShowSpacing(std::clamp(GetSpacing() + nStep, -HLE_MAX_LENGTH, HLE_MAX_LENGTH));
    *pResult = TRUE;
}

// The values that can't be wrong. Their bits are set unless they are mixed.
void CHLEFontDlg::ReadChoices(LLECharFormat& format) const {
    // No selection means that the value is mixed, or for the colours and the underline that none
    // was chosen; the bit and the value then stay as the caller had them.
    const auto readCombo = [&](const CComboBox& combo, DWORD dwBit, int& nValue) {
        if (combo.GetCurSel() >= 0) {
            format.mask |= dwBit;
            nValue = GetComboSelItemData(combo);
        }
    };
    const auto readBox = [&](int nID, DWORD dwBit) {
        if (IsDlgButtonChecked(nID) != BST_INDETERMINATE)
            format.mask |= dwBit;
        return IsDlgButtonChecked(nID) == BST_CHECKED;
    };
    readCombo(m_comboUnderline, LLE_CHAR_UNDERLINE, format.underline);
    readCombo(m_comboColor, LLE_CHAR_TEXTCOLOUR, format.textColour);
    readCombo(m_comboBackground, LLE_CHAR_BACKGROUND, format.background);
    format.strikeOut = readBox(IDC_FONT_STRIKEOUT, LLE_CHAR_STRIKEOUT);
    format.smallCapitals = readBox(IDC_FONT_SMALLCAPS, LLE_CHAR_SMALLCAPITALS);
    readBox(IDC_FONT_SUPERSCRIPT, LLE_CHAR_POSITION); // both boxes are mixed together
    format.position = GetPosition();
}

// ---- the sample ----

LOGFONT CHLEFontDlg::BuildPreviewFont() {
    CString strFace, strStyle;
    m_comboFace.GetCurrentText(strFace);
    m_comboStyle.GetCurrentText(strStyle);
    // Searches by prefix, so a half-typed style already shows in the sample. Empty text is
    // excluded beforehand and gives the regular style.
    const int nStyleItem = strStyle.IsEmpty() ? -1 : m_comboStyle.FindString(-1, strStyle);
    const DWORD_PTR style = nStyleItem < 0 ? 0 : m_comboStyle.GetItemData(nStyleItem);

    LOGFONT font{};
    // At 96 dpi, 12 points are 240 twips, and 240 * 96 / 1440 = 16 pixels. The minus sign asks GDI
    // for the height of the characters without internal leading. Without a valid size the height
    // is 0, GDI's default.
    font.lfHeight = -MulDiv(m_comboSize.GetValidSize().value_or(0), HLEGlobals().m_nDpiY, 1440);
    // A raised or lowered sample is drawn at two thirds of the size: -16 becomes -11.
    if (GetPosition() != LLE_POSITION_NORMAL)
        font.lfHeight = MulDiv(font.lfHeight, 2, 3);
    font.lfWeight = style & LLE_STYLE_BOLD ? FW_BOLD : FW_NORMAL;
    font.lfItalic = (style & LLE_STYLE_ITALIC) != 0;
    font.lfCharSet = DEFAULT_CHARSET;
    font.lfOutPrecision = OUT_STROKE_PRECIS;
    font.lfClipPrecision = CLIP_STROKE_PRECIS;
    font.lfQuality = DRAFT_QUALITY;
    // The source's own name is not completed, because CheckFace accepts it as it stands, even if
    // another listed face begins with it.
    if (const int nFace = m_comboFace.FindString(-1, strFace);
        nFace >= 0 && !strFace.IsEmpty() && strFace != m_fontSource.name && m_comboFace.GetCurSel() < 0)
        m_comboFace.GetLBText(nFace, strFace); // what OK will complete the typed name to
    lstrcpyn(font.lfFaceName, strFace, LF_FACESIZE);
    return font;
}

// Runs while a value may be half typed, so nothing is refused here. A scale that can't be read or
// is out of range leaves the default of the new format.
void CHLEFontDlg::UpdatePreview() {
    LLECharFormat format;
    ReadChoices(format);
    format.spacing = GetSpacing();
    if (int nPercent = 0;
        m_comboScale.GetScale(nPercent) == HLE_READ_OK && nPercent >= minScale && nPercent <= maxScale)
        format.scale = nPercent * engineUnitsPerPercent;
    m_preview.SetFormat(BuildPreviewFont(), format);
}

// ---- OK ----

void CHLEFontDlg::OnOK() {
    // The mask starts empty so that a bit stands for a value that was really read.
    LLECharFormat format{.mask = 0};
    ReadChoices(format);
    // The first check that fails ends OnOK and keeps the dialog open. The face comes last because
    // it may ask a question, which would be pointless if another field were still refused.
    if (!CheckStyle(format) || !CheckSize(format) || !CheckScale(format) || !CheckSpacing(format) ||
        !CheckFace())
        return;
    // The scale is shown rounded, so the same number may still be meant as a change.
    const DWORD dwDifferent = ~m_cfSource.mask | format.Differences(m_cfSource) | LLE_CHAR_SCALE;
    // A bit survives if the value was touched and either was mixed in the source or now differs
    // from it. Turning strikeout on and off again therefore changes nothing, but setting it for a
    // mixed selection counts whichever way it ends.
    format.mask &= m_dwChanged & dwDifferent;
    m_cfResult = format;
    EndDialog(IDOK);
}

BOOL CHLEFontDlg::CheckStyle(LLECharFormat& format) {
    // The text is completed even if the style wasn't touched, since that call comes first in the
    // condition. An empty field means that the styles stay as they are.
    if (HLECompleteText(m_comboStyle).IsEmpty() || !(m_dwChanged & LLE_CHAR_STYLE))
        return TRUE;
    // Still no item after completion, so the text is not the beginning of any listed style.
    if (m_comboStyle.GetCurSel() < 0)
        return HLERefuseField(m_comboStyle, IDS_MSG_FONT_STYLE);
    format.mask |= LLE_CHAR_STYLE;
    format.style = GetComboSelItemData(m_comboStyle);
    return TRUE;
}

BOOL CHLEFontDlg::CheckSize(LLECharFormat& format) {
    int nTwips = 0;
    const int nRead = m_comboSize.GetSize(nTwips);
    // An emptied field is not an error: the bit stays unset and the selection keeps its sizes.
    // CheckScale does the same.
    if (!(m_dwChanged & LLE_CHAR_SIZE) || nRead == HLE_READ_EMPTY)
        return TRUE;
    if (nRead != HLE_READ_OK)
        return HLERefuseField(m_comboSize, IDS_MSG_NOT_A_NUMBER);
    if (!m_comboSize.GetValidSize())
        return HLERefuseField(m_comboSize, IDS_MSG_NUMBER_RANGE,
                              HLEFormatMeasureValue(SizeCombo::MinSize, HLE_POINTS, 1),
                              HLEFormatMeasureValue(SizeCombo::MaxSize, HLE_POINTS, 1));
    format.mask |= LLE_CHAR_SIZE;
    // From twips to the engine's hundredths of a point: 11 points are 220 twips and become 1100.
    format.size = nTwips * SizeCombo::EngineUnitsPerTwip;
    return TRUE;
}

BOOL CHLEFontDlg::CheckScale(LLECharFormat& format) {
    int nPercent = 0;
    const int nRead = m_comboScale.GetScale(nPercent);
    if (!(m_dwChanged & LLE_CHAR_SCALE) || nRead == HLE_READ_EMPTY)
        return TRUE;
    if (nRead != HLE_READ_OK)
        return HLERefuseField(m_comboScale, IDS_MSG_NOT_A_NUMBER);
    // GetScale turns negative input into 0, so that is refused here as below the minimum.
    if (nPercent < minScale || nPercent > maxScale)
        return HLERefuseField(m_comboScale, IDS_MSG_NUMBER_RANGE, minScale, maxScale);
    format.mask |= LLE_CHAR_SCALE;
    format.scale = nPercent * engineUnitsPerPercent;
    return TRUE;
}

BOOL CHLEFontDlg::CheckSpacing(LLECharFormat& format) {
    if (!(m_dwChanged & LLE_CHAR_SPACING) || m_comboSpacing.GetCurSel() < 0)
        return TRUE;
    // This number is used for checking only. GetSpacing reads the field again, because it adds the
    // sign that the kind stands for.
    if (int nTwips = 0; !HLEValidateUnitEdit(m_editSpacing, 0, HLE_MAX_LENGTH, nTwips))
        return FALSE;
    format.mask |= LLE_CHAR_SPACING;
    format.spacing = GetSpacing();
    return TRUE;
}

// The selection's own font is no change, even when it isn't installed.
BOOL CHLEFontDlg::CheckFace() {
    // An empty name tells the caller that the font stays. It is reset on each attempt, so an
    // earlier OK that was refused leaves nothing behind.
    m_fontResult = {.name = {}};
    CString strFace;
    m_comboFace.GetCurrentText(strFace);
    if (strFace.IsEmpty() || strFace == m_fontSource.name)
        return TRUE;
    // Completion comes before the search, because FindFont needs the full text of an item. The
    // question about an unlisted font is therefore asked about the completed name.
    strFace = HLECompleteText(m_comboFace);
    const HLEFontEntry* pListed = m_comboFace.FindFont(strFace);
    const auto font = pListed ? pListed->GetFontAttr() : CHLEFontComboBox::AskForUnlisted(strFace);
    // If the person declines, the field is selected for another try and the dialog stays open. A
    // name that was completed to the source's own font passes but is not reported as a change.
    if (!font)
        HLESelectField(m_comboFace);
    else if (font->name != m_fontSource.name)
        m_fontResult = *font;
    return font.has_value();
}
