// Open and save: the folder as a list with name, size and time, a field for the name, and what the caller
// gets back.
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/core/Unicode.h"
#include "platform/dialogs/DialogState.h"
#include "platform/dialogs/FileIcon.h"
#include "platform/dialogs/FilePatterns.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/dialogs/SharedDialog.h"
#include "platform/gdi/ImageList.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/Static.h"

#include <algorithm>
#include <filesystem>
#include <mutex>

namespace platform {
namespace {

namespace fs = std::filesystem;

// The ids that programs expect in this dialog.
enum : int {
    parentButton = 1024,
    readOnlyBox = 1040,
    typeLabel = 1089,
    nameLabel = 1090,
    folderLabel = 1091,
    fileList = 1121,
    typeCombo = 1136,
    folderCombo = 1137,
    nameField = 1152,
};

// One choice in the type box: the text shown and the patterns it stands for, as "*.txt" and
// "*.md".
struct Filter {
    std::u16string text;
    std::vector<std::u16string> patterns;
};

// Empty parts are dropped: "a;;b" gives "a" and "b", and an empty text gives nothing.
std::vector<std::u16string> split(std::u16string_view text, char16_t separator) {
    std::vector<std::u16string> parts;
    for (size_t end = 0; end != text.npos; text.remove_prefix(end == text.npos ? 0 : end + 1)) {
        end = text.find(separator);
        if (end != 0 && !text.empty())
            parts.emplace_back(text.substr(0, end));
    }
    return parts;
}

// The caller's list holds pairs of null-terminated strings, a text and its patterns, and ends with
// an empty string. "Texts\0*.txt;*.md\0\0" gives one filter with two patterns; a null pointer
// gives none. Each text must be followed by its pattern string, since the reading steps over both.
std::vector<Filter> readFilters(LPCWSTR text) {
    std::vector<Filter> filters;
    while (text && *text) {
        Filter filter;
        filter.text = text;
        text += filter.text.size() + 1;
        filter.patterns = split(text, u';');
        text += std::u16string_view(text).size() + 1;
        filters.push_back(std::move(filter));
    }
    return filters;
}

// A row of the list, with its columns already as text. The size stays empty for folders.
struct Entry {
    std::u16string name;
    FileKind kind = FileKind::Sheet;
    std::u16string size;
    std::u16string time;
};

// In local time, such as "2024-03-14 09:05"; empty when the time can't be converted.
std::u16string describeTime(const FILETIME& time) {
    FILETIME local;
    SYSTEMTIME parts;
    if (!FileTimeToLocalFileTime(&time, &local) || !FileTimeToSystemTime(&local, &parts))
        return {};
    return format(u"%04d-%02d-%02d %02d:%02d",
                  {parts.wYear, parts.wMonth, parts.wDay, parts.wHour, parts.wMinute});
}

// At least 1 KB is shown, even for an empty file. From 10000 KB on the unit changes: 10240000
// bytes are exactly 10000 KB and appear as 9.8 MB.
std::u16string describeSize(uint64_t bytes) {
    const double kilobytes = double(bytes) / 1024;
    return kilobytes < 10000 ? format(tr(u"%.0f KB"), {std::max(kilobytes, 1.0)})
                             : format(tr(u"%.1f MB"), {kilobytes / 1024});
}

// Folders first, both as lists are sorted; without hidden files.
std::vector<Entry> readFolder(const std::u16string& folder, const std::vector<std::u16string>& patterns) {
    std::vector<Entry> entries;
    std::error_code failure;
    // Errors go to the error code instead of being thrown. A folder that can't be read gives an
    // empty list, and a failure on the way keeps the entries found so far.
    for (fs::directory_iterator each(nativePath(folder), failure), end; !failure && each != end;
         each.increment(failure)) {
        Entry entry;
        entry.name = fromNativePath(each->path().filename().string());
        const std::u16string path = joinPath(folder, entry.name);
        WIN32_FILE_ATTRIBUTE_DATA data;
        // Names that start with a point count as hidden. Entries whose attributes can't be read
        // are left out too.
        if (entry.name.starts_with(u'.') || !GetFileAttributesExW(path.c_str(), GetFileExInfoStandard, &data))
            continue;
        entry.kind = fileKind(path);
        const bool wanted = std::any_of(patterns.begin(), patterns.end(),
                                        [&](const auto& pattern) { return matches(entry.name, pattern); });
        // Folders pass whatever the patterns are, or the user couldn't walk through them. Without
        // patterns each file passes.
        if (entry.kind != FileKind::Folder && !patterns.empty() && !wanted)
            continue;
        if (entry.kind != FileKind::Folder)
            entry.size = describeSize(uint64_t(data.nFileSizeHigh) << 32 | data.nFileSizeLow);
        entry.time = describeTime(data.ftLastWriteTime);
        entries.push_back(std::move(entry));
    }
    std::sort(entries.begin(), entries.end(), [](const Entry& one, const Entry& other) {
        const bool oneIsFolder = one.kind == FileKind::Folder, otherIsFolder = other.kind == FileKind::Folder;
        return oneIsFolder != otherIsFolder ? oneIsFolder : collateNumbers(one.name, other.name) < 0;
    });
    return entries;
}

// A path that can't be examined counts as no folder.
bool isFolder(const std::u16string& path) {
    std::error_code failure;
    return fs::is_directory(nativePath(path), failure);
}

bool isThere(const std::u16string& path) {
    std::error_code failure;
    return fs::exists(nativePath(path), failure);
}

// Without "." and "..", and without a separator at the end.
std::u16string tidy(const std::u16string& path) {
    // A relative path is completed from the current directory. The ".." are resolved in the text
    // alone, so the path needn't exist: "/srv/a/../b/" becomes "/srv/b". The root keeps its only
    // separator.
    std::error_code failure;
    std::string plain = fs::absolute(nativePath(path), failure).lexically_normal().string();
    if (plain.size() > 1 && plain.back() == '/')
        plain.pop_back();
    return fromNativePath(plain);
}

// The root is its own parent; the loop in open ends by that.
std::u16string parentOf(const std::u16string& folder) {
    const std::u16string parent = splitPath(folder).folder;
    return parent.empty() ? folder : tidy(parent);
}

// The folder that was visited last in this process.
std::mutex lastFolderLock;
// To be read and written only while lastFolderLock is held. It is empty until a dialog has been
// confirmed.
std::u16string lastFolder;

// One object serves one call. begin fills the controls, command and notified react to the user,
// accept checks the names and stores them in chosen, and deliver copies them into the caller's
// request after the window has closed.
class FileDialog : public SharedDialog {
public:
    FileDialog(OPENFILENAMEW& request, bool saving)
        : request(request), saving(saving), filters(readFilters(request.lpstrFilter)) {}

