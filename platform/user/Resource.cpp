// Finding resources and bringing them into the forms that programs use.
#include "platform/user/Resource.h"

#include "platform/core/ResourceFile.h"
#include "platform/core/Text.h"
#include "platform/gdi/Bitmap.h"

#include <algorithm>

namespace platform {
namespace {

// Of the text types only "REGISTRY" is known; any other text becomes type 0. The group types are
// mapped to the plain cursor and icon types, and every other number passes through unchanged, so
// RT_DIALOG becomes ResourceType(5).
ResourceType typeOf(LPCWSTR type) {
    if (!IS_INTRESOURCE(type))
        return sameText(type, u"REGISTRY") ? ResourceType::Registry : ResourceType(0);
    if (type == RT_GROUP_CURSOR)
        return ResourceType::Cursor;
    if (type == RT_GROUP_ICON)
        return ResourceType::Icon;
    return ResourceType(uint16_t(reinterpret_cast<uintptr_t>(type)));
}

} // namespace

// 0 stands for "no usable name", so a null name, "#0" and "#70000" all give 0, while "#123" gives
// 123. The text may be read only after IS_INTRESOURCE has ruled out a number in pointer form.
uint32_t resourceId(LPCWSTR name) {
    if (IS_INTRESOURCE(name))
        return uint32_t(reinterpret_cast<uintptr_t>(name));
    if (name[0] != u'#')
        return 0;
    const auto number = readInteger(name + 1);
    return number && *number > 0 && *number <= UINT16_MAX ? uint32_t(*number) : 0;
}

std::optional<DialogTemplate> findDialog(HMODULE module, uint32_t id) {
    return readTemplate<DialogTemplate>(findResource(module, ResourceType::Dialog, id));
}
std::optional<MenuTemplate> findMenu(HMODULE module, uint32_t id) {
    return readTemplate<MenuTemplate>(findResource(module, ResourceType::Menu, id));
}
std::optional<ToolBarTemplate> findToolBar(HMODULE module, uint32_t id) {
    return readTemplate<ToolBarTemplate>(findResource(module, ResourceType::ToolBar, id));
}

std::u16string findText(HMODULE module, uint32_t id) {
    CString text;
    text.LoadString(module, id);
    return text.text();
}

} // namespace platform

using namespace platform;

HRSRC FindResourceW(HMODULE module, LPCWSTR name, LPCWSTR type) {
    const ResourceType kind = typeOf(type);
    const uint32_t id = resourceId(name);
    const auto found = [&](uint32_t wanted) { return findResource(module, kind, wanted).data() != nullptr; };
    bool exists = false;
    // A block exists as soon as one of its 16 texts does. Name 7 covers the ids (7 - 1) * 16 = 96
    // to 111. The test for id > 0 keeps id - 1 from wrapping round.
    if (kind == ResourceType::String) {
        for (uint32_t i = 0; i < 16 && id > 0; ++i)
            exists = exists || found((id - 1) * 16 + i);
    } else {
        exists = id != 0 && found(id);
    }
    if (!exists)
        SetLastError(ERROR_RESOURCE_DATA_NOT_FOUND);
    // The handle is no pointer but the type above the low 16 bits and the id in them: type 5 with
    // id 100 gives 0x50064. It can't be null for a found resource, because an id of 0 never counts
    // as found.
    return exists ? reinterpret_cast<HRSRC>(uintptr_t(uint32_t(kind) << 16 | id)) : nullptr;
}

int LoadStringW(HINSTANCE module, UINT id, LPWSTR buffer, int size) {
    if (!buffer || size <= 0)
        return 0;
    const std::u16string text = findText(module, id);
    // One place is kept for the final zero: a buffer of 5 takes 4 characters of a longer text.
    const size_t length = std::min(text.size(), size_t(size - 1));
    std::copy_n(text.data(), length, buffer);
    buffer[length] = u'\0';
    return int(length);
}

HBITMAP LoadBitmapW(HINSTANCE module, LPCWSTR name) {
    return static_cast<HBITMAP>(LoadImageW(module, name, IMAGE_BITMAP, 0, 0, LR_DEFAULTCOLOR));
}
