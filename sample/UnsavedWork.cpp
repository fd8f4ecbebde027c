#include "sample/UnsavedWork.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/core/Unicode.h"
#include "sample/Dialogs.h"
#include "sample/DocumentEvents.h"
#include "sample/Saving.h"
#include "sample/Settings.h"
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/learn/TrainingSet.h"

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <map>
#include <set>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

using platform::tr;

namespace {

namespace fs = std::filesystem;

// A document with its names, and a mark while a program has it open. Of one that couldn't be kept there is
// only an empty file with its title, for which a full disk still has room.
constexpr char documentExtension[] = ".kwy", nameExtension[] = ".name", markExtension[] = ".open",
               lostExtension[] = ".lost";

fs::path folder() {
    const std::u16string settings = SettingsFolder();
    return settings.empty() ? fs::path() : fs::path(platform::nativePath(settings)) / "unsaved";
}

std::vector<fs::path> filesWith(std::string_view extension) {
    std::error_code missing;
    std::vector<fs::path> files;
    for (const auto& entry : fs::directory_iterator(folder(), missing))
        if (entry.path().extension() == extension)
            files.push_back(entry.path());
    return files;
}

std::u16string pathOf(const fs::path& file) { return platform::fromNativePath(file.string()); }

// ---- a document's names ----

struct Names : store::DocumentName {
    std::u16string withoutFile;
};

// With a null after each, since names can hold any other sign.
bool writeNames(const store::Document& document, const fs::path& file) {
    std::string text;
    for (const std::string& part :
         {platform::toUtf8(document.title), platform::toUtf8(document.file),
          std::to_string(document.stamp.exists), std::to_string(document.stamp.size),
          std::to_string(document.stamp.changed), platform::toUtf8(document.hostTitle)})
        text += part + '\0';
    return platform::replaceFile(pathOf(file), std::as_bytes(std::span(text)));
}

Names readNames(const fs::path& file) {
    std::vector<std::string> parts(1);
    for (const std::byte letter : platform::readFile(pathOf(file)).value_or(std::vector<std::byte>()))
        if (letter == std::byte(0))
            parts.emplace_back();
        else
            parts.back() += char(letter);
    parts.resize(6);
    return {{.title = platform::fromUtf8(parts[0].empty() ? file.stem().string() : parts[0]),
             .file = platform::fromUtf8(parts[1]),
             .stamp = {.exists = parts[2] == "1",
                       .size = std::strtoull(parts[3].c_str(), nullptr, 10),
                       .changed = std::strtoll(parts[4].c_str(), nullptr, 10)}},
            platform::fromUtf8(parts[5])};
}

// ---- work that comes back ----

class Returned {
public:
    explicit Returned(const fs::path& file)
        : file(file), wasOpen(platform::stampOf(pathOf(with(markExtension)))),
          mark(open(with(markExtension).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {}
    ~Returned() {
        if (mark >= 0)
            close(mark);
    }
    Returned(const Returned&) = delete;
    Returned& operator=(const Returned&) = delete;

    fs::path with(const char* extension) const { return fs::path(file).replace_extension(extension); }
    // Whoever has it open holds a lock on its mark, which ends with the program. Some network drives give no
    // locks.
    bool take() const { return flock(mark, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK; }
    void putBack() const { remove({markExtension}); }
    void drop() const { remove({documentExtension, nameExtension, markExtension}); }

    const fs::path file;
    const bool wasOpen; // when a program ended without notice, once it is taken

private:
    void remove(std::initializer_list<const char*> extensions) const {
        std::error_code missing;
        for (const char* extension : extensions)
            fs::remove(with(extension), missing);
    }

    const int mark;
};

std::map<LONG, std::unique_ptr<Returned>> returned; // by the document's id
std::vector<std::unique_ptr<Returned>> doubtful;    // until the person has decided

// It stays on the disk when it can't be opened.
bool reopen(Session& session, std::unique_ptr<Returned> work) {
    if (session.HasPages() || session.IsRunning())
        session.NewDocument();
    HM::DocumentModel& model = *StoreOf(session.document);
    if (FAILED(HM::openDocument(model, pathOf(work->file))))
        return false;
    const Names names = readNames(work->with(nameExtension));
    static_cast<store::DocumentName&>(model.data) = names;
    if (!names.withoutFile.empty())
        model.data.hostTitle = names.withoutFile;
    model.data.modified = true;
    if (model.onRenamed)
        model.onRenamed();
    Listen(model, "UnsavedWork", HM::ESN_ACT_SAVEKWY, HM::EN_SAVEKWY_FILENAME,
           [&document = model.data] { ForgetUnsavedWork(document); });
    returned[model.data.id] = std::move(work);
    return true;
}

// ---- keeping ----

// What has come back stays where it was. No other program has used a new name. A document has it for good:
// when the desktop ends, both a signal and the missing display may have it kept, in two threads.
fs::path fileFor(const store::Document& document) {
    if (const auto work = returned.find(document.id); work != returned.end())
        return work->second->file;
    static const std::string program = std::to_string(std::time(nullptr)) + ' ' + std::to_string(getpid());
    return folder() / (program + ' ' + std::to_string(document.id) + documentExtension);
}

// Not by a workflow, whose steps take messages: the display may be gone.
bool keep(const store::Document& document) {
    const fs::path file = fileFor(document);
    const bool isKept = bool(engine::writeDocumentFile(document, pathOf(file), 0));
    if (isKept)
        writeNames(document, fs::path(file).replace_extension(nameExtension));
    else
        std::ofstream(folder() / (platform::toUtf8(HM::fileNameFor(document.title)) + lostExtension));
    return isKept;
}

// In the document that is open in the editor, since there is nobody to ask for a file.
void embedUnsavedTraining(store::Document& document) {
    learn::TrainingSet training = learn::currentSet();
    if (!training.isModified() || training.shapes().empty() || document.isRedacted)
        return;
    const std::u16string name =
        training.name.starts_with(HM::embeddedPath(document, HM::EMBEDDED_TRAINING, {}))
            ? training.name
            : HM::embeddedPath(document, HM::EMBEDDED_TRAINING, u"Training");
    if (!training.save(name))
        return;
    KernelSetTrainingFile(document.settingsId, name.c_str());
    document.modified = true;
}

// ---- asking ----

void tellOfLosses(HWND owner) {
    std::u16string titles;
    for (const fs::path& file : filesWith(lostExtension)) {
        titles += u"\n" + pathOf(file.stem());
        std::error_code missing;
        fs::remove(file, missing);
    }
    if (!titles.empty())
        Tell(owner,
             platform::format(
                 tr(u"Not all unsaved work could be kept when the session ended. Check that the folder "
                    u"%s is not write-protected or full. These documents are missing, or lack their "
                    u"latest changes:"),
                 {SettingsFolder().c_str()}) +
                 titles);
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
    embedUnsavedTraining(StoreOf(session.document)->data);
    bool areKept = true;
    std::set<fs::path> files;
    for (const auto& document : session.Documents())
        if (HasUnsavedChanges(document)) {
            const store::Document& data = StoreOf(document)->data;
            areKept &= keep(data);
            files.insert(fileFor(data));
        }
    // The pages of all others were deleted, or are in documents that are kept here or saved.
    for (const auto& [id, work] : returned)
        if (areKept && !files.contains(work->file))
            work->drop();
        else
            work->putBack();
}

void ForgetUnsavedWork(const store::Document& document) {
    if (const auto work = returned.find(document.id); work != returned.end()) {
        work->second->drop();
        returned.erase(work);
    }
}

void OpenUnsavedWork(Session& session) {
    std::vector<fs::path> files = filesWith(documentExtension);
    std::ranges::sort(files, [](const auto& one, const auto& other) {
        return platform::collateNumbers(pathOf(one), pathOf(other)) < 0;
    });
    const CComPtr<IHDocument> first = session.document;
    for (const fs::path& file : files) {
        auto work = std::make_unique<Returned>(file);
        if (!work->take())
            continue;
        if (work->wasOpen)
            doubtful.push_back(std::move(work));
        else
            reopen(session, std::move(work)); // after a failure the next one takes this document
    }
    if (!session.HasPages() && session.document != first)
        session.document->Close();
    first->put_Active(VARIANT_TRUE);
    session.Follow(first);
}

void AskAboutUnsavedWork(HWND owner, Session& session) {
    tellOfLosses(owner);
    for (auto& work : std::exchange(doubtful, {})) {
        const std::u16string title = readNames(work->with(nameExtension)).title;
        const auto tell = [&](const WCHAR* text, UINT style) {
            return Tell(owner, platform::format(text, {title.c_str()}), style);
        };
        if (tell(tr(u"The program ended unexpectedly while \"%s\" was open with unsaved changes. Do you want "
                    u"to open it again?"),
                 MB_YESNO | MB_ICONQUESTION) == IDYES) {
            if (!reopen(session, std::move(work)))
                Tell(owner, tr(u"The document cannot be opened."));
        } else if (tell(
                       tr(u"Do you want to delete the unsaved changes to \"%s\"? Otherwise you will be asked "
                          u"again at the next start."),
                       MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) == IDYES) {
            work->drop();
        }
    }
}
