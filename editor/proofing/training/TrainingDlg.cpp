/*
 * Shows a letter of the page magnified and in its line, takes the text it stands for and teaches
 * the kernel that pairing. SetLearnObject has to be called before the dialog opens, since
 * OnInitDialog has the library choose the shape and then builds the pictures and the suggestion. A
 * click in the magnified picture selects at another point and repeats both steps. OnOK turns the
 * text into a single code for CoreDoLearn. The library calls take the address of m_hLearnObject,
 * so a CLearnRecord is made afresh for each reading and not kept across them.
 */
#include "editor/proofing/training/TrainingDlg.h"

#include "editor/proofing/ResourceIds.h"
#include "editor/proofing/ToolHelpers.h"
#include "editor/proofing/charmap/CharMapBarDlg.h"
#include "editor/proofing/training/LearnRecord.h"
#include "editor/proofing/training/PageArea.h"
#include "editor/view/HLEView.h"
#include "editor/view/controls/EditorFonts.h"
#include "frame/control/Platform.h"
#include "frame/control/RegisteredNames.h"
#include "frame/control/TraceScope.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/user/System.h"
#include "toolkit/kernel/Characters.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr int LONGEST_TEXT = 20;
constexpr int MARGIN = 10, WIDE_MARGIN = 20; // around the letter, in pixels of the page
constexpr COLORREF LETTER_INK = RGB(0, 0, 255), OTHER_INK = RGB(255, 255, 0), ZOOMED_PAPER = RGB(0, 255, 255);
// OR turns black ink into the colour and leaves white alone; AND colours the white paper and
// leaves black alone. The Windows headers have no names for these two operations.
constexpr DWORD PATTERN_OR_TARGET = 0x00FA0089, PATTERN_AND_TARGET = 0x00A000C9;

// clang-format off
constexpr DWORD controlTopics[] = {
    IDC_TRAINING_STRIP, 1041,            IDC_TRAINING_ZOOM, 1042,       IDC_TRAINING_HINT, 1043,
    IDC_TRAINING_SUGGESTION_LABEL, 1043, IDC_TRAINING_SUGGESTION, 1043, IDC_TRAINING_LEARN_LABEL, 1044,
    IDC_TRAINING_LEARN, 1044,            IDC_TRAINING_CHARMAP, 1045,    IDOK, 1046, IDCANCEL, 1047, 0, 0};
// clang-format on

// A wide letter does without its margins at the sides; a tiny one gets wider margins.
CRect GetZoomArea(const CRect& rcLetter, const CRect& rcPage, CSize button) {
    // Each test measures the area with the margins chosen so far, so their order counts. With a
    // button 540 wide, a letter of 170 has 190 with margins, and 3 * 190 > 540 removes them. A
    // letter of 6 has 26, less than 540 / 18 = 30, and gets 20 on each side. The result never
    // leaves the page.
    CSize margin(MARGIN, MARGIN);
    const auto area = [&] {
        CRect rect = rcLetter;
        rect.InflateRect(margin);
        return rect & rcPage;
    };
    if (3 * area().Width() > button.cx)
        margin.cx = 0;
    if (area().Width() < button.cx / 18)
        margin.cx = WIDE_MARGIN;
    if (area().Height() < button.cy / 12)
        margin.cy = WIDE_MARGIN;
    return area();
}

} // namespace

BEGIN_MESSAGE_MAP(CTrainingDlg, CHLEDialog)
ON_EN_CHANGE(IDC_TRAINING_LEARN, &CTrainingDlg::OnChangeEditLearn)
ON_BN_CLICKED(IDC_TRAINING_CHARMAP, &CTrainingDlg::OnCharmapButton)
ON_REGISTERED_MESSAGE(MSG_ZOOMCLICKED, &CTrainingDlg::OnZoomClicked)
END_MESSAGE_MAP()

CTrainingDlg::CTrainingDlg(CHLEView* pView) : CHLEDialog(IDD_TRAINING, {1040, controlTopics}, pView, pView) {}

void CTrainingDlg::SetLearnObject(HLEARNOBJECT hLearnObject, int nSel, int nSelLength) {
    TRACE_CHECK(hLearnObject != 0);
    m_hLearnObject = hLearnObject;
    m_nSel = nSel;
    m_nSelLength = nSelLength;
}

