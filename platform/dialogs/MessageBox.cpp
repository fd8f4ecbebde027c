// Message boxes: which buttons there are, and how texts, icon and buttons are arranged.
#include "platform/dialogs/MessageBox.h"

#include "platform/core/Text.h"
#include "platform/core/Thread.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/DialogState.h"
#include "platform/dialogs/MessageIcon.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/Menu.h"
#include "platform/user/Message.h"
#include "platform/user/ScreenPlace.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Static.h"

#include <algorithm>
#include <cstdio>

namespace platform {
namespace {

constexpr int iconId = 20;
constexpr int textId = 0xFFFF;

struct Choice {
    int id;
    const char16_t* text;
};
constexpr Choice ok{IDOK, translatable(u"OK")}, cancel{IDCANCEL, translatable(u"Cancel")},
    retry{IDRETRY, translatable(u"&Retry")}, yes{IDYES, translatable(u"&Yes")},
    no{IDNO, translatable(u"&No")}, abort{IDABORT, translatable(u"&Abort")},
    ignore{IDIGNORE, translatable(u"&Ignore")};

// By the lowest digit of the type.
const std::vector<Choice> choices[] = {{ok},      {ok, cancel},   {abort, retry, ignore}, {yes, no, cancel},
                                       {yes, no}, {retry, cancel}};

// `run` has a dialog made from `description`, and at WM_INITDIALOG `arrange` measures the text and
// places the controls. A click then ends the dialog with the button's id, which `run` returns.
class Box {
public:
    // A null text becomes empty and a null caption "Error". Types 6 to 15 have no entry in
    // `choices` and get the single OK button. The default button is clamped to the last one:
    // MB_YESNO | MB_DEFBUTTON3 asks for index 2 and gets 1, which is No. `buttons` has to be
    // declared before `preferred`, whose value depends on it.
    Box(HWND owner, LPCWSTR text, LPCWSTR caption, UINT type)
        : owner(owner), text(text ? text : u""), caption(caption ? caption : tr(u"Error")),
          buttons(choices[(type & MB_TYPEMASK) < std::size(choices) ? type & MB_TYPEMASK : MB_OK]),
          preferred(std::min<size_t>((type & MB_DEFMASK) >> 8, buttons.size() - 1)),
          icon(type & MB_ICONMASK) {}

    int run() {
        if (buttons.size() == 1 && !hasInput()) { // a program without a display would wait for ever
            std::fprintf(stderr, "%s\n", toUtf8(text).c_str());
            return buttons[0].id;
        }
        // The procedure is bound to this box, so it is released only after runModal has returned.
        const WNDPROC procedure = bind(&Box::procedure, this);
        ModalDialog dialog;
        dialog.owner = owner;
        dialog.kind = ModalLoop::Kind::MessageBox;
        dialog.create = [&] { return createDialog(description(), nullptr, owner, procedure, 0); };
        const INT_PTR result = runModal(dialog);
        release(procedure);
        // The icon control shows this bitmap, so it has to last until the dialog has ended.
        DeleteObject(picture);
        // Button ids are positive; any other result becomes 0, which is how MessageBoxW reports
        // failure.
        return result > 0 ? int(result) : 0;
    }

private:
    // The items get no positions here, since these depend on the measured text; `arrange` sets
    // them.
    DialogTemplate description() const {
        DialogTemplate dialog;
        dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME;
        dialog.title = caption;
        const auto add = [&dialog](int id, DWORD style, const char16_t* className,
                                   const std::u16string& text) {
            dialog.items.push_back(
                {.id = uint32_t(id), .style = WS_VISIBLE | style, .className = className, .text = text});
        };
        if (icon)
            add(iconId, SS_BITMAP, WC_STATICW, u"");
        // SS_NOPREFIX shows an '&' in the text as it is; `measure` uses DT_NOPREFIX to match.
        add(textId, SS_LEFT | SS_NOPREFIX, WC_STATICW, text);
        for (size_t i = 0; i < buttons.size(); ++i)
            add(buttons[i].id, WS_TABSTOP | (i == 0 ? WS_GROUP : 0) | (i == preferred ? BS_DEFPUSHBUTTON : 0),
                WC_BUTTONW, tr(buttons[i].text));
        return dialog;
    }

    static LRESULT procedure(void* box, HWND dialog, UINT message, WPARAM wParam, LPARAM) {
        auto& self = *static_cast<Box*>(box);
        if (message == WM_INITDIALOG) {
            separateMnemonics(dialog);
            self.arrange(dialog);
            if (!self.canBeCancelled())
                EnableMenuItem(GetSystemMenu(dialog, FALSE), SC_CLOSE, MF_BYCOMMAND | MF_GRAYED);
            // Returning FALSE after SetFocus keeps the dialog from moving the focus to its first
            // control.
            SetFocus(GetDlgItem(dialog, self.buttons[self.preferred].id));
            return FALSE;
        }
        if (message != WM_COMMAND || HIWORD(wParam) != BN_CLICKED)
            return FALSE;
        // Escape and the close box are Cancel, or OK where that is the only answer.
        const int id = LOWORD(wParam);
        // In an OK box Escape arrives as IDCANCEL and becomes IDOK. In a Yes/No box it stays
        // IDCANCEL, which `offers` rejects, so the box stays open.
        const int answer = id == IDCANCEL && self.buttons.size() == 1 ? self.buttons[0].id : id;
        if (self.offers(answer))
            EndDialog(dialog, answer);
        return TRUE;
    }

