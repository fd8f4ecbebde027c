/*
 * Converts workflow definitions to and from lines of text, and wraps a workflow's name in an
 * IWFFile. Reading checks the size, then `parse` takes line after line: a step's key opens a step,
 * and the indented lines below it go to `readSetting`, where the step's type decides how each
 * value is read. One line that isn't understood rejects the whole file. Writing produces the same
 * lines but leaves out settings that equal their presets.
 */
#include "toolkit/framework/workflow/WorkflowFile.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/MessageBox.h"
#include "toolkit/framework/ExportFormats.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>
#include <charconv>
#include <sstream>

namespace HM {
namespace {

constexpr std::string_view firstLine = "workflow 1", indent = "  ";
// 1048576 bytes; a file of just this size is still read.
constexpr DWORD largestFile = 1 << 20;
constexpr HRESULT notFound = HRESULT_FROM_WIN32(ERROR_FILE_NOT_FOUND);

// The cast matters where char is signed: the bytes of UTF-8 above 127 would be negative and count
// as control characters.
bool isControl(char character) { return BYTE(character) < ' '; }

// The number must fill the text: "12" gives 12, while "", "12a" and a value too large for LONG
// give nothing.
std::optional<LONG> numberIn(std::string_view text) {
    LONG number = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
    return error == std::errc() && end == text.end() ? std::optional(number) : std::nullopt;
}

bool readSetting(Step& step, std::string_view name, std::string_view text) {
    const SettingType* const type = step.type->findSetting(name);
    if (!type)
        return false;
    // The first line for a name puts in the preset, whose type tells how to read the text. Later
    // lines find the value already there, so a list grows by one entry a line and a single value
    // is overwritten.
    Setting& value = step.settings.try_emplace(type->name, type->preset).first->second;
    const std::optional<LONG> number = numberIn(text);
    if (auto* list = std::get_if<Texts>(&value))
        list->push_back(platform::fromUtf8(text));
    else if (std::holds_alternative<std::u16string>(value))
        value = platform::fromUtf8(text);
    else if (!number)
        return false;
    else if (auto* numbers = std::get_if<Numbers>(&value))
        numbers->push_back(*number);
    else
        value = std::holds_alternative<bool>(value) ? Setting(*number != 0) : Setting(*number);
    // A converter must also be an export format known here, or the file is refused.
    return type->editor != SettingType::Converter || findExportFormat(std::get<std::u16string>(value));
}

std::optional<WorkflowDefinition> parse(const std::string& text) {
    WorkflowDefinition workflow;
    std::optional<LONG> announced;
    std::istringstream lines(text);
    bool begun = false;
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r'))
            line.pop_back();
        // Checked after the '\r' of a Windows line end is gone, so both kinds of line end pass,
        // but a tab does not.
        if (std::ranges::any_of(line, isControl))
            return {};
        const size_t sign = line.find('=');
        // The line is split at its first '=', so "name=a=b" gives the name "a=b". Without a sign
        // the key is the whole line.
        const std::string key = line.substr(0, sign), value = sign == line.npos ? "" : line.substr(sign + 1);
        bool understood = true;
        if (!std::exchange(begun, true))
            understood = line == firstLine;
        else if (key == "name")
            workflow.name = platform::fromUtf8(value);
        else if (key == "steps")
            understood = (announced = numberIn(value)).has_value();
        else if (line.starts_with(indent))
            understood = !workflow.steps.empty() &&
                         readSetting(workflow.steps.back(), key.substr(indent.size()), value);
        else if (const StepType* type = findStepType(line))
            workflow.steps.push_back({type});
        else
            understood = line.empty();
        if (!understood)
            return {};
    }
    const size_t count = workflow.steps.size();
    // Both tests catch a file that was cut short: getline would accept a last line without its
    // end, and "steps=3" above two steps shows that one is lost.
    const bool whole = text.ends_with('\n') && (!announced || size_t(*announced) == count);
    return whole && count > 0 && count <= mostSteps ? std::optional(workflow) : std::nullopt;
}

// `parse` refuses control characters, and a line break would begin a new line of the file, so each
// of them becomes a space.
std::string lineOf(std::string_view key, const std::u16string& value) {
    std::string text = platform::toUtf8(value);
    std::ranges::replace_if(text, isControl, ' ');
    return std::string(key) + "=" + text + "\n";
}

// Gives one text for each line to be written: the numbers 3 and 5 make "3" and "5", a bool makes
// "0" or "1", and an empty list makes none.
Texts textsOf(const Setting& value) {
    if (const auto* list = std::get_if<Texts>(&value))
        return *list;
    if (const auto* text = std::get_if<std::u16string>(&value))
        return {*text};
    const auto* single = std::get_if<LONG>(&value);
    const auto* numbers = std::get_if<Numbers>(&value);
    Texts texts;
    for (const LONG number : numbers ? *numbers : Numbers{single ? *single : LONG(std::get<bool>(value))})
        texts.push_back(platform::format(u"%d", {number}));
    return texts;
}

class NamedWorkflow : public platform::Object<IWFFile> {
public:
    explicit NamedWorkflow(std::u16string name) : name(std::move(name)) {}
    HRESULT GetName(BSTR* target) override { return toolkit::giveText(target, name); }
    HRESULT Close() override {
        return S_OK; // the file was read whole and isn't held open
    }

private:
    const std::u16string name;
};

} // namespace

