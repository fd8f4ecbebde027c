// Menus as data: making, changing and asking their items. Showing them is in MenuTracking.cpp.
#include "platform/user/Menu.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/user/MenuRecord.h"
#include "platform/user/Message.h"
#include "platform/user/Resource.h"
#include "platform/user/WindowRecord.h"

#include <algorithm>
#include <utility>

namespace platform {
namespace {

// Stands for "none" in UINT results. As a position it lies past the end of a list, which
// AppendMenuW relies on, and SetMenuDefaultItem takes it to mean no default item.
constexpr UINT nothing = UINT(-1);
// The MF_ flags of the older calls and the MFT_ and MFS_ values share one number space, so these
// two masks split a flags word into type and state. MF_POPUP and MF_BYPOSITION are in neither and
// so are not stored.
constexpr UINT typeBits = MFT_BITMAP | MFT_MENUBARBREAK | MFT_MENUBREAK | MFT_OWNERDRAW | MFT_RADIOCHECK |
                          MFT_SEPARATOR | MFT_RIGHTJUSTIFY;
constexpr UINT stateBits = MFS_DISABLED | MFS_CHECKED | MFS_HILITE | MFS_DEFAULT;

HandleTable<Menu>& menus() {
    static auto& table = lasting<HandleTable<Menu>>(menuHandles);
    return table;
}

// The table and whoever looked the menu up share the record, so code still holding it can go on
// reading it after DestroyMenu has taken the handle out.
HMENU addMenu() { return handleFrom<HMENU>(menus().add(std::make_shared<Menu>())); }

// An item together with the menu that holds it, be it a submenu.
struct Found {
    // Shared ownership keeps the item list alive while a Found is in use. The position is a plain
    // index, so it holds only until items are inserted or erased before it.
    std::shared_ptr<Menu> menu;
    size_t position = 0;

