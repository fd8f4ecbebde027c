/*
 * Turns shell-style requests into child processes and answers questions about files by name or
 * content. ShellExecuteW fills a request for ShellExecuteExW, which passes it to whichever
 * launcher is set, or else to a built-in one that spawns the program itself or gives the file or
 * address to xdg-open. The launcher pointer is the one piece of state that can be replaced, and it
 * is atomic so that it can change while other threads launch. What comes back as a process handle
 * is an event, which a background thread sets once the child has ended.
 */
#include "platform/dialogs/Shell.h"

#include "platform/com/Texts.h"
#include "platform/core/Files.h"
#include "platform/core/Handle.h"
#include "platform/core/Text.h"
#include "platform/core/Thread.h"
#include "platform/dialogs/FileIcon.h"

#include <atomic>
#include <filesystem>
#include <thread>
#include <vector>

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace platform {
namespace {

// "mailto:…", "https://…": a scheme of at least two letters.
bool isAddress(std::u16string_view text) {
    const size_t colon = text.find(u':');
    // A colon at index 1 is a drive letter, so "C:\notes.txt" is a path while "mailto:x", with its
    // colon at 6, goes on to the next test. Empty text has no colon and returns before text[0] is
    // read.
    if (colon == text.npos || colon < 2 || lower(text[0]) < u'a' || lower(text[0]) > u'z')
        return false;
    return text.substr(0, colon).find_first_not_of(
               u"abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789+.-") == text.npos;
}

// Blanks part arguments, except between quotation marks.
std::vector<std::string> splitArguments(std::u16string_view text) {
    std::vector<std::string> result;
    std::u16string current;
    bool quoted = false;
    // Tells an empty argument from no argument: a "" "b c" gives three entries, the second one
    // empty, while a run of blanks adds none. A quotation mark left open takes the rest of the
    // text into one argument.
    bool begun = false;
    for (const char16_t unit : text) {
        if (unit == u'"') {
            quoted = !quoted;
            begun = true;
        } else if (unit == u' ' && !quoted) {
            if (begun)
                result.push_back(toUtf8(current));
            current.clear();
            begun = false;
        } else {
            current += unit;
            begun = true;
        }
    }
    if (begun)
        result.push_back(toUtf8(current));
    return result;
}

class Desktop : public Launcher {
public:
    bool launch(const Launch& launch, HANDLE& process) override {
        if (!launch.verb.empty() && !sameText(launch.verb, u"open"))
            return false; // what it does with a document is the desktop's choice
        std::vector<std::string> command;
        if (isAddress(launch.file)) {
            command = {"xdg-open", toUtf8(launch.file)};
        } else {
            std::error_code failure;
            const std::string wanted =
                nativePath(joinPath(isAbsolutePath(launch.file) ? u"" : launch.folder, launch.file));
            // Resolves links, so that the kind is judged by the target, and fails for a file that
            // does not exist. The overload with an error code reports this without throwing.
            const std::string file = std::filesystem::canonical(wanted, failure).string();
            if (failure) {
                SetLastError(ERROR_FILE_NOT_FOUND);
                return false;
            }
            if (fileKind(fromNativePath(file)) == FileKind::Program) {
                command = splitArguments(launch.arguments);
                // By convention a program finds its own path as argument 0, ahead of those from
                // the request.
                command.insert(command.begin(), file);
            } else {
                // A document goes alone; the request's arguments are used for programs only.
                command = {"xdg-open", file};
            }
        }
        return start(command, nativePath(launch.folder), process);
    }

private:
    static bool start(std::vector<std::string>& command, const std::string& folder, HANDLE& process) {
        // These pointers lead into the strings of `command`, which must stay unchanged until the
        // spawn call has returned. The list ends with a null pointer, as argv requires.
        std::vector<char*> arguments;
        for (std::string& argument : command)
            arguments.push_back(argument.data());
        arguments.push_back(nullptr);
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        if (!folder.empty())
            posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());
        pid_t child = 0;
        // The search along PATH serves "xdg-open"; a program arrives here as an absolute path and
        // is taken as it is. The error comes as the return value, not in errno.
        const int failure = posix_spawnp(&child, arguments[0], &actions, nullptr, arguments.data(), environ);
        posix_spawn_file_actions_destroy(&actions);
        if (failure != 0) {
            SetLastError(ERROR_FILE_NOT_FOUND);
            return false;
        }
        // Manual reset: once set it stays set, so a wait that begins after the child has ended
        // still returns at once.
        const HANDLE ended = CreateEventW(nullptr, TRUE, FALSE, nullptr);
        process = ended;
        // Somebody has to collect the child or it would remain as a zombie. The thread is detached
        // so that launching does not block, and a wait interrupted by a signal is repeated. The
        // exit status is dropped.
        std::thread([child, ended] {
            while (waitpid(child, nullptr, 0) < 0 && errno == EINTR) {
            }
            SetEvent(ended); // closed by now, if nobody waits
        }).detach();
        return true;
    }
};

std::atomic<Launcher*> chosenLauncher = nullptr;

} // namespace

