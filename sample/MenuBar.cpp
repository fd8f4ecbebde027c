/*
 * Paints the row of titles and opens the menu under the one that is pressed or reached by a key.
 * An open menu runs its own message loop inside TrackPopupMenuEx, so a hook watches for messages
 * that lead to another title: it notes that title in next and ends the menu, and the loop in open
 * then shows the other one. makePopup files each line that has an action in lines, where its item
 * id finds it again for the status text and for the choice. The action runs only after the menu
 * and the hook are gone.
 */
#include "sample/MenuBar.h"

#include "platform/user/Drawing.h"
#include "platform/user/Hook.h"
#include "platform/user/Menu.h"
#include "platform/user/Mnemonic.h"
#include "platform/user/System.h"
#include "sample/MainWindow.h"

using namespace platform;

namespace {

int padding() { return onThisScreen(8); }

HFONT menuFont() { return static_cast<HFONT>(GetStockObject(DEFAULT_GUI_FONT)); }

} // namespace

int MenuBar::Height() { return onThisScreen(23); }

RECT MenuBar::placeOf(int title) const {
    const Measure context(m_hWnd, menuFont());
    const auto titles = MenuTitles();
    // Each title starts where the one before it ends. With texts 30 and 40 wide and a padding of
    // 8, the first spans 0 to 46 and the second 46 to 102.
    RECT place{0, 0, 0, Height() - 1};
    for (int index = 0; index <= title; ++index) {
        place.left = place.right;
        place.right += textSize(context, titles[size_t(index)], DT_SINGLELINE).cx + 2 * padding();
    }
    return place;
}

int MenuBar::titleAt(POINT point) const {
    // PtInRect leaves out the right and bottom edges, so a point on the border of two titles
    // belongs to the right one only.
    for (int title = 0; title < MenuCount(); ++title)
        if (const RECT place = placeOf(title); PtInRect(&place, point))
            return title;
    return none;
}

void MenuBar::highlight(int title) {
    if (std::exchange(highlighted, title) != title)
        Invalidate(FALSE);
}