BOOL CTrainingDlg::OnInitDialog() {
    TRACE_SCOPE("TrainingDlg.OnInitDialog");
    CHLEDialog::OnInitDialog();
    CreateDialogUnicodeFont(m_font, GetFont());
    m_editLearn.SubclassDlgItem(IDC_TRAINING_LEARN, this);
    m_editLearn.SetFont(&m_font, FALSE);
    m_editLearn.SetEventMask(m_editLearn.GetEventMask() | ENM_CHANGE);
    m_editSuggestion.SubclassDlgItem(IDC_TRAINING_SUGGESTION, this);
    m_editSuggestion.SetFont(&m_font, FALSE);
    m_editSuggestion.SetOptions(ECOOP_OR, ECO_READONLY);
    m_editSuggestion.SetBackgroundColor(FALSE, GetSysColor(COLOR_BTNFACE));
    m_btnEnv.SubclassDlgItem(IDC_TRAINING_STRIP, this);
    m_btnZoom.SubclassDlgItem(IDC_TRAINING_ZOOM, this);
    // Kept now because m_btnEnv later takes the width of its picture; measured then, a strip cut
    // short by the page edge would narrow all later ones.
    m_cxEnv = GetChildRect(m_btnEnv).Width();

    if (!ChooseLetter() || !CreateLearnBitmaps()) {
        // The dialog ends before it is shown, and DoModal returns 0.
        EndDialog(0);
        HLEMessageBoxID(IDS_TRAINING_FAILED, MB_OK, UINT(-1));
        return trace.LogReturn(TRUE);
    }
    CenterWindow();
    m_editLearn.LimitText(LONGEST_TEXT);
    FreshSuggestion();
    GetDlgItem(IDOK)->EnableWindow(FALSE);
    m_editLearn.SetFocus();
    return trace.LogReturn(FALSE);
}

// As many of the selected letters as the library accepts as one shape.
BOOL CTrainingDlg::ChooseLetter() {
    // A selection of 3 tries 3, 2, then 1 letters; an empty one counts as 1.
    for (int nLength = std::max(m_nSelLength, 1); nLength > 0; --nLength)
        if (LearnNextValidLetter(&m_hLearnObject, WORD(m_nSel), nLength) == 0)
            return TRUE;
    return FALSE;
}

// ---- pictures ----

BOOL CTrainingDlg::CreateLearnBitmaps() {
    // The area comes first: both pictures and the clicks are reckoned from m_rcZoom.
    m_rcZoom = GetZoomArea(CLearnRecord(m_hLearnObject).GetLetterRect(), GetPageBounds(m_hPage),
                           m_btnZoom.GetRoom().Size());
    if (!CreateZoomBitmap())
        return FALSE;
    ConvertRunsToBitmap();
    return CreateEnvBitmap();
}

BOOL CTrainingDlg::CreateZoomBitmap() {
    if (!CopyPageArea(m_hPage, m_rcZoom, nullptr, m_bmpZoom)) {
        TRACE_MESSAGE(Error, "TrainingDlg.CreateZoomBitmap: krnGetImgArea failed!");
        return FALSE;
    }
    // Colours all ink in the area as foreign; ConvertRunsToBitmap then paints the chosen letter
    // over it.
    CBitmapDC(m_bmpZoom).Paint(m_rcZoom + -m_rcZoom.TopLeft(), OTHER_INK, PATTERN_OR_TARGET);
    m_btnZoom.SetBitmap(&m_bmpZoom);
    return TRUE;
}

void CTrainingDlg::ConvertRunsToBitmap() {
    CBitmapDC dc(m_bmpZoom);
    // Lets the runs be drawn in page coordinates: with the area starting at 500, a run at 512
    // lands at 12.
    dc.SetViewportOrg(-m_rcZoom.TopLeft());
    for (const CRect& run : CLearnRecord(m_hLearnObject).GetShape())
        dc.FillSolidRect(run, LETTER_INK);
}

