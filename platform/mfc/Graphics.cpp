/*
 * Supplies the parts of the drawing wrappers that need resources, windows or types which the
 * header only declares. Creating and loading go through Attach, which stores the handle and
 * reports whether there was one; foreign handles go through platform::temporary, with a test of
 * whether the handle still exists. Contexts tied to a window take their handle in the constructor
 * and must give it up in the destructor before the base class would delete it. Menus also keep a
 * table from handle to attached object, shared under a mutex, so that a handle or a measuring
 * request leads back to its object.
 */
#include "platform/mfc/Graphics.h"

#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/core/Modules.h"
#include "platform/gdi/SolidFill.h"
#include "platform/mfc/Temporaries.h"
#include "platform/mfc/Wnd.h"
#include "platform/user/Resource.h"
#include "platform/user/System.h"

#include <map>
#include <mutex>

// The second name is the base that runtime type checks climb to, so it has to match the C++ base
// in the header.
IMPLEMENT_DYNAMIC(CGdiObject, CObject)
IMPLEMENT_DYNAMIC(CPen, CGdiObject)
IMPLEMENT_DYNAMIC(CBrush, CGdiObject)
IMPLEMENT_DYNAMIC(CFont, CGdiObject)
IMPLEMENT_DYNAMIC(CBitmap, CGdiObject)
IMPLEMENT_DYNAMIC(CRgn, CGdiObject)
IMPLEMENT_DYNAMIC(CDC, CObject)
IMPLEMENT_DYNAMIC(CPaintDC, CDC)
IMPLEMENT_DYNAMIC(CClientDC, CDC)
IMPLEMENT_DYNAMIC(CWindowDC, CDC)
IMPLEMENT_DYNAMIC(CImageList, CObject)
IMPLEMENT_DYNAMIC(CMenu, CObject)

void CRect::NormalizeRect() {
    // Swapping each axis on its own turns (30, 5, 10, 20) into (10, 5, 30, 20). Until then the
    // system's functions take such a rectangle for an empty one.
    if (left > right)
        std::swap(left, right);
    if (top > bottom)
        std::swap(top, bottom);
}

// ---- drawing objects --------------------------------------------------------------------------------------

namespace {

template <class T>
T* drawingObject(HGDIOBJ handle) {
    // GetObjectType returns 0 for a handle that names no object, which makes it the test of
    // existence for each kind of drawing object.
    return platform::temporary<T>(handle, [](HGDIOBJ object) { return ::GetObjectType(object) != 0; });
}

// The module that has the resource: that of the current language, or else the library.
HMODULE moduleOf(platform::ResourceType type, UINT id) {
    HMODULE module = nullptr;
    // Only the module is kept from the search; the loading functions look the resource up in it
    // again by id.
    platform::findCurrentResource(type, id, &module);
    return module;
}

} // namespace

CPen* CPen::FromHandle(HPEN pen) { return drawingObject<CPen>(pen); }
CBrush* CBrush::FromHandle(HBRUSH brush) { return drawingObject<CBrush>(brush); }
CFont* CFont::FromHandle(HFONT font) { return drawingObject<CFont>(font); }
CBitmap* CBitmap::FromHandle(HBITMAP bitmap) { return drawingObject<CBitmap>(bitmap); }

// Defined here because CBitmap is still incomplete where the header declares this. The pattern
// must not be null.
BOOL CBrush::CreatePatternBrush(CBitmap* pattern) { return Attach(::CreatePatternBrush(*pattern)); }

BOOL CFont::CreatePointFont(int size, LPCWSTR face, CDC* context) {
    const int dpi = context ? context->GetDeviceCaps(LOGPIXELSY) : platform::machine().dpi;
    LOGFONT description{};
    // Tenths of a point over 72 points per inch give the divisor 720: size 90 at 96 dpi is 90 * 96
    // / 720 = 12. The minus sign asks for the height of the characters instead of the whole cell.
    description.lfHeight = -MulDiv(size, dpi, 720);
    description.lfCharSet = DEFAULT_CHARSET;
    // Cuts a longer name to LF_FACESIZE - 1 characters and always terminates it.
    lstrcpynW(description.lfFaceName, face, LF_FACESIZE);
    return CreateFontIndirect(&description);
}

BOOL CBitmap::LoadBitmap(UINT id) {
    return Attach(::LoadBitmapW(moduleOf(platform::ResourceType::Bitmap, id), MAKEINTRESOURCE(int(id))));
}
BOOL CBitmap::LoadMappedBitmap(UINT id, UINT flags, const COLORMAP* map, int count) {
    return Attach(::CreateMappedBitmap(moduleOf(platform::ResourceType::Bitmap, id), id, flags, map, count));
}
BOOL CBitmap::CreateCompatibleBitmap(CDC* like, int width, int height) {
    // The bitmap gets the colour format of what `like` has selected, so a fresh memory context
    // yields a monochrome one.
    return Attach(::CreateCompatibleBitmap(*like, width, height));
}

