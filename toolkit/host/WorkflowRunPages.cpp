// The steps that work page by page, the user's turns among them.
#include "platform/core/Text.h"
#include "platform/core/Thread.h"
#include "platform/core/Translation.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/framework/workflow/TemplateDialogs.h"
#include "toolkit/host/PagesNamed.h"
#include "toolkit/host/WorkflowRun.h"
#include "toolkit/kernel/InstalledLanguages.h"
#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/kernel/Settings.h"
#include "toolkit/learn/Reading.h"

#include <algorithm>

using platform::tr;

using namespace HM;

// Treats the pages of a run one per call: enhancing, zoning, recognizing, proofreading and hiding
// text. Slow work runs in the background on what was captured before, and a closing part stores
// the result only if the page is still there with the same picture, because the user goes on
// working meanwhile. A user's turn is opened by giveUserTheTurn and closed in awaitUser once a
// result is reported. What progress() and plan.progress hold tells finished pages and texts
// changed by hand from the rest. A step that is over for all pages moves the position to the end
// of the plan.
WorkflowRun::Outcome WorkflowRun::passOver(const store::PageRef& noPage) {
    return note(WFSEVERITY_WARNING, tr(u"This step is not installed and was passed over."));
}

// Moving the position to the end skips the step's other pages, so that the warning appears once
// and not for each page.
WorkflowRun::Outcome WorkflowRun::passOverWithoutEditor() {
    atWork.position = plan.pages.size();
    return note(WFSEVERITY_WARNING, tr(u"This step needs the text editor and was passed over."));
}

WorkflowRun::Outcome WorkflowRun::preprocess(const store::PageRef& page) {
    if (progress().finished.contains(page))
        return Outcome::Done;
    const std::u16string path = activity().text(SP_PREPROCESSTEMPLATE);
    // Without a template the default Cleaning applies. The optional is empty only when a template
    // is named and can't be read.
    const std::optional<Cleaning> cleaning = path.empty() ? Cleaning() : readEnhancementTemplate(path);
    if (!cleaning)
        return failTemplate(path);
    beginItem(*page);
    // The background part works on this reference and leaves the page alone. It keeps the picture
    // alive if the page gets another one, and shows afterwards whether that has happened.
    const auto picture = page->picture;
    struct Cleaned {
        std::shared_ptr<store::Picture> picture;
        double turnedBy = 0;
    };
    const auto cleaned = std::make_shared<Cleaned>();
    return inBackground(
        Job::Plain,
        [=](const auto& progress) {
            cleaned->picture = KernelCleanPicture(*picture, *cleaning, &cleaned->turnedBy);
        },
        [=, this] {
            if (!cleaned->picture)
                return fail(E_FAIL, tr(u"The picture is damaged, or too large for the memory."));
            // Compares the objects, not their contents. The page isn't entered as finished here,
            // so it is not passed over if the step comes to it again.
            if (!has(page) || page->picture != picture)
                return note(WFSEVERITY_WARNING, tr(u"The page was changed meanwhile and stays as it is."));
            return takeCleaned(page, cleaned->picture, cleaned->turnedBy);
        });
}

// Getting the page's own picture back means that enhancing was no gain: the page is then only
// marked as preprocessed. Either way it counts as finished and the event is fired.
WorkflowRun::Outcome WorkflowRun::takeCleaned(const store::PageRef& page,
                                              std::shared_ptr<store::Picture> cleaned, double turnedBy) {
    const bool isBetter = cleaned != page->picture;
    progress().finished.insert(page);
    if (isBetter)
        ZoneModel(parts->model, page).enhance(std::move(cleaned), turnedBy);
    else
        model.setState(*page, page->state | PS_PREPROCESSED);
    fire(model.root, ESN_ACT_IMGPREPROC, EN_IMGPREPROC,
         {{EPN_PROCESSEDPAGE, CComPtr<IUnknown>(pageObject(model, page).p)}});
    return note(WFSEVERITY_INFO, isBetter
                                     ? tr(u"The picture was enhanced.")
                                     : tr(u"The picture stays as it is: enhancing it would remove text."));
}

