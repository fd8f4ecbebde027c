// Dialogs: making them from templates, their default procedure, and modal runs. The keyboard is in
// DialogKeys.cpp.
#include "platform/dialogs/Dialog.h"

#include "platform/core/Lasting.h"
#include "platform/core/Text.h"
#include "platform/dialogs/DialogOrigin.h"
#include "platform/dialogs/DialogState.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Font.h"
#include "platform/user/ControlMessages.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/MenuRecord.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/Resource.h"
#include "platform/user/ScreenPlace.h"
#include "platform/user/System.h"
#include "platform/user/Tracking.h"
#include "platform/user/Window.h"
#include "platform/user/WindowClass.h"
#include "platform/user/WindowProperties.h"
#include "platform/user/WindowRecord.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Static.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <utility>

namespace platform {
namespace {

// Pixels of 4 horizontal and 8 vertical dialog units on a screen of 96 dpi. They grow with the font.
constexpr int baseWidth = 6;
constexpr int baseHeight = 13;

// Guards the map alone, not the DialogState objects in it. It is held just for a lookup, an
// insertion or a removal, so no window call runs under it.
std::mutex statesLock;
std::map<HWND, std::shared_ptr<DialogState>>& states() {
    static auto& map = lasting<std::map<HWND, std::shared_ptr<DialogState>>>();
    return map;
}

// A font made here goes into state.objects, and endState deletes it with the dialog. The stock
// font, used when the template gives no size, stays out of that list because it is shared.
HFONT fontOf(const DialogTemplate& description, DialogState& state) {
    if (description.fontSize == 0)
        return static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT));
    const int weight = description.fontWeight ? description.fontWeight : FW_NORMAL;
    // A negative height asks for the height of the characters, not of the cell. 8 points at 96 dpi
    // give MulDiv(8, 96, 72) = 11, passed as -11.
    const HFONT font =
        CreateFontW(-MulDiv(description.fontSize, machine().dpi, 72), 0, 0, 0, weight, description.fontItalic,
                    FALSE, FALSE, DEFAULT_CHARSET, OUT_DEFAULT_PRECIS, CLIP_DEFAULT_PRECIS, DEFAULT_QUALITY,
                    DEFAULT_PITCH, description.fontFace.c_str());
    state.objects.push_back(font);
    return font;
}

// Fields and lists in a dialog have a sunken edge where templates ask for a border.
void deepenBorder(const DialogItem& item, DWORD& style, DWORD& exStyle) {
    static constexpr const char16_t* sunken[] = {u"Edit", u"ListBox", u"SysListView32", u"SysTreeView32",
                                                 u"RichEdit20A"};
    const bool field = std::any_of(std::begin(sunken), std::end(sunken),
                                   [&item](const char16_t* name) { return sameText(item.className, name); });
    // The flat border is exchanged for the sunken edge; keeping both would draw two frames around
    // the field.
    if (field && style & WS_BORDER) {
        style &= ~WS_BORDER;
        exStyle |= WS_EX_CLIENTEDGE;
    }
}

void showImage(HWND control, const DialogItem& item, HINSTANCE module, DialogState& state) {
    const UINT kind = (item.style & SS_TYPEMASK) == SS_ICON ? IMAGE_ICON : IMAGE_BITMAP;
    const HANDLE image = LoadImageW(module, MAKEINTRESOURCE(item.image), kind, 0, 0, LR_DEFAULTCOLOR);
    // Only a bitmap is handed to state.objects: endState frees its entries with DeleteObject,
    // which is not the call for icons.
    if (kind == IMAGE_BITMAP && image)
        state.objects.push_back(image);
    SendMessageW(control, STM_SETIMAGE, kind, reinterpret_cast<LPARAM>(image));
}

