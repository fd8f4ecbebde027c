/*
 * Holds the table of export formats and looks up a row by its converter's name, so that listing
 * and searching share the same rows.
 */
#include "toolkit/framework/ExportFormats.h"

#include "platform/core/Translation.h"
#include "toolkit/framework/StepNames.h"

#include <algorithm>

namespace HM {

std::span<const ExportFormat> exportFormats() {
    using platform::translatable;
    using Writer = engine::ExportFormat;
    // Static, because the returned span and the pointers from findExportFormat refer to these rows
    // after the call.
    static constexpr ExportFormat formats[] = {
        {CONVERTER_UTF8, u".txt", Writer::Utf8, translatable(u"Plain text, UTF-&8")},
        {CONVERTER_UNICODE, u".txt", Writer::Utf16, translatable(u"Plain text, UTF-&16")},
        {CONVERTER_TEXT, u".txt", Writer::Ansi, translatable(u"Plain text, &Western code page")},
        {CONVERTER_CSV, u".csv", Writer::Csv, translatable(u"&Comma-separated values")},
        {CONVERTER_RTF, u".rtf", Writer::RichText, translatable(u"&Rich text, with fonts and tables")},
    };
    return formats;
}

const ExportFormat* findExportFormat(std::u16string_view converter) {
    const auto formats = exportFormats();
    // The views compare the characters; comparing the bare pointers would compare addresses.
    const auto found = std::ranges::find(
        formats, converter, [](const ExportFormat& format) { return std::u16string_view(format.converter); });
    return found == formats.end() ? nullptr : &*found;
}

} // namespace HM