// ---- contexts ---------------------------------------------------------------------------------------------

CDC* CDC::FromHandle(HDC context) {
    return platform::temporary<CDC>(context, [](HDC dc) { return ::GetObjectType(dc) != 0; });
}

BOOL CDC::Attach(HDC context) {
    // One handle serves both purposes until a caller sets m_hAttribDC to something else.
    m_hDC = m_hAttribDC = context;
    return context != nullptr;
}

HDC CDC::Detach() {
    // Both fields are cleared, but only the output handle is returned.
    m_hAttribDC = nullptr;
    return std::exchange(m_hDC, nullptr);
}

CWnd* CDC::GetWindow() const { return CWnd::FromHandle(::WindowFromDC(m_hDC)); }

BOOL CDC::RestoreDC(int saved) {
    // A positive number counts from the bottom of each handle's own stack, so it fits both only if
    // they were saved equally often. -1 undoes the latest save on each.
    return onBoth([&](HDC dc) { return ::RestoreDC(dc, saved); });
}

CGdiObject* CDC::SelectStockObject(int index) {
    const HGDIOBJ object = ::GetStockObject(index);
    const HGDIOBJ former = onBoth([&](HDC dc) { return ::SelectObject(dc, object); });
    // The former object may be a pen, brush or font, hence the wrapper of the general type.
    return drawingObject<CGdiObject>(former);
}

CSize CDC::TabbedTextOut(int x, int y, LPCWSTR text, int count, int tabCount, int* tabs, int origin) {
    const LONG packed = ::TabbedTextOutW(m_hDC, x, y, text, count, tabCount, tabs, origin);
    // The width is in the low and the height in the high 16 bits: 0x00100064 is 100 wide and 16
    // high.
    return {GET_X_LPARAM(packed), GET_Y_LPARAM(packed)};
}

BOOL CDC::LineTo(int x, int y) {
    // A separate attribute handle only has its current position moved, as nothing is drawn there.
    // On a shared handle this would put the start of the line at its end.
    if (m_hAttribDC && m_hAttribDC != m_hDC)
        ::MoveToEx(m_hAttribDC, x, y, nullptr);
    return ::LineTo(m_hDC, x, y);
}

void CDC::FillSolidRect(LPCRECT rectangle, COLORREF colour) {
    if (rectangle)
        platform::fillSolid(m_hDC, *rectangle, colour);
}

void CDC::Draw3dRect(LPCRECT rectangle, COLORREF topLeft, COLORREF bottomRight) {
    const CRect r(rectangle);
    // For (0, 0, 10, 8) the top edge covers x 0 to 8 and the left edge y 0 to 6. The top right and
    // bottom left corners are thus left to the second colour.
    FillSolidRect(r.left, r.top, r.Width() - 1, 1, topLeft);
    FillSolidRect(r.left, r.top, 1, r.Height() - 1, topLeft);
    FillSolidRect(r.right - 1, r.top, 1, r.Height(), bottomRight);
    FillSolidRect(r.left, r.bottom - 1, r.Width(), 1, bottomRight);
}

CPaintDC::CPaintDC(CWnd* window) : m_hWnd(window->m_hWnd) { Attach(::BeginPaint(m_hWnd, &m_ps)); }
CPaintDC::~CPaintDC() {
    ::EndPaint(m_hWnd, &m_ps);
    // Otherwise ~CDC would pass the handle to DeleteDC, though EndPaint has already given it back.
    Detach();
}

CClientDC::CClientDC(CWnd* window) : m_hWnd(window ? window->m_hWnd : nullptr) { Attach(::GetDC(m_hWnd)); }
// Detach empties the fields before the release, so ~CDC finds nothing to delete.
CClientDC::~CClientDC() { ::ReleaseDC(m_hWnd, Detach()); }

CWindowDC::CWindowDC(CWnd* window) : m_hWnd(window ? window->m_hWnd : nullptr) {
    Attach(::GetWindowDC(m_hWnd));
}
CWindowDC::~CWindowDC() { ::ReleaseDC(m_hWnd, Detach()); }

// ---- image lists ------------------------------------------------------------------------------------------

CImageList* CImageList::FromHandle(HIMAGELIST images) {
    // The size is discarded; only whether the call succeeds matters, as a sign that the list
    // exists.
    return platform::temporary<CImageList>(images, [](HIMAGELIST list) {
        int width, height;
        return ::ImageList_GetIconSize(list, &width, &height) != 0;
    });
}

