/*
 * Redacts or marks text page by page, then checks what can still be read and reports it. A flag of
 * the activity chooses between two ways: given texts are sought in the background and treated by
 * the editor, while marked text is redacted for all pages at the first page's turn. Both collect
 * the pages in `treated`, with their text before and after. endPages then starts a chain in which
 * each part calls the next when it is done: the check of the pictures, the pasted pictures, the
 * search for left texts and at last reportAll. Windows, pages and texts can change between these
 * parts, so pages are looked up again.
 */
#include "toolkit/host/RedactionStep.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/host/PagesNamed.h"

#include <algorithm>

using platform::tr;

using namespace HM;

namespace {

// Two texts, Ann and Bob, give "Ann", "Bob" with the quotation marks. No texts give an empty
// string.
std::u16string quoted(const Texts& texts) {
    std::u16string list;
    for (const std::u16string& text : texts)
        list += (list.empty() ? u"\"" : u", \"") + text + u"\"";
    return list;
}

// Compares whole strings exactly, whatever the find flags say about case.
void dropFrom(Texts& texts, const Texts& others) {
    std::erase_if(texts, [&](const auto& text) { return std::ranges::count(others, text) > 0; });
}

// The result keeps the editor from reporting a failure itself. What it says isn't asked for: the text tells.
void askEditor(DocumentModel& model, const Activity& step, const store::Page& page, LONG action) {
    fire(model.root, ESN_ACT_TEXTMARK, EN_TEXTMARK,
         {{EPN_TM_PARAMS, CComPtr<IUnknown>(step.parameters.p)},
          {EPN_TM_PAGE, LONG(model.data.indexOf(page))},
          {EPN_TM_ACTION, action},
          {EPN_TM_RESULT, LONG(E_FAIL)}});
}

bool hasMarks(const store::Page& page) { return page.text && LLEHasRedactionMarks(*page.text); }

} // namespace

bool RedactionStep::isOfMarks() const { return run.activity().flag(AP_REDACTDOCUMENT); }

// Reads the list anew from the activity's parameters at each call. A missing list gives no texts,
// and items that are empty or can't be read are passed over.
Texts RedactionStep::textsToHide() const {
    CComPtr<IDSC_Vector> list;
    LONG count = 0;
    if (SUCCEEDED(run.activity().parameters->GetList(AP_REDACTLIST, &list)) && list)
        list->GetCount(&count);
    Texts texts;
    for (LONG index = 0; index < count; ++index) {
        CComPtr<IDSVar> item;
        const WCHAR* text = nullptr;
        if (SUCCEEDED(list->GetItem(index, &item, 0)) && SUCCEEDED(item->GetWide(&text)) && text && *text)
            texts.emplace_back(text);
    }
    return texts;
}

// Marked text is compared as whole words even when the activity doesn't ask for it.
DWORD RedactionStep::findFlags() const {
    return (run.activity().flag(AP_MATCHCASE) ? LLE_FIND_MATCHCASE : 0) |
           (run.activity().flag(AP_WHOLEWORD) || isOfMarks() ? LLE_FIND_WHOLEWORD : 0);
}

// The flag that letters carry once this step has treated them. reportHidden uses it to tell hidden
// letters from legible ones.
DWORD RedactionStep::hidingFlag() const {
    return run.activity().flag(AP_REDACTTEXT) ? LETTER_REDACTED : LETTER_REDACTIONMARK;
}

// With given texts, the flag alone isn't enough: an empty list means that nothing turns black, and
// the step counts as one that only marks.
bool RedactionStep::redacts() const {
    return isOfMarks() || (run.activity().flag(AP_REDACTTEXT) && !textsToHide().empty());
}

RedactionStep::Outcome RedactionStep::treat(const store::PageRef& page) {
    return isOfMarks() ? redactMarked(page) : markText(page);
}

// ---- given texts ----

