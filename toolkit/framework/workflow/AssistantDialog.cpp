/*
 * Edits a workflow in one dialog: step types on the left, the workflow's steps on the right, and
 * below them controls for the settings of one step. `shown` is the index of that step and
 * `editors` ties each of its visible settings to a control. readSettings() copies the controls
 * into the step and showSettings() does the reverse, so code that reorders steps or redraws the
 * panel reads first. All changes go straight into `workflow`; save() checks it and leaves the
 * writing to the owner. The bits of `editMode` decide which controls are enabled.
 */
#include "toolkit/framework/workflow/AssistantDialog.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/CommonDialog.h"
#include "platform/gdi/ImageList.h"
#include "platform/user/Input.h"
#include "platform/user/Mnemonic.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/ListView.h"
#include "platform/widgets/Static.h"
#include "toolkit/framework/ExportFormats.h"
#include "toolkit/framework/dialogs/LanguagesDialog.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/framework/workflow/WorkflowFile.h"

#include <algorithm>

using platform::tr;

namespace HM {
namespace {

// show() creates controls for this many rows and check boxes, and showSettings() hands them out by
// counting up. A step type with more visible settings needs larger numbers here, and ids to match.
constexpr int settingRows = 3, checkBoxes = 4, iconSize = 20, longestName = 60;

// Only spaces are removed. In "  a b " the first other character is at 2 and the last at 4, so 3
// characters remain; a text of spaces alone gives "".
std::u16string trimmed(const std::u16string& text) {
    const size_t first = text.find_first_not_of(u' ');
    return first == text.npos ? u"" : text.substr(first, text.find_last_not_of(u' ') - first + 1);
}

Texts splitList(const std::u16string& text) {
    Texts entries;
    for (size_t from = 0; from < text.size();) {
        // After the last separator find() returns npos, which min() turns into the end of the
        // text. "a; b;;" gives "a" and "b", since blank entries are dropped.
        const size_t end = std::min(text.find(u';', from), text.size());
        if (std::u16string entry = trimmed(text.substr(from, end - from)); !entry.empty())
            entries.push_back(std::move(entry));
        from = end + 1;
    }
    return entries;
}

// splitList() removes the space after each semicolon again, so entries without semicolons survive
// being shown and read back.
std::u16string joinList(const Texts& entries) {
    std::u16string text;
    for (const auto& entry : entries)
        text += (text.empty() ? u"" : u"; ") + entry;
    return text;
}

// A name alone is meant for the folder that the button beside the field opens.
std::u16string withFolder(const std::u16string& file) {
    // An empty name stays empty, meaning that no file is given. An absolute path comes back
    // unchanged, which lets leaving the field, readSettings() and saving all apply this to the
    // same name.
    return file.empty() || platform::isAbsolutePath(file)
               ? file
               : platform::joinPath(platform::fileDialogFolder(), file);
}

bool isFolder(const std::u16string& path) {
    const DWORD attributes = GetFileAttributesW(path.c_str());
    // The value for a path that doesn't exist has all bits set, the directory bit too, so it must
    // be ruled out first.
    return !namesFile(path) ||
           (attributes != INVALID_FILE_ATTRIBUTES && attributes & FILE_ATTRIBUTE_DIRECTORY);
}

std::u16string titleOf(const StepType& type) {
    const char16_t* const name = tr(type.name);
    return type.code == WF_NOTINSTALLED ? platform::format(tr(u"%s (not installed)"), {name}) : name;
}

} // namespace

// Owner and workflow are held by reference and must outlive the dialog. Edits reach the workflow
// at once and nothing here takes them back after Cancel, so a caller that needs the old state must
// keep a copy.
AssistantDialog::AssistantDialog(Owner& owner, WorkflowDefinition& workflow,
                                 std::vector<const StepType*> types, LONG editMode)
    : owner(owner), workflow(workflow), types(std::move(types)), editMode(editMode) {}

bool AssistantDialog::show(HWND ownerWindow, LONG firstStep) {
    // Both lists use the one image list in `icons`. LVS_SHAREIMAGELISTS stops each of them from
    // destroying it when its window goes.
    const DWORD list = LVS_REPORT | LVS_NOCOLUMNHEADER | LVS_SINGLESEL | LVS_SHOWSELALWAYS |
                       LVS_SHAREIMAGELISTS | WS_BORDER | WS_TABSTOP;
    const DWORD field = ES_AUTOHSCROLL | WS_BORDER | WS_TABSTOP;
    Description layout{
        tr(u"Workflow Assistant"),
        556,
        316,
        {
            {IDC_STATIC, WC_STATICW, tr(u"&Name:"), SS_LEFT, 7, 9, 36, 8},
            {nameField, WC_EDITW, u"", field, 45, 7, 504, 13},
            {IDC_STATIC, WC_STATICW, tr(u"A&vailable steps:"), SS_LEFT, 7, 27, 230, 8},
            {typeList, WC_LISTVIEWW, u"", list, 7, 38, 230, 152},
            {addButton, WC_BUTTONW, tr(u"&Add >"), WS_TABSTOP, 243, 62, 70, 14},
            {removeButton, WC_BUTTONW, tr(u"< &Remove"), WS_TABSTOP, 243, 80, 70, 14},
            {upButton, WC_BUTTONW, tr(u"Move &Up"), WS_TABSTOP, 243, 110, 70, 14},
            {downButton, WC_BUTTONW, tr(u"Move Do&wn"), WS_TABSTOP, 243, 128, 70, 14},
            {IDC_STATIC, WC_STATICW, tr(u"St&eps of this workflow:"), SS_LEFT, 319, 27, 230, 8},
            {stepList, WC_LISTVIEWW, u"", list, 319, 38, 230, 152},
            {summaryText, WC_STATICW, u"", SS_LEFT | SS_NOPREFIX, 7, 195, 542, 18},
            {settingsFrame, WC_BUTTONW, u"", BS_GROUPBOX, 7, 218, 542, 71},
        }};
    // Each row gets a label and, in the same place, an edit field and a combo box, of which
    // showSettings() reveals one. The rows start at 232, 249 and 266.
    for (int i = 0; i < settingRows; ++i) {
        const int y = 232 + 17 * i;
        layout.rows.insert(layout.rows.end(),
                           {{firstLabel + i, WC_STATICW, u"", SS_LEFT, 14, y + 2, 104, 8},
                            {firstField + i, WC_EDITW, u"", field, 120, y, 184, 13},
                            {firstChoice + i, WC_COMBOBOXW, u"", CBS_DROPDOWNLIST | WS_VSCROLL | WS_TABSTOP,
                             120, y, 184, 80}});
    }
    layout.rows.push_back({browseButton, WC_BUTTONW, u"...", WS_TABSTOP, 307, 232, 16, 13});
    // Lies where the second row would be, 232 + 17 = 249, just below the template choice in the
    // first.
    layout.rows.push_back(
        {createButton, WC_BUTTONW, tr(u"&Create Template..."), WS_TABSTOP, 120, 249, 184, 14});
    for (int i = 0; i < checkBoxes; ++i)
        layout.rows.push_back(
            {firstCheckBox + i, WC_BUTTONW, u"", BS_AUTOCHECKBOX | WS_TABSTOP, 331, 233 + 13 * i, 210, 10});
    layout.rows.insert(layout.rows.end(),
                       {{IDOK, WC_BUTTONW, tr(u"&Save"), BS_DEFPUSHBUTTON | WS_TABSTOP, 445, 295, 50, 14},
                        {IDCANCEL, WC_BUTTONW, tr(u"Cancel"), WS_TABSTOP, 499, 295, 50, 14}});

    // A first step beyond the end becomes the last one: with three steps, 7 gives 2. The inner max
    // keeps the upper bound at 0 for a workflow without steps, because clamp needs bounds in
    // order.
    firstShown = std::clamp<int>(firstStep, 0, std::max(0, int(workflow.steps.size()) - 1));
    icons = ImageList_Create(iconSize, iconSize, ILC_COLOR32, 0, 0);
    // Images are added in the order of the enumeration, so the value of an Icon is its image
    // index, as addRow() assumes.
    for (int icon = 0; icon <= int(Icon::Missing); ++icon)
        ImageList_AddIcon(icons, sharedIcon(Icon(icon), iconSize));
    const INT_PTR result = run(ownerWindow, platform::ModalLoop::Kind::Dialog, layout);
    // Only after run(), since the lists draw from it as long as the dialog exists.
    ImageList_Destroy(icons);
    return result == IDOK;
}

HWND AssistantDialog::begin() {
    // LVS_REPORT shows no rows without a column. This one starts with no width and gets it in
    // addRow().
    for (const int list : {typeList, stepList}) {
        LVCOLUMNW column{};
        send(list, LVM_INSERTCOLUMNW, 0, reinterpret_cast<LPARAM>(&column));
        send(list, LVM_SETIMAGELIST, LVSIL_SMALL, reinterpret_cast<LPARAM>(icons));
        send(list, LVM_SETEXTENDEDLISTVIEWSTYLE, 0, LVS_EX_FULLROWSELECT);
    }
    for (const StepType* type : types)
        addRow(typeList, *type, titleOf(*type));
    selectRow(typeList, 0);
    send(nameField, EM_LIMITTEXT, longestName);
    setText(nameField, workflow.name);
    fillSteps(firstShown);

    enable(nameField, allows(EDIT_DENY_SETTINGCHANGE));
    enable(typeList, allows(EDIT_DENY_STEPCHANGE));
    enable(stepList, allows(EDIT_DENY_NEXTBACK));
    // All bits of `readOnly` must be set; if only some are, what is still allowed can be saved.
    if ((editMode & readOnly) == readOnly) {
        enable(IDOK, false);
        setText(IDCANCEL, tr(u"Close"));
        return item(IDCANCEL);
    }
    // A new workflow starts at what it lacks first, the name and then the steps. Otherwise the
    // focus goes to the step list, or if that is locked, to the first setting, or to Save when the
    // step has none.
    if (workflow.steps.empty())
        return item(workflow.name.empty() ? nameField : typeList);
    return item(allows(EDIT_DENY_NEXTBACK) ? stepList : editors.empty() ? IDOK : editors[0].item);
}

void AssistantDialog::command(int id, UINT code) {
    // Completes the name as soon as the user leaves the field, so the folder it will go to can be
    // seen before saving.
    if (const Editor* const field = outputField(); field && id == field->item && code == EN_KILLFOCUS)
        setText(id, withFolder(trimmed(textOf(id))));
    // Other changes in fields and combo boxes need no answer here, because readSettings() fetches
    // their contents when they are needed.
    if (code != BN_CLICKED)
        return;
    switch (id) {
    case addButton:
        return addStep();
    case removeButton:
        return removeStep();
    case upButton:
        return moveStep(-1);
    case downButton:
        return moveStep(1);
    case browseButton:
        return browse();
    case createButton:
        return chooseTemplate(true);
    case IDOK:
        // Enter arrives as IDOK through the default button. In the list of step types it adds the
        // selected type instead of saving.
        return GetFocus() == item(typeList) ? addStep() : save();
    case IDCANCEL:
        return end(IDCANCEL);
    }
}

void AssistantDialog::notified(const NMHDR& notification) {
    const int list = int(notification.idFrom);
    // While fillSteps() rebuilds the list, its rows and `shown` don't belong together. Acting on
    // those notifications would write the controls into the wrong step.
    if (filling || (list != typeList && list != stepList))
        return;
    const int row = selectedRow(list);
    if (notification.code == NM_DBLCLK && list == typeList) {
        addStep();
    } else if (row >= 0 && (notification.code == LVN_ITEMCHANGED || notification.code == NM_SETFOCUS)) {
        // The controls must be read while `shown` still names the old step; showSettings() then
        // moves it on. The comparison avoids redrawing the panel when the same row reports again.
        if (list == stepList && row != shown) {
            readSettings();
            showSettings(row);
        }
        // Gaining the focus counts too, so the summary follows the user from one list to the other
        // even if neither selection changes.
        setText(summaryText,
                tr((list == typeList ? types[size_t(row)] : workflow.steps[size_t(row)].type)->summary));
    }
    // Also runs when a selection disappears, which has to disable Add.
    enableButtons();
}

void AssistantDialog::addRow(int list, const StepType& type, const std::u16string& text) const {
    LVITEMW row{};
    row.mask = LVIF_TEXT | LVIF_IMAGE;
    // The current count is the index after the last row, so rows are appended.
    row.iItem = int(send(list, LVM_GETITEMCOUNT));
    row.pszText = const_cast<WCHAR*>(text.c_str());
    row.iImage = int(type.icon);
    send(list, LVM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&row));
    RECT area; // narrower from the row on that brings the scroll bar
    GetClientRect(item(list), &area);
    send(list, LVM_SETCOLUMNWIDTH, 0, area.right);
}

