/*
 * Pairs each control of the scanner's windows with a help topic and wraps each table in a
 * CDialogHelp object for its window. The tables are flat lists of control id and topic number, and
 * a pair of zeros ends each of them. The topics of the two pages are macros, because the window
 * that shows everything at once needs the same pairs in one table.
 */
#include "controls/scanner/ScannerHelp.h"

#include "controls/scanner/ResourceIds.h"
#include "platform/dialogs/Dialog.h"
#include "platform/dialogs/PropertySheet.h"

namespace {

constexpr int scannerHelpCode = 0x68;

// clang-format off
#define GENERAL_TOPICS \
    IDC_SPC_MODEL_LABEL, 1611,       IDC_SPC_MODEL, 1611, \
    IDC_SPC_DRIVER_LABEL, 1612,      IDC_SPC_DRIVER, 1612, \
    IDC_SPC_BRIGHTNESS_LABEL, 1613,  IDC_SPC_BRIGHTNESS, 1613,    IDC_SPC_BRIGHTNESS_EDIT, 1613, \
    IDC_SPC_AUTOBRIGHTNESS, 1614,    IDC_SPC_DEFBRIGHTNESS, 1615, \
    IDC_SPC_CONTRAST_LABEL, 1616,    IDC_SPC_CONTRAST, 1616,      IDC_SPC_CONTRAST_EDIT, 1616, \
    IDC_SPC_DEFCONTRAST, 1617, \
    IDC_SPC_PAPERSOURCE_LABEL, 1618, IDC_SPC_PAPERSOURCE, 1618, \
    IDC_SPC_PAPERSIZE_LABEL, 1619,   IDC_SPC_PAPERSIZE, 1619, \
    IDC_SPC_PORTRAIT, 1620,          IDC_SPC_LANDSCAPE, 1621, \
    IDC_SPC_RESOLUTION_LABEL, 1622,  IDC_SPC_RESOLUTION, 1622, \
    IDC_SPC_ORIENTATION_LABEL, 1623, IDC_SPC_ORIENTATION, 1623, \
    IDC_SPC_ADF_LABEL, 1624,         IDC_SPC_ADF, 1624
// The last pair has no comma after it, since the tables that use the macro add their own. A label
// shares the topic of its control, so either one leads to the same help.
#define ADVANCED_TOPICS \
    IDC_SPC_DUPLEX_LABEL, 1631,      IDC_SPC_DUPLEX, 1631, \
    IDC_SPC_STARTMODE_LABEL, 1632,   IDC_SPC_STARTMODE, 1632,     IDC_SPC_KEEPUI, 1633, \
    IDC_SPC_COLORMODE_LABEL, 1634,   IDC_SPC_COLORMODE, 1634, \
    IDC_SPC_DROPOUT_LABEL, 1635,     IDC_SPC_DROPOUT, 1635, \
    IDC_SPC_PREVIEW_LABEL, 1636,     IDC_SPC_PREVIEW, 1636, \
    IDC_SPC_TESTSCAN, 1637,          IDC_SPC_MARGINS_LABEL, 1638, \
    IDC_SPC_TOP_LABEL, 1639,         IDC_SPC_TOP, 1639, \
    IDC_SPC_LEFT_LABEL, 1640,        IDC_SPC_LEFT, 1640, \
    IDC_SPC_RIGHT_LABEL, 1641,       IDC_SPC_RIGHT, 1641, \
    IDC_SPC_BOTTOM_LABEL, 1642,      IDC_SPC_BOTTOM, 1642

constexpr DWORD general[] = {GENERAL_TOPICS, 0, 0};
constexpr DWORD advanced[] = {ADVANCED_TOPICS, 0, 0};
constexpr DWORD complete[] = {
    GENERAL_TOPICS, ADVANCED_TOPICS, IDOK, 1601, IDCANCEL, 1602, IDC_SPC_APPLY, 1603, IDC_SPC_DEFAULT, 1604, 0, 0};
// The sheet's Apply button has the id ID_APPLY_NOW, unlike the one in the complete window, but
// leads to the same topic, 1603.
constexpr DWORD sheet[] = {IDOK, 1601, IDCANCEL, 1602, ID_APPLY_NOW, 1603, IDC_SPC_DEFAULT, 1604, 0, 0};
// OK and Cancel have topics of their own here, 1654 and 1655, so the pairs of the other tables
// cannot be reused.
constexpr DWORD customSize[] = {
    IDOK, 1654, IDCANCEL, 1655, IDC_SPC_WIDTH, 1651, IDC_SPC_HEIGHT, 1652, IDC_SPC_UNIT, 1653, 0, 0};
// clang-format on

} // namespace

// Constants are local to their source file unless declared extern first, which the included header
// does.
const CDialogHelp g_CompleteDlgHelp{scannerHelpCode, 1600, complete};
const CDialogHelp g_SheetHelp{scannerHelpCode, 0, sheet};
const CDialogHelp g_GeneralPageHelp{scannerHelpCode, 1610, general};
const CDialogHelp g_AdvancedPageHelp{scannerHelpCode, 1630, advanced};
const CDialogHelp g_CustomSizeHelp{scannerHelpCode, 1650, customSize};
