/*
 * Joins the panes, the bars and the status line into one window and handles what concerns several
 * of them. OnCreate makes and opens them in a fixed order, and DestroyWindow closes them while
 * their windows still exist. A change of document reaches the panes through followDocument.
 * Resizing and dragging a gap both end in arrange, which asks the layout for all places anew. Key
 * messages go through PreTranslate, which also notices that the focus has moved to another pane.
 * Work that has to wait until the present call is over is queued by Later.
 */
#include "sample/MainWindow.h"

#include "platform/core/Translation.h"
#include "platform/user/Drawing.h"
#include "platform/user/System.h"
#include "platform/widgets/StatusBar.h"
#include "sample/Dialogs.h"
#include "sample/TrainingFiles.h"

#include <algorithm>

using platform::height;

namespace {

constexpr std::u16string_view editingKeys = u"ACVXYZ"; // with Ctrl, in a text field

} // namespace

// ---- life ----

LRESULT MainWindow::OnCreate(UINT, WPARAM, LPARAM, BOOL&) {
    session.SetWindow(m_hWnd);
    menuBar.Create(m_hWnd);
    status.Create(STATUSCLASSNAMEW, m_hWnd, nullptr, nullptr, WS_CHILD | WS_VISIBLE);
    // The row's address only tells ShowStatus which pane is speaking. Returning -1 here makes the
    // creation of the whole window fail.
    for (const PaneRow& row : PaneRows())
        if (!panes.emplace_back(row).Create(
                m_hWnd, [this, source = &row](LPCWSTR text) { ShowStatus(source, text); }))
            return -1;
    bar.Open(); // before it is attached: it drops a chosen workflow that its host doesn't list
    for (Pane& pane : panes)
        if (!pane.Open(session.document))
            return -1;
    ShowStatus(nullptr, u"");
    // Connected once all panes are open, because followDocument goes through them.
    documents.Connect(
        PaneAt(Place::Documents).window, [this] { followDocument(); }, [this] { updateTitle(); });
    updateTitle();
    caretFollower.Open(*this);
    return 0;
}

// Every open dialog and menu ends with the quit message; only then is the window destroyed.
LRESULT MainWindow::OnClose(UINT, WPARAM, LPARAM, BOOL&) {
    const CComQIPtr<ITec> editor(PaneAt(Place::Text).commands);
    // Once the person wants to keep the training, the documents aren't asked about any more.
    // Either refusal leaves the window open, as this handler never passes the message on.
    if (MayDropTraining(GetTopLevelWindow(), session, *editor.p) && documents.MayQuit())
        PostQuitMessage(0);
    return 0;
}

// WM_DESTROY would be too late: a control can save what the person has set only while it has its windows.
BOOL MainWindow::DestroyWindow() {
    layout.Save();
    documents.Disconnect();
    workflows.Close();
    bar.Close();
    caretFollower.Close();
    for (Pane& pane : panes)
        pane.Close();
    return CWindow::DestroyWindow();
}

void MainWindow::followDocument() {
    for (Pane& pane : panes)
        if (pane.row.place != Place::Documents)
            pane.Attach(session.document);
    workflows.FollowDocument();
    updateTitle();
}

void MainWindow::updateTitle() {
    if (CComBSTR title; showTitle && SUCCEEDED(session.document->get_Title(&title)))
        showTitle(title.m_str + std::u16string(u" – ") + programName);
}

void MainWindow::SetLanguage(LONG language) {
    session.SetLanguage(language);
    bar.FollowLanguage();
    if (characters.IsWindow())
        characters.SetWindowText(platform::tr(u"Characters"));
    workflows.FollowLanguage();
    menuBar.Invalidate(FALSE);
    showOvertype();
    // Takes back the present message in its source's name, whoever that is, so that the idle text
    // appears in the new language.
    ShowStatus(std::exchange(statusSource, nullptr), u"");
}

// Only for a place that has a pane; the result of the search isn't checked.
Pane& MainWindow::PaneAt(Place place) {
    return *std::ranges::find(panes, place, [](const Pane& pane) { return pane.row.place; });
}

// ---- messages to the person ----

void MainWindow::ShowStatus(const void* source, std::u16string text) {
    const std::u16string idle = platform::tr(u"Ready"); // the controls' frames say it, too
    // A message stays until its own source takes it back, with an empty text or the idle word. If
    // the picture's pane has shown a message and the text's pane then reports that it is ready,
    // the message remains. A real message from another source replaces it at once.
    const bool takesBack = text.empty() || text == idle;
    if (takesBack && statusSource && statusSource != source)
        return;
    statusSource = takesBack ? nullptr : source;
    status.SetWindowText(takesBack ? idle.c_str() : text.c_str());
}

// Who has pressed Insert by mistake sees it beside the other messages.
void MainWindow::showOvertype() {
    CComBSTR text;
    PaneAt(Place::Text).commands->GetMessageString(TEC_CMD_INDICATOR_OVR, &text);
    std::u16string now = text ? text.m_str : u"";
    if (std::exchange(overtype, now) != now)
        placeOvertype();
}