    // Test this before using * or ->, which go through the menu pointer unchecked.
    explicit operator bool() const { return menu != nullptr; }
    MenuItem& operator*() const { return menu->items[position]; }
    MenuItem* operator->() const { return &menu->items[position]; }
};

// Walks the tree depth first and returns the menu that really holds the item, which may be a
// submenu of the one asked. Callers must therefore change `found.menu`, not the menu behind their
// own handle.
Found findById(HMENU handle, UINT id) {
    const auto menu = findMenuRecord(handle);
    if (!menu)
        return {};
    for (size_t i = 0; i < menu->items.size(); ++i) {
        const MenuItem& item = menu->items[i];
        // A command below a popup goes before the popup itself, which may have the same number by accident.
        if (item.submenu)
            if (const Found below = findById(item.submenu, id))
                return below;
        // makeItem leaves the id of a popup item at 0, so a search for 0 must pass popups by and
        // can match only a real command. Separators don't match at all, as they commonly have id 0
        // too.
        if (item.id == id && !item.separator() && (!item.submenu || id != 0))
            return {menu, i};
    }
    return {};
}

// MF_BYCOMMAND is 0, so a missing MF_BYPOSITION means a search by id. Positions count in this menu
// alone. A negative position cast to UINT becomes a huge number and fails the range check.
Found findItem(HMENU handle, UINT item, UINT flags) {
    if (!(flags & MF_BYPOSITION))
        return findById(handle, item);
    const auto menu = findMenuRecord(handle);
    return menu && item < menu->items.size() ? Found{menu, item} : Found{};
}

// Two parameters change meaning with the flags: `id` is the submenu's handle under MF_POPUP, and
// `text` is the owner's data under MF_OWNERDRAW or a bitmap handle under MF_BITMAP. Those must be
// tested before `text` is read as a string. An item with neither text nor submenu becomes a
// separator.
MenuItem makeItem(UINT flags, UINT_PTR id, LPCWSTR text) {
    MenuItem item;
    item.type = flags & typeBits & ~MFT_RADIOCHECK; // that bit means something else here
    item.state = flags & stateBits;
    if (flags & MF_POPUP)
        item.submenu = reinterpret_cast<HMENU>(id);
    else
        item.id = UINT(id);
    if (flags & MF_OWNERDRAW)
        item.data = reinterpret_cast<UINT_PTR>(text);
    else if (flags & MF_BITMAP)
        item.picture = reinterpret_cast<HBITMAP>(const_cast<WCHAR*>(text));
    else if (text)
        item.text = text;
    else if (!(flags & MF_POPUP))
        item.type |= MFT_SEPARATOR;
    return item;
}

// Fails only when the handle names no menu.
BOOL insert(HMENU handle, UINT before, UINT flags, MenuItem item) {
    // By id it may go into a submenu; an unknown place is the end.
    Found place = findItem(handle, before, flags);
    if (!place) {
        place.menu = findMenuRecord(handle);
        if (!place.menu)
            return FALSE;
        place.position = place.menu->items.size();
    }
    // `place.menu` may be a submenu here. A position equal to the size is the end iterator, so the
    // item is appended.
    place.menu->items.insert(place.menu->items.begin() + ptrdiff_t(place.position), std::move(item));
    return TRUE;
}

// Changes only the fields that the mask names. MIIM_TYPE sets type and content together and comes
// first, so MIIM_FTYPE, MIIM_STRING and MIIM_BITMAP win where they are combined with it.
void readInfo(const MENUITEMINFOW& info, MenuItem& item) {
    if (info.fMask & MIIM_TYPE) {
        item.type = info.fType & typeBits;
        if (info.fType & MFT_BITMAP)
            item.picture = reinterpret_cast<HBITMAP>(info.dwTypeData);
        else if (!(info.fType & (MFT_SEPARATOR | MFT_OWNERDRAW)))
            item.text = info.dwTypeData ? info.dwTypeData : u"";
    }
    if (info.fMask & MIIM_FTYPE)
        item.type = info.fType & typeBits;
    if (info.fMask & MIIM_STRING)
        item.text = info.dwTypeData ? info.dwTypeData : u"";
    // Replaces the whole state: a caller that wants to keep the check mark or the default must
    // pass those bits again.
    if (info.fMask & MIIM_STATE)
        item.state = info.fState & stateBits;
    if (info.fMask & MIIM_ID)
        item.id = info.wID;
    if (info.fMask & MIIM_SUBMENU)
        item.submenu = info.hSubMenu;
    if (info.fMask & MIIM_DATA)
        item.data = info.dwItemData;
    if (info.fMask & MIIM_BITMAP)
        item.picture = info.hbmpItem;
    if (info.fMask & MIIM_CHECKMARKS) {
        item.checked = info.hbmpChecked;
        item.unchecked = info.hbmpUnchecked;
    }
}

// Builds submenus before the item that refers to them, one call per level. Unlike makeItem it
// gives a popup item the id from its template, so such an item can be found by id.
HMENU build(const std::vector<MenuItemTemplate>& items) {
    const HMENU handle = addMenu();
    const auto menu = findMenuRecord(handle);
    for (const MenuItemTemplate& from : items) {
        MenuItem item;
        item.id = from.id;
        item.type = from.type;
        item.state = from.state;
        item.text = from.text;
        if (from.popup)
            item.submenu = build(from.items);
        menu->items.push_back(std::move(item));
    }
    return handle;
}

// The texts are copied into the items, so what `tr` returns need only last for the call.
HMENU makeSystemMenu() {
    const HMENU menu = addMenu();
    AppendMenuW(menu, MF_STRING, SC_RESTORE, tr(u"&Restore"));
    AppendMenuW(menu, MF_STRING, SC_MOVE, tr(u"&Move"));
    AppendMenuW(menu, MF_STRING, SC_SIZE, tr(u"&Size"));
    AppendMenuW(menu, MF_STRING, SC_MINIMIZE, tr(u"Mi&nimize"));
    AppendMenuW(menu, MF_STRING, SC_MAXIMIZE, tr(u"Ma&ximize"));
    AppendMenuW(menu, MF_SEPARATOR, 0, nullptr);
    AppendMenuW(menu, MF_STRING, SC_CLOSE, tr(u"&Close\tAlt+F4"));
    return menu;
}

} // namespace

std::shared_ptr<Menu> findMenuRecord(HMENU menu) { return menus().find(menu); }

} // namespace platform

using namespace platform;

HMENU CreatePopupMenu() { return addMenu(); }

HMENU LoadMenuW(HINSTANCE module, LPCWSTR name) {
    const auto description = findMenu(module, resourceId(name));
    if (!description) {
        SetLastError(ERROR_RESOURCE_DATA_NOT_FOUND);
        return nullptr;
    }
    return build(description->items);
}

