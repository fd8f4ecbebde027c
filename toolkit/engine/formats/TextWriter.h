// Writes pieces and whole pages in the formats that other programs read. Line ends are CR LF. Soft hyphens
// are left out of plain text, and an unreadable letter becomes the rejection character of the settings `sid`.
#pragma once

#include "toolkit/engine/LLERecords.h"
#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/store/Document.h"

#include <functional>
#include <optional>
#include <string>

namespace engine {

// Bytes without a closing zero; nothing for another format than these: page stream, ANSI, UTF-16, rich text
// and CSV.
std::optional<std::string> writePiece(const store::PageText& piece, int format, int sid);
// The letters as they are, in ANSI or UTF-16.
std::string writeLetters(std::span<const LLELetter> letters, int format, int sid);
// The same, with the numbers of list items that begin within a range, and each range on lines of its own.
std::string writeCopiedText(const PageTree& tree, std::span<const LLERange> ranges, int format, int sid);

enum class ExportFormat { Ansi, Utf16, Utf8, Csv, RichText };

// The pages' texts as one file, each with its header and footer. Lists have their numbers and bullets. For
// any thread. `write` gets the file part by part, and `goesOn` is asked before each page; either ends the
// work by returning false.
struct ExportResult {
    bool isComplete = false;
    int missingLetters = 0; // that the format's code page lacks
};
ExportResult writeExport(
    const store::PageList& pages, ExportFormat format, char16_t rejection,
    const std::function<bool(std::string_view part)>& write,
    const std::function<bool()>& goesOn = [] { return true; });

} // namespace engine
