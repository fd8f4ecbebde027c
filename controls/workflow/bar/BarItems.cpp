#include "controls/workflow/bar/BarItems.h"

#include "controls/workflow/bar/ResourceIds.h"
#include "toolkit/host/Scanner.h"

#include <algorithm>

namespace {

using enum ItemType;

struct BarPicture {
    ItemType type;
    UINT bitmap;
};
constexpr BarPicture barPictures[] = {
    {ThreeSteps, IDB_WBC_THREESTEPS},
    {TwoSteps, IDB_WBC_TWOSTEPS},
    {RunningBuiltIn, IDB_WBC_STOP},
    {RunningFile, IDB_WBC_STOPFILE},
    {StoppingBuiltIn, IDB_WBC_STOP},
    {StoppingFile, IDB_WBC_STOPFILE},
    {WorkflowFile, IDB_WBC_WORKFLOW},
    {LoadFiles, IDB_WBC_LOAD},
    {Camera, IDB_WBC_CAMERA},
    {Scan, IDB_WBC_SCAN},
    {ScanColor, IDB_WBC_SCANCOLOR},
    {ScanBlackWhite, IDB_WBC_SCANBW},
    {ScanGray, IDB_WBC_SCANGRAY},
    {Automatic, IDB_WBC_AUTOMATIC},
    {SingleColumn, IDB_WBC_SINGLECOLUMN},
    {MultiColumn, IDB_WBC_MULTICOLUMN},
    {Table, IDB_WBC_TABLE},
    {Spreadsheet, IDB_WBC_SPREADSHEET},
    {Form, IDB_WBC_FORM},
    {Legal, IDB_WBC_LEGAL},
    {Custom, IDB_WBC_CUSTOM},
    {TemplateFile, IDB_WBC_TEMPLATE},
    {EmbeddedTemplate, IDB_WBC_TEMPLATE},
    {Save, IDB_WBC_SAVE},
    {Convert, IDB_WBC_CONVERT},
};

struct TextIds {
    UINT label = 0, toolTip = 0, status = 0, labelFormat = 0, toolTipFormat = 0;
};
constexpr TextIds From(UINT label) { return {label, label + 1, label + 2}; }

constexpr int noImage = -1;
constexpr struct {
    ItemType type;
    int boxImage;
    TextIds texts;
} templates[] = {
    {None, noImage, {}},
    {WorkflowGroup, noImage, {0, IDS_WBC_WORKFLOWBOX_TIP, IDS_WBC_WORKFLOWBOX_STATUS}},
    {SourceGroup, noImage, {0, IDS_WBC_SOURCEBOX_TIP, IDS_WBC_SOURCEBOX_STATUS}},
    {ProcessGroup, noImage, {0, IDS_WBC_PROCESSBOX_TIP, IDS_WBC_PROCESSBOX_STATUS}},
    {TargetGroup, noImage, {0, IDS_WBC_TARGETBOX_TIP, IDS_WBC_TARGETBOX_STATUS}},
    {ThreeSteps, 0, From(IDS_WBC_THREESTEPS)},
    {TwoSteps, 1, From(IDS_WBC_TWOSTEPS)},
    {RunningBuiltIn, noImage, From(IDS_WBC_RUNNING)},
    {RunningFile, noImage, From(IDS_WBC_RUNNING)},
    {StoppingBuiltIn, noImage, From(IDS_WBC_RUNNING)},
    {StoppingFile, noImage, From(IDS_WBC_RUNNING)},
    {CreateWorkflow, 2, From(IDS_WBC_CREATE)},
    {ImportWorkflow, 3, From(IDS_WBC_IMPORT)},
    {WorkflowFile, 4, From(IDS_WBC_THREESTEPS)},
    {LoadFiles, 0, From(IDS_WBC_LOAD)},
    {Camera, 1, From(IDS_WBC_CAMERA)},
    {ScanBlackWhite, 2, From(IDS_WBC_SCANBW)},
    {ScanColor, 3, From(IDS_WBC_SCANCOLOR)},
    {ScanGray, 4, From(IDS_WBC_SCANGRAY)},
    {Scan, 5, From(IDS_WBC_SCAN)},
    {InputLink, noImage, {}},
    {Automatic, 0, From(IDS_WBC_AUTOMATIC)},
    {SingleColumn, 1, From(IDS_WBC_SINGLECOLUMN)},
    {MultiColumn, 2, From(IDS_WBC_MULTICOLUMN)},
    {Table, 3, From(IDS_WBC_TABLE)},
    {Spreadsheet, 4, From(IDS_WBC_SPREADSHEET)},
    {Form, 5, From(IDS_WBC_FORM)},
    {Legal, 6, From(IDS_WBC_LEGAL)},
    {Custom, 7, From(IDS_WBC_CUSTOM)},
    {TemplateFile,
     8,
     {.label = IDS_WBC_TEMPLATE,
      .labelFormat = IDS_WBC_TEMPLATE_FORMAT,
      .toolTipFormat = IDS_WBC_TEMPLATE_TIP_FORMAT}},
    {EmbeddedTemplate,
     9,
     {.toolTip = IDS_WBC_EMBEDDED + 1, .status = IDS_WBC_EMBEDDED + 2, .labelFormat = IDS_WBC_EMBEDDED}},
    {Save, 0, From(IDS_WBC_SAVE)},
    {Convert, 1, From(IDS_WBC_CONVERT)},
    {OutputLink, noImage, {}},
};
static_assert(std::size(templates) == templateCount);

constexpr bool executes = true;
constexpr int mostLinks = 32, mostFiles = 256;
constexpr WBCSTOCKITEM stockItems[] = {
    {ThreeSteps, WBC_CMD_123, IDC_WORKFLOWBOX},
    {TwoSteps, WBC_CMD_1_23, IDC_WORKFLOWBOX},
    {CreateWorkflow, WBC_CMD_CREATEWORKFLOW, IDC_WORKFLOWBOX},
    {ImportWorkflow, WBC_CMD_IMPORTWORKFLOW, IDC_WORKFLOWBOX},
    {WorkflowFile, WBC_CMD_FIRSTWORKFLOW, IDC_WORKFLOWBOX, !executes, mostFiles},

    {LoadFiles, WBC_CMD_SOURCE_LOAD, IDC_SOURCEBOX},
    {LoadFiles, WBC_CMD_SOURCE_LOAD_EXEC, IDC_SOURCEBOX, executes},
    {Camera, WBC_CMD_SOURCE_CAMERA, IDC_SOURCEBOX},
    {Camera, WBC_CMD_SOURCE_CAMERA_EXEC, IDC_SOURCEBOX, executes},
    {Scan, WBC_CMD_SOURCE_SCAN, IDC_SOURCEBOX},
    {Scan, WBC_CMD_SOURCE_SCAN_EXEC, IDC_SOURCEBOX, executes},
    {ScanColor, WBC_CMD_SOURCE_SCANCOLOR, IDC_SOURCEBOX},
    {ScanColor, WBC_CMD_SOURCE_SCANCOLOR_EXEC, IDC_SOURCEBOX, executes},
    {ScanBlackWhite, WBC_CMD_SOURCE_SCANBW, IDC_SOURCEBOX},
    {ScanBlackWhite, WBC_CMD_SOURCE_SCANBW_EXEC, IDC_SOURCEBOX, executes},
    {ScanGray, WBC_CMD_SOURCE_SCANGRAYSCALE, IDC_SOURCEBOX},
    {ScanGray, WBC_CMD_SOURCE_SCANGRAYSCALE_EXEC, IDC_SOURCEBOX, executes},
    {InputLink, WBC_CMD_FIRSTINPUTLINK, IDC_SOURCEBOX, !executes, mostLinks},
    {InputLink, WBC_CMD_FIRSTINPUTLINK_EXEC, IDC_SOURCEBOX, executes, mostLinks},

    {Automatic, WBC_CMD_PROCESS_AUTOMATIC, IDC_PROCESSBOX},
    {SingleColumn, WBC_CMD_PROCESS_SINGLECOLUMN, IDC_PROCESSBOX},
    {MultiColumn, WBC_CMD_PROCESS_MULTICOLUMN, IDC_PROCESSBOX},
    {Table, WBC_CMD_PROCESS_TABLE, IDC_PROCESSBOX},
    {Spreadsheet, WBC_CMD_PROCESS_SPREADSHEET, IDC_PROCESSBOX},
    {Form, WBC_CMD_PROCESS_FORM, IDC_PROCESSBOX},
    {Legal, WBC_CMD_PROCESS_LEGAL, IDC_PROCESSBOX},
    {Custom, WBC_CMD_PROCESS_CUSTOM, IDC_PROCESSBOX},
    {TemplateFile, WBC_CMD_FIRSTTEMPLATE, IDC_PROCESSBOX, !executes, mostFiles},
    {EmbeddedTemplate, WBC_CMD_FIRSTEMBEDDEDTEMPLATE, IDC_PROCESSBOX, !executes, mostFiles},

    {Save, WBC_CMD_TARGET_SAVE, IDC_TARGETBOX},
    {Save, WBC_CMD_TARGET_SAVE_EXEC, IDC_TARGETBOX, executes},
    {Convert, WBC_CMD_TARGET_CONVERT, IDC_TARGETBOX},
    {Convert, WBC_CMD_TARGET_CONVERT_EXEC, IDC_TARGETBOX, executes},
    {OutputLink, WBC_CMD_FIRSTOUTPUTLINK, IDC_TARGETBOX, !executes, mostLinks},
    {OutputLink, WBC_CMD_FIRSTOUTPUTLINK_EXEC, IDC_TARGETBOX, executes, mostLinks},
};

constexpr ScanKind scanKinds[] = {
    {ScanColor, SCAN_COLOUR}, {ScanGray, SCAN_GREY}, {ScanBlackWhite, SCAN_BLACKWHITE}};

template <class Test>
const WBCSTOCKITEM* FindStock(Test test) {
    const auto found = std::ranges::find_if(stockItems, test);
    return found == std::end(stockItems) ? nullptr : found;
}

} // namespace

