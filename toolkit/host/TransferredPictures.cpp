/*
 * Reads dropped or copied files and pictures out of a data object's global formats. The lengths
 * and offsets in the data are checked before use, and data that doesn't fit gives an empty list.
 */
#include "toolkit/host/TransferredPictures.h"

#include "platform/com/Clipboard.h"
#include "platform/core/Text.h"
#include "platform/gdi/BmpFile.h"

#include <cstring>

// A header, then paths that each end in a null, with an empty one last.
std::vector<std::u16string> transferredFiles(IDataObject& data) {
    struct {
        DWORD offset;
        POINT dropPoint;
        BOOL inFrame, wide;
    } header;
    const std::vector<uint8_t> bytes = platform::bytesOf(data, CF_HDROP);
    if (bytes.size() < sizeof header)
        return {};
    std::memcpy(&header, bytes.data(), sizeof header);
    if (header.offset >= bytes.size())
        return {};
    const std::string_view rest(reinterpret_cast<const char*>(&bytes[header.offset]),
                                bytes.size() - header.offset);
    // Wide text of 9 bytes gives 4 characters; the odd byte is dropped.
    std::u16string names =
        header.wide ? std::u16string(rest.size() / sizeof(WCHAR), 0) : platform::widen(rest);
    if (header.wide)
        std::memcpy(names.data(), rest.data(), names.size() * sizeof(WCHAR));

    std::vector<std::u16string> files;
    // For "a", null, "bc", null, null the starts are 0, 2 and 5, where the empty path ends the
    // list. A last path without its null ends with the string.
    for (size_t from = 0; from < names.size() && names[from]; from += files.back().size() + 1)
        files.emplace_back(&names[from]);
    return files;
}

std::vector<std::byte> transferredPicture(IDataObject& data) {
    return platform::bmpFileOf(platform::bytesOf(data, CF_DIB));
}
