// Random use of all controls, by a person and by their host. Nothing may crash, hang, leak or stay disabled.
//
// A few seeds run with the tests. Others:
//
//     LUMERIC_SEEDS=100-199 build/test/bin/inside/test-random
#include "platform/com/Clipboard.h"
#include "platform/core/Handle.h"
#include "platform/core/Machine.h"
#include "platform/dialogs/Shell.h"
#include "tests/ScratchFolder.h"
#include "tests/controls/HostedControl.h"
#include "tests/random/RandomPerson.h"
#include "tests/random/Seeds.h"
#include "tests/random/Watchdog.h"

#include <deque>
#include <map>
#include <numeric>

namespace {

// Lets a simulated person and the host of the controls take turns at random, while the host may
// also interfere from timers and events in the middle of an action. The class below owns both
// actors and draws their actions from weighted tables; the robot calls back into it when a modal
// loop opens, so dialogs are answered by the same person. Each seed runs in a child process that
// is confined to a scratch folder and writes a journal. After the run, windows, handles and the
// library itself are checked for leaks, and if the child fails, the parent prints the end of the
// journal.
constexpr int stepsOfARun = 150;
constexpr int deepestInterference = 2;

// One row of a table. The weight counts only where a row is drawn by chance; the name is what the
// journal shows.
template <class Actor>
struct Action {
    int weight;
    const char* name;
    void (Actor::*perform)();
};

// clang-format off
const Action<RandomPerson> gestures[] = {
    {18, "click",            &RandomPerson::click},
    { 5, "double click",     &RandomPerson::doubleClick},
    { 8, "right click",      &RandomPerson::rightClick},
    { 6, "press button",     &RandomPerson::pressButton},
    { 6, "press tool",       &RandomPerson::pressTool},
    { 4, "pick row",         &RandomPerson::pickRow},
    { 9, "drag",             &RandomPerson::drag},
    { 6, "drag the clicked", &RandomPerson::dragWhatIsClicked},
    { 6, "drag a handle",    &RandomPerson::dragAHandle},
    { 3, "drag with a key",  &RandomPerson::dragWithAKey},
    { 3, "wheel",            &RandomPerson::wheel},
    { 2, "hover",            &RandomPerson::hover},
    {16, "key",              &RandomPerson::pressKey},
    { 8, "shortcut",         &RandomPerson::pressShortcut},
    { 7, "type",             &RandomPerson::type},
    { 2, "fill in",          &RandomPerson::fillIn},
    { 2, "speak",            &RandomPerson::speak},
    { 2, "wait",             &RandomPerson::wait},
};

// Besides those, in a dialog.
const Action<RandomPerson> formFilling[] = {
    { 4, "press button", &RandomPerson::pressButton},
    { 4, "pick row",     &RandomPerson::pickRow},
    { 2, "fill in",      &RandomPerson::fillIn},
};

// What any host does. The first few go to a control.
constexpr size_t workOnAControl = 5;
// The order of the first five rows matters, as visitEveryControl() takes them by position. A row
// that doesn't work on a control belongs behind them.
const Action<RandomHost> ordinaryWork[] = {
    {45, "command",         &RandomHost::runCommand},
    {25, "call",            &RandomHost::callMember},
    {12, "property",        &RandomHost::putProperty},
    { 2, "draw elsewhere",  &RandomHost::drawElsewhere},
    { 3, "property pages",  &RandomHost::showProperties},
    { 5, "set the scene",   &RandomHost::setScene},
    { 3, "go to page",      &RandomHost::goToPage},
    { 2, "select page",     &RandomHost::selectPage},
    { 2, "add page",        &RandomHost::addPage},
    { 1, "new document",    &RandomHost::newDocument},
    { 1, "save document",   &RandomHost::saveDocument},
    { 3, "run workflow",    &RandomHost::runWorkflow},
    { 1, "report resource", &RandomHost::reportResource},
};

// What takes the ground from under a control.
const Action<RandomHost> upheavals[] = {
    {10, "destroy",          &RandomHost::destroy},
    {10, "detach",           &RandomHost::detach},
    { 4, "attach",           &RandomHost::attach},
    { 4, "deactivate",       &RandomHost::deactivate},
    { 3, "save and load",    &RandomHost::reload},
    { 3, "resize",           &RandomHost::resize},
    { 1, "hide",             &RandomHost::hide},
    { 5, "close document",   &RandomHost::closeDocument},
    { 3, "switch document",  &RandomHost::switchDocument},
    { 3, "open document",    &RandomHost::openDocument},
    { 5, "go to page",       &RandomHost::goToPage},
    { 7, "remove page",      &RandomHost::removePage},
    { 2, "remove all pages", &RandomHost::removeAllPages},
    { 2, "move page",        &RandomHost::movePage},
    { 2, "rotate page",      &RandomHost::rotatePage},
    { 3, "undo or redo",     &RandomHost::undoOrRedo},
    { 2, "stop workflow",    &RandomHost::stopWorkflow},
    { 2, "change language",  &RandomHost::changeLanguage},
    { 1, "change system",    &RandomHost::changeSystem},
    { 2, "change ambient",   &RandomHost::changeAmbient},
};
// clang-format on

class Run {
public:
    Run(platform::Robot& robot, unsigned seed, Journal& journal)
        : robot(robot), journal(journal), dice(seed) {
        robot.translate = [this](MSG& message) { return host.translate(message); };
        // Called for a modal loop that opens during an action. The action is still in progress
        // then, so steps in dialogs are nested in an outer step.
        robot.otherwise = [this](const platform::ModalLoop& loop) {
            person.answer(loop, [this] { stepInDialog(); });
        };
        host.onTimer = [this] { interfere("on a timer"); };
        host.onEvent = [this](const std::string& event) { hear(event); };
    }
    // The robot outlives the run, and both functions refer to it.
    ~Run() {
        robot.translate = nullptr;
        robot.otherwise = nullptr;
    }

