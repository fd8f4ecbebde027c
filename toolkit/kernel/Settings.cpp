/*
 * Keeps the settings of the process in one table by name, each with a preset and the values that
 * single sets have of their own. The declaring functions go through declare(), which hands out a
 * pointer to the table's entry; reads go through find() and writes through store(), which take
 * that pointer and a settings identifier. A copied set receives only the values that its source
 * holds itself, so a later change in set 0 still shows through for the rest. The revision lets
 * callers notice that a value was written without comparing values.
 */
#include "toolkit/kernel/Settings.h"

#include "platform/core/Lasting.h"
#include "toolkit/kernel/Results.h"

#include <map>
#include <set>
#include <string>
#include <variant>

using Value = std::variant<int, std::u16string>;

// The type of the preset is the type of the setting: store() and declare() refuse the other one.
struct KernelSetting {
    Value preset;
    std::map<int, Value> values; // by settings identifier
};

namespace {

struct Settings {
    std::map<std::string, KernelSetting> byName{
        // Others only look these up.
        {"Kernel.LegalPleading", {0, {}}},
        {"DorvPlus.Document.CustomLayout", {0, {}}},
        {"DorvPlus.Document.ZoneTemplate", {std::u16string(), {}}},
        {"DorvPlus.Document.SelManLoadedPages", {1, {}}},
        {"DorvPlus.App.Folder.Workflows", {std::u16string(), {}}},
        {"DorvPlus.App.Folder.PreprocTemplate", {std::u16string(), {}}},
        {"DorvPlus.App.Folder.ZoneTemplate", {std::u16string(), {}}},
    };
    std::set<int> sets{0};
    int current = 0;
    int revision = 0;
};
Settings& settings() {
    static auto& instance = platform::lasting<Settings>();
    return instance;
}

// An existing entry is left as it is, and the new preset is dropped. Entries aren't erased and a
// map doesn't move its elements, which is why the pointer stays valid.
int declare(KSETTING* setting, const char* name, Value preset) {
    if (!setting || !name)
        return KERNEL_FAILED;
    KernelSetting& entry = settings().byName.try_emplace(name, KernelSetting{preset, {}}).first->second;
    if (entry.preset.index() != preset.index())
        return KERNEL_FAILED;
    *setting = &entry;
    return 0;
}

// Looks in the set, then in set 0, then at the preset. Null for an unknown set, and also when the
// setting has the other type.
template <class T>
const T* find(int sid, KSETTING setting) {
    if (!setting || !settings().sets.count(sid))
        return nullptr;
    for (const int set : {sid, 0})
        if (const auto found = setting->values.find(set); found != setting->values.end())
            return std::get_if<T>(&found->second);
    return std::get_if<T>(&setting->preset);
}

int store(int sid, KSETTING setting, Value value) {
    if (!setting || !settings().sets.count(sid) || setting->preset.index() != value.index())
        return KERNEL_FAILED;
    // A first value of its own counts as a change even if it equals what the set got from set 0
    // until now. `value` is copied here, so it is still whole for the comparison and the move
    // below.
    const auto [place, isNew] = setting->values.try_emplace(sid, value);
    if (isNew || place->second != value)
        ++settings().revision;
    place->second = std::move(value);
    return 0;
}

// A string can't be made from a null pointer; null stands for an empty text.
std::u16string textOf(const WCHAR* text) { return text ? text : u""; }

} // namespace

int kGetSID() { return settings().current; }
int kSetSID(int sid) {
    if (!settings().sets.count(sid))
        return KERNEL_FAILED;
    settings().current = sid;
    return 0;
}

int KernelCopySID(int sid) {
    if (!settings().sets.count(sid))
        return KERNEL_FAILED;
    // Numbers go up from 1 and aren't given out again, so the identifier of a freed set stays
    // unknown instead of meaning a later copy.
    static int last = 0;
    const int copy = ++last;
    settings().sets.insert(copy);
    for (auto& [name, setting] : settings().byName)
        if (const auto found = setting.values.find(sid); found != setting.values.end())
            setting.values.emplace(copy, Value(found->second));
    return copy;
}
int KernelFreeSID(int sid) {
    if (sid == 0 || !settings().sets.erase(sid))
        return KERNEL_FAILED;
    for (auto& [name, setting] : settings().byName)
        setting.values.erase(sid);
    // The current set has to exist, so set 0, which can't be freed, takes its place.
    if (settings().current == sid)
        settings().current = 0;
    return 0;
}

// Only the values go. The sets, the current one and the entries themselves stay, so identifiers
// and KSETTING pointers can still be used.
void KernelForgetSettings() {
    for (auto& [name, setting] : settings().byName)
        setting.values.clear();
    ++settings().revision;
}

// Unlike the declaring functions this doesn't create a setting: a name that nobody has declared is
// a failure, and `setting` stays as it was.
int KernelFindSetting(int, const char* name, KSETTING* setting, int) {
    const auto found = settings().byName.find(name ? name : "");
    if (!setting || found == settings().byName.end())
        return KERNEL_FAILED;
    *setting = &found->second;
    return 0;
}
int KernelDeclareInt(KSETTING* setting, int, int, const char* name, int, int preset, int) {
    return declare(setting, name, preset);
}
int KernelDeclareText(KSETTING* setting, int, const char* name, int, const WCHAR* preset) {
    return declare(setting, name, textOf(preset));
}

KSETTING KernelNumberSetting(const char* name) {
    KSETTING setting = nullptr;
    KernelDeclareInt(&setting, 0, 0, name, 0, 0, 0);
    return setting;
}

KSETTING KernelTextSetting(const char* name) {
    KSETTING setting = nullptr;
    KernelDeclareText(&setting, 0, name, 0, u"");
    return setting;
}

int KernelReadInt(int sid, KSETTING setting, int* value) {
    const int* const found = find<int>(sid, setting);
    if (!found || !value)
        return KERNEL_FAILED;
    *value = *found;
    return 0;
}
int KernelReadText(int sid, KSETTING setting, const WCHAR** text) {
    const auto* const found = find<std::u16string>(sid, setting);
    if (!found || !text)
        return KERNEL_FAILED;
    *text = found->c_str();
    return 0;
}
int KernelSettingsRevision() { return settings().revision; }
int KernelWriteInt(int sid, KSETTING setting, int value) { return store(sid, setting, value); }
// The text is copied before the old value is replaced, so it may be the very one that
// KernelReadText returned for this setting.
int KernelWriteText(int sid, KSETTING setting, const WCHAR* text) {
    return store(sid, setting, textOf(text));
}
