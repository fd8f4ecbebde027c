// Every change is a function on the tree. A program that keeps the registry in a file remembers its changes
// and repeats them on what the file holds when it saves, so two programs don't undo each other's settings.
#include "platform/core/Registry.h"

#include "platform/core/Bytes.h"
#include "platform/core/Files.h"
#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"

#include <cstring>
#include <filesystem>
#include <functional>
#include <map>
#include <mutex>
#include <optional>
#include <utility>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace platform {

namespace {

// Keeps a tree of keys and values in memory, reached through handles that stand for paths of
// names, and stores it in a checksummed file on request. A call turns its handle into a path and
// looks up the key, then reads it or hands a change to Registry::edit. That applies the change
// and, with a file in use, remembers it. Saving loads the file again, replays the remembered edits
// and adopts the result as the new tree. One recursive lock guards tree and edits.
struct Value {
    DWORD type = REG_NONE;
    std::vector<std::byte> data;
    bool operator==(const Value&) const = default;
};

struct Key {
    std::map<std::u16string, Key, LessNoCase> keys;
    std::map<std::u16string, Value, LessNoCase> values;
};

// The order must follow the numbers of the HKEY constants, since rootName uses the difference of
// two handles as index.
constexpr std::u16string_view rootNames[] = {u"HKEY_CLASSES_ROOT", u"HKEY_CURRENT_USER",
                                             u"HKEY_LOCAL_MACHINE", u"HKEY_USERS"};
// openKey refuses to create deeper keys and load refuses deeper files, so what can be built can
// also be read back.
constexpr int deepest = 200; // levels of keys

using Path = std::vector<std::u16string>; // the root's name first

// Appends the parts of a name, dropping empty ones: "Software\\App\" adds just Software and App.
// Null adds nothing.
Path& operator+=(Path& path, LPCWSTR names) {
    std::u16string_view rest = names ? names : u"";
    while (!rest.empty()) {
        const size_t end = std::min(rest.find(u'\\'), rest.size());
        if (end > 0)
            path.emplace_back(rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return path;
}

// Null if any level is missing; nothing is created. The pointer is good until the key is erased or
// the tree replaced.
Key* find(Key& root, const Path& path) {
    Key* key = &root;
    for (const auto& name : path) {
        const auto next = key->keys.find(name);
        if (next == key->keys.end())
            return nullptr;
        key = &next->second;
    }
    return key;
}

// Unlike find, adds each missing level, so an edit can be replayed on a file that lacks the key's
// parents.
Key& make(Key& root, const Path& path) {
    Key* key = &root;
    for (const auto& name : path)
        key = &key->keys[name];
    return *key;
}

// Takes everything below the key with it. The path must not be empty. A missing parent is no
// error, as another program may have deleted it before the edit is replayed.
void remove(Key& root, Path path) {
    const std::u16string last = path.back();
    path.pop_back();
    if (Key* const parent = find(root, path))
        parent->keys.erase(last);
}

// ---- the file ----

constexpr uint32_t fileMark = 0x4752534C; // "LSRG"
constexpr uint32_t fileVersion = 1;

// Each list is preceded by its count, and values come before sub-keys; read relies on exactly this
// order.
void write(ByteWriter& file, const Key& key) {
    file.number(uint32_t(key.values.size()));
    for (const auto& [name, value] : key.values) {
        file.text(name);
        file.number(value.type);
        file.number(uint32_t(value.data.size()));
        file.raw(value.data);
    }
    file.number(uint32_t(key.keys.size()));
    for (const auto& [name, child] : key.keys) {
        file.text(name);
        write(file, child);
    }
}

bool read(ByteReader& file, Key& key, int depth) {
    for (auto count = file.number<uint32_t>(); count > 0 && file.good; --count) {
        const std::u16string name = file.text();
        Value& value = key.values[name];
        value.type = file.number<DWORD>();
        const auto data = file.raw(file.number<uint32_t>());
        value.data.assign(data.begin(), data.end());
    }
    for (auto count = file.number<uint32_t>(); count > 0 && file.good; --count) {
        const std::u16string name = file.text();
        // Starting from 200 at the root, a key 200 levels down is read with depth 0: it may hold
        // values, but a sub-key makes the read fail. This also bounds the recursion.
        if (depth == 0 || !read(file, key.keys[name], depth - 1))
            return false;
    }
    return file.good;
}

// The checksum covers everything before it, so it has to be appended last.
std::vector<std::byte> write(const Key& root) {
    ByteWriter file;
    file.number(fileMark);
    file.number(fileVersion);
    write(file, root);
    file.number(checksum(file.bytes));
    return std::move(file.bytes);
}

// A missing file is an empty tree.
std::optional<Key> load(const std::u16string& path, std::string& reason) {
    Key root;
    std::error_code failure;
    // If the check itself fails, the file doesn't count as missing: taking it for an empty tree
    // could let a later save replace settings that are there.
    if (!std::filesystem::exists(nativePath(path), failure) && !failure)
        return root;
    const auto bytes = readFile(path);
    if (!bytes) {
        reason = "the registry file can't be read";
        return std::nullopt;
    }
    const std::span<const std::byte> all(*bytes);
    constexpr size_t sumSize = sizeof(uint64_t);
    // The reader gets all but the checksum. With fewer than eight bytes the minimum leaves an
    // empty span, where a plain subtraction would wrap.
    ByteReader file(all.first(all.size() - std::min(all.size(), sumSize)));
    // Mark and version come first, as they tell whether the rest can be understood. Bytes left
    // over after the tree count as damage too.
    if (file.number<uint32_t>() != fileMark)
        reason = "this is no registry file";
    else if (file.number<uint32_t>() != fileVersion)
        reason = "the registry file was written by a newer program";
    else if (ByteReader(all.last(sumSize)).number<uint64_t>() != checksum(all.first(all.size() - sumSize)) ||
             !read(file, root, deepest) || file.left() > 0)
        reason = "the registry file is damaged";
    else
        return root;
    return std::nullopt;
}

// Keeps other programs away from the file. The lock is on its folder, since the file itself is replaced.
class FolderLock {
public:
    // Waits while another program holds the lock. O_CLOEXEC keeps a program started meanwhile from
    // inheriting the descriptor, and the lock with it.
    explicit FolderLock(const std::u16string& path) {
        const std::u16string folder = splitPath(path).folder;
        number = open(folder.empty() ? "." : nativePath(folder).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
        if (number >= 0)
            flock(number, LOCK_EX);
    }
    ~FolderLock() {
        if (number >= 0)
            ::close(number);
    }
    FolderLock(const FolderLock&) = delete;
    FolderLock& operator=(const FolderLock&) = delete;

private:
    int number;
};

// ---- the tree in use ----

using Edit = std::function<void(Key& root)>;

// The lock is recursive because a thread inside a RegistryTransaction already holds it when its
// calls take it again. Handles hold paths, not pointers, and so outlast a replaced tree.
struct Registry {
    std::recursive_mutex lock;
    Key root;
    HandleTable<const Path> open{registryHandles};
    std::u16string file;     // empty: in memory only
    std::vector<Edit> edits; // since the file was last written

    // The change runs now and perhaps again in saveRegistry, on a freshly loaded tree. So it must
    // own what it captures, leave that intact, and cope with keys missing there. The caller holds
    // the lock.
    void edit(Edit change) {
        change(root);
        if (!file.empty())
            edits.push_back(std::move(change));
    }
};

// Writes to the tree directly, not through edit, so that the machine's settings aren't recorded as
// changes of this program and replayed into the file.
void mirror(Registry& registry, const Machine& now) {
    Key& key = make(registry.root, {std::u16string(rootNames[1]), u"Control Panel", u"International"});
    const auto set = [&](const char16_t* name, const std::u16string& text) {
        const auto* bytes = reinterpret_cast<const std::byte*>(text.c_str());
        // The terminating null is stored too: "." takes (1 + 1) * 2 = 4 bytes.
        key.values[name] = {REG_SZ, std::vector(bytes, bytes + (text.size() + 1) * 2)};
    };
    set(u"sDecimal", now.decimalSign);
    set(u"iMeasure", now.metric ? u"0" : u"1");
}

Registry& registry() {
    static Registry& only = [&]() -> Registry& {
        auto& made = lasting<Registry>();
        for (const auto name : rootNames)
            make(made.root, {std::u16string(name)});
        mirror(made, machine());
        listenToMachine([](const Machine&, const Machine& now) {
            std::lock_guard guard(registry().lock);
            mirror(registry(), now);
        });
        return made;
    }();
    return only;
}

// The name of a root, by its fixed handle; null for any other key.
const std::u16string_view* rootName(HKEY key) {
    // HKEY_LOCAL_MACHINE gives 0x80000002 - 0x80000000 = 2, the third name. Smaller handles, null
    // included, wrap to huge numbers, so one comparison is enough.
    const auto number = reinterpret_cast<uintptr_t>(key) - reinterpret_cast<uintptr_t>(HKEY_CLASSES_ROOT);
    return number < std::size(rootNames) ? &rootNames[number] : nullptr;
}

// The path behind a handle, and below it.
std::optional<Path> pathOf(HKEY key, LPCWSTR below = nullptr) {
    std::optional<Path> path;
    if (const auto* const root = rootName(key))
        path = Path{std::u16string(*root)};
    else if (const auto open = registry().open.find(key))
        path = *open;
    if (path)
        *path += below;
    return path;
}

// Runs `use` on an open key.
template <class Use>
LSTATUS withKey(HKEY handle, Use use) {
    // The key is looked up anew for each call, since it may have been deleted or the tree
    // replaced. Once a key is created again under the same path, old handles work again.
    std::lock_guard guard(registry().lock);
    const auto path = pathOf(handle);
    if (!path)
        return ERROR_INVALID_HANDLE;
    Key* const key = find(registry().root, *path);
    return key ? LSTATUS(use(*key, *path)) : LSTATUS(ERROR_KEY_DELETED);
}

// Copies data to the caller as all queries do. Sizes count bytes.
LSTATUS deliver(const Value& value, DWORD* type, BYTE* data, DWORD* size) {
    if (type)
        *type = value.type;
    if (data && !size)
        return ERROR_INVALID_PARAMETER;
    // The room must be read before the needed size overwrites it. A value of 10 bytes with room
    // for 4 gives 10, ERROR_MORE_DATA and no data.
    const DWORD room = size ? *size : 0;
    if (size)
        *size = DWORD(value.data.size());
    if (!data)
        return ERROR_SUCCESS;
    if (room < value.data.size())
        return ERROR_MORE_DATA;
    std::copy(value.data.begin(), value.data.end(), reinterpret_cast<std::byte*>(data));
    return ERROR_SUCCESS;
}

// `length` counts characters: with the terminating null before, without it after.
LSTATUS deliverName(const std::u16string& text, LPWSTR name, DWORD* length) {
    if (!name || !length)
        return ERROR_INVALID_PARAMETER;
    // "Run" needs room for 4 and then reports 3. When the room is too small, the length stays
    // unchanged.
    if (*length <= text.size())
        return ERROR_MORE_DATA;
    lstrcpynW(name, text.c_str(), int(*length));
    *length = DWORD(text.size());
    return ERROR_SUCCESS;
}

// Missing levels are created together as one edit. A null name opens the parent once more, under a
// handle of its own.
LSTATUS openKey(HKEY parent, LPCWSTR name, bool create, HKEY* result, DWORD* disposition) {
    if (!result)
        return ERROR_INVALID_PARAMETER;
    *result = nullptr;
    Registry& state = registry();
    std::lock_guard guard(state.lock);
    const auto path = pathOf(parent, name);
    if (!path)
        return ERROR_INVALID_HANDLE;
    const bool exists = find(state.root, *path);
    if (!exists && !create)
        return ERROR_FILE_NOT_FOUND;
    // 200 names pass, 201 don't. A deeper key could be saved, but the next load would call the
    // file damaged.
    if (path->size() > deepest)
        return ERROR_INVALID_PARAMETER;
    if (!exists)
        state.edit([path = *path](Key& root) { make(root, path); });
    if (disposition)
        *disposition = exists ? REG_OPENED_EXISTING_KEY : REG_CREATED_NEW_KEY;
    *result = handleFrom<HKEY>(state.open.add(std::make_shared<const Path>(*path)));
    return ERROR_SUCCESS;
}

LSTATUS deleteKey(HKEY parent, LPCWSTR name, bool withSubKeys) {
    Registry& state = registry();
    std::lock_guard guard(state.lock);
    const auto path = pathOf(parent, name);
    // A null or empty name would mean the parent itself, so it is refused.
    if (!path || !name || !*name)
        return path ? ERROR_INVALID_PARAMETER : ERROR_INVALID_HANDLE;
    const Key* const key = find(state.root, *path);
    if (!key)
        return ERROR_FILE_NOT_FOUND;
    if (!withSubKeys && !key->keys.empty())
        return ERROR_ACCESS_DENIED;
    state.edit([path = *path](Key& root) { remove(root, path); });
    return ERROR_SUCCESS;
}

} // namespace

// Replaces the tree in memory; changes made before aren't carried over. If loading fails, the
// tree, the edits and the file in use stay as they were.
bool openRegistryFile(const std::u16string& path, std::string* reason) {
    Registry& state = registry();
    std::lock_guard guard(state.lock);
    std::string fault;
    const auto folder = std::filesystem::path(nativePath(path)).parent_path();
    if (std::error_code failure; !folder.empty() && !std::filesystem::is_directory(folder, failure) &&
                                 !std::filesystem::create_directories(folder, failure)) {
        if (reason)
            *reason = failure.message();
        return false;
    }
    auto root = load(path, fault);
    if (reason)
        *reason = fault;
    if (!root)
        return false;
    state.root = std::move(*root);
    state.edits.clear();
    for (const auto name : rootNames)
        make(state.root, {std::u16string(name)});
    mirror(state, machine());
    // Registered once, however often a file is opened. If that fails, the file's name stays empty
    // and the registry lives in memory only.
    static const int atEnd = std::atexit([] { saveRegistry(); });
    state.file = atEnd == 0 ? path : std::u16string();
    return atEnd == 0;
}

// Only this program's edits are applied to what the file holds now, in the order they were made.
// If two programs set the same value, the one that saves last wins.
bool saveRegistry() {
    Registry& state = registry();
    std::lock_guard guard(state.lock);
    if (state.file.empty() || state.edits.empty())
        return true;
    // Held from loading to replacing; a save by another program in between would otherwise be
    // lost.
    const FolderLock lock(state.file);
    std::string fault;
    auto root = load(state.file, fault);
    if (!root)
        return false;
    for (const Edit& edit : state.edits)
        edit(*root);
    if (!replaceFile(state.file, write(*root)))
        return false;
    // Not before the file is written: after a failure the edits wait for the next save.
    state.edits.clear();
    state.root = std::move(*root);
    // The loaded tree may hold no or outdated machine settings, so they are set again.
    mirror(state, machine());
    return true;
}

struct RegistryTransaction::Former {
    Key root;
    size_t edits;
};

// The lock stays held until the destructor, which must therefore run on the same thread.
// Transactions may nest: an outer rollback also undoes what an inner one kept.
RegistryTransaction::RegistryTransaction() {
    registry().lock.lock();
    former.reset(new Former{registry().root, registry().edits.size()});
}

RegistryTransaction::~RegistryTransaction() {
    Registry& state = registry();
    if (!kept) {
        // Handles opened meanwhile aren't closed; if their key is gone now, withKey answers
        // ERROR_KEY_DELETED.
        state.root = std::move(former->root);
        // With 3 edits at the start and 5 now, the last 2 are dropped and a later save doesn't
        // replay them.
        state.edits.resize(former->edits);
    }
    state.lock.unlock();
}

} // namespace platform

using namespace platform;

LSTATUS RegCreateKeyExW(HKEY key, LPCWSTR subKey, DWORD, LPCWSTR, DWORD, REGSAM, void*, HKEY* result,
                        DWORD* disposition) {
    return openKey(key, subKey, true, result, disposition);
}
LSTATUS RegCreateKeyW(HKEY key, LPCWSTR subKey, HKEY* result) {
    return openKey(key, subKey, true, result, nullptr);
}
LSTATUS RegOpenKeyExW(HKEY key, LPCWSTR subKey, DWORD, REGSAM, HKEY* result) {
    return openKey(key, subKey, false, result, nullptr);
}

// Roots aren't in the handle table; closing one succeeds without effect.
LSTATUS RegCloseKey(HKEY key) {
    return rootName(key) || registry().open.remove(key) ? ERROR_SUCCESS : ERROR_INVALID_HANDLE;
}

LSTATUS RegQueryValueExW(HKEY handle, LPCWSTR name, DWORD*, DWORD* type, BYTE* data, DWORD* size) {
    return withKey(handle, [&](const Key& key, const Path&) {
        const auto value = key.values.find(name ? name : u"");
        return value == key.values.end() ? LSTATUS(ERROR_FILE_NOT_FOUND)
                                         : deliver(value->second, type, data, size);
    });
}

LSTATUS RegSetValueExW(HKEY handle, LPCWSTR name, DWORD, DWORD type, const BYTE* data, DWORD size) {
    if (!data && size > 0)
        return ERROR_INVALID_PARAMETER;
    return withKey(handle, [&](const Key& key, const Path& path) {
        const auto* bytes = reinterpret_cast<const std::byte*>(data);
        Value value{type, std::vector(bytes, bytes + size)};
        const auto present = key.values.find(name ? name : u"");
        if (present != key.values.end() && present->second == value)
            return ERROR_SUCCESS; // no change that could undo another program's
        // Captured by value, as the caller's pointers may be gone when this is replayed. make
        // restores the key if another program has deleted it.
        registry().edit([path, name = std::u16string(name ? name : u""),
                         value = std::move(value)](Key& root) { make(root, path).values[name] = value; });
        return ERROR_SUCCESS;
    });
}

LSTATUS RegDeleteValueW(HKEY handle, LPCWSTR name) {
    return withKey(handle, [&](const Key& key, const Path& path) {
        const std::u16string wanted = name ? name : u"";
        if (!key.values.contains(wanted))
            return ERROR_FILE_NOT_FOUND;
        // find instead of make, so replaying a deletion doesn't create the key.
        registry().edit([path, wanted](Key& root) {
            if (Key* const there = find(root, path))
                there->values.erase(wanted);
        });
        return ERROR_SUCCESS;
    });
}

LSTATUS RegDeleteKeyW(HKEY key, LPCWSTR subKey) { return deleteKey(key, subKey, false); }
LSTATUS RegDeleteTreeW(HKEY key, LPCWSTR subKey) { return deleteKey(key, subKey, true); }

// The index counts in sorted order, so deletions shift it: of A, B and C, once A is deleted index
// 1 gives C and B is skipped.
LSTATUS RegEnumKeyExW(HKEY handle, DWORD index, LPWSTR name, DWORD* length, DWORD*, LPWSTR, DWORD*, void*) {
    return withKey(handle, [&](const Key& key, const Path&) {
        return index < key.keys.size() ? deliverName(std::next(key.keys.begin(), index)->first, name, length)
                                       : LSTATUS(ERROR_NO_MORE_ITEMS);
    });
}

// ---- CRegKey ----

LSTATUS CRegKey::Create(HKEY parent, LPCWSTR name) {
    // The old key is closed first, so `parent` must not be the handle this object owns.
    Close();
    return RegCreateKeyW(parent, name, &m_hKey);
}

LSTATUS CRegKey::Open(HKEY parent, LPCWSTR name, REGSAM access) {
    Close();
    return RegOpenKeyExW(parent, name, 0, access, &m_hKey);
}

LSTATUS CRegKey::Close() {
    // Detaching first leaves null behind, so closing twice does nothing.
    const HKEY key = Detach();
    return key ? RegCloseKey(key) : ERROR_SUCCESS;
}

HKEY CRegKey::Detach() { return std::exchange(m_hKey, nullptr); }

LSTATUS CRegKey::SetStringValue(LPCWSTR name, LPCWSTR value) {
    if (!value)
        return ERROR_INVALID_PARAMETER;
    return RegSetValueExW(m_hKey, name, 0, REG_SZ, reinterpret_cast<const BYTE*>(value),
                          DWORD(lstrlenW(value) + 1) * 2);
}

LSTATUS CRegKey::SetDWORDValue(LPCWSTR name, DWORD value) {
    return RegSetValueExW(m_hKey, name, 0, REG_DWORD, reinterpret_cast<const BYTE*>(&value), sizeof value);
}

LSTATUS CRegKey::SetBinaryValue(LPCWSTR name, const void* value, ULONG size) {
    return RegSetValueExW(m_hKey, name, 0, REG_BINARY, static_cast<const BYTE*>(value), size);
}

// The data of a value of that type, as it is stored.
static LSTATUS queryTyped(HKEY key, LPCWSTR name, DWORD wanted, std::vector<BYTE>& data) {
    DWORD type = REG_NONE;
    DWORD size = 0;
    // Asks for type and size only. If another thread makes the value longer before the second
    // query, that one returns ERROR_MORE_DATA.
    const LSTATUS found = RegQueryValueExW(key, name, nullptr, &type, nullptr, &size);
    if (found != ERROR_SUCCESS)
        return found;
    if (type != wanted)
        return ERROR_INVALID_DATA;
    data.resize(size + 1); // never without an address
    const LSTATUS result = RegQueryValueExW(key, name, nullptr, nullptr, data.data(), &size);
    data.resize(size);
    return result;
}

LSTATUS CRegKey::QueryStringValue(LPCWSTR name, LPWSTR value, ULONG* length) const {
    std::vector<BYTE> data;
    const LSTATUS found = queryTyped(m_hKey, name, REG_SZ, data);
    if (found != ERROR_SUCCESS || !length)
        return found != ERROR_SUCCESS ? found : ERROR_INVALID_PARAMETER;
    std::u16string text(data.size() / 2, 0);
    std::memcpy(text.data(), data.data(), text.size() * 2);
    text.resize(size_t(lstrlenW(text.c_str()))); // the writer may have left out the terminating null
    // A stored "AB" needs room for 3. The length is reported even if the room is too small or
    // `value` is null.
    const ULONG room = *length;
    *length = ULONG(text.size()) + 1;
    if (value && room < *length)
        return ERROR_MORE_DATA;
    if (value)
        lstrcpynW(value, text.c_str(), int(room));
    return ERROR_SUCCESS;
}

LSTATUS CRegKey::QueryDWORDValue(LPCWSTR name, DWORD& value) const {
    std::vector<BYTE> data;
    const LSTATUS found = queryTyped(m_hKey, name, REG_DWORD, data);
    if (found != ERROR_SUCCESS)
        return found;
    // RegSetValueExW stores data of any size under any type, so the type alone doesn't promise
    // four bytes.
    if (data.size() != sizeof value)
        return ERROR_INVALID_DATA;
    std::memcpy(&value, data.data(), sizeof value);
    return ERROR_SUCCESS;
}

// Checks the type without data, then lets deliver fill the caller's buffer; a null `value` asks
// for the size.
LSTATUS CRegKey::QueryBinaryValue(LPCWSTR name, void* value, ULONG* size) const {
    DWORD type = REG_NONE;
    const LSTATUS found = RegQueryValueExW(m_hKey, name, nullptr, &type, nullptr, nullptr);
    if (found != ERROR_SUCCESS)
        return found;
    return type == REG_BINARY
               ? RegQueryValueExW(m_hKey, name, nullptr, nullptr, static_cast<BYTE*>(value), size)
               : LSTATUS(ERROR_INVALID_DATA);
}

LSTATUS CRegKey::DeleteValue(LPCWSTR name) { return RegDeleteValueW(m_hKey, name); }
LSTATUS CRegKey::DeleteSubKey(LPCWSTR name) { return RegDeleteKeyW(m_hKey, name); }
// Takes sub-keys along, where DeleteSubKey refuses a key that has some.
LSTATUS CRegKey::RecurseDeleteKey(LPCWSTR name) { return RegDeleteTreeW(m_hKey, name); }
