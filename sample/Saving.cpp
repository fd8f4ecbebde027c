#include "sample/Saving.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "sample/Dialogs.h"
#include "toolkit/framework/workflow/Description.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/Hosting.h"

#include <algorithm>

using platform::tr;

namespace {

bool saveTo(HWND owner, IHDocument* document, const std::u16string& path) {
    const CComPtr<IWFHandler> workflow = WorkflowOf(document);
    if (FAILED(workflow->SelectStep(STEP_SAVE, nullptr, nullptr))) {
        Tell(owner,
             tr(u"The document cannot be saved while a workflow is running. Stop the workflow first."));
        return false;
    }
    workflow->SetOutput(CComBSTR(path.c_str()), nullptr);
    return SUCCEEDED(workflow->Execute(EXECUTE));
}

bool isBeingSaved(IHDocument* document) {
    const CComPtr<IWFHandler> workflow = WorkflowOf(document);
    VARIANT_BOOL running = VARIANT_FALSE;
    CComPtr<HM::IWFDescription> description;
    workflow->IsRunning(&running);
    workflow->GetWorkflow(&description);
    const auto& steps = HM::Description::of(description)->activities;
    return running && std::ranges::any_of(steps, [&](const auto& step) {
               return step->type.code == HM::WF_SAVE && (step->state == HM::ACT_WORKING || steps.size() == 1);
           });
}

// The run may ask or report meanwhile. The window takes no input, so nothing else can begin.
void waitForSaving(HWND owner, IHDocument* document) {
    const HWND focus = GetFocus();
    MSG message{};
    while (isBeingSaved(document)) {
        EnableWindow(owner, FALSE); // a message box has enabled it again
        if (GetMessageW(&message, nullptr, 0, 0) <= 0) {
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

bool SaveDocument(HWND owner, IHDocument* document) {
    const std::u16string file = StoreOf(document)->data.file;
    return file.empty() ? SaveDocumentAs(owner, document) : saveTo(owner, document, file);
}

bool SaveDocumentAs(HWND owner, IHDocument* document) {
    const store::Document& data = StoreOf(document)->data;
    const std::u16string path =
        HM::askForDocumentFile(owner, true, data.file.empty() ? HM::fileNameFor(data.title) : data.file);
    return !path.empty() && saveTo(owner, document, path);
}

bool MayDrop(HWND owner, IHDocument* document) {
    const store::Document& data = StoreOf(document)->data;
    if (isBeingSaved(document))
        waitForSaving(owner, document);
    if (!data.modified || data.count() == 0)
        return true;
    const std::u16string question =
        platform::format(tr(u"Do you want to save the changes to \"%s\"?"), {data.title.c_str()});
    const int answer = Tell(owner, question, MB_YESNOCANCEL | MB_ICONEXCLAMATION);
    if (answer != IDYES || !SaveDocument(owner, document))
        return answer == IDNO;
    waitForSaving(owner, document);
    return !data.modified;
}

void GiveUp(IHDocument* document) {
    WorkflowOf(document)->Stop();
    StoreOf(document)->data.modified = false;
}
