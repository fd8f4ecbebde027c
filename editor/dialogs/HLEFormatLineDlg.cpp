/*
 * Lets the user choose style, colour and width for one line: the first line of m_border fills the
 * chooser on opening, and OK puts the chosen line back as the only one.
 */
#include "editor/dialogs/HLEFormatLineDlg.h"

#include "editor/dialogs/ResourceIds.h"

// clang-format off
static constexpr DWORD controlTopics[] = {
    IDC_RULE_STYLE, 9361, IDC_RULE_COLOR, 9362, IDC_RULE_WIDTH, 9363, IDOK, 9364, IDCANCEL, 9365, 0, 0};
// clang-format on

static constexpr int widestLine = 120;

CHLEFormatLineDlg::CHLEFormatLineDlg(CHLEView* pView)
    : CHLEDialog(IDD_HLE_LINE, {9360, controlTopics}, pView, nullptr), m_chooser(RGB(0, 0, 0)) {}

void CHLEFormatLineDlg::DoDataExchange(CDataExchange* pDX) {
    m_chooser.Attach(pDX, IDC_RULE_STYLE, IDC_RULE_COLOR, IDC_RULE_WIDTH);
}

BOOL CHLEFormatLineDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    m_chooser.Fill(widestLine);
    const LLELineDesc line = m_border.Line(0);
    // When the chooser refuses the line, a single one stands in, at least 5 wide. A line of width
    // 0 is thus offered as 5, but the width selection below still gets 0.
    if (!m_chooser.SetLine(line))
        m_chooser.SetLine({LLE_LINE_SINGLE, std::max(line.width, 5), line.colour});
    m_chooser.SelectWidthUpTo(line.width);
    return TRUE;
}

BOOL CHLEFormatLineDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
    return CHLEDialog::OnCommand(wParam, lParam) || m_chooser.OnCommand(wParam, lParam);
}

void CHLEFormatLineDlg::OnOK() {
    m_border.scope = LLE_SCOPE_LINE;
    m_border.changed = LLE_BORDER_LINES;
    m_border.lines = {m_chooser.GetLine()};
    EndDialog(IDOK);
}
