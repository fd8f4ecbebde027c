// The host's window and what it does with its controls.
#include "tests/random/RandomHost.h"

#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/imageviewer/IvcTypes.h"
#include "controls/thumbnails/TvcTypes.h"
#include "controls/workflow/bar/WbcTypes.h"
#include "editor/control/TecTypes.h"
#include "platform/com/Streams.h"
#include "platform/gdi/Bitmap.h"
#include "platform/robot/Seen.h"
#include "platform/user/Menu.h"
#include "platform/widgets/ListView.h"
#include "tests/SmallDocument.h"
#include "tests/random/RandomCall.h"
#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/framework/StepNames.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/Converter.h"
#include "toolkit/host/Engine.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <climits>

namespace {

// clang-format off
const ControlRow controlRows[] = {
    {u"Lumeric.Tec",  36, Subject::Document,    {620,  90, 1180, 600}, &TYPEID_TECCOMMAND},
    {u"Lumeric.Ivc",  18, Subject::Document,    {220,  90,  620, 600}, &TYPEID_IVCTOOLBARBUTTON},
    {u"Lumeric.Wbc",   9, Subject::Document,    {  0,   0,  800,  90}, &TYPEID_WBCCOMMAND},
    {u"Lumeric.Dmc",   7, Subject::Document,    {300, 600,  700, 780}, &TYPEID_DMCCOMMAND},
    {u"Lumeric.Tvc",   6, Subject::Document,    {  0, 600,  300, 900}, &TYPEID_TVCCOMMAND},
    {u"Lumeric.Dvc",   7, Subject::Application, {  0,  90,  220, 600}},
    {u"Lumeric.Wfvc",  4, Subject::Document,    {700, 600, 1180, 900}},
    {u"Lumeric.Spc",   4, Subject::Scanner,     {800,   0,  840,  40}, nullptr, u"ShowCtrl"},
    {u"Lumeric.Wfc",   3, Subject::Application, {840,   0,  880,  40}, nullptr, u"CreateWorkflow"},
    {u"Lumeric.Csc",   3, Subject::Document,    {300, 780,  700, 900}},
    {u"Lumeric.Cmc",   2, Subject::Converter,   {880,   0,  920,  40}, nullptr, u"ShowCtrl"},
    {u"Lumeric.Fmc",   2, Subject::Document,    {920,   0,  960,  40}, nullptr, u"ShowCtrl"},
    {u"Lumeric.Bff",   2, Subject::Application, {960,   0, 1000,  40}, nullptr, u"ShowCtrl"},
};
// clang-format on

template <class Row>
const Row& choose(Dice& dice, std::span<const Row> rows, const Scene& scene) {
    // Rows related to the scene are preferred, but with one or two of them just in 25% of the
    // draws, so that they don't crowd out the rest. The other draws are from all rows, related
    // ones included.
    std::vector<const Row*> related;
    for (const Row& row : rows) {
        // Names are compared in capitals, so the scene's words have to be in capitals too.
        const CString name = CString(row.name).MakeUpper();
        if (std::ranges::any_of(scene.words, [&](auto word) { return name.view().find(word) != word.npos; }))
            related.push_back(&row);
    }
    return !related.empty() && dice.percent(related.size() > 2 ? 65 : 25) ? *dice.among(related)
                                                                          : dice.among(rows);
}

const platform::Type& tableOf(IDispatch* object) {
    CComPtr<ITypeInfo> description;
    object->GetTypeInfo(0, 0, &description);
    TYPEATTR* facts = nullptr;
    description->GetTypeAttr(&facts);
    // Looked up before the attributes are released, because the GUID goes with them. The object
    // must have type information, and its interface must be in the tables.
    const platform::Type& table = *platform::findType(facts->guid);
    description->ReleaseTypeAttr(facts);
    return table;
}

CComPtr<IAxWinAmbientDispatch> ambientOf(CAxWindow window) {
    CComPtr<IAxWinAmbientDispatch> ambient;
    window.QueryHost(&ambient);
    return ambient;
}

bool hasInName(const platform::Member& member, std::u16string_view part) {
    return std::u16string_view(member.name).find(part) != part.npos;
}

// Matches both Attach and Detach, without regard to the capital.
bool changesAttachment(const platform::Member& member) { return hasInName(member, u"tach"); }

// As a host does that builds its own menus.
void askAbout(ICmnVisualUIHelper& control, LONG command) {
    CComBSTR title, prompt;
    LONG topic = 0;
    control.GetMenuString(command, &title);
    control.GetMessageString(command, &prompt);
    control.GetHelp(command, VARIANT_TRUE, &topic);
    // Nobody shows this menu, so it is destroyed at once.
    if (LONG_PTR menu = 0; SUCCEEDED(control.GetMenu(command, &menu)))
        DestroyMenu(reinterpret_cast<HMENU>(menu));
}

bool isEnabled(ICmnVisualUIHelper& control, LONG command) {
    // Starts as false, so that a control that fails to answer counts as disabled.
    VARIANT_BOOL enabled = VARIANT_FALSE, checked = VARIANT_FALSE;
    control.GetCommandState(command, &enabled, &checked);
    return enabled;
}

std::string lettersOf(std::u16string_view text) {
    std::string letters;
    // Drops spaces, digits, line breaks and accented letters, in which the editor's text and the
    // stored text may differ. What is left is ASCII, so narrowing to char loses nothing.
    std::ranges::copy_if(text, std::back_inserter(letters),
                         [](char16_t unit) { return unit >= u'A' && unit <= u'z'; });
    return letters;
}

// The editor may show one zone only, or nothing while a workflow runs, but never another text.
void expectText(ITec* editor, const store::Document& document) {
    CComBSTR shown;
    editor->get_Text(&shown);
    const store::PageRef page = document.at(document.active);
    // Without a page or its text this is empty, and then the editor may not show a single letter.
    // Otherwise its letters must occur in one piece: from a stored "One two", a zone showing "two"
    // passes, as "two" is part of "Onetwo".
    const std::u16string stored =
        page && page->text ? engine::PageTree(page->text).string({0, INT_MAX}) : u"";
    EXPECT_PRED_FORMAT2(testing::IsSubstring, lettersOf(platform::view(shown)), lettersOf(stored));
}

void expectRows(platform::Seen list, const store::Document& document) {
    std::vector<int> selected;
    for (int index = 0; index < document.count(); ++index)
        if (document.at(index)->state & HM::PS_SELECTED)
            selected.push_back(index);
    EXPECT_EQ(list.selection(), selected) << "in the page list";
    constexpr size_t furtherRows = 2; // the totals, and a page that is being loaded
    // The subtraction is unsigned: with 3 rows for 5 pages it wraps to a huge number and fails as
    // well. So the list has at least one row for each page, and at most two more.
    EXPECT_LE(list.rows().size() - document.pages.size(), furtherRows) << "in the page list";
}

} // namespace