// Swaps in one atomic step and deletes neither launcher: the caller keeps ownership and must keep
// the new one alive while launches may use it.
Launcher* setLauncher(Launcher* launcher) { return chosenLauncher.exchange(launcher); }

static bool launch(const Launch& launch, HANDLE& process) {
    static Desktop desktop;
    // Read once, so that the test and the call use the same launcher even if another thread
    // replaces it in between.
    Launcher* const chosen = chosenLauncher.load();
    return (chosen ? *chosen : desktop).launch(launch, process);
}

static std::u16string textOf(LPCWSTR text) { return text ? text : u""; }

} // namespace platform

using namespace platform;

BOOL ShellExecuteExW(SHELLEXECUTEINFOW* request) {
    // Only the file is required; the other strings may be null and count as empty. A request
    // refused here keeps its hInstApp and hProcess untouched.
    if (!request || !request->lpFile || !*request->lpFile) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return FALSE;
    }
    HANDLE process = nullptr;
    const bool done = launch({textOf(request->lpVerb), request->lpFile, textOf(request->lpParameters),
                              textOf(request->lpDirectory), request->hwnd, request->nShow},
                             process);
    request->hInstApp = handleFrom<HINSTANCE>(done ? 33 : 2); // above 32 is success
    request->hProcess = nullptr;
    // With the flag the handle passes to the caller, who has to close it. It can be null after a
    // success too, if the launcher had nothing to wait for.
    if (request->fMask & SEE_MASK_NOCLOSEPROCESS)
        request->hProcess = process;
    else if (process)
        CloseHandle(process);
    return done;
}

HINSTANCE ShellExecuteW(HWND owner, LPCWSTR verb, LPCWSTR file, LPCWSTR arguments, LPCWSTR folder, int show) {
    // The mask stays 0, so ShellExecuteExW closes the process handle itself and none is left over
    // here.
    SHELLEXECUTEINFOW request{};
    request.cbSize = sizeof request;
    request.hwnd = owner;
    request.lpVerb = verb;
    request.lpFile = file;
    request.lpParameters = arguments;
    request.lpDirectory = folder;
    request.nShow = show;
    // The 2 is spelled out because a request without a file is refused before hInstApp is filled
    // in.
    return ShellExecuteExW(&request) ? request.hInstApp : handleFrom<HINSTANCE>(2);
}

DWORD_PTR SHGetFileInfoW(LPCWSTR path, DWORD attributes, SHFILEINFOW* info, UINT size, UINT flags) {
    if (!path || !info || size < sizeof(SHFILEINFOW))
        return 0;
    *info = {};
    // With this flag the disk is not asked: attributes come from the caller and the kind from the
    // name, so the path need not exist.
    const bool byName = flags & SHGFI_USEFILEATTRIBUTES;
    info->dwAttributes = byName ? attributes : GetFileAttributesW(path);
    if (info->dwAttributes == INVALID_FILE_ATTRIBUTES)
        return 0;
    const FileKind kind = !byName                                 ? fileKind(path)
                          : attributes & FILE_ATTRIBUTE_DIRECTORY ? FileKind::Folder
                                                                  : fileKindByName(path);
    if (flags & SHGFI_ICON)
        info->hIcon = fileIcon(kind);
    if (flags & SHGFI_DISPLAYNAME)
        lstrcpynW(info->szDisplayName, fileName(path).c_str(), int(std::size(info->szDisplayName)));
    if (flags & SHGFI_TYPENAME)
        lstrcpynW(info->szTypeName, fileTypeName(kind), int(std::size(info->szTypeName)));
    return 1;
}

HRESULT TranslateURLW(LPCWSTR url, DWORD flags, LPWSTR* result) {
    if (!url || !result)
        return E_INVALIDARG;
    *result = nullptr;
    if (!*url || isAddress(url))
        return S_FALSE;
    // What the start of a host's name says about its protocol.
    constexpr const char16_t* guesses[][2] = {
        {u"www.", u"http://"}, {u"ftp.", u"ftp://"}, {u"gopher.", u"gopher://"}};
    const char16_t* protocol = flags & TRANSLATEURL_FL_USE_DEFAULT_PROTOCOL ? u"http://" : nullptr;
    if (flags & TRANSLATEURL_FL_GUESS_PROTOCOL)
        for (const auto& [start, guess] : guesses)
            if (_wcsnicmp(url, start, std::u16string_view(start).size()) == 0)
                protocol = guess;
    if (!protocol)
        return S_FALSE;
    *result = platform::taskText(std::u16string(protocol) + url);
    return *result ? S_OK : E_OUTOFMEMORY;
}

BOOL GetBinaryTypeW(LPCWSTR path, DWORD* type) {
    std::error_code failure;
    // Follows links as the built-in launcher does, so both reach the same verdict on what is a
    // program.
    const std::string file = std::filesystem::canonical(platform::nativePath(path), failure).string();
    *type = 0;
    return !failure && platform::fileKind(platform::fromNativePath(file)) == platform::FileKind::Program;
}
