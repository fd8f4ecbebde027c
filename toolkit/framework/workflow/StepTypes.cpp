/*
 * Builds the table of step types once and answers lookups in it by GUID, by workflow file key and,
 * within one type, by setting name. A Step points at its row here and stores settings of its own;
 * valueOf falls back on the row's preset for one that the step does not store. The lookups return
 * pointers into the table, so they hold only as long as its rows stay where they are.
 */
#include "toolkit/framework/workflow/StepTypes.h"

#include "platform/core/Lasting.h"
#include "platform/core/Translation.h"

#include <algorithm>

using platform::translatable;

namespace HM {
namespace {

using namespace std::string_literals;
using enum SettingType::Editor;

// Builds the rows in the order in which stepTypes() hands them out. The small lambdas below make
// the rows that differ from each other in few fields.
std::vector<StepType> makeStepTypes() {
    // Shared by the two steps that write a file, "export" and "save", so that both use the same
    // setting name and label.
    const SettingType outputFile{SP_OUTPUTFILE, u""s, OutputFile, translatable(u"&File (empty: ask):")};
    // Both loading steps have the same activity code and the same settings; only the preset of
    // SP_DIGITALCAMERA tells them apart. That setting and SP_ADVANCED name no editor, so they get
    // Hidden and the user is not shown them.
    const auto loading = [](bool camera) {
        return std::vector<SettingType>{
            {SP_SINGLESELECT, false, CheckBox, translatable(u"Ask for &one file only")},
            {SP_DIGITALCAMERA, camera},
            {SP_ADVANCED, false}};
    };
    // A row for a step that a workflow file may name but that is passed over. The initializer
    // stops at the name, so the summary takes its default text, the settings stay empty and
    // offered stays true: such a step is offered unless it is also wrapped in notOffered.
    const auto missing = [](REFGUID id, const char* key, Stage stage, const char16_t* name) {
        return StepType{id, key, WF_NOTINSTALLED, stage, Icon::Missing, name};
    };
    // Works on a copy of the row and clears one flag. The row stays in the table, so both
    // findStepType functions still find it.
    const auto notOffered = [](StepType type) {
        type.offered = false;
        return type;
    };
    // The preset decides which alternative of Setting a value holds, so each one is written with
    // its exact type: LONG(0) is a number, not a bool, and an empty list must say whether it is
    // Texts() or Numbers(). A setting with only a name and a preset is Hidden. Where a Hidden
    // setting has a fifth value, as SP_REDACTDOCUMENT does, the empty label is there only to reach
    // shownAs. The three values of a DefaultsRequest are enough for steps without templates;
    // "preprocess" and "zone" fill in the folder and its two events as well. Keys must stay unique
    // and unchanged, because workflow files refer to steps by them.
    return {
        {STEPTYPE_LoadFiles, "load", WF_LOAD, Stage::Input, Icon::Folder, translatable(u"Load Files"),
         translatable(u"Asks for picture files and adds their pages to the document."), loading(false)},
        {STEPTYPE_LoadDigitalCameraFiles, "load-camera", WF_LOAD, Stage::Input, Icon::Camera,
         translatable(u"Load Camera Files"),
         translatable(u"Asks for photographs and adds them to the document as pages."), loading(true)},
        {STEPTYPE_ScanImages,
         "scan",
         WF_SCAN,
         Stage::Input,
         Icon::Scanner,
         translatable(u"Scan"),
         translatable(u"Scans the sheets in the scanner and adds them to the document."),
         {{SP_SCANNERNAME, u""s}}},
        {STEPTYPE_OpenKWY, "open", WF_OPEN, Stage::Input, Icon::OpenDocument, translatable(u"Open Document"),
         translatable(u"Asks for a saved document and brings in its pages with their zones and text.")},
        {STEPTYPE_EnhanceImages,
         "preprocess",
         WF_PREPROCESS,
         Stage::Enhance,
         Icon::Enhance,
         translatable(u"Enhance Images"),
         translatable(
             u"Straightens each page, whitens its paper and removes specks, or does what a template says."),
         {{SP_PREPROCESSTEMPLATE, u""s, TemplateFile, translatable(u"&Template:")},
          {SP_PREPROCESSMANUAL, false, Hidden, u"", AP_PREPROCESSMANUAL}},
         {ESN_STEP_PREPROCESS, EPN_PREPROCESS_PARAMS, SP_PREPROCESSTEMPLATES, SP_PREPROCESSFOLDER,
          EN_PREPROCESS_INITDIR, EN_PREPROCESS_FILENAME}},
        {STEPTYPE_ZoneImages,
         "zone",
         WF_ZONE,
         Stage::Zone,
         Icon::Zones,
         translatable(u"Zone Images"),
         translatable(
             u"Gives each page the zones of a template, or stops so that you can draw the areas to be read."),
         {{AP_ZONETEMPLATE, u""s, TemplateFile, translatable(u"&Template:")},
          {AP_MANUALZONING, true, CheckBox, translatable(u"Stop at each &page")}},
         {ESN_STEP_ZONETEMP, EPN_ZONETEMP_PARAMS, AP_ZONETEMPLATES, AP_ZONETEMPLATEFOLDER,
          EN_ZONETEMP_INITDIR, EN_ZONETEMP_FILENAME}},
        {STEPTYPE_Recognize,
         "recognise",
         WF_RECOGNISE,
         Stage::Recognise,
         Icon::Recognise,
         translatable(u"Recognize"),
         translatable(u"Reads the text of each page."),
         {{AP_USERDICTIONARY, u""s, ResourceFile, translatable(u"User &dictionary:")},
          {SP_RECOGNISEAGAIN, false, CheckBox, translatable(u"Read recognized pages a&gain")},
          {AP_HEADERSFOOTERS, false},
          {AP_LANGUAGES, Numbers(), Languages, translatable(u"&Languages:")},
          {AP_PROFDICTIONARIES, Texts()}},
         {ESN_STEP_RCI, EPN_RCI_PARAMS, SP_USERDICTIONARIES}},
        {STEPTYPE_CorrectResult,
         "proofread",
         WF_PROOFREAD,
         Stage::Correct,
         Icon::Proofread,
         translatable(u"Proofread"),
         translatable(u"Stops at each page, so that you can check doubtful words in the text editor."),
         {{AP_TRAININGFILE, u""s, ResourceFile, translatable(u"&Training file:")},
          {AP_PROOFMODE, PROOFMODE_OPENDIALOG, CheckBox, translatable(u"&Open the proofreading dialog")},
          {AP_MARKNONDICTWORDS, true, CheckBox, translatable(u"&Mark unknown words")},
          {AP_USEMENDQUILL, false, CheckBox, translatable(u"&Learn from corrections")}},
         {ESN_STEP_PRO, EPN_PRO_PARAMS, SP_TRAININGFILES}},
        {STEPTYPE_MarkText,
         "redact",
         WF_REDACT,
         Stage::Mark,
         Icon::Marker,
         translatable(u"Mark Text"),
         translatable(
             u"Finds texts and highlights, strikes out or redacts them. Separate texts with semicolons."),
         {{AP_HIGHLIGHTLIST, Texts(), TextList, translatable(u"&Highlight:")},
          {AP_STRIKEOUTLIST, Texts(), TextList, translatable(u"Strike &out:")},
          {AP_REDACTLIST, Texts(), TextList, translatable(u"&Mark for redaction:")},
          {AP_MATCHCASE, false, CheckBox, translatable(u"Match &case")},
          {AP_WHOLEWORD, false, CheckBox, translatable(u"Who&le words only")},
          {AP_REDACTTEXT, false, CheckBox, translatable(u"Redac&t at once")},
          {AP_BOOKMARKPAGE, false, CheckBox, translatable(u"&Bookmark the page")},
          {SP_REDACTDOCUMENT, false, Hidden, u"", AP_REDACTDOCUMENT}}},
        {STEPTYPE_Save,
         "export",
         WF_EXPORT,
         Stage::Output,
         Icon::Export,
         translatable(u"Save Text"),
         translatable(u"Writes the recognized text of all pages into one file."),
         {{SP_CONVERTER, std::u16string(CONVERTER_UTF8), Converter, translatable(u"Forma&t:")},
          outputFile,
          {SP_LAUNCH, false, CheckBox, translatable(u"&Open the file afterwards")},
          {SP_FORMATLEVEL, LONG(0)}}},
        {STEPTYPE_SaveAsKWY,
         "save",
         WF_SAVE,
         Stage::Output,
         Icon::Disk,
         translatable(u"Save Document"),
         translatable(u"Saves the whole document with its pictures, zones and text."),
         {outputFile}},
        {STEPTYPE_SaveToClipboard, "copy", WF_LINKOUT, Stage::Output, Icon::Clipboard,
         translatable(u"Copy to Clipboard"), translatable(u"Puts the recognized text on the clipboard.")},
        notOffered({STEPTYPE_LoadFromClipboard, "paste", WF_LINKIN, Stage::Input, Icon::Clipboard,
                    translatable(u"Load from Clipboard"),
                    translatable(u"Adds the picture or the files on the clipboard to the document.")}),

        missing(STEPTYPE_LoadFromSharePoint, "load-sharepoint", Stage::Input,
                translatable(u"Load from SharePoint")),
        missing(STEPTYPE_LoadFromFTP, "load-ftp", Stage::Input, translatable(u"Load from FTP")),
        missing(STEPTYPE_LoadFromODMA, "load-odma", Stage::Input, translatable(u"Load from ODMA")),
        missing(STEPTYPE_LoadFromLotusNotes, "load-notes", Stage::Input,
                translatable(u"Load from Lotus Notes")),
        missing(STEPTYPE_LoadFromHummingBird, "load-hummingbird", Stage::Input,
                translatable(u"Load from HummingBird")),
        missing(STEPTYPE_LoadFromIManage, "load-imanage", Stage::Input, translatable(u"Load from iManage")),
        missing(STEPTYPE_ExtractFormData, "extract-form", Stage::Mark, translatable(u"Extract Form Data")),
        missing(STEPTYPE_SendInMail, "mail", Stage::Output, translatable(u"Send in Mail")),
        missing(STEPTYPE_SaveToSharePoint, "save-sharepoint", Stage::Output,
                translatable(u"Save to SharePoint")),
        missing(STEPTYPE_SaveToFTP, "save-ftp", Stage::Output, translatable(u"Save to FTP")),
        missing(STEPTYPE_SaveToODMA, "save-odma", Stage::Output, translatable(u"Save to ODMA")),
        missing(STEPTYPE_SaveToHummingBird, "save-hummingbird", Stage::Output,
                translatable(u"Save to HummingBird")),
        missing(STEPTYPE_SaveToIManage, "save-imanage", Stage::Output, translatable(u"Save to iManage")),
        notOffered(missing(STEPTYPE_UnflaggedStep, "other", Stage::Output, translatable(u"Other Step"))),
    };
}

// Returns the first row that passes the test, or null when none does. With two rows of the same
// GUID or key, the later one could never be found.
template <class Row, class Test>
const Row* findRow(std::span<const Row> rows, Test test) {
    const auto found = std::ranges::find_if(rows, test);
    // Turns the iterator into a pointer to the row itself, not to a copy; the end is tested first
    // because it must not be dereferenced.
    return found == rows.end() ? nullptr : &*found;
}

} // namespace

std::span<const StepType> stepTypes() {
    // The static reference is bound on the first call, so makeStepTypes runs once and later calls
    // see the same rows. A pointer to a row therefore identifies its type and can be kept in a
    // Step.
    static auto& types = platform::lasting<std::vector<StepType>>(makeStepTypes());
    return types;
}

// Null for an unknown GUID; callers must test the result before they use it.
const StepType* findStepType(REFGUID id) {
    return findRow(stepTypes(), [&](const StepType& type) { return type.id == id; });
}

// Compares the whole key and minds case: "load" does not find "load-ftp", and "Load" finds
// nothing.
const StepType* findStepType(std::string_view key) {
    return findRow(stepTypes(), [&](const StepType& type) { return type.key == key; });
}

const SettingType* StepType::findSetting(std::string_view wanted) const {
    // The span is made by hand because findRow deduces Row from a span, and deduction does not
    // convert a vector.
    return findRow(std::span(settings), [&](const SettingType& setting) { return setting.name == wanted; });
}

// Returns a copy. With no entry for AP_MATCHCASE the result is its preset, false; with an entry of
// true it is true. A stored value is returned as it is, without a check that it holds the same
// alternative as the preset.
Setting Step::valueOf(const SettingType& setting) const {
    const auto found = settings.find(setting.name);
    return found == settings.end() ? setting.preset : found->second;
}

} // namespace HM