// `favourite` is worked out from `scene`, so `scene` must stay declared before it. The scene's
// control has to be named in controlRows, or the index would lie past the last pane. An index into
// controlRows is also one into `panes`.
RandomHost::RandomHost(Dice& dice, Journal& journal)
    : dice(dice), journal(journal), scene(dice.weighted(scenes)),
      favourite(size_t(std::ranges::find(controlRows, scene.control, &ControlRow::name) - controlRows)) {
    RECT place{0, 0, 1180, 900};
    Create(nullptr, place, u"Host", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN);

    const RecognisedDocument original;
    smallDocument::fill(original);
    originals = original.model().data.pages;
    ScannerOf(application).paper = {originals.front()->picture};
    // The first document must exist before any control is attached, since subject() hands it out.
    newDocument();
    newDocument();
    writeFiles();

    // All panes are added before the first control is created. Each listener keeps a reference to
    // its pane, and hear() finds the index from the address, so the vector mustn't grow
    // afterwards.
    for (const ControlRow& row : controlRows)
        panes.push_back({row});
    for (Pane& pane : panes) {
        create(pane);
        attach(pane);
        // A pane starts out as needing repair, and neither create() nor attach() clears that. Left
        // set, the flag would exempt the control from the comparison with the document.
        pane.needsMending = false;
    }
}

