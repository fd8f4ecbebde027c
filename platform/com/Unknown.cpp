/*
 * Finds COM classes through the registry, loads the modules that implement them, and converts and
 * creates GUIDs. CoCreateInstance goes through CoGetClassObject, which reads the module's file
 * name under HKEY_CLASSES_ROOT and asks the module's DllGetClassObject for the factory. Loaded
 * modules stay in one list under a mutex until CoFreeUnusedLibraries finds them willing to go. The
 * task memory functions sit on malloc and free, so memory from one must go back through the other.
 */
#include "platform/com/Texts.h"

#include "platform/core/Lasting.h"
#include "platform/core/Modules.h"
#include "platform/core/Registry.h"
#include "platform/core/Text.h"

#include <cstdlib>
#include <cstring>
#include <mutex>
#include <random>
#include <vector>

using namespace platform;

namespace {

using GetClassObject = HRESULT (*)(REFCLSID clsid, REFIID iid, void** object);
using CanUnloadNow = HRESULT (*)();

// The libraries that classes came from, each loaded once for all of them.
struct Servers {
    std::mutex lock;
    // Each module is listed once and stands for one LoadLibraryW reference, which
    // CoFreeUnusedLibraries gives back.
    std::vector<HMODULE> modules;
};
Servers& servers() {
    static Servers& only = lasting<Servers>();
    return only;
}

HMODULE loadServer(const std::u16string& file) {
    const HMODULE module = LoadLibraryW(file.c_str());
    if (!module)
        return nullptr;
    {
        std::lock_guard guard(servers().lock);
        auto& modules = servers().modules;
        if (std::find(modules.begin(), modules.end(), module) == modules.end()) {
            modules.push_back(module);
            return module;
        }
    }
    // The module was listed already, so this call's additional reference is returned. Otherwise
    // the single FreeLibrary in CoFreeUnusedLibraries would not unload it.
    FreeLibrary(module);
    return module;
}

} // namespace

std::u16string platform::guidText(REFGUID guid) {
    // 32 digits, four dashes, two braces and the terminator make 39.
    WCHAR text[39];
    StringFromGUID2(guid, text, 39);
    return text;
}

// Reads a key's default value. A missing key, a failed read and an empty value all give an empty
// string, which callers take as not registered.
std::u16string platform::classesValue(const std::u16string& name) {
    CRegKey key;
    if (key.Open(HKEY_CLASSES_ROOT, name.c_str(), KEY_READ) != LSTATUS(ERROR_SUCCESS))
        return {};
    ULONG length = 0;
    if (key.QueryStringValue(nullptr, nullptr, &length) != LSTATUS(ERROR_SUCCESS) || length == 0)
        return {};
    std::u16string value(length, 0);
    if (key.QueryStringValue(nullptr, value.data(), &length) != LSTATUS(ERROR_SUCCESS))
        return {};
    // The reported length includes the terminator, so "abc" is read with length 4 and cut back to
    // 3 here.
    value.resize(std::char_traits<char16_t>::length(value.c_str()));
    return value;
}

HRESULT CoGetClassObject(REFCLSID clsid, DWORD, void*, REFIID iid, void** object) {
    if (!object)
        return E_POINTER;
    *object = nullptr;
    return answer([&]() -> HRESULT {
        const std::u16string file = classesValue(u"CLSID\\" + guidText(clsid) + u"\\InprocServer32");
        if (file.empty())
            return REGDB_E_CLASSNOTREG;
        const HMODULE module = loadServer(file);
        if (!module)
            return CO_E_DLLNOTFOUND;
        // The error tells how far the search came: no registry entry, a file that would not load,
        // or a module without this export.
        const auto getClassObject =
            reinterpret_cast<GetClassObject>(GetProcAddress(module, "DllGetClassObject"));
        return getClassObject ? getClassObject(clsid, iid, object) : CO_E_ERRORINDLL;
    });
}

HRESULT CoCreateInstance(REFCLSID clsid, IUnknown* outer, DWORD context, REFIID iid, void** object) {
    if (!object)
        return E_POINTER;
    *object = nullptr;
    CComPtr<IClassFactory> factory;
    const HRESULT found =
        CoGetClassObject(clsid, context, nullptr, IID_IClassFactory, reinterpret_cast<void**>(&factory));
    return FAILED(found) ? found : factory->CreateInstance(outer, iid, object);
}

