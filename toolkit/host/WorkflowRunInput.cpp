// The steps that add pages. All pages of one run are one step for Undo.
#include "platform/com/Clipboard.h"
#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Thread.h"
#include "platform/core/Translation.h"
#include "platform/core/Unicode.h"
#include "platform/dialogs/CommonDialog.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/host/Engine.h"
#include "toolkit/host/ScanFailures.h"
#include "toolkit/host/TransferredPictures.h"
#include "toolkit/host/WorkflowRun.h"

#include <algorithm>

using platform::tr;
using platform::translatable;

using namespace HM;

namespace {

constexpr const WCHAR* pictureTypes =
    translatable(u"All pictures|*.png;*.jpg;*.jpeg;*.tif;*.tiff;*.bmp|"
                 u"JPEG (*.jpg)|*.jpg;*.jpeg|PNG (*.png)|*.png|TIFF (*.tif)|*.tif;*.tiff|"
                 u"Bitmaps (*.bmp)|*.bmp|All files|*|");
// Counted from 0, place 1 in pictureTypes is the JPEG pair. A pair put in before it has to move
// this number too.
constexpr size_t cameraType = 1;

// A shell and a folder list "scan 10" before "scan 2". Any other order is somebody's choice.
Texts inNumberOrder(Texts files) {
    const auto byLetters = [](const auto& one, const auto& other) {
        return platform::collateNoCase(one, other) < 0;
    };
    // Either order counts as a listing nobody arranged: plain code units, or letters without case.
    // "scan 1", "scan 10", "scan 2" passes and becomes 1, 2, 10; "b", "a" passes neither test and
    // stays as it is. The sort is stable, so names that compare as equal keep their order.
    if (std::ranges::is_sorted(files) || std::ranges::is_sorted(files, byLetters))
        std::ranges::stable_sort(files, [](const auto& one, const auto& other) {
            return platform::collateNumbers(one, other) < 0;
        });
    return files;
}

// The page list shows such a temporary file's name as "Clipboard", in its own language.
constexpr char16_t clipboardFile[] = u"CLP0.TMP";

// Empty on failure. With 0 as its number GetTempFileNameW also creates the file, so whoever gets
// the name has to delete it even if nothing was written to it.
std::u16string newTemporaryFile() {
    WCHAR folder[MAX_PATH], path[MAX_PATH];
    const DWORD length = GetTempPathW(MAX_PATH, folder);
    // For a buffer that is too small GetTempPathW returns the length it needs, not 0, hence the
    // second comparison.
    return length > 0 && length < MAX_PATH && GetTempFileNameW(folder, u"scn", 0, path) ? path : u"";
}

} // namespace

// The names come from the first source that has any: what an earlier start of this step left over,
// the transferred data, the names in the plan, then the user. loadNext takes finished files off
// progress().files, so a list found there is the rest of a load already begun.
WorkflowRun::Outcome WorkflowRun::loadFiles(const store::PageRef& noPage) {
    if (!progress().files.empty())
        return loadEach(progress().files);
    // Data and names are moved out of the plan, so that they serve one load and are not found
    // there again.
    if (const CComPtr<IDataObject> data = std::move(plan.data))
        return loadData(*data);
    Texts files = std::exchange(plan.files, {});
    if (files.empty() && !canAsk())
        return fail(E_INVALIDARG, tr(u"No file was named."));
    if (files.empty()) {
        FileQuestion question{.owner = dialogOwner(),
                              .title = tr(activity().type.name),
                              .filter = tr(pictureTypes),
                              .chosenFilter = activity().flag(SP_DIGITALCAMERA) ? cameraType : 0,
                              .flags = activity().flag(SP_SINGLESELECT) ? 0 : OFN_ALLOWMULTISELECT};
        files = askForFiles(question);
    }
    // No names after the question means that the user gave none, which is cancelling and not a
    // failure.
    return files.empty() ? cancelInput() : loadEach(std::move(files));
}

WorkflowRun::Outcome WorkflowRun::loadFromClipboard(const store::PageRef& noPage) {
    // The rest of a list comes before the clipboard, which may hold something else by now.
    if (!progress().files.empty())
        return loadEach(progress().files);
    CComPtr<IDataObject> data;
    const HRESULT answer = OleGetClipboard(&data);
    return FAILED(answer) || !data ? fail(E_FAIL, tr(u"The clipboard could not be read.")) : loadData(*data);
}