// The record leaves the table before its submenus are visited, so a second call with the same
// handle finds nothing and returns FALSE.
BOOL DestroyMenu(HMENU menu) {
    const auto record = menus().remove(menu);
    if (!record)
        return FALSE;
    for (const MenuItem& item : record->items)
        if (item.submenu)
            DestroyMenu(item.submenu);
    return TRUE;
}

BOOL IsMenu(HMENU menu) { return findMenuRecord(menu) != nullptr; }

HMENU GetSystemMenu(HWND window, BOOL revert) {
    const auto record = findWindow(window);
    if (!record)
        return nullptr;
    HMENU& kept = record->systemMenu;
    if (revert) {
        // The field is cleared before the menu goes, so it doesn't keep a dead handle. The next
        // call without `revert` then builds a fresh default menu.
        DestroyMenu(std::exchange(kept, nullptr));
        return nullptr;
    }
    if (!kept) {
        const HMENU menu = makeSystemMenu();
        kept = menu;
        // The clean-up captures the handle itself and not `kept`, which a revert may have cleared
        // or replaced by then.
        record->atEnd.push_back([menu] { DestroyMenu(menu); });
    }
    return kept;
}

BOOL AppendMenuW(HMENU menu, UINT flags, UINT_PTR id, LPCWSTR text) {
    // MF_BYPOSITION is forced so that `nothing` is taken as a place past the end. Without it an
    // item with the id 0xFFFFFFFF would be looked for.
    return insert(menu, nothing, flags | MF_BYPOSITION, makeItem(flags, id, text));
}

BOOL InsertMenuW(HMENU menu, UINT item, UINT flags, UINT_PTR id, LPCWSTR text) {
    return insert(menu, item, flags, makeItem(flags, id, text));
}

// Replaces the item as a whole: check mark, bitmaps and id are gone unless the arguments give them
// again.
BOOL ModifyMenuW(HMENU menu, UINT item, UINT flags, UINT_PTR id, LPCWSTR text) {
    const Found found = findItem(menu, item, flags);
    if (!found)
        return FALSE;
    // Must be read before the item is overwritten. The old submenu is destroyed unless the new
    // item uses the same one, since nothing else here would refer to it.
    const HMENU former = found->submenu;
    *found = makeItem(flags, id, text);
    if (former && former != found->submenu)
        DestroyMenu(former);
    return TRUE;
}

BOOL RemoveMenu(HMENU menu, UINT item, UINT flags) {
    const Found found = findItem(menu, item, flags);
    if (!found)
        return FALSE;
    found.menu->items.erase(found.menu->items.begin() + ptrdiff_t(found.position));
    return TRUE;
}

BOOL DeleteMenu(HMENU menu, UINT item, UINT flags) {
    const Found found = findItem(menu, item, flags);
    // Read before the removal: afterwards the same position would name the next item, or none.
    const HMENU submenu = found ? found->submenu : nullptr;
    const BOOL removed = RemoveMenu(menu, item, flags);
    if (submenu)
        DestroyMenu(submenu);
    return removed;
}

static UINT byPosition(BOOL position) { return position ? MF_BYPOSITION : MF_BYCOMMAND; }

BOOL GetMenuItemInfoW(HMENU menu, UINT item, BOOL position, MENUITEMINFOW* info) {
    const Found found = findItem(menu, item, byPosition(position));
    if (!found || !info)
        return FALSE;
    // MIIM_TYPE asks for type and text at once, so it is tested here and again with MIIM_STRING
    // below.
    if (info->fMask & (MIIM_TYPE | MIIM_FTYPE))
        info->fType = found->type;
    if (info->fMask & MIIM_STATE)
        info->fState = found->state;
    if (info->fMask & MIIM_ID)
        info->wID = found->id;
    if (info->fMask & MIIM_SUBMENU)
        info->hSubMenu = found->submenu;
    if (info->fMask & MIIM_DATA)
        info->dwItemData = found->data;
    if (info->fMask & MIIM_BITMAP)
        info->hbmpItem = found->picture;
    if (info->fMask & MIIM_CHECKMARKS) {
        info->hbmpChecked = found->checked;
        info->hbmpUnchecked = found->unchecked;
    }
    // `cch` is the buffer's size going in and the text's length, without the terminator, coming
    // out. With room for 5, "Restore" gives "Rest" and 4; without a buffer it gives 7, and the
    // caller needs room for 8.
    if (info->fMask & (MIIM_STRING | MIIM_TYPE)) {
        if (info->dwTypeData && info->cch > 0)
            info->cch = UINT(lstrlenW(lstrcpynW(info->dwTypeData, found->text.c_str(), int(info->cch))));
        else
            info->cch = UINT(found->text.size());
    }
    return TRUE;
}