// Gives false when the dialog should not go on: it has vanished meanwhile, or a control could not
// be made and the template lacks DS_NOFAILCREATE. createDialog then destroys whatever is left.
bool createItems(HWND dialog, const DialogTemplate& description, HINSTANCE module, HFONT font,
                 DialogState& state) {
    for (const DialogItem& item : description.items) {
        DWORD style = item.style | WS_CHILD;
        DWORD exStyle = item.exStyle | WS_EX_NOPARENTNOTIFY;
        deepenBorder(item, style, exStyle);
        const SIZE corner = dialogPixels(item.x, item.y);
        const SIZE size = dialogPixels(item.width, item.height);
        // A child window takes its id through the menu parameter. The cast by way of int32_t keeps
        // the sign when the id is widened to pointer size.
        const HWND control = CreateWindowExW(
            exStyle, item.className.c_str(), item.text.c_str(), style, corner.cx, corner.cy, size.cx, size.cy,
            dialog, reinterpret_cast<HMENU>(intptr_t(int32_t(item.id))), module, nullptr);
        // Creating a control runs window procedures, which may destroy the dialog. This is tested
        // before the control itself, so that DS_NOFAILCREATE does not carry the loop on without a
        // dialog.
        if (!IsWindow(dialog))
            return false;
        if (!control) {
            if (description.style & DS_NOFAILCREATE)
                continue;
            return false;
        }
        SendMessageW(control, WM_SETFONT, reinterpret_cast<WPARAM>(font), FALSE);
        if (item.image && sameText(item.className, WC_STATICW))
            showImage(control, item, module, state);
        // The control is asked what it is instead of its style being read, so any class that
        // reports itself as a default push button counts. If several do, the last one wins.
        if (SendMessageW(control, WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON)
            state.defaultId = GetDlgCtrlID(control);
    }
    return true;
}

// At its place in the owner's client area; a template without a place means the owner's middle.
POINT placeOf(const DialogTemplate& description, HWND owner, SIZE size) {
    // A position of 0, 0 counts as no position unless DS_ABSALIGN is set; with that style it means
    // the corner of the screen. DS_CENTER overrides any position.
    const bool placed = description.x || description.y || description.style & DS_ABSALIGN;
    if (!placed || description.style & DS_CENTER)
        return centredPlace(owner, size);
    const SIZE corner = dialogPixels(description.x, description.y);
    POINT place{corner.cx, corner.cy};
    // Template positions are relative to the owner's client area. Without an owner, or with
    // DS_ABSALIGN, they are screen positions already.
    if (owner && !(description.style & DS_ABSALIGN))
        ClientToScreen(owner, &place);
    return onScreen(place, size);
}

HWND createFrame(const DialogTemplate& description, HINSTANCE module, HWND owner) {
    // The frame is created hidden even if the template says visible. createDialog shows it once
    // the controls exist and WM_INITDIALOG has been handled, so the user doesn't see it being
    // built.
    DWORD style = description.style & ~WS_VISIBLE;
    DWORD exStyle = description.exStyle | WS_EX_CONTROLPARENT;
    if (style & DS_MODALFRAME)
        exStyle |= WS_EX_DLGMODALFRAME;
    if (style & DS_CONTEXTHELP)
        exStyle |= WS_EX_CONTEXTHELP;

    const SIZE client = dialogPixels(description.width, description.height);
    RECT frame{0, 0, client.cx, client.cy};
    // The template measures the client area, so the frame is added around it. Left and top may
    // become negative, which is why the size is taken from differences: -3, -26, 303, 203 makes
    // 306 by 229.
    AdjustWindowRectEx(&frame, style, FALSE, exStyle);
    const SIZE size{frame.right - frame.left, frame.bottom - frame.top};
    POINT place;
    // A child dialog keeps its direct parent and a place relative to it. Otherwise the owner is
    // raised to its top-level window, since a child window cannot own another window.
    if (style & WS_CHILD) {
        const SIZE corner = dialogPixels(description.x, description.y);
        place = {corner.cx, corner.cy};
    } else {
        owner = owner ? GetAncestor(owner, GA_ROOT) : nullptr;
        place = placeOf(description, owner, size);
    }
    const LPCWSTR className = description.className.empty() ? WC_DIALOG : description.className.c_str();
    return CreateWindowExW(exStyle, className, description.title.c_str(), style, place.x, place.y, size.cx,
                           size.cy, owner, nullptr, module, nullptr);
}

// Reached from DefDlgProcW when the program's dialog procedure is absent or has answered zero.
// Cases that break out of the switch go on to DefWindowProcW.
LRESULT defaultMessage(HWND dialog, DialogState& state, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_ERASEBKGND: {
        // The dialog sends this to itself so that its own procedure can choose the background
        // brush; a null answer falls back to the system's face colour.
        const LRESULT brush = SendMessageW(dialog, WM_CTLCOLORDLG, wParam, reinterpret_cast<LPARAM>(dialog));
        RECT area;
        GetClientRect(dialog, &area);
        FillRect(reinterpret_cast<HDC>(wParam), &area,
                 brush ? reinterpret_cast<HBRUSH>(brush) : GetSysColorBrush(COLOR_3DFACE));
        return TRUE;
    }
    case WM_ACTIVATE:
        // Focus is noted when the dialog loses activation and put back when it gains it, so
        // switching windows returns the user to the same control.
        if (LOWORD(wParam) == WA_INACTIVE)
            rememberFocus(dialog, state);
        else
            restoreFocus(dialog, state);
        return 0;
    case WM_SETFOCUS:
        restoreFocus(dialog, state);
        return 0;
    case WM_SHOWWINDOW:
        if (!wParam)
            rememberFocus(dialog, state);
        break;
    case WM_NEXTDLGCTL:
        // A nonzero low word of lParam means that wParam is the control's handle. Otherwise wParam
        // is a direction: zero for the next tab stop, nonzero for the previous one.
        focusControl(LOWORD(lParam) ? reinterpret_cast<HWND>(wParam)
                                    : GetNextDlgTabItem(dialog, GetFocus(), wParam != 0));
        showDefaultButton(dialog);
        return 0;
    case DM_GETDEFID:
        // The id is in the low word and DC_HASDEFID in the high word. Zero stands for no default
        // button, so an id of 0 cannot be reported as one.
        return state.defaultId ? MAKELRESULT(state.defaultId, DC_HASDEFID) : 0;
    case DM_SETDEFID:
        state.defaultId = int(wParam);
        showDefaultButton(dialog);
        return TRUE;
    // Closing does not destroy the dialog but posts a click on Cancel, leaving the decision to the
    // procedure. A disabled Cancel button blocks closing; with no such button, IDCANCEL is still
    // posted, with a null handle.
    case WM_CLOSE: {
        const HWND cancel = GetDlgItem(dialog, IDCANCEL);
        if (!cancel || IsWindowEnabled(cancel))
            PostMessageW(dialog, WM_COMMAND, MAKEWPARAM(IDCANCEL, BN_CLICKED),
                         reinterpret_cast<LPARAM>(cancel));
        return 0;
    }
    }
    return DefWindowProcW(dialog, message, wParam, lParam);
}

} // namespace

