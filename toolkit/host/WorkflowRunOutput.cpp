// The steps that write the result.
#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/dialogs/Shell.h"
#include "platform/user/Typing.h"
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

// Writes the result of a run to a text file, to the clipboard or to the document's own file. The
// two file steps first settle a path, from the host, the workflow or a dialog, then write in the
// background, and a closing part reports and remembers what was written. When somebody is typing,
// they hand onceNobodyTypes a call of themselves, so that everything is settled anew before a
// dialog opens. HM_E_CHANGED as the answer of a writing leads to the next free name or, for the
// document, to a question.
constexpr const WCHAR* noText =
    translatable(u"None of the pages is recognized, so there is no text to save.");

bool hasExtension(const std::u16string& path, const std::u16string& extension) {
    return platform::sameText(platform::splitPath(path).extension, extension);
}

} // namespace

WorkflowRun::Outcome WorkflowRun::exportText(const store::PageRef& noPage) {
    // The format and the pages are checked before any dialog, so that nobody is asked for a file
    // that could not be written.
    std::u16string converter = activity().text(SP_CONVERTER);
    const ExportFormat* const format = findExportFormat(converter);
    if (!format)
        return fail(E_INVALIDARG, platform::format(tr(u"There is no converter named %s."), {converter}));
    PageSet withText;
    std::ranges::copy_if(plan.pages, std::inserter(withText, withText.end()),
                         [&](const auto& page) { return has(page) && page->text; });
    if (withText.empty())
        return fail(E_FAIL, tr(noText));
    const auto given = givenOutput(format->extension, withText);
    if (!given)
        return Outcome::Done;
    // Shared, because the background part may change the name with takeNextName and the closing
    // part must see the name that was used. The reference below puts the dialog's answer straight
    // into it.
    const auto output = std::make_shared<OutputFile>(*given);
    std::u16string& path = output->path;
    if (path.empty() && !canAsk())
        return fail(E_INVALIDARG, tr(u"No file was named."));
    // A dialog that opened now would catch the keys meant for another window. The step starts over
    // later, with the pages and the path looked up again.
    if (path.empty() && platform::isSomebodyTyping(begun))
        return onceNobodyTypes(begun, [=, this] { return exportText(noPage); });
    if (path.empty())
        path = askForExportFile(dialogOwner(), proposedName(), converter);
    // The run may have been stopped while the dialog was open, so a chosen path alone is not
    // enough to go on.
    if (path.empty() || !goesOn())
        return cancelOutput();

    // Fired before the pages are gathered, since a handler may change the document. That is why
    // pagesWithText looks at the pages again although withText was filled above.
    fire(model.root, ESN_ACTEXPORTIMG, EN_EXPORTDOC_BEGIN);
    const store::PageList pages = pagesWithText();
    beginItem({WorkItem::OutputFile, platform::fileName(path), path});
    activity().total = 1;
    // Each page is kept with the text it has now. endExport compares the two to find pages that
    // were edited during the writing.
    ExportedPages exported;
    for (const auto& page : pages)
        exported.emplace_back(page, page->text);
    const auto written = std::make_shared<TextExport::Result>();
    // Under any other extension the desktop might take the text for a program.
    const bool launches =
        activity().flag(SP_LAUNCH) && hasExtension(path, findExportFormat(converter)->extension);
    return inBackground(
        Job::Writing,
        [=, text = TextExport(pages, path, converter)](const auto& progress) {
            // HM_E_CHANGED means another name has to be tried. When takeNextName has none to
            // offer, the loop ends with that answer, and endExport reports it; unlike saveTo, the
            // export doesn't ask whether to replace the file.
            do
                *written = text.writeTo(output->path, output->expected, progress);
            while (written->answer == HM_E_CHANGED && output->takeNextName());
        },
        [=, this] {
            // Comes first, so that the notes on lost letters and on another file name follow the
            // one on the saving itself.
            const Outcome outcome = endExport(exported, written->answer);
            if (written->answer == S_OK)
                rememberOutput(*output, written->stamp, PageSet(pages.begin(), pages.end()));
            if (written->answer == S_OK && written->missingLetters > 0)
                note(WFSEVERITY_WARNING,
                     platform::format(tr(u"Letters that this format lacks: %d. They were written as \"?\"."),
                                      {written->missingLetters}));
            if (written->answer == S_OK && launches)
                ShellExecuteW(dialogOwner(), u"open", output->path.c_str(), nullptr, nullptr, SW_SHOWNORMAL);
            return outcome;
        });
}

