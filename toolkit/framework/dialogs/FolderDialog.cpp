/*
 * Browses the file system in a modal dialog and returns the path of one folder. enter() reads a
 * directory and fills both lists, and command() either enters a subfolder on a double click or
 * only writes its path into the edit field on a single one. accept() checks what the field says,
 * so a typed path and a clicked one end in the same way. Row numbers of the folder list are
 * indexes into `folders`, so the two must change together.
 */
#include "platform/core/Files.h"
#include "platform/core/Translation.h"
#include "platform/core/Unicode.h"
#include "platform/dialogs/FilePatterns.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Static.h"
#include "toolkit/framework/dialogs/Chooser.h"
#include "toolkit/framework/dialogs/Choosers.h"

#include <algorithm>
#include <filesystem>

using platform::tr;

namespace HM {
namespace {

namespace fs = std::filesystem;

enum : int { PathEdit = 100, FolderList, FileList };

// Without the separator that ".." leaves at the end.
fs::path tidied(const fs::path& folder) {
    // "/a/b/.." becomes "/a/", whose file name is empty, and the parent path of that is "/a". For
    // the root the parent path is the root again.
    const fs::path normal = folder.lexically_normal();
    return normal.has_filename() ? normal : normal.parent_path();
}

class FolderDialog : public Chooser<IFolderDlg> {
public:
    HRESULT SetFilters(BSTR filters) override {
        // A null or blank text leaves no patterns, and then every file that isn't hidden by its
        // name is listed.
        patterns = split(filters);
        return S_OK;
    }

private:
    Description describe() const override {
        constexpr DWORD list = WS_BORDER | WS_VSCROLL;
        return {tr(u"Browse for Folder"),
                280,
                180,
                {{IDC_STATIC, WC_STATICW, tr(u"&Folder:"), 0, 7, 9, 40, 8},
                 {PathEdit, WC_EDITW, u"", ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP, 49, 7, 224, 12},
                 {IDC_STATIC, WC_STATICW, tr(u"F&olders in it:"), 0, 7, 26, 130, 8},
                 {FolderList, WC_LISTBOXW, u"", list | LBS_NOTIFY | WS_TABSTOP, 7, 37, 130, 115},
                 {IDC_STATIC, WC_STATICW,
                  patterns.empty() ? tr(u"Files in it:") : tr(u"Files that are wanted:"), 0, 143, 26, 130, 8},
                 {FileList, WC_LISTBOXW, u"", list, 143, 37, 130, 115},
                 {IDOK, WC_BUTTONW, tr(u"OK"), BS_DEFPUSHBUTTON | WS_TABSTOP, 169, 159, 50, 14},
                 {IDCANCEL, WC_BUTTONW, tr(u"Cancel"), WS_TABSTOP, 223, 159, 50, 14}}};
    }

    HWND begin() override {
        std::error_code ignored;
        // `latest` is empty before the first choice and may have been deleted since; neither is a
        // directory, so the process's current folder is used. The error code keeps these tests
        // from throwing.
        enter(fs::is_directory(latest, ignored) ? latest : fs::current_path(ignored));
        return item(PathEdit);
    }

    void enter(const fs::path& folder) {
        current = tidied(folder);
        folders.clear();
        std::vector<std::u16string> files;
        std::error_code failure, ignored;
        // A folder that can't be read gives empty lists instead of an exception. An error halfway
        // ends the loop and keeps the entries found so far.
        for (fs::directory_iterator entry(current, failure), end; !failure && entry != end;
             entry.increment(failure)) {
            const std::u16string name = platform::fromNativePath(entry->path().filename().string());
            // Names that begin with a dot are left out, folders as well as files.
            if (name.starts_with(u'.'))
                continue;
            // Patterns apply to files alone; folders must stay visible or the user couldn't walk
            // through them.
            if (entry->is_directory(ignored))
                folders.push_back(name);
            else if (patterns.empty() || std::ranges::any_of(patterns, [&](const auto& pattern) {
                         return platform::matches(name, pattern);
                     }))
                files.push_back(name);
        }
        for (auto* names : {&folders, &files})
            std::ranges::sort(*names, [](const auto& one, const auto& other) {
                return platform::collateNumbers(one, other) < 0;
            });
        // Inserted after sorting so that it stays the first row. The root has no relative part and
        // gets no "..", while "/home" has "home" and gets one.
        if (current.has_relative_path())
            folders.insert(folders.begin(), u"..");
        fillList(FolderList, folders);
        fillList(FileList, files);
        showPath(current);
    }

    void showPath(const fs::path& path) {
        // The path may end in ".." when that row is selected: in "/home/docs" the field then shows
        // "/home".
        setText(PathEdit, platform::fromNativePath(tidied(path).string()));
    }

    void command(int id, UINT code) override {
        if (const int row = selectedRow(FolderList); id == FolderList && row >= 0) {
            // A single click leaves `current` and the lists alone, so the row stays selected and
            // OK takes the path now in the field. A double click makes the subfolder the current
            // one and reads it.
            const fs::path inner = current / platform::nativePath(folders[size_t(row)]);
            if (code == LBN_DBLCLK)
                enter(inner);
            else if (code == LBN_SELCHANGE)
                showPath(inner);
        } else if (id == IDOK) {
            accept();
        } else if (id == IDCANCEL) {
            end(IDCANCEL);
        }
    }

    void accept() {
        // A relative entry counts from the folder on display and an absolute one replaces it: in
        // "/home", "docs" gives "/home/docs" and "/tmp" gives "/tmp".
        const fs::path typed = (current / platform::nativePath(textOf(PathEdit))).lexically_normal();
        if (std::error_code ignored; !fs::is_directory(typed, ignored))
            return complain(PathEdit, tr(u"There is no such folder."));
        // Set on OK alone, so a cancelled dialog doesn't move the place where the next one begins.
        latest = typed;
        result = platform::fromNativePath(typed.string());
        end(IDOK);
    }

    static inline fs::path latest; // was chosen, and is where the next dialog begins
    std::vector<std::u16string> patterns, folders;
    fs::path current;
};

} // namespace

CComPtr<IUnknown> makeFolderDialog() { return (new FolderDialog)->identity(); }

} // namespace HM