void registerDialogs() {
    WNDCLASSW dialog{};
    dialog.style = CS_DBLCLKS | CS_GLOBALCLASS;
    dialog.lpfnWndProc = DefDlgProcW;
    // Reserves the extra window bytes in which DWLP_DLGPROC and DWLP_MSGRESULT are kept;
    // DefDlgProcW reads and writes both.
    dialog.cbWndExtra = DLGWINDOWEXTRA;
    dialog.hCursor = LoadCursorW(nullptr, IDC_ARROW);
    dialog.lpszClassName = WC_DIALOG;
    RegisterClassW(&dialog);

    WNDCLASSW menu{};
    menu.style = CS_GLOBALCLASS;
    menu.lpfnWndProc = menuProcedure;
    menu.hCursor = LoadCursorW(nullptr, IDC_ARROW);
    menu.lpszClassName = menuClass;
    RegisterClassW(&menu);
}

// Returns a shared pointer, so a caller can go on reading the state after the window has ended and
// its entry has been removed. Null for a window without dialog state.
std::shared_ptr<DialogState> findDialogState(HWND dialog) {
    std::lock_guard guard(statesLock);
    const auto found = states().find(dialog);
    return found == states().end() ? nullptr : found->second;
}

void noteTemplate(HWND dialog, LPCWSTR name) {
    if (const auto state = findDialogState(dialog))
        state->templateId = resourceId(name);
}

