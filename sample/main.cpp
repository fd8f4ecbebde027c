// A small host program: it shows the library's controls at work on documents of its own, or on the files
// that are named.
#include "desktop/Display.h"
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Modules.h"
#include "platform/core/Registry.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/gdi/Surface.h"
#include "sample/Dialogs.h"
#include "sample/Export.h"
#include "sample/KeptChoices.h"
#include "sample/MainWindow.h"
#include "sample/Options.h"
#include "sample/ReadingLanguages.h"
#include "sample/SampleDocument.h"
#include "sample/Saving.h"
#include "sample/Settings.h"
#include "sample/UnsavedWork.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/store/PictureFile.h"

#include <algorithm>
#include <cstdio>
#include <optional>

#include <malloc.h>

namespace {

int complain(const char* text, const std::string& detail) {
    std::fprintf(stderr, "%s: %s\n", text, detail.c_str());
    return 1;
}

// The controls are created by class, so the library has to be registered, as an installation would do it.
bool registerLibrary() {
    const HMODULE library = LoadLibraryW(u"Lumeric.dll");
    const auto entry = reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"));
    const bool done = entry && SUCCEEDED(entry());
    FreeLibrary(library);
    return done;
}

bool hasThumbnails(IHDocument* document) {
    const auto model = StoreOf(document);
    return std::ranges::all_of(model->data.pages, [&](const store::PageRef& page) {
        return !page->picture || model->hasThumbnail(page);
    });
}

// Who wants to see a scan may have named it there. An earlier picture of the window has the window's size.
bool wouldReplaceScans(const std::u16string& picture) {
    const auto earlier = store::loadPicture(picture);
    const SIZE window = platform::machine().screen;
    return HoldsScans(picture) &&
           !(earlier && earlier->width() == window.cx && earlier->height() == window.cy);
}

int writePicture(MainWindow& window, Session& session, const Options& options) {
    const std::u16string errors = options.files.empty() ? u"" : ErrorsOf(*WorkflowOf(session.document));
    std::fputs(platform::toUtf8(errors).c_str(), stderr);
    const auto treatMessages = [] {
        for (MSG message; PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);)
            DispatchMessageW(&message);
    };
    for (treatMessages(); !hasThumbnails(session.document); treatMessages())
        Sleep(10);
    StoreOf(session.document)->onPixelsWanted = nullptr; // what is painted now waits for them
    RedrawWindow(window, nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    treatMessages();
    GiveUp(nullptr, session.document);
    if (!platform::savePng(*platform::screenPicture(), options.picture))
        return complain("Can't write", options.picture);
    return !errors.empty();
}

// The window has the size in which it was left.
constexpr LPCWSTR widthSetting = u"WindowWidth", heightSetting = u"WindowHeight";

SIZE firstSize() { return {ReadSetting(widthSetting, 1440), ReadSetting(heightSetting, 1000)}; }

int runUntilClosed(MainWindow& window, desktop::Display& display) {
    const auto keepSize = [] {
        const SIZE size = platform::machine().screen;
        WriteSetting(widthSetting, platform::onUsualScreen(size.cx));
        WriteSetting(heightSetting, platform::onUsualScreen(size.cy));
    };
    const auto keepAll = [&] {
        KeepUnsavedWork(window.session);
        keepSize();
        KeepChoices(window.session.application);
        platform::saveRegistry();
        if (GetWindowThreadProcessId(window, nullptr) != GetCurrentThreadId())
            return; // only that one may add pages, and close the controls
        if (window.session.EndScans())
            KeepUnsavedWork(window.session);
        window.DestroyWindow(); // they keep their layout then
        platform::saveRegistry();
    };
    const int result = display.Run(
        window, [&](MSG& message) { return window.PreTranslate(message); }, keepAll);
    keepSize();
    return result;
}

// Again: the texts of the language have come with the window's controls.
void nameFirstDocument(IHDocument& document) {
    document.put_Title(CComBSTR(platform::format(platform::tr(u"Document %d"), {1}).c_str()));
}

// A person's own pages come into an empty document, which is in front then.
void showSamples(Session& session, bool besideOwnDocument) {
    const CComPtr<IHDocument> own = session.document;
    if (besideOwnDocument)
        session.AddDocument(u"");
    OpenSampleDocuments(session);
    if (besideOwnDocument) {
        own->put_Active(VARIANT_TRUE);
        session.Follow(own);
    }
}

int run(const Options& options) {
    std::optional<desktop::Display> display;
    std::u16string damagedSettings;
    if (options.picture.empty()) { // a picture shows the defaults
        damagedSettings = OpenSettings();
        display.emplace(programName, firstSize());
        if (!display->Missing().empty())
            return complain("No display (--picture FILE works without one)", display->Missing());
    } else {
        platform::changeMachine([](platform::Machine& facts) {
            facts.workArea = {0, 0, facts.screen.cx, facts.screen.cy};
        });
    }
    if (!registerLibrary())
        return complain("Can't load", "Lumeric.dll");

    Session session;
    if (options.picture.empty())
        StartInDesktopLanguage(session);
    PutSamplePaperOnScanner(session.application);
    if (display)
        OpenUnsavedWork(session);
    if (options.files.empty())
        showSamples(session, display.has_value());

    MainWindow window(session);
    if (display)
        window.showTitle = [&](const std::u16string& title) { display->SetTitle(title); };
    RECT screen = platform::machine().workArea; // floating windows look for their places beside it
    if (!window.Create(nullptr, screen, programName))
        return complain("Can't create", "the window");
    if (!session.HasPages())
        nameFirstDocument(*session.document.p);
    desktop::FillScreen(window);
    window.ShowWindow(SW_SHOW);
    if (display)
        window.Later([&] {
            if (!damagedSettings.empty())
                Tell(
                    window,
                    platform::format(platform::tr(u"The settings were damaged and have been set aside as %s"),
                                     {damagedSettings.c_str()}),
                    MB_OK | MB_ICONINFORMATION);
            AskAboutUnsavedWork(window, session);
        });
    if (!options.files.empty() && display)
        window.documents.Open(options.files);
    else if (!options.files.empty())
        session.Load(options.files, EXECUTE_AND_WAIT);
    const int result = display ? runUntilClosed(window, *display) : writePicture(window, session, options);
    KeepChoices(session.application);
    const std::u16string unsaved = // the texts of the language end with the controls
        platform::format(platform::tr(u"The settings could not be written. Check that the folder %s is not "
                                      u"write-protected or full."),
                         {SettingsFolder().c_str()});
    window.DestroyWindow();
    if (display && !platform::saveRegistry())
        Tell(nullptr, unsaved);
    return result;
}

} // namespace

int main(int count, char** arguments) {
    // The pictures of pages come and go on many threads. By itself, glibc would raise these limits with their
    // sizes, and keep most of the memory that was freed.
    mallopt(M_MMAP_THRESHOLD, 8 << 20);
    mallopt(M_TRIM_THRESHOLD, 4 << 20);
    const std::optional<Options> options = ParseOptions(count, arguments);
    if (!options || options->help) {
        std::fputs(usage, options ? stdout : stderr);
        return options ? 0 : 2;
    }
    if (!options->languages.empty() && !ChooseReadingLanguages(options->languages))
        return complain("Unknown language", options->languages);
    if (!options->exported.empty())
        return ExportPictures(options->files, options->exported);
    if (!options->picture.empty() && wouldReplaceScans(platform::fromNativePath(options->picture)))
        return complain("Can't write over a scan or document", options->picture);
    return run(*options);
}