int AssistantDialog::selectedRow(int list) const {
    // Gives -1 if no row is selected.
    return int(send(list, LVM_GETNEXTITEM, WPARAM(-1), LVNI_SELECTED));
}

void AssistantDialog::selectRow(int list, int row) const {
    LVITEMW selection{};
    // The row gets the keyboard focus along with the selection, so the arrow keys continue from
    // it.
    selection.state = selection.stateMask = LVIS_SELECTED | LVIS_FOCUSED;
    send(list, LVM_SETITEMSTATE, WPARAM(row), reinterpret_cast<LPARAM>(&selection));
    send(list, LVM_ENSUREVISIBLE, WPARAM(row));
}

// Rebuilds the whole list, since an added, removed or moved step changes the numbers of those
// after it. It doesn't read the controls; callers that want to keep their contents do so before
// they touch the steps.
void AssistantDialog::fillSteps(int selected) {
    filling = true;
    send(stepList, LVM_DELETEALLITEMS);
    int number = 0;
    for (const Step& step : workflow.steps)
        addRow(stepList, *step.type, platform::format(u"%d. %s", {++number, titleOf(*step.type)}));
    // After the last of three steps is removed, index 2 becomes 1. Without any steps it becomes
    // -1, for which showSettings() clears the panel.
    selected = std::min(selected, number - 1);
    if (selected >= 0) {
        selectRow(stepList, selected);
        setText(summaryText, tr(workflow.steps[size_t(selected)].type->summary));
    }
    filling = false;
    // Called directly, because the notification of the new selection was ignored while `filling`
    // was set.
    showSettings(selected);
    enableButtons();
}