uint32_t templateIdOf(HWND window) {
    const auto state = findDialogState(window);
    return state ? state->templateId : 0;
}

static void endState(HWND dialog) {
    std::shared_ptr<DialogState> state;
    {
        std::lock_guard guard(statesLock);
        // The entry is taken out under the lock, but its objects are deleted after the lock is
        // released. runModal may still hold the state itself and read its result.
        state = std::exchange(states()[dialog], nullptr);
        states().erase(dialog);
    }
    for (const HGDIOBJ object : state->objects)
        DeleteObject(object);
}

// Created at first use; destroyed with the window.
static std::shared_ptr<DialogState> dialogState(HWND dialog) {
    if (auto state = findDialogState(dialog))
        return state;
    const auto state = std::make_shared<DialogState>();
    // Only an existing window gets its state stored, together with the callback that removes it
    // again. For any other handle the caller receives a state that nobody else will find.
    if (const auto window = findWindow(dialog)) {
        window->atEnd.push_back([dialog] { endState(dialog); });
        std::lock_guard guard(statesLock);
        states()[dialog] = state;
    }
    return state;
}

// One size for all push buttons of the dialog: the widest label plus margins, but never below the
// minimum. With a minimum of 76 and margins of 12, a label of 90 gives 102, while one of 40 leaves
// 76.
SIZE buttonSizeIn(HWND dialog) {
    const int margins = onThisScreen(12);
    SIZE size{onThisScreen(76), onThisScreen(23)};
    const Measure context(dialog, reinterpret_cast<HFONT>(SendMessageW(dialog, WM_GETFONT, 0, 0)));
    for (const HWND control : dialogControls(dialog))
        if (SendMessageW(control, WM_GETDLGCODE, 0, 0) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON))
            size.cx = std::max(size.cx, textSize(context, windowText(control)).cx + margins);
    return size;
}

// Scales by the fixed base size and the screen's dpi, rounding to the nearest pixel. 50 by 14
// units become 75 by 23 pixels at 96 dpi, and 113 by 34 at 144 dpi.
SIZE dialogPixels(int width, int height) {
    const int dpi = machine().dpi;
    return {MulDiv(width, baseWidth * dpi, 4 * 96), MulDiv(height, baseHeight * dpi, 8 * 96)};
}

// The inverse of dialogPixels, exact only up to rounding: at 96 dpi, 75 by 23 pixels give 50 by 14
// units again.
SIZE dialogUnits(SIZE pixels) {
    const int dpi = machine().dpi;
    return {MulDiv(pixels.cx, 4 * 96, baseWidth * dpi), MulDiv(pixels.cy, 8 * 96, baseHeight * dpi)};
}

void setDialogKeys(HWND dialog, std::function<bool(const MSG&)> keys) {
    dialogState(dialog)->keys = std::move(keys);
}

