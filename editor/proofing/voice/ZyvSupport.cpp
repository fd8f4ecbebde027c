/*
 * Registers with the dictation product through COM and passes on what its sinks hear. Initialize
 * connects the engine, the dictation sink and the menu; Start then fills the menu and turns the
 * dictation mode on, Stop turns the mode off, and Release undoes the rest. Both sinks report
 * through Tell to the virtual OnResult, where the first character tells the kind of text.
 * CProofZyvSupport turns that into posted messages, so the dialog handles them in its own message
 * loop.
 */
#include "editor/proofing/voice/ZyvSupport.h"

#include "editor/proofing/voice/VoiceMessages.h"
#include "frame/control/Platform.h"
#include "platform/user/Window.h"

namespace {

constexpr WORD FIRST_NEW_VERSION = 8, MENU_LANGUAGE = 0x409;
constexpr DWORD FIRST_COMMAND = 100;

template <class Interface>
HRESULT CreateProductObject(REFCLSID clsid, CComPtr<Interface>& pObject) {
    return CoCreateInstance(clsid, nullptr, CLSCTX_ALL, __uuidof(Interface),
                            reinterpret_cast<void**>(&pObject));
}

// If the version can't be read, the product counts as an older one.
bool IsNewProduct() {
    CComPtr<IVytVersion> pVersion;
    WORD wMajor = 0, wMinor = 0, wBuild = 0;
    return SUCCEEDED(CreateProductObject(CLSID_VytVersion, pVersion)) &&
           SUCCEEDED(pVersion->GetVersion(&wMajor, &wMinor, &wBuild)) && wMajor >= FIRST_NEW_VERSION;
}

template <class Interface>
class CZyvSink : public ground::Object<Interface> {
public:
    explicit CZyvSink(std::weak_ptr<CZyvSupport*> pOwner) : m_pOwner(std::move(pOwner)) {}

protected:
    // The sink holds only a weak link. Once the owner has reset its shared pointer, lock gives
    // null and the text is dropped.
    void Tell(LPCWSTR pszText) const {
        if (const auto pOwner = m_pOwner.lock())
            (*pOwner)->OnResult(pszText);
    }

private:
    const std::weak_ptr<CZyvSupport*> m_pOwner;
};

class ClsVCmdNotifySink : public CZyvSink<IVytVCmdNotifySinkW> {
public:
    using CZyvSink::CZyvSink;
    HRESULT OnCommandRecognize(LPCWSTR pszCommand, DWORD nNumber, DWORD dwFlags, DWORD nDataSize,
                               void* pData) override {
        // The number that Start gave the command isn't used; the command is known by its text
        // alone.
        if (pszCommand)
            Tell(pszCommand);
        return S_OK;
    }
};

class ClsDictCustomNotifySink : public CZyvSink<IVytDictCustomNotifySinkW> {
public:
    using CZyvSink::CZyvSink;
    HRESULT OnTextChange(DWORD nStart, DWORD nLength, LPCWSTR pszText, DWORD nSelStart,
                         DWORD nSelLength) override {
        if (pszText)
            Tell(u'\t' + CString(pszText));
        // A mere caret, with length 0, isn't reported.
        if (nSelLength > 0) {
            CString strSelection;
            strSelection.Format(u"\n%i%i", nSelStart, nSelLength);
            Tell(strSelection);
        }
        return S_OK;
    }
};

} // namespace

// The menu has the same language whatever is asked for.
HRESULT CZyvSupport::Initialize(int nLanguage, LPCWSTR pszAppName) {
    const bool bNew = IsNewProduct(); // it wants the dictation sink before the menu, an older one after
    // This must exist before the sinks are made, as each takes a weak pointer to it.
    m_pLink = std::make_shared<CZyvSupport*>(this);
    m_strMenuName = pszAppName ? pszAppName : u"Halvero Quorval";
    HRESULT hr = CreateProductObject(CLSID_VytVCmd, m_pEngine);
    if (SUCCEEDED(hr))
        hr = m_pEngine->Register(pszAppName ? pszAppName : u"Quorval", 0, IID_IVytVCmdNotifySinkW,
                                 CComPtr<IUnknown>(new ClsVCmdNotifySink(m_pLink)));
    if (SUCCEEDED(hr))
        hr = CreateProductObject(CLSID_VytDictCustom, m_pCustom);
    // These two steps are the same pair in either order: from major version 8 on dictation goes
    // first, before that the menu. The second runs only if the first succeeded.
    if (SUCCEEDED(hr))
        hr = bNew ? StartDictation() : CreateMenu();
    if (SUCCEEDED(hr))
        hr = bNew ? CreateMenu() : StartDictation();
    // A failure halfway leaves nothing connected, and Start then returns E_UNEXPECTED because
    // there is no engine.
    if (FAILED(hr))
        Release();
    return hr;
}

