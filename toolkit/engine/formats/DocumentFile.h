// Document files (kwy): compound files with these streams.
//
//   Document|Data           number of pages, active page, styles, zone template, recognition settings
//   Document|Page1|Data     state, note, source, training GUID, times, zones; pages count from 1
//   Document|Page1|Text     a page stream, if the page has text
//   Document|Page1|Image    the picture's compressed pixels, if it has one
//   Document|Pictures       size and format of each picture, so that opening need not wait for them; older
//                           files have none
//   Embedded|<kind>|<name>  an embedded file
//
// While a document is open, its embedded files lie in its working file under the same names, where the kernel
// can read and write them by their paths.
#pragma once

#include "toolkit/engine/LLERecords.h"
#include "toolkit/store/Document.h"
#include "toolkit/support/CompoundFile.h"

namespace engine {

inline constexpr std::u16string_view embeddedStorage = u"Embedded|", trainingStorage = u"Embedded|1|",
                                     workflowStorage = u"Embedded|7|";

// What a document keeps of its kernel settings. A path that begins with '|' lies in the document itself.
struct StoredSettings {
    std::vector<int> languages;
    std::vector<std::u16string> professionalDictionaries;
    std::u16string
        userDictionary; // only an embedded one: a file from outside must not say where words are written
    std::u16string trainingFile;
    WCHAR rejectionCharacter = 0;
    int processingMode = 0;
    std::vector<int> numbers;          // further settings, in the order of StoredSettings.cpp
    std::vector<std::u16string> texts; // the same

    static StoredSettings of(const store::Document& document);
    void applyTo(const store::Document& document) const;
    static void dropEmbedded(const store::Document& document); // when it gives up its working file
};

struct DocumentFile {
    std::shared_ptr<store::Document> document;
    StoredSettings settings;
    toolkit::CompoundWriter embedded;
    // What is damaged in the file. These pages have all that could be read.
    store::PageList damagedPages = {};
    std::vector<std::u16string> damagedFiles = {}; // names of embedded ones
};

// Pictures stay in the file until they are needed, or fetched. `error` as for readDocumentFile (Readers.h);
// GetLastError gives the reason.
std::optional<DocumentFile> loadDocumentFile(const std::u16string& file, LLE_ERROR& error);
// The picture of a page whose own one is damaged, there or where the message says. For the window's thread.
std::shared_ptr<store::Picture> damageNotice(const store::Page& page);
std::shared_ptr<store::Picture> damageNotice(const store::Page& page, const std::u16string& message);
// A copy of all that a file holds of the document, which no later change touches. Nothing when the working
// file is damaged.
std::optional<DocumentFile> snapshotOf(const store::Document& document);

// May run on any thread, like loading. After a failure the former file is whole, the stamp is false, and
// GetLastError gives the reason: ERROR_FILE_INVALID when it isn't the `expected` one. `pageState` is added to
// the state of every page.
platform::FileStamp writeDocumentFile(const DocumentFile& contents, const std::u16string& file,
                                      LONG pageState,
                                      const std::optional<platform::FileStamp>& expected = {});
platform::FileStamp writeDocumentFile(const store::Document& document, const std::u16string& file,
                                      LONG pageState);
// What must stand at that path when the document is saved there; nothing for a file that isn't its own.
std::optional<platform::FileStamp> expectedStamp(const store::Document& document, const std::u16string& file);
// The same for a document from readDocumentFile. Its settings and embedded files, which it doesn't hold, are
// taken over from the file that it came from. Returns the names of those that are damaged and were left out;
// nothing after a failure.
enum class Replaces { OwnFile, Any }; // any: the person was asked
std::optional<std::vector<std::u16string>> rewriteDocumentFile(store::Document& document,
                                                               const std::u16string& file,
                                                               Replaces replaces = Replaces::OwnFile);

} // namespace engine