HWND createDialog(const DialogTemplate& description, HINSTANCE module, HWND owner, DLGPROC procedure,
                  LPARAM parameter) {
    const HWND dialog = createFrame(description, module, owner);
    if (!dialog)
        return nullptr;
    // This reference keeps the state alive through the calls below, any of which may run a handler
    // that destroys the dialog.
    const auto state = dialogState(dialog);
    // Set only after the frame exists, so the procedure misses the messages of the frame's
    // creation. It does receive WM_SETFONT and whatever the controls send before WM_INITDIALOG.
    SetWindowLongPtrW(dialog, DWLP_DLGPROC, reinterpret_cast<LONG_PTR>(procedure));
    const HFONT font = fontOf(description, *state);
    SendMessageW(dialog, WM_SETFONT, reinterpret_cast<WPARAM>(font), FALSE);
    if (!createItems(dialog, description, module, font, *state)) {
        DestroyWindow(dialog);
        return nullptr;
    }

    const HWND first = GetNextDlgTabItem(dialog, nullptr, FALSE);
    // A nonzero answer asks for focus on the first tab stop; zero means that the handler has dealt
    // with focus itself. A DS_CONTROL dialog is part of another one and takes no focus.
    const bool takesFocus =
        SendMessageW(dialog, WM_INITDIALOG, reinterpret_cast<WPARAM>(first), parameter) != 0 &&
        !(description.style & DS_CONTROL);
    if (!IsWindow(dialog))
        return nullptr;
    if (takesFocus) {
        state->focus =
            GetNextDlgTabItem(dialog, nullptr, FALSE); // the handler may have changed what is usable
        state->selectFocused = true;
    }
    // A handler may call EndDialog during WM_INITDIALOG; the dialog then stays hidden instead of
    // flashing up.
    if (description.style & WS_VISIBLE && !state->ended) {
        ShowWindow(dialog, SW_SHOWNORMAL);
        // A child window gets no WM_ACTIVATE, which is what restores the focus in a top-level
        // dialog, so it is done here directly.
        if (takesFocus && description.style & WS_CHILD)
            restoreFocus(dialog, *state);
    }
    return IsWindow(dialog) ? dialog : nullptr;
}

// Returns those that it has disabled.
static std::vector<HWND> disableToolWindows(HWND owner) {
    std::vector<HWND> tools;
    for (const auto& top : topLevelWindows()) {
        // WS_CAPTION consists of two bits, one of them WS_BORDER, hence the comparison with the
        // whole value: a window with just a border has no caption.
        const bool isTool = top->exStyle & WS_EX_TOOLWINDOW && (top->style & WS_CAPTION) == WS_CAPTION;
        // EnableWindow returns nonzero if the window was disabled before. Such windows are left
        // out of the list, so they are not enabled by mistake afterwards. Without an owner nothing
        // is touched.
        if (owner && isTool && top->style & WS_VISIBLE &&
            GetAncestor(top->handle, GA_ROOTOWNER) == GetAncestor(owner, GA_ROOTOWNER) &&
            !EnableWindow(top->handle, FALSE))
            tools.push_back(top->handle);
    }
    return tools;
}

static void enableAll(const std::vector<HWND>& windows) {
    for (const HWND window : windows)
        EnableWindow(window, TRUE);
}

// Disables the owner and its tool windows, creates the dialog, loops until it has ended, and then
// destroys it. Gives the result passed to EndDialog, or -1 if the dialog could not be created.
INT_PTR runModal(const ModalDialog& description) {
    const HWND owner = description.owner ? GetAncestor(description.owner, GA_ROOT) : nullptr;
    // True only if the owner was enabled until now. An owner already disabled, for instance by an
    // outer modal dialog, must remain so when this one ends.
    const bool disabled = owner && !EnableWindow(owner, FALSE);
    // Has to come before the creation: a dialog that is itself a captioned tool window of this
    // owner would otherwise be disabled too.
    const std::vector<HWND> tools = disableToolWindows(owner);
    const HWND dialog = description.create();
    const auto state = dialog ? findDialogState(dialog) : nullptr;
    if (!state) {
        enableAll(tools);
        if (disabled)
            EnableWindow(owner, TRUE);
        return -1;
    }
    // From here on the state records what must be enabled again, so that EndDialog can do it
    // through releaseOwner before the dialog is hidden.
    state->disabledTools = tools;
    if (disabled)
        state->disabledOwner = owner;

    // EndDialog may have been called as early as WM_INITDIALOG; then there is nothing to show or
    // wait for.
    if (!state->ended) {
        ModalLoop loop;
        loop.kind = description.kind;
        loop.window = dialog;
        loop.templateId = description.templateId;
        loop.translate = description.translate;
        if (!loop.translate)
            loop.translate = [dialog](MSG& message) { return IsDialogMessageW(dialog, &message) != FALSE; };
        loop.ended = [state, dialog] { return state->ended || !IsWindow(dialog); };

        // A modal dialog is shown even if its template lacks WS_VISIBLE; otherwise the user would
        // face a disabled owner and no dialog.
        if (!(GetWindowLongW(dialog, GWL_STYLE) & LONG(WS_VISIBLE)))
            ShowWindow(dialog, SW_SHOWNORMAL);
        runLoop(loop);
    }
    // The loop can return without EndDialog having been called. A dialog that still exists is then
    // ended with -1.
    if (!state->ended)
        EndDialog(dialog, -1);
    releaseOwner(dialog, *state); // if somebody else has destroyed the dialog
    if (IsWindow(dialog))
        DestroyWindow(dialog);
    return state->result;
}