    bool offers(int id) const {
        return std::ranges::any_of(buttons, [=](Choice each) { return each.id == id; });
    }
    // False for Yes/No and Abort/Retry/Ignore, whose close box is therefore greyed.
    bool canBeCancelled() const { return buttons.size() == 1 || offers(IDCANCEL); }

    // makeRoomForText may replace the text control, so it runs before that control is looked up
    // and moved.
    void arrange(HWND dialog) {
        const SIZE buttonSize = buttonSizeIn(dialog);
        // Everything under the text or icon: a gap, the buttons and the lower margin. With a
        // margin of 14 and buttons 23 high this is 14 + 4 + 23 + 14 - 3 = 52. `buttonsTop` repeats
        // the first gap, so change both together.
        const int belowText = margin + 4 + buttonSize.cy + margin - 3;
        const SIZE room = makeRoomForText(dialog, highestClientArea(dialog) - margin - belowText);
        const int iconSide = icon ? messageIconSize() : 0;
        const int textLeft = margin + (icon ? iconSide + textGap : 0);
        const int contentHeight = std::max<int>(iconSide, room.cy);
        // Three buttons 75 wide with gaps of 7 take 3 * 82 - 7 = 239, as the last has no gap after
        // it.
        const int buttonsWidth = int(buttons.size()) * (buttonSize.cx + buttonGap) - buttonGap;
        const int width =
            std::max<int>({textLeft + room.cx + margin, buttonsWidth + 2 * margin, captionWidth(dialog)});
        const int buttonsTop = margin + contentHeight + margin + 4;

        if (icon) {
            picture = messageIcon(icon, GetSysColor(COLOR_3DFACE));
            const HWND control = GetDlgItem(dialog, iconId);
            SendMessageW(control, STM_SETIMAGE, 0, reinterpret_cast<LPARAM>(picture));
            MoveWindow(control, margin, margin, iconSide, iconSide, FALSE);
        }
        // The text is centred beside a taller icon: 16 high against 32, it starts 8 below the
        // margin.
        MoveWindow(GetDlgItem(dialog, textId), textLeft, margin + (contentHeight - room.cy) / 2, room.cx,
                   room.cy, FALSE);
        int x = width - margin - buttonsWidth;
        for (const Choice& button : buttons) {
            MoveWindow(GetDlgItem(dialog, button.id), x, buttonsTop, buttonSize.cx, buttonSize.cy, FALSE);
            x += buttonSize.cx + buttonGap;
        }

        fitDialog(dialog, {width, margin + contentHeight + belowText}, owner);
    }

    // A text that is too high for the screen is scrolled.
    SIZE makeRoomForText(HWND dialog, int highest) const {
        const SIZE needed = measure(dialog);
        if (needed.cy <= highest)
            return needed;
        // The edit field takes over the label's id, so `arrange` finds it by textId. It is put
        // behind the label in the window order before the label goes, and so inherits its place in
        // the tab order.
        const HWND label = GetDlgItem(dialog, textId);
        const HWND field =
            CreateWindowExW(0, WC_EDITW, text.c_str(),
                            WS_CHILD | WS_VISIBLE | WS_TABSTOP | WS_VSCROLL | ES_MULTILINE | ES_READONLY, 0,
                            0, 0, 0, dialog, reinterpret_cast<HMENU>(textId), nullptr, nullptr);
        SendMessageW(field, WM_SETFONT, WPARAM(SendMessageW(dialog, WM_GETFONT, 0, 0)), FALSE);
        SetWindowPos(field, label, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
        DestroyWindow(label);
        // The scroll bar and a gap are added so that the lines keep their measured width.
        return {needed.cx + GetSystemMetrics(SM_CXVSCROLL) + textGap, highest};
    }
    static int highestClientArea(HWND dialog) {
        RECT screen, frame{};
        SystemParametersInfoW(SPI_GETWORKAREA, 0, &screen, 0);
        // Growing an empty rectangle leaves just the frame and title, which the work area must
        // hold too.
        AdjustWindowRectEx(&frame, DWORD(GetWindowLongW(dialog, GWL_STYLE)), FALSE,
                           DWORD(GetWindowLongW(dialog, GWL_EXSTYLE)));
        return (screen.bottom - screen.top) - (frame.bottom - frame.top);
    }

    SIZE measure(HWND dialog) const {
        const Measure context(dialog, reinterpret_cast<HFONT>(SendMessageW(dialog, WM_GETFONT, 0, 0)));
        const SIZE size = textSize(context, text, DT_WORDBREAK | DT_NOPREFIX | DT_EXPANDTABS, widestText);
        // An empty text still gets the height of one line.
        return {size.cx + 1, std::max<LONG>(size.cy, lineHeight(context))};
    }
    // Enough for the title and the close box.
    int captionWidth(HWND dialog) const {
        const Measure context(dialog, static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)));
        // A long title can't make the box wider than widestText.
        return std::min(textWidth(context, caption) + onThisScreen(60), widestText);
    }

    const int margin = onThisScreen(14);
    const int textGap = onThisScreen(12); // between icon and text
    const int buttonGap = onThisScreen(7);
    const int widestText = onThisScreen(420);

    const HWND owner;
    const std::u16string text;
    const std::u16string caption;
    const std::vector<Choice>& buttons;
    const size_t preferred;
    const UINT icon;
    HBITMAP picture = nullptr;
};

} // namespace
} // namespace platform

int MessageBoxW(HWND owner, LPCWSTR text, LPCWSTR caption, UINT type) {
    return platform::Box(owner, text, caption, type).run();
}
