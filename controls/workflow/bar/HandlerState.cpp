/*
 * Takes a snapshot of a handler when constructed, and later answers questions about steps and
 * waiting from the objects it kept.
 */
#include "controls/workflow/bar/HandlerState.h"

CHandlerState::CHandlerState(const CComPtr<IWFHandler> pHandler) {
    // The process information is fetched first, so it may be there without a workflow. GetSteps is
    // then empty, while WaitsForUser can still answer.
    if (!pHandler || FAILED(pHandler->GetProcInfo(&info)) || FAILED(pHandler->GetWorkflow(&workflow)))
        return;
    info->GetState(&state);
    workflow->GetKind(&kind);
    workflow->GetSubKind(&subKind);
    CComBSTR text;
    if (SUCCEEDED(workflow->GetPath(&text)))
        path = text.m_str;
    if (SUCCEEDED(workflow->GetName(&text)))
        name = text.m_str;
}

std::vector<CHandlerState::Step> CHandlerState::GetSteps() const {
    std::vector<Step> steps;
    LONG count = 0;
    if (workflow)
        workflow->GetStepCount(&count);
    for (LONG i = 0; i < count; ++i) {
        LONG id = 0, activity = 0;
        CComBSTR type;
        // A step that can't be read ends the list; the ones before it are kept.
        if (FAILED(workflow->GetStep(i, &id, &type, &activity)))
            break;
        steps.push_back({activity, type.m_str});
    }
    return steps;
}

bool CHandlerState::WaitsForUser(LONG stepOrAny) const {
    VARIANT_BOOL waits = VARIANT_FALSE;
    return info && SUCCEEDED(info->GetStepFlag(stepOrAny, &waits)) && waits == VARIANT_TRUE;
}
