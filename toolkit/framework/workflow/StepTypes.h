// The table of step types: what each is called, which activity does its work, and which settings it has.
// Names, summaries and labels are English; whoever shows one passes it through `platform::tr`.
#pragma once

#include "platform/core/Translation.h"
#include "toolkit/framework/Workflow.h"
#include "toolkit/framework/workflow/Icons.h"

#include <map>
#include <span>
#include <string>
#include <variant>
#include <vector>

namespace HM {

using Texts = std::vector<std::u16string>;
using Numbers = std::vector<LONG>;
using Setting = std::variant<bool, LONG, std::u16string, Texts, Numbers>;
using Settings = std::map<std::string, Setting>;

struct SettingType {
    // How the assistant lets the user change it.
    enum Editor { Hidden, CheckBox, TextList, Converter, OutputFile, ResourceFile, TemplateFile, Languages };

    const char* name;
    Setting preset; // also fixes the type
    Editor editor = Hidden;
    const char16_t* label = u"";
    const char* shownAs = nullptr; // a second name among the activity's parameters
};

// The event through which a step asks the host for the files that it may offer.
struct DefaultsRequest {
    const char* source = nullptr;
    const char* parameter = nullptr;
    const char* list = nullptr;
    // Of steps with a template: the parameter that names its folder, and the events that tell the host of a
    // folder that the user went to and of a file that was written.
    const char *folder = nullptr, *folderEvent = nullptr, *fileEvent = nullptr;
};

// In the order in which steps usually follow each other.
enum class Stage { Input, Enhance, Zone, Recognise, Correct, Mark, Output };

inline constexpr LONG WF_NOTINSTALLED = 0; // the activity code of a step that is passed over

struct StepType {
    GUID id;
    const char* key; // in workflow files
    LONG code;
    Stage stage;
    Icon icon;
    const char16_t* name;
    const char16_t* summary =
        platform::translatable(u"This step is not installed here. A workflow passes over it.");
    std::vector<SettingType> settings = {};
    DefaultsRequest defaults = {};
    bool offered = true; // by the assistant

    bool isLink() const { return code == WF_LINKIN || code == WF_LINKOUT; }
    const SettingType* findSetting(std::string_view name) const;
};

std::span<const StepType> stepTypes();
const StepType* findStepType(REFGUID id);
const StepType* findStepType(std::string_view key);

struct Step {
    const StepType* type;
    Settings settings = {}; // those that differ from the presets, at least

    Setting valueOf(const SettingType& setting) const;
};

// What a workflow file holds.
struct WorkflowDefinition {
    std::u16string name;
    std::vector<Step> steps;
};

} // namespace HM