    void wander() {
        // Passed directly and not drawn, so the row needs no weight.
        step([&] { perform(host, {.name = "set the scene", .perform = &RandomHost::setScene}); });
        for (int left = stepsOfARun; left > 0; --left)
            step([&] {
                // With an unrest of 30, 15 percent of the steps are upheavals, 34 are ordinary
                // work and 51 are gestures. With 0 there are no upheavals here at all.
                if (dice.percent(unrest / 2))
                    perform(host, upheavals);
                else if (dice.percent(40))
                    perform(host, ordinaryWork);
                else
                    perform(person, gestures);
            });
    }

    // Chance alone doesn't bring a few runs to every control.
    void visitEveryControl() {
        for (size_t control = 0; control < host.controlCount(); ++control) {
            // Each control gets 23 steps: the five kinds of work and all 18 gestures, whatever
            // their weights. The host can still interfere in any of them.
            host.keepTo(control);
            for (const auto& work : std::span(ordinaryWork).first<workOnAControl>())
                step([&] { perform(host, work); });
            for (const auto& gesture : gestures)
                step([&] { perform(person, gesture); });
        }
    }

private:
    void step(const std::function<void()>& act) {
        // After a failure the remaining steps do nothing, so the journal ends near the action that
        // failed.
        if (testing::Test::HasFailure())
            return;
        restartWatchdog();
        host.mend();
        lieInWait();
        act();
        // The checks wait until the robot is idle. A modal dialog disables its owner, so a host
        // window that is still disabled now was left so by a dialog that has gone.
        robot.idle();
        EXPECT_TRUE(host.IsWindowEnabled()) << "no dialog is open";
        host.expectControlsShowTheDocument();
    }

