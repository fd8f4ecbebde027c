#include "sample/SampleDocument.h"

#include "platform/core/Text.h"
#include "toolkit/framework/Zones.h"
#include "toolkit/host/SimulatedScanner.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/FindZones.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/store/PictureFile.h"

#include <filesystem>

namespace {

constexpr int dpi = 150;
constexpr PageDraft::Look title{20, true, false, u"Arial"}, heading{13, true, false, u"Arial"},
    small{9, false, false, u"Arial"};

const std::u16string letterText = u"Dear Ms Hollis,\n\nThank you for the parcel that reached us on Monday. "
                                  u"All forty sheets were in good order, and "
                                  u"the scanner took them without a single jam.\n\nThe second volume is more "
                                  u"delicate. Its paper has turned brown at "
                                  u"the edges, and some of the pages carry notes in pencil. We suggest "
                                  u"scanning it in colour, at a higher resolution, "
                                  u"and leaving the straightening to the software.\n\nCould you tell us by "
                                  u"Friday whether that suits you?\n\n"
                                  u"Yours sincerely,\n\n\nArthur Pell";

const std::u16string articleText = u"A page is more than its words. Where a heading stands, how wide the "
                                   u"columns are and which line belongs to which "
                                   u"table: readers take all of this in before they have read a sentence. "
                                   u"Software that reads pages has to find the "
                                   u"same things in reverse, from ink alone.\n\nIt begins with the paper. "
                                   u"Shadows go, the lines are set straight, and "
                                   u"what is left is parted into ink and background. Only then does the "
                                   u"search for blocks begin: runs of ink that are "
                                   u"close to each other grow together, and the white between them becomes "
                                   u"the frame of the page.\n\nThe order in which "
                                   u"the blocks are read is a question of its own.";

std::shared_ptr<const store::PageText> letter(const std::u16string& subject) {
    PageDraft page;
    page.text({1400, 1000, 7000, 2100}, u"Pell & Daughters\n12 Quay Street\nPortmarsh", small);
    page.rule({1400, 2250, 10500, 2270});
    page.text({1400, 3000, 10500, 3700}, subject, heading);
    page.text({1400, 4000, 10500, 13000}, letterText);
    return page.finish();
}

std::shared_ptr<const store::PageText> invoice() {
    PageDraft page;
    page.text({1400, 1000, 8000, 1900}, u"Invoice", title);
    page.text({1400, 2200, 8000, 3200}, u"Number 2041\nPortmarsh, 4 December", small);
    page.table({1400, 3900, 10500, 7300},
               {{u"Item", u"Pieces", u"Sum"},
                {u"Scanning, grey", u"40", u"28.00"},
                {u"Scanning, colour", u"12", u"15.60"},
                {u"Binding", u"2", u"31.00"},
                {u"Total", u"", u"74.60"}},
               {11, false, false, u"Arial"});
    page.text({1400, 7900, 10500, 9000}, u"Please pay within fourteen days.");
    return page.finish();
}

std::shared_ptr<const store::PageText> article() {
    PageDraft page;
    page.text({1200, 900, 10700, 1800}, u"How a page is read", title);
    page.picture({1200, 2200, 10700, 6400});
    page.text({1200, 6700, 5800, 16000}, articleText);
    page.text({6100, 6700, 10700, 16000}, articleText);
    return page.finish();
}

std::shared_ptr<const store::PageText> photograph() {
    PageDraft page;
    page.picture({1000, 2500, 10900, 10500});
    page.text({1000, 10700, 10900, 11500}, u"The harbour in spring", small);
    return page.finish();
}

// The icon of a text zone then lies beside the letters, not on them.
LLEShape withRoomForIcon(const store::TextNode& block) {
    constexpr int leftMargin = 1400, iconRoom = 800; // twips
    RECT place = block.shape.bound;
    const bool isText = block.kind != store::LayoutKind::Picture && block.kind != store::LayoutKind::Table;
    if (isText && place.left <= leftMargin)
        place.left -= iconRoom;
    return LLEShape(place);
}

// What recognition would leave behind: a zone for every block of the page, and the text that was read from
// it.
void addRecognisedText(store::Page& page, const store::PageText& drawn) {
    auto text = std::make_shared<store::PageText>(drawn);
    auto body = std::make_shared<store::TextNode>(*drawn.body);
    for (auto& block : body->children) {
        if (block->kind == store::LayoutKind::RuleLine)
            continue;
        auto zone = std::make_shared<store::Zone>();
        zone->id = ++page.zones->lastId;
        zone->data.shape = withRoomForIcon(*block);
        zone->data.type = HM::ZT_TEXT;
        if (block->kind == store::LayoutKind::Picture)
            zone->data.type = HM::ZT_PICTURE;
        if (block->kind == store::LayoutKind::Table) {
            const RECT& place = block->shape.bound;
            zone->data.type = HM::ZT_TABLE;
            zone->data.grid = store::TableGrid(place.right - place.left, place.bottom - place.top);
            KernelFindTableLines(*page.picture, place, zone->data.grid);
        }
        page.zones->order.push_back(zone);
        auto read = std::make_shared<store::TextNode>(*block);
        read->zone = zone->id;
        block = read;
    }
    text->body = body;
    page.text = text;
}

struct SamplePage {
    std::shared_ptr<const store::PageText> text;
    LONG state; // besides that of a new page
    const char16_t* note;
    const char16_t* file;
};

constexpr LONG recognised = HM::PS_RECOGNISED | HM::PS_TEXT | HM::PS_PROOFING;

} // namespace

