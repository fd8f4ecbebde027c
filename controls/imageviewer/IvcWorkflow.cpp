// What the view asks of the host's workflow: whether it is idle, and to recognise, preprocess or export the
// page. Without a host document there is no workflow.
#include "controls/imageviewer/Ivc.h"
#include "frame/control/HostCall.h"
#include "toolkit/framework/StepNames.h"

#include <functional>

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// ---- its state --------------------------------------------------------------------------------------------

LRESULT CIvc::OnIsWorkflowInactive(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Ivc.OnIsWorkflowInactive.");
    // Starts as running, so that a call that fails to fill it in makes the answer 0: the view then
    // takes the workflow for busy and not for idle.
    VARIANT_BOOL running = VARIANT_TRUE;
    CallHost(m_pWFHost, &IWFHandler::IsRunning, &running);
    return running != VARIANT_TRUE;
}

// wParam is the page. Without a workflow state to ask, having a document open is enough for zones
// to be worked on.
LRESULT CIvc::OnIsPageInZoning(UINT, WPARAM wParam, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Ivc.OnIsPageInZoning.");
    if (!m_pWFState)
        return m_document.GetRoot() != nullptr;
    CComVariant task;
    LONG state = 0;
    CallHost(m_pWFState, &IWFProcInfo::GetPageState, LONG(wParam), &task, &state);
    // The type is tested first, because the variant stays empty if the call fails, and its number
    // would mean nothing. The page state is fetched only because the call demands a place for it.
    return task.vt == VT_I4 && task.lVal == PAGETASK_ZONING;
}

// ---- running a step of it ---------------------------------------------------------------------------------

namespace {

using CCall = std::function<HRESULT(IWFHandler& workflow)>;

// This function and the next four only prepare a call. Nothing happens until Run invokes what they
// return, so a handler can write its steps as a list in the order they are to happen.
CCall ClearParams() {
    return [](IWFHandler& workflow) { return workflow.ClearParams(); };
}
// The value is copied into the prepared call, but the name is kept as a pointer and has to live
// until Run is done.
CCall SetParam(const char* name, const CComVariant& value) {
    return [=](IWFHandler& workflow) { return workflow.SetParam(CComBSTR(CString(name)), value, 0); };
}
CCall SelectStep(LONG kind) {
    return [=](IWFHandler& workflow) { return workflow.SelectStep(kind, nullptr, nullptr); };
}
CCall SetPage(LONG page) {
    return [=](IWFHandler& workflow) { return workflow.SetPage(page); };
}
CCall Execute(LONG how) {
    return [=](IWFHandler& workflow) { return workflow.Execute(how); };
}

// One call after the other until one fails.
HRESULT Run(const CComPtr<IHDocument>& document, CComPtr<IWFHandler>& workflow,
            std::initializer_list<CCall> calls) {
    // If the workflow can't be had, this failure is the result and none of the calls is made. The
    // pointer is the caller's variable, so that it can still use the workflow after Run has
    // returned.
    HRESULT result = CallHost(document, &IHDocument::GetWorkflowHost, &workflow);
    for (const CCall& call : calls)
        if (SUCCEEDED(result))
            result = call(*workflow);
    return result;
}

} // namespace

// Recognises the page in wParam and waits for the end. ClearParams precedes the first SetParam,
// since it would otherwise wipe what was just set. The result is 0 for success and 1 for failure.
LRESULT CIvc::OnExecuteRecognize(UINT, WPARAM wParam, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Ivc.OnExecuteRecognize.");
    CComPtr<IWFHandler> workflow;
    return FAILED(
        Run(m_document.GetDocument(), workflow,
            {ClearParams(), SetParam(HM::SP_RECOGNISEAGAIN, true), SetParam(HM::SP_PROOFREADNEXT, false),
             SelectStep(STEP_RECOGNIZE), SetPage(LONG(wParam)), Execute(EXECUTE_AND_WAIT)}));
}

// Works on the selected pages instead of one given page, and starts the step with EXECUTE, not
// EXECUTE_AND_WAIT. It returns the HRESULT itself, where recognition and export return 0 or 1.
LRESULT CIvc::OnExecutePreprocess(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Ivc.OnExecutePreprocess.");
    CComPtr<IWFHandler> workflow;
    const HRESULT result =
        Run(m_document.GetDocument(), workflow,
            {ClearParams(), SelectStep(STEP_PREPROCESS), SetParam(HM::SP_PREPROCESSMANUAL, true),
             SetParam(HM::SP_PREPROCESSTEMPLATE, u""),
             [](IWFHandler& handler) { return handler.SelectPages(PAGES_SELECTED, 0); }, Execute(EXECUTE)});
    // Done after a failure too, as some parameters may have been set by then. The pointer is null
    // if the workflow couldn't be had at all.
    if (workflow)
        workflow->ClearParams(); // they aren't meant for the next step
    return result;
}

// wParam points to the sender's CExportRequest. The calls may refer to it without a copy because
// Run makes them all before this function returns, so the message has to be sent, not posted.
LRESULT CIvc::OnExecuteExport(UINT, WPARAM wParam, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Ivc.OnExecuteExport.");
    const auto& request = *reinterpret_cast<const CExportRequest*>(wParam);
    CComPtr<IWFHandler> workflow;
    return FAILED(
        Run(m_document.GetDocument(), workflow,
            {SelectStep(STEP_EXPORT), [](IWFHandler& handler) { return handler.SetMode(MODE_KEEPSTATES); },
             ClearParams(), SetParam(HM::SP_CONVERTER, request.strConverter.GetString()),
             SetParam(HM::SP_FORMATLEVEL, request.nFormatLevel), SetParam(HM::SP_LAUNCH, false),
             SetPage(request.nPage),
             [&](IWFHandler& handler) {
                 return handler.SetOutput(CComBSTR(request.strFile), CComBSTR(request.strConverter));
             },
             Execute(EXECUTE_AND_WAIT)}));
}

// wParam points to the template's name. CComVariant makes its own copy of the string for the
// event.
LRESULT CIvc::OnTemplateAdded(UINT, WPARAM wParam, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Ivc.OnTemplateAdded.");
    Fire_ResourceCreated(RES_TYPE_PREPROCESSTEMPLATE, CComVariant(reinterpret_cast<LPCWSTR>(wParam)));
    return 0;
}
