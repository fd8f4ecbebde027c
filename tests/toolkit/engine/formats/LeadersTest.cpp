/*
 * Builds a page by hand around one paragraph with two tabs, exports it as UTF-8 and looks for the
 * line it should give.
 */
#include "toolkit/engine/formats/TextWriter.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

TEST(TextExport, OnlyATabWithADottedLeaderBecomesDots) {
    const auto paragraph = std::make_shared<store::Paragraph>();
    for (const char16_t unit : std::u16string_view(u"1\tA\t2"))
        paragraph->letters.push_back({RECT{0, 0, 450, 200}, unit});
    // The first tab belongs to the stop without a leader and stays a tab; the second belongs to
    // the dotted one and is written as " . . . ".
    paragraph->format.tabs = {{500}, {2000, LLE_TAB_RIGHT, LLE_LEADER_DOTS}};
    PageDraft draft;
    draft.text({300, 300, 3000, 900}, u"");
    const auto text = std::make_shared<store::PageText>(*draft.finish());
    const auto body = std::make_shared<store::TextNode>(*text->body);
    const auto box = std::make_shared<store::TextNode>(*body->children.at(0));
    box->paragraphs = {paragraph};
    body->children = {box};
    text->body = body;
    const auto page = std::make_shared<store::Page>();
    page->text = text;

    std::string written;
    engine::writeExport({page}, engine::ExportFormat::Utf8, u'~',
                        [&](std::string_view part) { return written += part, true; });
    EXPECT_NE(written.find("1\tA . . . 2"), written.npos) << written;
}
