// A few small pages that between them hold everything the controls can show. Reading one of them again gives
// the text that it was drawn from, at once.
#pragma once

#include "tests/editor/RecognisedDocument.h"
#include "toolkit/framework/ZoneModel.h"

namespace smallDocument {

inline constexpr int dpi = 75;
inline constexpr SIZE pageSize{8000, 8000};

inline store::NodeRef field(store::FormKind kind, const RECT& place,
                            std::vector<store::NodeRef> children = {}) {
    store::TextNode node{
        .kind = store::LayoutKind::Form, .shape = place, .children = std::move(children), .field = kind};
    if (kind == store::FormKind::Text)
        node.paragraphs = {std::make_shared<store::Paragraph>()};
    return std::make_shared<store::TextNode>(std::move(node));
}

// Text, a table, a picture and a rule.
inline store::TextRef article() {
    PageDraft draft(pageSize);
    draft.text({500, 400, 7500, 1000}, u"The harbour", {16, true});
    draft.text({500, 1100, 3800, 3000},
               u"The boats that came in during the night were unloaded.\nAll is quiet.");
    draft.picture({4200, 1100, 7500, 3000});
    draft.rule({500, 3200, 7500, 3220});
    draft.table({500, 3500, 7500, 5300},
                {{u"Item", u"Pieces", u"Sum"}, {u"Cod", u"40", u"28.00"}, {u"Eel", u"", u"9.50"}}, {});
    draft.text({500, 5600, 7500, 7000}, u"Plaese pay wihtin fourteen days.");
    return draft.finish();
}

inline store::TextRef form() {
    using enum store::FormKind;
    PageDraft draft(pageSize);
    draft.text({500, 400, 7500, 1000}, u"Application");
    const auto page = std::make_shared<store::PageText>(*draft.finish());
    const auto body = std::make_shared<store::TextNode>(*page->body);
    body->children.push_back(field(
        Form, {500, 1200, 7500, 6000},
        {field(Text, {600, 1300, 3000, 1900}), field(CheckBox, {3500, 1300, 4000, 1800}),
         field(Comb, {600, 2200, 2600, 2800},
               {field(CombElement, {600, 2200, 1600, 2800}), field(CombElement, {1600, 2200, 2600, 2800})}),
         field(FillText, {600, 3200, 7000, 3800}, {field(FillTextLine, {600, 3200, 7000, 3800})}),
         field(Line, {600, 4200, 7000, 4200}), field(Rectangle, {600, 4600, 4000, 5600})}));
    page->body = body;
    return page;
}

// Three recognised pages, and one that has only its picture and a table zone.
inline void fill(const RecognisedDocument& document) {
    document.add(*article(), dpi);
    document.add(u"The *qnick ^brown f~x\njumps *ouer it|A second *zonc");
    document.add(*form(), dpi);
    HM::DocumentModel& model = document.model();
    const store::PageRef unread = model.newPage(document[0].picture);
    model.insert(-1, {unread});
    HM::ZoneModel(model.shared_from_this(), unread).create({400, 3400, 7600, 5400}, HM::ZT_TABLE, true);
    document.goTo(0);
}

} // namespace smallDocument