// Closes an export whatever its answer: the end event is fired before the answer is looked at, so
// listeners hear of a failed or aborted writing too. For an answer other than S_OK, no page is
// marked or listed. E_ABORT ends without a message, and S_FALSE is reported as there being no
// text.
WorkflowRun::Outcome WorkflowRun::endExport(const ExportedPages& exported, HRESULT answer) {
    store::PageList pages;
    for (const auto& [page, text] : exported) {
        if (answer != S_OK || !has(page))
            continue;
        pages.push_back(page);
        // A page edited meanwhile is still listed as written, but doesn't get PS_SAVED, as the
        // file holds its earlier text.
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
        // Two bytes make a letter, the low one first: AC 20 becomes 0x20AC. Writing the condition
        // as i + 1 < size leaves out an odd last byte and is right for an empty vector too, where
        // size - 1 would wrap around.
        for (size_t i = 0; i + 1 < bytes.size(); i += 2)
            text += char16_t(bytes[i] | bytes[i + 1] << 8);
    }
    // Without pages the clipboard isn't touched and keeps what it holds.
    const bool copied = !pages.empty() && platform::copyText(dialogOwner(), text);
    fire(model.root, ESN_ACTEXPORTIMG, EN_EXPORTDOC_END);
    if (!copied)
        return fail(E_FAIL, pages.empty() ? tr(noText) : tr(u"The clipboard is in use."));
    beginItem({WorkItem::OutputFile, tr(u"Clipboard")});
    addChildItems(pages);
    return note(WFSEVERITY_INFO, tr(u"The text was copied."));
}

// The path comes from the host or the workflow if one of them names it, otherwise from a dialog
// that proposes the document's own file. If nobody can be asked, the document goes back to its own
// file, and only a document without one fails.
WorkflowRun::Outcome WorkflowRun::saveDocument(const store::PageRef& noPage) {
    const auto given =
        givenOutput(DOCUMENT_EXTENSION, PageSet(model.data.pages.begin(), model.data.pages.end()));
    if (!given)
        return Outcome::Done;
    OutputFile output = *given;
    const std::u16string own = model.data.file;
    if (output.path.empty() && !canAsk() && own.empty())
        return fail(E_INVALIDARG, tr(u"No file was named."));
    if (output.path.empty() && canAsk() && platform::isSomebodyTyping(begun))
        return onceNobodyTypes(begun, [=, this] { return saveDocument(noPage); });
    if (output.path.empty())
        output.path =
            canAsk() ? askForDocumentFile(dialogOwner(), true, own.empty() ? proposedName() : own) : own;
    if (output.path.empty() || !goesOn())
        return cancelOutput();
    return saveTo(std::move(output));
}

// The model is used on this side only: DocumentSaving is set up from it here, write runs in the
// background without it, and finish gets it again afterwards. The function calls itself for each
// further name.
WorkflowRun::Outcome WorkflowRun::saveTo(OutputFile output) {
    beginItem({WorkItem::OutputFile, platform::fileName(output.path), output.path});
    const auto saving = std::make_shared<DocumentSaving>(model, output.path, output.expected);
    // The pages as the saving begins. Those added while the file is written are not in it and must
    // not be remembered as such.
    const PageSet pages(model.data.pages.begin(), model.data.pages.end());
    return inBackground(
        Job::Writing, [=](const auto& progress) { saving->write(); },
        [=, this] {
            const HRESULT answer = saving->finish(model);
            // Tried on a copy, since output has to keep the refused path: the question below is
            // about that file. The question comes only when there is no next name.
            if (OutputFile next = output; answer == HM_E_CHANGED && next.takeNextName())
                return saveTo(std::move(next));
            if (answer == HM_E_CHANGED && canAsk() && goesOn()) {
                constexpr DWORD justBefore = 100; // whoever has saved with a key may go on typing at once
                return onceNobodyTypes(begun - justBefore, [=, this] { return askToReplace(output.path); });
            }
            if (FAILED(answer))
                return fail(answer, platform::format(tr(u"The document could not be saved. %s"),
                                                     {reasonOfWriting(answer)}));
            rememberOutput(output, saving->written(), pages);
            return note(WFSEVERITY_INFO, tr(u"The document was saved."));
        });
}

// The person decides about the file as it is at this moment.
WorkflowRun::Outcome WorkflowRun::askToReplace(const std::u16string& path) {
    OutputFile output(path);
    // Taken before the question is shown. If the file changes again while the box is open, the
    // stamp no longer fits, and the saving can notice it instead of replacing something the person
    // never saw.
    output.expected = platform::stampOf(path);
    const std::u16string question =
        platform::format(tr(u"The file %s has changed since this document was opened or saved.\n\n"
                            u"Do you want to replace it? Choose No to save the document under another name."),
                         {path});
    // No is the default button, so a careless Enter doesn't replace the file.
    const int answer = MessageBoxW(dialogOwner(), question.c_str(), tr(activity().type.name),
                                   MB_YESNOCANCEL | MB_ICONEXCLAMATION | MB_DEFBUTTON2);
    if (answer == IDNO && goesOn())
        output = OutputFile(askForDocumentFile(dialogOwner(), true, path));
    if (answer == IDCANCEL || output.path.empty() || !goesOn())
        return cancelOutput();
    return saveTo(std::move(output));
}

