// The steps that add pages. All pages of one run are one step for Undo.
#include "platform/com/Clipboard.h"
#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Thread.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/CommonDialog.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/host/Engine.h"
#include "toolkit/host/TransferredPictures.h"
#include "toolkit/host/WorkflowRun.h"

using platform::tr;
using platform::translatable;

using namespace HM;

namespace {

constexpr const WCHAR* pictureTypes =
    translatable(u"All pictures|*.png;*.jpg;*.jpeg;*.tif;*.tiff;*.bmp|"
                 u"JPEG (*.jpg)|*.jpg;*.jpeg|PNG (*.png)|*.png|TIFF (*.tif)|*.tif;*.tiff|"
                 u"Bitmaps (*.bmp)|*.bmp|All files|*|");
constexpr size_t cameraType = 1;

std::u16string newTemporaryFile() {
    WCHAR folder[MAX_PATH], path[MAX_PATH];
    const DWORD length = GetTempPathW(MAX_PATH, folder);
    return length > 0 && length < MAX_PATH && GetTempFileNameW(folder, u"scn", 0, path) ? path : u"";
}

} // namespace

WorkflowRun::Outcome WorkflowRun::loadFiles(const store::PageRef& noPage) {
    if (const CComPtr<IDataObject> data = std::move(plan.data))
        return loadData(*data);
    Texts files = std::exchange(plan.files, {});
    if (files.empty() && !pump)
        return fail(E_INVALIDARG, tr(u"No file was named."));
    if (files.empty()) {
        FileQuestion question{.owner = dialogOwner(),
                              .title = tr(activity().type.name),
                              .filter = tr(pictureTypes),
                              .chosenFilter = activity().flag(SP_DIGITALCAMERA) ? cameraType : 0,
                              .flags = activity().flag(SP_SINGLESELECT) ? 0 : OFN_ALLOWMULTISELECT};
        files = askForFiles(question);
    }
    return files.empty() || !goesOn() ? cancel() : loadEach(std::move(files), 0);
}

WorkflowRun::Outcome WorkflowRun::loadFromClipboard(const store::PageRef& noPage) {
    CComPtr<IDataObject> data;
    const HRESULT answer = OleGetClipboard(&data);
    return FAILED(answer) || !data ? fail(E_FAIL, tr(u"The clipboard could not be read.")) : loadData(*data);
}

WorkflowRun::Outcome WorkflowRun::loadData(IDataObject& data) {
    if (Texts files = transferredFiles(data); !files.empty())
        return loadEach(std::move(files), 0);
    const DWORD startTime = GetTickCount();
    std::vector<std::byte> picture = transferredPicture(data);
    if (picture.empty())
        return fail(DV_E_FORMATETC, tr(u"There is no picture to load."));
    beginItem({WorkItem::InputFile, tr(u"Picture")});
    addPictures(store::loadPictures(std::move(picture)), u"", startTime);
    return Outcome::Done;
}

WorkflowRun::Outcome WorkflowRun::loadEach(Texts files, size_t index) {
    activity().total = int(files.size());
    activity().done = int(index);
    if (index == files.size())
        return Outcome::Done;
    const std::u16string file = files[index];
    beginItem({WorkItem::InputFile, platform::fileName(file), file});
    const auto loaded = std::make_shared<store::LoadedPictures>();
    return inBackground(
        Job::Plain, [=](const auto& progress) { *loaded = store::loadPictures(file); },
        [=, this, startTime = GetTickCount()] {
            addPictures(*loaded, file, startTime);
            return continueWith([=, this] { return loadEach(files, index + 1); });
        });
}

WorkflowRun::Outcome WorkflowRun::scan(const store::PageRef& noPage) {
    const CComQIPtr<IEngine> engine(parts->document);
    const CComQIPtr<IScanTarget> target(parts->document);
    CComPtr<IScanSources> sources;
    CComPtr<IScanSource> source;
    CComPtr<IScanDevice> device;
    if (FAILED(engine->GetScanners(&sources)) || FAILED(sources->GetItem(0, &source)))
        return fail(E_FAIL, tr(u"No scanner is set up."));
    if (FAILED(source->SetTarget(target)) || FAILED(source->GetDevice(target, &device)) ||
        FAILED(device->Prepare()))
        return fail(E_FAIL, tr(u"The scanner is not ready."));
    return scanSheet(device);
}