RandomHost::~RandomHost() {
    const Journal::Entry entry(journal, "the host ends");
    // Controls may still send events while they are being destroyed, and these must no longer
    // start actions. The timer is stopped for the same reason. Then the controls go before the
    // documents they show, and the host's window, their parent, goes last.
    onEvent = [](const std::string&) {};
    KillTimer(1);
    for (Pane& pane : panes)
        destroy(pane);
    for (const auto& document : documents)
        document->Close();
    DestroyWindow();
}

LRESULT RandomHost::OnTimer(UINT, WPARAM id, LPARAM, BOOL&) {
    // Stopped before the callback, so that it fires once for each startTimer(). An action may open
    // a dialog with its own message loop, in which the timer would otherwise fire again.
    KillTimer(id);
    onTimer();
    return 0;
}

bool RandomHost::translate(MSG& message) {
    // IsChild also finds windows deeper down, so a key typed into an edit field inside the control
    // counts. The pane's window gets the message as WM_FORWARDMSG, with which ATL offers it to the
    // control as a shortcut; a result other than zero means that it has been used.
    const auto hasMessage = [&](Pane& pane) { return pane.control && pane.window.IsChild(message.hwnd); };
    const auto pane = std::ranges::find_if(panes, hasMessage);
    return isKeyMessage(message.message) && pane != panes.end() &&
           pane->window.SendMessage(WM_FORWARDMSG, 0, reinterpret_cast<LPARAM>(&message));
}

RandomHost::Pane& RandomHost::choosePane() {
    // Without keepTo(), an action stays with the latest control in 35% of cases, or 70% during an
    // interference. The remainder is split 70 to 30 between the favourite and a draw by weight:
    // normally 45.5% and 19.5% of all actions.
    if (only)
        latest = *only;
    else if (!dice.percent(interferences ? 70 : 35))
        latest = dice.percent(70) ? favourite : size_t(&dice.weighted(controlRows) - controlRows);
    Pane& pane = panes[latest];
    journal.detail(pane.row.name);
    // A destroyed control comes back here, sometimes unattached. `needsMending` stays set, so
    // mend() still sees to it later. Events sent meanwhile may destroy the control again, so
    // callers have to check `pane.control`.
    if (!pane.control) {
        create(pane);
        if (dice.percent(80))
            attach(pane);
    }
    return pane;
}

HWND RandomHost::windowOfAControl() { return choosePane().window; }

void RandomHost::mend() {
    // Each damaged pane has a chance of 20% per call, so that actions also meet controls in their
    // damaged state for a while.
    for (Pane& pane : panes)
        if (pane.needsMending && dice.percent(20)) {
            const Journal::Entry entry(journal, "bring back " + platform::toUtf8(pane.row.name));
            // Cleared first: if an event during the repair damages the control again, the flag
            // that it sets must survive.
            pane.needsMending = false;
            if (!pane.control)
                create(pane);
            attach(pane);
            if (!pane.control)
                continue;
            // Undoes whatever may have happened, without knowing what: resize(), hide(),
            // changeAmbient() and deactivate(), in this order.
            pane.window.MoveWindow(&pane.row.place);
            pane.window.ShowWindow(SW_SHOWNA);
            if (const auto ambient = ambientOf(pane.window))
                ambient->put_UserMode(VARIANT_TRUE);
            if (const CComQIPtr<IOleObject> control(pane.control); control)
                control->DoVerb(OLEIVERB_INPLACEACTIVATE, nullptr, nullptr, 0, nullptr, nullptr);
        }
}

void RandomHost::expectControlsShowTheDocument() {
    // Controls are attached to the first document, so that is the one to compare with. Panes in
    // need of mending are left out, as they may be detached, hidden or showing something else.
    const auto model = StoreOf(documents.front());
    for (Pane& pane : panes) {
        if (pane.needsMending)
            continue;
        if (const CComQIPtr<ITec> editor(pane.control); editor)
            expectText(editor, model->data);
        if (CComQIPtr<IDmc>(pane.control))
            expectRows(platform::Seen(pane.window).child(WC_LISTVIEWW), model->data);
    }
}

