/*
 * Turns each change of the text editor's selection into a highlight on the scanned page. Open
 * connects a listener to the editor's events. On each change the listener reads the selection,
 * finds the letters of the page in the document store, unites the places of the words concerned,
 * and passes the rectangle to the image viewer in pixels. In zone validation the editor's
 * positions are first shifted to positions on the page. Close has to disconnect the listener
 * before the editor is released.
 */
#include "sample/CaretFollower.h"

#include "controls/imageviewer/IvcTypes.h"
#include "platform/com/Connect.h"
#include "sample/MainWindow.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/Image.h"
#include "toolkit/host/HostObjects.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace {

constexpr LONG twipsPerInch = 1440;
constexpr LONG margin = 20; // twips around the ink

// Null when there is no document, no active page, or a call fails; the caller checks for that.
CComPtr<HM::IPage> activePage(IHDocument& host) {
    CComPtr<IUnknown> object;
    host.GetDocument(&object);
    const CComQIPtr<HM::IDocument> document = object.p;
    CComPtr<HM::IPages> pages;
    CComPtr<HM::IPage> page;
    if (LONG index = -1;
        document && SUCCEEDED(document->GetActivePageNum(&index)) && SUCCEEDED(document->GetPages(&pages)))
        pages->GetItem(index, &page);
    return page;
}

// A letter is on another line when it ends left of the line's start, or when it starts left of the
// line's end and lies more than the margin below. An empty line at the origin matches no letter
// with positive coordinates.
bool isOnAnotherLine(const RECT& letter, const RECT& line) {
    return letter.right < line.left || (letter.left < line.right && letter.top > line.bottom + margin);
}

// In twips: round all selected words, or the word at the caret, as far as it stands on one line of the scan.
// Empty for text that was typed.
RECT inkOfWords(const std::vector<LLELetter>& letters, LONG start, LONG end) {
    // The bounds check lets the loops below step to -1 or past the last letter and simply stop
    // there.
    const auto isInWord = [&](LONG position) {
        return position >= 0 && position < LONG(letters.size()) && letters[size_t(position)].unit > u' ';
    };
    // Kept before start and end move, since widening makes them differ.
    const bool isCaret = start == end;
    const LONG caret = start;
    // An end of a selection grows only if it lies in a word. In "one two", selecting 1 to 5
    // becomes 0 to 7, while 3 to 5 starts at a blank and becomes 3 to 7. A caret at 3 touches the
    // word before it and takes 0 to 3.
    if (isCaret || isInWord(start))
        while (isInWord(start - 1))
            --start;
    if (isCaret || isInWord(end - 1))
        while (isInWord(end))
            ++end;
    RECT ink{};
    for (LONG position = start; position < end; ++position) {
        if (!isInWord(position) || !letters[size_t(position)].hasPlace())
            continue;
        const RECT& place = letters[size_t(position)].place;
        // A word split over two lines shows only the part with the caret. If letters 0 to 9 break
        // at 5, a caret at 3 stops the loop at 5 and keeps the first part; a caret at 6 drops it
        // and starts again with letter 5.
        if (isCaret && isOnAnotherLine(place, ink)) {
            if (position > caret)
                break;
            ink = {};
        }
        // UnionRect ignores an empty rectangle, so the first letter sets the ink by itself.
        UnionRect(&ink, &ink, &place);
    }
    return ink;
}

// During zone validation the editor counts from the start of the zone, and tells only the zone's text. It is
// looked for without its blanks, since the two sides write line ends differently.
std::optional<LONG> startOfZone(IHDocument* document, ITec& editor) {
    const store::Document& data = StoreOf(document)->data;
    const store::PageRef page = data.at(data.active);
    CComBSTR text;
    if (!page || !page->text || FAILED(editor.get_ZoneText(&text)) || !text)
        return std::nullopt;
    const auto isBlank = [](WCHAR unit) { return unit <= u' '; };
    std::u16string wanted = text.m_str, passed;
    // Counted before the blanks are erased, because the editor's positions include them.
    const LONG leadingBlanks = LONG(std::ranges::find_if_not(wanted, isBlank) - wanted.begin());
    std::erase_if(wanted, isBlank);

    const auto letters = LLEGetLetters(*page->text);
    std::vector<LONG> positions; // of the passed letters
    for (size_t position = 0; position < letters.size() && !wanted.empty(); ++position) {
        if (isBlank(letters[position].unit))
            continue;
        passed += letters[position].unit;
        positions.push_back(LONG(position));
        // The first match on the page wins. For the zone " ab c" and the page "x ab c", the match
        // ends at the c, its first letter a is at 2, and one leading blank makes the origin 1; the
        // editor's position 1 is then 2 on the page.
        if (passed.ends_with(wanted))
            return positions[passed.size() - wanted.size()] - leadingBlanks;
    }
    return std::nullopt;
}