BOOL SetMenuItemInfoW(HMENU menu, UINT item, BOOL position, const MENUITEMINFOW* info) {
    const Found found = findItem(menu, item, byPosition(position));
    if (!found || !info)
        return FALSE;
    // As in ModifyMenuW, a submenu that the call replaces is destroyed, and one that it leaves in
    // place is kept.
    const HMENU former = found->submenu;
    readInfo(*info, *found);
    if (former && former != found->submenu)
        DestroyMenu(former);
    return TRUE;
}

int GetMenuItemCount(HMENU menu) {
    const auto record = findMenuRecord(menu);
    return record ? int(record->items.size()) : -1;
}

UINT GetMenuItemID(HMENU menu, int position) {
    const Found found = findItem(menu, UINT(position), MF_BYPOSITION);
    return found && !found->submenu ? found->id : nothing;
}

HMENU GetSubMenu(HMENU menu, int position) {
    const Found found = findItem(menu, UINT(position), MF_BYPOSITION);
    return found ? found->submenu : nullptr;
}

UINT GetMenuState(HMENU menu, UINT item, UINT flags) {
    const Found found = findItem(menu, item, flags);
    if (!found)
        return nothing;
    const UINT state = found->type | found->state;
    if (!found->submenu)
        return state;
    // A popup item has its flags in the low byte and the number of its items above: checked, with
    // 3 items, it gives 0x08 | 0x10 | 0x300 = 0x318. Higher type and state bits are cut off so as
    // not to mix with the count. A submenu that no longer exists counts as 0, since shifting -1
    // would set all the upper bits.
    return (state & 0xFF) | MF_POPUP | UINT(std::max(0, GetMenuItemCount(found->submenu))) << 8;
}

int GetMenuStringW(HMENU menu, UINT item, LPWSTR text, int size, UINT flags) {
    // Emptied first, so the caller has a valid string even when no item is found.
    if (text && size > 0)
        text[0] = u'\0';
    const Found found = findItem(menu, item, flags);
    if (!found)
        return 0;
    return text && size > 0 ? lstrlenW(lstrcpynW(text, found->text.c_str(), size)) : int(found->text.size());
}

DWORD CheckMenuItem(HMENU menu, UINT item, UINT flags) {
    const Found found = findItem(menu, item, flags);
    if (!found)
        return nothing;
    const UINT former = found->state & MFS_CHECKED;
    // A missing MF_CHECKED means uncheck, as MF_UNCHECKED is 0. The other bits in `flags`, such as
    // MF_BYPOSITION, are masked out.
    found->state = (found->state & ~MFS_CHECKED) | (flags & MF_CHECKED);
    return former;
}

BOOL EnableMenuItem(HMENU menu, UINT item, UINT flags) {
    const Found found = findItem(menu, item, flags);
    if (!found)
        return -1;
    const UINT former = found->state & MFS_DISABLED;
    // MFS_DISABLED covers both MF_GRAYED and MF_DISABLED. Whichever was passed is stored as it is,
    // and either one makes `enabled()` false.
    found->state = (found->state & ~MFS_DISABLED) | (flags & MFS_DISABLED);
    return BOOL(former);
}

BOOL SetMenuDefaultItem(HMENU menu, UINT item, UINT position) {
    const auto record = findMenuRecord(menu);
    if (!record)
        return FALSE;
    // The old default goes first, even if the new one is then not found. With `nothing` as the
    // item this clearing is the whole job and counts as success.
    for (MenuItem& each : record->items)
        each.state &= ~MFS_DEFAULT;
    const Found found = findItem(menu, item, byPosition(position != 0));
    if (found)
        found->state |= MFS_DEFAULT;
    return found || item == nothing;
}