void MainWindow::placeOvertype() {
    const int padding = platform::onThisScreen(10);
    RECT line;
    status.GetClientRect(&line);
    const platform::Measure measure(status, reinterpret_cast<HFONT>(status.SendMessage(WM_GETFONT)));
    const INT edges[] = {line.right - platform::textWidth(measure, overtype) - 2 * padding, -1};
    if (overtype.empty())
        status.SendMessage(SB_SETPARTS, 1, reinterpret_cast<LPARAM>(&edges[1]));
    else if (status.SendMessage(SB_SETPARTS, 2, reinterpret_cast<LPARAM>(edges)))
        status.SendMessage(SB_SETTEXT, 1, reinterpret_cast<LPARAM>(overtype.c_str()));
}

// One posted message for each function, so that OnLater finds one in the queue each time. It runs
// from the message loop, after the present handler has returned.
void MainWindow::Later(std::function<void()> act) {
    waiting.push(std::move(act));
    PostMessage(laterMessage);
}

void MainWindow::Announce(std::u16string text) {
    Later([=, this] { Tell(m_hWnd, text, MB_OK | MB_ICONINFORMATION); });
}

LRESULT MainWindow::OnLater(UINT, WPARAM, LPARAM, BOOL&) {
    // Taken out of the queue before it runs: it may open a dialog, whose own loop can deliver the
    // next of these messages while this one is still at work.
    const auto act = std::move(waiting.front());
    waiting.pop();
    return act(), 0;
}

LRESULT MainWindow::OnSetViewingPage(UINT, WPARAM index, LPARAM, BOOL&) {
    CComPtr<IUnknown> object;
    session.document->GetDocument(&object);
    // Without a document, or while the session is running, the request is dropped and not made up
    // for later.
    if (const CComQIPtr<HM::IDocument> document = object.p; document && !session.IsRunning())
        document->SetActivePageNum(LONG(index), 0);
    return 0;
}

// ---- places ----

LRESULT MainWindow::OnSize(UINT, WPARAM, LPARAM, BOOL&) { return arrange(), 0; }

void MainWindow::arrange() {
    RECT area, line;
    GetClientRect(&area);
    menuBar.MoveWindow(0, 0, area.right, MenuBar::Height());
    // At this message a status bar moves to the lower edge of its parent by itself, so its height
    // is read only afterwards.
    status.SendMessage(WM_SIZE);
    status.GetWindowRect(&line);
    placeOvertype();
    area.top = MenuBar::Height();
    area.bottom = std::max(area.top, area.bottom - height(line));

    std::set<Place> used;
    for (const Pane& pane : panes)
        used.insert(pane.row.place);
    const int barMargin = platform::onThisScreen(5);
    // The margin is added above and below here, and taken off again once the bar's place is known.
    layout.workflowBarHeight = bar.Height() + 2 * barMargin;
    std::map<Place, RECT> places = layout.Arrange(area, used);
    InflateRect(&places[Place::WorkflowBar], -barMargin, -barMargin);
    for (Pane& pane : panes)
        pane.window.MoveWindow(&places[pane.row.place]);
    Invalidate(); // the gaps, with the picture's frame
}

LRESULT MainWindow::OnSetCursor(UINT, WPARAM window, LPARAM, BOOL& handled) {
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const std::optional<Place> gap = layout.GapAt(point);
    // Children pass this message up to their parent, so the pointer must be over this window
    // itself. While a dialog has disabled the window, its gaps can't be dragged and don't look as
    // if they could.
    handled = reinterpret_cast<HWND>(window) == m_hWnd && gap && IsWindowEnabled();
    if (handled)
        SetCursor(LoadCursorW(nullptr, gap == Place::PageList ? IDC_SIZENS : IDC_SIZEWE));
    return handled;
}

LRESULT MainWindow::OnPress(UINT, WPARAM, LPARAM point, BOOL&) {
    if ((draggedGap = layout.GapAt({GET_X_LPARAM(point), GET_Y_LPARAM(point)})))
        SetCapture();
    return 0;
}

LRESULT MainWindow::OnMove(UINT, WPARAM, LPARAM point, BOOL&) {
    // The dragged gap stays noted after the release; it is the capture that tells whether the drag
    // is still on.
    if (draggedGap && GetCapture() == m_hWnd) {
        layout.MoveGap(*draggedGap, {GET_X_LPARAM(point), GET_Y_LPARAM(point)});
        arrange();
    }
    return 0;
}

LRESULT MainWindow::OnRelease(UINT, WPARAM, LPARAM, BOOL&) { return ReleaseCapture(), 0; }

// ---- focus and keys ----

