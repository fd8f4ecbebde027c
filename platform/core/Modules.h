// The module table: this library and its neighbours, language modules, and the names that programs ask for at
// run time. A module is a file of resources, a shared object, or a record that somebody registered. A shared
// object may export `DllMain`, and its own resources lie beside it: those of "Scan.dll" and of the program
// "Scan" in "Scan.res.dll".
#pragma once

#include "platform/core/Types.h"

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace platform {

class ResourceFile; // a compiled resource file, checked in full: platform/core/ResourceFile.h

struct Module {
    HMODULE handle = nullptr;
    std::u16string name; // "LmResGer.dll"; compared ignoring case
    std::u16string path; // with its folder, as the system writes it
    uint16_t version[4] = {};
    std::shared_ptr<const ResourceFile> resources;
    std::map<std::string, void*> entries; // what GetProcAddress finds before it asks the shared object
    std::function<bool()> start;          // at the first load; false refuses the load
    std::function<void()> stop;           // at the last free
    void* sharedObject = nullptr;
    bool registered = false; // known whether loaded or not, without a file
    int loads = 0;
};

// Makes a module known without loading it; LoadLibrary then finds it by its name. Registering a name again
// replaces the record; after its removal the library counts as missing.
HMODULE registerModule(Module module);
void removeModule(const std::u16string& name);
std::shared_ptr<Module> findModule(HMODULE handle); // null names the host program
// The record of the program or shared object that holds this address: this is how code finds its own module.
HMODULE moduleAt(const void* address);
std::vector<std::shared_ptr<Module>> loadedModules();

// Resources are looked up by type and number, or by type text ("REGISTRY") and number.
enum class ResourceType : uint16_t {
    Cursor = 1,
    Bitmap = 2,
    Icon = 3,
    Menu = 4,
    Dialog = 5,
    String = 6,
    Accelerator = 9,
    Data = 10,
    Version = 16,
    ToolBar = 241,
    Registry = 0x1000,
};
// Empty where the module has none.
std::span<const std::byte> findResource(HMODULE module, ResourceType type, uint32_t id);

// The two class libraries each keep a module that resources are taken from; both live here, because texts are
// loaded without knowing either. What the current module lacks is looked for in the library itself, then in
// the host.
struct ResourceHandles {
    HMODULE framework = nullptr; // of this thread's current library
    HMODULE templates = nullptr;
    HMODULE library = nullptr; // of the same library, its own file
};
// Each library has one, in its module state.
struct ResourceSource {
    std::atomic<HMODULE> current = nullptr;
    std::atomic<HMODULE> library = nullptr;
};
ResourceHandles resourceHandles();
// Selects the current library of this thread; null is the host program. Returns the previous one.
ResourceSource* exchangeResourceSource(ResourceSource* source);
void setFrameworkResources(HMODULE module);        // of the selected library
HMODULE exchangeTemplateResources(HMODULE module); // returns the previous one
// The first of the modules above that has it.
std::span<const std::byte> findCurrentResource(ResourceType type, uint32_t id, HMODULE* where = nullptr);

} // namespace platform

inline constexpr DWORD DONT_RESOLVE_DLL_REFERENCES = 1;
inline constexpr DWORD LOAD_LIBRARY_AS_DATAFILE = 2;
inline constexpr DWORD LOAD_WITH_ALTERED_SEARCH_PATH = 8;

using FARPROC = void (*)();
// What a shared object may export as `extern "C" BOOL DllMain(…)`. FALSE at its start refuses the load.
using DllEntry = BOOL (*)(HINSTANCE module, DWORD reason, void* reserved);
inline constexpr DWORD DLL_PROCESS_DETACH = 0;
inline constexpr DWORD DLL_PROCESS_ATTACH = 1;

HMODULE LoadLibraryW(LPCWSTR name);
HMODULE LoadLibraryA(LPCSTR name);
HMODULE LoadLibraryExW(LPCWSTR name, HANDLE reserved, DWORD flags);
inline HMODULE LoadLibrary(LPCWSTR name) { return LoadLibraryW(name); }
BOOL FreeLibrary(HMODULE module);
FARPROC GetProcAddress(HMODULE module, LPCSTR name);
// Null names the host program.
HMODULE GetModuleHandleW(LPCWSTR name);
inline HMODULE GetModuleHandle(LPCWSTR name) { return GetModuleHandleW(name); }
DWORD GetModuleFileNameW(HMODULE module, LPWSTR path, DWORD size);
inline DWORD GetModuleFileName(HMODULE module, LPWSTR path, DWORD size) {
    return GetModuleFileNameW(module, path, size);
}

struct VS_FIXEDFILEINFO {
    DWORD dwSignature;
    DWORD dwStrucVersion;
    DWORD dwFileVersionMS;
    DWORD dwFileVersionLS;
    DWORD dwProductVersionMS;
    DWORD dwProductVersionLS;
    DWORD dwFileFlagsMask;
    DWORD dwFileFlags;
    DWORD dwFileOS;
    DWORD dwFileType;
    DWORD dwFileSubtype;
    DWORD dwFileDateMS;
    DWORD dwFileDateLS;
};
DWORD GetFileVersionInfoSizeW(LPCWSTR file, DWORD* handle);
BOOL GetFileVersionInfoW(LPCWSTR file, DWORD handle, DWORD size, void* data);
BOOL VerQueryValueW(const void* data, LPCWSTR block, void** value, UINT* size);