    BOOL run() {
        setDialogError(0);
        // The icons must exist before the dialog runs, since begin hands them to the list. The
        // list has LVS_SHAREIMAGELISTS and so leaves destroying them to this method.
        icons = ImageList_Create(16, 16, ILC_COLOR32 | ILC_MASK, 5, 1);
        // refresh uses the FileKind value as the image index, so this order must follow the values
        // of the enumeration.
        for (const auto kind : {FileKind::Folder, FileKind::ParentFolder, FileKind::Sheet, FileKind::Picture,
                                FileKind::Program})
            ImageList_AddIcon(icons, fileIcon(kind));
        const INT_PTR result = SharedDialog::run(request.hwndOwner, ModalLoop::Kind::File, description());
        ImageList_Destroy(icons);
        // Cancelling returns FALSE with the dialog error still 0, which tells it apart from a
        // buffer that is too small.
        return result == IDOK && deliver();
    }

private:
    bool isSet(DWORD flag) const { return request.Flags & flag; }

    Description description() const {
        const DWORD list = LVS_REPORT | LVS_SHOWSELALWAYS | LVS_SHAREIMAGELISTS | LVS_NOSORTHEADER |
                           WS_BORDER | WS_TABSTOP | (isSet(OFN_ALLOWMULTISELECT) ? 0 : LVS_SINGLESEL);
        const bool offersReadOnly = !isSet(OFN_HIDEREADONLY) && !saving;
        // The order of the rows matters: each label stands directly before its control, because a
        // label's mnemonic moves the focus to the next tab stop.
        Description result{
            request.lpstrTitle ? request.lpstrTitle
            : saving           ? tr(u"Save As")
                               : tr(u"Open"),
            318,
            offersReadOnly ? 200 : 188,
            {
                {folderLabel, WC_STATICW, saving ? tr(u"Save &in:") : tr(u"Look &in:"), SS_LEFT, 7, 9, 66, 8},
                {folderCombo, WC_COMBOBOXW, u"", CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP, 75, 7, 214, 120},
                {parentButton, WC_BUTTONW, u"", BS_ICON | WS_TABSTOP, 293, 7, 18, 13},
                {fileList, WC_LISTVIEWW, u"", list, 7, 25, 304, 118},
                {nameLabel, WC_STATICW, tr(u"File &name:"), SS_LEFT, 7, 152, 66, 8},
                {nameField, WC_EDITW, u"", ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP, 75, 150, 176, 13},
                {typeLabel, WC_STATICW, saving ? tr(u"Save as &type:") : tr(u"Files of &type:"), SS_LEFT, 7,
                 170, 66, 8},
                {typeCombo, WC_COMBOBOXW, u"", CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP, 75, 168, 176, 100},
                {IDOK, WC_BUTTONW, saving ? tr(u"&Save") : tr(u"&Open"), BS_DEFPUSHBUTTON | WS_TABSTOP, 257,
                 149, 54, 14},
                {IDCANCEL, WC_BUTTONW, tr(u"Cancel"), WS_TABSTOP, 257, 167, 54, 14},
            }};
        // The box goes in before the last two rows, so that Tab reaches it between the type and
        // the buttons. The dialog is 12 units higher for it.
        if (offersReadOnly)
            result.rows.insert(result.rows.end() - 2, {readOnlyBox, WC_BUTTONW, tr(u"Open as &read-only"),
                                                       BS_AUTOCHECKBOX | WS_TABSTOP, 75, 185, 176, 10});
        if (isSet(OFN_ENABLEHOOK))
            result.hook = request.lpfnHook;
        result.record = &request;
        return result;
    }

