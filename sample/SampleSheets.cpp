/*
 * Builds five made-up sheets, each by placing text, pictures, rules and tables on a PageDraft and
 * closing it with finish(), whose result callers can share but not alter. A box is given as left,
 * top, right and bottom, with heights counted downwards. The functions share nothing but
 * constants, so they can be called in any order, and each call builds a new sheet.
 */
#include "sample/SampleSheets.h"

#include "toolkit/kernel/PageDraft.h"

namespace {

// A twip is 1/1440 inch and A5 measures 148 by 210 mm: 148 / 25.4 * 1440 gives 8391, and 210 /
// 25.4 * 1440 gives 11906. Boxes on such a page have to stay within these numbers.
constexpr SIZE pageA5{8391, 11906};
constexpr PageDraft::Look title{20, true, false, u"Arial"}, heading{13, true, false, u"Arial"},
    small{9, false, false, u"Arial"};

// The pieces join into one string, so the space at the end of a piece is what keeps two words
// apart. A double line break starts a paragraph. The string is built at program start, so Letter
// is for calls from main onwards, not from another file's static initialiser.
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

} // namespace

Sheet Newsletter() {
    constexpr PageDraft::Look masthead{26, true, false, u"Arial"}, subhead{11, true, false, u"Arial"};
    PageDraft page(pageA5);
    page.text({820, 500, 7700, 1300}, u"The Harbour Post", masthead);
    page.rule({900, 1400, 7700, 1420});
    page.picture({900, 1650, 7700, 5050});
    // Both columns are 3130 wide, from 820 to 3950 and from 4650 to 7780, with a gap of 700. Their
    // headings and bodies start at equal heights, so move them in pairs.
    page.text({820, 5250, 3950, 5750}, u"The ferry is back", subhead);
    page.text({820, 5850, 3950, 8900},
              u"After a winter in the dry dock, the ferry takes up her round again on Friday. She has new "
              u"engines, a wider deck and room for twelve bicycles.\n\nThe first crossing is free for "
              u"everybody who is at the harbour by seven. The bakery opens early that morning.");
    page.text({4650, 5250, 7780, 5750}, u"Old maps on show", subhead);
    page.text({4650, 5850, 7780, 8900},
              u"The library has scanned all forty sheets of the survey of 1871. Some carry notes in pencil "
              u"that nobody has read for a century.\n\nThey can be seen in the reading room until the end of "
              u"May. On Mondays the room is closed.");
    page.table({900, 9100, 7700, 10900},
               {{u"", u"Weekdays", u"Saturday", u"Sunday"},
                {u"First crossing", u"7.15", u"8.00", u"9.30"},
                {u"Last crossing", u"19.45", u"22.00", u"18.15"},
                {u"Crossings", u"12", u"14", u"8"}},
               {10, false, false, u"Arial"});
    return page.finish();
}

// The subject is the one part that differs from letter to letter. Its box is 700 high, whatever
// the length of the text.
Sheet Letter(const std::u16string& subject) {
    PageDraft page;
    page.text({1400, 1000, 7000, 2100}, u"Pell & Daughters\n12 Quay Street\nPortmarsh", small);
    page.rule({1400, 2250, 10500, 2270});
    page.text({1400, 3000, 10500, 3700}, subject, heading);
    page.text({1400, 4000, 10500, 13000}, letterText);
    return page.finish();
}

Sheet Invoice() {
    PageDraft page;
    page.text({1400, 1000, 8000, 1900}, u"Invoice", title);
    page.text({1400, 2200, 8000, 3200}, u"Number 2041\nPortmarsh, 4 December", small);
    // An empty string keeps a cell's place, so that 74.60 stays under Sum. The total is plain
    // text, not computed: 28.00 + 15.60 + 31.00 = 74.60 has to be kept true by hand.
    page.table({1400, 3900, 10500, 7300},
               {{u"", u"Pieces", u"Sum"},
                {u"Scanning, grey", u"40", u"28.00"},
                {u"Scanning, colour", u"12", u"15.60"},
                {u"Binding", u"2", u"31.00"},
                {u"Total", u"", u"74.60"}},
               {11, false, false, u"Arial"});
    page.text({1400, 7900, 10500, 9000}, u"Please pay within fourteen days.");
    return page.finish();
}

Sheet Article() {
    PageDraft page;
    page.text({1200, 900, 10700, 1800}, u"How a page is read", title);
    page.picture({1200, 2200, 10700, 6400});
    // Both columns get the whole article, so the right one repeats the left instead of continuing
    // it.
    page.text({1200, 6700, 5500, 16000}, articleText);
    page.text({6400, 6700, 10700, 16000}, articleText);
    return page.finish();
}

Sheet Photograph() {
    PageDraft page;
    page.picture({1000, 2500, 10900, 10500});
    page.text({1000, 10700, 10900, 11500}, u"The harbour in spring", small);
    return page.finish();
}
