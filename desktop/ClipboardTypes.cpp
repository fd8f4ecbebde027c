/*
 * Translates between the platform's clipboard formats and the MIME types and target names of other
 * programs. One table, rows(), ties each outside name to a format and a conversion, and its order
 * is the order of preference. TypesOf lists what a data object can offer, and DataAs fetches one
 * of those types through the row's conversion. TakenTypes and FromOutside go the other way, for
 * text and rich text: the first chooses the formats, the second turns the bytes into what the
 * platform expects.
 */
#include "desktop/ClipboardTypes.h"

#include "desktop/Clipboard.h"
#include "platform/com/Clipboard.h"
#include "platform/core/Text.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/BmpFile.h"
#include "platform/gdi/Surface.h"

#include <algorithm>
#include <cstring>
#include <span>

namespace desktop {

namespace {

// Texts on the platform's clipboard end with a null, which no other program expects.
Bytes withoutNull(Bytes data) {
    // Cuts at the first zero byte; without one, find gives the end and everything stays.
    data.resize(size_t(std::ranges::find(data, 0) - data.begin()));
    return data;
}

Bytes toTable(Bytes data) { // without the mark of UTF-8, which is for files
    data = withoutNull(std::move(data));
    constexpr uint8_t mark[] = {0xEF, 0xBB, 0xBF};
    // The length is limited first, so data shorter than the three bytes of the mark compares as
    // unequal instead of being read past its end.
    if (std::ranges::equal(std::span(data).first(std::min(data.size(), std::size(mark))), mark))
        data.erase(data.begin(), data.begin() + std::ssize(mark));
    return data;
}

Bytes toText(Bytes data) {
    // The division drops an odd last byte: five bytes make two characters. The text is then cut at
    // its first null, if it has one.
    std::u16string text(data.size() / sizeof(char16_t), 0);
    std::memcpy(text.data(), data.data(), text.size() * sizeof(char16_t));
    const std::string lines = WithLineEnds(platform::toUtf8(text.substr(0, text.find(u'\0'))), "\n");
    return {lines.begin(), lines.end()};
}

Bytes toBmp(Bytes data) {
    const std::vector<std::byte> file = platform::bmpFileOf(data);
    const auto* const first = reinterpret_cast<const uint8_t*>(file.data());
    return {first, first + file.size()};
}

Bytes toPng(Bytes data) {
    try {
        const auto picture = platform::surfaceFrom(platform::readBmp(platform::bmpFileOf(data)));
        return encodePng(*converted(*picture, platform::PixelFormat::Rgb24));
    } catch (const platform::BmpFault&) {
        return {};
    }
}

struct Row {
    const char* type;
    UINT format;
    Bytes (*convert)(Bytes data);
};
std::span<const Row> rows() {
    // Registered at the first call and kept, as the system gives these formats their numbers at
    // run time.
    static const UINT rich = RegisterClipboardFormatW(u"Rich Text Format"),
                      table = RegisterClipboardFormatW(u"Csv");
    static const Row all[] = {
        {"text/rtf", rich, withoutNull},
        {"application/rtf", rich, withoutNull},
        {"text/csv", table, toTable},
        {"image/png", CF_DIB, toPng},
        {"image/bmp", CF_DIB, toBmp},
        {"text/plain;charset=utf-8", CF_UNICODETEXT, toText},
        {"UTF8_STRING", CF_UNICODETEXT, toText},
        {"text/plain", CF_UNICODETEXT, toText},
    };
    return all;
}

} // namespace

std::vector<std::string> TypesOf(IDataObject& data) {
    std::vector<std::string> types;
    for (const Row& row : rows())
        if (FORMATETC format = platform::globalFormat(row.format); data.QueryGetData(&format) == S_OK)
            types.push_back(row.type);
    return types;
}

Bytes DataAs(const std::string& type, IDataObject& data) {
    const auto row = std::ranges::find(rows(), type, &Row::type);
    return row == rows().end() ? Bytes() : row->convert(platform::bytesOf(data, row->format));
}

std::vector<TakenType> TakenTypes(const std::vector<std::string>& offered) {
    std::vector<TakenType> taken;
    // The first row that fits wins its format. If both "UTF8_STRING" and "text/plain" are offered,
    // the former is taken and the latter passed over, as both would fill CF_UNICODETEXT.
    for (const Row& row : rows())
        if ((row.convert == toText || row.type == std::string_view("text/rtf") ||
             row.type == std::string_view("application/rtf")) &&
            std::ranges::count(offered, row.type) &&
            !std::ranges::count(taken, row.format, &TakenType::format))
            taken.push_back({row.type, row.format});
    return taken;
}

Bytes FromOutside(UINT format, const Bytes& data) {
    if (format != CF_UNICODETEXT) {
        Bytes rich = data;
        rich.push_back(0);
        return rich;
    }
    const std::u16string text =
        platform::fromUtf8(WithLineEnds({reinterpret_cast<const char*>(data.data()), data.size()}, "\r\n"));
    // One character more than the text; the vector starts out as zeros, so the last one is the
    // closing null. "Hi" takes six bytes.
    Bytes wide((text.size() + 1) * sizeof(char16_t));
    std::memcpy(wide.data(), text.data(), text.size() * sizeof(char16_t));
    return wide;
}

} // namespace desktop