    HWND begin() override {
        const struct {
            const char16_t* title;
            int width;
            int format;
        } columns[] = {{tr(u"Name"), 236, LVCFMT_LEFT},
                       {tr(u"Size"), 70, LVCFMT_RIGHT},
                       {tr(u"Modified", u"date of a file"), 118, LVCFMT_LEFT}};
        for (int i = 0; i < int(std::size(columns)); ++i) {
            LVCOLUMNW column{};
            column.mask = LVCF_TEXT | LVCF_WIDTH | LVCF_FMT;
            column.pszText = const_cast<LPWSTR>(columns[i].title);
            column.cx = onThisScreen(columns[i].width);
            column.fmt = columns[i].format;
            send(fileList, LVM_INSERTCOLUMNW, WPARAM(i), reinterpret_cast<LPARAM>(&column));
        }
        send(fileList, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_FULLROWSELECT);
        send(fileList, LVM_SETIMAGELIST, LVSIL_SMALL, reinterpret_cast<LPARAM>(icons));
        send(parentButton, BM_SETIMAGE, IMAGE_ICON,
             reinterpret_cast<LPARAM>(fileIcon(FileKind::ParentFolder)));
        CheckDlgButton(dialog, readOnlyBox, isSet(OFN_READONLY));

        for (const Filter& filter : filters)
            addEntry(typeCombo, filter.text);
        // The caller counts filters from 1. With three filters, 0 leads to the first and 7 to the
        // third. The inner max keeps the upper bound from falling below the lower one when there
        // are no filters.
        const size_t chosen =
            std::clamp<size_t>(request.nFilterIndex, 1, std::max<size_t>(filters.size(), 1)) - 1;
        send(typeCombo, CB_SETCURSEL, chosen);
        // Without filters the patterns stay empty and the list shows files of each type. The
        // patterns must be set before open below, which reads the folder with them.
        enable(typeCombo, !filters.empty());
        if (!filters.empty())
            patterns = filters[chosen].patterns;

        const std::u16string given = request.lpstrFile ? request.lpstrFile : u"";
        const PathParts parts = splitPath(given);
        // The folder in the given name comes first, then the caller's initial folder, then the one
        // visited last. A folder that doesn't exist is replaced by the current directory.
        std::u16string start = parts.folder;
        if (start.empty() && request.lpstrInitialDir)
            start = request.lpstrInitialDir;
        // If the caller names a folder, that is opened and the name field stays empty.
        if (isFolder(given))
            start = given;
        else
            setText(nameField, parts.name + parts.extension);
        open(start.empty() ? fileDialogFolder() : isFolder(start) ? start : u".");
        return item(nameField);
    }

