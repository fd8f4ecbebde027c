// The table of all controls' window classes.
#include "platform/widgets/Classes.h"

#include "platform/user/Input.h"
#include "platform/user/Window.h"
#include "platform/user/WindowClass.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/ComboBoxEx.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Header.h"
#include "platform/widgets/ListBox.h"
#include "platform/widgets/ListHost.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/ProgressBar.h"
#include "platform/widgets/RichEdit.h"
#include "platform/widgets/ScrollBar.h"
#include "platform/widgets/Static.h"
#include "platform/widgets/StatusBar.h"
#include "platform/widgets/Tab.h"
#include "platform/widgets/ToolBar.h"
#include "platform/widgets/ToolTips.h"
#include "platform/widgets/TrackBar.h"
#include "platform/widgets/TreeView.h"
#include "platform/widgets/UpDown.h"

namespace platform {

// Registers the controls' window classes from one table, so that windows can be created by these
// names. A row joins a class name to a window procedure from Classes.h, a cursor and a style, and
// the loop turns it into a WNDCLASSW. This has to run before the first control is created.
// InitCommonControlsEx registers nothing itself and just reports success.
void registerWidgets() {
    static const struct {
        LPCWSTR name;
        WNDPROC procedure;
        LPCWSTR cursor;
        // CS_DBLCLKS lets a window receive double-click messages; without it the second press
        // arrives as another plain button-down. Tool tips and progress bars do without.
        UINT style;
    } classes[] = {
        {WC_BUTTONW, buttonProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_STATICW, staticProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_EDITW, editProcedure, IDC_IBEAM, CS_DBLCLKS},
        {RICHEDIT_CLASS, richEditProcedure, IDC_IBEAM, CS_DBLCLKS},
        {RICHEDIT_CLASS10, richEditProcedure, IDC_IBEAM, CS_DBLCLKS},
        {WC_LISTBOXW, listBoxProcedure, IDC_ARROW, CS_DBLCLKS},
        {comboListClass, listBoxProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_COMBOBOXW, comboBoxProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_COMBOBOXEXW, comboBoxExProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_HEADERW, headerProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_LISTVIEWW, listViewProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_TREEVIEWW, treeViewProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_TABCONTROLW, tabProcedure, IDC_ARROW, CS_DBLCLKS},
        {TOOLBARCLASSNAMEW, toolBarProcedure, IDC_ARROW, CS_DBLCLKS},
        {TOOLTIPS_CLASSW, toolTipsProcedure, IDC_ARROW, 0},
        {WC_SCROLLBARW, scrollBarProcedure, IDC_ARROW, CS_DBLCLKS},
        {STATUSCLASSNAMEW, statusBarProcedure, IDC_ARROW, CS_DBLCLKS},
        {PROGRESS_CLASSW, progressBarProcedure, IDC_ARROW, 0},
        {UPDOWN_CLASSW, upDownProcedure, IDC_ARROW, CS_DBLCLKS},
        {TRACKBAR_CLASSW, trackBarProcedure, IDC_ARROW, CS_DBLCLKS},
    };
    for (const auto& each : classes) {
        WNDCLASSW description{};
        // A global class can be found by other modules than the one that registers it.
        description.style = each.style | CS_GLOBALCLASS;
        description.lpfnWndProc = each.procedure;
        // Room for one pointer in each window, 8 bytes in a 64-bit program.
        description.cbWndExtra = sizeof(void*);
        // With a null instance the name means one of the system's own cursors.
        description.hCursor = LoadCursorW(nullptr, each.cursor);
        description.lpszClassName = each.name;
        RegisterClassW(&description);
    }
}

} // namespace platform

// The argument is not read, so a null pointer or any choice of classes gets the same answer.
BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX*) { return TRUE; }
