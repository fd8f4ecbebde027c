#include "toolkit/kernel/UnreadLetters.h"

#include "toolkit/kernel/reading/LeftOver.h"

using namespace reading;

std::vector<RECT> KernelFindUnreadLetters(const store::Picture& picture, const std::vector<RECT>& words) {
    const Cutout printed = Cutout(picture).withDarkPrint();
    const Cutout sheet = printed.without(RuleLines(printed.grey, printed.ink, printed.dpi).mask);
    OpticalReader::Block text{OpticalReader::Block::Kind::Text, sheet.frame, {Line{}}};
    for (const RECT& place : words)
        text.lines[0].words.push_back({.box = sheet.fromPage(place)});
    std::vector<RECT> letters = lettersLeftOver({&text, 1}, sheet);
    for (RECT& letter : letters)
        letter = sheet.onPage(letter);
    return letters;
}