size_t MainWindow::focusedIndex() const {
    // While the focus is outside this window, the control that had it last stands in for it. If no
    // pane contains that one, the first pane counts, and the index is 0 even before there are
    // panes, so callers must know that there are some.
    const HWND focus = IsChild(GetFocus()) ? GetFocus() : lastFocus;
    const auto found = std::ranges::find_if(panes, [&](const Pane& pane) { return pane.Contains(focus); });
    return found == panes.end() ? 0 : size_t(found - panes.begin());
}

Pane& MainWindow::FocusedPane() { return panes[focusedIndex()]; }

void MainWindow::restoreFocus() {
    if (IsChild(lastFocus) && ::IsWindowVisible(lastFocus))
        ::SetFocus(lastFocus);
    else if (!panes.empty())
        FocusedPane().window.SetFocus();
}

LRESULT MainWindow::OnActivate(UINT, WPARAM how, LPARAM, BOOL&) {
    if (LOWORD(how) != WA_INACTIVE)
        restoreFocus();
    else if (IsChild(GetFocus()))
        lastFocus = GetFocus();
    return 0;
}

LRESULT MainWindow::OnSetFocus(UINT, WPARAM, LPARAM, BOOL&) { return restoreFocus(), 0; }

// The workflow bar takes no keys.
void MainWindow::passFocusOn(int step) {
    size_t next = focusedIndex();
    // Adding the number of panes keeps a step back from going below 0: with five panes, index 0
    // and step -1 give 4. The loop ends only if some pane isn't the workflow bar.
    do
        next = (next + panes.size() + size_t(step)) % panes.size();
    while (panes[next].row.place == Place::WorkflowBar);
    panes[next].window.SetFocus();
}

RECT MainWindow::pictureFrame() {
    constexpr int distance = 2;
    RECT place;
    PaneAt(Place::Image).window.GetWindowRect(&place);
    ScreenToClient(&place);
    // Lies just outside the pane, on ground that this window paints itself, so the control can't
    // draw over it.
    return platform::inflated(place, distance, distance);
}

// Who turns to a page's picture or text means this page, also with "Recognize", which reads the selected
// ones.
void MainWindow::followFocus() {
    const Place now = FocusedPane().row.place;
    // Called at each message, but acts only when the place has changed, so a selection made later
    // in the page list isn't undone by the next key.
    if (std::exchange(focusedPlace, now) != now && (now == Place::Image || now == Place::Text))
        session.SelectPageOnView();
    markPicture();
}

// The other controls show a caret or a marked row when they have the focus.
void MainWindow::markPicture() {
    const bool marked = PaneAt(Place::Image).Contains(GetFocus());
    if (std::exchange(pictureMarked, marked) == marked)
        return;
    const RECT place = pictureFrame();
    // The ground is erased as well, which removes the old frame when the mark goes; OnPaint draws
    // a new one only while the picture is marked.
    InvalidateRect(&place);
}

LRESULT MainWindow::OnPaint(UINT, WPARAM, LPARAM, BOOL&) {
    PAINTSTRUCT paint;
    const HDC context = BeginPaint(&paint);
    if (pictureMarked)
        platform::frame(context, pictureFrame(), GetSysColor(COLOR_HIGHLIGHT));
    EndPaint(&paint);
    return 0;
}

// The control under the keys comes before the menus' shortcuts, and so does a text field.
bool MainWindow::PreTranslate(MSG& message) {
    followFocus();
    if (!isKeyMessage(message.message))
        return false;
    // Asked before the key is passed on, so what Insert changes is seen at the next key message.
    showOvertype();
    const bool pressed = message.message == WM_KEYDOWN;
    const CWindow floating = FloatingControlOf(message.hwnd);
    // Keys for other windows, such as a dialog's, are left alone.
    if (!floating && message.hwnd != m_hWnd && !IsChild(message.hwnd))
        return false;
    if (pressed && message.wParam == WPARAM(VK_F6)) {
        if (floating) // the keyboard must be able to leave it
            SetActiveWindow(m_hWnd);
        else
            passFocusOn(GetKeyState(VK_SHIFT) < 0 ? -1 : 1);
        return true;
    }
    const CWindow control = floating ? floating : FocusedPane().window;
    if (control.SendMessage(WM_FORWARDMSG, 0, reinterpret_cast<LPARAM>(&message)) || menuBar.TakeKey(message))
        return true;
    if (floating && pressed && message.wParam == WPARAM(VK_ESCAPE))
        return floating.PostMessage(WM_CLOSE);
    // Edit fields answer with this flag. The codes of letter keys equal the capital letters, so
    // the key can be looked up directly: Ctrl+C in a text field isn't run as a shortcut here, and
    // false lets the message go on to the field.
    const bool inTextField = ::SendMessageW(message.hwnd, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL;
    const bool editsField = inTextField && editingKeys.find(char16_t(message.wParam)) != editingKeys.npos;
    return pressed && !editsField && RunShortcut(*this, UINT(message.wParam));
}
