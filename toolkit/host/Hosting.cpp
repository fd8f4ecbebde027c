/*
 * Helpers for a host program, written against the document and workflow interfaces and the records
 * behind them. They tell whether closing a document would lose pages, sum up its latest run and
 * change the language. The questions about files and runs change nothing. SetUserLanguage writes
 * to the application's root first, then notifies each document, and finally delivers the messages
 * that the controls posted to themselves.
 */
#include "toolkit/host/Hosting.h"

#include "platform/com/Arrays.h"
#include "platform/user/Message.h"
#include "toolkit/framework/workflow/Description.h"
#include "toolkit/host/Documents.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/support/CompoundFile.h"

#include <algorithm>
#include <chrono>
#include <future>
#include <system_error>
#include <thread>

// A network share or a memory stick may take long to answer, or never do. So a thread of its own asks.
bool HasLostItsFile(IHDocument* document) {
    constexpr std::chrono::seconds patience{2};
    const store::Document& data = StoreOf(document)->data;
    // Without pages, or without a stamp to compare with, there is nothing to lose.
    if (data.count() == 0 || !data.stamp)
        return false;
    // The task has copies of the path and the stamp, since it may still be running when this
    // function has returned and the document has ended. A future from std::async would wait for it
    // in its destructor; this one doesn't.
    std::packaged_task<bool()> look([file = data.file, known = data.stamp] {
        // An equal stamp settles it without opening the file. Otherwise the stamp inside the file
        // decides, so a file whose outer stamp alone has changed isn't lost.
        return platform::stampOf(file) == known ||
               toolkit::CompoundReader(file).stamp().hasSameContents(known);
    });
    std::future<bool> isThere = look.get_future();
    try {
        std::thread(std::move(look)).detach();
    } catch (const std::system_error&) { // no room for another thread
        // If nobody can ask, the file counts as lost, and the host treats the pages as unsaved.
        return true;
    }
    return isThere.wait_for(patience) != std::future_status::ready || !isThere.get();
}

bool HasUnsavedChanges(IHDocument* document) {
    const store::Document& data = StoreOf(document)->data;
    // The disk is asked only if the document isn't known to be modified, which spares the wait of
    // up to two seconds.
    return (data.modified && data.count() > 0) || HasLostItsFile(document);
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
    // SafeArrayPutElement stores a copy of the string, so the temporary may free its own.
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
    // Tests a bit where ErrorsOf compares the whole value: a severity of WFSEVERITY_INFO with a
    // further bit is listed there, yet counts as good here.
    const auto isGood = [](const auto& result) { return (result.severity & HM::WFSEVERITY_INFO) != 0; };
    const auto isDone = [](const auto& step) { return step->state == HM::ACT_DONE && !step->interrupted; };
    // all_of is true for an empty list, so a workflow without activities has to be excluded first.
    return !run->activities.empty() && std::ranges::all_of(run->results, isGood) &&
           std::ranges::all_of(run->activities, isDone);
}

// Each control posts the news of its document to itself, by such a message. They would follow only once the
// host takes messages.
static void deliverSettingsChanges() {
    for (const LPCWSTR name :
         {u"CTvc::MSG_DOCUMENTCDCHANGE", u"CDmc::MSG_DOCUMENTCDCHANGE", u"CIvc::MSG_DOCUMENTCDCHANGE",
          u"CTec::MSG_DOCUMENTCDCHANGE", u"CWfvc::MSG_DOCUMENTCDCHANGE"}) {
        // The same name gives the same number everywhere in the session, so this finds what the
        // controls have posted.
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
    // Any answer but S_OK is taken to mean that the property isn't there yet, so it is added.
    if (properties->SetLong(HM::PROP_UILANGUAGE, language) != S_OK)
        properties->AddLong(HM::PROP_UILANGUAGE, language);
    CComPtr<IDocuments> documents;
    application->GetDocuments(&documents);
    LONG index = 0;
    // The loop ends at the first index that get_Item refuses. The pointer is emptied after each
    // round, because get_Item overwrites it without releasing the old one.
    for (CComPtr<IDispatch> each; SUCCEEDED(documents->get_Item(index++, &each)); each.Release())
        StoreOf(CComQIPtr<IHDocument>(each))->settingsChanged(HM::CD_UILANGUAGE);
    deliverSettingsChanges();
}
