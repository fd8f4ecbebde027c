// A host's document whose pages have a picture, and a text whose letters lie on their ink.
#pragma once

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/framework/DocumentModel.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <string>

// Markup becomes a plain draft and a list of marks; the marks are then laid over the finished
// text, KernelComposePage makes the picture, and the page enters the model with its zones.
class RecognisedDocument {
public:
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> host = CreateHostDocument(application);

    HM::DocumentModel& model() const { return *StoreOf(host); }
    store::Page& operator[](int index) const { return *model().data.at(index); }
    void goTo(int index) const { model().goTo(index, true); }
    int activePage() const { return model().data.active; }

    // '\n' ends a paragraph and '|' a zone. '*' makes the next letter's word suspect, '^' the letter
    // doubtful;
    // '~' is a letter that could not be read.
    void add(const std::u16string& markup) const {
        PageDraft draft({8000, 6000});
        // The last element is the one being filled. A letter completes it and opens the next,
        // while '\n' leaves it open to be overwritten: "a\nb" gives marks for a and b and one
        // spare.
        std::vector<LLELetter> marks(1); // one for each letter
        std::u16string plain;
        LONG top = 500;
        // The added '|' closes the last zone, so markup without any '|' makes one zone.
        for (const char16_t unit : markup + u'|') {
            if (unit == u'|') {
                // Zones are 1200 high and start 1300 apart. Four fit on the page, the last from
                // 4400 to 5600; a fifth would end at 6900, below its edge at 6000.
                draft.text({500, top, 7500, top + 1200}, std::exchange(plain, {}), {12});
                top += 1300;
            } else if (unit == u'*') {
                marks.back().flags = LETTER_SUSPECTWORD;
            } else if (unit == u'^') {
                marks.back().confidence = 100;
            } else {
                // '~' enters the draft as an ordinary character and so gets a place on the page;
                // only its mark says that it was rejected.
                plain += unit;
                marks.back().unit = unit == u'~' ? LLE_REJECTED : unit;
                if (unit != u'\n')
                    marks.emplace_back();
            }
        }
        add(*marked(*draft.finish(), marks));
    }
    void add(const store::PageText& text, int dpi = 100) const {
        std::shared_ptr<store::Picture> picture;
        const store::TextRef placed = KernelComposePage(text, dpi, picture);
        const store::PageRef page = model().newPage(picture);
        // The text has to be in place before LLERememberAsRead gets it, and the page is complete
        // before the model receives it.
        page->text = withZones(*placed, *page);
        LLERememberAsRead(*page, *page->text);
        page->state |= HM::PS_RECOGNISED | HM::PS_TEXT | HM::PS_PROOFING;
        model().insert(-1, {page});
    }

    // What the store holds, with '\n' between paragraphs.
    std::u16string text(int index) const {
        std::u16string text;
        collect(*(*this)[index].text->body, text);
        // Each paragraph has added a '\n', and the last one goes. Without paragraphs, size() - 1
        // wraps to the largest value and substr returns the empty string.
        return text.substr(0, text.size() - 1);
    }

private:
    // The same text with each of its blocks changed.
    template <class Change>
    static store::TextRef changed(const store::PageText& text, Change change) {
        // Only the body and its direct children are copied, so the text passed in stays as it was,
        // but anything deeper is still shared and must not be changed through `block`.
        const auto body = std::make_shared<store::TextNode>(*text.body);
        for (store::NodeRef& child : body->children) {
            const auto block = std::make_shared<store::TextNode>(*child);
            change(*block);
            child = block;
        }
        const auto result = std::make_shared<store::PageText>(text);
        result->body = body;
        return result;
    }

    static store::TextRef withZones(const store::PageText& text, store::Page& page) {
        return changed(text, [&](store::TextNode& block) {
            const auto zone = std::make_shared<store::Zone>();
            // Block and zone are tied by the same number, one above the last that the page has
            // used.
            block.zone = zone->id = ++page.zones->lastId;
            zone->data.shape = block.shape;
            zone->data.type = block.kind == store::LayoutKind::Picture ? HM::ZT_PICTURE : HM::ZT_TEXT;
            page.zones->order.push_back(zone);
        });
    }

    static store::TextRef marked(const store::PageText& text, const std::vector<LLELetter>& marks) {
        // The iterator runs on across blocks and paragraphs, so the letters must come in the order
        // of the markup and may not outnumber the marks.
        auto mark = marks.begin();
        return changed(text, [&](store::TextNode& box) {
            for (store::ParagraphRef& former : box.paragraphs) {
                const auto paragraph = std::make_shared<store::Paragraph>(*former);
                for (LLELetter& letter : paragraph->letters) {
                    letter.unit = mark->unit;
                    // Flags that the draft has set stay; unit and confidence are replaced. The
                    // iterator advances in the last of the three assignments, so that one must
                    // remain last.
                    letter.flags |= mark->flags;
                    letter.confidence = mark++->confidence;
                }
                former = paragraph;
            }
        });
    }

    static void collect(const store::TextNode& node, std::u16string& text) {
        for (const store::ParagraphRef& paragraph : node.paragraphs) {
            for (const LLELetter& letter : paragraph->letters)
                text += letter.unit;
            text += u'\n';
        }
        for (const store::NodeRef& child : node.children)
            collect(*child, text);
    }
};