CString LoadBarString(UINT id) {
    CString text;
    text.LoadString(id);
    return text;
}

CString WBCITEMDESC::GetText(ItemText which, std::optional<LONG> language) const {
    const Text& source = which == ItemText::ToolTip ? toolTip : which == ItemText::Status ? status : label;
    const auto asNamed = [&](CString given) { // a menu would take the & of a name for a mnemonic
        if (which == ItemText::MenuLabel)
            given.Replace(u"&", u"&&");
        return given;
    };
    if (!source.text.IsEmpty())
        return asNamed(source.text);
    CString text;
    if (source.id) {
        text = LoadBarString(source.id);
    } else if (source.formatId) {
        if (const CString& argument = name.IsEmpty() ? key : name; !argument.IsEmpty())
            text.Format(source.formatId, asNamed(argument));
        return text;
    } else if (step) {
        if (language)
            step->SetLanguage(*language);
        CComBSTR own;
        which == ItemText::Status ? step->GetDescription(&own) : step->GetName(&own);
        text = own.m_str;
    }
    if (which == ItemText::PlainLabel)
        text.Remove(u'&');
    return text;
}

std::vector<WBCITEMDESC> MakeTemplates() {
    std::vector<WBCITEMDESC> items;
    for (const auto& [type, boxImage, texts] : templates) {
        const auto picture = std::ranges::find(barPictures, type, &BarPicture::type);
        items.push_back({.type = type,
                         .barImage = picture == std::end(barPictures) ? noImage : int(picture - barPictures),
                         .boxImage = boxImage,
                         .label = {texts.label, texts.labelFormat},
                         .toolTip = {texts.toolTip, texts.toolTipFormat},
                         .status = {texts.status}});
    }
    return items;
}

std::vector<UINT> GetBarBitmaps() {
    std::vector<UINT> bitmaps;
    for (const BarPicture& picture : barPictures)
        bitmaps.push_back(picture.bitmap);
    return bitmaps;
}

const WBCSTOCKITEM* FindStockItem(LONG command) {
    return FindStock([=](const WBCSTOCKITEM& item) { return item.Contains(command); });
}

const WBCSTOCKITEM* FindStockItem(ItemType type, bool executing) {
    return FindStock(
        [=](const WBCSTOCKITEM& item) { return item.type == type && item.executes == executing; });
}

std::span<const ScanKind> GetScanKinds() { return scanKinds; }
