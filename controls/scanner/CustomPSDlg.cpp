/*
 * Keeps the paper's width and height as exact doubles while the edit fields show them rounded to
 * two decimals in the chosen unit. SetValues has to run before the dialog opens, and GetValues
 * delivers the result after OK has accepted it. Both a change of unit and OK read the fields
 * through TypedLength, which takes m_eUnit as the unit of the texts, so that member may change
 * only once the texts are rewritten.
 */
#include "controls/scanner/CustomPSDlg.h"

#include "controls/scanner/PaperFormats.h"
#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/ScannerHelp.h"
#include "controls/scanner/ScannerLists.h"
#include "controls/scanner/ScannerTrace.h"
#include "platform/mfc/App.h"

#include <charconv>
#include <cmath>

namespace {

// 0 for a text that starts with no number. A comma counts as the decimal point.
double ParseNumber(CString text) {
    // from_chars takes neither leading blanks nor a plus sign, so they go first.
    text.TrimLeft(u" \t+");
    text.Replace(u",", u".");
    const CStringA digits(text);
    double value = 0;
    // The parser ignores the locale and stops at the first character that does not fit: "21,5 cm"
    // gives 21.5. On failure the value stays 0.
    std::from_chars(digits.GetString(), digits.GetString() + digits.GetLength(), value);
    // from_chars also accepts "inf" and "nan"; both count as 0 here.
    return std::isfinite(value) ? value : 0;
}

} // namespace

BEGIN_MESSAGE_MAP(CCustomPSDlg, CDialog)
ON_BN_CLICKED(IDOK, &CCustomPSDlg::OnBnOKClicked)
ON_CBN_SELCHANGE(IDC_SPC_UNIT, &CCustomPSDlg::OnChangeMeasuramentUnit)
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

CCustomPSDlg::CCustomPSDlg(CWnd* pParent) : CDialog(IDD_SPC_CUSTOMSIZE, pParent) {}

void CCustomPSDlg::SetValues(CSize size, CSize maximum, eUnitType eUnit) {
    m_width = size.cx;
    m_height = size.cy;
    m_sizeMax = maximum;
    m_eUnit = eUnit;
}

CSize CCustomPSDlg::GetValues() const {
    // The casts truncate, so a result a hair below 10200 would come back as 10199.
    constexpr double noise = 1e-6; // 21.59 cm is 10200 exactly, but not in binary
    return {int(m_width + noise), int(m_height + noise)};
}

void CCustomPSDlg::DoDataExchange(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_SPC_WIDTH, m_editWidth);
    DDX_Control(pDX, IDC_SPC_HEIGHT, m_editHeight);
    DDX_Control(pDX, IDC_SPC_UNIT, m_comboUnit);
}

BOOL CCustomPSDlg::OnInitDialog() {
    TRACE_MESSAGE(Detail, "CustomPSDlg.OnInitDialog.");
    CDialog::OnInitDialog();
    // The combo box is bound in the base call, through DoDataExchange, so it cannot be filled
    // earlier.
    FillUnitList(m_comboUnit, m_eUnit);
    OnChangeMeasuramentUnit();
    return TRUE;
}

// A field that is empty, or still shows the length, means exactly that length and not its rounded text.
double CCustomPSDlg::TypedLength(const CEdit& edit, double shown) const {
    CString text;
    edit.GetWindowText(text);
    // 10000 units show as "21.17" cm, which would convert back to about 10001.57. Comparing the
    // texts keeps the 10000.
    if (text.IsEmpty() || text == FormatLength(shown, m_eUnit))
        return shown;
    return ConvertUnitToMeasurement(ParseNumber(text), m_eUnit);
}

void CCustomPSDlg::OnChangeMeasuramentUnit() {
    TRACE_MESSAGE(Detail, "CustomPSDlg.OnChangeMeasuramentUnit.");
    // Kept in a local at first, because the two texts below are still in the old unit.
    const auto eUnit = eUnitType(SelectedData(m_comboUnit));
    m_width = TypedLength(m_editWidth, m_width);
    m_height = TypedLength(m_editHeight, m_height);
    m_editWidth.SetWindowText(FormatLength(m_width, eUnit));
    m_editHeight.SetWindowText(FormatLength(m_height, eUnit));
    m_eUnit = eUnit;
}

bool CCustomPSDlg::ValidateValues() {
    const double width = TypedLength(m_editWidth, m_width);
    const double height = TypedLength(m_editHeight, m_height);
    // Fractions are dropped, or the maximum as it is shown would be refused.
    if (!(width >= 1 && width < m_sizeMax.cx + 1.0 && height >= 1 && height < m_sizeMax.cy + 1.0))
        return false;
    // Stored only when both lengths pass, so a refused size leaves the former pair intact.
    m_width = width;
    m_height = height;
    return true;
}

void CCustomPSDlg::OnBnOKClicked() {
    TRACE_MESSAGE(Detail, "CustomPSDlg.OnBnOKClicked.");
    if (ValidateValues())
        EndDialog(IDOK);
    else
        MessageBox(LoadText(IDS_SPC_BADSIZE), nullptr, MB_OK | MB_ICONERROR);
}

BOOL CCustomPSDlg::OnHelpInfo(HELPINFO* pInfo) { return g_CustomSizeHelp.OnHelpInfo(*this, *pInfo); }

void CCustomPSDlg::OnContextMenu(CWnd* pWnd, CPoint point) { g_CustomSizeHelp.OnContextMenu(*this, pWnd); }