HRESULT readWorkflow(const std::u16string& path, WorkflowDefinition& workflow) {
    WIN32_FILE_ATTRIBUTE_DATA facts{};
    // Any failure to get the attributes is reported as a missing file.
    if (!GetFileAttributesExW(path.c_str(), GetFileExInfoStandard, &facts))
        return notFound;
    if (facts.nFileSizeHigh != 0 || facts.nFileSizeLow == 0 || facts.nFileSizeLow > largestFile)
        return E_FAIL;
    const auto bytes = platform::readFile(path);
    auto parsed = bytes ? parse({reinterpret_cast<const char*>(bytes->data()), bytes->size()}) : std::nullopt;
    if (!parsed)
        return E_FAIL;
    // Assigned only after everything was understood, so on failure the caller's workflow stays as
    // it was.
    workflow = std::move(*parsed);
    if (workflow.name.empty())
        workflow.name = platform::splitPath(path).name;
    return S_OK;
}

HRESULT writeWorkflow(const std::u16string& path, const WorkflowDefinition& workflow) {
    // `parse` demands at least one step, so a file without any could not be read back.
    if (workflow.steps.empty())
        return E_FAIL;
    std::string text = std::string(firstLine) + "\n" + lineOf("name", workflow.name) +
                       "steps=" + std::to_string(workflow.steps.size()) + "\n";
    for (const Step& step : workflow.steps) {
        text += std::string(step.type->key) + "\n";
        for (const SettingType& setting : step.type->settings)
            if (const Setting value = step.valueOf(setting); value != setting.preset)
                for (const std::u16string& entry : textsOf(value))
                    text += std::string(indent) + lineOf(setting.name, entry);
    }
    return platform::replaceFile(path, std::as_bytes(std::span(text)))
               ? S_OK
               : HRESULT_FROM_WIN32(ERROR_WRITE_FAULT);
}

void showUnreadableWorkflow(HWND owner, const std::u16string& path, HRESULT failure) {
    const std::u16string text =
        path + u"\n" +
        (failure == notFound ? platform::tr(u"This workflow file no longer exists.")
                             : platform::tr(u"This file is damaged, or it is not a workflow."));
    MessageBoxW(owner, text.c_str(), platform::tr(u"Workflow"), MB_OK | MB_ICONEXCLAMATION);
}

CComPtr<IWFFile> makeWorkflowFile(std::u16string name) { return new NamedWorkflow(std::move(name)); }

} // namespace HM