WorkflowRun::Outcome WorkflowRun::scanSheet(CComPtr<IScanDevice> device) {
    beginItem({WorkItem::InputFile, platform::format(tr(u"Sheet %d"), {++activity().done})});
    const DWORD startTime = GetTickCount();
    const std::u16string file = newTemporaryFile();
    VARIANT_BOOL more = VARIANT_FALSE;
    const HRESULT answer = file.empty() ? E_FAIL : device->ScanSheet(CComBSTR(file.c_str()), &more);
    const store::LoadedPictures loaded =
        SUCCEEDED(answer) ? store::loadPictures(file) : store::LoadedPictures();
    DeleteFileW(file.c_str());
    if (FAILED(answer))
        return fail(answer, tr(u"The sheet could not be scanned."));
    // A sheet that has gone through the scanner is kept, even when the run was stopped meanwhile.
    if (!isAlive() || !addPictures(loaded, u"", startTime) || !more)
        return Outcome::Done;
    return continueWith([=, this] { return scanSheet(device); });
}

WorkflowRun::Outcome WorkflowRun::openDocument(const store::PageRef& noPage) {
    std::u16string path = std::exchange(plan.document, {});
    if (path.empty() && !pump)
        return fail(E_INVALIDARG, tr(u"No file was named."));
    if (path.empty())
        path = askForDocumentFile(dialogOwner(), false, platform::splitPath(model.data.file).folder);
    if (path.empty() || !goesOn())
        return cancel();
    beginItem({WorkItem::InputFile, platform::fileName(path), path});
    const auto opening = std::make_shared<DocumentOpening>(path);
    return inBackground(
        Job::Plain, [=](const auto& progress) { opening->read(); },
        [=, this] { return takeOpened(*opening); });
}

// Without MODE_REPLACEDOCUMENT the file's pages join those that are there.
WorkflowRun::Outcome WorkflowRun::takeOpened(DocumentOpening& opening) {
    const bool replaces = model.data.pages.empty() || (plan.mode & MODE_REPLACEDOCUMENT);
    const auto target = replaces ? parts->model : std::make_shared<DocumentModel>(makeRoot());
    if (const HRESULT answer = opening.finish(*target); FAILED(answer))
        return fail(answer,
                    platform::format(tr(u"The document could not be opened. %s"), {reasonOf(answer)}));
    store::PageList opened = target->data.pages;
    if (replaces) {
        plan.mode &= ~MODE_REPLACEDOCUMENT;
        plan.pages = opened;
        addChildItems(opened);
    } else {
        const int before = model.data.count();
        changePages([&] { target->transfer(opened, model, -1, true); });
        opened.assign(model.data.pages.begin() + std::min(before, model.data.count()),
                      model.data.pages.end());
        takeInto(opened);
    }
    return note(WFSEVERITY_INFO, platform::format(tr(u"Pages opened: %d."), {opened.size()}));
}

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
        page->numberInFile = LONG(added.size());
        page->acquisitionTime = LONG((GetTickCount() - startTime) / loaded.pictures.size());
        added.push_back(page);
    }
    if (!anyLoaded && (plan.mode & MODE_REPLACEDOCUMENT) && !model.data.pages.empty())
        changePages([&] { model.remove(store::PageList(model.data.pages)); });
    changePages([&] { model.insert(-1, added); });
    takeInto(added);
    note(WFSEVERITY_INFO, platform::format(tr(u"Pages added: %d."), {added.size()}));
    return true;
}

// When the user has changed the pages in between, that stays a step of its own.
void WorkflowRun::changePages(const std::function<void()>& change) {
    if (pagesAfterChange == model.data.pages)
        model.amendLastStep(change);
    else
        change();
    pagesAfterChange = model.data.pages;
}

void WorkflowRun::takeInto(const store::PageList& added) {
    std::erase_if(plan.pages, [&](const auto& page) { return !has(page); });
    plan.pages.insert(plan.pages.end(), added.begin(), added.end());
    addChildItems(added);
    const bool first = !std::exchange(anyLoaded, true);
    if (!(plan.mode & MODE_SELECTLOADED) || added.empty())
        return;
    if (first) {
        model.goTo(model.data.indexOf(*added[0]), false);
        model.selectAll(false);
    }
    for (const auto& page : added)
        model.setState(*page, page->state | PS_SELECTED);
}
