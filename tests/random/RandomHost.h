// A host program with all thirteen controls in one window, which may do anything at any time: between the
// person's actions, inside the controls' events, and on a timer that fires in dialogs, menus and drags. It
// keeps to the rules of COM only: it holds a reference to whatever it is calling.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/atl/Host.h"
#include "platform/atl/Window.h"
#include "tests/random/Dice.h"
#include "tests/random/Journal.h"
#include "tests/random/Listener.h"
#include "tests/random/Scenes.h"
#include "toolkit/host/HostObjects.h"

#include <functional>
#include <map>
#include <optional>
#include <vector>

enum class Subject { Document, Application, Scanner, Converter };

struct ControlRow {
    LPCWSTR name;
    int weight; // how much there is to use
    Subject subject;
    RECT place;
    const GUID* commands = nullptr; // their enumeration
    LPCWSTR dialog = nullptr;       // of a control without a face: the method that opens it
};

class RandomHost : public CWindowImpl<RandomHost> {
public:
    RandomHost(Dice& dice, Journal& journal);
    ~RandomHost() override;

    // Called inside every event, and when the timer fires.
    std::function<void(const std::string& event)> onEvent = [](const std::string&) {};
    std::function<void()> onTimer = [] {};
    void startTimer(UINT milliseconds) { SetTimer(1, milliseconds); }

    // While this stands, most actions go to the `latest` control.
    class Interference {
    public:
        explicit Interference(RandomHost& host) : host(host) { ++host.interferences; }
        ~Interference() { --host.interferences; }

    private:
        RandomHost& host;
    };
    int interferences = 0; // under way

    size_t controlCount() const { return panes.size(); }
    void keepTo(size_t control) { only = control; }

    bool translate(MSG& message);
    HWND windowOfAControl();
    void mend(); // brings back a control that was destroyed, detached or hidden
    void expectControlsShowTheDocument();

    // ---- with a control ----
    void setScene();
    void runCommand();
    void callMember();
    void putProperty();
    void showProperties();
    void attach();
    void detach();
    void destroy();
    void reload();
    void resize();
    void hide();
    void deactivate();
    void changeAmbient();
    void drawElsewhere();
    void reportResource();

    // ---- with a document ----
    void newDocument();
    void switchDocument();
    void closeDocument();
    void saveDocument();
    void openDocument();
    void goToPage();
    void selectPage();
    void addPage();
    void movePage();
    void rotatePage();
    void removePage();
    void removeAllPages();
    void undoOrRedo();
    void runWorkflow();
    void stopWorkflow();
    void changeLanguage();
    void changeSystem();

    BEGIN_MSG_MAP(RandomHost)
    MESSAGE_HANDLER(WM_TIMER, OnTimer)
    END_MSG_MAP()

private:
    struct Pane {
        const ControlRow& row;
        CAxWindow window;
        CComPtr<IDispatch> control; // null once destroyed
        std::vector<uint8_t> saved; // the next one is loaded from this
        bool needsMending = true;
        std::map<LONG, int> wear; // by command: grows whenever it is found enabled
    };

    LRESULT OnTimer(UINT, WPARAM, LPARAM, BOOL&);
    Pane& choosePane();
    void create(Pane& pane);
    Reply hear(Pane& pane, const std::string& event);
    void configure(Pane& pane);
    void attach(Pane& pane);
    void destroy(Pane& pane);
    void call(Pane& pane, const platform::Member& member);
    const platform::Constant& chooseCommand(Pane& pane, ICmnVisualUIHelper& control);
    CComPtr<IUnknown> subject(Subject kind);

    CComPtr<IHDocument> chooseDocument();
    std::shared_ptr<HM::DocumentModel> chooseModel() { return StoreOf(chooseDocument()); }
    int pageIndex(const HM::DocumentModel& model) { return dice.below(model.data.pages.size()); }
    void writeFiles();

    Dice& dice;
    Journal& journal;
    const CComPtr<IHApplication> application = CreateHostApplication();
    store::PageList originals;                  // of which every document gets copies
    std::vector<CComPtr<IHDocument>> documents; // the first is the one that controls are attached to
    std::vector<Pane> panes;
    const Scene& scene;
    const size_t favourite; // the scene's control: gets most of the attention, so that a run goes deep
    size_t latest = 0;      // the control that is sending an event or was used last
    std::optional<size_t> only;
};