// Finding texts is the editor's work.
RedactionStep::Outcome RedactionStep::markText(const store::PageRef& page) {
    const Texts secrets = textsToHide();
    // Filled at the first page and only made smaller afterwards. It stays without a value when
    // there are marks to redact, so later methods have to ask whether it has one.
    if (!notFound) {
        notFound = secrets;
        dropFrom(*notFound, foundBefore);
    }
    if (!page->text && secrets.empty())
        return Outcome::Done;
    run.beginItem(*page);
    return seekTexts(page);
}

// What a page has of the given texts, before they are hidden.
struct RedactionStep::Sought {
    Texts found;
    std::vector<Doubt> divided; // words at the ends of paragraphs, which may be parts of them
};

// Beside the window's thread, since a scan also has to be unpacked before anything on it turns black.
RedactionStep::Outcome RedactionStep::seekTexts(const store::PageRef& page) {
    // Keeps the text and picture as they are now. The text is compared after the search, and the
    // picture goes to the check later.
    const LLERedactedPage former{page, page->text, nullptr, page->picture};
    const auto sought = std::make_shared<Sought>();
    const Texts secrets = textsToHide();
    if (secrets.empty())
        return markWhole(former, *sought);
    if (!former.before) // as after a turn, also one during the search
        return run.note(WFSEVERITY_WARNING, tr(u"The page is not recognized and was left out."));
    // The flags are worked out here and captured as values, so that the job doesn't ask the run or
    // its parameters from another thread.
    const auto seek = [=, how = findFlags(),
                       turnsBlack = redacts()](const BackgroundJob::Progress& progress) {
        const LLETextSearch search(former.before, how);
        for (const std::u16string& secret : secrets) {
            if (!progress(0))
                return;
            const auto openParts = search.occurrencesOf(secret).openParts;
            // Paragraphs are counted from 0 in the search and from 1 in the message.
            for (const auto& [paragraph, part] : openParts)
                addTo(sought->divided, {part, secret, paragraph + 1});
            // A text of which only a divided part was seen counts as found too. It gets a warning
            // of its own in reportHidden and isn't reported as missing.
            if (!openParts.empty() || search.isReadable(secret, 0))
                sought->found.push_back(secret);
        }
        if (former.picture && LLEShowsScan(*former.before))
            former.picture->unpack(0); // for the editor's window
        // Unpacked only when something on this page will turn black, which spares the work on
        // pages without a hit.
        if (turnsBlack && former.picture && !sought->found.empty())
            former.picture->blackWhite()->unpack(0); // which the editor looks for ink
    };
    return run.inBackground(StepContext::Job::Plain, seek, [=, this] {
        if (!run.has(page))
            return Outcome::Done;
        // If the text was exchanged during the search, the findings don't fit it any more, and the
        // search starts again with empty ones. A text that is gone by then ends in the warning
        // above.
        return page->text == former.before ? markWhole(former, *sought) : seekTexts(page);
    });
}

// The editor treats the page on view, and somebody may go to another page or document meanwhile.
RedactionStep::Outcome RedactionStep::markWhole(const LLERedactedPage& former, const Sought& sought) {
    const store::PageRef& page = former.page;
    const auto isOnView = [&] { return model.data.at(model.data.active) == page; };
    // Handling the event can put another page on view, in which case the page is opened and
    // treated once more. The loop ends when the page is still on view afterwards, when it can't be
    // opened or when the run stops.
    while (run.goesOn() && model.goTo(model.data.indexOf(*page), true) && isOnView()) {
        askEditor(model, run.activity(), *page, TEXTMARK_MARK);
        if (isOnView())
            break;
    }
    // Both arguments are references, but the lambda captures copies of the objects, so they last
    // until the editor is back.
    if (run.isEditorAway())
        return run.awaitEditor([=, this] { return markWhole(former, sought); });
    // Has to come before the page is added to `treated`, so that the text kept there as the later
    // one already lacks these parts.
    if (former.before && run.has(page) && page->text && redacts())
        dropTextBehind(page);
    // Asked again, because dropping the text behind announces the page to the window, and it may
    // be gone since.
    if (former.before && run.has(page)) {
        if (!page->text) // turned meanwhile
            return seekTexts(page);
        treated.push_back({page, former.before, page->text, former.picture});
        reportHidden(page, sought);
    }
    return run.note(WFSEVERITY_INFO, tr(u"The texts were looked for."));
}