// A new step goes where steps of its kind usually stand.
void AssistantDialog::addStep() {
    const int row = selectedRow(typeList);
    // A double click and Enter come here without the button, so its state is checked to keep to
    // the edit mode and the limit of steps.
    if (row < 0 || !IsWindowEnabled(item(addButton)))
        return;
    // Must precede the insertion: that may shift the shown step, and its settings would then be
    // written into its neighbour.
    readSettings();
    const StepType* const type = types[size_t(row)];
    auto& steps = workflow.steps;
    // Searches from the end for the last step whose stage isn't later. With stages 1, 2, 4 and a
    // new step of stage 2 it finds index 1, and base() points behind it, so the new step gets
    // index 2. If none is found base() is the beginning.
    const auto before = std::find_if(steps.rbegin(), steps.rend(),
                                     [&](const Step& step) { return step.type->stage <= type->stage; });
    const auto added = steps.insert(before.base(), {type});
    fillSteps(int(added - steps.begin()));
}

void AssistantDialog::removeStep() {
    // The button is enabled only while a step is shown, so `shown` is a valid index. The controls
    // aren't read, as their step goes away. The step that moves up to this index is shown next.
    workflow.steps.erase(workflow.steps.begin() + shown);
    fillSteps(shown);
}

void AssistantDialog::moveStep(int distance) {
    // Read before the swap, so that the values travel with their step. enableButtons() keeps the
    // target index in range: Up needs a step before this one, Down a step after it.
    readSettings();
    std::swap(workflow.steps[size_t(shown)], workflow.steps[size_t(shown + distance)]);
    fillSteps(shown + distance);
}