void RandomHost::create(Pane& pane) {
    RECT place = pane.row.place;
    pane.window = nullptr;
    pane.window.Create(m_hWnd, place, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_CLIPSIBLINGS);
    // After a reload(), a new control starts from the saved state. Without one it starts fresh and
    // is given random settings below.
    const CComPtr<IStream> stream = pane.saved.empty() ? nullptr : platform::makeStream(pane.saved);
    // On failure, ASSERT_EQ leaves this function with `pane.control` still null.
    ASSERT_EQ(pane.window.CreateControl(pane.row.name, stream), S_OK);
    pane.window.QueryControl(&pane.control);
    listenTo(CComPtr(pane.control), [this, &pane](const std::string& event) { return hear(pane, event); });
    if (!stream)
        configure(pane);
}

Reply RandomHost::hear(Pane& pane, const std::string& event) {
    // During the event the sender is the latest control, so that nested actions tend to hit it
    // while it is still in the middle of its work. The former one is put back, since events can
    // nest.
    const size_t former = std::exchange(latest, size_t(&pane - panes.data()));
    onEvent(platform::toUtf8(pane.row.name) + ' ' + event);
    latest = former;
    return dice.percent(75) ? Reply::Silence : dice.oneOf({Reply::Consent, Reply::Refusal});
}

// So that a run doesn't have to find its own way to other views and modes.
void RandomHost::configure(Pane& pane) {
    const CComPtr<IDispatch> control = pane.control;
    if (!control)
        return;
    for (const platform::Member& member : tableOf(control).members) {
        const platform::ValueType& type = member.parameters[0].type;
        // Properties of other types are left alone. make() still reads instead of writing in 20%
        // of cases if the property can be read, so such enumerations are set with 56% and booleans
        // with 16%.
        if (member.put && dice.percent(type.enumeration ? 70 : type.type == VT_BOOL ? 20 : 0)) {
            const Journal::Entry entry(journal, "configure");
            RandomCall(dice, journal, {.commands = pane.row.commands}).make(control, member);
        }
    }
}

CComPtr<IUnknown> RandomHost::subject(Subject kind) {
    switch (kind) {
    case Subject::Document:
        return documents.front().p;
    case Subject::Application:
        return application.p;
    case Subject::Scanner:
        return ScannerOf(application).identity();
    case Subject::Converter:
        break;
    }
    // A converter is made anew each time, so attaching twice gives the control two different ones.
    // The other subjects are those that the host already has.
    CComPtr<IUnknown> factory, converter;
    CComQIPtr<IEngine>(application)->GetConverterFactory(&factory);
    CComQIPtr<IConverterFactory>(factory)->Create(CComVariant(HM::CONVERTER_RTF), &converter);
    return converter;
}

void RandomHost::attach(Pane& pane) {
    // Held here because attaching may send events, in which the pane can lose its control. The
    // toolbar gets its engine before its document.
    const CComPtr<IDispatch> control = pane.control;
    if (!control)
        return;
    if (const CComQIPtr<IWbc> bar(control); bar)
        bar->AttachEngine(application);
    platform::callMethod(control, tableOf(control).find(u"Attach")->id, {subject(pane.row.subject).p});
}

// In either order, and without detaching first.
void RandomHost::destroy(Pane& pane) {
    // Both are taken out of the pane first. An action in an event during the destruction then
    // finds the pane empty and may fill it again, without this call destroying the new control.
    CComPtr<IDispatch> control = std::exchange(pane.control, nullptr);
    CAxWindow window = std::exchange(pane.window.m_hWnd, nullptr);
    pane.needsMending = true;
    // Released early, the control is left to the references that others hold, such as its
    // window's. Otherwise this reference outlasts the window and ends with the function.
    if (dice.percent(50))
        control.Release();
    if (window.IsWindow())
        window.DestroyWindow();
}