    // Without the checks and the mending of step(), since the outer action hasn't returned and a
    // dialog is rightly open.
    void stepInDialog() {
        if (dice.percent(40))
            lieInWait();
        dice.percent(55) ? perform(person, formFilling) : perform(person, gestures);
    }

    // Some events come all the time. The others get their share by being new.
    void hear(const std::string& event) {
        const int times = ++timesHeard[event];
        if (times == 1)
            const Journal::Entry entry(journal, "first " + event);
        // With an unrest of 12, each of the first three times has a chance of 12 percent. From the
        // fourth on it is 25 percent if lieInWait() has set the flag, and none otherwise.
        if (dice.percent(times <= 3 ? unrest : interferesInEvents ? 25 : 0)) {
            // Cleared before interfering, as the interference can raise events that lead back
            // here.
            interferesInEvents = false;
            interfere("in " + event);
        }
    }

    // Makes the host interfere with the next action, sometimes.
    void lieInWait() {
        // The chance is 0, 8, 24 or 60 percent, depending on the unrest of the run. With 0 no
        // timer is started here either.
        interferesInEvents = dice.percent(2 * unrest);
        if (dice.percent(unrest))
            host.startTimer(UINT(dice.between(10, 250)));
    }

    void interfere(const std::string& occasion) {
        // What the host does here can raise events in which it would interfere again. The limit
        // ends that chain.
        if (host.interferences == deepestInterference)
            return;
        const Journal::Entry entry(journal, occasion);
        const RandomHost::Interference interference(host);
        dice.percent(75) ? perform(host, upheavals) : perform(host, ordinaryWork);
    }

    template <class Actor, size_t count>
    void perform(Actor& actor, const Action<Actor> (&table)[count]) {
        perform(actor, dice.weighted(table));
    }
    template <class Actor>
    void perform(Actor& actor, const Action<Actor>& action) {
        // Made before the call, so that the journal names an action that doesn't return.
        const Journal::Entry entry(journal, action.name);
        (actor.*action.perform)();
    }