// A strip of the line in which the magnified part lies right under the magnified picture.
BOOL CTrainingDlg::CreateEnvBitmap() {
    // Distance from the strip's left edge to the middle of the magnified picture, in page pixels.
    // If it is 150 and the area's middle lies at 500, the strip starts at 350. Near the left edge
    // of the page it starts at 0, and the two no longer line up.
    const int xCentre =
        ground::onUsualScreen(GetChildRect(m_btnZoom).CenterPoint().x - GetChildRect(m_btnEnv).left);
    const int xLeft = std::max(m_rcZoom.CenterPoint().x - xCentre, 0);
    const CRect rcStrip =
        CRect(xLeft, m_rcZoom.top, xLeft + ground::onUsualScreen(m_cxEnv), m_rcZoom.bottom) &
        GetPageBounds(m_hPage);
    if (!CopyPageArea(m_hPage, rcStrip, nullptr, m_bmpEnv)) {
        TRACE_MESSAGE(Error, "TrainingDlg.CreateEnvBitmap: krnGetImgArea failed!");
        return FALSE;
    }
    CRect rcMark = m_rcZoom + -rcStrip.TopLeft();
    // Keeps the mark clear of the button's frame at top and bottom.
    rcMark.DeflateRect(0, CPictureButton::FRAME);
    CBitmapDC(m_bmpEnv).Paint(rcMark, ZOOMED_PAPER, PATTERN_AND_TARGET);
    m_btnEnv.SetBitmap(&m_bmpEnv);
    return TRUE;
}

LRESULT CTrainingDlg::OnZoomClicked(WPARAM, LPARAM lParam) {
    // The message carries a pixel of the magnified picture; with the area at 500, 300, pixel 20, 7
    // is page point 520, 307. A result other than 0 leaves pictures and suggestion as they are.
    if (LearnSelectAtPoint(&m_hLearnObject, LOWORD(lParam) + m_rcZoom.left, HIWORD(lParam) + m_rcZoom.top) !=
        0)
        return 1;
    CreateLearnBitmaps();
    FreshSuggestion();
    // Painting into the bitmaps alone does not repaint the buttons.
    m_btnZoom.RedrawWindow();
    m_btnEnv.RedrawWindow();
    m_editLearn.SetFocus();
    return 1;
}

// ---- the text ----

void CTrainingDlg::FreshSuggestion() {
    LLEString strSuggestion;
    // Converts a copy of each code in place; one without a Unicode counterpart is left out.
    for (const ARTChar& entry : CLearnRecord(m_hLearnObject).GetResult())
        if (WCHAR unit = entry.code; ChrConvInternal2Unicode(&unit) == 0)
            strSuggestion += unit;
    m_editSuggestion.SetText(strSuggestion);
}

void CTrainingDlg::OnChangeEditLearn() {
    GetDlgItem(IDOK)->EnableWindow(KeepLearnableText(m_editLearn, LONGEST_TEXT) > 0);
}

void CTrainingDlg::OnCharmapButton() {
    CCharMapBarDlg dialog(GetView(), this);
    GetDlgItemText(IDC_TRAINING_LEARN_LABEL, dialog.m_strLabel);
    dialog.m_nMaxLength = LONGEST_TEXT;
    dialog.m_strText = m_editLearn.GetText();
    // The window may have gone while the map was open, so it is tested before the edit is used.
    if (dialog.DoModal() != IDOK || !m_hWnd)
        return;
    m_editLearn.SetText(dialog.m_strText);
    GotoDlgCtrl(&m_editLearn); // on the button, Enter would open the map again
}

void CTrainingDlg::OnOK() {
    TRACE_SCOPE("TrainingDlg.OnOK");
    const LLEString strText = m_editLearn.GetText();
    const int nLength = strText.GetLength();
    TRACE_CHECK(nLength != 0);
    const std::vector<WCHAR> codes = strText.GetInternalString();
    // CoreDoLearn takes one code, so a longer text is first turned into one by the library.
    // codes[0] relies on the OK button being off while the text is empty.
    const WORD wCode = nLength <= 1 ? WORD(codes[0]) : LearnTextToCharCode(codes.data(), nLength);
    if (CoreDoLearn(&m_hLearnObject, wCode, &m_hART) != 0) {
        TRACE_MESSAGE(Error, "TrainingDlg.OnOK: CoreDoLearn failed!");
        return EndDialog(IDCANCEL);
    }
    // Set only after learning has succeeded; a failure ends like a cancel and leaves the member
    // untouched.
    m_strText = strText;
    EndDialog(IDOK);
}
