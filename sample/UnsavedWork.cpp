#include "sample/UnsavedWork.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "sample/Saving.h"
#include "sample/Settings.h"
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/EventNames.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/learn/TrainingSet.h"

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <map>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;

constexpr char documentExtension[] = ".kwy", nameExtension[] = ".name"; // of the two files of a document

fs::path namesOf(const fs::path& file) { return fs::path(file).replace_extension(nameExtension); }

// The files from which a document was opened, locked so that no other program opens them, too.
class Source {
public:
    explicit Source(fs::path given) : file(std::move(given)), lock(open(file.c_str(), O_RDWR | O_CLOEXEC)) {}
    ~Source() {
        if (lock >= 0)
            close(lock);
    }
    Source(const Source&) = delete;
    Source& operator=(const Source&) = delete;

    // Some network drives give no locks.
    bool take() const { return flock(lock, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK; }
    void remove() const {
        std::error_code missing;
        fs::remove(file, missing);
        fs::remove(namesOf(file), missing);
    }

private:
    const fs::path file;
    const int lock;
};

std::map<LONG, std::unique_ptr<Source>> sources; // by the document's id

class SaveListener : public platform::Object<HM::_IEventHandler> {
public:
    explicit SaveListener(const store::Document& document) : document(document) {}

    HRESULT GetEntryCount(LONG* count) override { return *count = 1, S_OK; }
    HRESULT GetEntry(LONG index, const char** source, const char** event, const void** row) override {
        *source = HM::ESN_ACT_SAVEKWY;
        *event = HM::EN_SAVEKWY_FILENAME;
        *row = nullptr;
        return S_OK;
    }
    HRESULT Invoke(HM::IP<HM::_IEvent> event, const char* text, const void* row) override {
        return ForgetUnsavedWork(document), S_OK;
    }

private:
    const store::Document& document; // whose root has this handler
};

void listenToSaving(const HM::DocumentModel& model) {
    HM::IP<HM::IEventManager> events;
    model.root->GetEventManager(events.Reset());
    events.query();
    const CComPtr<HM::_IEventHandler> listener = new SaveListener(model.data);
    events->RegisterEventHandler(HM::IP<HM::_IEventHandler>(listener.p), "UnsavedWork");
}

fs::path folder() {
    const std::u16string settings = SettingsFolder();
    return settings.empty() ? fs::path() : fs::path(platform::nativePath(settings)) / "unsaved";
}

// No other program has used this name. A document has it for good: when the desktop ends, both a signal and
// the missing display may have it kept, in two threads.
fs::path fileFor(const store::Document& document) {
    static const std::string program = std::to_string(std::time(nullptr)) + ' ' + std::to_string(getpid());
    return folder() / (program + ' ' + std::to_string(document.id) + documentExtension);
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
bool keep(const store::Document& document, const fs::path& file) {
    return writeNames(document, namesOf(file)) && engine::writeDocumentFile(document, pathOf(file), 0);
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
    for (const auto& document : session.Documents())
        if (const auto model = StoreOf(document);
            HasUnsavedChanges(document) && keep(model->data, fileFor(model->data)))
            ForgetUnsavedWork(model->data);
}

void ForgetUnsavedWork(const store::Document& document) {
    if (const auto source = sources.find(document.id); source != sources.end())
        source->second->remove();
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
        auto source = std::make_unique<Source>(platform::nativePath(file));
        if (!source->take())
            continue;
        if (session.HasPages())
            session.NewDocument();
        const auto model = StoreOf(session.document);
        if (FAILED(HM::openDocument(*model, file))) // it stays there, and the next one takes this document
            continue;
        readNames(model->data, namesOf(platform::nativePath(file)));
        model->data.modified = true;
        sources[model->data.id] = std::move(source);
        listenToSaving(*model);
    }
    if (!session.HasPages() && session.document != first)
        session.document->Close();
    first->put_Active(VARIANT_TRUE);
    session.Follow(first);
}
