// The steps that write the result.
#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/Shell.h"
#include "platform/user/Window.h"
#include "platform/widgets/ClipboardText.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/ExportFormats.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/host/WorkflowRun.h"

#include <algorithm>

using platform::tr;
using platform::translatable;

using namespace HM;

namespace {

constexpr const WCHAR* noText =
    translatable(u"None of the pages is recognized, so there is no text to save.");

bool hasExtension(const std::u16string& path, const std::u16string& extension) {
    return platform::sameText(platform::splitPath(path).extension, extension);
}

} // namespace

WorkflowRun::Outcome WorkflowRun::exportText(const store::PageRef& noPage) {
    std::u16string converter = activity().text(SP_CONVERTER);
    const ExportFormat* const format = findExportFormat(converter);
    if (!format)
        return fail(E_INVALIDARG, platform::format(tr(u"There is no converter named %s."), {converter}));
    if (std::ranges::none_of(plan.pages, [&](const auto& page) { return has(page) && page->text; }))
        return fail(E_FAIL, tr(noText));
    std::u16string path = givenOutput(format->extension);
    if (path.empty() && !pump)
        return fail(E_INVALIDARG, tr(u"No file was named."));
    if (path.empty())
        path = askForExportFile(dialogOwner(), proposedName(), converter);
    if (path.empty() || !goesOn())
        return cancel();

    fire(model.root, ESN_ACTEXPORTIMG, EN_EXPORTDOC_BEGIN);
    const store::PageList pages = pagesWithText();
    beginItem({WorkItem::OutputFile, platform::fileName(path), path});
    activity().total = 1;
    ExportedPages exported;
    for (const auto& page : pages)
        exported.emplace_back(page, page->text);
    const auto answer = std::make_shared<HRESULT>(E_FAIL);
    // Under any other extension the desktop might take the text for a program.
    const bool launches =
        activity().flag(SP_LAUNCH) && hasExtension(path, findExportFormat(converter)->extension);
    return inBackground(
        Job::Writing,
        [=, file = TextExport(pages, path, converter)](const auto& progress) {
            *answer = file.write(progress);
        },
        [=, this] {
            const Outcome outcome = endExport(exported, *answer);
            if (*answer == S_OK && launches)
                ShellExecuteW(dialogOwner(), u"open", path.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
            return outcome;
        });
}

WorkflowRun::Outcome WorkflowRun::endExport(const ExportedPages& exported, HRESULT answer) {
    store::PageList pages;
    for (const auto& [page, text] : exported) {
        if (answer != S_OK || !has(page))
            continue;
        pages.push_back(page);
        if (page->text == text && !(plan.mode & MODE_KEEPSTATES)) // not edited while the file was written
            model.setState(*page, page->state | PS_SAVED);
    }
    fire(model.root, ESN_ACTEXPORTIMG, EN_EXPORTDOC_END);
    if (answer == E_ABORT)
        return Outcome::Done;
    if (answer == S_FALSE)
        return fail(E_FAIL, tr(noText));
    if (FAILED(answer))
        return fail(answer,
                    platform::format(tr(u"The file could not be written. %s"), {reasonOfWriting(answer)}));
    addChildItems(pages);
    return note(WFSEVERITY_INFO, tr(u"The text was saved."));
}

WorkflowRun::Outcome WorkflowRun::copyText(const store::PageRef& noPage) {
    fire(model.root, ESN_ACTEXPORTIMG, EN_EXPORTDOC_BEGIN);
    const store::PageList pages = pagesWithText();
    std::u16string text;
    for (const auto& page : pages) {
        std::vector<BYTE> bytes;
        LLEWriteText(*page->text, {}, LLE_UTF16, bytes);
        if (page != pages.front())
            text += u"\r\n";
        for (size_t i = 0; i + 1 < bytes.size(); i += 2)
            text += char16_t(bytes[i] | bytes[i + 1] << 8);
    }
    const bool copied = !pages.empty() && platform::copyText(dialogOwner(), text);
    fire(model.root, ESN_ACTEXPORTIMG, EN_EXPORTDOC_END);
    if (!copied)
        return fail(E_FAIL, pages.empty() ? tr(noText) : tr(u"The clipboard is in use."));
    beginItem({WorkItem::OutputFile, tr(u"Clipboard")});
    addChildItems(pages);
    return note(WFSEVERITY_INFO, tr(u"The text was copied."));
}

WorkflowRun::Outcome WorkflowRun::saveDocument(const store::PageRef& noPage) {
    std::u16string path = givenOutput(DOCUMENT_EXTENSION);
    const std::u16string own = model.data.file;
    if (path.empty() && !pump && own.empty())
        return fail(E_INVALIDARG, tr(u"No file was named."));
    if (path.empty())
        path = pump ? askForDocumentFile(dialogOwner(), true, own.empty() ? proposedName() : own) : own;
    if (path.empty() || !goesOn())
        return cancel();
    beginItem({WorkItem::OutputFile, platform::fileName(path), path});
    const auto saving = std::make_shared<DocumentSaving>(model, path);
    return inBackground(
        Job::Writing, [=](const auto& progress) { saving->write(); },
        [=, this] {
            if (const HRESULT answer = saving->finish(model); FAILED(answer))
                return fail(answer, platform::format(tr(u"The document could not be saved. %s"),
                                                     {reasonOfWriting(answer)}));
            return note(WFSEVERITY_INFO, tr(u"The document was saved."));
        });
}

// In the document's order. Each of the run's other pages gets a warning.
store::PageList WorkflowRun::pagesWithText() {
    store::PageList pages;
    std::ranges::copy_if(plan.pages, std::back_inserter(pages), [&](const auto& page) { return has(page); });
    std::ranges::sort(pages, {}, [&](const auto& page) { return model.data.indexOf(*page); });
    for (const auto& page : pages)
        if (!page->text) {
            beginItem(itemOf(*page));
            note(WFSEVERITY_WARNING, tr(u"The page is not recognized and was left out."));
        }
    endItem();
    std::erase_if(pages, [](const auto& page) { return !page->text; });
    return pages;
}

// The host's path is taken as it is. One from a workflow file, which may come from anywhere, gets the
// format's extension, so that it can't replace a file of another kind.
std::u16string WorkflowRun::givenOutput(const std::u16string& extension) {
    if (!plan.output.empty())
        return std::exchange(plan.output, {});
    const std::u16string path = activity().text(SP_OUTPUTFILE);
    return path.empty() || hasExtension(path, extension) ? path : path + extension;
}

// Without an extension, which follows the type that the user chooses.
std::u16string WorkflowRun::proposedName() const {
    std::u16string source = model.data.file;
    if (source.empty() && !plan.pages.empty())
        source = plan.pages[0]->sourceFile;
    return fileNameFor(source.empty() ? model.data.title : platform::splitPath(source).name);
}