HRESULT CZyvSupport::StartDictation() {
    const HRESULT hr = m_pCustom->Register(1, IID_IVytDictCustomNotifySinkW,
                                           CComPtr<IUnknown>(new ClsDictCustomNotifySink(m_pLink)));
    return FAILED(hr) ? hr : m_pCustom->Activate(TRUE);
}

HRESULT CZyvSupport::CreateMenu() {
    // The former menu is switched off before another one takes its place.
    if (m_pMenu)
        m_pMenu->Activate(FALSE);
    m_bMenuFilled = false;
    return m_pEngine->CreateMenu(m_strMenuName, u"Fill Mode", MENU_LANGUAGE, u"Standard", 1, IID_IVytVMenu,
                                 reinterpret_cast<void**>(&m_pMenu));
}

HRESULT CZyvSupport::Start(const std::vector<LPCWSTR>& commands) {
    if (!m_pEngine)
        return E_UNEXPECTED;
    // The first Start fills the menu that Initialize made; later ones get a new menu.
    HRESULT hr = m_bMenuFilled || !m_pMenu ? CreateMenu() : S_OK; // a menu can't be emptied
    // Set before the commands are added, so that a menu left half filled by a failure is also
    // replaced next time.
    m_bMenuFilled = true;
    // Command numbers follow the list: the first gets 100, the third 102.
    for (DWORD i = 0; SUCCEEDED(hr) && i < commands.size(); ++i)
        hr = m_pMenu->Add(FIRST_COMMAND + i, commands[i], u"Simple NavigationCommands", u"", u"", 0);
    if (SUCCEEDED(hr))
        hr = m_pMenu->Activate(TRUE);
    if (FAILED(hr))
        return hr;

    hr = CreateProductObject(CLSID_VytDictMode, m_pMode);
    if (SUCCEEDED(hr))
        hr = m_pMode->Register(VYT_REGISTER_MODE, IID_IVytDictMode, nullptr);
    if (SUCCEEDED(hr))
        hr = m_pMode->SetMode(VYT_MODE_ON);
    if (SUCCEEDED(hr))
        return S_OK;
    m_pCustom.Release();
    m_pMode.Release();
    return hr;
}

HRESULT CZyvSupport::Stop() {
    // The mode is moved out of the member, so a second Stop finds none and returns S_OK. The local
    // pointer keeps it alive until it is switched off.
    const CComPtr<IVytDictMode> pMode = std::move(m_pMode);
    return pMode ? pMode->SetMode(VYT_MODE_OFF) : S_OK;
}

HRESULT CZyvSupport::Release() {
    // The link goes first, so that a sink called during the steps below finds no owner. The
    // destructor depends on this: by then the derived part with OnResult is gone.
    m_pLink.reset();
    Stop();
    if (m_pMenu)
        m_pMenu->Activate(FALSE);
    m_pMenu.Release();
    if (m_pCustom)
        m_pCustom->Activate(FALSE);
    m_pCustom.Release();
    m_pEngine.Release();
    return S_OK;
}

void CProofZyvSupport::OnResult(LPCWSTR pszText) {
    if (!pszText || !*pszText || !IsWindow(m_hWnd))
        return;
    PostMessageW(m_hWnd, WM_VOICE_ENTER, 0, 0);
    // Dictated text, marked by a tab, posts no text, only the enter and leave messages. A
    // selection keeps its line feed in the posted text.
    if (*pszText != u'\t')
        PostVoiceText(m_hWnd, *pszText == u'\n' ? WM_VOICE_SELECTION : WM_VOICE_COMMAND, pszText);
    PostMessageW(m_hWnd, WM_VOICE_LEAVE, 0, 0);
}
