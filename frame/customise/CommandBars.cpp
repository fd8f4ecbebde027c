/*
 * Builds nested tool bars or a menu from a command tree. FillCommandBar fills the bar of a group
 * before it docks that bar as a button in its parent, and AppendItems likewise completes a submenu
 * before appending it. The bars outlive a filling, and one that has buttons counts as filled, so
 * EmptyCommandBar must have run on all of them first.
 */
#include "frame/customise/CommandBars.h"

#include "platform/mfc/App.h"
#include "toolkit/docking/TearOffToolBar.h"

namespace {

// In pixels: for a separator, iBitmap holds the width instead of an image.
constexpr int SEPARATOR_WIDTH = 6;

void AddButton(CTearOffToolBar& bar, BYTE style, UINT nID, int image) {
    TBBUTTON button{};
    button.iBitmap = image;
    button.idCommand = int(nID);
    button.fsState = TBSTATE_ENABLED;
    button.fsStyle = style;
    button.iString = -1;
    bar.SendMessage(TB_ADDBUTTONSA, 1, reinterpret_cast<LPARAM>(&button));
}

void AddGroupButton(CTearOffToolBar& bar, CTearOffToolBar& group) {
    // The count before docking is the index that the group's button gets.
    const int position = bar.GetCount();
    bar.DockControlBar(&group, position);
    CRect place;
    bar.GetItemRect(position, place);
    group.m_pDockContext->m_uMRUDockID = UINT(bar.GetDlgCtrlID());
    // Moves the place up and left by half the button's size: a button at 40 to 64 across and 0 to
    // 22 down gives 28 to 52 and -11 to 11.
    group.m_pDockContext->m_rectMRUDockPos = place - CPoint(place.Width() / 2, place.Height() / 2);
}

bool FindItem(const CMenu& texts, UINT nID, MENUITEMINFOW& item) {
    item.cbSize = sizeof item;
    item.fMask = MIIM_FTYPE;
    return ::GetMenuItemInfoW(texts, nID, FALSE, &item);
}

void AppendItems(CMenu& menu, const CCommandTree& tree, const CMenu& texts) {
    for (const CCommandNode& node : tree) {
        CString text;
        MENUITEMINFOW item{};
        if (node.nID == ID_COMMAND_SEPARATOR) {
            menu.AppendMenu(MF_SEPARATOR);
            continue;
        }
        texts.GetMenuString(node.nID, text, MF_BYCOMMAND);
        if (!node.children.empty()) {
            CMenu submenu;
            submenu.CreatePopupMenu();
            AppendItems(submenu, node.children, texts);
            // The parent menu owns the submenu from here on. Without Detach the destructor of
            // `submenu` would destroy it.
            menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(submenu.Detach()), text);
        } else if (FindItem(texts, node.nID, item)) {
            menu.AppendMenu(item.fType, node.nID, text);
        }
    }
}

} // namespace

void EmptyCommandBar(CTearOffToolBar& bar) {
    bar.UndockControlBar();
    bar.DeleteBitmaps();
    // The remaining buttons move up after each deletion, so index 0 is always the next one.
    for (int count = bar.GetCount(); count > 0; --count)
        bar.SendMessage(TB_DELETEBUTTON, 0);
}

void FillCommandBar(CTearOffToolBar& bar, const CCommandTree& tree, const CCommandBarParts& parts) {
    int image = 0;
    for (const CCommandNode& node : tree) {
        if (!node.children.empty()) {
            CTearOffToolBar& group = parts.barOf(node.nID);
            if (group.GetCount() == 0) // in a second place it only gets another button
                FillCommandBar(group, node.children, parts);
            AddGroupButton(bar, group);
        } else if (node.nID == ID_COMMAND_SEPARATOR) {
            AddButton(bar, TBSTYLE_SEP, 0, SEPARATOR_WIDTH);
        } else {
            const int bitmap = int(parts.bitmapOf(node.nID));
            // Separators and groups add no bitmap, so `image` counts commands only: command,
            // separator, command get the images 0 and 1.
            bar.AddBitmap(AfxGetResourceHandle(), MAKEINTRESOURCE(bitmap), MAKEINTRESOURCE(bitmap + 1));
            AddButton(bar, TBSTYLE_BUTTON, node.nID, image++);
        }
    }
    if (bar.IsFloating())
        bar.GetDockingFrame()->RecalcLayout();
}

void AppendCommandMenu(CMenu& menu, const CCommandGroups& groups, const CMenu& texts) {
    const auto hasText = [&](UINT nID) {
        CString text;
        return texts.GetMenuString(nID, text, MF_BYCOMMAND) != 0;
    };
    AppendItems(menu, groups.MakeTree(hasText), texts);
}
