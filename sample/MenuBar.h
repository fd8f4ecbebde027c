// The row of menu titles. While a menu is open, the pointer and the arrow keys lead on to its neighbours.
#pragma once

#include "platform/atl/Window.h"
#include "sample/Menus.h"

class MenuBar : public CWindowImpl<MenuBar> {
public:
    static int Height(); // follows the size of texts

    explicit MenuBar(MainWindow& main) : main(main) {}

    bool TakeKey(const MSG& message); // F10, and Alt with the letter of a title

    DECLARE_WND_CLASS_EX(u"Lumeric.MenuBar", CS_HREDRAW, -1)

    BEGIN_MSG_MAP(MenuBar)
    MESSAGE_HANDLER(WM_PAINT, OnPaint)
    MESSAGE_HANDLER(WM_MOUSEMOVE, OnHover)
    MESSAGE_HANDLER(WM_MOUSELEAVE, OnHover)
    MESSAGE_HANDLER(WM_LBUTTONDOWN, OnPress)
    MESSAGE_HANDLER(WM_MENUSELECT, OnMenuSelect)
    END_MSG_MAP()

private:
    static constexpr int none = -1;

    LRESULT OnPaint(UINT, WPARAM, LPARAM, BOOL&);
    LRESULT OnHover(UINT message, WPARAM, LPARAM point, BOOL&);
    LRESULT OnPress(UINT, WPARAM, LPARAM point, BOOL&);
    LRESULT OnMenuSelect(UINT, WPARAM item, LPARAM menu, BOOL&);

    RECT placeOf(int title) const;
    int titleAt(POINT point) const;
    void highlight(int title);
    void open(int title, bool byKey);
    HMENU makePopup(const MenuLines& lines);
    static LRESULT watchOpenMenu(int code, WPARAM removed, LPARAM message);
    int neighbourFor(const MSG& message) const;

    MainWindow& main;
    int highlighted = none;

    // While a menu is open.
    static inline MenuBar* opened = nullptr;
    HMENU popup = nullptr;
    MenuLines lines; // by their item id, less 1
    bool inSubmenu = false;
    bool onSubmenuItem = false;
    int next = none; // opens in its place
    bool nextByKey = false;
};
