// The formats in which a document's text can be exported: the one list for choosing, naming and writing them.
// To add one, give it a writer in toolkit/engine/formats, a name in StepNames.h and a row here.
#pragma once

#include "toolkit/engine/formats/TextWriter.h"

#include <span>
#include <string_view>

namespace HM {

struct ExportFormat {
    const WCHAR* converter; // CONVERTER_TEXT and its like
    const WCHAR* extension; // ".txt"
    engine::ExportFormat writer;
    const WCHAR* label; // to be translated; with a mnemonic
};
std::span<const ExportFormat> exportFormats();
const ExportFormat* findExportFormat(std::u16string_view converter); // null for an unknown converter

} // namespace HM
