/*
 * Runs recognition for the selected pages, or for the active one if none is selected, and asks
 * first if a text would be lost. pagesMeant makes the same choice as PAGES_SELECTEDORACTIVE, so
 * that the question is about the pages of the run.
 */
#include "sample/Recognizing.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "sample/Dialogs.h"

#include <algorithm>

using platform::tr;

namespace {

store::PageList pagesMeant(const HM::DocumentModel& document) {
    store::PageList pages = document.selected();
    if (pages.empty() && document.data.at(document.data.active))
        pages.push_back(document.data.at(document.data.active));
    return pages;
}

} // namespace

// The questions are those of the bar.
void RecognizeSelected(HWND owner, Session& session) {
    const auto document = StoreOf(session.document);
    store::PageList pages = pagesMeant(*document);
    // Leaves only the pages that have something to lose. The list serves just the question: the
    // run still takes all pages that are meant.
    std::erase_if(pages,
                  [](const auto& page) { return !(page->state & (HM::PS_RECOGNISED | HM::PS_MODIFIED)); });
    const std::u16string question =
        pages.size() == 1
            ? platform::formatNumbered(
                  tr(u"Page %1 has been recognized already. Recognizing it again replaces "
                     u"its text, with all corrections.\nDo you want to recognize it now?"),
                  {platform::format(u"%d", {document->data.indexOf(*pages[0]) + 1})})
            : tr(u"Some of the selected pages have been recognized already. Recognizing them again replaces "
                 u"their text.\nDo you want to recognize them now?");
    // With no such page left the question isn't shown. Cancel is the default button, so a hasty
    // Enter keeps the text.
    if (pages.empty() || Tell(owner, question, MB_OKCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2) == IDOK)
        session.Run(STEP_RECOGNIZE, PAGES_SELECTEDORACTIVE, HM::SP_RECOGNISEAGAIN);
}