void releaseOwner(HWND dialog, DialogState& state) {
    // Taking the values out makes a second call harmless: EndDialog and runModal both come here,
    // and the later one finds an empty list and a null owner.
    enableAll(std::exchange(state.disabledTools, {}));
    const HWND owner = std::exchange(state.disabledOwner, nullptr);
    if (!IsWindow(owner))
        return;
    EnableWindow(owner, TRUE);
    // The owner is activated only if the dialog was active or nothing was, so that focus is not
    // pulled away from another window the user has moved to.
    if (GetActiveWindow() == dialog || !GetActiveWindow())
        SetActiveWindow(owner);
}

} // namespace platform

using namespace platform;

LRESULT DefDlgProcW(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    // The first message that needs it creates the state, so it is there before any control is
    // made.
    if (message == WM_NCCREATE)
        dialogState(dialog);
    const auto procedure = reinterpret_cast<DLGPROC>(GetWindowLongPtrW(dialog, DWLP_DLGPROC));
    if (procedure) {
        // Cleared before each call, so that a result left by an earlier message is not returned
        // for this one.
        SetWindowLongPtrW(dialog, DWLP_MSGRESULT, 0);
        const LRESULT answer = CallWindowProcW(procedure, dialog, message, wParam, lParam);
        // Nonzero means handled. The message's result is normally what the procedure stored in
        // DWLP_MSGRESULT; for the messages picked by answersDirectly the answer itself is the
        // result.
        if (answer)
            return answersDirectly(message) ? answer : GetWindowLongPtrW(dialog, DWLP_MSGRESULT);
    }
    // Looked up only after the procedure has run, because it may have destroyed the dialog, and
    // the state with it.
    const auto state = findDialogState(dialog);
    return state ? defaultMessage(dialog, *state, message, wParam, lParam)
                 : DefWindowProcW(dialog, message, wParam, lParam);
}

HWND CreateDialogParamW(HINSTANCE module, LPCWSTR name, HWND owner, DLGPROC procedure, LPARAM parameter) {
    const auto description = findDialog(module, resourceId(name));
    if (!description) {
        SetLastError(ERROR_RESOURCE_DATA_NOT_FOUND);
        return nullptr;
    }
    const HWND dialog = createDialog(*description, module, owner, procedure, parameter);
    // Comes after the whole creation, so templateIdOf does not yet know this template while
    // WM_INITDIALOG is being handled.
    noteTemplate(dialog, name);
    return dialog;
}

INT_PTR DialogBoxParamW(HINSTANCE module, LPCWSTR name, HWND owner, DLGPROC procedure, LPARAM parameter) {
    ModalDialog dialog;
    dialog.owner = owner;
    // Creation is deferred because runModal must first disable the owner. The arguments are
    // captured by value.
    dialog.create = [=] { return CreateDialogParamW(module, name, owner, procedure, parameter); };
    dialog.templateId = int(resourceId(name));
    return runModal(dialog);
}