WorkflowRun::Outcome WorkflowRun::loadData(IDataObject& data) {
    // Files go before a picture in the same data: they keep their names, and loadEach can note in
    // the progress which of them are left. A bare picture is loaded at once, on this thread.
    if (Texts files = transferredFiles(data); !files.empty())
        return loadEach(std::move(files));
    const DWORD startTime = GetTickCount();
    std::vector<std::byte> picture = transferredPicture(data);
    if (picture.empty())
        return fail(DV_E_FORMATETC, tr(u"There is no picture to load."));
    beginItem({WorkItem::InputFile, tr(u"Picture")});
    // A picture that can't be read leaves the step not done. addPictures has reported it by then,
    // so the outcome here is the same.
    progress().isDone = addPictures(store::loadPictures(std::move(picture)), clipboardFile, startTime);
    return Outcome::Done;
}

WorkflowRun::Outcome WorkflowRun::loadEach(Texts files) {
    files = inNumberOrder(std::move(files));
    activity().total = int(files.size());
    // The loader gets a list of its own below. This one shrinks from the front as files are
    // finished, while the loader's stays whole and is read by index.
    progress().files = files;
    if (!goesOn()) // since the user was asked
        return cancelInput();
    return loadNext(std::make_shared<PictureLoader>(std::move(files), pump ? model.thumbnailSide() : 0), 0);
}

// Loads one file and comes back through continueWith for the next. With three files the index runs
// 0, 1, 2, and the call with 3 ends the step.
WorkflowRun::Outcome WorkflowRun::loadNext(std::shared_ptr<PictureLoader> loader, size_t index) {
    activity().done = int(index);
    if (index == loader->count())
        return Outcome::Done;
    const std::u16string& file = (*loader)[index];
    beginItem({WorkItem::InputFile, platform::fileName(file), file});
    const auto loaded = std::make_shared<store::LoadedPictures>();
    // The work beside this thread touches the loader and the shared result, not the run or the
    // model; pages are made in the second function. next() is given no index, so it has to be
    // called once for each index, in turn. startTime is taken before the job begins, so reading
    // counts as acquisition time.
    return inBackground(
        Job::Plain, [=](const auto& progress) { *loaded = loader->next(); },
        [=, this, startTime = GetTickCount()] {
            // The answer is ignored on purpose: a file that failed is reported and still leaves
            // the list, so it neither holds up the others nor comes again.
            addPictures(*loaded, (*loader)[index], startTime);
            Texts& left = progress().files;
            left.erase(left.begin());
            progress().isDone = left.empty();
            return continueWith([=, this] { return loadNext(loader, index + 1); });
        });
}

WorkflowRun::Outcome WorkflowRun::scan(const store::PageRef& noPage) {
    const CComQIPtr<IEngine> engine(parts->document);
    const CComQIPtr<IScanTarget> target(parts->document);
    CComPtr<IScanSources> sources;
    CComPtr<IScanSource> source;
    CComPtr<IScanDevice> device;
    // Each call needs the pointer that the one before it has filled, so the order of these
    // conditions matters here and below.
    if (FAILED(engine->GetScanners(&sources)) || FAILED(sources->GetItem(0, &source)))
        return fail(E_FAIL, tr(u"No scanner is set up."));
    if (FAILED(source->SetTarget(target)) || FAILED(source->GetDevice(target, &device)) ||
        FAILED(device->Prepare()))
        return fail(E_FAIL, tr(u"The scanner is not ready."));
    atWork.scanner = device;
    // Cancel is called when the run is being stopped, not after a scan that ended by itself. The
    // function holds the device, which therefore outlives this method.
    atWork.afterPages = [=, this] {
        return stopping && device->Cancel() == S_FALSE
                   ? note(WFSEVERITY_NOTICE, tr(u"The last sheet in the scanner was not scanned completely. "
                                                u"Put it back into the feeder before you scan on."))
                   : Outcome::Done;
    };
    return scanSheet(device, GetTickCount());
}

// One sheet: the scanner writes a temporary file, its pictures are read into memory, and the file
// goes. While there are more sheets, this and takeNextSheet call each other in turn.
WorkflowRun::Outcome WorkflowRun::scanSheet(CComPtr<IScanDevice> device, DWORD startTime) {
    // Shared by the job and what follows it. It starts as a failure, so a job that sets nothing
    // isn't taken for a scanned sheet.
    struct Sheet {
        HRESULT answer = E_FAIL;
        VARIANT_BOOL more = VARIANT_FALSE;
        store::LoadedPictures loaded;
    };
    const auto failScan = [this](HRESULT failure) { return fail(failure, reasonOfScan(failure)); };
    beginItem({WorkItem::InputFile, platform::format(tr(u"Sheet %d"), {++activity().done})});
    const std::u16string file = newTemporaryFile();
    if (file.empty())
        return failScan(failureOfSheetFile());
    // Kept outside the job, so that takeUncompressedSheet can find the file and its start time
    // without it.
    atWork.sheet = {file, startTime};
    const auto sheet = std::make_shared<Sheet>();
    return inBackground(
        Job::Scanning,
        [=](const auto& progress) {
            sheet->answer = device->ScanSheet(CComBSTR(file.c_str()), &sheet->more);
            if (SUCCEEDED(sheet->answer))
                sheet->loaded = store::loadPictures(file);
            // Also after a failed scan, as newTemporaryFile has already created the file.
            DeleteFileW(file.c_str());
        },
        [=, this] {
            // An abort that the run asked for is no failure. Without a stop, the same answer is
            // reported like any other.
            if (sheet->answer == E_ABORT && stopping)
                return Outcome::Done;
            if (FAILED(sheet->answer))
                return failScan(sheet->answer);
            const bool added = addPictures(sheet->loaded, u"", startTime);
            progress().isDone = !sheet->more;
            // A sheet without a readable picture ends the scan even if more are waiting, and
            // isDone then stays false unless it was the last.
            if (!added || !sheet->more)
                return Outcome::Done;
            return continueWith([=, this] { return takeNextSheet(device); });
        });
}

