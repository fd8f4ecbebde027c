// The small pictures that lists show beside files.
#pragma once

#include "platform/core/Types.h"

#include <string_view>

namespace platform {

enum class FileKind { Folder, ParentFolder, Sheet, Picture, Program };

FileKind fileKind(std::u16string_view path);       // what lies there now; a sheet for anything unknown
FileKind fileKindByName(std::u16string_view name); // by the extension alone
HICON fileIcon(FileKind kind);                     // 16 pixels wide; shared, so don't destroy it
const char16_t* fileTypeName(FileKind kind);

} // namespace platform
