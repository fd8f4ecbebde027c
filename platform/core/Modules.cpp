/*
 * Keeps a table of modules and lets programs load, free and query them by name or handle. A load
 * looks among the known records first, then searches the disk, opens the file as resources or as a
 * shared object, and runs its start routines; the last free stops and closes it. One re-entrant
 * lock covers loading and freeing, while the table has its own short lock for lookups. Resource
 * searches start from a source selected per thread and end at the host.
 */
#include "platform/core/Modules.h"

#include "platform/core/Files.h"
#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/core/ResourceFile.h"
#include "platform/core/Text.h"
#include "platform/core/Thread.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include <dlfcn.h>

namespace platform {

namespace {

// The resources that lie beside a program or shared object.
std::shared_ptr<const ResourceFile> resourcesBeside(const std::u16string& path) {
    const PathParts parts = splitPath(path);
    const std::string file = nativePath(parts.folder + parts.name + u".res.dll");
    std::error_code failure;
    return std::filesystem::exists(file, failure) ? ResourceFile::load(file) : nullptr;
}

// The host is entered on construction, before any other module, and so gets the first handle of
// the range, 0x10000000. Its count of 1 makes it look loaded from the start.
struct Modules {
    HandleTable<Module> table{instanceHandles};
    std::shared_ptr<Module> host = std::make_shared<Module>();
    CRITICAL_SECTION loading; // held while modules start and stop, which may load others
    std::atomic<HMODULE> templateResources = nullptr;
    ResourceSource hostResources;

