// The workflow assistant: step types on the left, the workflow's steps on the right, the settings of the
// selected step below.
#pragma once

#include "platform/dialogs/SharedDialog.h"
#include "toolkit/framework/Assistant.h"
#include "toolkit/framework/workflow/StepTypes.h"

namespace HM {

class AssistantDialog : platform::SharedDialog {
public:
    struct Owner {
        enum class Saved { Done, Cancelled, NameTaken, NotWritten };
        virtual Texts resourceFiles(const StepType& type) = 0; // asked each time a step is shown
        // Lets the user find or make the step's template; empty when the user gives up.
        virtual std::u16string chooseTemplate(HWND dialog, const StepType& type, bool create) = 0;
        virtual Saved save(HWND dialog, const WorkflowDefinition& workflow) = 0;

    protected:
        ~Owner() = default;
    };

    enum Item {
        nameField = 100,
        typeList,
        stepList,
        addButton,
        removeButton,
        upButton,
        downButton,
        summaryText,
        settingsFrame,
        browseButton,
        createButton,
        // The editors of a step's settings are taken from these, in order. Each row has a label and either a
        // field or a drop-down list.
        firstLabel = 200,
        firstField = 210,
        firstChoice = 220,
        firstCheckBox = 230,
    };
    static constexpr LONG readOnly = EDIT_DENY_STEPCHANGE | EDIT_DENY_SETTINGCHANGE;

    AssistantDialog(Owner& owner, WorkflowDefinition& workflow, std::vector<const StepType*> types,
                    LONG editMode);
    bool show(HWND ownerWindow, LONG firstStep); // true when the workflow was saved

private:
    struct Editor {
        const SettingType* setting;
        int item;
        Texts choices = {}; // the values behind the entries of a drop-down list
    };

    HWND begin() override;
    void command(int id, UINT code) override;
    void notified(const NMHDR& notification) override;

    void addRow(int list, const StepType& type, const std::u16string& text) const;
    int selectedRow(int list) const;
    void selectRow(int list, int row) const;
    void fillSteps(int selected);
    void addStep();
    void removeStep();
    void moveStep(int distance);
    void enableButtons() const;
    void save();
    bool namesOutputFiles();

    void showSettings(int step);
    void showSetting(Editor& editor, const Setting& value, const Texts& files);
    const Editor* outputField() const; // of the step that is shown
    void readSettings();
    void showBrowseButton(const Editor& editor);
    void browse();
    void browseForFile();
    void chooseStepLanguages();
    void chooseTemplate(bool create);

    bool allows(LONG denial) const { return !(editMode & denial); }

    Owner& owner;
    WorkflowDefinition& workflow;
    const std::vector<const StepType*> types;
    const LONG editMode;
    HIMAGELIST icons = nullptr;
    int firstShown = 0;
    int shown = -1; // the step whose settings the editors hold
    std::vector<Editor> editors;
    SettingType::Editor browsed = SettingType::Hidden; // what the button beside a field is for
    bool filling = false;
};

} // namespace HM