// Keeps plain references to the window and the editor, so it must be disconnected while both still
// exist.
class SelectionListener : public platform::Object<ITecEvents> {
public:
    SelectionListener(MainWindow& window, ITec& editor) : window(window), editor(editor) {}

    HRESULT SelChange() override;
    HRESULT CharacterProperties(VARIANT letter) override { return S_OK; }
    HRESULT PopupRect() override { return S_OK; }
    HRESULT TrainingDataChange() override { return S_OK; }
    HRESULT UserDictRequired() override { return S_OK; }

private:
    void highlight(HM::IPage& page, RECT ink);

    MainWindow& window;
    ITec& editor;
    // Page and caret state at the previous event, by which SelChange recognises a page that has
    // just opened.
    _LS_OBJID lastPage{0, 0};
    bool wasAtTop = false;
};

HRESULT SelectionListener::SelChange() {
    LONG start = 0, length = 0;
    VARIANT_BOOL inZone = VARIANT_FALSE;
    editor.get_SelStart(&start);
    editor.get_SelLength(&length);
    editor.get_ZoneValidationMode(&inZone);
    const auto page = activePage(*window.session.document);
    const bool atTop = !inZone && start == 0 && length == 0;
    // There the caret stands when a page has opened, and nobody has looked for the first word.
    const store::Document& data = StoreOf(window.session.document)->data;
    const store::PageRef onView = data.at(data.active);
    const _LS_OBJID id = onView ? onView->id : _LS_OBJID{0, 0};
    // Moving back to the top from elsewhere on the same page does highlight the first word. Both
    // fields are updated before the early return, or the next event would compare with an outdated
    // page.
    const bool justOpened = atTop && (wasAtTop || id != lastPage);
    wasAtTop = atTop;
    lastPage = id;
    if (!page || justOpened)
        return S_OK;
    const auto letters = onView && onView->text ? LLEGetLetters(*onView->text) : std::vector<LLELetter>();
    // Outside a zone the 0 becomes an optional that holds 0, so the test passes. Only a zone that
    // was not found fails it, and the old mark then stays.
    if (const auto origin = inZone ? startOfZone(window.session.document, editor) : 0)
        highlight(*page, inkOfWords(letters, *origin + start, *origin + start + length));
    return S_OK;
}

void SelectionListener::highlight(HM::IPage& page, RECT ink) {
    CComPtr<HM::IImage> image;
    HM::ImageInfo info{};
    CComPtr<IIvc> viewer;
    if (FAILED(window.PaneAt(Place::Image).window.QueryControl(&viewer)))
        return;
    if (IsRectEmpty(&ink)) { // typed text: the mark goes, and the scan stays where it is
        RECT pane{};
        window.PaneAt(Place::Image).window.GetClientRect(&pane);
        DORVRECT nothing{};
        // An empty mark is placed at the image point now in the middle of the pane, so that the
        // viewer has nowhere to scroll.
        viewer->ConvWindowToImg(pane.right / 2, pane.bottom / 2, &nothing.left, &nothing.top);
        viewer->HighlightRect(&nothing);
        return;
    }
    if (FAILED(page.GetImage(HM::IMG_PAGE, &image)) || FAILED(image->GetImageInfo(&info)))
        return;
    // Only after the test for emptiness, since the margin would give an empty rectangle a size.
    InflateRect(&ink, margin, margin);
    // At 300 dpi, 720 twips are 720 * 300 / 1440 = 150 pixels. The two resolutions may differ, so
    // each axis uses its own.
    DORVRECT pixels{.top = MulDiv(ink.top, info.yDpi, twipsPerInch),
                    .left = MulDiv(ink.left, info.xDpi, twipsPerInch),
                    .Width = MulDiv(ink.right - ink.left, info.xDpi, twipsPerInch),
                    .Height = MulDiv(ink.bottom - ink.top, info.yDpi, twipsPerInch)};
    viewer->HighlightRect(&pixels);
}

} // namespace

void CaretFollower::Open(MainWindow& window) {
    window.PaneAt(Place::Text).window.QueryControl(&editor);
    const CComPtr<IUnknown> listener = new SelectionListener(window, *editor);
    AtlAdvise(editor, listener, __uuidof(ITecEvents), &cookie);
}

void CaretFollower::Close() {
    // The cookie is zero if connecting failed, and is zeroed here so that a second Close does not
    // disconnect again.
    if (cookie)
        AtlUnadvise(editor, __uuidof(ITecEvents), std::exchange(cookie, 0));
    editor.Release();
}