void AssistantDialog::enableButtons() const {
    const int count = int(workflow.steps.size());
    const std::pair<int, bool> buttons[] = {
        {addButton, selectedRow(typeList) >= 0 && size_t(count) < mostSteps},
        {removeButton, shown >= 0},
        {upButton, shown > 0},
        {downButton, shown >= 0 && shown + 1 < count}};
    for (const auto& [button, possible] : buttons) {
        const bool enabled = possible && allows(EDIT_DENY_STEPCHANGE);
        // A disabled control would keep the focus and leave the keyboard without effect, so the
        // focus moves on before the button is disabled, for instance when a step reaches the top.
        if (!enabled && GetFocus() == item(button))
            SetFocus(item(count > 0 ? stepList : typeList));
        enable(button, enabled);
    }
}

void AssistantDialog::save() {
    // Save can be asked for from the keyboard as well, so the disabled button is respected here
    // too.
    if (!IsWindowEnabled(item(IDOK)))
        return;
    // The step on display may hold edits that aren't in the workflow yet, and the checks below
    // look at the workflow alone.
    readSettings();
    workflow.name = trimmed(textOf(nameField));
    if (workflow.name.empty())
        return complain(nameField, tr(u"Please give the workflow a name."));
    if (workflow.steps.empty())
        return complain(typeList, tr(u"Please add at least one step."));
    // Skipped when settings are locked, because the user couldn't correct a file name then.
    if (allows(EDIT_DENY_SETTINGCHANGE) && !namesOutputFiles())
        return;
    // Only Done closes the dialog. In the other cases it stays open with all edits, so the user
    // can correct the cause and save again.
    switch (owner.save(dialog, workflow)) {
    case Owner::Saved::Done:
        return end(IDOK);
    case Owner::Saved::NameTaken:
        return complain(nameField, tr(u"Another workflow has this name. Please choose a different one."));
    case Owner::Saved::NotWritten:
        return complain(IDOK,
                        tr(u"The workflow file could not be written. Check that its folder exists and is "
                           u"not write-protected or full."));
    case Owner::Saved::Cancelled:
        return;
    }
}

