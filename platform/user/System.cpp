#include "platform/user/System.h"

#include "platform/core/Text.h"
#include "platform/gdi/Draw.h"
#include "platform/user/Input.h"
#include "platform/user/Keyboard.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/SystemChange.h"
#include "platform/user/WindowRecord.h"

using namespace platform;

namespace {

LOGFONTW systemFont(bool bold) {
    LOGFONTW font{};
    GetObjectW(GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
    font.lfWeight = bold ? FW_BOLD : FW_NORMAL;
    return font;
}

void tellColours(const Machine& before, const Machine& now) {
    if (before.colours == now.colours)
        return;
    for (const auto& top : topLevelWindows())
        SendMessageW(top->handle, WM_SYSCOLORCHANGE, 0, 0);
    RedrawWindow(nullptr, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

void tellKeyboard(const platform::Machine& before, const platform::Machine& now) {
    if (before.keyboardLayout == now.keyboardLayout)
        return;
    CHARSETINFO charset{};
    TranslateCharsetInfo(reinterpret_cast<DWORD*>(uintptr_t(now.codePage)), &charset, TCI_SRCCODEPAGE);
    SendMessageW(GetFocus(), WM_INPUTLANGCHANGE, charset.ciCharset, now.keyboardLayout);
}

} // namespace

namespace platform {

void listenToSystem() {
    static const bool listens = (listenToMachine(tellColours), listenToMachine(tellKeyboard), true);
    static_cast<void>(listens);
}

} // namespace platform

int GetSystemMetrics(int index) {
    const Machine& facts = machine();
    switch (index) {
    case SM_CXSCREEN:
    case SM_CXVIRTUALSCREEN:
        return facts.screen.cx;
    case SM_CYSCREEN:
    case SM_CYVIRTUALSCREEN:
        return facts.screen.cy;
    case SM_CXVSCROLL:
    case SM_CYHSCROLL:
    case SM_CYVSCROLL:
    case SM_CXHSCROLL:
        return facts.scrollBar;
    case SM_CYCAPTION:
        return facts.caption;
    case SM_CYSMCAPTION:
        return facts.smallCaption;
    case SM_CXSIZE:
    case SM_CYSIZE:
        return facts.caption - 1;
    case SM_CXSMSIZE:
    case SM_CYSMSIZE:
        return facts.smallCaption - 1;
    case SM_CXBORDER:
    case SM_CYBORDER:
        return facts.border;
    case SM_CXFIXEDFRAME:
    case SM_CYFIXEDFRAME:
        return facts.dialogFrame;
    case SM_CXSIZEFRAME:
    case SM_CYSIZEFRAME:
        return facts.sizingFrame;
    case SM_CXEDGE:
    case SM_CYEDGE:
        return facts.edge;
    case SM_CXICON:
    case SM_CYICON:
        return facts.icon;
    case SM_CXSMICON:
    case SM_CYSMICON:
        return facts.smallIcon;
    case SM_CXCURSOR:
    case SM_CYCURSOR:
        return facts.cursor;
    case SM_CYMENU:
        return facts.menuHeight;
    case SM_CXMENUCHECK:
    case SM_CYMENUCHECK:
        return facts.menuCheck;
    case SM_CXMIN:
    case SM_CXMINTRACK:
        return 112;
    case SM_CYMIN:
    case SM_CYMINTRACK:
        return facts.caption + 2 * facts.sizingFrame;
    case SM_CXDOUBLECLK:
        return facts.doubleClick.cx;
    case SM_CYDOUBLECLK:
        return facts.doubleClick.cy;
    case SM_CXDRAG:
        return facts.drag.cx;
    case SM_CYDRAG:
        return facts.drag.cy;
    }
    return 0; // also SM_DBCSENABLED and the virtual screen's corner
}

COLORREF GetSysColor(int index) { return systemColour(index); }
HBRUSH GetSysColorBrush(int index) { return systemBrush(index); }

BOOL SystemParametersInfoW(UINT action, UINT, void* value, UINT) {
    const Machine& facts = machine();
    if (!value)
        return FALSE;
    switch (action) {
    case SPI_GETWORKAREA:
        *static_cast<RECT*>(value) = facts.workArea;
        return TRUE;
    case SPI_GETWHEELSCROLLLINES:
        *static_cast<UINT*>(value) = facts.wheelLines;
        return TRUE;
    case SPI_GETNONCLIENTMETRICS: {
        auto& metrics = *static_cast<NONCLIENTMETRICSW*>(value);
        if (metrics.cbSize != sizeof metrics)
            return FALSE;
        const LOGFONTW plain = systemFont(false), bold = systemFont(true);
        metrics = {sizeof metrics,
                   facts.border,
                   facts.scrollBar,
                   facts.scrollBar,
                   facts.caption - 1,
                   facts.caption - 1,
                   bold,
                   facts.smallCaption - 1,
                   facts.smallCaption - 1,
                   plain,
                   facts.menuHeight - 1,
                   facts.menuHeight - 1,
                   plain,
                   plain,
                   plain};
        return TRUE;
    }
    }
    SetLastError(ERROR_INVALID_PARAMETER);
    return FALSE;
}