// The user's turn may come after a stop. The zones are as the user left them then.
WorkflowRun::Outcome WorkflowRun::zone(const store::PageRef& page) {
    if (progress().finished.contains(page))
        return Outcome::Done;
    beginItem(*page);
    // Must be read before the turn is set below. If this page's turn was already open, the
    // template has been applied and the user may have changed the zones, which replaceAll would
    // throw away. A turn whose page is gone locks to null and matches no page.
    const bool hadTurn = progress().turn.lock() == page;
    if (const std::u16string path = activity().text(AP_ZONETEMPLATE);
        !path.empty() && page->picture && !hadTurn) {
        const std::optional<ZoneTemplate> zones = readZoneTemplate(path);
        if (!zones)
            return failTemplate(path);
        ZoneModel(parts->model, page).replaceAll(zones->zonesFor(*page->picture), zones->background);
        note(WFSEVERITY_INFO, tr(u"The page got the template's zones."));
    }
    // Once turnsOver is set, the remaining pages still come through here for the template's zones,
    // but the user is no longer asked.
    if (!activity().flag(AP_MANUALZONING) || progress().turnsOver) {
        progress().finished.insert(page);
        return Outcome::Done;
    }
    // Set before anything waits, so that it is known after a stop that this page had its turn.
    // Going to the page may run handlers that stop the run or remove the page, hence the same test
    // twice.
    progress().turn = page;
    if (goesOn() && has(page))
        model.goTo(model.data.indexOf(*page), true);
    return goesOn() && has(page) ? giveUserTheTurn(page) : Outcome::Done;
}

// Ends the run: without its template, this and the later steps would not do what was asked for.
WorkflowRun::Outcome WorkflowRun::failTemplate(const std::u16string& path) {
    // Takes back the successes of earlier pages too, since a template may turn out unreadable only
    // at a later page.
    atWork.successes = 0;
    atWork.position = plan.pages.size();
    return fail(E_FAIL, unreadableTemplateText(path));
}

// The document's template is a choice of layout, which belongs to the built-in workflows. A workflow file
// names its own in a zoning step.
std::u16string WorkflowRun::chosenZoneTemplate() const {
    // For an embedded template the name only serves to find it within the document; otherwise the
    // name is itself the path. An empty result means that no template was chosen.
    const auto& [name, embedded] = model.data.zoneTemplate;
    if (workflow->kind != WFKIND_BUILTIN)
        return {};
    return embedded ? embeddedPath(model.data, EMBEDDED_ZONETEMPLATE, name) : name;
}

// Both halves in one, for choosing pages to read ahead. recognise asks them one by one, because it
// notes a different reason for each.
bool WorkflowRun::isToBeRead(const store::PageRef& page) const {
    return isReadingWanted(*page) && !keepsText(page);
}

// A page that is recognized but pending counts as not read. One that is recognized and not pending
// is read only if readsAgain asks for it.
bool WorkflowRun::isReadingWanted(const store::Page& page) const {
    const bool fresh = (page.state & PS_RECOGNISED) && !(page.state & PS_PENDING);
    return !fresh || readsAgain(page);
}

// A person's work gives way only on request, and what has been done since that request stays.
bool WorkflowRun::keepsText(const store::PageRef& page) const {
    // The two signs differ in what overrides them: PS_MODIFIED yields to a request to read again,
    // while a change made since the last reading does not. A page without text has nothing to
    // keep.
    const bool isCorrected = (page->state & PS_MODIFIED) && !readsAgain(*page);
    return page->text && (isCorrected || isChangedByHand(page));
}

bool WorkflowRun::isChangedByHand(const store::PageRef& page) const {
    // takeRead remembers the page's count of text changes right after storing a reading. A
    // remembered 3 against a present 4 means that somebody has worked on the text since. A page
    // with nothing remembered is compared with 0.
    const auto found = plan.progress.texts.find(page);
    return page->textChanges != (found == plan.progress.texts.end() ? 0 : found->second);
}

WorkflowRun::Outcome WorkflowRun::noteKeptText() {
    return note(WFSEVERITY_WARNING,
                tr(u"The text was corrected and stays. To have the page read again, select it and choose "
                   u"\"Recognize\", or choose \"Read recognized pages again\" in the workflow."));
}

