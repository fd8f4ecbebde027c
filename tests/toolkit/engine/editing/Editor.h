// A stored document with its first page open, and what tests do to it again and again.
#pragma once

#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLENodes.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/engine/editing/Session.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

// Makes a page with one text box in a fixed place; a line break in the text begins a new
// paragraph.
inline store::TextRef pageWith(const std::u16string& text) {
    PageDraft draft;
    draft.text({1000, 1000, 10000, 8000}, text);
    return draft.finish();
}

// Text, a table of 3 by 3, a picture, a rule, more text, and a form with a text field and a check box.
inline store::TextRef mixedPage() {
    using namespace store;
    PageDraft draft;
    draft.text({1000, 1000, 10000, 3000}, u"First item\nSecond item\nSome more words.");
    draft.table({1000, 3000, 7000, 4500}, {{u"a", u"b", u"c"}, {u"d", u"e", u"f"}, {u"g", u"h", u"i"}}, {});
    draft.picture({1000, 5000, 4000, 7000});
    draft.rule({1000, 7200, 10000, 7220});
    draft.text({1000, 7500, 10000, 9000}, u"Last box");
    // Copies the finished page so that its body can be replaced by one that also holds the form,
    // which is put together here by hand.
    auto page = std::make_shared<PageText>(*draft.finish());
    const auto form = engine::newNode({}, LayoutKind::Form, RECT{1000, 10000, 10000, 15000}, FormKind::Form);
    form->children = {
        engine::newNode({}, LayoutKind::Form, RECT{1200, 10200, 4000, 10600}, FormKind::Text),
        engine::newNode({}, LayoutKind::Form, RECT{5000, 10200, 5300, 10500}, FormKind::CheckBox)};
    page->body = engine::changed(*page->body, [&](TextNode& body) { body.children.push_back(form); });
    return page;
}

class Editor : public LLEDocument {
public:
    // The pages must be in the store, with their ids and their way back to the document, before it
    // is opened. A null text makes a page that has none yet. What opening reports is cleared, so
    // tests see only their own notifications.
    explicit Editor(std::initializer_list<store::TextRef> texts) {
        for (const store::TextRef& text : texts) {
            const auto page = stored.pages.emplace_back(std::make_shared<store::Page>());
            page->id = {stored.id, ++stored.lastPageId};
            page->document = &stored;
            page->text = text;
        }
        Open(_LS_OBJID{stored.id, 0});
        OpenPage(0);
        notifications.clear();
    }
    explicit Editor(const std::u16string& text) : Editor({pageWith(text)}) {}

    store::Document stored;
    std::string notifications; // a letter each: Image, Page, Modified, Selection, Update

    void OnImageModifiedFlagChanged(int, BOOL) override { notifications += 'I'; }
    void OnPageModifiedFlagChanged(int, BOOL) override { notifications += 'P'; }
    void OnModifiedFlagChanged(BOOL) override { notifications += 'M'; }
    void OnSelectionChanged(int, int) override { notifications += 'S'; }
    void OnUpdateUI() override { notifications += 'U'; }

    LLESelection& selection() { return *GetSelectionHandler(); }
    const engine::PageTree& tree() const { return session().tree(); }
    // Gives the stored page, open or not, so a test can see what reached the store or replace it.
    store::Page& page(int index = 0) { return *stored.at(index); }
    std::string text() const { return platform::toUtf8(GetPageText().view()); }
    int find(const char16_t* words) const { return GetPageText().Find(words); }

    // A failed ASSERT leaves only this helper: the test is marked as failed but runs on with the
    // old selection.
    void select(int anchor, int cursor) {
        ASSERT_TRUE(selection().SetRange(selection().GetLLEObject(anchor), selection().GetLLEObject(cursor)));
    }
    // Selects the first occurrence; the words must be on the page.
    void select(const char16_t* words) { select(find(words), find(words) + lstrlenW(words)); }
    void selectCells(int top, int left, int bottom, int right) {
        // Both corners name the first table on the page by its id, as rows and columns alone would
        // not say which table is meant.
        const LONG table = node(store::LayoutKind::Table).id.second;
        ASSERT_TRUE(selection().SetRange({LLE_OBJECT_CELL, top, left, table},
                                         {LLE_OBJECT_CELL, bottom, right, table}));
    }
    // Sends one command for each UTF-16 unit, so a letter made of two units arrives as two
    // commands.
    void type(std::u16string_view units, int keyState = 0) {
        for (const char16_t unit : units)
            ASSERT_TRUE(DoCommand(LLC_TYPE, unit, keyState));
    }
    // Adds the key state itself, so callers pass only the key and, if need be, Control.
    void press(int key, int keyState = 0) {
        ASSERT_TRUE(DoCommand(LLC_TYPE, key, keyState | LLE_KEYSTATE_KEY));
    }

    // The text with "|" for the caret, or "[" and "]" around the selection.
    std::string shown() {
        const LLERange range = session().selection().range;
        std::u16string all = GetPageText().text();
        // The end goes in first, because a mark at the start would shift it: for 1 to 3 in "abcd",
        // "abc]d" and then "a[bc]d". An empty range puts in a single "|".
        all.insert(size_t(range.end), range.length() ? u"]" : u"|");
        all.insert(size_t(range.start), range.length() ? u"[" : u"");
        return platform::toUtf8(all);
    }
    const LLECharFormat& formatAt(int position) const {
        return LLEFormatOf(tree().letterAt(position).format).character;
    }

    // Finds a node by layout kind or, given a FormKind, by its field. Cells of a table are passed
    // over. The count in skipped falls only at a node that fits, so 1 gives the second such node.
    template <class Kind>
    const store::TextNode& node(Kind kind, int skipped = 0) const {
        for (const engine::NodePlace& place : tree().nodes()) {
            const bool isCell = place.parent && place.parent->kind == store::LayoutKind::Table;
            const int own =
                std::is_same_v<Kind, store::FormKind> ? int(place.node->field) : int(place.node->kind);
            if (!isCell && own == int(kind) && skipped-- == 0)
                return *place.node;
        }
        throw std::out_of_range("the page has no such node");
    }
};

// RECT has no comparison of its own; as text, two of them can be compared and a failure shows the
// numbers.
inline std::string edgesOf(const RECT& rect) {
    return testing::PrintToString(std::vector<int>{rect.left, rect.top, rect.right, rect.bottom});
}
