// All that the bar shows as a choice is an item description: a button's face, an entry of a box or a menu.
// Buttons and entries refer to descriptions by their position in one list, which begins with the templates.
#pragma once

#include "controls/workflow/bar/WbcTypes.h"
#include "platform/core/Text.h"
#include "toolkit/framework/Assistant.h"

#include <optional>
#include <span>
#include <vector>

// Ids of the child windows. Each box belongs to the button whose id is boxIdOffset less.
enum BarControlId : UINT {
    IDC_WORKFLOWBUTTON = 1,
    IDC_SOURCEBUTTON,
    IDC_PROCESSBUTTON,
    IDC_TARGETBUTTON,
    IDC_WORKFLOWBOX,
    IDC_SOURCEBOX,
    IDC_PROCESSBOX,
    IDC_TARGETBOX,
    IDC_BUTTONHOST,
    IDC_PAGER,
    IDC_COMPACTBUTTON,
    IDC_LEFTARROW,
    IDC_RIGHTARROW,
    IDC_WORKFLOWVIEW,
};
inline constexpr UINT boxIdOffset = IDC_WORKFLOWBOX - IDC_WORKFLOWBUTTON;

// The numbers are stored in the documents' settings.
enum class ItemType : int {
    None = 0,
    WorkflowGroup, // these four hold the texts of the boxes themselves
    SourceGroup,
    ProcessGroup,
    TargetGroup,
    ThreeSteps = 5,
    TwoSteps,
    RunningBuiltIn, // these four are faces of the workflow button only
    RunningFile,
    StoppingBuiltIn,
    StoppingFile,
    CreateWorkflow,
    ImportWorkflow,
    WorkflowFile,
    Automatic = 14,
    SingleColumn,
    MultiColumn,
    Table,
    Spreadsheet,
    Form,
    Legal,
    Custom,
    EmbeddedTemplate,
    TemplateFile,
    LoadFiles = 24,
    Camera,
    Scan,
    ScanColor,
    ScanBlackWhite,
    ScanGray,
    InputLink,
    Save = 31,
    Convert,
    OutputLink,
};
constexpr bool IsRunFace(ItemType type) {
    return type >= ItemType::RunningBuiltIn && type <= ItemType::StoppingFile;
}
constexpr bool IsScan(ItemType type) { return type >= ItemType::Scan && type <= ItemType::ScanGray; }

enum class ItemText { PlainLabel, ToolTip, Status, MenuLabel };

struct WBCITEMDESC {
    struct Text {
        UINT id = 0;
        UINT formatId = 0; // applied to the name
        CString text;      // goes before both
    };
    ItemType type = ItemType::None;
    int barImage = -1;
    int boxImage = -1;
    CString key; // tells items of one type apart: a path, the name of an embedded template, a link's id
    CString name;
    Text label, toolTip, status;
    CComPtr<HM::ILinkStep> step; // of a link, which has its own texts

    CString GetText(ItemText which, std::optional<LONG> language) const;
};

inline constexpr size_t templateCount = 34;
std::vector<WBCITEMDESC> MakeTemplates();
std::vector<UINT> GetBarBitmaps(); // in the order that the templates' `barImage` counts in

// Ties `count` commands, from `command` on, to the entries of that type in a box.
struct WBCSTOCKITEM {
    ItemType type;
    LONG command;
    UINT box;
    bool executes = false; // runs the step after choosing it
    int count = 1;

    bool Contains(LONG other) const { return other >= command && other < command + count; }
};
const WBCSTOCKITEM* FindStockItem(LONG command); // null unless it is an item command
const WBCSTOCKITEM* FindStockItem(ItemType type, bool executes);

// The entries for a scanner's colour modes, in the order of the source box.
struct ScanKind {
    ItemType type;
    LONG colorMode;
};
std::span<const ScanKind> GetScanKinds();

CString LoadBarString(UINT id); // empty when it is missing