// When the program has no time left for the rest of the work on it.
void WorkflowRun::takeUncompressedSheet() {
    const auto& [file, startTime] = atWork.sheet;
    const store::LoadedPictures loaded = store::loadUncompressed(file);
    DeleteFileW(file.c_str());
    // With nothing readable, resume stays set.
    if (loaded.pictures.empty())
        return;
    atWork.resume = nullptr; // or it would come a second time
    addPictures(loaded, u"", startTime);
}

// The page of the last one is there meanwhile: a feeder may take long, and much can happen.
WorkflowRun::Outcome WorkflowRun::takeNextSheet(CComPtr<IScanDevice> device) {
    const auto answer = std::make_shared<HRESULT>(S_OK);
    return inBackground(
        Job::Scanning, [=](const auto& progress) { *answer = device->TakeNextSheet(); },
        [=, this, startTime = GetTickCount()] {
            // S_FALSE means that no sheet follows. Any other answer, a failure too, leads to
            // scanSheet, where the scanner's own answer decides what is reported. The start time
            // is from before the wait, so the feeder's time counts for the next page.
            progress().isDone = *answer == S_FALSE;
            return progress().isDone ? Outcome::Done
                                     : continueWith([=, this] { return scanSheet(device, startTime); });
        });
}

WorkflowRun::Outcome WorkflowRun::openDocument(const store::PageRef& noPage) {
    // A reference, so the user's choice is kept in the plan too, and a run that is interrupted
    // before the pages are there needn't ask again.
    std::u16string& path = plan.document; // until its pages are there
    if (path.empty() && !canAsk())
        return fail(E_INVALIDARG, tr(u"No file was named."));
    if (path.empty())
        path = askForDocumentFile(dialogOwner(), false, platform::splitPath(model.data.file).folder);
    // The run can have been stopped while the dialog was open.
    if (path.empty() || !goesOn())
        return cancelInput();
    beginItem({WorkItem::InputFile, platform::fileName(path), path});
    const auto opening = std::make_shared<DocumentOpening>(path);
    return inBackground(
        Job::Plain, [=](const auto& progress) { opening->read(); },
        [=, this] { return takeOpened(opening); });
}

// Without MODE_REPLACEDOCUMENT the file's pages join those that are there. A document that is replaced shows
// the new pages before their pictures are read.
WorkflowRun::Outcome WorkflowRun::takeOpened(std::shared_ptr<DocumentOpening> opening) {
    const auto readPictures = [=](const auto& progress) { opening->readPictures(progress); };
    // An empty document takes the other way even without the flag, since there is nothing to join.
    if (!model.data.pages.empty() && !(plan.mode & MODE_REPLACEDOCUMENT))
        return inBackground(Job::Plain, readPictures, [=, this] { return addOpened(*opening); });
    if (const HRESULT answer = opening->finish(model); FAILED(answer))
        return failOpening(answer);
    // Opening doesn't set anyLoaded, so with the flag still on, a later step that adds pictures
    // would remove the pages just opened.
    plan.mode &= ~MODE_REPLACEDOCUMENT;
    plan.document.clear();
    progress().isDone = true;
    plan.pages = model.data.pages;
    addChildItems(plan.pages);
    // Counted now, because the pages can change while their pictures are read.
    const size_t count = plan.pages.size();
    return inBackground(Job::Plain, readPictures, [=, this] {
        opening->finishPictures(model);
        return reportOpened(*opening, count);
    });
}

