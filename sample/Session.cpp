#include "sample/Session.h"

#include "sample/Settings.h"

namespace {

constexpr LPCWSTR languageSetting = u"Language";
constexpr LONG english = 0;

} // namespace

Session::Session() : application(CreateHostApplication()), document(CreateHostDocument(application)) {
    CComPtr<IUnknown> root;
    CComQIPtr<IRootAccess>(application)->GetRoot(&root);
    CComQIPtr<HM::IHollowmere>(root)->GetPropertyStore(&properties);
    properties->PutString(HM::PROP_APPNAME, u"Lumeric");
    setProperty(HM::PROP_UILANGUAGE, Language());
    document->GetWorkflowHost(&workflow);
    StoreOf(document)->setThumbnails({150, 190}, RGB(255, 255, 255));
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
    StoreOf(document)->settingsChanged(HM::CD_UILANGUAGE);
}

void Session::Run(LONG step, LONG pages) {
    if (FAILED(workflow->SelectStep(step, nullptr, nullptr)))
        return;
    workflow->SelectPages(pages, 0);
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
