/*
 * Runs saving, opening, closing and text export against a document model. Saving and opening go in
 * stages: the file work in the middle uses a snapshot or a freshly loaded document, and `finish`
 * brings the result into the model as far as it still fits. Text export works from its constructor
 * on with copies of the pages. Closing and opening both write unsaved pages to the working file
 * first, so that a failure there leaves the old contents in place.
 */
#include "toolkit/framework/DocumentFiles.h"

#include "platform/com/Unknown.h"
#include "platform/core/FileParts.h"
#include "toolkit/framework/EventNames.h"
#include "toolkit/framework/ExportFormats.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <algorithm>
#include <utility>

#include <malloc.h>

namespace HM {
namespace {

// E_FAIL stands in when the system names no error, because HRESULT_FROM_WIN32(0) is S_OK and the
// failure would pass for success.
HRESULT lastFailure() {
    const DWORD error = GetLastError();
    return error == ERROR_SUCCESS ? E_FAIL : HRESULT_FROM_WIN32(error);
}

bool hasUnsavedPages(const store::Document& document) { return document.modified && !document.pages.empty(); }

// Nothing to write counts as success. An empty working file name counts as failure, so that
// callers stop before they drop the pages.
HRESULT writeUnsavedPages(store::Document& document) {
    if (!hasUnsavedPages(document))
        return S_OK;
    const std::u16string& file = workingFileOf(document);
    return !file.empty() && engine::writeDocumentFile(document, file, 0) ? S_OK : lastFailure();
}

// After the events of closing, whose handlers still ask for the working file's name.
void forgetFiles(store::Document& document, bool keepWorkingFile) {
    // A save still under way compares this number in `finish` and then leaves the new contents
    // alone.
    ++document.closings;
    engine::StoredSettings::dropEmbedded(document);
    // With the name gone, the deletion below has no file to go by, and the unsaved pages stay on
    // the disk.
    if (keepWorkingFile)
        document.workingFile.clear();
    deleteWorkingFile(document);
    document.file.clear();
    document.stamp = {};
    document.isRedacted = false;
    document.zoneTemplate = {};
    document.styles = store::StyleSheet::standard();
    malloc_trim(0); // thousands of pages have gone, and other programs may need their memory
}

// An empty working file holds none yet.
platform::FileStamp embeddedFilesOf(const store::Document& document) {
    const platform::FileStamp stamp = platform::stampOf(document.workingFile);
    return stamp.size > 0 ? stamp : platform::FileStamp();
}

// Texts and pictures are compared by pointer, so an equal text in a new object counts as a change.
// Of the state just the two marks count: selecting a page during a save doesn't make the document
// modified.
bool hasSameContents(const store::PageRef& page, const store::PageRef& other) {
    constexpr LONG marks = PS_BOOKMARKED | PS_PROOFED; // that a person has set
    return page->id == other->id && page->text == other->text && page->picture == other->picture &&
           page->zones->revision == other->zones->revision && page->note == other->note &&
           (page->state & marks) == (other->state & marks);
}

} // namespace

DocumentSaving::DocumentSaving(DocumentModel& model, std::u16string file,
                               std::optional<platform::FileStamp> expected)
    : path(std::move(file)), expected(expected ? expected : engine::expectedStamp(model.data, path)) {
    // The handlers of BeginSave run first, so that what they change is already in the snapshot.
    // The working file's stamp is read before the snapshot, so that a file embedded between the
    // two shows up later as a change and not as saved.
    const auto kept = model.shared_from_this();
    model.fire(EN_BEGINSAVE);
    closings = model.data.closings;
    embedded = embeddedFilesOf(model.data);
    snapshot = engine::snapshotOf(model.data);
    // E_PENDING is a failure code, so `finish` without a `write` before it leaves the document's
    // names and flags alone.
    result = snapshot ? E_PENDING : lastFailure();
}

void DocumentSaving::write() {
    if (snapshot)
        result = platform::answer([&] {
            stamp = engine::writeDocumentFile(*snapshot, path, PS_SAVED, expected);
            return stamp ? S_OK : lastFailure();
        });
}

HRESULT DocumentSaving::finish(DocumentModel& model) {
    const auto kept = model.shared_from_this();
    if (SUCCEEDED(result) && model.data.closings == closings) {
        store::Document& document = model.data;
        const store::Document& written = *snapshot->document;
        document.file = path;
        document.stamp = stamp;
        document.title = documentTitle(path);
        // The user may have worked on while the file was written. If three pages were written and
        // the note of the second has changed since, the document stays modified, and the loop
        // below marks the first and third as saved.
        document.modified = !std::ranges::equal(document.pages, written.pages, hasSameContents) ||
                            document.styles != written.styles ||
                            document.zoneTemplate != written.zoneTemplate ||
                            embeddedFilesOf(document) != embedded;
        // Looked up again in each round, because handlers of the state events may remove or move
        // pages. A missing page, or one with another id, is passed over.
        for (int index = 0; index < written.count(); ++index)
            if (const store::PageRef page = document.at(index);
                page && hasSameContents(page, written.at(index)))
                model.setState(*page, page->state | PS_SAVED);
        fire(model.root, ESN_ACT_SAVEKWY, EN_SAVEKWY_FILENAME, {{EP_SAVEKWY_FILENAME, path}});
    }
    model.fire(EN_ENDSAVE);
    return result;
}

void DocumentOpening::read() {
    const HRESULT result = platform::answer([&] {
        LLE_ERROR error{};
        loaded = engine::loadDocumentFile(path, error);
        return loaded ? S_OK : error == LLE_ERROR_DAMAGED ? HM_E_DAMAGED : lastFailure();
    });
    if (FAILED(result)) {
        failure = result;
        return;
    }
    // The pictures are kept beside their pages because `finish` hands the pages to the model,
    // where a page may get another picture while these are still being read.
    for (const store::PageRef& page : loaded->document->pages)
        if (page->picture)
            pictures.emplace_back(page, page->picture);
}

HRESULT DocumentOpening::finish(DocumentModel& model) {
    if (!loaded)
        return failure;
    store::Document &source = *loaded->document, &document = model.data;
    // Asked now, as closing resets the modified flag and empties the page list.
    const bool unsaved = hasUnsavedPages(document);
    // What can fail comes before the old document is touched: first the new working file with its
    // embedded files, then the old document's unsaved pages. On failure the new working file is
    // deleted again.
    const bool prepared = !workingFileOf(source).empty() && loaded->embedded.save(source.workingFile);
    if (const HRESULT result = prepared ? writeUnsavedPages(document) : lastFailure(); FAILED(result)) {
        deleteWorkingFile(source);
        return result;
    }

    // Closing doesn't reset the counter, so a new page doesn't get the id of an old one that
    // somebody still holds.
    for (const store::PageRef& page : source.pages)
        page->id = {document.id, ++document.lastPageId};
    // The function given here runs after the closing events and before those of opening.
    // `forgetFiles` has to be its first step, since it would wipe the new names if it came later.
    model.open(path, std::exchange(source.pages, {}), source.active, [&] {
        forgetFiles(document, unsaved);
        document.title = documentTitle(path);
        document.stamp = source.stamp;
        document.workingFile = source.workingFile;
        document.zoneTemplate = source.zoneTemplate;
        document.styles = source.styles;
        loaded->settings.applyTo(document);
    });
    return S_OK;
}

void DocumentOpening::readPictures(const std::function<bool(int percent)>& progress) {
    // Progress is asked before each picture: with three of them it hears 0, 33 and 66. A false
    // leaves the current one unread too.
    for (size_t done = 0; done < pictures.size() && progress(int(100 * done / pictures.size())); ++done)
        pictures[done].second->fetch();
}

void DocumentOpening::finishPictures(DocumentModel& model) {
    const auto kept = model.shared_from_this();
    store::PageList& damaged = loaded->damagedPages;
    // Some damage shows only when a picture is read. The count keeps a page that was listed on
    // loading from being listed twice.
    for (const auto& [page, picture] : std::exchange(pictures, {}))
        if (picture->isDamaged() && !std::ranges::count(damaged, page))
            damaged.push_back(page);
    if (damaged.empty() && loaded->damagedFiles.empty())
        return;
    store::Document& document = model.data;
    // `setPicture` marks the document as modified, but a notice of damage is no work of the user,
    // so the flag is set back afterwards.
    const bool modified = document.modified;
    // By now a page may have been removed, moved to another document or given a sound picture.
    // Such pages are left as they are.
    for (const store::PageRef& page : damaged)
        if (page->document == &document && (!page->picture || page->picture->isDamaged())) {
            model.setPicture(*page, engine::damageNotice(*page));
            model.setState(*page, page->state | PS_IMAGE);
        }
    document.modified = modified;
    document.file.clear();
    document.stamp = {};
}

HRESULT saveDocument(DocumentModel& model, const std::u16string& path) {
    const auto kept = model.shared_from_this();
    DocumentSaving saving(model, path);
    saving.write();
    return saving.finish(model);
}

HRESULT openDocument(DocumentModel& model, const std::u16string& path) {
    DocumentOpening opening(path);
    opening.read();
    const HRESULT result = opening.finish(model);
    if (SUCCEEDED(result)) {
        opening.readPictures([](int percent) { return true; });
        opening.finishPictures(model);
    }
    return result;
}

HRESULT closeDocument(DocumentModel& model) {
    const auto kept = model.shared_from_this();
    const bool unsaved = hasUnsavedPages(model.data);
    if (const HRESULT result = writeUnsavedPages(model.data); FAILED(result))
        return result;
    model.close();
    forgetFiles(model.data, unsaved);
    return S_OK;
}

TextExport::TextExport(const store::PageList& pages, std::u16string path, std::u16string_view converter)
    : path(std::move(path)), converter(converter) {
    // The copies share picture and text with the pages but not their state or notes, so the user
    // can go on working during the export. The rejection character comes from the document of the
    // first page taken.
    for (const store::PageRef& page : pages) {
        if (!page->text || !page->document)
            continue;
        if (copies.empty())
            KernelGetRejectionChar(page->document->settingsId, &rejection);
        copies.push_back(
            std::make_shared<store::Page>(store::Page{.picture = page->picture, .text = page->text}));
    }
}

TextExport::Result TextExport::writeTo(const std::u16string& path,
                                       const std::optional<platform::FileStamp>& expected,
                                       const std::function<bool(int percent)>& progress) const {
    const ExportFormat* const format = findExportFormat(converter);
    if (!format || path.empty())
        return {{}, E_INVALIDARG};
    if (copies.empty())
        return {{}, S_FALSE};
    Result result;
    result.answer = platform::answer([&] {
        platform::FileReplacement file(path, expected);
        if (!file)
            return lastFailure();
        size_t begun = 0;
        // Tells a stop by `progress` from a failed write, since both leave the export incomplete.
        bool goesOn = true;
        const engine::ExportResult written = engine::writeExport(
            copies, format->writer, rejection,
            [&](std::string_view part) { return file.write(std::as_bytes(std::span(part))); },
            [&] { return goesOn = progress(int(100 * begun++ / copies.size())); });
        if (!goesOn)
            return E_ABORT;
        result.missingLetters = written.missingLetters;
        if (written.isComplete)
            result.stamp = file.finish();
        return result.stamp ? S_OK : lastFailure();
    });
    return result;
}

} // namespace HM