BOOL CImageList::Create(UINT bitmapId, int width, int grow, COLORREF transparent) {
    CBitmap bitmap;
    BITMAP description{};
    // The width is checked here because it divides the bitmap's width below.
    if (!bitmap.LoadBitmap(bitmapId) || !bitmap.GetBitmap(&description) || width <= 0)
        return FALSE;
    // The bitmap is a strip of pictures side by side: 64 by 16 with a width of 16 reserves room
    // for 4 pictures of 16 by 16. The mask is needed for the transparent colour.
    if (!Create(width, description.bmHeight, ILC_COLOR32 | ILC_MASK, description.bmWidth / width, grow))
        return FALSE;
    return Add(&bitmap, transparent) >= 0;
}

BOOL CImageList::DragEnter(CWnd* window, POINT point) {
    return ::ImageList_DragEnter(window ? window->m_hWnd : nullptr, point.x, point.y);
}
BOOL CImageList::DragLeave(CWnd* window) { return ::ImageList_DragLeave(window ? window->m_hWnd : nullptr); }

// ---- menus ------------------------------------------------------------------------------------------------

namespace {

// Wraps a menu without owning it.
struct NamedMenu : CMenu {
    // Hides CMenu::Attach, so that a wrapper attached through this type stays out of the table and
    // FromHandlePermanent doesn't find it.
    void Attach(HMENU menu) { m_hMenu = menu; }
};

// Leads from a menu handle to the object attached to it. `lock` guards the map.
struct AttachedMenus {
    std::mutex lock;
    std::map<HMENU, CMenu*> objects;
};
AttachedMenus& attachedMenus() {
    static auto& only = platform::lasting<AttachedMenus>();
    return only;
}

} // namespace

BOOL CMenu::Attach(HMENU menu) {
    // Must come before the guard, since Detach takes the same mutex and it isn't recursive. The
    // former menu is let go without being destroyed.
    Detach();
    m_hMenu = menu;
    const std::lock_guard guard(attachedMenus().lock);
    if (menu)
        attachedMenus().objects[menu] = this;
    return menu != nullptr;
}

HMENU CMenu::Detach() {
    const std::lock_guard guard(attachedMenus().lock);
    // Searches by object, not by handle: if another object has attached the same menu since, that
    // entry stays.
    std::erase_if(attachedMenus().objects, [this](const auto& entry) { return entry.second == this; });
    return std::exchange(m_hMenu, nullptr);
}

CMenu* CMenu::FromHandlePermanent(HMENU menu) {
    const std::lock_guard guard(attachedMenus().lock);
    const auto found = attachedMenus().objects.find(menu);
    return found == attachedMenus().objects.end() ? nullptr : found->second;
}

CMenu* CMenu::FromHandle(HMENU menu) {
    // An attached object comes first, so that its overridden drawing methods are reached. The lock
    // is free again before a wrapper is made.
    if (CMenu* object = FromHandlePermanent(menu))
        return object;
    return platform::temporary<NamedMenu>(menu, [](HMENU handle) { return ::IsMenu(handle) != 0; });
}

// The request doesn't name its menu.
CMenu* CMenu::FromItem(const MEASUREITEMSTRUCT& item) {
    // Held for the whole search, so no menu can be attached or detached during the loop.
    const std::lock_guard guard(attachedMenus().lock);
    for (const auto& [menu, object] : attachedMenus().objects)
        for (int position = 0; position < ::GetMenuItemCount(menu); ++position) {
            // Both id and item data must agree, as the same id may occur in several menus. The
            // first match in the map's order wins.
            MENUITEMINFO info{sizeof info, MIIM_ID | MIIM_DATA};
            if (::GetMenuItemInfoW(menu, UINT(position), TRUE, &info) && info.wID == item.itemID &&
                info.dwItemData == item.itemData)
                return object;
        }
    return nullptr;
}

BOOL CMenu::LoadMenu(UINT id) {
    // If loading fails, Attach gets null and the object is left without a menu.
    return Attach(::LoadMenuW(moduleOf(platform::ResourceType::Menu, id), MAKEINTRESOURCE(int(id))));
}

int CMenu::GetMenuString(UINT item, CString& text, UINT flags) const {
    // Without a buffer the call only returns the length, not counting the terminator. For "Open"
    // that is 4, and the second call is told 5.
    const int length = GetMenuString(item, nullptr, 0, flags);
    GetMenuString(item, text.GetBuffer(length), length + 1, flags);
    text.ReleaseBuffer(length);
    return length;
}

BOOL CMenu::TrackPopupMenu(UINT flags, int x, int y, CWnd* owner, LPCRECT unused) {
    // With TPM_RETURNCMD the result is the chosen command's id rather than a truth value, so it is
    // passed on unchanged.
    return ::TrackPopupMenu(m_hMenu, flags, x, y, 0, owner ? owner->m_hWnd : nullptr, unused);
}
