// A document and its files: saving and opening (kwy), closing, and exporting the text of pages. A failure is
// returned as the system's error in an HRESULT, or as HM_E_DAMAGED.
#pragma once

#include "toolkit/framework/DocumentModel.h"

#include <string>
#include <string_view>

namespace HM {

inline constexpr HRESULT HM_E_DAMAGED = HRESULT(0x80040820); // not a document file, or not a sound one

// Fires BeginSave; after writing PSChanged for the pages that become saved, and EN_SAVEKWY_FILENAME; EndSave
// in any case. After a failure the former file is whole and the document still modified.
HRESULT saveDocument(DocumentModel& model, const std::u16string& path);
// Reads and checks the whole file first: after a failure the document is as it was and nothing has been
// fired. Otherwise closes the document as below and fills it, with the events of opening and a new working
// file.
HRESULT openDocument(DocumentModel& model, const std::u16string& path);
// Pages with unsaved changes stay in the working file, which can be opened like any document file. When they
// cannot be written there, the document stays open.
HRESULT closeDocument(DocumentModel& model);

// Writes the pages that have text into one file; S_FALSE and no file when none has. Converters:
// "converters.text.text", ".csv", ".utext", ".utf8", ".rtf6"; any other is E_INVALIDARG.
HRESULT exportPages(const store::PageList& pages, const std::u16string& path, std::u16string_view converter);
std::u16string exportExtension(std::u16string_view converter); // ".txt"; empty for an unknown converter

} // namespace HM