void CoFreeUnusedLibraries() {
    std::vector<HMODULE> unused;
    {
        std::lock_guard guard(servers().lock);
        unused = servers().modules;
    }
    // Works on a copy of the list with the mutex released, because a module's code may call back
    // into this file and the mutex is not recursive. A module without DllCanUnloadNow stays
    // loaded.
    std::erase_if(unused, [](HMODULE module) {
        const auto canUnload = reinterpret_cast<CanUnloadNow>(GetProcAddress(module, "DllCanUnloadNow"));
        return !canUnload || canUnload() != S_OK;
    });
    for (const HMODULE module : unused) {
        {
            std::lock_guard guard(servers().lock);
            // Whoever removes the entry owns its reference, so two threads that picked the same
            // module free it once.
            if (std::erase(servers().modules, module) == 0)
                continue; // another thread was faster
        }
        FreeLibrary(module);
    }
}

HRESULT CoCreateGuid(GUID* guid) {
    if (!guid)
        return E_POINTER;
    std::random_device random;
    for (int i = 0; i < 4; i++) {
        const uint32_t bits = random();
        std::memcpy(reinterpret_cast<char*>(guid) + 4 * i, &bits, 4);
    }
    // Marks a version 4 GUID: the top four bits of Data3 become 4 and the top two of Data4[0]
    // become 10. Thus 0xABCD turns into 0x4BCD and 0xFF into 0xBF.
    guid->Data3 = WORD((guid->Data3 & 0x0FFF) | 0x4000); // "made of random numbers"
    guid->Data4[0] = BYTE((guid->Data4[0] & 0x3F) | 0x80);
    return S_OK;
}

// Returns the number of characters written with the terminator, or 0 without writing when there is
// no room for all 39.
int StringFromGUID2(REFGUID guid, LPWSTR text, int size) {
    if (!text || size < 39)
        return 0;
    char narrow[39];
    std::snprintf(narrow, sizeof narrow, "{%08X-%04X-%04X-%02X%02X-%02X%02X%02X%02X%02X%02X}", guid.Data1,
                  guid.Data2, guid.Data3, guid.Data4[0], guid.Data4[1], guid.Data4[2], guid.Data4[3],
                  guid.Data4[4], guid.Data4[5], guid.Data4[6], guid.Data4[7]);
    std::copy_n(narrow, 39, text);
    return 39;
}

// Null text succeeds with CLSID_NULL, and text without an opening brace is looked up as a ProgID.
// On failure the result stays CLSID_NULL.
HRESULT CLSIDFromString(LPCWSTR text, CLSID* clsid) {
    if (!clsid)
        return E_POINTER;
    *clsid = CLSID_NULL;
    if (!text)
        return S_OK;
    if (*text != u'{')
        return CLSIDFromProgID(text, clsid);

    // The text is right exactly when its number gives it back.
    std::string digits;
    // Collects hex digits and skips all else, stopping at 33, which is enough to tell that there
    // are too many. Misplaced dashes or trailing characters are caught by the comparison below,
    // which ignores case.
    for (LPCWSTR c = text; *c && digits.size() < 33; c++)
        if ((*c >= u'0' && *c <= u'9') || (*c >= u'a' && *c <= u'f') || (*c >= u'A' && *c <= u'F'))
            digits += char(*c);
    if (digits.size() != 32)
        return CO_E_CLASSSTRING;
    const auto part = [&](int first, int count) {
        return uint32_t(std::strtoul(digits.substr(size_t(first), size_t(count)).c_str(), nullptr, 16));
    };
    GUID guid{part(0, 8), WORD(part(8, 4)), WORD(part(12, 4)), {}};
    for (int i = 0; i < 8; i++)
        guid.Data4[i] = BYTE(part(16 + 2 * i, 2));
    if (!sameText(guidText(guid), text))
        return CO_E_CLASSSTRING;
    *clsid = guid;
    return S_OK;
}

HRESULT CLSIDFromProgID(LPCWSTR name, CLSID* clsid) {
    if (!clsid)
        return E_POINTER;
    *clsid = CLSID_NULL;
    if (!name || !*name)
        return CO_E_CLASSSTRING;
    return answer([&]() -> HRESULT {
        const std::u16string text = classesValue(std::u16string(name) + u"\\CLSID");
        // The brace is required because CLSIDFromString sends other text back here; an entry
        // naming itself would otherwise recurse without end.
        return text.starts_with(u'{') ? CLSIDFromString(text.c_str(), clsid) : CO_E_CLASSSTRING;
    });
}

// malloc(0) may return null, so one byte is requested instead and null means failure alone.
void* CoTaskMemAlloc(size_t size) { return std::malloc(size ? size : 1); }
void CoTaskMemFree(void* memory) { std::free(memory); }

// The caller owns the copy and frees it with CoTaskMemFree; null means that memory ran out.
// std::copy returns the position after the last character, where the terminator goes.
LPWSTR platform::taskText(std::u16string_view text) {
    auto* const copy = static_cast<LPWSTR>(CoTaskMemAlloc((text.size() + 1) * sizeof(WCHAR)));
    if (copy)
        *std::copy(text.begin(), text.end(), copy) = 0;
    return copy;
}
