// A workflow bar on a document, with a host that notes what it hears and owns the files of a folder.
#pragma once

#include "controls/workflow/bar/BarSettings.h"
#include "controls/workflow/bar/ResourceIds.h"
#include "controls/workflow/bar/WorkflowResultDlg.h"
#include "platform/user/Menu.h"
#include "tests/controls/HostedControl.h"
#include "tests/toolkit/host/WorkflowRig.h"

#include <map>

using platform::Robot;
using platform::Seen;
using Texts = std::vector<std::u16string>;

// Plays both roles that the bar expects of its host: it hears requests and sizes, and it provides
// the lists of files. A test reads heard and size, and fills files beforehand.
struct BarListener final : platform::Object<IWbcEvents, IResourceProvider> {
    std::string heard;
    SIZE size{};
    std::map<RESOURCE_TYPE, Texts> files;
    // Lets a test act while the bar is asking for a document, for instance by attaching one.
    std::function<void()> onQueryDocument = [] {};
    HRESULT documentAnswer = S_OK;
    // Not counted, since the bar already holds the listener through its connections and a counted
    // pointer back would keep both alive.
    IResourceUser* user = nullptr;

    HRESULT AdviseSize(LONG width, LONG height) override { return size = {width, height}, S_OK; }
    HRESULT QueryCloseDoc() override { return heard += "close document;", S_OK; }
    HRESULT QueryCloseApp() override { return heard += "close application;", S_OK; }
    HRESULT QueryCloseMachine() override { return heard += "close machine;", S_OK; }
    // The steps run from left to right and the answer is read last, so onQueryDocument may still
    // change documentAnswer.
    HRESULT QueryDocument() override { return heard += "document;", onQueryDocument(), documentAnswer; }

    HRESULT GetResources(RESOURCE_TYPE type, VARIANT* resources) override {
        resources->vt = VT_ARRAY | VT_BSTR;
        // A kind with no files gets an empty array, because looking it up in the map creates an
        // empty list. The array passes to the caller with the variant.
        resources->parray = SafeArrayCreateVector(VT_BSTR, 0, ULONG(files[type].size()));
        // SafeArrayPutElement copies the string, so the temporary CComBSTR may go at the end of
        // the statement.
        for (LONG i = 0; i < LONG(files[type].size()); ++i)
            SafeArrayPutElement(resources->parray, &i, CComBSTR(files[type][size_t(i)].c_str()).m_str);
        return S_OK;
    }
    // The bar's report is passed straight back to it as an added resource, as an owner of the
    // files would do. The list in files is not changed.
    HRESULT ResourceCreated(RESOURCE_TYPE type, VARIANT resource) override {
        heard += "created " + platform::toUtf8(platform::fileName(resource.bstrVal)) + ";";
        return user->ResourceAdded(type, resource);
    }
    HRESULT ResourceChanged(RESOURCE_TYPE type, VARIANT resource) override {
        heard += "changed " + platform::toUtf8(platform::fileName(resource.bstrVal)) + ";";
        return user->ResourceChanged(type, resource);
    }
};

// The order of the members matters: the library is registered before the control is made by name,
// and the interfaces are asked of a control that exists. They end in reverse, so the control is
// gone before the library is unregistered.
struct WbcTest : testing::Test {
    Robot robot;
    RegisteredLibrary library;
    WorkflowRig rig;
    HostedControl<IWbc> host{u"Lumeric.Wbc", {0, 0, 700, 70}};
    IWbc& bar = *host.control;
    const CComQIPtr<ICmnVisualUIHelper> commands{host.control};
    const CComQIPtr<IResourceUser> resources{host.control};
    const CComPtr<BarListener> listener = new BarListener;
    const CComPtr<HelperCallback> helper = new HelperCallback;

    WbcTest() {
        // The defaults outlive a test.
        for (const char* choice :
             {BarSettings::startChoice, BarSettings::sourceChoice, BarSettings::targetChoice})
            BarSettings::SetSetting(rig.model->data.settingsId, choice, {});
        // Both the defaults and the document's own settings are reset, so that no choice from an
        // earlier test shows through.
        for (const int set : {BarSettings::defaults, rig.model->data.settingsId})
            BarSettings::SetProcessKind(set, ItemType::Automatic);
        BarSettings::WriteText(BarSettings::defaults, BarSettings::zoneTemplate, u"");
        rig.model->data.zoneTemplate = {};
        // Set before the connections are made, because ResourceCreated and ResourceChanged call
        // through it.
        listener->user = resources;
        DWORD cookie;
        // The listener has two interface bases, each with its own IUnknown, so the cast has to
        // name one; the connection point asks it for the interface it needs.
        for (const IID& id : {IID_IWbcEvents, IID_IResourceProvider})
            AtlAdvise(host.control, static_cast<IWbcEvents*>(listener), id, &cookie);
        AtlAdvise(host.control, helper, IID_ICmnVisualUIHelperCallback, &cookie);
        // The folder is set before the engine and document are attached, so the bar finds the
        // test's own folder from the start.
        BarSettings::WriteText(BarSettings::defaults, BarSettings::workflowFolder,
                               rig.folder.file(u"").c_str());
        CComPtr<HM::IPropertyStore> properties;
        rig.model->root->GetPropertyStore(&properties);
        // A window handle fits in 32 bits even in a 64-bit process, so nothing is lost in the
        // LONG.
        properties->AddLong(HM::PROP_APPWINDOW, LONG(LONG_PTR(host.window.m_hWnd)));
        EXPECT_EQ(bar.AttachEngine(rig.application), S_OK);
        EXPECT_EQ(bar.Attach(rig.document), S_OK);
        robot.idle();
    }