void OpenSamplePages(IHDocument* document) {
    const SamplePage pages[] = {
        {letter(u"Your parcel of 30 November"), recognised | HM::PS_SAVED, u"Answer by Friday",
         u"letter-1.png"},
        {letter(u"The second volume"), recognised | HM::PS_MODIFIED, u"", u"letter-2.png"},
        {invoice(), recognised | HM::PS_BOOKMARKED, u"To be paid", u"invoice.png"},
        {article(), recognised | HM::PS_PROOFED, u"", u"article.png"},
        {photograph(), 0, u"", u"harbour.png"},
        {letter(u"Opening hours in January"), HM::PS_PENDING | recognised, u"", u"letter-3.png"},
        {article(), 0, u"", u"article-copy.png"},
        {invoice(), HM::PS_BOOKMARKED, u"", u"invoice-copy.png"},
    };
    const auto model = StoreOf(document);
    store::PageList records;
    for (const auto& page : pages) {
        std::shared_ptr<store::Picture> picture;
        const auto text = KernelComposePage(*page.text, dpi, picture);
        picture->drawnFrom = nullptr; // a page that the person recognises is really read
        const auto record = model->newPage(picture);
        record->state |= page.state;
        record->note = page.note;
        record->sourceFile = page.file;
        if (page.state & HM::PS_TEXT)
            addRecognisedText(*record, *text);
        records.push_back(record);
    }
    model->open(u"", records, 0);
}

void PutSamplePaperOnScanner(IHApplication* application) {
    for (const auto& text : {article(), invoice()}) {
        std::shared_ptr<store::Picture> picture;
        KernelComposePage(*text, dpi, picture);
        ScannerOf(application).paper.push_back(picture);
    }
}

std::u16string OpenPictures(IHDocument* document, const std::vector<std::string>& files) {
    const auto model = StoreOf(document);
    store::PageList records;
    std::u16string failures;
    for (const auto& name : files) {
        std::error_code ignored; // an empty name is reported as a missing file
        const std::u16string file = platform::fromUtf8(std::filesystem::absolute(name, ignored).string());
        const store::LoadedPictures loaded = store::loadPictures(file);
        if (loaded.pictures.empty())
            failures += platform::fromUtf8(name) + u": " + reasonOf(loaded.failure) + u"\n";
        for (size_t number = 0; number < loaded.pictures.size(); ++number) {
            records.push_back(model->newPage(loaded.pictures[number]));
            records.back()->sourceFile = file;
            records.back()->numberInFile = LONG(number);
        }
    }
    model->open(u"", records, 0);
    return failures;
}