// Addresses of links and names of fields aren't printed, but leave the program with the text.
void RedactionStep::dropTextBehind(const store::PageRef& page) {
    const store::TextRef text = LLEWithoutTextBehind(page->text, textsToHide(), findFlags());
    // The same object means that there was nothing to drop, so the page isn't announced as
    // modified.
    if (text == page->text)
        return;
    LLEFinishRedaction(model.data, {page});
    page->text = text;
    announceRedacted(run, model, page);
}

// The step fails for texts that were found and are left, but goes on, so that all are hidden that can be.
void RedactionStep::reportHidden(const store::PageRef& page, const Sought& sought) {
    // Relies on markText, which gives notFound its value before any page is searched.
    dropFrom(*notFound, sought.found);
    for (const Doubt& doubt : sought.divided)
        run.note(
            WFSEVERITY_WARNING,
            platform::format(tr(u"Paragraph %d ends in a divided word, \"%s\", which may be part of \"%s\"."),
                             {doubt.paragraph, doubt.word, doubt.secret}));
    // Searches the text as it is now. A given text stays in this list if it can still be read
    // without counting the letters that carry the hiding flag.
    Texts left = textsToHide();
    const LLETextSearch search(page->text, findFlags());
    std::erase_if(left, [&, hidden = hidingFlag()](const std::u16string& secret) {
        return !search.isReadable(secret, hidden);
    });
    // An obstacle is reported by hasObstacle itself, so this sentence is only for texts that are
    // left without a known cause.
    if (!left.empty() && !hasObstacle(page))
        run.fail(E_FAIL,
                 platform::format(tr(u"Could not be redacted and can still be read: %s."), {quoted(left)}));
}

// The given texts less those not found: with A, B and C given and B not found, the result is A and
// C. Before the first page was treated it is empty, not the whole list.
Texts RedactionStep::foundTexts() const {
    Texts texts = notFound ? textsToHide() : Texts();
    dropFrom(texts, notFound.value_or(Texts()));
    return texts;
}

void RedactionStep::reportNotFound() const {
    constexpr size_t mostNamed = 10;
    const Texts missing = notFound.value_or(Texts());
    // Signed, since it is negative for a short list. With 12 missing texts it is 2, so 10 are
    // named and "2 more" follows; with 10 it is 0, and all are named.
    const int more = int(missing.size()) - int(mostNamed);
    if (missing.size() == 1)
        run.note(WFSEVERITY_NOTICE, platform::format(tr(u"\"%s\" was not found on any page."), {missing[0]}));
    else if (more > 0)
        run.note(WFSEVERITY_NOTICE,
                 platform::format(tr(u"Not found on any page: %s and %d more."),
                                  {quoted(Texts(missing.begin(), missing.begin() + mostNamed)), more}));
    else if (!missing.empty())
        run.note(WFSEVERITY_NOTICE, platform::format(tr(u"Not found on any page: %s."), {quoted(missing)}));
}

// ---- marked text ----