// Otherwise the user is told which one is a folder.
bool AssistantDialog::namesOutputFiles() {
    for (size_t index = 0; index < workflow.steps.size(); ++index) {
        Settings& settings = workflow.steps[index].settings;
        const auto named = settings.find(SP_OUTPUTFILE);
        // A step without a stored output file has nothing to check.
        if (named == settings.end())
            continue;
        const std::u16string file = withFolder(std::get<std::u16string>(named->second));
        // The completed path is stored for every step that has the setting, including those that
        // were never displayed. An empty name passes the check below.
        named->second = file;
        if (file.empty() || !isFolder(file))
            continue;
        // Brings the step into the panel first, since outputField() searches only the editors of
        // the step that is shown.
        fillSteps(int(index));
        complain(outputField()->item, file + u"\n" + tr(u"This is a folder. Please add the name of a file."));
        return false;
    }
    return true;
}

// ---- the settings of one step ----

void AssistantDialog::showSettings(int index) {
    shown = index;
    editors.clear();
    // Hides labels, fields, combo boxes and check boxes in one sweep, so their ids must follow
    // each other without other controls between them.
    for (int id = firstLabel; id < firstCheckBox + checkBoxes; ++id)
        ShowWindow(item(id), SW_HIDE);
    for (const int button : {browseButton, createButton}) {
        ShowWindow(item(button), SW_HIDE);
        enable(button, allows(EDIT_DENY_SETTINGCHANGE));
    }
    setText(settingsFrame, tr(u"Settings"));
    // With `shown` at -1 `editors` is empty, so readSettings() has nothing to loop over and never
    // uses the index.
    if (index < 0)
        return;

    const Step& step = workflow.steps[size_t(index)];
    const Texts files = owner.resourceFiles(*step.type);
    int row = 0, box = 0;
    // Rows and check boxes are numbered separately in the order of the settings. Hidden settings
    // get no editor, so readSettings() leaves them untouched.
    for (const SettingType& setting : step.type->settings) {
        if (setting.editor == SettingType::CheckBox) {
            editors.push_back({&setting, firstCheckBox + box++});
        } else if (setting.editor != SettingType::Hidden) {
            const bool typed = setting.editor == SettingType::TextList ||
                               setting.editor == SettingType::OutputFile ||
                               setting.editor == SettingType::Languages;
            setText(firstLabel + row, tr(setting.label));
            ShowWindow(item(firstLabel + row), SW_SHOW);
            editors.push_back({&setting, (typed ? firstField : firstChoice) + row++});
        }
    }
    // Without any row before them, the check boxes take the rows' place.
    RECT place{row == 0 ? 14 : 331, 233, 0, 13};
    // Turns dialog units into pixels. The bottom value of 13 units becomes the distance between
    // two check boxes.
    MapDialogRect(dialog, &place);
    for (int i = 0; i < box; ++i)
        SetWindowPos(item(firstCheckBox + i), nullptr, place.left, place.top + i * place.bottom, 0, 0,
                     SWP_NOSIZE | SWP_NOZORDER);
    for (Editor& editor : editors)
        showSetting(editor, step.valueOf(*editor.setting), files);
    setText(settingsFrame, platform::format(editors.empty() ? tr(u"Step %d, %s, has no settings")
                                                            : tr(u"Settings of step %d, %s"),
                                            {index + 1, tr(step.type->name)}));
    labelsChanged();
}

