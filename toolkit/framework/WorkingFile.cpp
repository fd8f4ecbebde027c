/*
 * Gives a document its temporary compound file and keeps embedded files in it as named streams.
 * The file's path is made on first demand and kept in the document; an empty path means that there
 * is none. Writing and listing build the same prefix from the kind, so both must go through
 * storageOf.
 */
#include "toolkit/framework/WorkingFile.h"

#include "platform/core/Files.h"
#include "toolkit/engine/formats/DocumentFile.h"

#include <utility>

namespace HM {
namespace {

// The closing bar keeps kinds apart: without it, the prefix of kind 1 would also match the names
// of kind 12.
std::u16string storageOf(LONG kind) {
    return std::u16string(engine::embeddedStorage) + platform::format(u"%d|", {kind});
}

} // namespace

std::u16string createWorkingFile() {
    WCHAR folder[MAX_PATH], file[MAX_PATH];
    // A result of MAX_PATH or more is the length needed, with no usable folder in the buffer. The
    // 0 lets GetTempFileNameW choose a unique name and create the file at once.
    const bool created =
        GetTempPathW(MAX_PATH, folder) < MAX_PATH && GetTempFileNameW(folder, u"kwy", 0, file);
    return created ? file : u"";
}

const std::u16string& workingFileOf(store::Document& document) {
    if (document.workingFile.empty())
        document.workingFile = createWorkingFile();
    return document.workingFile;
}

void deleteWorkingFile(store::Document& document) {
    // Forgetting the path lets a later workingFileOf create a new file.
    if (!document.workingFile.empty())
        DeleteFileW(std::exchange(document.workingFile, {}).c_str());
}

std::u16string embeddedPath(store::Document& document, LONG kind, const std::u16string& name) {
    return workingFileOf(document) + toolkit::streamSeparator + storageOf(kind) + name;
}

std::vector<std::u16string> embeddedNames(const store::Document& document, LONG kind) {
    const std::u16string storage = storageOf(kind);
    auto names = toolkit::CompoundReader(document.workingFile).names(storage);
    for (std::u16string& name : names)
        name.erase(0, storage.size());
    return names;
}

HRESULT embedFile(store::Document& document, LONG kind, const std::u16string& file,
                  const std::u16string& name) {
    if (name.empty())
        return E_INVALIDARG;
    if (kind == EMBEDDED_TRAINING && document.isRedacted) // it may show letters of what was redacted
        return E_ACCESSDENIED;
    // Read before the working file is asked for, so an unreadable source does not cause one to be
    // created.
    const auto contents = toolkit::readStream(file);
    if (!contents)
        return HRESULT_FROM_WIN32(ERROR_FILE_NOT_FOUND);
    if (workingFileOf(document).empty() ||
        !toolkit::writeStream(embeddedPath(document, kind, name), *contents))
        return HRESULT_FROM_WIN32(ERROR_WRITE_FAULT);
    document.modified = true;
    return S_OK;
}

} // namespace HM