// At the first page's turn all are redacted, so that each picture is unpacked and packed only once. Whoever
// stops before that is done finds every mark as it was.
RedactionStep::Outcome RedactionStep::redactMarked(const store::PageRef& page) {
    // Ink marks on a page that can't be redacted are a failure, which hasObstacle has reported by
    // now.
    if (!page->markedInk.empty() && hasObstacle(page))
        return Outcome::Done;
    // A page treated at the first page's turn has no marks left either, but goes on to its report.
    // Only one that never had any loses the state here.
    if (!hasMarks(*page) && !std::ranges::count(treated, page, &LLERedactedPage::page)) {
        model.setState(*page, page->state & ~PS_REDACTIONS);
        return Outcome::Done;
    }
    run.beginItem(*page);
    // True from the second page on. Those pages were redacted together with the first and only
    // need their report.
    if (std::exchange(marksTreated, true))
        return reportRedacted(page);
    const auto all = std::make_shared<LLERedaction>(model.data, run.pages());
    return run.inBackground(
        StepContext::Job::Redaction, [=](const BackgroundJob::Progress& progress) { all->prepare(progress); },
        [=, this] {
            // Collected before the redaction is stored, since sourceFile can't tell afterwards
            // which pages had a file. Pages outside the run are included.
            store::PageList named; // their files are forgotten
            std::ranges::copy_if(model.data.pages, std::back_inserter(named),
                                 [](const auto& other) { return !other->sourceFile.empty(); });
            treated = all->store(model.data);
            // Goes over a copy, so that the loop doesn't depend on the member while the window
            // handles the events.
            for (const LLERedactedPage& each : std::vector(treated))
                announceRedacted(run, model, each.page);
            for (const auto& other : named)
                if (run.has(other))
                    model.stateChanged(*other, other->state);
            return run.goesOn() && run.has(page) ? reportRedacted(page) : Outcome::Done;
        });
}

// Reports it, if there is one.
bool RedactionStep::hasObstacle(const store::PageRef& page) {
    const std::u16string obstacle = LLEObstacleToRedaction(model.data, *page);
    if (obstacle.empty())
        return false;
    run.endItem(); // the sentence names the page itself
    run.fail(E_FAIL, obstacle);
    return true;
}

// Marks that are left have come since, or belong to a picture that cannot be made.
RedactionStep::Outcome RedactionStep::reportRedacted(const store::PageRef& page) {
    if (hasMarks(*page)) {
        // Taken before the engine redacts, because it exchanges text and picture in the store, and
        // the check needs the former ones.
        const LLERedactedPage before{page, page->text, nullptr, page->picture};
        if (LLERedactPage(page->id)) {
            treated.push_back({page, before.before, page->text, before.picture});
            announceRedacted(run, model, page);
        } else if (!hasObstacle(page)) {
            run.fail(E_FAIL, tr(u"The marked text could not be redacted."));
        }
    }
    // The note of success is left out as soon as the run has a failure.
    return run.hasFailed() ? Outcome::Done : run.note(WFSEVERITY_INFO, tr(u"The marked text was redacted."));
}

// ---- after the last page ----

// Those that were redacted before a stop. What they said then isn't kept.
void RedactionStep::addUnchecked() {
    // These pages get the same text as before and after and no former picture. Being in the
    // unchecked set is what brings them into `redacted` below.
    for (const store::PageRef& page : run.pages())
        if (unchecked.contains(page) && page->text &&
            !std::ranges::count(treated, page, &LLERedactedPage::page))
            treated.push_back({page, page->text, page->text});
    for (const LLERedactedPage& each : treated)
        if (redacts() && each.page->picture && (each.before != each.after || unchecked.contains(each.page)))
            redacted.insert(each.page);
    // `redacted` keeps the whole set, as reportAll asks it later which pages have to be read again
    // by the next run.
    unchecked = redacted;
}

RedactionStep::Outcome RedactionStep::endPages() {
    addUnchecked();
    if (isOfMarks() && treated.empty() && run.goesOn() && !run.hasFailed())
        return run.note(WFSEVERITY_WARNING, tr(u"No text is marked for redaction."));
    const bool isOnlyMarked = !redacts();
    // A step that only marks has nothing to check without texts or after a stop. One that redacts
    // goes on even then, so that the unread pages are reported.
    if (isOnlyMarked && (textsToHide().empty() || !run.goesOn()))
        return report();
    std::vector<LLERedactedPage> pages = treated;
    // The copies in `pages` still hold the former pictures, which can be freed after the check.
    // `treated` itself stays, since the reports go through it.
    for (LLERedactedPage& page : treated)
        page.picture = nullptr; // only the check needs the former ones
    return check.readAgain(std::move(pages), {textsToHide(), findFlags(), isOnlyMarked},
                           [this] { return readPastedPictures(); });
}

