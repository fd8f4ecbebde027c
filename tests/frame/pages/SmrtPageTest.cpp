/*
 * Sets state words in the model of a one-page document and checks the status that CSmrtPage
 * derives from them, along with the neutral answers for an index without a page.
 */
#include "frame/pages/SmrtPage.h"

#include "toolkit/host/HostObjects.h"

#include <gtest/gtest.h>

namespace {

TEST(SmrtPage, StatusFollowsTheStateWord) {
    const CComPtr<IHDocument> host = CreateHostDocument(nullptr);
    const auto model = StoreOf(host);
    model->insert(-1, {model->newPage(nullptr)});
    HM::IP<HM::IDocument> document;
    host->GetDocument(document.Reset());
    document.query();
    const CSmrtPage page(document, 0), none(document, 1);

    // 0x800 counts only together with 0x2, where it turns status 1 into 2. 0x400 gives 3 with or
    // without 0x2, and 0x10 beside 0x2 gives 4 whether or not 0x800 is set.
    const struct {
        LONG state;
        int status;
    } cases[] = {{0, 0},          {0x400, 3},       {0x800, 0},
                 {0x2, 1},        {0x2 | 0x800, 2}, {0x2 | 0x400 | 0x800, 3},
                 {0x2 | 0x10, 4}, {0x2 | 0x810, 4}};
    for (const auto& c : cases) {
        model->setState(*model->data.at(0), c.state);
        EXPECT_EQ(page.GetStatus(), c.status) << std::hex << c.state;
    }
    EXPECT_EQ(page.GetIndex(), 0);
    EXPECT_EQ(none.GetStatus(), 0);
    EXPECT_EQ(none.GetIndex(), -1);
    EXPECT_FALSE(none.IsSelected());
}

} // namespace
