// Everything that reads text from outside. Each reader checks all lengths, counts and depths, and returns
// null for what is damaged.
#pragma once

#include "toolkit/engine/LLERecords.h"
#include "toolkit/store/Document.h"

#include <span>

namespace engine {

// The body of a piece for pasting holds text boxes, tables and pictures in order. Text that ends with a
// paragraph end has an empty last paragraph. Bytes behind the end are ignored: clipboard blocks may be
// padded.
store::TextRef readPageStream(std::span<const BYTE> bytes);
store::TextRef readRichText(std::span<const BYTE> bytes);

// `path`: "file" or "file|Document|Data". `error`: LLE_ERROR_DOCUMENT when there is no such file, else
// LLE_ERROR_DAMAGED.
std::shared_ptr<store::Document> readDocumentFile(const std::u16string& path, LLE_ERROR& error);

} // namespace engine
