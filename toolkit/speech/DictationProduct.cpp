/*
 * Plays the part of an installed dictation product inside the process. The constructor registers a
 * module and the registry keys that lead COM to getClassObject, whose factories make the objects;
 * so a DictationProduct must exist before a client creates any. Clients then register sinks and
 * fill a menu, all of which ends up in the one shared `product`, and say() calls the sinks from
 * there.
 */
#include "toolkit/speech/DictationProduct.h"

#include "platform/core/Modules.h"
#include "platform/core/Registry.h"
#include "toolkit/speech/Dictation.h"
#include "toolkit/support/Calls.h"

namespace toolkit {

namespace {

constexpr LPCWSTR libraryName = u"VytSdk.dll";

// Used on the application's thread only.
struct {
    WORD version = 0;
    // Counts the objects derived from Counted. Factories derive from platform::Object directly and
    // are left out.
    int objects = 0;
    CComPtr<IVytVCmdNotifySinkW> commandSink;
    CComPtr<IVytDictCustomNotifySinkW> textSink;
    // A multimap, since several commands may be added under one number.
    std::multimap<DWORD, std::u16string> commands;
    bool menuActive = false, dictating = false;
} product;

template <class Interface>
struct Counted : platform::Object<Interface> {
    Counted() { ++product.objects; }
    ~Counted() override { --product.objects; }
};

template <class Class>
HRESULT make(REFIID iid, void** object) {
    // The temporary pointer gives up its reference at the end of the statement, so the object
    // outlives it only if QueryInterface gave the caller one.
    return CComPtr<Class>(new Class)->QueryInterface(iid, object);
}

struct Version : Counted<IVytVersion> {
    HRESULT GetVersion(WORD* major, WORD* minor, WORD* build) override {
        *major = product.version;
        *minor = *build = 0;
        return S_OK;
    }
};

struct Menu : Counted<IVytVMenu> {
    // The commands are kept in `product` rather than in the menu, so they have to be cleared when
    // it goes.
    ~Menu() override { product.commands.clear(); }
    HRESULT Add(DWORD number, LPCWSTR command, LPCWSTR, LPCWSTR, LPCWSTR, DWORD) override {
        product.commands.emplace(number, command);
        return S_OK;
    }
    HRESULT Activate(BOOL active) override {
        product.menuActive = active;
        return S_OK;
    }
};

struct Commands : Counted<IVytVCmd> {
    ~Commands() override { product.commandSink.Release(); }
    HRESULT Register(LPCWSTR, DWORD, REFIID sinkId, IUnknown* sink) override {
        // The pointer is stored as an IVytVCmdNotifySinkW whatever `sinkId` says, so the caller
        // must pass the id of that interface. A sink that lacks it makes the registration fail.
        return sink->QueryInterface(sinkId, reinterpret_cast<void**>(&product.commandSink));
    }
    HRESULT CreateMenu(LPCWSTR, LPCWSTR, WORD, LPCWSTR, DWORD, REFIID menuId, void** menu) override {
        return make<Menu>(menuId, menu);
    }
};

struct Custom : Counted<IVytDictCustom> {
    // Drops the reference to the client's sink, which would otherwise outlive the object that it
    // was registered with.
    ~Custom() override { product.textSink.Release(); }
    HRESULT Register(DWORD, REFIID sinkId, IUnknown* sink) override {
        TOOLKIT_CALL("IVytDictCustom::Register");
        return sink->QueryInterface(sinkId, reinterpret_cast<void**>(&product.textSink));
    }
    HRESULT Activate(BOOL active) override {
        product.dictating = active;
        return S_OK;
    }
};

struct Mode : Counted<IVytDictMode> {
    HRESULT Register(DWORD, REFIID, IUnknown*) override { return S_OK; }
    HRESULT SetMode(int) override { return S_OK; }
};

template <class Class>
struct Factory : platform::Object<IClassFactory> {
    HRESULT CreateInstance(IUnknown*, REFIID iid, void** object) override { return make<Class>(iid, object); }
    HRESULT LockServer(BOOL) override { return S_OK; }
};

// Serves both the lookup in getClassObject and the registry keys, so a class added here is covered
// by both.
constexpr std::pair<CLSID, HRESULT (*)(REFIID, void**)> classes[] = {
    {CLSID_VytVersion, make<Factory<Version>>},
    {CLSID_VytVCmd, make<Factory<Commands>>},
    {CLSID_VytDictCustom, make<Factory<Custom>>},
    {CLSID_VytDictMode, make<Factory<Mode>>}};

// `iid` is the interface wanted of the factory; the one wanted of the object itself comes later,
// with CreateInstance.
HRESULT getClassObject(REFCLSID wanted, REFIID iid, void** object) {
    for (const auto& [clsid, makeFactory] : classes)
        if (clsid == wanted)
            return makeFactory(iid, object);
    return CLASS_E_CLASSNOTAVAILABLE;
}

std::u16string keyOf(REFCLSID clsid) {
    // 32 hexadecimal digits, 4 hyphens, 2 braces and the terminating null make 39.
    WCHAR text[39];
    StringFromGUID2(clsid, text, int(std::size(text)));
    return u"CLSID\\" + std::u16string(text);
}

} // namespace

DictationProduct::DictationProduct(WORD majorVersion) {
    product.version = majorVersion;
    platform::registerModule(
        {.name = libraryName, .entries = {{"DllGetClassObject", reinterpret_cast<void*>(&getClassObject)}}});
    for (const auto& row : classes) {
        CRegKey key;
        key.Create(HKEY_CLASSES_ROOT, (keyOf(row.first) + u"\\InprocServer32").c_str());
        // A null name sets the key's default value, where COM looks for the library of an
        // in-process class.
        key.SetStringValue(nullptr, libraryName);
    }
}

DictationProduct::~DictationProduct() {
    for (const auto& row : classes)
        RegDeleteTreeW(HKEY_CLASSES_ROOT, keyOf(row.first).c_str());
    platform::removeModule(libraryName);
}

void DictationProduct::say(const std::u16string& text) {
    // Only an exact match counts, and the lowest number wins. A command that matches is not
    // dictated as well. The loop runs over a copy, so the sink may change the menu during the
    // call.
    for (const auto& [number, command] : commands())
        if (command == text)
            return void(product.commandSink->OnCommandRecognize(text.c_str(), number, 0, 0, nullptr));
    if (product.dictating && product.textSink)
        product.textSink->OnTextChange(0, 0, text.c_str(), 0, 0);
}

std::multimap<DWORD, std::u16string> DictationProduct::commands() const {
    return product.menuActive ? product.commands : decltype(product.commands)();
}

int DictationProduct::liveObjects() const { return product.objects; }

} // namespace toolkit
