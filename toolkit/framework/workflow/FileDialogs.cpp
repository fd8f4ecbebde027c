/*
 * Puts up the Windows dialogs for opening and saving files. askForFiles does the work: it turns a
 * FileQuestion into an OPENFILENAMEW, runs the dialog, and writes the chosen filter back into the
 * question. askForFile reduces the answer to one path, and the functions for workflows, exports
 * and documents prepare a question and pass it there. FileChooser offers the same as an object for
 * two interfaces: Initialize and the setters fill its question, DoModal asks it, and GetResult
 * hands out the path that DoModal kept.
 */
#include "toolkit/framework/workflow/FileDialogs.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/CommonDialog.h"
#include "platform/dialogs/Dialog.h"
#include "platform/user/Mnemonic.h"
#include "toolkit/framework/Assistant.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/ExportFormats.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/framework/workflow/WorkflowFile.h"

#include <algorithm>

using platform::tr;

namespace HM {
namespace {

// In UTF-16 units, so the buffer takes 2 MiB. It is this large because a multiple selection
// returns the folder and all its names in one buffer.
constexpr size_t roomForNames = 1 << 20;

const WCHAR* orNull(const std::u16string& text) { return text.empty() ? nullptr : text.c_str(); }
std::u16string orEmpty(const WCHAR* text) { return text ? text : u""; }

// The interface decides two things: what the last text of Initialize means, and whether a chosen
// file is copied into the folder afterwards.
template <class Interface>
class FileChooser : public platform::Object<Interface> {
public:
    HRESULT Initialize(IP<IHollowmere> root, LONG open, const WCHAR* defaultExtension, const WCHAR* fileName,
                       LONG flags, const WCHAR* text, HWND owner) override {
        // The whole question is replaced, so a title or folder set before Initialize is lost.
        // Multiple selection is masked out because DoModal keeps one path, and the hook flag
        // because askForFiles passes no hook function. `text` is the title of an import dialog,
        // but the filter of a file dialog.
        question = {.owner = owner,
                    .saving = !open,
                    .name = orEmpty(fileName),
                    .extension = orEmpty(defaultExtension),
                    .flags = DWORD(flags) & ~(OFN_ALLOWMULTISELECT | OFN_ENABLEHOOK)};
        (importing ? question.title : question.filter) = orEmpty(text);
        return S_OK;
    }
    HRESULT SetTitle(const WCHAR* title) override { return set(question.title, title); }
    HRESULT SetFolder(const WCHAR* folder) override { return set(question.folder, folder); }
    HRESULT SetFilter(const WCHAR* filter) override { return set(question.filter, filter); }
    HRESULT SetOption(LONG helpId) override { return S_OK; }
    LONG DoModal() override {
        // The dialog runs a message loop, in which the caller may release its last reference. This
        // one keeps the object alive until the members have been used for the last time.
        const CComPtr<Interface> kept = this;
        // A cancelled dialog empties `chosen`, so GetResult then fails even if an earlier call had
        // succeeded.
        chosen = askForFile(question);
        if (importing && !chosen.empty())
            copyIntoFolder();
        return chosen.empty() ? IDCANCEL : IDOK;
    }
    HRESULT GetResult(IDSVar** path) override {
        return chosen.empty() ? E_FAIL : makeValue(chosen).CopyTo(path);
    }

private:
    static constexpr bool importing = std::is_same_v<Interface, _IImportDlg>;

    static HRESULT set(std::u16string& field, const WCHAR* text) {
        field = orEmpty(text);
        return S_OK;
    }
    // No file of the folder is overwritten. What is no workflow, or can't be copied, stays where it is.
    void copyIntoFolder() {
        WorkflowDefinition workflow;
        // Reading the file is the test of whether it is a workflow; the definition itself is not
        // used.
        if (question.folder.empty() || FAILED(readWorkflow(chosen, workflow)))
            return;
        // This fails harmlessly when the folder exists already, hence no check of the result.
        CreateDirectoryW(question.folder.c_str(), nullptr);
        const platform::PathParts parts = platform::splitPath(chosen);
        const auto contents = platform::readFile(chosen);
        std::u16string copy = platform::joinPath(question.folder, parts.name + parts.extension);
        // Looks for a free name: "Mail.x", then "Mail (2).x", "Mail (3).x" and so on. A file in
        // the way that has the same contents is taken as the copy, so importing a file twice, or
        // from the folder itself, adds no duplicate.
        for (int number = 2; GetFileAttributesW(copy.c_str()) != INVALID_FILE_ATTRIBUTES; ++number) {
            if (platform::readFile(copy) == contents) {
                chosen = copy;
                return;
            }
            copy = platform::joinPath(question.folder,
                                      platform::format(u"%s (%d)%s", {parts.name, number, parts.extension}));
        }
        // `chosen` moves to the copy after the copy has been written; until then it names the
        // original, which remains a valid result.
        if (contents && platform::replaceFile(copy, *contents))
            chosen = copy;
    }