void RandomHost::setScene() {
    // Also makes the favourite the latest control, so that the next actions are likely to stay
    // with it. The page comes before the opening commands, which may depend on it.
    Pane& pane = panes[latest = favourite];
    journal.detail(pane.row.name);
    StoreOf(documents.front())->goTo(scene.page, false);
    for (const LONG command : scene.opening)
        if (const CComQIPtr<ICmnVisualUIHelper> control(pane.control); control)
            control->ExecuteCommand(command);
}

// Nearly always one that is enabled. Often the one that has been enabled least often, since those
// that need a certain selection or mode would otherwise hardly ever run.
const platform::Constant& RandomHost::chooseCommand(Pane& pane, ICmnVisualUIHelper& control) {
    const auto commands = platform::findType(*pane.row.commands)->constants;
    const platform::Constant* chosen = nullptr;
    // A disabled choice is drawn again with 85%, so the loop ends even when nothing is enabled,
    // and disabled commands are tried now and then.
    do
        chosen = &choose(dice, commands, scene);
    while (!isEnabled(control, chosen->value) && dice.percent(85));
    if (dice.percent(60))
        return *chosen;

    int leastWear = INT_MAX;
    // Every enabled command wears by 8 to 12 each time this runs, and the least worn wins. One
    // that has been enabled ten times stands at about 100 or more, so one enabled for the first
    // time, at 12 at most, beats it. If none is enabled, the choice from above stands.
    for (const platform::Constant& command : commands)
        if (isEnabled(control, command.value))
            if (const int wear = pane.wear[command.value] += dice.between(8, 12); wear < leastWear)
                std::tie(leastWear, chosen) = std::pair(wear, &command);
    // Counts like about four more rounds of being enabled, so that other commands get their turn
    // next.
    pane.wear[chosen->value] += 40;
    return *chosen;
}

// A control without commands opens its dialog or gets something to show.
void RandomHost::runCommand() {
    Pane& pane = choosePane();
    const CComPtr<IDispatch> object = pane.control;
    // Controls that have a dialog are done here. Those without commands, and panes left without a
    // control, go on to a workflow or another page.
    if (object && pane.row.dialog)
        return call(pane, *tableOf(object).find(pane.row.dialog));
    const CComQIPtr<ICmnVisualUIHelper> control(object);
    if (!control || !pane.row.commands)
        return dice.percent(50) ? runWorkflow() : goToPage();
    const platform::Constant& command = chooseCommand(pane, *control);
    journal.detail(command.name);
    // `control` holds its own reference, so the command can still be sent if an event during these
    // questions destroys the pane's control.
    askAbout(*control, command.value);
    control->ExecuteCommand(command.value);
}

void RandomHost::callMember() {
    Pane& pane = choosePane();
    if (!pane.control)
        return;
    const auto members = tableOf(pane.control).members;
    const platform::Member* member = nullptr;
    // Attaching and detaching are drawn again with 80%, as they would soon leave little to test.
    do
        member = &choose(dice, members, scene);
    while (changesAttachment(*member) && dice.percent(80));
    call(pane, *member);
}

void RandomHost::putProperty() {
    Pane& pane = choosePane();
    // Collects what can be written, though make() still reads a fifth of the time where reading is
    // possible too.
    std::vector<const platform::Member*> properties;
    if (pane.control)
        for (const platform::Member& member : tableOf(pane.control).members)
            if (member.put)
                properties.push_back(&member);
    if (!properties.empty())
        call(pane, *dice.among(properties));
}

void RandomHost::call(Pane& pane, const platform::Member& member) {
    const CComPtr<IDispatch> control = pane.control;
    // With random arguments the control may end up with another document or none, so it isn't
    // compared until it is mended.
    pane.needsMending |= changesAttachment(member);
    // The fitting subject is listed twice among the five, next to any document, the application
    // and null, so that calls with an object succeed more often.
    const CComPtr<IUnknown> objects[] = {subject(pane.row.subject), subject(pane.row.subject),
                                         chooseDocument().p, application.p, nullptr};
    RandomCall(dice, journal, {m_hWnd, objects, pane.row.commands}).make(control, member);
}

void RandomHost::showProperties() {
    if (const CComQIPtr<IOleObject> control(choosePane().control); control)
        control->DoVerb(OLEIVERB_PROPERTIES, nullptr, nullptr, 0, m_hWnd, nullptr);
}