    void open(const std::u16string& path) {
        folder = tidy(path);
        folders.clear();
        // Collects the way down from the root: "/srv/data/in" gives "/", "/srv", "/srv/data" and
        // "/srv/data/in".
        for (std::u16string each = folder;; each = parentOf(each)) {
            folders.insert(folders.begin(), each);
            if (each == parentOf(each))
                break;
        }
        // Taken before the home folder is added behind it, so it stays the index of the open
        // folder. It is 0 at the root, which has no parent to go to.
        const size_t here = folders.size() - 1;
        const char* const home = std::getenv("HOME");
        if (const std::u16string own = tidy(fromNativePath(home ? home : ""));
            home && isFolder(own) && std::find(folders.begin(), folders.end(), own) == folders.end())
            folders.push_back(own);
        send(folderCombo, CB_RESETCONTENT);
        // The box must have the same order as folders, since command uses the chosen index to look
        // up the path.
        for (const auto& each : folders)
            addEntry(folderCombo, each);
        send(folderCombo, CB_SETCURSEL, here);
        enable(parentButton, here > 0);
        refresh();
    }

    void refresh() {
        // Row i of the list is entries[i], so both are always renewed together. Pointers from
        // selection() are invalid from here on.
        entries = readFolder(folder, patterns);
        // Changing the rows sends notifications, which notified ignores while this is set.
        // Otherwise they would be matched against a half-filled list.
        filling = true;
        send(fileList, WM_SETREDRAW, FALSE);
        send(fileList, LVM_DELETEALLITEMS);
        for (int i = 0; i < int(entries.size()); ++i) {
            const Entry& entry = entries[size_t(i)];
            LVITEMW row{};
            row.mask = LVIF_TEXT | LVIF_IMAGE;
            row.iItem = i;
            row.iImage = int(entry.kind);
            row.pszText = const_cast<LPWSTR>(entry.name.c_str());
            send(fileList, LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&row));
            // The name went in with the row itself; the size is column 1 and the time column 2.
            for (const auto* text : {&entry.size, &entry.time}) {
                row.iSubItem = text == &entry.size ? 1 : 2;
                row.pszText = const_cast<LPWSTR>(text->c_str());
                send(fileList, LVM_SETITEMTEXTW, WPARAM(i), reinterpret_cast<LPARAM>(&row));
            }
        }
        send(fileList, WM_SETREDRAW, TRUE);
        InvalidateRect(item(fileList), nullptr, TRUE);
        filling = false;
    }

    std::vector<const Entry*> selection() const {
        std::vector<const Entry*> result;
        // The search starts after the given row, so -1 begins at the first one. A negative answer
        // ends it.
        for (LRESULT i = -1; (i = send(fileList, LVM_GETNEXTITEM, WPARAM(i), LVNI_SELECTED)) >= 0;)
            if (size_t(i) < entries.size())
                result.push_back(&entries[size_t(i)]);
        return result;
    }

