// The registry: a tree of keys with typed values. It lives in memory; a program may keep it in a file.
#pragma once

#include "platform/core/Types.h"

#include <memory>
#include <string>

namespace platform {

// Loads the file and keeps it up to date from now on: by RegFlushKey and at the end of the program. A missing
// file is an empty registry. False, with the reason, when the file is damaged or can't be read: it is then
// never written.
bool openRegistryFile(const std::u16string& path, std::string* reason = nullptr);
// Writes what has changed into the file, which may hold changes of other programs by now; they stay. False
// when that fails, true without a file.
bool saveRegistry();

// Changes made during the lifetime of this object are rolled back by its destructor, unless `keep` was
// called. Other threads wait meanwhile.
class RegistryTransaction {
public:
    RegistryTransaction();
    ~RegistryTransaction();
    RegistryTransaction(const RegistryTransaction&) = delete;
    RegistryTransaction& operator=(const RegistryTransaction&) = delete;
    void keep() { kept = true; }

private:
    struct Former;
    std::unique_ptr<Former> former;
    bool kept = false;
};

} // namespace platform

using LSTATUS = LONG;
using REGSAM = DWORD;
using PHKEY = HKEY*;

inline const HKEY HKEY_CLASSES_ROOT = reinterpret_cast<HKEY>(uintptr_t(0x80000000));
inline const HKEY HKEY_CURRENT_USER = reinterpret_cast<HKEY>(uintptr_t(0x80000001));
inline const HKEY HKEY_LOCAL_MACHINE = reinterpret_cast<HKEY>(uintptr_t(0x80000002));
inline const HKEY HKEY_USERS = reinterpret_cast<HKEY>(uintptr_t(0x80000003));

inline constexpr REGSAM KEY_READ = 0x20019;
inline constexpr REGSAM KEY_WRITE = 0x20006;
inline constexpr REGSAM KEY_ALL_ACCESS = 0xF003F;
inline constexpr DWORD REG_NONE = 0;
inline constexpr DWORD REG_SZ = 1;
inline constexpr DWORD REG_EXPAND_SZ = 2;
inline constexpr DWORD REG_BINARY = 3;
inline constexpr DWORD REG_DWORD = 4;
inline constexpr DWORD REG_MULTI_SZ = 7;
inline constexpr DWORD REG_OPTION_NON_VOLATILE = 0;
inline constexpr DWORD REG_CREATED_NEW_KEY = 1;
inline constexpr DWORD REG_OPENED_EXISTING_KEY = 2;

// All return ERROR_SUCCESS or an error code. Names are compared ignoring case; `subKey` may name several
// levels, separated by backslashes. Sizes count bytes, lengths of names characters.
LSTATUS RegCreateKeyExW(HKEY key, LPCWSTR subKey, DWORD reserved, LPCWSTR keyClass, DWORD options,
                        REGSAM access, void* security, HKEY* result, DWORD* disposition);
LSTATUS RegCreateKeyW(HKEY key, LPCWSTR subKey, HKEY* result);
LSTATUS RegOpenKeyExW(HKEY key, LPCWSTR subKey, DWORD options, REGSAM access, HKEY* result);
LSTATUS RegCloseKey(HKEY key);
// Null or an empty name is the key's default value. A null `data` asks for the size; one that is too small
// gives ERROR_MORE_DATA and the size.
LSTATUS RegQueryValueExW(HKEY key, LPCWSTR name, DWORD* reserved, DWORD* type, BYTE* data, DWORD* size);
LSTATUS RegSetValueExW(HKEY key, LPCWSTR name, DWORD reserved, DWORD type, const BYTE* data, DWORD size);
LSTATUS RegDeleteValueW(HKEY key, LPCWSTR name);
LSTATUS RegDeleteKeyW(HKEY key, LPCWSTR subKey);  // only a key without sub-keys
LSTATUS RegDeleteTreeW(HKEY key, LPCWSTR subKey); // the key with all below it
LSTATUS RegEnumKeyExW(HKEY key, DWORD index, LPWSTR name, DWORD* length, DWORD* reserved, LPWSTR keyClass,
                      DWORD* classLength, void* lastWrite);

// Owns an open key; reads check the type.
class CRegKey {
public:
    CRegKey() = default;
    explicit CRegKey(HKEY key) : m_hKey(key) {}
    CRegKey(CRegKey&& other) noexcept : m_hKey(other.Detach()) {}
    ~CRegKey() { Close(); }

    LSTATUS Create(HKEY parent, LPCWSTR name);
    LSTATUS Open(HKEY parent, LPCWSTR name, REGSAM access = KEY_READ | KEY_WRITE);
    LSTATUS Close();
    HKEY Detach();
    operator HKEY() const { return m_hKey; }

    LSTATUS SetStringValue(LPCWSTR name, LPCWSTR value);
    LSTATUS SetDWORDValue(LPCWSTR name, DWORD value);
    LSTATUS SetBinaryValue(LPCWSTR name, const void* value, ULONG size);
    // ERROR_INVALID_DATA for a value of another type. Lengths count characters with the terminating null.
    LSTATUS QueryStringValue(LPCWSTR name, LPWSTR value, ULONG* length) const;
    LSTATUS QueryDWORDValue(LPCWSTR name, DWORD& value) const;
    LSTATUS QueryBinaryValue(LPCWSTR name, void* value, ULONG* size) const;
    LSTATUS DeleteValue(LPCWSTR name);
    LSTATUS DeleteSubKey(LPCWSTR name);
    LSTATUS RecurseDeleteKey(LPCWSTR name);

    HKEY m_hKey = nullptr;
};