LRESULT MenuBar::OnPaint(UINT, WPARAM, LPARAM, BOOL&) {
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(&paint);
    RECT area;
    GetClientRect(&area);
    fill(context, area, GetSysColor(COLOR_3DFACE));
    SelectObject(context, menuFont());
    // Otherwise the text would paint its own background over the highlight.
    SetBkMode(context, TRANSPARENT);
    const auto titles = MenuTitles();
    for (int title = 0; title < int(titles.size()); ++title) {
        const bool marked = title == highlighted;
        if (marked)
            fill(context, placeOf(title), GetSysColor(popup ? COLOR_HIGHLIGHT : COLOR_3DLIGHT));
        SetTextColor(context, GetSysColor(marked && popup ? COLOR_HIGHLIGHTTEXT : COLOR_MENUTEXT));
        drawText(context, titles[size_t(title)], placeOf(title), DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    }
    EndPaint(&paint);
    return 0;
}

LRESULT MenuBar::OnHover(UINT message, WPARAM, LPARAM point, BOOL&) {
    // While a menu is open, the highlight belongs to it and is moved by open alone.
    if (popup)
        return 0;
    highlight(message == WM_MOUSELEAVE ? none : titleAt({GET_X_LPARAM(point), GET_Y_LPARAM(point)}));
    TRACKMOUSEEVENT leaving{sizeof leaving, TME_LEAVE, m_hWnd};
    return highlighted != none && TrackMouseEvent(&leaving);
}

LRESULT MenuBar::OnPress(UINT, WPARAM, LPARAM point, BOOL&) {
    open(titleAt({GET_X_LPARAM(point), GET_Y_LPARAM(point)}), false);
    return 0;
}

bool MenuBar::TakeKey(const MSG& message) {
    // A negative key state means that the key is down, so Shift+F10 is not taken here.
    if (message.message == WM_SYSKEYDOWN && message.wParam == WPARAM(VK_F10) && GetKeyState(VK_SHIFT) >= 0)
        return open(0, true), true;
    if (message.message != WM_SYSCHAR)
        return false;
    const auto titles = MenuTitles();
    for (size_t title = 0; title < titles.size(); ++title)
        if (mnemonicIn(titles[title]) == lower(char16_t(message.wParam)))
            return open(int(title), true), true;
    return false;
}

// ---- an open menu ----

HMENU MenuBar::makePopup(const MenuLines& menu) {
    const HMENU made = CreatePopupMenu();
    for (const MenuLine& line : menu) {
        const UINT state =
            (line.enabled ? MF_ENABLED : MF_GRAYED) | (line.checked ? MF_CHECKED : MF_UNCHECKED);
        // Some controls underline no letter. Equal letters are moved apart when the menu is complete.
        const std::u16string text = mnemonicIn(line.text) ? line.text : u'&' + line.text;
        if (line.text.empty()) {
            AppendMenuW(made, MF_SEPARATOR, 0, nullptr);
        } else if (!line.submenu.empty()) {
            AppendMenuW(made, MF_POPUP | state, reinterpret_cast<UINT_PTR>(makePopup(line.submenu)),
                        text.c_str());
        } else {
            // The size after the push is the item id, so ids start at 1 and 0 can mean that
            // nothing was chosen. Submenus count on in the same list: for A, a submenu with B and
            // C, then D, the ids are 1, 2, 3 and 4.
            lines.push_back(line);
            AppendMenuW(made, state, lines.size(), text.c_str());
        }
    }
    return made;
}

void MenuBar::open(int title, bool byKey) {
    UINT chosen = 0;
    opened = this;
    const HHOOK hook = SetWindowsHookExW(WH_GETMESSAGE, watchOpenMenu, nullptr, GetCurrentThreadId());
    // With none as the title, as when the press was beside the titles, no menu opens and nothing
    // is run.
    for (next = title, nextByKey = byKey; next != none;) {
        highlighted = std::exchange(next, none);
        lines.clear();
        // The last menu's closing may have set both through OnMenuSelect, which would block the
        // arrow keys in this one.
        inSubmenu = onSubmenuItem = false;
        popup = makePopup(MakeMenu(main, highlighted));
        makeMnemonicsDistinct(popup);
        Invalidate(FALSE);
        TPMPARAMS beside{sizeof beside, placeOf(highlighted)};
        ClientToScreen(&beside.rcExclude);
        if (nextByKey) // highlights the first line
            PostMessage(WM_KEYDOWN, VK_DOWN);
        chosen = UINT(TrackPopupMenuEx(popup, TPM_RETURNCMD | TPM_VERTICAL, beside.rcExclude.left,
                                       beside.rcExclude.bottom, m_hWnd, &beside));
        DestroyMenu(std::exchange(popup, nullptr));
    }
    UnhookWindowsHookEx(hook);
    highlight(none);
    // The lines are moved to a local first, so the action stays alive while it runs, even if it
    // leads to another menu that refills the member.
    if (const MenuLines shown = std::exchange(lines, {}); chosen)
        shown[chosen - 1].run();
}

LRESULT MenuBar::OnMenuSelect(UINT, WPARAM item, LPARAM menu, BOOL&) {
    const size_t id = LOWORD(item);
    inSubmenu = reinterpret_cast<HMENU>(menu) != popup;
    onSubmenuItem = HIWORD(item) & MF_POPUP;
    main.ShowStatus(this, !onSubmenuItem && id >= 1 && id <= lines.size() ? lines[id - 1].status : u"");
    return 0;
}

LRESULT MenuBar::watchOpenMenu(int code, WPARAM removed, LPARAM taken) {
    MSG& message = *reinterpret_cast<MSG*>(taken);
    if (const int title = opened->neighbourFor(message);
        removed == PM_REMOVE && title != none && title != opened->highlighted) {
        // EndMenu makes TrackPopupMenuEx return 0, and open goes on with this title. The message
        // is blanked so that the closing menu does not act on it too.
        opened->next = title;
        opened->nextByKey = message.message == WM_KEYDOWN;
        message.message = WM_NULL;
        EndMenu();
    }
    return CallNextHookEx(nullptr, code, removed, taken);
}

// The title that the message leads to.
int MenuBar::neighbourFor(const MSG& message) const {
    const int count = MenuCount();
    // The position in pt is in screen coordinates whichever window the message is for.
    if (POINT point = message.pt; message.message == WM_MOUSEMOVE && ScreenToClient(&point))
        return titleAt(point);
    // The ends are joined: with 9 titles, Left from 0 gives (0 + 9 - 1) % 9 = 8. Inside a submenu
    // the key has to close that submenu instead, and Right on a submenu's line has to open it.
    if (message.message == WM_KEYDOWN && message.wParam == WPARAM(VK_LEFT) && !inSubmenu)
        return (highlighted + count - 1) % count;
    if (message.message == WM_KEYDOWN && message.wParam == WPARAM(VK_RIGHT) && !onSubmenuItem)
        return (highlighted + 1) % count;
    return none;
}