    void command(int id, UINT code) override {
        if (id == IDCANCEL)
            end(IDCANCEL);
        else if (id == IDOK)
            accept();
        else if (id == parentButton)
            open(parentOf(folder));
        else if (id == folderCombo && code == CBN_SELCHANGE)
            open(std::u16string(folders.at(size_t(send(folderCombo, CB_GETCURSEL)))));
        else if (id == typeCombo && code == CBN_SELCHANGE) {
            // The new patterns also replace any that were typed into the name field.
            patterns = filters.at(size_t(send(typeCombo, CB_GETCURSEL))).patterns;
            refresh();
        }
    }

    void notified(const NMHDR& notification) override {
        if (notification.idFrom != fileList || filling)
            return;
        if (notification.code == LVN_ITEMCHANGED)
            showSelection();
        else if (notification.code == NM_DBLCLK && !selection().empty())
            accept();
        else if (notification.code == LVN_KEYDOWN)
            keyPressed(reinterpret_cast<const NMLVKEYDOWN&>(notification).wVKey);
    }

    void keyPressed(UINT key) {
        // At the root this only reads the same folder again.
        if (key == VK_BACK) {
            open(parentOf(folder));
        } else if (key == 'A' && GetKeyState(VK_CONTROL) < 0 && isSet(OFN_ALLOWMULTISELECT)) {
            LVITEMW all{};
            // Index -1 means each row. The notifications are held back so that the name field is
            // written once and not for each file.
            all.state = all.stateMask = LVIS_SELECTED;
            filling = true;
            send(fileList, LVM_SETITEMSTATE, WPARAM(-1), reinterpret_cast<LPARAM>(&all));
            filling = false;
            showSelection();
        }
    }

    // The chosen files as the user would type them; a folder leaves the name alone.
    void showSelection() {
        std::vector<const Entry*> files = selection();
        std::erase_if(files, [](const Entry* entry) { return entry->kind == FileKind::Folder; });
        // Selecting only folders keeps a name that was typed before, so one can type first and
        // then walk to the folder.
        if (files.empty())
            return;
        std::u16string text;
        listed.names.clear();
        // A single file appears plainly, several in quotation marks: "a.txt" "b.txt".
        for (const Entry* entry : files) {
            text += files.size() == 1 ? entry->name : u"\"" + entry->name + u"\" ";
            listed.names.push_back(entry->name);
        }
        setText(nameField, text);
        // Read back from the field, so that chosenNames compares with what the field really holds.
        listed.text = textOf(nameField);
    }

    // Names from the list are taken as they are, and so is the name of a file that exists. Only other texts
    // are read as a person may type them: with patterns, quotation marks and blanks around them.
    std::vector<std::u16string> chosenNames() {
        const std::u16string written = textOf(nameField);
        // As long as the field is untouched the stored names count, so a name that itself contains
        // a quotation mark isn't taken apart.
        if (!listed.names.empty() && written == listed.text)
            return listed.names;
        if (!written.empty() && isThere(inFolder(written)))
            return {written};
        CString typed(written);
        const std::u16string text = typed.Trim().text();
        if (text.empty())
            return {};
        // A typed "*.txt;*.md" filters the list. The empty result then makes accept return with
        // the dialog still open.
        if (text.find_first_of(u"*?") != text.npos) {
            patterns = split(text, u';');
            refresh();
            return {};
        }
        // Without a leading quotation mark the whole text is one name, blanks included. With one,
        // "a.txt" "b.txt" splits into a.txt, a blank and b.txt, and the blank is removed below.
        std::vector<std::u16string> names = {text};
        if (text.front() == u'"')
            names = split(text, u'"');
        std::erase_if(names, [](const auto& name) { return name.find_first_not_of(u' ') == name.npos; });
        return names;
    }

    std::u16string inFolder(const std::u16string& name) const {
        return isAbsolutePath(name) ? name : joinPath(folder, name);
    }