void AssistantDialog::showSetting(Editor& editor, const Setting& value, const Texts& files) {
    // The size of `choices` before the push is the index of the entry just added. This holds
    // because the combo boxes don't sort, and it lets readSettings() turn the selected index back
    // into a value.
    const auto offer = [&](const std::u16string& choice, const std::u16string& text) {
        addEntry(editor.item, text);
        if (Setting(choice) == value)
            send(editor.item, CB_SETCURSEL, editor.choices.size());
        editor.choices.push_back(choice);
    };
    switch (editor.setting->editor) {
    case SettingType::CheckBox:
        setText(editor.item, tr(editor.setting->label));
        // A workflow may hold the setting as a truth value or as a number, and 1 counts as ticked.
        CheckDlgButton(dialog, editor.item, value == Setting(true) || value == Setting(LONG(1)));
        break;
    case SettingType::TextList:
        setText(editor.item, joinList(std::get<Texts>(value)));
        break;
    case SettingType::OutputFile:
        showBrowseButton(editor);
        setText(editor.item, std::get<std::u16string>(value));
        break;
    case SettingType::Languages: {
        const std::u16string names = namesOfLanguages(std::get<Numbers>(value));
        showBrowseButton(editor);
        // An empty list means that the step takes the languages of the document.
        setText(editor.item, names.empty() ? tr(u"(as in the document)") : names);
        break;
    }
    case SettingType::Converter:
        // The combo box is shared by all steps and may still hold the entries of the one shown
        // before.
        send(editor.item, CB_RESETCONTENT);
        for (const ExportFormat& format : exportFormats())
            offer(format.converter, platform::withoutMnemonic(tr(format.label)).c_str());
        break;
    case SettingType::TemplateFile:
        showBrowseButton(editor);
        ShowWindow(item(createButton), SW_SHOW);
        [[fallthrough]];
    case SettingType::ResourceFile: {
        send(editor.item, CB_RESETCONTENT);
        // The empty file name is a choice of its own and comes first.
        offer(u"", editor.setting->editor == SettingType::TemplateFile ? tr(u"(none)")
                                                                       : tr(u"(as in the document)"));
        for (const auto& file : files)
            offer(file, platform::splitPath(file).name);
        // A stored file that isn't among those offered gets an entry too, otherwise the combo box
        // would show no choice for it. An empty name was already offered above.
        if (const auto& file = std::get<std::u16string>(value); !std::ranges::count(editor.choices, file))
            offer(file, platform::splitPath(file).name);
        break;
    }
    case SettingType::Hidden:
        break;
    }
    // Sent each time, with true or false, because the same field may have shown languages for
    // another step and must accept typing again.
    send(editor.item, EM_SETREADONLY, editor.setting->editor == SettingType::Languages);
    enable(editor.item, allows(EDIT_DENY_SETTINGCHANGE));
    ShowWindow(item(editor.item), SW_SHOW);
}

