#include "platform/widgets/Classes.h"

#include "platform/user/Input.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Header.h"
#include "platform/widgets/ListBox.h"
#include "platform/widgets/ListHost.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/Static.h"

namespace platform {

void registerWidgets() {
    static const struct {
        LPCWSTR name;
        WNDPROC procedure;
        LPCWSTR cursor;
        UINT style;
    } classes[] = {
        {WC_BUTTONW, buttonProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_STATICW, staticProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_EDITW, editProcedure, IDC_IBEAM, CS_DBLCLKS},
        {WC_LISTBOXW, listBoxProcedure, IDC_ARROW, CS_DBLCLKS},
        {comboListClass, listBoxProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_COMBOBOXW, comboBoxProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_HEADERW, headerProcedure, IDC_ARROW, CS_DBLCLKS},
        {WC_LISTVIEWW, listViewProcedure, IDC_ARROW, CS_DBLCLKS},
    };
    for (const auto& each : classes) {
        WNDCLASSW description{};
        description.style = each.style | CS_GLOBALCLASS;
        description.lpfnWndProc = each.procedure;
        description.cbWndExtra = sizeof(void*);
        description.hCursor = LoadCursorW(nullptr, each.cursor);
        description.lpszClassName = each.name;
        RegisterClassW(&description);
    }
}

} // namespace platform

void InitCommonControls() {}
BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX*) { return TRUE; }
