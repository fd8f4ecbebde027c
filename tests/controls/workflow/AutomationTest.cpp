// All three controls together, driven by name as a script would.
#include "controls/workflow/control/WfcTypes.h"
#include "controls/workflow/viewer/WfvcTypes.h"
#include "tests/controls/workflow/WbcRig.h"
#include "toolkit/framework/workflow/AssistantDialog.h"
#include "toolkit/support/NoAutomation.h"

using HM::AssistantDialog;

namespace {

// Looks the name up first, as a late bound caller does. An unknown name leaves DISPID_UNKNOWN in
// id, and the result is then whatever calling that id gives.
HRESULT call(IDispatch* control, LPCWSTR method, std::initializer_list<CComVariant> arguments = {}) {
    DISPID id = DISPID_UNKNOWN;
    control->GetIDsOfNames(IID_NULL, const_cast<LPOLESTR*>(&method), 1, 0, &id);
    return platform::callMethod(control, id, arguments);
}

// Listens on both of the viewer's event interfaces.
struct ViewerSink final : toolkit::NoAutomation<platform::Object<IDispatch, IWfvcEvents>> {
    std::string heard;
    CComVariant answer;

    // The script events have no methods of their own beyond IDispatch, so their interface id is
    // answered with that pointer.
    void* find(REFIID iid) override {
        return iid == DIID__IWfvcEvents ? static_cast<IDispatch*>(this) : nullptr;
    }
    HRESULT Invoke(DISPID id, REFIID, LCID, WORD, DISPPARAMS* arguments, VARIANT* result, EXCEPINFO*,
                   UINT*) override {
        heard += "script " + std::to_string(id);
        // DISPPARAMS holds arguments last to first, so counting down writes them in the order they
        // were declared. With no arguments the loop does not run.
        for (UINT i = arguments->cArgs; i-- > 0;)
            heard +=
                arguments->rgvarg[i].vt == VT_UI4 ? " " + std::to_string(arguments->rgvarg[i].lVal) : " ?";
        heard += ";";
        // The answer is empty until a test sets it. A caller that wants none passes no result, and
        // nothing is copied.
        return result ? VariantCopy(result, &answer) : S_OK;
    }
    HRESULT OnWorkflowChanged() override { return heard += "changed;", S_OK; }
    HRESULT OnStationClicked(LONG, LONG, LONG, LONG, VARIANT_BOOL*) override {
        return heard += "station;", S_OK;
    }
    HRESULT OnObjectClicked(LONG, LONG, LONG, LONG, VARIANT_BOOL*) override { return S_OK; }
    HRESULT OnKeyPressed(LONG, LONG, LONG, VARIANT_BOOL*) override { return S_OK; }
    HRESULT OnViewerModeChanged(EViewerMode) override { return heard += "mode;", S_OK; }
};

} // namespace

TEST_F(WbcTest, AScriptMakesAWorkflowRunsItAndWatchesIt) {
    const HostedControl<IWfc> assistant{u"Lumeric.Wfc", {0, 0, 10, 10}};
    const HostedControl<IWfvc> viewer{u"Lumeric.Wfvc", {0, 100, 700, 360}};
    const CComPtr<ViewerSink> sink = new ViewerSink;
    DWORD cookie;
    // The sink is connected once for each interface, so one event is heard both as "script" with
    // its number and under its own name.
    for (const IID& id : {IID_IWfvcEvents, DIID__IWfvcEvents})
        EXPECT_EQ(AtlAdvise(viewer.control, static_cast<IDispatch*>(sink), id, &cookie), S_OK);
    // As plain IUnknown pointers both go into a CComVariant as VT_UNKNOWN, which is how a script
    // would hand over an object.
    IUnknown *const engine = rig.application, *const document = rig.document;
    EXPECT_EQ(call(assistant.control, u"Attach", {engine}), S_OK);
    EXPECT_EQ(call(viewer.control, u"Attach", {document}), S_OK);
    EXPECT_EQ(call(host.control, u"AttachEngine", {engine}), S_OK);
    EXPECT_EQ(call(host.control, u"Attach", {document}), S_OK);

    const CComVariant path(rig.folder.file(u"Read.xwf").c_str());
    // The steps are set up before CreateWorkflow, which doesn't return until its dialog is closed.
    // The two double clicks add one step each and so give the two stations counted below.
    robot.next(Robot::Dialog, [&](Seen dialog) {
        for (const char16_t* type : {u"Load Files", u"Recognize"})
            robot.doubleClick(dialog.item(AssistantDialog::typeList).row(type));
        robot.click(dialog.item(IDOK));
    });
    EXPECT_EQ(call(assistant.control, u"CreateWorkflow", {path}), S_OK);
    // The test itself tells the bar about the new file before selecting it by its path.
    resources->ResourceAdded(RES_TYPE_WORKFLOW, path);
    EXPECT_EQ(call(host.control, u"SelectWorkflow", {path}), S_OK);
    rig.setInput({rig.picture(u"page.png")});
    execute(WBC_CMD_START);
    EXPECT_EQ(pageCount(), 1);
    EXPECT_EQ(viewer.get(u"StationCount"), CComVariant(2));

    const Seen view = GetWindow(viewer.own(), GW_CHILD);
    robot.click(view.at(230, 30));
    // Pressing and releasing are reported separately, each to both interfaces, and carry the
    // position and a message number. The leading pair comes from the change of the workflow. The
    // exchange also empties the text for what follows.
    EXPECT_EQ(std::exchange(sink->heard, ""),
              "script 1;changed;script 2 230 30 513 2;station;script 2 230 30 514 2;station;");
    // Invoke hands this to the viewer as the result of its next script events, which keeps the
    // menu from opening.
    sink->answer = false;
    robot.rightClick(view.at(80, 93)); // a menu would be left unanswered
    sink->heard.clear();
    viewer.put(u"ViewerMode", LONG(MD_STATION_V));
    EXPECT_EQ(sink->heard, "script 5 3;mode;");
}
