/*
 * Builds documents that look recognized although no recognition has run. Each sheet is composed
 * into a picture, and the text that it was printed from is copied, divided into zones, given a few
 * mistakes and stored as what was read. fill does this page by page and then opens the finished
 * pages in the document's model. OpenSampleDocuments fills two documents and returns to the first;
 * the scanner gets pictures alone.
 */
#include "sample/SampleDocument.h"

#include "sample/SampleSheets.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/Zones.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/FindZones.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <algorithm>

using store::LayoutKind;

namespace {

constexpr int dpi = 150;

// Mistakes that a recogniser makes, so that there is something to proofread. Both words have the same length.
constexpr struct {
    std::u16string_view printed, read;
} misreadings[] = {
    {u"harbour", u"harhour"}, {u"closed", u"c1osed"}, {u"pencil", u"pencll"}, {u"engines", u"enginos"}};
constexpr BYTE strongDoubt = 100;

// Changes the first occurrence of each word in the given letters. All letters of the word are
// marked as suspect, but only a replaced one gets the strong doubt: in "harbour" that is the
// fourth, where "b" becomes "h". The loop counts by `read` and writes into the printed word, hence
// the need for equal lengths.
void misread(std::vector<LLELetter>& letters) {
    const auto isUnit = [](const LLELetter& letter, char16_t unit) { return letter.unit == unit; };
    for (const auto& [printed, read] : misreadings) {
        const auto word = std::search(letters.begin(), letters.end(), printed.begin(), printed.end(), isUnit);
        for (size_t i = 0; word != letters.end() && i < read.size(); ++i) {
            word[i].flags |= LETTER_SUSPECTWORD;
            if (std::exchange(word[i].unit, read[i]) != read[i])
                word[i].confidence = strongDoubt;
        }
    }
}

// Ends below the last line, and leaves room at the left so that the zone's icon hides no letters.
RECT textZoneOf(const store::TextNode& block, SIZE sheet) {
    const int iconSize = sheet.cx / 17; // when the page fits the viewer's width
    RECT place = block.shape.bound;
    place.left -= iconSize;
    // The block's own bottom is dropped. The zone is at least as high as the icon, then grows to
    // the lowest letter and an eighth of the icon more. On a sheet 1240 wide the icon takes 72:
    // with the top at 400 the bottom starts at 472, and a letter that ends at 500 moves it to 509.
    place.bottom = place.top + iconSize;
    for (const auto& paragraph : block.paragraphs)
        for (const LLELetter& letter : paragraph->letters)
            place.bottom = std::max(place.bottom, letter.place.bottom + iconSize / 8);
    return place;
}

std::shared_ptr<store::Zone> zoneOf(const store::TextNode& block, const store::Page& page, SIZE sheet) {
    const auto zone = std::make_shared<store::Zone>();
    const RECT& place = block.shape.bound;
    zone->data.shape = LLEShape(place);
    if (block.kind == LayoutKind::Picture) {
        zone->data.type = HM::ZT_PICTURE;
    } else if (block.kind == LayoutKind::Table) {
        zone->data.type = HM::ZT_TABLE;
        // The grid starts with the size of the zone alone; its lines are then looked for in the
        // page's picture, within the zone's place.
        zone->data.grid = store::TableGrid(place.right - place.left, place.bottom - place.top);
        KernelFindTableLines(*page.picture, place, zone->data.grid);
    } else {
        zone->data.type = HM::ZT_TEXT;
        zone->data.shape = LLEShape(textZoneOf(block, sheet));
    }
    return zone;
}

// What recognition would leave behind: a zone for every block of the page, and the text that was read from
// it.
void addRecognisedText(store::Page& page, const store::PageText& printed, int settings) {
    // These copies share their children with the printed sheet. Each block and paragraph is
    // therefore copied before it is changed, and the copy put in its place; otherwise the sheet
    // itself would take on the mistakes.
    const auto text = std::make_shared<store::PageText>(printed);
    const auto body = std::make_shared<store::TextNode>(*printed.body);
    for (auto& block : body->children) {
        // Rule lines stay in the text as they are, but get no zone.
        if (block->kind == LayoutKind::RuleLine)
            continue;
        const auto zone = page.zones->order.emplace_back(zoneOf(*block, page, printed.size));
        const auto read = std::make_shared<store::TextNode>(*block);
        // The number ties the text to its zone. Counting up from lastId keeps it unique on the
        // page.
        read->zone = zone->id = ++page.zones->lastId;
        for (auto& paragraph : read->paragraphs) {
            const auto changed = std::make_shared<store::Paragraph>(*paragraph);
            // On a proofed page the letters are marked as ignored and no mistakes are put in, so
            // that nothing is left to proofread there.
            if (page.state & HM::PS_PROOFED)
                for (LLELetter& letter : changed->letters)
                    letter.flags |= LETTER_IGNORED;
            else
                misread(changed->letters);
            paragraph = changed;
        }
        block = read;
    }
    text->body = body;
    // Comes last, as it needs the complete text, and the languages that fill has put into these
    // settings.
    page.text = LLECheckReadText(*text, settings);
}

struct SamplePage {
    Sheet sheet;
    LPCWSTR file;
    LONG state = 0; // besides that of a new page
    LPCWSTR note = u"";
};

// fill looks for PS_TEXT among these to decide whether a page gets a text. A page with state 0,
// such as the photograph, has just its picture.
constexpr LONG recognised = HM::PS_RECOGNISED | HM::PS_TEXT | HM::PS_PROOFING;

void fill(IHDocument* document, LPCWSTR title, std::initializer_list<SamplePage> pages) {
    const auto model = StoreOf(document);
    std::vector<int> languages = KernelLanguagesOf(model->data.settingsId);
    languages.push_back(LANGUAGE_ENGLISH); // that of the sheets, beside those of what the person adds
    // Has to precede the pages, whose texts are checked with these settings.
    KernelSetLanguages(model->data.settingsId, languages);
    store::PageList records;
    for (const SamplePage& page : pages) {
        std::shared_ptr<store::Picture> picture;
        const Sheet printed = KernelComposePage(*page.sheet, dpi, picture);
        picture->drawnFrom = nullptr; // a page that the person recognises is really read
        const auto record = records.emplace_back(model->newPage(picture));
        // Added to what newPage has set, and before addRecognisedText, which reads PS_PROOFED from
        // it.
        record->state |= page.state;
        record->note = page.note;
        record->sourceFile = page.file;
        if (page.state & HM::PS_TEXT)
            addRecognisedText(*record, *printed, model->data.settingsId);
    }
    model->open(u"", records, 0);
    document->put_Title(CComBSTR(title));
}

} // namespace

