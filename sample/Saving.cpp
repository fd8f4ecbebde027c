/*
 * Saves a document by running a one-step request on its own workflow, and decides whether a
 * document may be dropped. Since writing goes on in the background, the state of that workflow is
 * what tells whether a file is still being written. MayDrop and GiveUp therefore pump messages
 * until the writing is over before they judge or stop anything. Typing is ended first where a note
 * in progress has to count as part of the document.
 */
#include "sample/Saving.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "sample/Dialogs.h"
#include "sample/UnsavedWork.h"
#include "toolkit/framework/workflow/Description.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/Hosting.h"

#include <algorithm>

using platform::tr;

namespace {

// The result is preset, so a call that fails without writing to it counts as not running.
bool isRunning(IHDocument* document) {
    VARIANT_BOOL running = VARIANT_FALSE;
    WorkflowOf(document)->IsRunning(&running);
    return running;
}

// Whether such a step is at work, or alone and about to be.
bool isAtWork(IHDocument* document, std::initializer_list<LONG> kinds) {
    CComPtr<HM::IWFDescription> description;
    WorkflowOf(document)->GetWorkflow(&description);
    const auto& steps = HM::Description::of(description)->activities;
    // The second case covers a run that has begun while its single step isn't yet marked as
    // working. In a run of three steps, a waiting save doesn't count until its turn comes.
    return isRunning(document) && std::ranges::any_of(steps, [&](const auto& step) {
               return std::ranges::count(kinds, step->type.code) > 0 &&
                      (step->state == HM::ACT_WORKING || steps.size() == 1);
           });
}

bool isBeingSaved(IHDocument* document) { return isAtWork(document, {HM::WF_SAVE}); }
bool isWritingAFile(IHDocument* document) { return isAtWork(document, {HM::WF_SAVE, HM::WF_EXPORT}); }

bool maySave(HWND owner, IHDocument* document) {
    const bool running = isRunning(document);
    if (running)
        Tell(owner,
             tr(u"The document cannot be saved while a workflow is running. Stop the workflow first."));
    return !running;
}

bool saveTo(HWND owner, IHDocument* document, const std::u16string& path) {
    if (!maySave(owner, document))
        return false;
    const CComPtr<IWFHandler> workflow = WorkflowOf(document);
    workflow->SelectStep(STEP_SAVE, nullptr, nullptr);
    workflow->SetOutput(CComBSTR(path.c_str()), nullptr);
    // Success means that the run has started, not that the file is complete.
    return SUCCEEDED(workflow->Execute(EXECUTE));
}

// The run may ask or report meanwhile. The window takes no input, so nothing else can begin.
void waitForFiles(HWND owner, IHDocument* document) {
    if (!isWritingAFile(document))
        return;
    // A disabled window can't keep the focus, so it is noted here and given back after the loop.
    const HWND focus = GetFocus();
    MSG message{};
    while (isWritingAFile(document)) {
        EnableWindow(owner, FALSE); // a message box has enabled it again
        if (GetMessageW(&message, nullptr, 0, 0) <= 0) {
            // The quit message has been taken from the queue by this loop. It is posted again so
            // that the outer message loop ends too.
            PostQuitMessage(int(message.wParam));
            break;
        }
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
    EnableWindow(owner, TRUE);
    SetFocus(focus);
}

} // namespace

void EndTyping() {
    const HWND focus = GetFocus();
    // Taking the focus away notifies the field before SetFocus returns, so the note has been
    // handed over by the next line. If the field has gone by then, its parent gets the focus.
    SetFocus(nullptr);
    SetFocus(IsWindowVisible(focus) ? focus : GetParent(focus));
}

bool SaveDocument(HWND owner, IHDocument* document) {
    EndTyping();
    if (isBeingSaved(document))
        return false;
    const std::u16string file = StoreOf(document)->data.file;
    return file.empty() ? SaveDocumentAs(owner, document) : saveTo(owner, document, file);
}

bool SaveDocumentAs(HWND owner, IHDocument* document) {
    // Asked before the dialog, to spare the person a useless choice of name. saveTo asks again,
    // because a workflow may start while the dialog is open.
    if (!maySave(owner, document))
        return false;
    const store::Document& data = StoreOf(document)->data;
    const std::u16string path =
        HM::askForDocumentFile(owner, true, data.file.empty() ? HM::fileNameFor(data.title) : data.file);
    return !path.empty() && saveTo(owner, document, path);
}

bool MayDrop(HWND owner, IHDocument* document) {
    EndTyping();
    waitForFiles(owner, document);
    const bool isLost = HasLostItsFile(document);
    if (!isLost && !HasUnsavedChanges(document))
        return true;
    const store::Document& data = StoreOf(document)->data;
    const std::u16string question = platform::format(
        isLost ? tr(u"The pages of \"%s\" were not found in the file %s. Do you want to save them?")
               : tr(u"Do you want to save the changes to \"%s\"?"),
        {data.title.c_str(), data.file.c_str()});
    const int answer = Tell(owner, question, MB_YESNOCANCEL | MB_ICONEXCLAMATION);
    // No gives true and Cancel gives false. Yes gives false here if the save didn't start, so the
    // document is kept.
    if (answer != IDYES || !SaveDocument(owner, document))
        return answer == IDNO;
    // The save has merely been started, so its outcome can't be judged until the file is written.
    waitForFiles(owner, document);
    return !HasUnsavedChanges(document);
}

void GiveUp(HWND owner, IHDocument* document) {
    waitForFiles(owner, document); // its workflow went on while the person was asked
    // Stopping comes after the wait, as it could otherwise cut off a file halfway.
    WorkflowOf(document)->Stop();
    store::Document& data = StoreOf(document)->data;
    data.modified = false;
    data.stamp = {}; // nor does it matter any more what its file holds
    ForgetUnsavedWork(data);
}
