/*
 * Reads and writes one set of kernel settings at a time, finding each setting by its name. A
 * choice is kept as two settings, a type number and a key text, and counts only while the version
 * setting reads as expected. The process choice has no such pair: it is worked out from the
 * kernel's processing mode and the legal pleading flag, and is set through both.
 */
#include "controls/workflow/bar/BarSettings.h"

#include "toolkit/kernel/RecognitionSettings.h"

#include <algorithm>

namespace BarSettings {
namespace {

constexpr char versionSetting[] = "DorvPlus.Document.WFBCS.Version";
constexpr int version = 0xF0001;
constexpr char legalPleading[] = "Kernel.LegalPleading", customLayout[] = "DorvPlus.Document.CustomLayout";

struct ProcessKind {
    ItemType type;
    int mode;
};
// Legal has no row, because it is told by its own flag and not by a mode.
constexpr ProcessKind processKinds[] = {
    {ItemType::Automatic, PROCESSING_AUTOMATIC},     {ItemType::SingleColumn, PROCESSING_SINGLECOLUMN},
    {ItemType::MultiColumn, PROCESSING_MULTICOLUMN}, {ItemType::Table, PROCESSING_TABLE},
    {ItemType::Spreadsheet, PROCESSING_SPREADSHEET}, {ItemType::Form, PROCESSING_FORM},
    {ItemType::Custom, PROCESSING_CUSTOM},
};

// Null when the kernel doesn't know the name; the readers and writers here then do nothing.
KSETTING Find(const char* name) {
    KSETTING setting = nullptr;
    return KernelFindSetting(0, name, &setting, 0) < 0 ? nullptr : setting;
}

KSETTING DeclareInt(const char* name, int preset) {
    constexpr int ofDocuments = 2;
    KSETTING setting = nullptr;
    KernelDeclareInt(&setting, ofDocuments, 0, name, 0, preset, 0);
    return setting;
}

void WriteInt(int set, const char* name, int value) {
    if (const KSETTING setting = Find(name))
        KernelWriteInt(set, setting, value);
}

std::string TypeName(const char* name) { return std::string(name) + ".Type"; }
std::string KeyName(const char* name) { return std::string(name) + ".ID"; }

} // namespace

std::optional<int> ReadInt(int set, const char* name) {
    const KSETTING setting = Find(name);
    int value = 0;
    return setting && KernelReadInt(set, setting, &value) >= 0 ? std::optional(value) : std::nullopt;
}

std::optional<CString> ReadText(int set, const char* name) {
    const KSETTING setting = Find(name);
    const WCHAR* text = nullptr;
    return setting && KernelReadText(set, setting, &text) >= 0 ? std::optional<CString>(text) : std::nullopt;
}

void WriteText(int set, const char* name, LPCWSTR text) {
    if (const KSETTING setting = Find(name))
        KernelWriteText(set, setting, text);
}

// Both halves must be readable. A type without its key, or another version, gives a choice of type
// None.
Choice GetSetting(int set, const char* name) {
    if (ReadInt(set, versionSetting) != version)
        return {};
    const std::optional<int> type = ReadInt(set, TypeName(name).c_str());
    const std::optional<CString> key = ReadText(set, KeyName(name).c_str());
    return type && key ? Choice{ItemType(*type), *key} : Choice();
}

void SetSetting(int set, const char* name, const Choice& choice) {
    // The version is only declared, with the expected number as its preset; no value is written to
    // the set.
    DeclareInt(versionSetting, version);
    const KSETTING type = DeclareInt(TypeName(name).c_str(), 0);
    KSETTING key = nullptr;
    KernelDeclareText(&key, 0, KeyName(name).c_str(), 0, u"");
    for (const int target : {set, defaults}) {
        KernelWriteInt(target, type, int(choice.type));
        KernelWriteText(target, key, choice.key);
    }
}

ItemType GetProcessKind(int set) {
    // The flag goes first, since SetProcessKind stores Legal as automatic mode plus the flag. The
    // mode alone would give Automatic.
    if (ReadInt(set, legalPleading).value_or(0))
        return ItemType::Legal;
    int mode = 0;
    KernelGetProcessingMode(set, &mode);
    const auto kind = std::ranges::find(processKinds, mode, &ProcessKind::mode);
    return kind == std::end(processKinds) ? ItemType::Custom : kind->type;
}

void SetProcessKind(int set, ItemType type) {
    const auto kind = std::ranges::find(processKinds, type, &ProcessKind::type);
    KernelSetProcessingMode(set, kind == std::end(processKinds) ? PROCESSING_AUTOMATIC : kind->mode);
    // Written for every type, so that a change from Legal to Table also clears the flag.
    WriteInt(set, legalPleading, type == ItemType::Legal);
}

void SetCustomLayout(int set) { WriteInt(set, customLayout, PROCESSING_CUSTOM); }

} // namespace BarSettings
