#include "toolkit/host/TransferredPictures.h"

#include "platform/core/Text.h"
#include "platform/gdi/Bitmap.h"

#include <cstring>

namespace {

std::vector<uint8_t> bytesOf(IDataObject& data, CLIPFORMAT format) {
    FORMATETC wanted = platform::globalFormat(format);
    STGMEDIUM medium{};
    if (FAILED(data.GetData(&wanted, &medium)))
        return {};
    std::vector<uint8_t> bytes = platform::globalBytes(medium.hGlobal);
    ReleaseStgMedium(&medium);
    return bytes;
}

} // namespace

// A header, then paths that each end in a null, with an empty one last.
std::vector<std::u16string> transferredFiles(IDataObject& data) {
    struct {
        DWORD offset;
        POINT dropPoint;
        BOOL inFrame, wide;
    } header;
    const std::vector<uint8_t> bytes = bytesOf(data, CF_HDROP);
    if (bytes.size() < sizeof header)
        return {};
    std::memcpy(&header, bytes.data(), sizeof header);
    if (header.offset >= bytes.size())
        return {};
    const std::string_view rest(reinterpret_cast<const char*>(&bytes[header.offset]),
                                bytes.size() - header.offset);
    std::u16string names =
        header.wide ? std::u16string(rest.size() / sizeof(WCHAR), 0) : platform::widen(rest);
    if (header.wide)
        std::memcpy(names.data(), rest.data(), names.size() * sizeof(WCHAR));

    std::vector<std::u16string> files;
    for (size_t from = 0; from < names.size() && names[from]; from += files.back().size() + 1)
        files.emplace_back(&names[from]);
    return files;
}

// A bitmap file is a device-independent bitmap behind 14 bytes that say where its pixels begin.
std::vector<std::byte> transferredPicture(IDataObject& data) {
    constexpr DWORD fileHeaderSize = 14, bitFields = 3;
    const std::vector<uint8_t> bitmap = bytesOf(data, CF_DIB);
    BITMAPINFOHEADER header;
    if (bitmap.size() < sizeof header)
        return {};
    std::memcpy(&header, bitmap.data(), sizeof header);
    DWORD colours =
        header.biClrUsed == 0 && header.biBitCount <= 8 ? 1u << header.biBitCount : header.biClrUsed;
    if (header.biCompression == bitFields && header.biSize == sizeof header)
        colours += 3;

    std::vector<std::byte> file{std::byte('B'), std::byte('M')};
    for (const DWORD field : {DWORD(fileHeaderSize + bitmap.size()), DWORD(0),
                              DWORD(fileHeaderSize + header.biSize + colours * sizeof(RGBQUAD))})
        for (int shift = 0; shift < 32; shift += 8)
            file.push_back(std::byte(field >> shift));
    const auto contents = std::as_bytes(std::span(bitmap));
    file.insert(file.end(), contents.begin(), contents.end());
    return file;
}