    void accept() {
        const auto rows = selection();
        // The focus decides: in the list Enter opens the selected folder, while in the name field
        // the typed text counts although a folder may still be selected.
        if (rows.size() == 1 && rows[0]->kind == FileKind::Folder && GetFocus() == item(fileList)) {
            open(joinPath(folder, rows[0]->name));
            return;
        }
        std::vector<std::u16string> paths;
        for (const auto& name : chosenNames())
            paths.push_back(tidy(inFolder(name)));
        // Nothing was typed, or only a pattern; the dialog stays open.
        if (paths.empty())
            return;
        // Thus a typed ".." or the path of a folder moves there instead of ending the dialog.
        if (paths.size() == 1 && isFolder(paths[0])) {
            setText(nameField, u"");
            open(paths[0]);
            return;
        }
        if (paths.size() > 1 && !isSet(OFN_ALLOWMULTISELECT)) {
            complain(nameField, tr(u"Please choose a single file."));
            return;
        }
        for (auto& path : paths) {
            // The extension must be added first, because the questions about existing files are
            // meant for the final name.
            complete(path);
            if (!allowed(path))
                return;
        }
        // Reached only when each path has passed. A refusal above leaves chosen and the request as
        // they were.
        chosen = std::move(paths);
        // Counted from 1 again, as begin reads it; 0 when there are no filters.
        request.nFilterIndex = filters.empty() ? 0 : DWORD(send(typeCombo, CB_GETCURSEL)) + 1;
        request.Flags = (request.Flags & ~OFN_READONLY) | (checked(readOnlyBox) ? OFN_READONLY : 0);
        // The guard lives until the end of the if statement and so covers the assignment.
        if (const std::lock_guard guard(lastFolderLock); !isSet(OFN_NOCHANGEDIR))
            lastFolder = splitPath(chosen[0]).folder; // its path may have been typed
        end(IDOK);
    }

    // A name without extension gets that of the chosen type, or the caller's.
    void complete(std::u16string& path) const {
        // Without a default extension from the caller names are never completed. A file to be
        // opened that exists is taken as written.
        if (!request.lpstrDefExt || (!saving && isThere(path)))
            return;
        // The first pattern decides: "*.txt;*.md" gives ".txt". "*.*" gives none, and then the
        // caller's extension is used, which comes without its point.
        const std::u16string ofType = patterns.empty() ? u"" : extensionOf(patterns[0]);
        const std::u16string extension = ofType.empty() ? u"." + std::u16string(request.lpstrDefExt) : ofType;
        const std::u16string written = splitPath(path).extension;
        // When opening, "notes.old" stays unless "notes.old.txt" exists. When saving with a type
        // that has an extension, only endings known to the filters count: "Letter 14.03.2024"
        // becomes "Letter 14.03.2024.txt". When saving with any other type, any extension will do.
        const bool isComplete = !saving          ? !written.empty() && !isThere(path + extension)
                                : ofType.empty() ? !written.empty()
                                                 : isOffered(written);
        if (!isComplete)
            path += extension;
    }

    // Empty for a pattern that fits several.
    static std::u16string extensionOf(const std::u16string& pattern) {
        // "*.txt" gives ".txt", while "*.*" and "*.jp?" give nothing.
        const std::u16string extension = splitPath(pattern).extension;
        return extension.size() > 1 && extension.find_first_of(u"*?") == extension.npos ? extension : u"";
    }

    // What follows the last point of "Letter 14.03.2024" is no extension.
    bool isOffered(const std::u16string& extension) const {
        // All filters count, not just the chosen one, so "a.md" keeps its ending under another
        // type. The empty extension is excluded first, as it would equal what extensionOf gives
        // for "*.*".
        return !extension.empty() && std::ranges::any_of(filters, [&](const Filter& filter) {
            return std::ranges::any_of(filter.patterns, [&](const std::u16string& pattern) {
                return sameText(extensionOf(pattern), extension);
            });
        });
    }