// Also on the pages on which nothing was marked: nobody can mark a picture.
RedactionStep::Outcome RedactionStep::readPastedPictures() {
    store::PageList pages = model.data.pages;
    // With given texts only the treated pages are read. For marks the whole document is.
    if (!isOfMarks())
        std::erase_if(pages, [&](const store::PageRef& page) {
            return !std::ranges::count(treated, page, &LLERedactedPage::page);
        });
    // Pasted pictures turn black only for given texts. For marks their words are merely reported,
    // as in reportPastedPictures.
    const bool turnsBlack = redacts() && !isOfMarks();
    return pasted.read(pages, {hiddenTexts(), findFlags(), turnsBlack}, [this] { return report(); });
}

// For marks, what to look for is learned from the treated pages: the texts that were there before
// and aren't after, each taken once. Given texts come first.
Texts RedactionStep::hiddenTexts() const {
    Texts texts = textsToHide();
    if (isOfMarks())
        for (const LLERedactedPage& page : treated)
            for (std::u16string& text :
                 LLERedactedTexts(*page.before, *page.after, int(model.data.settingsId)))
                if (!std::ranges::count(texts, text))
                    texts.push_back(std::move(text));
    return texts;
}

RedactionStep::Outcome RedactionStep::report() {
    // Must come before the search below, which is handed the texts that are still not found.
    dropShown();
    std::vector<LeftTexts::Page> pages;
    // One entry for each treated page, in the same order, because reportAll asks for the findings
    // by the index in `treated`.
    for (const LLERedactedPage& page : treated) {
        const RedactionCheck::CheckedPage* const checked = checkedPage(page.page);
        // A checked page brings what its picture showed. Any other is searched with its later text
        // alone.
        pages.push_back(checked ? LeftTexts::Page{page, checked->found.left, checked->found.shown,
                                                  checked->isEdited, checked->found.doubts}
                                : LeftTexts::Page{page, page.after});
    }
    return left.lookFor(std::move(pages),
                        {isOfMarks() ? Texts() : textsToHide(), notFound.value_or(Texts()), findFlags(),
                         hidingFlag(), LLEWordListOf(int(model.data.settingsId))},
                        [this] { return reportAll(); });
}

// What pictures show was found, too, where the text had something else.
void RedactionStep::dropShown() {
    const auto drop = [&](const Texts& words) {
        for (const std::u16string& word : words) {
            // The word from the picture is what gets searched, and the missing texts are looked
            // for in it. One that it contains no longer counts as missing.
            const LLETextSearch shown(word, findFlags());
            std::erase_if(*notFound, [&](const std::u16string& text) { return shown.has(text); });
        }
    };
    if (!notFound)
        return;
    for (const RedactionCheck::CheckedPage& page : check.checkedPages())
        drop(page.found.missed.words);
    for (const PastedPictures::Finding& picture : pasted.findings())
        drop(picture.words);
}

// Null for a page that wasn't checked. The pointer leads into the check's own list, so it mustn't
// be kept while pages are still being checked.
const RedactionCheck::CheckedPage* RedactionStep::checkedPage(const store::PageRef& page) const {
    const auto& pages = check.checkedPages();
    const auto checked = std::ranges::find(pages, page, &RedactionCheck::CheckedPage::page);
    return checked == pages.end() ? nullptr : &*checked;
}

RedactionStep::Outcome RedactionStep::reportAll() {
    // Texts that something on the pages resembles aren't called missing, since reportLeft names
    // them as doubts.
    if (notFound)
        dropFrom(*notFound, left.resembled());
    // The next run reads their pictures again, which may show other words than the text.
    for (const auto& page : left.unsearchedPages())
        if (redacted.contains(page))
            unchecked.insert(page);
    for (size_t i = 0; i < treated.size(); ++i)
        reportLeft(treated[i].page, left.on(i));
    // The reports below set their pages themselves or speak of the whole document, so the last
    // page mustn't stay attached to them.
    run.endItem();
    reportPastedPictures();
    reportTextBehind();
    reportUnread();
    reportNotes();
    reportBlackened();
    return Outcome::Done;
}