// Gathers what a reading depends on. It is taken when a reading is set up and again when one is
// fetched from those made ahead, so that the two can be compared.
PageReading::Origin WorkflowRun::originOf(const store::PageRef& page) const {
    return {.page = page,
            .picture = page->picture,
            .zonesRevision = page->zones->revision,
            .background = (page->state & PS_BACKGROUND) != 0,
            .zoneTemplate = chosenZoneTemplate(),
            .settingsRevision = KernelSettingsRevision(),
            .training = LearnStateOf(model.data.settingsId)};
}

// The step's own, which hold for this run only, or the document's.
std::vector<int> WorkflowRun::readingLanguages() const {
    // Languages that KernelFindLanguage doesn't know are dropped. If the step names two and
    // neither is known, the list is empty and the document's languages are used, just as if the
    // step had named none.
    const Step& current = workflow->definition.steps[step];
    const Setting own = current.valueOf(*current.type->findSetting(AP_LANGUAGES));
    std::vector<int> languages;
    for (const LONG language : std::get<Numbers>(own))
        if (KernelFindLanguage(language))
            languages.push_back(language);
    return languages.empty() ? KernelLanguagesOf(model.data.settingsId) : languages;
}

// Once a step. The pages are read all the same, with what is there.
void WorkflowRun::noteMissingLanguages() {
    // The exchange sets the flag and tells whether it was set before, so only the first page gets
    // past this line.
    if (std::exchange(atWork.languagesNoted, true))
        return;
    const InstalledLanguages installed;
    for (const int language : readingLanguages())
        for (const auto& [severity, notice] :
             {std::pair(WFSEVERITY_WARNING, installed.dataNotice(language)),
              std::pair(WFSEVERITY_INFO, installed.dictionaryNotice(language))})
            if (!notice.empty())
                workflow->addResult(step, 0, severity, notice);
}

// Null means just one thing, that the chosen zone template can't be read. recognise ends the run
// for it, while readNextPages silently goes on, as the failure is reported when the page's own
// turn comes.
std::shared_ptr<PageReading> WorkflowRun::readingOf(const store::PageRef& page) const {
    PageReading::Origin origin = originOf(page);
    ReadingJob job(page->picture, page->zones->order, origin.background, model.data.settingsId);
    job.languages = KernelReadingLanguages(readingLanguages());
    // Zones of the page's own go first. The template's are not kept, so that another layout can be tried
    // next.
    if (!origin.zoneTemplate.empty() && job.zones.empty() && page->picture) {
        const std::optional<ZoneTemplate> zones = readZoneTemplate(origin.zoneTemplate);
        if (!zones)
            return nullptr;
        for (store::ZoneData& zone : zones->zonesFor(*page->picture))
            job.zones.push_back({.id = 0, .data = std::move(zone)});
        job.background = zones->background;
    }
    job.applyTraining = LLETrainingHook(model.data.settingsId, readingLanguages());
    job.mayTurn = true;
    return std::make_shared<PageReading>(std::move(origin), std::move(job));
}

// Begins behind the current page, at position + 1. Pages that need no reading or have one are
// skipped, but the first that finds no room ends the search, so that a smaller page further on
// doesn't get ahead of it.
void WorkflowRun::readNextPages(const store::Page& current) {
    for (size_t next = atWork.position + 1; next < plan.pages.size(); ++next) {
        const store::PageRef& page = plan.pages[next];
        if (!has(page) || !isToBeRead(page) || ahead.has(page))
            continue;
        if (!ahead.hasRoomFor(*page, current))
            return;
        if (auto reading = readingOf(page))
            ahead.add(std::move(reading));
    }
}

