// Redacting the stored pages of a document beside the application's thread, and looking at their pictures
// again afterwards.
#pragma once

#include "toolkit/engine/commands/Redaction.h"

#include <functional>
#include <string>
#include <vector>

struct LLERedactedPage {
    store::PageRef page;
    store::TextRef before, after;
};

// All pages at once: unlike LLERedactPage one by one, it unpacks and packs each picture only once, also those
// that merely lose the name of their file.
class LLERedaction {
public:
    // Of the document's pages those that are given. On the application's thread, like `store`.
    LLERedaction(const store::Document& document, const store::PageList& pages);

    bool isNeeded() const; // whether any of them has marked text
    // On any thread. Changes nothing in the document. False when `progress` has returned false.
    bool prepare(size_t threads, const std::function<bool(int percent)>& progress);
    // Pages that were changed since the beginning are redacted anew. Returns the pages that were redacted.
    std::vector<LLERedactedPage> store(store::Document& document);

private:
    struct Part {
        store::PageRef page;
        engine::PageContent content;
        bool isMarked;
        std::u16string file;
        std::optional<engine::PageContent> result;
    };
    std::vector<Part> parts;
};

// Words that were redacted but that the picture still shows, as it was read afterwards.
struct LLEMissedText {
    std::vector<std::u16string> words;
    std::vector<RECT> places; // of their ink, in twips
};
// Redacting keeps the positions of letters, so `before` and `after` tell what was redacted. A word counts as
// missed when the picture shows it more often than the remaining text has it. Body: commands/MissedText.cpp.
LLEMissedText LLEFindMissedText(const store::PageText& before, const store::PageText& after,
                                const store::PageText& shown, const store::Picture& picture);
// The redacted passages.
std::vector<std::u16string> LLERedactedTexts(const store::PageText& before, const store::PageText& after);