void RedactionStep::reportLeft(const store::PageRef& page, const LeftTexts::Finding& texts) {
    if (!run.has(page))
        return;
    const RedactionCheck::CheckedPage* const checked = checkedPage(page);
    // Words that turned black after the check are left to reportBlackened, so that no word is
    // reported both as shown and as black.
    const Texts notBlack = checked && !checked->isBlack ? checked->found.missed.words : Texts();
    if (texts.doubts.empty() && texts.passages.empty() && notBlack.empty())
        return;
    run.beginItem(*page);
    const auto stillShown = [](const std::u16string& word) {
        return platform::format(tr(u"The picture still shows \"%s\"."), {word});
    };
    // A word that is still shown fails a step that redacts, but is only a warning for one that
    // marks.
    for (const std::u16string& word : notBlack)
        if (redacts())
            run.fail(E_FAIL, stillShown(word));
        else
            run.note(WFSEVERITY_WARNING, stillShown(word));
    for (const Doubt& doubt : texts.doubts)
        run.note(WFSEVERITY_WARNING, platform::format(tr(u"May be \"%s\" and can still be read: %s."),
                                                      {doubt.secret, quoted({doubt.word})}));
    for (const std::u16string& passage : texts.passages)
        run.note(WFSEVERITY_WARNING, stillShown(passage));
}

// What was marked goes at its own place only, so that somebody has to look after the others.
void RedactionStep::reportPastedPictures() {
    for (const PastedPictures::Finding& picture : pasted.findings()) {
        // Blackened pictures are named by reportBlackened instead.
        if (picture.isBlack || !run.has(picture.page))
            continue;
        run.beginItem(*picture.page);
        for (const std::u16string& word : picture.words) {
            const std::u16string sentence = platform::format(tr(u"The picture still shows \"%s\"."), {word});
            if (isOfMarks() || !redacts())
                run.note(WFSEVERITY_WARNING, sentence);
            else
                run.fail(E_FAIL, sentence);
        }
    }
    run.endItem();
}

// What is saved with the document, although no page shows it.
void RedactionStep::reportTextBehind() const {
    const Texts secrets = hiddenTexts();
    const auto warn = [&](const std::u16string& secret, const std::u16string& text) {
        run.note(WFSEVERITY_WARNING,
                 platform::format(tr(u"May be \"%s\" and can still be read: %s."), {secret, quoted({text})}));
    };
    if (isOfMarks()) // nobody can mark an address of a link or the name of a field; a list has taken them
        for (const store::PageRef& page : store::PageList(model.data.pages))
            if (run.has(page) && page->text && !secrets.empty())
                for (const auto& [text, secret] : LLEFindTextBehind(*page->text, secrets, findFlags())) {
                    run.beginItem(*page);
                    warn(secret, text);
                }
    run.endItem();

    Texts names = embeddedNames(model.data, EMBEDDED_ZONETEMPLATE);
    std::ranges::move(embeddedNames(model.data, EMBEDDED_WORKFLOW), std::back_inserter(names));
    // Adds the names of styles that the standard sheet doesn't have, since a person may have put a
    // secret into those.
    const auto addOwn = [&](const auto& styles, const auto& usual) {
        for (const auto& style : styles)
            if (std::ranges::none_of(usual, [&](const auto& other) { return other.name == style.name; }))
                names.emplace_back(style.name.view());
    };
    const auto usual = store::StyleSheet::standard();
    addOwn(model.data.styles->characters, usual->characters);
    addOwn(model.data.styles->paragraphs, usual->paragraphs);
    // At most one warning for each name, with the first of the secrets that it contains.
    for (const std::u16string& name : names) {
        const LLETextSearch search(name, findFlags());
        if (const auto secret =
                std::ranges::find_if(secrets, [&](const auto& text) { return search.has(text); });
            secret != secrets.end())
            warn(*secret, name);
    }
}

