// Resources of a module by type and name: texts, bitmaps, and dialogs, menus and tool bars in parsed form.
// Names are numbers (MAKEINTRESOURCE); what a module lacks is absent here, falling back is the caller's
// decision.
#pragma once

#include "platform/core/Modules.h"
#include "platform/core/Templates.h"
#include "platform/core/Types.h"

#include <optional>

inline const LPCWSTR RT_CURSOR = MAKEINTRESOURCE(1), RT_BITMAP = MAKEINTRESOURCE(2),
                     RT_ICON = MAKEINTRESOURCE(3), RT_MENU = MAKEINTRESOURCE(4),
                     RT_DIALOG = MAKEINTRESOURCE(5), RT_STRING = MAKEINTRESOURCE(6),
                     RT_ACCELERATOR = MAKEINTRESOURCE(9), RT_RCDATA = MAKEINTRESOURCE(10),
                     RT_GROUP_CURSOR = MAKEINTRESOURCE(12), RT_GROUP_ICON = MAKEINTRESOURCE(14),
                     RT_VERSION = MAKEINTRESOURCE(16), RT_TOOLBAR = MAKEINTRESOURCE(241);

// Says whether the resource is there. A type is one of the above or a text ("REGISTRY"). Strings are asked
// for in blocks of 16: the name of id n is n / 16 + 1.
HRSRC FindResourceW(HMODULE module, LPCWSTR name, LPCWSTR type);

// Copies what fits with a final zero and returns the number of characters copied; 0 for a missing text, and
// the buffer is empty.
int LoadStringW(HINSTANCE module, UINT id, LPWSTR buffer, int size);

HBITMAP LoadBitmapW(HINSTANCE module, LPCWSTR name);
inline HBITMAP LoadBitmap(HINSTANCE module, LPCWSTR name) { return LoadBitmapW(module, name); }

namespace platform {

// Nothing when the module has no such resource.
std::optional<DialogTemplate> findDialog(HMODULE module, uint32_t id);
std::optional<MenuTemplate> findMenu(HMODULE module, uint32_t id);
std::optional<ToolBarTemplate> findToolBar(HMODULE module, uint32_t id);
std::u16string findText(HMODULE module, uint32_t id);

// The id in a resource name: a number cast to a pointer, or a text of the form "#123". 0 for any other text.
uint32_t resourceId(LPCWSTR name);

} // namespace platform