    Seen part(UINT id) const { return host.own().item(int(id)); }
    // The combo box proper is a child of the control that bears the id.
    Seen box(UINT id) const { return part(id).child(u"ComboBox"); }
    std::u16string chosen(UINT boxId) const { return part(boxId).text(); }
    int pageCount() const { return rig.model->data.count(); }

    bool enabled(LONG command) const { return stateOf(command).first; }
    bool checked(LONG command) const { return stateOf(command).second; }
    std::pair<bool, bool> stateOf(LONG command) const {
        // Both start as true, so a false result must have been written by the bar and not left
        // over from here.
        VARIANT_BOOL isEnabled = VARIANT_TRUE, isChecked = VARIANT_TRUE;
        EXPECT_EQ(commands->GetCommandState(command, &isEnabled, &isChecked), S_OK);
        return {isEnabled, isChecked};
    }
    void execute(LONG command) {
        EXPECT_EQ(commands->ExecuteCommand(command), S_OK);
        // Time is let pass so that work begun by the command can go on before the test looks at
        // the outcome.
        robot.pass(500);
    }
    void press(UINT button) {
        robot.click(part(button));
        robot.pass(500);
    }
    // The commands of a group's menu, in which a submenu stands between two marks.
    using Menu = std::vector<LONG>;
    // Separators have the id 0, hence line. An item 5 followed by a submenu holding 7 is listed as
    // 5, -1, 7, -2.
    static constexpr LONG line = 0, submenu = -1, endOfSubmenu = -2;
    Menu menu(LONG group) const {
        LONG_PTR handle = 0;
        EXPECT_EQ(commands->GetMenu(group, &handle), S_OK);
        Menu items;
        list(reinterpret_cast<HMENU>(handle), items);
        // The menu handed out belongs to the caller; destroying it takes its submenus along.
        DestroyMenu(reinterpret_cast<HMENU>(handle));
        return items;
    }
    static void list(HMENU menu, Menu& items) {
        for (int i = 0; i < GetMenuItemCount(menu); ++i) {
            // A submenu is recognized by its handle, since an item that opens one has no command
            // id of its own.
            const HMENU below = GetSubMenu(menu, i);
            items.push_back(below ? submenu : LONG(GetMenuItemID(menu, i)));
            if (below) {
                list(below, items);
                items.push_back(endOfSubmenu);
            }
        }
    }

    // Writes a workflow file and has the bar list it.
    CComBSTR addWorkflow(const std::string& name, const std::string& steps) {
        const std::u16string path =
            rig.write(platform::fromUtf8(name) + u".xwf", "workflow 1\nname=" + name + "\n" + steps);
        // The file joins the listener's list before the bar is told, so the bar finds it as well
        // if it asks for the whole list again.
        listener->files[RES_TYPE_WORKFLOW].push_back(path);
        resources->ResourceAdded(RES_TYPE_WORKFLOW, CComVariant(path.c_str()));
        return path.c_str();
    }
    void addPages(const Texts& texts) {
        for (const auto& text : texts)
            rig.addPage(text);
    }
    // Runs the step on the rig's own handler, past the bar, and waits, so the pages are recognized
    // when this returns.
    void recognizeAll() {
        rig.handler->SelectStep(STEP_RECOGNIZE, nullptr, nullptr);
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
    }
    // Call this before the action that opens the dialog. The steps run after this function has
    // returned, so they hold copies of dialog and choice. The picture is taken after the choice
    // and before OK, and so shows the choice made.
    void answerDialog(int dialog, int choice) {
        robot.next(Robot::Dialog, dialog, [=, this](Seen seen) {
            robot.click(seen.item(choice));
            snapshot(seen, "dialog-" + std::to_string(dialog));
            robot.click(seen.item(IDOK));
        });
    }
    // Also set up beforehand; the answer is the id of the button to click, such as IDYES or IDNO.
    void expectMessage(int answer = IDOK) {
        robot.next(Robot::MessageBox, [=, this](Seen seen) { robot.click(seen.item(answer)); });
    }
    static void snapshot(Seen window, const std::string& name) {
        Robot::save(*window.picture(), "workflow-bar-" + name);
    }
};