void RedactionStep::reportUnread() const {
    PageSet unread(check.unreadPages().begin(), check.unreadPages().end());
    unread.insert(pasted.unreadPages().begin(), pasted.unreadPages().end());
    // Chosen before the unsearched pages are added, because `unread` still tells here whether a
    // picture failed. The check's reason goes first, then that of the pasted pictures. If neither
    // has unread pages, the reason is a lack of memory while the run goes on, and a stop
    // otherwise.
    const ReadFailure reason = !check.unreadPages().empty() ? check.failure()
                               : !unread.empty()            ? pasted.failure()
                               : run.goesOn()               ? ReadFailure::NoMemory
                                                            : ReadFailure::Stopped;
    // A set, so a page that several of these readings missed is counted once.
    unread.merge(left.unsearchedPages());
    if (!unread.empty())
        run.note(WFSEVERITY_WARNING,
                 platform::format(
                     tr(u"Pages whose pictures were not read again, so that they may still show text that "
                        u"was missed: %d. %s"),
                     {int(unread.size()), std::u16string(::reasonOf(reason))}));
    store::PageList unreadable;
    for (const RedactionCheck::CheckedPage& page : check.checkedPages())
        if (page.found.isUnreadable)
            unreadable.push_back(page.page);
    const std::u16string sentence =
        namingPages(model.data, unreadable,
                    tr(u"Some words on page %d can't be read (stamps, handwriting). Look at them before you "
                       u"pass the document on."),
                    tr(u"Some words on pages %s and %d can't be read (stamps, handwriting). Look at them "
                       u"before you pass the document on."));
    if (!sentence.empty())
        run.note(WFSEVERITY_WARNING, sentence);
}

// They are the person's own words, so they stay.
void RedactionStep::reportNotes() const {
    Texts secrets = hiddenTexts();
    // Longest first, so that "Ann Marlowe" with 11 letters and spaces is named before "Marlowe"
    // with 7, and the shorter one is then recognized as part of it. Texts of equal length keep
    // their order.
    std::ranges::stable_sort(secrets, std::greater(), &std::u16string::size);
    // For marks the notes of the whole document are searched, for given texts those of the run's
    // pages.
    const store::PageList pages = isOfMarks() ? model.data.pages : run.pages();
    for (const store::PageRef& page : pages) {
        if (!run.has(page) || page->note.empty())
            continue;
        Texts named;
        const LLETextSearch note(page->note, findFlags());
        for (const std::u16string& secret : secrets) {
            const auto hasIt = [&](const std::u16string& text) {
                return LLEContains(text, secret, findFlags());
            };
            if (!note.has(secret) || std::ranges::any_of(named, hasIt)) // "Marlowe" of "Ann Marlowe"
                continue;
            named.push_back(secret);
            run.beginItem(*page);
            run.note(WFSEVERITY_WARNING,
                     platform::format(tr(u"The page's note still contains \"%s\"."), {secret}));
        }
    }
    run.endItem();
}

void RedactionStep::reportBlackened() const {
    Texts words;
    PageSet pages;
    // Gathers from the check and from the pasted pictures alike. A page with both is kept once,
    // and so is a word that several pages showed.
    const auto add = [&](const store::PageRef& page, const Texts& shown) {
        if (!run.has(page))
            return;
        pages.insert(page);
        for (const std::u16string& word : shown)
            if (!std::ranges::count(words, word))
                words.push_back(word);
    };
    for (const RedactionCheck::CheckedPage& page : check.checkedPages())
        if (page.isBlack)
            add(page.page, page.found.missed.words);
    for (const PastedPictures::Finding& picture : pasted.findings())
        if (picture.isBlack)
            add(picture.page, picture.words);
    // Only one word on one page can be reported at its page. One word on two pages, or two words
    // on one, go into the common sentence, which names no page.
    if (pages.size() == 1 && words.size() == 1) {
        run.beginItem(*pages.begin()->lock());
        run.note(
            WFSEVERITY_NOTICE,
            platform::format(tr(u"The picture still showed \"%s\", which is black now too."), {words[0]}));
        run.endItem();
    } else if (!pages.empty()) {
        run.note(WFSEVERITY_NOTICE,
                 platform::format(tr(u"Pictures still showed these words, which are black now too: %s."),
                                  {quoted(words)}));
    }
}
