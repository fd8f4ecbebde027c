// A page whose printed words are known, and plain lists of what it should hold: the words of its text, and
// which of them are secret.
#pragma once

#include "toolkit/framework/DocumentModel.h"

#include <set>

struct Word {
    std::u16string text;
    bool isSecret = false;
    int print = -1;       // the printed word that it stands for
    bool isTyped = false; // in part, or from another page
};

struct SheetContent {
    std::vector<Word> words;
    std::set<int> secretPrints = {};  // also when their words have been deleted or typed over since
    std::set<int> printsInDoubt = {}; // which may turn black once their words are gone
};

class PrintedSheet {
public:
    // As the document's last page, read.
    PrintedSheet(std::shared_ptr<HM::DocumentModel> document, const std::vector<std::u16string>& words);

    const store::PageRef page;
    SheetContent now;

    Word printed(const std::u16string& text) const; // as reading finds it
    bool mayTurnBlack(int print) const;
    void noteInkInDoubt();
    void read();
    void turn(int quarters); // to the right; nobody leaves it upside down

    void expectText(const store::PageText& text) const;
    void expectInk(const store::Pixels& before, const store::Picture& redacted) const;

private:
    void turnPicture(int quarters);
    std::vector<std::u16string> readable() const;

    const std::shared_ptr<HM::DocumentModel> document;
    std::vector<std::u16string> prints;
    std::vector<RECT> places; // before the page was ever turned
    int quarters = 0;
};

// Runs of small letters.
std::vector<std::u16string> wordsIn(std::u16string_view text);
std::vector<LLERange> rangesOfWords(std::u16string_view text);