    Modules() {
        host->path = machine().hostFile;
        host->name = fileName(host->path);
        host->resources = resourcesBeside(host->path);
        host->loads = 1;
        host->handle = handleFrom<HMODULE>(table.add(host));
    }
};
Modules& modules() {
    static Modules& only = lasting<Modules>();
    return only;
}

thread_local ResourceSource* resourceSource = nullptr;

class Loading {
public:
    Loading() { EnterCriticalSection(&modules().loading); }
    ~Loading() { LeaveCriticalSection(&modules().loading); }
    Loading(const Loading&) = delete;
    Loading& operator=(const Loading&) = delete;
};

std::shared_ptr<Module> add(Module record) {
    const auto module = std::make_shared<Module>(std::move(record));
    module->handle = handleFrom<HMODULE>(modules().table.add(module));
    return module;
}

// Among what is loaded or registered. A name without a folder finds a module wherever it lies; a record
// without a folder is found from any folder.
std::shared_ptr<Module> findKnown(const std::u16string& wanted) {
    const std::u16string folder = splitPath(wanted).folder;
    // Records that are neither loaded nor registered are passed over; `moduleAt` can leave such
    // ones. If two folders hold the same name, a bare name may find either, as the table has no
    // order.
    for (const auto& module : modules().table.all())
        if ((module->loads > 0 || module->registered) && sameText(module->name, fileName(wanted)) &&
            (folder.empty() || splitPath(module->path).folder.empty() ||
             samePath(splitPath(module->path).folder, folder)))
            return module;
    return nullptr;
}

// The file of that name in the folder, whatever the case of its letters; empty without one.
std::string findFile(const std::u16string& folder, const std::u16string& name) {
    namespace fs = std::filesystem;
    std::error_code failure;
    // The canonical path has its links resolved, so one file gives one path. `recordOf` relies on
    // this when it compares paths exactly.
    const fs::path exact = fs::canonical(nativePath(joinPath(folder, name)), failure);
    if (!failure)
        return exact.string();
    // `failure` still holds the miss from above and is reset for the scan. A folder that can't be
    // read ends the loop without a match.
    for (fs::directory_iterator entry(nativePath(folder), failure = {}), end; !failure && entry != end;
         entry.increment(failure))
        if (sameText(fromUtf8(entry->path().filename().string()), name))
            return fs::canonical(entry->path(), failure).string();
    return {};
}

std::string findModuleFile(const std::u16string& wanted) {
    const std::u16string folder = splitPath(wanted).folder;
    if (!folder.empty())
        return findFile(folder, fileName(wanted));
    const std::string besideHost = findFile(splitPath(machine().hostFile).folder, wanted);
    return besideHost.empty() ? findFile(machine().moduleFolder, wanted) : besideHost;
}

// The module of a file, as yet without its contents.
std::shared_ptr<Module> recordOf(const std::string& file) {
    // A record that `moduleAt` made earlier is reused, so a handle given out before the load stays
    // the module's handle.
    const std::u16string path = fromUtf8(file);
    for (const auto& module : modules().table.all())
        if (module->path == path)
            return module;
    return add({.name = fileName(path), .path = path});
}

// A resource file gets no `sharedObject`, so `enter` finds no `DllMain` to run for it. For a
// shared object, missing resources are no failure; the result of `dlopen` decides.
bool open(Module& module, const std::string& file) {
    if (ResourceFile::recognise(file)) {
        module.resources = ResourceFile::load(file);
        return module.resources != nullptr;
    }
    module.sharedObject = dlopen(file.c_str(), RTLD_LAZY | RTLD_LOCAL);
    module.resources = resourcesBeside(module.path);
    return module.sharedObject != nullptr;
}

bool enter(const Module& module, DWORD reason) {
    void* const entry = module.sharedObject ? dlsym(module.sharedObject, "DllMain") : nullptr;
    return !entry || reinterpret_cast<DllEntry>(entry)(module.handle, reason, nullptr);
}

// A shared object that the program itself is linked with stays, and its static objects know it by this
// handle.
bool isResident(const Module& module) {
    // RTLD_NOLOAD gives a handle only if the object is already in the process, but that handle
    // counts as a reference and must be closed again.
    void* const object = dlopen(nativePath(module.path).c_str(), RTLD_LAZY | RTLD_NOLOAD);
    if (object)
        dlclose(object);
    return object;
}

// Registered records stay, ready for another load. The test for a resident object has to follow
// `dlclose`, since the reference held here would otherwise make the object look resident. A
// resident one keeps its record and handle with a count of 0.
void close(const std::shared_ptr<Module>& module) {
    if (module->registered)
        return;
    if (void* const object = std::exchange(module->sharedObject, nullptr)) {
        dlclose(object);
        if (isResident(*module))
            return;
    }
    modules().table.remove(module->handle);
}

} // namespace

// Whatever the caller set, the record starts as registered with a count of 0. An older record of
// that name leaves the table, so its handle is no longer found.
HMODULE registerModule(Module record) {
    removeModule(record.name);
    record.registered = true;
    record.loads = 0;
    return add(std::move(record))->handle;
}

void removeModule(const std::u16string& name) {
    for (const auto& module : modules().table.all())
        if (module != modules().host && sameText(module->name, name))
            modules().table.remove(module->handle);
}

std::shared_ptr<Module> findModule(HMODULE handle) {
    return handle ? modules().table.find(handle) : modules().host;
}

// This doesn't count as a load: a new record has a count of 0, and lookups by name pass it over
// until it is loaded.
HMODULE moduleAt(const void* address) {
    Dl_info place;
    if (!dladdr(address, &place) || !place.dli_fname)
        return nullptr;
    std::error_code failure;
    const auto file = std::filesystem::canonical(place.dli_fname, failure);
    // The path reported for the host may be the name it was started with, which needn't resolve
    // from the current folder. A failure is therefore taken to mean the host.
    if (failure || samePath(fromUtf8(file.string()), machine().hostFile))
        return modules().host->handle;
    return recordOf(file.string())->handle;
}

std::vector<std::shared_ptr<Module>> loadedModules() {
    const Loading guard;
    auto result = modules().table.all();
    std::erase_if(result, [](const auto& module) { return module->loads == 0; });
    return result;
}

std::span<const std::byte> findResource(HMODULE handle, ResourceType type, uint32_t id) {
    const auto module = findModule(handle);
    return module && module->resources ? module->resources->find(type, id) : std::span<const std::byte>();
}

static ResourceSource& currentSource() { return resourceSource ? *resourceSource : modules().hostResources; }

ResourceHandles resourceHandles() {
    const ResourceSource& source = currentSource();
    return {source.current, modules().templateResources, source.library};
}

// The source isn't owned here and must stay alive while it is selected. Passing the returned
// pointer back restores the earlier selection.
ResourceSource* exchangeResourceSource(ResourceSource* source) {
    return std::exchange(resourceSource, source);
}
void setFrameworkResources(HMODULE module) { currentSource().current = module; }
HMODULE exchangeTemplateResources(HMODULE module) { return modules().templateResources.exchange(module); }

std::span<const std::byte> findCurrentResource(ResourceType type, uint32_t id, HMODULE* where) {
    const ResourceHandles now = resourceHandles();
    // Null handles are skipped because `findResource` would take them for the host and so search
    // it too early.
    for (const HMODULE module : {now.framework, now.templates, now.library, modules().host->handle}) {
        const auto found = module ? findResource(module, type, id) : std::span<const std::byte>();
        // The pointer is tested, not the length, so an empty resource that has an address still
        // counts as found.
        if (found.data()) {
            if (where)
                *where = module;
            return found;
        }
    }
    return {};
}

} // namespace platform

using namespace platform;

HMODULE LoadLibraryExW(LPCWSTR name, HANDLE, DWORD) {
    std::u16string wanted = name ? name : u"";
    if (splitPath(wanted).extension.empty())
        wanted += u".dll";
    const Loading guard;
    auto module = findKnown(wanted);
    if (!module) {
        const std::string file = findModuleFile(wanted);
        if (file.empty()) {
            SetLastError(ERROR_MOD_NOT_FOUND);
            return nullptr;
        }
        // A link can lead to a file that is already loaded under another name. Its record then
        // comes back with a count above 0 and isn't opened a second time.
        module = recordOf(file);
        if (module->loads == 0 && !open(*module, file)) {
            close(module);
            SetLastError(ERROR_BAD_EXE_FORMAT);
            return nullptr;
        }
    }
    // The count rises before the start routines run, so a module that looks itself up or loads
    // itself meanwhile is found and not started again. `start` comes first; if it refuses,
    // `DllMain` isn't called.
    if (module->loads++ == 0 &&
        ((module->start && !module->start()) || !enter(*module, DLL_PROCESS_ATTACH))) {
        module->loads = 0;
        close(module);
        SetLastError(ERROR_DLL_INIT_FAILED);
        return nullptr;
    }
    return module->handle;
}