    bool allowed(const std::u16string& path) const {
        // isSet is true when either flag is set. Saving needs an existing folder even without
        // them.
        if ((isSet(OFN_PATHMUSTEXIST | OFN_FILEMUSTEXIST) || saving) && !isFolder(splitPath(path).folder)) {
            complain(nameField, splitPath(path).folder + u"\n" + tr(u"This folder doesn't exist."));
            return false;
        }
        if (isSet(OFN_FILEMUSTEXIST) && !isThere(path)) {
            complain(nameField, path + u"\n" + tr(u"This file doesn't exist. Please check the name."));
            return false;
        }
        if (!saving || !isSet(OFN_OVERWRITEPROMPT) || !isThere(path))
            return true;
        const std::u16string question =
            path + u"\n" + tr(u"This file exists already. Do you want to replace it?");
        // The second button, No, is the default, so a hasty Enter doesn't replace the file.
        if (MessageBoxW(dialog, question.c_str(), tr(u"Save As"),
                        MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) == IDYES)
            return true;
        goTo(nameField);
        return false;
    }

    // One file as its path; several as their folder and their names, each terminated by a null.
    BOOL deliver() {
        // Runs only after accept has ended the dialog with IDOK, so there is at least one path.
        std::u16string result = chosen[0];
        if (chosen.size() > 1) {
            result = folder;
            // Files a.txt and b.txt in "/srv/in" give "/srv/in\0a.txt\0b.txt\0", and the copy
            // below adds the final null. A file from another folder keeps its full path. The
            // comparison uses joinPath because the folder part of a split path ends with a
            // separator.
            for (const auto& path : chosen)
                result += u'\0' + (splitPath(path).folder == joinPath(folder, u"") ? fileName(path) : path);
            result += u'\0';
        }
        // The terminating null needs room as well: 10 characters require an nMaxFile of at least
        // 11. On failure the caller's buffer isn't touched.
        if (!request.lpstrFile || request.nMaxFile <= result.size()) {
            setDialogError(FNERR_BUFFERTOOSMALL);
            return FALSE;
        }
        // Copied by length, because a list of several files has nulls inside.
        std::copy_n(result.c_str(), result.size() + 1, request.lpstrFile);
        const PathParts parts = splitPath(chosen[0]);
        // In "/srv/in/a.txt" the name starts at 8 and the extension, without its point, at 13 - 4
        // + 1 = 10. With several files the null takes the separator's place, so the first name
        // starts at 7 + 1 = 8 too.
        request.nFileOffset = WORD(chosen.size() > 1 ? folder.size() + 1 : parts.folder.size());
        request.nFileExtension =
            WORD(parts.extension.size() > 1 ? chosen[0].size() - parts.extension.size() + 1 : 0);
        // The title is optional, and is cut to fit the caller's size.
        if (request.lpstrFileTitle)
            lstrcpynW(request.lpstrFileTitle, fileName(chosen[0]).c_str(), int(request.nMaxFileTitle));
        return TRUE;
    }

    // The caller's own structure: it supplies the settings and receives the results, so it must
    // outlive the dialog.
    OPENFILENAMEW& request;
    const bool saving;
    const std::vector<Filter> filters;
    // Those in force now, from the type box or typed by the user; empty lets each file through.
    std::vector<std::u16string> patterns;
    HIMAGELIST icons = nullptr;
    // Always as tidy returns it, which the comparisons and offsets in deliver depend on.
    std::u16string folder;
    std::vector<std::u16string> folders; // those of the combo box
    std::vector<Entry> entries;
    bool filling = false;
    struct {
        std::u16string text; // of the name field
        std::vector<std::u16string> names;
    } listed; // as the selection in the list has filled it
    // Full paths, set by accept just before the dialog ends.
    std::vector<std::u16string> chosen;
};

} // namespace

std::u16string fileDialogFolder() {
    const std::lock_guard guard(lastFolderLock);
    // The last folder may be unset or deleted by now; then the current directory serves. The lock
    // isn't recursive, so callers must not hold it.
    return tidy(isFolder(lastFolder) ? lastFolder : u".");
}

} // namespace platform

BOOL GetOpenFileNameW(OPENFILENAMEW* request) {
    return request && platform::FileDialog(*request, false).run();
}
BOOL GetSaveFileNameW(OPENFILENAMEW* request) {
    return request && platform::FileDialog(*request, true).run();
}