void OpenSampleDocuments(Session& session) {
    // Held separately while the second document is added, because this one is made active and
    // followed again at the end.
    const CComPtr<IHDocument> first = session.document;
    fill(first, u"Portmarsh",
         {{Newsletter(), u"harbour-post.png", recognised, u"Check the times"},
          {Article(), u"article.png", recognised | HM::PS_PROOFED},
          {Letter(u"Your parcel of 30 November"), u"letter.png", recognised | HM::PS_BOOKMARKED,
           u"Answer by Friday"},
          {Photograph(), u"harbour.png"}});
    fill(session.AddDocument(u""), u"Accounts",
         {{Invoice(), u"invoice.png", recognised | HM::PS_SAVED, u"To be paid"},
          {Letter(u"Opening hours in January"), u"reminder.png"}});
    first->put_Active(VARIANT_TRUE);
    session.Follow(first);
}

void PutSamplePaperOnScanner(IHApplication* application) {
    for (const Sheet& sheet : {Article(), Invoice()}) {
        // A new pointer for each sheet, so that every entry on the scanner has a picture of its
        // own. The composed sheet that the call returns isn't needed, as paper carries no text.
        std::shared_ptr<store::Picture> picture;
        KernelComposePage(*sheet, dpi, picture);
        ScannerOf(application).paper.push_back(picture);
    }
}
