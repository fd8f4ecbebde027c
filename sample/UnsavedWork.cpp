#include "sample/UnsavedWork.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "sample/Saving.h"
#include "sample/Settings.h"
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/host/Hosting.h"

#include <algorithm>
#include <filesystem>

#include <unistd.h>

namespace {

namespace fs = std::filesystem;

constexpr char documentExtension[] = ".kwy", nameExtension[] = ".name"; // of the two files of a document

fs::path folder() {
    const std::u16string settings = SettingsFolder();
    return settings.empty() ? fs::path() : fs::path(platform::nativePath(settings)) / "unsaved";
}

std::u16string pathOf(const fs::path& file) { return platform::fromNativePath(file.string()); }

// The document's title and file, that file as the document knew it, and the title without a file. Names can
// hold any other sign.
bool writeNames(const store::Document& document, const fs::path& file) {
    std::string text;
    for (const std::string& part :
         {platform::toUtf8(document.title), platform::toUtf8(document.file),
          std::to_string(document.stamp.exists), std::to_string(document.stamp.size),
          std::to_string(document.stamp.changed), platform::toUtf8(document.hostTitle)})
        text += part + '\0';
    return platform::replaceFile(pathOf(file), std::as_bytes(std::span(text)));
}

void readNames(store::Document& document, const fs::path& file) {
    const auto bytes = platform::readFile(pathOf(file)).value_or(std::vector<std::byte>());
    std::vector<std::string> parts(1);
    for (const std::byte letter : bytes)
        if (letter == std::byte(0))
            parts.emplace_back();
        else
            parts.back() += char(letter);
    parts.resize(6);
    document.title = platform::fromUtf8(parts[0]);
    document.file = platform::fromUtf8(parts[1]);
    document.stamp = {.exists = parts[2] == "1",
                      .size = std::strtoull(parts[3].c_str(), nullptr, 10),
                      .changed = std::strtoll(parts[4].c_str(), nullptr, 10)};
    if (!parts[5].empty())
        document.hostTitle = platform::fromUtf8(parts[5]);
}

// Not by a workflow, whose steps take messages: the display may be gone.
void keep(const store::Document& document, const fs::path& file) {
    if (writeNames(document, fs::path(file).replace_extension(nameExtension)))
        engine::writeDocumentFile(document, pathOf(file), 0);
}

} // namespace

void KeepUnsavedWork(const Session& session) {
    EndTyping();
    const fs::path place = folder();
    std::error_code failure;
    if (place.empty() || (fs::create_directories(place, failure), failure))
        return;
    fs::permissions(place, fs::perms::owner_all,
                    failure); // the person may have kept the document from others
    int number = 0;
    for (const auto& document : session.Documents())
        if (HasUnsavedChanges(document))
            keep(StoreOf(document)->data,
                 place / (std::to_string(getpid()) + " " + std::to_string(++number) + documentExtension));
}

void OpenUnsavedWork(Session& session) {
    std::error_code missing;
    std::vector<std::u16string> files;
    for (const auto& entry : fs::directory_iterator(folder(), missing))
        if (entry.path().extension() == documentExtension)
            files.push_back(pathOf(entry.path()));
    std::ranges::sort(
        files, [](const auto& one, const auto& other) { return platform::collateNumbers(one, other) < 0; });
    const CComPtr<IHDocument> first = session.document;
    for (const std::u16string& file : files) {
        if (session.HasPages())
            session.NewDocument();
        const auto model = StoreOf(session.document);
        if (FAILED(HM::openDocument(*model, file))) // it stays there, and the next one takes this document
            continue;
        const fs::path names = fs::path(platform::nativePath(file)).replace_extension(nameExtension);
        readNames(model->data, names);
        model->data.modified = true;
        fs::remove(platform::nativePath(file), missing);
        fs::remove(names, missing);
    }
    if (!session.HasPages() && session.document != first)
        session.document->Close();
    first->put_Active(VARIANT_TRUE);
    session.Follow(first);
}