// The user goes on working while the page is read: it may be turned or removed, and its zones edited.
WorkflowRun::Outcome WorkflowRun::recognise(const store::PageRef& page) {
    beginItem(*page);
    if (!isReadingWanted(*page))
        return note(WFSEVERITY_INFO, tr(u"The page was recognized already."));
    // The text may have been corrected after a reading was made ahead. That reading is of no use
    // then and is given up.
    if (keepsText(page)) {
        ahead.forget(page);
        return noteKeptText();
    }

    noteMissingLanguages();
    // Asked for with the origin as it is now, not as it was when the page was read ahead. If there
    // is none to be had, a new reading is set up.
    std::shared_ptr<PageReading> reading = ahead.take(originOf(page));
    if (!reading)
        reading = readingOf(page);
    if (!reading)
        return failTemplate(model.data.zoneTemplate.name);
    // Done before this page is waited for, so that the next ones can be under way meanwhile.
    readNextPages(*page);
    const auto read = std::make_shared<ReadingResult>();
    return inBackground(
        Job::Recognition, [=](const BackgroundJob::Progress& progress) { *read = reading->finish(progress); },
        [=, this] {
            if (!read->text)
                return fail(E_FAIL, ::reasonOf(read->failure));
            // Only a removed page or another picture makes the result useless. Changed zones
            // don't: takeRead then stores the text under the old revision of the zones.
            if (!has(page) || page->picture != reading->origin.picture)
                return note(WFSEVERITY_WARNING,
                            tr(u"The page was changed meanwhile and was not recognized."));
            // Asked a second time, because the user may have corrected the text while the page was
            // being read.
            return keepsText(page) ? noteKeptText() : takeRead(page, *reading, *read);
        });
}

WorkflowRun::Outcome WorkflowRun::takeRead(const store::PageRef& page, const PageReading& reading,
                                           const ReadingResult& read) {
    // Compared before the picture is straightened, as that may itself give the zones a new
    // revision, which would look like an edit by the user.
    const bool hadSameZones = page->zones->revision == reading.origin.zonesRevision,
               isStraightened = bool(read.straight.picture), turns = read.isUpsideDown;
    if (isStraightened)
        ZoneModel(parts->model, page).straighten(read.straight.picture, read.straight.turn);
    // Straightening and turning both change the model, and a handler may remove the page each
    // time, so it is looked for after each. Nothing is stored for a page that is gone or couldn't
    // be turned.
    if (!has(page) || (turns && (!model.rotate(*page, 180) || !has(page)))) // a handler removed it
        return Outcome::Done;
    // A page that is both doubtful and without text gets into the first list only, so that
    // reportUnread names it once.
    if (read.isDoubtful)
        atWork.hardlyRead.push_back(page);
    else if (read.hasNoText)
        atWork.withoutText.push_back(page);
    page->recognitionTime = LONG(reading.duration());
    const store::TextRef text = LLECheckReadText(*read.text, model.data.settingsId, readingLanguages());
    if (!reading.isInZones()) // they may leave words out, or cut through them
        LLERememberAsRead(*page, *text);
    // With untouched zones the text gets their present revision, which covers a change by the
    // straightening. If a reading began at revision 5 and the user has since edited the zones, the
    // text is stored with 5 and can be told to be older than they are.
    model.setText(*page, text, hadSameZones ? page->zones->revision : reading.origin.zonesRevision);
    // Has to follow setText, so that the change made by the reading itself is counted in. Taken
    // earlier, the count would differ at once, and isChangedByHand would take the fresh text for a
    // person's work.
    plan.progress.texts[page] = page->textChanges;
    progress().finished.insert(page);
    if (isStraightened)
        note(WFSEVERITY_NOTICE, tr(u"The page lay askew. It was straightened and recognized."));
    if (turns)
        note(WFSEVERITY_NOTICE, tr(u"The page lay upside down. It was turned and recognized."));
    return note(WFSEVERITY_INFO, tr(u"The page was recognized."));
}

// One line for all pages of the step. Those without text may be photographs, so that nothing is missing.
void WorkflowRun::reportUnread() {
    // An empty sentence stands for an empty list. The lists are emptied as they are read, so a
    // second call doesn't name the same pages again.
    const auto report = [&](LONG severity, const std::u16string& sentence) {
        if (!sentence.empty())
            note(severity, sentence);
    };
    report(WFSEVERITY_WARNING,
           namingPages(model.data, std::exchange(atWork.hardlyRead, {}), tr(u"Page %d could hardly be read."),
                       tr(u"Pages %s and %d could hardly be read.")));
    report(WFSEVERITY_NOTICE,
           namingPages(model.data, std::exchange(atWork.withoutText, {}),
                       tr(u"No text was found on page %d."), tr(u"No text was found on pages %s and %d.")));
}

