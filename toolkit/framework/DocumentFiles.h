// A document and its files: saving and opening (kwy), closing, and exporting the text of pages. A failure is
// returned as the system's error in an HRESULT, or as HM_E_DAMAGED.
//
// With many pages the work on the file takes seconds. So each job is an object whose `read` or `write`
// touches nothing of the document and may run on another thread, while the user goes on working.
#pragma once

#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/framework/DocumentModel.h"

#include <functional>
#include <string>
#include <string_view>

namespace HM {

inline constexpr HRESULT HM_E_DAMAGED = HRESULT(0x80040820); // not a document file, or not a sound one

class DocumentSaving {
public:
    DocumentSaving(DocumentModel& model, std::u16string path); // fires BeginSave, then takes a snapshot
    void write();
    // After success fires PSChanged for the pages that become saved, and EN_SAVEKWY_FILENAME; EndSave in any
    // case. After a failure the previous file is whole. The document stays modified then, and also when it
    // has changed since the snapshot.
    HRESULT finish(DocumentModel& model);

private:
    const std::u16string path;
    std::optional<engine::DocumentFile> snapshot;
    HRESULT result = E_FAIL;
};

class DocumentOpening {
public:
    explicit DocumentOpening(std::u16string path) : path(std::move(path)) {}
    void read(); // and checks the whole file
    // After a failure the document is as it was and nothing has been fired. Otherwise closes the document as
    // below and fills it, with the events of opening and a new working file.
    HRESULT finish(DocumentModel& model);

private:
    const std::u16string path;
    std::optional<engine::DocumentFile> loaded;
    LLE_ERROR error = LLE_ERROR_DAMAGED;
};

// All stages in one call.
HRESULT saveDocument(DocumentModel& model, const std::u16string& path);
HRESULT openDocument(DocumentModel& model, const std::u16string& path);
// Pages with unsaved changes stay in the working file, which can be opened like any document file. When they
// cannot be written there, the document stays open.
HRESULT closeDocument(DocumentModel& model);

// Writes the pages that have text into one file, by one of the CONVERTER_ names.
class TextExport {
public:
    TextExport(const store::PageList& pages, std::u16string path, std::u16string_view converter);
    // No file is written, or replaced, when no page has text (S_FALSE), for an unknown converter
    // (E_INVALIDARG), or when `progress` returns false (E_ABORT).
    HRESULT write(const std::function<bool(int percent)>& progress = [](int percent) { return true; }) const;

private:
    const std::u16string path, converter;
    store::PageList copies;
    WCHAR rejection = u'~';
};
} // namespace HM
