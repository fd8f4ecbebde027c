/*
 * Finds out which language a document asks for and exchanges the resource module from which the
 * library takes its texts. FollowUILanguage compares the document's setting with the language in
 * use and calls LoadUIResourceModule only when they differ. UseUIResourceModule then makes the new
 * module current for MFC and ATL alike. The state they share, m_nUILanguage, is a row of
 * UI_LANGUAGES and not a language id.
 */
#include "frame/control/UIResource.h"

#include "frame/control/LumericModule.h"
#include "frame/control/UILanguageTypes.h"

#include <iterator>
#include <string_view>

BOOL CLumericModule::LoadUIResourceModule(UINT langId) {
    // AfxSetResourceHandle acts on the current module state, so the library's own must be current
    // here.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    for (int i = 0; i < int(std::size(UI_LANGUAGES)); ++i) {
        if (UINT(UI_LANGUAGES[i].id) != langId)
            continue;
        if (i == m_nUILanguage)
            return TRUE;
        const HINSTANCE module = LoadLibrary(GetLibraryFolder() + UI_LANGUAGES[i].module);
        // If the module can't be loaded, the former one stays in use.
        if (module)
            UseUIResourceModule(i, module);
        return module != nullptr;
    }
    return FALSE;
}

void CLumericModule::FreeUIResourceModule() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    UseUIResourceModule(-1, nullptr);
}

// The old module is freed last, so that there is always one to load texts from.
void CLumericModule::UseUIResourceModule(int language, HINSTANCE module) {
    AfxSetResourceHandle(module);
    _AtlBaseModule.SetResourceInstance(module);
    m_nUILanguage = language;
    if (const HINSTANCE former = std::exchange(m_hUIResource, module))
        FreeLibrary(former);
}

UINT CLumericModule::GetUILangID() const {
    // UINT(-1) means that no module is loaded.
    return m_nUILanguage < 0 ? UINT(-1) : UINT(UI_LANGUAGES[m_nUILanguage].id);
}

LONG FollowUILanguage(HM::IHollowmere* root) {
    LONG language = 0;
    HM::IP<HM::IPropertyStore> store;
    if (root && SUCCEEDED(root->GetPropertyStore(store.Out())) && store)
        store->GetLong(HM::PROP_UILANGUAGE, &language);
    if (GetLumericModule().GetUILangID() != UINT(language))
        GetLumericModule().LoadUIResourceModule(UINT(language));
    return language;
}

bool IsUILangChange(HM::_IEvent* event) {
    HM::IP<HM::IDSVar> sender, type;
    const char* name = nullptr;
    LONG change = -1;
    return event && SUCCEEDED(event->GetEventParam(HM::EPN_SENDERNAME, sender.Out())) &&
           SUCCEEDED(sender->GetString(&name)) && std::string_view(name) == HM::SENDER_DOCUMENT &&
           SUCCEEDED(event->GetEventParam(HM::EPN_CHANGETYPE, type.Out())) &&
           SUCCEEDED(type->GetLong(&change)) && change == HM::CD_UILANGUAGE;
}
