/*
 * Keeps small values, texts and the property streams of controls under one registry key, and ties
 * the registry to a file in the person's configuration folder. OpenSettings belongs before the
 * first read, since values from an earlier run come in with that file. Each access opens the key
 * anew, so no handle is shared between calls. Reads fall back to a default, or to null for a
 * stream.
 */
#include "sample/Settings.h"

#include "platform/com/Ole.h"
#include "platform/core/Files.h"
#include "platform/core/Registry.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace {

std::u16string settingsFolder;

// Create also opens a key that exists, so the first read on a new machine works too. The key
// closes itself when the returned object goes.
CRegKey sampleKey() {
    CRegKey key;
    key.Create(HKEY_CURRENT_USER, u"Software\\Lumeric\\Sample");
    return key;
}

// Empty when the environment names none.
std::filesystem::path configurationFolder() {
    // A relative or empty value is passed over, and .config in the home folder is used instead.
    if (const char* folder = std::getenv("XDG_CONFIG_HOME"); folder && *folder == '/')
        return folder;
    const char* home = std::getenv("HOME");
    return home ? std::filesystem::path(home) / ".config" : std::filesystem::path();
}

} // namespace

std::u16string OpenSettings() {
    const std::filesystem::path folder = configurationFolder();
    if (folder.empty())
        return {};
    const std::string file = folder / "lumeric" / "registry", aside = file + ".damaged";
    std::error_code failure;
    // A failure isn't reported here, as it shows when the registry file can't be opened.
    std::filesystem::create_directories(folder / "lumeric", failure);
    settingsFolder = platform::fromNativePath((folder / "lumeric").string());
    // Every new document starts from these recognition settings.
    KernelSetUserDictionary(0, (settingsFolder + u"/My Words.ud").c_str(), nullptr);
    std::string reason;
    if (platform::openRegistryFile(platform::fromNativePath(file), &reason))
        return {};
    // The damaged file makes room for a new one, and replaces one set aside earlier. Its path is
    // returned if both the renaming and the second opening succeed. Otherwise the reason from the
    // first attempt is printed.
    std::filesystem::rename(file, aside, failure);
    if (!failure && platform::openRegistryFile(platform::fromNativePath(file)))
        return platform::fromNativePath(aside);
    std::fprintf(stderr, "Settings can't be kept in %s: %s\n", file.c_str(), reason.c_str());
    return {};
}

std::u16string SettingsFolder() { return settingsFolder; }

int ReadSetting(LPCWSTR name, int otherwise) {
    DWORD value = 0;
    // Negative numbers survive the way through DWORD: -1 is stored as 0xFFFFFFFF and comes back as
    // -1.
    return sampleKey().QueryDWORDValue(name, value) == ERROR_SUCCESS ? int(value) : otherwise;
}

void WriteSetting(LPCWSTR name, int value) { sampleKey().SetDWORDValue(name, DWORD(value)); }

std::u16string ReadTextSetting(LPCWSTR name, LPCWSTR otherwise) {
    const CRegKey key = sampleKey();
    ULONG length = 0;
    // The first query yields the length, the second the text. The extra element keeps the buffer
    // from being empty when there is no value.
    key.QueryStringValue(name, nullptr, &length);
    std::vector<WCHAR> text(length + 1);
    return key.QueryStringValue(name, text.data(), &length) == ERROR_SUCCESS ? text.data() : otherwise;
}

void WriteTextSetting(LPCWSTR name, LPCWSTR text) { sampleKey().SetStringValue(name, text ? text : u""); }

CComPtr<IStream> SavedProperties(LPCWSTR name) {
    const CRegKey key = sampleKey();
    ULONG size = 0;
    key.QueryBinaryValue(name, nullptr, &size);
    std::vector<uint8_t> bytes(size);
    if (size == 0 || key.QueryBinaryValue(name, bytes.data(), &size) != ERROR_SUCCESS)
        return nullptr;
    return platform::makeStream(bytes);
}

void LoadControl(LPCWSTR name, IUnknown* control) {
    const CComQIPtr<IPersistStreamInit> properties = control;
    if (const CComPtr<IStream> saved = SavedProperties(name); saved && properties)
        properties->Load(saved);
}

void SaveControl(LPCWSTR name, IUnknown* control) {
    const CComQIPtr<IPersistStreamInit> properties = control;
    const CComPtr<IStream> stream = platform::makeStream();
    // On failure the properties saved earlier stay in place.
    if (!properties || FAILED(properties->Save(stream, TRUE)))
        return;
    const std::vector<uint8_t> bytes = platform::contents(stream);
    sampleKey().SetBinaryValue(name, bytes.data(), ULONG(bytes.size()));
}