// In the document's order. Each of the run's other pages gets a warning.
store::PageList WorkflowRun::pagesWithText() {
    store::PageList pages;
    // Pages that have been removed go first, as sorting needs the place of each page in the
    // document. Those without text stay until the warnings are given, so that these come in page
    // order too.
    std::ranges::copy_if(plan.pages, std::back_inserter(pages), [&](const auto& page) { return has(page); });
    std::ranges::sort(pages, {}, [&](const auto& page) { return model.data.indexOf(*page); });
    for (const auto& page : pages)
        if (!page->text) {
            beginItem(*page);
            note(WFSEVERITY_WARNING, tr(u"The page is not recognized and was left out."));
        } else if (LLEHasRedactionMarks(*page->text)) {
            beginItem(*page);
            note(WFSEVERITY_WARNING, tr(u"Text that is marked for redaction is not redacted yet and stays "
                                        u"readable in the output."));
        }
    // Keeps what is noted next from being filed under the last page that got a warning.
    endItem();
    std::erase_if(pages, [](const auto& page) { return !page->text; });
    return pages;
}

// The host's path is taken as it is. One from a workflow file, which may come from anywhere, gets the
// format's extension, so that it can't replace a file of another kind. Nothing for a path that doesn't tell
// where to write, which is a failure then.
std::optional<OutputFile> WorkflowRun::givenOutput(const std::u16string& extension, const PageSet& pages) {
    // Callers must tell two kinds of nothing apart. An empty optional means that the failure is
    // already reported and the step is over; an OutputFile with an empty path means that no file
    // was named and the caller may ask for one.
    if (!plan.output.empty())
        return OutputFile(plan.output);
    const std::u16string named = activity().text(SP_OUTPUTFILE);
    const bool isFixed = !named.empty() && workflow->kind == WFKIND_FILE;
    if (isFixed && !(platform::isAbsolutePath(named) && namesFile(named))) {
        fail(E_INVALIDARG,
             platform::format(tr(u"\"%s\" is not a complete path. Please change the workflow so "
                                 u"that it names a folder and a file."),
                              {named}));
        return {};
    }
    // With the extension .rtf, D:\out\letter becomes D:\out\letter.rtf, and D:\out\run.exe becomes
    // D:\out\run.exe.rtf.
    const std::u16string path = named.empty() || hasExtension(named, extension) ? named : named + extension;
    if (!isFixed)
        return OutputFile(path);
    // Tells steps apart that name the same file: the first gets 0, the second 1. Without this
    // number in the key they would share one record, and the second would take the first one's
    // output for its own earlier one.
    const auto stepsWithSameName =
        std::count_if(workflow->activities.begin(), workflow->activities.begin() + ptrdiff_t(step),
                      [&](const auto& earlier) { return earlier->text(SP_OUTPUTFILE) == named; });
    OutputFile::Written& last = record.written[{workflow->path, path, size_t(stepsWithSameName)}];
    const std::u16string& own = model.data.file;
    // A document that was opened from the named file, or from the one this step wrote last, is
    // saved as its own file and not as a fresh output.
    if (extension == DOCUMENT_EXTENSION && !own.empty() &&
        (platform::samePath(own, path) || platform::samePath(own, last.path)))
        return OutputFile::own(own, path);
    return OutputFile::fixed(path, last, pages);
}

// A text that isn't where the workflow says would not be found.
void WorkflowRun::rememberOutput(const OutputFile& output, const platform::FileStamp& stamp,
                                 const PageSet& pages) {
    plan.output.clear(); // a later step writes where the workflow says
    output.remember(stamp, pages);
    if (output.isElsewhere())
        note(WFSEVERITY_NOTICE,
             platform::format(tr(u"Written as %s, since there was another file of that name."),
                              {platform::fileName(output.path)}));
}

// Without an extension, which follows the type that the user chooses.
std::u16string WorkflowRun::proposedName() const {
    // The document's file goes before the source of the run's first page, and the title comes
    // last. The title isn't split like a path, so a dot in it cuts nothing off.
    std::u16string source = model.data.file;
    if (source.empty() && !plan.pages.empty() && platform::isAbsolutePath(plan.pages[0]->sourceFile))
        source = plan.pages[0]->sourceFile; // none for a page from the clipboard
    return fileNameFor(source.empty() ? model.data.title : platform::splitPath(source).name);
}