    FileQuestion question;
    std::u16string chosen;
};

} // namespace

std::vector<std::u16string> askForFiles(FileQuestion& question) {
    // Windows wants the filter's parts separated by nulls, with an empty part at the end. The two
    // extra bars become those nulls, whether or not the filter ends in a bar: "Text|*.txt" becomes
    // "Text", "*.txt" and an end.
    std::u16string filter = question.filter + u"||", names = question.name;
    std::ranges::replace(filter, u'|', u'\0');
    names.resize(roomForNames);

    OPENFILENAMEW request{};
    request.lStructSize = sizeof request;
    request.hwndOwner = question.owner;
    request.lpstrFilter = question.filter.empty() ? nullptr : filter.c_str();
    // Windows counts filters from 1, the question from 0.
    request.nFilterIndex = DWORD(question.chosenFilter + 1);
    request.lpstrFile = names.data();
    request.nMaxFile = DWORD(names.size());
    request.lpstrInitialDir = orNull(question.folder);
    request.lpstrTitle = orNull(question.title);
    request.lpstrDefExt = orNull(question.extension);
    request.Flags = question.flags | OFN_EXPLORER | OFN_HIDEREADONLY |
                    (question.saving ? OFN_OVERWRITEPROMPT : OFN_FILEMUSTEXIST);
    // A cancelled dialog and a failed one look the same to the caller, and both leave chosenFilter
    // as it was.
    if (!(question.saving ? GetSaveFileNameW(&request) : GetOpenFileNameW(&request)))
        return {};
    // An index of 0 would wrap round when 1 is subtracted, so it is raised to 1 first: 3 gives 2,
    // and 0 gives 0.
    question.chosenFilter = std::max<size_t>(request.nFilterIndex, 1) - 1;

    // One file comes as its path; several as their folder, followed by their names.
    const std::u16string first = names.c_str();
    // For C:\In\a.png the name starts at 6, within the 11 characters of the first string. For
    // several files the first string is C:\In with 5 characters, and the names start at 6, behind
    // its null.
    if (request.nFileOffset <= first.size())
        return {first};
    std::vector<std::u16string> files;
    // Each step goes past a name and its null; the empty name at the end of the list stops the
    // loop.
    for (std::u16string_view name = &names[first.size() + 1]; !name.empty();
         name = name.data() + name.size() + 1)
        files.push_back(platform::isAbsolutePath(name) ? std::u16string(name)
                                                       : platform::joinPath(first, name));
    return files;
}

std::u16string askForFile(FileQuestion& question) {
    const auto files = askForFiles(question);
    return files.empty() ? u"" : files[0];
}

// The question is taken by value, so the caller doesn't learn which filter was chosen.
std::u16string askForWorkflowFile(FileQuestion question) {
    question.filter =
        platform::format(u"%s (*%s)|*%s|", {tr(u"Workflows"), WORKFLOW_EXTENSION, WORKFLOW_EXTENSION});
    question.extension = WORKFLOW_EXTENSION + 1;
    question.flags |= OFN_NOCHANGEDIR; // the next dialog for documents must not start here
    return askForFile(question);
}

std::u16string askForExportFile(HWND owner, const std::u16string& name, std::u16string& converter) {
    const auto formats = exportFormats();
    FileQuestion question{.owner = owner, .saving = true, .title = tr(u"Save Text"), .name = name};
    question.extension = u"txt";
    // One filter for each format, in the same order, so that chosenFilter is also an index into
    // `formats`. An unknown converter leaves the first format selected.
    for (size_t i = 0; i < formats.size(); ++i) {
        const ExportFormat& format = formats[i];
        question.filter += platform::format(u"%s (*%s)|*%s|", {platform::withoutMnemonic(tr(format.label)),
                                                               format.extension, format.extension});
        if (converter == format.converter)
            question.chosenFilter = i;
    }
    const std::u16string path = askForFile(question);
    if (path.empty())
        return path;

    // An extension that was typed counts for more than the list of types.
    const auto fits = [&](const ExportFormat& format) {
        return platform::sameText(format.extension, platform::splitPath(path).extension);
    };
    const ExportFormat& listed = formats[question.chosenFilter];
    const auto typed = std::ranges::find_if(formats, fits);
    // The listed format is tried first because several may share an extension. With a name ending
    // in .rtf, the first format with that extension wins over a listed .txt; an extension that no
    // format has leaves the listed one.
    converter = fits(listed) || typed == formats.end() ? listed.converter : typed->converter;
    return path;
}

std::u16string askForDocumentFile(HWND owner, bool saving, const std::u16string& path) {
    FileQuestion question{.owner = owner,
                          .saving = saving,
                          .title = saving ? tr(u"Save Document") : tr(u"Open Document"),
                          .filter = tr(u"Documents (*.kwy)|*.kwy|All files|*|"),
                          .folder = platform::splitPath(path).folder,
                          .name = platform::fileName(path),
                          .extension = DOCUMENT_EXTENSION + 1};
    return askForFile(question);
}

// "Report.kwy" gives "Report", but "Report.v2" stays "Report.v2".
std::u16string documentTitle(const std::u16string& path) {
    const platform::PathParts parts = platform::splitPath(path);
    return platform::sameText(parts.extension, DOCUMENT_EXTENSION) ? parts.name
                                                                   : parts.name + parts.extension;
}

// A name made of points alone is refused whatever its length, and so is an empty one.
bool namesFile(std::u16string_view path) {
    return platform::fileName(path).find_first_not_of(u'.') != std::u16string::npos;
}

// Points are replaced too, so an extension has to be appended afterwards: "a/b.c" becomes "a_b_c".
// Different names can end up equal, as "a/b" and "a:b" do, and an empty name stays empty.
std::u16string fileNameFor(std::u16string name) {
    const std::u16string_view reserved = u"/\\:*?\"<>|.";
    std::ranges::replace_if(
        name, [&](char16_t letter) { return letter < u' ' || reserved.find(letter) != reserved.npos; }, u'_');
    return name;
}

CComPtr<_IFileDlg> makeFileDialog() { return new FileChooser<_IFileDlg>; }
CComPtr<_IImportDlg> makeImportDialog() { return new FileChooser<_IImportDlg>; }

} // namespace HM