    // The order matters here: the dice must exist before the unrest is drawn and before the host
    // and the person get them, and the person is given the host.
    platform::Robot& robot;
    Journal& journal;
    Dice dice;
    const int unrest = dice.oneOf({0, 4, 12, 30}); // in percent; a quiet host lets the person get further
    bool interferesInEvents = false;
    std::map<std::string, int> timesHeard;
    RandomHost host{dice, journal};
    RandomPerson person{robot, dice, journal, host};
};

struct NoPrograms : platform::Launcher {
    // Refuses every launch, so nothing that the controls ask for is started outside the test.
    bool launch(const platform::Launch&, HANDLE&) override { return false; }
};

// Relative names, temporary files, dictionaries and the start of file dialogs all lead into the folder.
void confineTo(const ScratchFolder& folder) {
    // Static, as only its address is handed over and it has to last until the process ends.
    static NoPrograms launcher;
    platform::setLauncher(&launcher);
    std::filesystem::current_path(folder.path());
    for (const char* variable : {"HOME", "TMPDIR"})
        setenv(variable, folder.path().c_str(), true);
    platform::changeMachine([&](platform::Machine& machine) {
        machine.temporaryFolder = machine.moduleFolder = folder.file(u"");
        // The only printer. At 50 dots per inch, 413 by 585 is about 8.3 by 11.7 inches, a sheet
        // of A4, in very few pixels.
        machine.printers = {{.name = u"Small", .dpi = 50, .paper = {413, 585}, .margin = {10, 10}}};
        machine.defaultPrinter = u"Small";
    });
}

// Handles are given out in order, so all that were ever used lie below a new one.
template <class Handle, class Exists>
int countBelow(Handle newest, platform::HandleRange range, Exists exists) {
    int count = 0;
    // The new handle itself isn't counted. `exists` may return a kind of object instead of a truth
    // value, and the conversion to bool makes each count as one.
    for (uint32_t number = range.first; number < platform::handleNumber(newest); ++number)
        count += bool(exists(platform::handleFrom<Handle>(number)));
    return count;
}

// The sanitizer doesn't see these leaks, since the tables of handles still refer to the objects.
void expectNothingLeft() {
    for (HWND window = GetWindow(GetDesktopWindow(), GW_CHILD); window;
         window = GetWindow(window, GW_HWNDNEXT))
        ADD_FAILURE() << "a window is left: " << platform::toUtf8(platform::Seen(window).className());
    EXPECT_EQ(countBelow(CreatePopupMenu(), platform::menuHandles, IsMenu), 0);
    EXPECT_EQ(countBelow(CreateCompatibleDC(nullptr), platform::contextHandles, GetObjectType), 0);
    constexpr int systemsOwn = 64; // stock objects, the brushes of its colours, its fonts
    EXPECT_LE(countBelow(CreateSolidBrush(0), platform::drawingHandles, GetObjectType), systemsOwn);
}

// No member of the editor's interface does this; a host writes it into the settings.
void allowVoiceControl(const LoadedLibrary& library) {
    // Makes the library's module state current, so that AfxGetApp() returns the library's
    // application and not the test's.
    AFX_MANAGE_STATE(library.state())
    AfxGetApp()->WriteProfileInt(u"Lumeric.TEC", u"ASR", TRUE);
}

using Course = void (Run::*)();

// The order is essential. The run is a temporary, so the controls and their host are gone at the
// end of that statement. Emptying the clipboard releases a data object that may still be on it.
// Only then can handles be counted and the library be asked whether it can be unloaded.
void use(unsigned seed, Course course, Journal& journal) {
    platform::Robot robot;
    const RegisteredLibrary library;
    allowVoiceControl(library);
    (Run(robot, seed, journal).*course)();
    OleSetClipboard(nullptr);
    robot.idle();
    expectNothingLeft();
    EXPECT_EQ(library.call("DllCanUnloadNow"), S_OK);
}

[[noreturn]] void useAndExit(unsigned seed, Course course, const ScratchFolder& folder) {
    restartWatchdog();
    // Must come before the journal is opened, whose relative name leads into the folder only after
    // this.
    confineTo(folder);
    {
        // The block closes the journal, as exitWithResult() doesn't return and would leave it
        // undestroyed.
        Journal journal("journal");
        use(seed, course, journal);
    }
    exitWithResult();
}

// Keeps the last 40 lines. If the child never got as far as opening a journal, the result is
// empty.
std::string lastActions(const ScratchFolder& folder) {
    std::ifstream journal(folder.path() + "/journal");
    std::deque<std::string> lines;
    for (std::string line; std::getline(journal, line);)
        if (lines.push_back(line); lines.size() > 40)
            lines.pop_front();
    return std::accumulate(
        lines.begin(), lines.end(), std::string(),
        [](const std::string& text, const std::string& line) { return text + line + '\n'; });
}

void expectNothingBreaks(unsigned seed, Course course) {
    // Made by the parent, so that it is still there when the child has ended and its journal is
    // read.
    const ScratchFolder folder;
    EXPECT_EXIT(useAndExit(seed, course, folder), testing::ExitedWithCode(0), "")
        << "Seed " << seed << ". The last actions:\n"
        << lastActions(folder);
}

using RandomUse = testing::TestWithParam<unsigned>;
using RandomTour = testing::TestWithParam<unsigned>;

TEST_P(RandomUse, BreaksNothing) { expectNothingBreaks(GetParam(), &Run::wander); }
TEST_P(RandomTour, GivesEveryControlEveryGesture) {
    expectNothingBreaks(GetParam(), &Run::visitEveryControl);
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomUse, seeds(4), testing::PrintToStringParamName());
INSTANTIATE_TEST_SUITE_P(Seed, RandomTour, seeds(1), testing::PrintToStringParamName());

} // namespace
