#include "sample/Saving.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "sample/Dialogs.h"
#include "sample/Runs.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/host/HostObjects.h"

using platform::tr;

namespace {

bool saveTo(HWND owner, IHDocument* document, const std::u16string& path, LONG execution) {
    const CComPtr<IWFHandler> workflow = WorkflowOf(document);
    if (FAILED(workflow->SelectStep(STEP_SAVE, nullptr, nullptr))) {
        Tell(owner,
             tr(u"The document cannot be saved while a workflow is running. Stop the workflow first."));
        return false;
    }
    workflow->SetOutput(CComBSTR(path.c_str()), nullptr);
    if (workflow->Execute(execution) == S_OK)
        return true;
    Tell(owner, ErrorsOf(*workflow));
    return false;
}

} // namespace

bool SaveDocument(HWND owner, IHDocument* document, LONG execution) {
    const std::u16string file = StoreOf(document)->data.file;
    return file.empty() ? SaveDocumentAs(owner, document, execution)
                        : saveTo(owner, document, file, execution);
}

bool SaveDocumentAs(HWND owner, IHDocument* document, LONG execution) {
    const store::Document& data = StoreOf(document)->data;
    const std::u16string path =
        HM::askForDocumentFile(owner, true, data.file.empty() ? HM::fileNameFor(data.title) : data.file);
    return !path.empty() && saveTo(owner, document, path, execution);
}

bool MayDrop(HWND owner, IHDocument* document) {
    const store::Document& data = StoreOf(document)->data;
    if (!data.modified || data.count() == 0)
        return true;
    const std::u16string question =
        platform::format(tr(u"Do you want to save the changes to \"%s\"?"), {data.title.c_str()});
    const int answer = Tell(owner, question, MB_YESNOCANCEL | MB_ICONEXCLAMATION);
    return answer == IDNO || (answer == IDYES && SaveDocument(owner, document, EXECUTE_AND_WAIT));
}

void GiveUp(IHDocument* document) {
    WorkflowOf(document)->Stop();
    StoreOf(document)->data.modified = false;
}