// Marks the dialog as ended and hides it but does not destroy it; runModal does that once its loop
// sees the mark. A handler can therefore go on using the dialog after this call.
BOOL EndDialog(HWND dialog, INT_PTR result) {
    const auto state = findDialogState(dialog);
    if (!state)
        return FALSE;
    state->result = result;
    state->ended = true;
    // The owner is enabled before the dialog disappears. In the other order, the system would find
    // the owner disabled and could activate another program's window.
    releaseOwner(dialog, *state);
    SetWindowPos(dialog, nullptr, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_HIDEWINDOW);
    return TRUE;
}

// ---- controls by id --------------------------------------------------------------------------------------

HWND GetDlgItem(HWND dialog, int id) {
    // Looks at direct children only and takes the first match in their stacking order; null if
    // there is none.
    HWND child = GetWindow(dialog, GW_CHILD);
    while (child && GetDlgCtrlID(child) != id)
        child = GetWindow(child, GW_HWNDNEXT);
    return child;
}

BOOL SetDlgItemTextW(HWND dialog, int id, LPCWSTR text) {
    return SetWindowTextW(GetDlgItem(dialog, id), text);
}

UINT GetDlgItemTextW(HWND dialog, int id, LPWSTR text, int size) {
    // Emptied beforehand so that the caller has a terminated string even when no control has this
    // id.
    if (text && size > 0)
        text[0] = u'\0';
    return UINT(GetWindowTextW(GetDlgItem(dialog, id), text, size));
}

BOOL SetDlgItemInt(HWND dialog, int id, UINT value, BOOL isSigned) {
    // The same bits read differently: 0xFFFFFFFF is written as -1 if signed and as 4294967295 if
    // not.
    const std::u16string text = isSigned ? format(u"%d", {int32_t(value)}) : format(u"%u", {value});
    return SetDlgItemTextW(dialog, id, text.c_str());
}

// Returns 0 for text that is no number or is out of range, so only `translated` tells that from a
// real 0. "-5" gives 0xFFFFFFFB when signed, but fails when unsigned.
UINT GetDlgItemInt(HWND dialog, int id, BOOL* translated, BOOL isSigned) {
    WCHAR text[64];
    GetDlgItemTextW(dialog, id, text, 64);
    const auto number = readInteger(text);
    const bool good =
        number && *number >= (isSigned ? INT32_MIN : 0) && *number <= (isSigned ? INT32_MAX : UINT32_MAX);
    if (translated)
        *translated = good;
    return good ? UINT(*number) : 0;
}

LRESULT SendDlgItemMessageW(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam) {
    const HWND control = GetDlgItem(dialog, id);
    return control ? SendMessageW(control, message, wParam, lParam) : 0;
}

BOOL CheckDlgButton(HWND dialog, int id, UINT check) {
    SendDlgItemMessageW(dialog, id, BM_SETCHECK, check, 0);
    return TRUE;
}

UINT IsDlgButtonChecked(HWND dialog, int id) {
    return UINT(SendDlgItemMessageW(dialog, id, BM_GETCHECK, 0, 0));
}

// Expects the ids of a group to be consecutive. If `checked` lies outside first to last, every
// button in the group is cleared.
BOOL CheckRadioButton(HWND dialog, int first, int last, int checked) {
    for (int id = first; id <= last; ++id)
        SendDlgItemMessageW(dialog, id, BM_SETCHECK, id == checked ? BST_CHECKED : BST_UNCHECKED, 0);
    return TRUE;
}

BOOL MapDialogRect(HWND, RECT* rectangle) {
    // The edges are converted as two points, not as a corner and a size. The window is not needed,
    // since the base size is the same for every dialog.
    const SIZE corner = dialogPixels(rectangle->left, rectangle->top);
    const SIZE end = dialogPixels(rectangle->right, rectangle->bottom);
    *rectangle = {corner.cx, corner.cy, end.cx, end.cy};
    return TRUE;
}
