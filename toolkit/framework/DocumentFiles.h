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
// The file has been replaced or changed since.
inline constexpr HRESULT HM_E_CHANGED = HRESULT_FROM_WIN32(ERROR_FILE_INVALID);

class DocumentSaving {
public:
    // Fires BeginSave, then takes a snapshot. The document's own file must still be as the document left it,
    // and any file be the `expected` one.
    DocumentSaving(DocumentModel& model, std::u16string path,
                   std::optional<platform::FileStamp> expected = {});
    void write();
    // After success fires PSChanged for the pages that become saved, and EN_SAVEKWY_FILENAME; EndSave in any
    // case. After a failure the previous file is whole. The document stays modified then, and also when it
    // has changed since the snapshot. One that was closed meanwhile has nothing to do with the file any more.
    HRESULT finish(DocumentModel& model);
    const platform::FileStamp& written() const { return stamp; }

private:
    const std::u16string path;
    std::optional<platform::FileStamp> expected;
    std::optional<engine::DocumentFile> snapshot;
    int closings;                 // of the document, before the snapshot
    platform::FileStamp embedded; // of its working file, likewise
    platform::FileStamp stamp;
    HRESULT result = E_FAIL;
};

class DocumentOpening {
public:
    explicit DocumentOpening(std::u16string path) : path(std::move(path)) {}
    void read(); // all but the pictures
    // After a failure the document is as it was and nothing has been fired. Otherwise closes the document as
    // below and fills it, with the events of opening and a new working file.
    HRESULT finish(DocumentModel& model);

    // While the pages are shown already. `progress` returns false to leave the rest in the file, from where
    // they come when they are needed.
    void readPictures(const std::function<bool(int percent)>& progress);
    // After both. A damaged picture is replaced by one that says so. The document then has no file, so that
    // saving it doesn't replace the damaged one unasked.
    void finishPictures(DocumentModel& model);
    const store::PageList& damagedPages() const { return loaded->damagedPages; }
    const std::vector<std::u16string>& damagedFiles() const { return loaded->damagedFiles; }

private:
    const std::u16string path;
    std::optional<engine::DocumentFile> loaded;
    std::vector<std::pair<store::PageRef, std::shared_ptr<store::Picture>>> pictures;
    HRESULT failure = HM_E_DAMAGED;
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
    HRESULT write(const std::function<bool(int percent)>& progress = [](int percent) { return true; }) const {
        return writeTo(path, {}, progress).answer;
    }
    // HM_E_CHANGED when another file than the `expected` one stands there.
    struct Result {
        platform::FileStamp stamp;
        HRESULT answer = E_FAIL;
        int missingLetters = 0; // that the format lacks, so that "?" stands there
    };
    Result writeTo(const std::u16string& file, const std::optional<platform::FileStamp>& expected,
                   const std::function<bool(int percent)>& progress) const;

private:
    const std::u16string path, converter;
    store::PageList copies;
    WCHAR rejection = u'~';
};
} // namespace HM
