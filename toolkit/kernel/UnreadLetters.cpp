#include "toolkit/kernel/UnreadLetters.h"

#include "toolkit/kernel/reading/LeftOver.h"
#include "toolkit/kernel/reading/LightLines.h"
#include "toolkit/kernel/reading/Logos.h"

using namespace reading;

UnreadLetters KernelFindUnreadLetters(const store::Picture& picture, const std::vector<RECT>& words) {
    const Cutout page(picture), printed = page.withDarkPrint();
    const Cutout sheet = printed.without(RuleLines(printed.grey, printed.ink, printed.dpi).mask);
    OpticalReader::Block text{OpticalReader::Block::Kind::Text, sheet.frame, {Line{}}};
    for (const RECT& place : words)
        text.lines[0].words.push_back({.box = sheet.fromPage(place)});
    UnreadLetters unread{lettersLeftOver({&text, 1}, sheet), LightLines(page).places, blobsOf(printed.ink),
                         lettersBesidePens(sheet)};
    std::erase_if(unread.pieces, [&](const RECT& piece) { // tables and frames
        return 10 * printed.ink.countInk(piece) < areaOf(piece);
    });
    for (std::vector<RECT>* places : {&unread.all, &unread.lightLines, &unread.pieces, &unread.besidePens})
        for (RECT& place : *places)
            place = page.onPage(place);
    return unread;
}