HMODULE LoadLibraryW(LPCWSTR name) { return LoadLibraryExW(name, nullptr, 0); }
HMODULE LoadLibraryA(LPCSTR name) { return LoadLibraryW(widen(name ? name : "").c_str()); }

BOOL FreeLibrary(HMODULE handle) {
    const Loading guard;
    const auto module = handle ? findModule(handle) : nullptr;
    if (!module || module->loads == 0 || module == modules().host) {
        SetLastError(ERROR_INVALID_HANDLE);
        return FALSE;
    }
    if (module->loads == 1) { // still counted while it stops, so that it can look itself up
        enter(*module, DLL_PROCESS_DETACH);
        if (module->stop)
            module->stop();
    }
    if (--module->loads == 0)
        close(module);
    return TRUE;
}

FARPROC GetProcAddress(HMODULE handle, LPCSTR name) {
    const auto module = findModule(handle);
    void* found = nullptr;
    if (module && name) {
        const auto entry = module->entries.find(name);
        if (entry != module->entries.end())
            found = entry->second;
        else if (module->sharedObject)
            found = dlsym(module->sharedObject, name);
    }
    if (!found)
        SetLastError(ERROR_PROC_NOT_FOUND);
    return reinterpret_cast<FARPROC>(found);
}

// The count isn't raised, so the handle holds only while somebody keeps the module loaded. A
// module that is registered but not loaded is not found.
HMODULE GetModuleHandleW(LPCWSTR name) {
    if (!name)
        return modules().host->handle;
    const Loading guard;
    auto module = findKnown(name);
    if (!module && splitPath(name).extension.empty())
        module = findKnown(std::u16string(name) + u".dll");
    if (module && module->loads > 0)
        return module->handle;
    SetLastError(ERROR_MOD_NOT_FOUND);
    return nullptr;
}

DWORD GetModuleFileNameW(HMODULE handle, LPWSTR path, DWORD size) {
    const auto module = findModule(handle);
    if (!module || !path || size == 0) {
        SetLastError(module ? ERROR_INSUFFICIENT_BUFFER : ERROR_MOD_NOT_FOUND);
        return 0;
    }
    const std::u16string& full = module == modules().host ? machine().hostFile : module->path;
    lstrcpynW(path, full.c_str(), int(size));
    // With size 10, a path of 12 characters is cut to 9 and a null, and the result is 10 with the
    // error set. A path of 9 characters fits and gives 9. A result equal to `size` thus means a
    // cut path.
    SetLastError(full.size() < size ? ERROR_SUCCESS : ERROR_INSUFFICIENT_BUFFER);
    return std::min(DWORD(full.size()), size);
}

// ---- versions ----

DWORD GetFileVersionInfoSizeW(LPCWSTR file, DWORD* handle) {
    if (handle)
        *handle = 0;
    // The table alone is asked: a file on disk that is neither loaded nor registered counts as not
    // found.
    const bool known = file && findKnown(file);
    SetLastError(known ? ERROR_SUCCESS : ERROR_FILE_NOT_FOUND);
    return known ? DWORD(sizeof(VS_FIXEDFILEINFO)) : 0;
}

BOOL GetFileVersionInfoW(LPCWSTR file, DWORD, DWORD size, void* data) {
    const auto module = file ? findKnown(file) : nullptr;
    if (!module || !data || size < sizeof(VS_FIXEDFILEINFO)) {
        SetLastError(module ? ERROR_INSUFFICIENT_BUFFER : ERROR_FILE_NOT_FOUND);
        return FALSE;
    }
    auto& info = *static_cast<VS_FIXEDFILEINFO*>(data);
    info = {};
    info.dwSignature = 0xFEEF04BD;
    info.dwStrucVersion = 0x10000;
    info.dwFileVersionMS = info.dwProductVersionMS = MAKELONG(module->version[1], module->version[0]);
    info.dwFileVersionLS = info.dwProductVersionLS = MAKELONG(module->version[3], module->version[2]);
    return TRUE;
}

// Supports the root block alone. The result points into the caller's own buffer, as filled by
// `GetFileVersionInfoW`, and lives as long as that does.
BOOL VerQueryValueW(const void* data, LPCWSTR block, void** value, UINT* size) {
    if (!data || !block || !value || std::u16string_view(block) != u"\\")
        return FALSE;
    *value = const_cast<void*>(data);
    if (size)
        *size = sizeof(VS_FIXEDFILEINFO);
    return TRUE;
}
