#include "toolkit/host/Hosting.h"

#include "platform/com/Arrays.h"
#include "platform/user/Message.h"
#include "toolkit/framework/workflow/Description.h"
#include "toolkit/host/Documents.h"
#include "toolkit/host/HostObjects.h"

#include <algorithm>

// By another document or program, with other pages.
static bool isFileReplaced(const store::Document& document) {
    const platform::FileStamp present = platform::stampOf(document.file);
    return document.stamp && present && present != document.stamp;
}

bool HasUnsavedChanges(IHDocument* document) {
    const store::Document& data = StoreOf(document)->data;
    return data.count() > 0 && (data.modified || isFileReplaced(data));
}

CComPtr<IWFHandler> WorkflowOf(IHDocument* document) {
    CComPtr<IWFHandler> workflow;
    document->GetWorkflowHost(&workflow);
    return workflow;
}

CComVariant PathList(std::span<const std::u16string> paths) {
    CComVariant list;
    list.vt = VT_ARRAY | VT_BSTR;
    list.parray = SafeArrayCreateVector(VT_BSTR, 0, ULONG(paths.size()));
    for (LONG index = 0; index < LONG(paths.size()); ++index)
        SafeArrayPutElement(list.parray, &index, CComBSTR(paths[size_t(index)].c_str()).m_str);
    return list;
}

static CComPtr<HM::Description> latestRunOf(IWFHandler& workflow) {
    CComPtr<HM::IWFDescription> description;
    workflow.GetWorkflow(&description);
    return HM::Description::of(description);
}

std::u16string ErrorsOf(IWFHandler& workflow) {
    const CComPtr<HM::Description> run = latestRunOf(workflow);
    std::u16string lines;
    for (const HM::WorkResult& result : run->results)
        if (result.severity != HM::WFSEVERITY_INFO)
            lines += (result.object.empty() ? result.action : result.object) + u": " + result.message + u'\n';
    return lines;
}

bool EndedWell(IWFHandler& workflow) {
    const CComPtr<HM::Description> run = latestRunOf(workflow);
    const auto isGood = [](const auto& result) { return (result.severity & HM::WFSEVERITY_INFO) != 0; };
    const auto isDone = [](const auto& step) { return step->state == HM::ACT_DONE && !step->interrupted; };
    return !run->activities.empty() && std::ranges::all_of(run->results, isGood) &&
           std::ranges::all_of(run->activities, isDone);
}

// Each control posts the news of its document to itself, by such a message. They would follow only once the
// host takes messages.
static void deliverSettingsChanges() {
    for (const LPCWSTR name :
         {u"CTvc::MSG_DOCUMENTCDCHANGE", u"CDmc::MSG_DOCUMENTCDCHANGE", u"CIvc::MSG_DOCUMENTCDCHANGE",
          u"CTec::MSG_DOCUMENTCDCHANGE", u"CWfvc::MSG_DOCUMENTCDCHANGE"}) {
        const UINT number = RegisterWindowMessageW(name);
        for (MSG message; PeekMessageW(&message, nullptr, number, number, PM_REMOVE);) {
            if (message.message == WM_QUIT) // passes every filter
                return PostQuitMessage(int(message.wParam));
            DispatchMessageW(&message);
        }
    }
}

// Documents look it up in the application's root, and tell their controls.
void SetUserLanguage(IHApplication* application, LONG language) {
    CComPtr<IUnknown> root;
    CComPtr<HM::IPropertyStore> properties;
    CComQIPtr<IRootAccess>(application)->GetRoot(&root);
    CComQIPtr<HM::IHollowmere>(root)->GetPropertyStore(&properties);
    if (properties->SetLong(HM::PROP_UILANGUAGE, language) != S_OK)
        properties->AddLong(HM::PROP_UILANGUAGE, language);
    CComPtr<IDocuments> documents;
    application->GetDocuments(&documents);
    LONG index = 0;
    for (CComPtr<IDispatch> each; SUCCEEDED(documents->get_Item(index++, &each)); each.Release())
        StoreOf(CComQIPtr<IHDocument>(each))->settingsChanged(HM::CD_UILANGUAGE);
    deliverSettingsChanges();
}