void RandomHost::attach() { attach(choosePane()); }

void RandomHost::detach() {
    Pane& pane = choosePane();
    pane.needsMending = true;
    // No window, objects or commands are offered.
    if (const CComPtr<IDispatch> control = pane.control; control)
        RandomCall(dice, journal, {}).make(control, *tableOf(control).find(u"Detach"));
}

void RandomHost::destroy() { destroy(choosePane()); }

void RandomHost::reload() {
    Pane& pane = choosePane();
    const CComQIPtr<IPersistStreamInit> control(pane.control);
    const CComPtr<IStream> stream = platform::makeStream();
    if (!control || FAILED(control->Save(stream, TRUE)))
        return;
    // Loads the state saved the time before, so that settings really change. The first reload
    // saves A and loads A, the second saves B and loads A, the third saves C and loads B. create()
    // uses the newest one.
    const std::vector<uint8_t> former = std::exchange(pane.saved, platform::contents(stream));
    EXPECT_EQ(control->Load(platform::makeStream(former.empty() ? pane.saved : former)), S_OK);
}

void RandomHost::resize() {
    Pane& pane = choosePane();
    pane.needsMending = true;
    // Sizes of 0 and 1 leave no room for any layout. The position stays, and mend() restores the
    // size.
    const SIZE size{dice.oneOf({0, 1, 30, 200, 700}), dice.oneOf({0, 1, 30, 200, 500})};
    pane.window.SetWindowPos(nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER);
}

void RandomHost::hide() {
    Pane& pane = choosePane();
    pane.needsMending = true;
    pane.window.ShowWindow(SW_HIDE);
}

// The control loses its windows, and lives on.
void RandomHost::deactivate() {
    Pane& pane = choosePane();
    pane.needsMending = true;
    if (const CComQIPtr<IOleInPlaceObject> control(pane.control); control)
        control->InPlaceDeactivate();
}

// A colour, or into design mode.
void RandomHost::changeAmbient() {
    Pane& pane = choosePane();
    const auto ambient = ambientOf(pane.window);
    if (!ambient)
        return;
    // A new colour does no harm to later checks, so it needs no mending, unlike design mode.
    if (dice.percent(50)) {
        ambient->put_BackColor(RGB(200, 220, dice.below(256)));
    } else {
        pane.needsMending = true;
        ambient->put_UserMode(VARIANT_FALSE);
    }
}

// As a form designer does, or a host that prints its window.
void RandomHost::drawElsewhere() {
    Pane& pane = choosePane();
    const CComQIPtr<IViewObjectEx> control(pane.control);
    if (!control)
        return;
    const RECT bounds{0, 0, dice.below(300), dice.below(300)};
    const HDC context = CreateCompatibleDC(nullptr);
    const HBITMAP paper = CreateBitmap(bounds.right, bounds.bottom, 1, 32, nullptr);
    SelectObject(context, paper);
    if (dice.percent(50))
        control->Draw(DVASPECT_CONTENT, -1, nullptr, nullptr, nullptr, context, &bounds, nullptr, nullptr, 0);
    else
        for (HWND window = pane.window; window; window = ::GetWindow(window, GW_CHILD))
            ::SendMessageW(window, WM_PRINTCLIENT, reinterpret_cast<WPARAM>(context), 0);
    DeleteDC(context);
    DeleteObject(paper);
}

void RandomHost::reportResource() {
    const auto report = dice.oneOf(
        {&IResourceUser::ResourceAdded, &IResourceUser::ResourceChanged, &IResourceUser::ResourceDeleted});
    const RESOURCE_TYPE type = dice.oneOf({RES_TYPE_WORKFLOW, RES_TYPE_ZONETEMPLATE, RES_TYPE_SCANNER});
    for (const Pane& pane : panes)
        if (const CComQIPtr<IResourceUser> user(pane.control); user)
            dice.percent(20) ? user->ResourceInvalidated(type)
                             : (user.p->*report)(type, CComVariant(files::ofType(type)));
}