WorkflowRun::Outcome WorkflowRun::proofread(const store::PageRef& page) {
    if (!atWork.hasEditor)
        return passOverWithoutEditor();
    // A page listed as due gets its turn even if it is marked as proofread. Without PS_PROOFING
    // there is none, due or not.
    const bool proofed = (page->state & PS_PROOFED) && !progress().due.contains(page);
    if (!(page->state & PS_PROOFING) || proofed)
        return Outcome::Done;
    beginItem(*page);
    const auto giveTurn = [=, this] { return has(page) ? giveUserTheTurn(page) : Outcome::Done; };
    // Only before the first page is finished does the step wait for a pause in typing. The page is
    // looked for when the turn is really given, since it may have been removed during the wait.
    return progress().finished.empty() ? onceNobodyTypes(begun, giveTurn) : giveTurn();
}

WorkflowRun::Outcome WorkflowRun::hideText(const store::PageRef& page) {
    // Made at the first page and shared by all pages of the step, with endPages to be called after
    // the last one.
    if (!atWork.redaction) {
        atWork.redaction = std::make_unique<RedactionStep>(*this, model, progress().unchecked, foundBefore);
        atWork.afterPages = [this] { return atWork.redaction->endPages(); };
    }
    // Redaction of marks does without the editor. For all else the page is tried again once the
    // editor is back, provided that the run goes on and the page still exists.
    if (!atWork.redaction->isOfMarks() && isEditorAway())
        return awaitEditor([=, this] { return goesOn() && has(page) ? hideText(page) : Outcome::Done; });
    if (atWork.hasEditor || atWork.redaction->isOfMarks())
        return atWork.redaction->treat(page);
    // Nothing to hide is worth a warning only, but texts that were to be hidden and can't be are a
    // failure.
    if (atWork.redaction->textsToHide().empty())
        return passOverWithoutEditor();
    atWork.position = plan.pages.size();
    return fail(E_FAIL, tr(u"Texts can't be redacted without the text editor."));
}

// The task, the page number and the report handler are in place before the event is fired, so that
// whoever handles it can use them at once. awaitUser looks for a result before it waits, so one
// that is already there is taken directly.
WorkflowRun::Outcome WorkflowRun::giveUserTheTurn(const store::PageRef& page) {
    record.tasks.push_back({activity().type.code, LONG(step), page});
    activity().parameters->PutItem(AP_CURRENTPAGE, makeValue(LONG(model.data.indexOf(*page))));
    // Holds the run weakly: the handler stays with the activity and must not keep the run alive. A
    // report that comes after the run's end does nothing.
    activity().onReport = [run = weak_from_this()](LONG reported) {
        if (const auto kept = run.lock())
            kept->report(reported);
    };
    fireForStep(ESN_WFACTHOST, EN_WFA_UTENTER, {{EPN_UTRES, 0}});
    setActivity(ACT_USERSTURN);
    return awaitUser(page);
}

// Runs twice for a turn that has to be waited for: first it leaves itself as resume and returns
// Waits, then it is called again with the result there.
WorkflowRun::Outcome WorkflowRun::awaitUser(const store::PageRef& page) {
    if (!atWork.userResult) {
        atWork.resume = [=, this] { return awaitUser(page); };
        return Outcome::Waits;
    }
    // Emptied while it is read, or the next page's turn would end at once with this answer.
    const LONG reported = *std::exchange(atWork.userResult, {});
    record.tasks.clear();
    activity().onReport = nullptr;
    // A cancelled turn stops the run without endTurn and marks nothing as proofread, but the leave
    // event below is still fired, to match the one on entering.
    if (reported == UTRES_CANCELLED)
        stop();
    else
        endTurn(page, reported);
    setActivity(ACT_WORKING, reported);
    // If the user is done with the whole document, all pages of the plan that are in proofreading
    // are marked, not just this one. Pages may have been removed during the turn, so each is
    // looked for first.
    if (activity().type.code == WF_PROOFREAD && reported != UTRES_CANCELLED)
        for (const auto& proofed : reported == UTRES_DOCUMENTDONE ? plan.pages : store::PageList{page})
            if (has(proofed) && (proofed->state & PS_PROOFING))
                model.setState(*proofed, proofed->state | PS_PROOFED);
    fireForStep(ESN_WFACTHOST, EN_WFA_UTLEAVE, {{EPN_UTRES, reported}});
    if (reported == UTRES_DOCUMENTDONE && activity().type.code != WF_ZONE) // a template goes to all pages
        atWork.position = plan.pages.size();
    return Outcome::Done;
}
