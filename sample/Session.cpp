#include "sample/Session.h"

#include "platform/core/Text.h"
#include "sample/Settings.h"
#include "toolkit/host/Documents.h"

namespace {

constexpr LPCWSTR languageSetting = u"Language";
constexpr LONG english = 0;

} // namespace

Session::Session() : application(CreateHostApplication()) {
    CComPtr<IUnknown> root;
    CComQIPtr<IRootAccess>(application)->GetRoot(&root);
    CComQIPtr<HM::IHollowmere>(root)->GetPropertyStore(&properties);
    properties->PutString(HM::PROP_APPNAME, u"Lumeric");
    setProperty(HM::PROP_UILANGUAGE, Language());
    NewDocument();
}

void Session::NewDocument() {
    CComPtr<IDispatch> added;
    if (FAILED(CComQIPtr<IDocuments>(application)->Add(&added)))
        return;
    const CComQIPtr<IHDocument> made(added);
    CString title;
    title.Format(u"Document %d", ++documentsMade);
    made->put_Title(CComBSTR(title));
    StoreOf(made)->setThumbnails({150, 190}, RGB(255, 255, 255));
    made->put_Active(VARIANT_TRUE);
    Follow(made);
}

void Session::Follow(IHDocument* active) {
    document = active;
    workflow.Release();
    document->GetWorkflowHost(&workflow);
}

std::vector<CComPtr<IHDocument>> Session::Documents() const {
    const CComQIPtr<IDocuments> collection(application);
    std::vector<CComPtr<IHDocument>> all;
    for (CComPtr<IDispatch> item; SUCCEEDED(collection->get_Item(LONG(all.size()), &item)); item.Release())
        all.push_back(CComQIPtr<IHDocument>(item));
    return all;
}

void Session::setProperty(const char* name, LONG value) {
    if (properties->SetLong(name, value) != S_OK)
        properties->AddLong(name, value);
}

void Session::SetWindow(HWND window) {
    setProperty(HM::PROP_APPWINDOW, LONG(reinterpret_cast<intptr_t>(window)));
}

LONG Session::Language() const { return ReadSetting(languageSetting, english); }

void Session::SetLanguage(LONG language) {
    WriteSetting(languageSetting, language);
    setProperty(HM::PROP_UILANGUAGE, language);
    for (const auto& each : Documents())
        StoreOf(each)->settingsChanged(HM::CD_UILANGUAGE);
}

void Session::Run(LONG step, LONG pages) {
    if (FAILED(workflow->SelectStep(step, nullptr, nullptr)))
        return;
    workflow->SelectPages(pages, 0);
    workflow->SetParam(CComBSTR(CString(HM::SP_CONVERTER)), CComVariant(exportFormat), 0);
    workflow->SetMode(step == STEP_OPEN ? MODE_REPLACEDOCUMENT : 0);
    workflow->Execute(EXECUTE);
}

void Session::RunFile(LPCWSTR path) {
    if (SUCCEEDED(workflow->Load(CComBSTR(path), 0)))
        workflow->Execute(EXECUTE);
}

void Session::Stop() { workflow->Stop(); }

bool Session::IsRunning() const {
    VARIANT_BOOL running = VARIANT_FALSE;
    workflow->IsRunning(&running);
    return running != VARIANT_FALSE;
}

bool Session::HasPages() const {
    CComPtr<IPages> pages;
    LONG count = 0;
    return SUCCEEDED(document->GetPages(&pages)) && SUCCEEDED(pages->get_Count(&count)) && count > 0;
}