const AssistantDialog::Editor* AssistantDialog::outputField() const {
    const auto found = std::ranges::find_if(
        editors, [](const Editor& editor) { return editor.setting->editor == SettingType::OutputFile; });
    // Points into `editors`, so it is valid only until showSettings() clears them.
    return found == editors.end() ? nullptr : &*found;
}

void AssistantDialog::readSettings() {
    for (const Editor& editor : editors) {
        const SettingType& setting = *editor.setting;
        // A setting that the step doesn't store yet is created with its preset. If no combo entry
        // is selected, the index of -1 becomes a huge unsigned number, fails the range check and
        // leaves the value as it is.
        Setting& value =
            workflow.steps[size_t(shown)].settings.try_emplace(setting.name, setting.preset).first->second;
        // The value keeps its kind, truth value or number, so editing doesn't change how it is
        // held.
        if (setting.editor == SettingType::CheckBox)
            value = std::holds_alternative<bool>(value) ? Setting(checked(editor.item))
                                                        : LONG(checked(editor.item));
        else if (setting.editor == SettingType::TextList)
            value = splitList(textOf(editor.item));
        else if (setting.editor == SettingType::OutputFile)
            value = withFolder(trimmed(textOf(editor.item)));
        else if (setting.editor == SettingType::Languages)
            continue; // chosen in a dialog of its own
        else if (const size_t choice = size_t(send(editor.item, CB_GETCURSEL));
                 choice < editor.choices.size())
            value = editor.choices[choice];
    }
}

void AssistantDialog::showBrowseButton(const Editor& editor) {
    // One button serves several kinds of settings; browse() looks here to know which dialog to
    // open.
    browsed = editor.setting->editor;
    RECT field, button;
    GetWindowRect(item(editor.item), &field);
    GetWindowRect(item(browseButton), &button);
    // Window rectangles are in screen coordinates, while SetWindowPos wants those of the dialog.
    // The button keeps its column and moves to the height of the field.
    POINT corner{button.left, field.top};
    ScreenToClient(dialog, &corner);
    SetWindowPos(item(browseButton), nullptr, corner.x, corner.y, 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_SHOWWINDOW);
}

// A step's template is its first setting.
void AssistantDialog::chooseTemplate(bool create) {
    // showSettings() below refills the controls from the step, so what was typed into the others
    // would be lost without this.
    readSettings();
    Step& step = workflow.steps[size_t(shown)];
    const std::u16string chosen = owner.chooseTemplate(dialog, *step.type, create);
    // An empty name means that nothing was chosen, and the step keeps its template.
    if (chosen.empty())
        return;
    step.settings[editors[0].setting->name] = chosen;
    showSettings(shown);
    goTo(editors[0].item);
}

void AssistantDialog::browse() {
    if (browsed == SettingType::TemplateFile)
        chooseTemplate(false);
    else if (browsed == SettingType::Languages)
        chooseStepLanguages();
    else
        browseForFile();
}

void AssistantDialog::chooseStepLanguages() {
    readSettings();
    Step& step = workflow.steps[size_t(shown)];
    // The last argument permits an empty choice, which returns the step to the languages of the
    // document.
    const auto chosen =
        chooseLanguages(dialog, std::get<Numbers>(step.valueOf(*step.type->findSetting(AP_LANGUAGES))), true);
    // Only a missing value means Cancel; an empty list is an answer and gets stored.
    if (!chosen)
        return;
    step.settings[AP_LANGUAGES] = *chosen;
    showSettings(shown);
    goTo(browseButton);
}

void AssistantDialog::browseForFile() {
    readSettings();
    Step& step = workflow.steps[size_t(shown)];
    // readSettings() has just stored the output file of this step as a text, so the dialog opens
    // with what the field says now.
    auto& file = std::get<std::u16string>(step.settings[SP_OUTPUTFILE]);
    // A step that saves asks for a document file. Any other one asks for an export file and passes
    // its converter along.
    const std::u16string chosen =
        step.type->code == WF_SAVE
            ? askForDocumentFile(dialog, true, file)
            : askForExportFile(dialog, file, std::get<std::u16string>(step.settings[SP_CONVERTER]));
    if (chosen.empty())
        return;
    file = chosen;
    showSettings(shown);
    goTo(browseButton);
}

} // namespace HM