WorkflowRun::Outcome WorkflowRun::addOpened(DocumentOpening& opening) {
    // The file is opened into a model of its own first. If that fails, the user's document hasn't
    // been touched.
    const auto file = std::make_shared<DocumentModel>(makeRoot());
    if (const HRESULT answer = opening.finish(*file); FAILED(answer))
        return failOpening(answer);
    opening.finishPictures(*file);
    const int before = model.data.count();
    changePages([&] { file->transfer(store::PageList(file->data.pages), model, -1, true); });
    // The new pages stand at the end: with 3 pages before and 2 in the file, these are the ones at
    // 3 and 4. The smaller of the two counts keeps the start within the list.
    const store::PageList added(model.data.pages.begin() + std::min(before, model.data.count()),
                                model.data.pages.end());
    plan.document.clear();
    progress().isDone = true;
    takeInto(added);
    return reportOpened(opening, added.size());
}

WorkflowRun::Outcome WorkflowRun::failOpening(HRESULT answer) {
    plan.document.clear();
    return fail(answer, platform::format(tr(u"The document could not be opened. %s"), {reasonOf(answer)}));
}

WorkflowRun::Outcome WorkflowRun::reportOpened(const DocumentOpening& opening, size_t count) {
    for (const store::PageRef& page : opening.damagedPages())
        note(WFSEVERITY_WARNING,
             platform::format(tr(u"Page %d is damaged. What could not be read is missing."),
                              {page->index + 1}));
    for (const std::u16string& name : opening.damagedFiles())
        note(WFSEVERITY_WARNING,
             platform::format(tr(u"\"%s\" in the document is damaged and was left out."), {name}));
    if (pump)
        parts->thumbnails.prepare(model.data.pages);
    return note(WFSEVERITY_INFO, platform::format(tr(u"Pages opened: %d."), {count}));
}

// False when there is no picture at all; the failure has then been reported here, and callers
// needn't do it.
bool WorkflowRun::addPictures(const store::LoadedPictures& loaded, const std::u16string& file,
                              DWORD startTime) {
    if (loaded.pictures.empty()) {
        fail(E_FAIL, store::reasonOf(loaded.failure));
        return false;
    }
    store::PageList added;
    for (const auto& picture : loaded.pictures) {
        const auto page = model.newPage(picture);
        page->sourceFile = file;
        // Counts from 0, as the page isn't in the list yet. The warning below comes after
        // push_back and counts from 1: the second picture has number 1 here and is called 2 there.
        page->numberInFile = LONG(added.size());
        // The time is shared out evenly: three pictures after 6000 ms get about 2000 each. The
        // unsigned difference stays right when the tick count wraps round.
        page->acquisitionTime = LONG((GetTickCount() - startTime) / loaded.pictures.size());
        added.push_back(page);
        if (!picture->isDamaged())
            continue;
        // The page stays, with a notice for a picture, so the file's other pages keep their places
        // and numbers.
        page->picture = engine::damageNotice(*page, tr(u"This picture is damaged in its file."));
        note(WFSEVERITY_WARNING,
             platform::format(tr(u"Picture %d of the file is damaged and can't be shown."), {added.size()}));
    }
    // The old pages go once there is something to replace them, so a failed load leaves them
    // alone. anyLoaded keeps a second file from removing the pages of the first; takeInto sets it,
    // and so has to come after this. The list is copied because remove changes the original.
    if (!plan.progress.anyLoaded && (plan.mode & MODE_REPLACEDOCUMENT) && !model.data.pages.empty())
        changePages([&] { model.remove(store::PageList(model.data.pages)); });
    changePages([&] { model.insert(-1, added); });
    takeInto(added);
    note(WFSEVERITY_INFO, platform::format(tr(u"Pages added: %d."), {added.size()}));
    return true;
}

// When the user has changed the pages in between, that stays a step of its own.
void WorkflowRun::changePages(const std::function<void()>& change) {
    // Empty at first, so the run's first change is a step of its own. If that leaves the model's
    // count at 7 and it is still 7 next time, the new change joins that step; at 8 somebody else
    // has changed pages, and a new step begins.
    if (ownPageChange == model.pageChanges())
        model.amendLastStep(change);
    else
        change();
    // Read after the change, which moves the count itself.
    ownPageChange = model.pageChanges();
}

void WorkflowRun::takeInto(const store::PageList& added) {
    const bool first = !std::exchange(plan.progress.anyLoaded, true);
    // Pages that were replaced are still in the plan, and later steps would go on to treat them.
    if (first)
        std::erase_if(plan.pages, [&](const auto& page) { return !has(page); });
    plan.pages.insert(plan.pages.end(), added.begin(), added.end());
    addChildItems(added);
    if (!(plan.mode & MODE_SELECTLOADED) || added.empty())
        return;
    // Just for the first pages of the run: later files add to the selection and don't move the
    // user to another page.
    if (first) {
        model.goTo(model.data.indexOf(*added[0]), false);
        model.selectAll(false);
    }
    for (const auto& page : added)
        model.setState(*page, page->state | PS_SELECTED);
}
