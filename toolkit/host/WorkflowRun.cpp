#include "toolkit/host/WorkflowRun.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/kernel/ReadPage.h"

#include <algorithm>
#include <fstream>
#include <memory>

namespace {

constexpr UINT nextPiece = WM_APP;
constexpr LONG waiting = 1, working = 2, usersTurn = 5, done = 10; // states of an activity

const struct {
    const char* converter;
    int code;
} converters[] = {{"converters.text.text", LLE_ANSI},
                  {"converters.text.utext", LLE_UTF16},
                  {"converters.text.csv", LLE_CSV},
                  {"converters.text.rtf6", LLE_RTF}};

} // namespace

const WorkflowRun::StepKind WorkflowRun::kinds[] = {
    {HM::WF_LOAD, &WorkflowRun::loadFiles, false, false},
    {HM::WF_PREPROCESS, &WorkflowRun::preprocess, true, false},
    {HM::WF_ZONE, nullptr, true, true},
    {HM::WF_RECOGNISE, &WorkflowRun::recognise, true, false},
    {HM::WF_EXPORT, &WorkflowRun::exportPages, false, false},
};

const WorkflowRun::StepKind* WorkflowRun::kindOf(LONG code) {
    const auto found =
        std::find_if(std::begin(kinds), std::end(kinds), [&](const auto& kind) { return kind.code == code; });
    return found == std::end(kinds) ? nullptr : found;
}

WorkflowRun::WorkflowRun(std::shared_ptr<HM::DocumentModel> model, std::shared_ptr<Run> record,
                         WorkflowPlan plan)
    : model(std::move(model)), record(std::move(record)), plan(std::move(plan)) {}

void WorkflowRun::fire(const char* source, const char* event, std::vector<HM::EventParameter> parameters) {
    HM::fire(model->root, source, event, parameters);
}

template <class T>
T WorkflowRun::parameter(const char* name, T preset) const {
    const auto found = plan.parameters.find(name);
    const T* value = found == plan.parameters.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : preset;
}

void WorkflowRun::setActivity(LONG from, LONG to, LONG userResult) {
    HM::setActivityState(record->workflow, LONG(step), to);
    fire(HM::ESN_WFACTHOST, HM::EN_ACTSTATEXCHG,
         {{HM::EPN_ACTINDEX, LONG(step)},
          {HM::EPN_OLDSTATE, from},
          {HM::EPN_NEWSTATE, to},
          {HM::EPN_UTRES, userResult}});
}

void WorkflowRun::begin() {
    record->state = RUN_RUNNING;
    fire(HM::ESN_WFPROC, HM::EN_WFPROCBEGIN, {{HM::EPN_WFD, CComPtr<IUnknown>(record->workflow.p)}});
    fire(HM::ESN_WFACTHOST, HM::EN_WFA_INITDONE);
}

bool WorkflowRun::hasUserTurn() const {
    return std::any_of(plan.steps.begin(), plan.steps.end(),
                       [](LONG code) { return kindOf(code) && kindOf(code)->userTurn; });
}

HRESULT WorkflowRun::runToEnd() {
    const auto kept = shared_from_this();
    begin();
    while (advance())
        ;
    return result;
}

void WorkflowRun::start() {
    const auto kept = shared_from_this();
    begin();
    continueLater();
}

// A window of the run's own: its messages end with it.
void WorkflowRun::continueLater() {
    static const ATOM registered = [] {
        WNDCLASSW description{};
        description.lpfnWndProc = continueNow;
        description.lpszClassName = u"WorkflowRun";
        return RegisterClassW(&description);
    }();
    if (!queue && registered) {
        queue = CreateWindowExW(0, u"WorkflowRun", u"", 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr);
        SetWindowLongPtrW(queue, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    }
    if (!PostMessageW(queue, nextPiece, 0, 0)) {
        result = E_FAIL;
        finish();
    }
}

LRESULT WorkflowRun::continueNow(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message != nextPiece)
        return DefWindowProcW(window, message, wParam, lParam);
    const auto run =
        reinterpret_cast<WorkflowRun*>(GetWindowLongPtrW(window, GWLP_USERDATA))->shared_from_this();
    if (run->advance())
        run->continueLater();
    return 0;
}

WorkflowRun::~WorkflowRun() {
    if (queue)
        DestroyWindow(queue);
}

void WorkflowRun::beginStep() {
    inStep = true;
    page = 0;
    setActivity(waiting, working);
}

void WorkflowRun::endStep() {
    setActivity(working, done);
    fire(HM::ESN_WFSTEPHOST, HM::EN_WFS_OPE, {{HM::EPN_ACTINDEX, LONG(step)}});
    inStep = false;
    ++step;
}

bool WorkflowRun::advance() {
    const auto kept = shared_from_this();
    if (record->run != kept)
        return false; // its document has ended
    if (!record->tasks.empty()) {
        if (!userResult)
            return false;
        endTask(*std::exchange(userResult, {}));
    }
    if (step >= plan.steps.size() || stopping || FAILED(result)) {
        if (inStep)
            endStep();
        finish();
        return false;
    }
    if (!inStep)
        beginStep();
    const StepKind* const kind = kindOf(plan.steps[step]);
    // Pages may have gone while the run waited.
    while (kind && kind->everyPage && page < plan.pages.size() && !plan.pages[page]->document)
        ++page;
    if (!kind || page >= (kind->everyPage ? plan.pages.size() : 1)) {
        endStep();
        return true;
    }
    const store::PageRef current = kind->everyPage ? plan.pages[page] : nullptr;
    fire(HM::ESN_WFACTHOST, HM::EN_WFA_OPB, {{HM::EPN_ACTINDEX, LONG(step)}});
    const bool present = record->run == kept && (!current || current->document); // as handlers left it
    if (present && kind->userTurn) {
        const LONG index = model->data.indexOf(*current);
        record->tasks.push_back({kind->code, LONG(step), current});
        HM::giveUserTheTurn(record->workflow, LONG(step), index, [run = weak_from_this()](LONG userResult) {
            if (const auto kept = run.lock())
                kept->report(userResult);
        });
        fire(HM::ESN_WFACTHOST, HM::EN_WFA_UTENTER, {{HM::EPN_ACTINDEX, LONG(step)}, {HM::EPN_UTRES, 0}});
        setActivity(working, usersTurn);
        return false;
    }
    if (present)
        result = (this->*kind->work)(current);
    fire(HM::ESN_WFACTHOST, HM::EN_WFA_OPE, {{HM::EPN_ACTINDEX, LONG(step)}});
    ++page;
    return true;
}

void WorkflowRun::report(LONG result) {
    if (record->tasks.empty() || userResult)
        return;
    userResult = result;
    continueLater();
}

void WorkflowRun::stopAfterPage() {
    stopping = true;
    report(4);
}

void WorkflowRun::endTask(LONG userResult) {
    record->tasks.clear();
    cancelled = userResult == 4 && !stopping;
    stopping |= cancelled;
    setActivity(usersTurn, working, userResult);
    fire(HM::ESN_WFACTHOST, HM::EN_WFA_UTLEAVE,
         {{HM::EPN_ACTINDEX, LONG(step)}, {HM::EPN_UTRES, userResult}});
    fire(HM::ESN_WFACTHOST, HM::EN_WFA_OPE, {{HM::EPN_ACTINDEX, LONG(step)}});
    page = userResult == 3 ? plan.pages.size() : page + 1;
}

void WorkflowRun::finish() {
    const auto kept = std::move(record->run);
    if (!kept)
        return;
    record->tasks.clear();
    const bool fromFile = !plan.file.empty();
    if (stopping && model->data.pages.empty())
        record->state = RUN_CANCELLED;
    else if (fromFile)
        record->state = stopping && !cancelled ? RUN_STOPPED : RUN_FILE;
    else
        record->state = RUN_IDLE;
    fire(HM::ESN_WFPROC, HM::EN_WFPROCEND);
}

HRESULT WorkflowRun::loadFiles(const store::PageRef&) {
    for (const auto& file : plan.input) {
        const auto picture = store::loadPicture(file);
        if (!picture)
            return E_FAIL;
        const auto loaded = model->newPage(picture);
        loaded->sourceFile = file;
        model->insert(-1, {loaded});
        plan.pages.push_back(loaded);
    }
    return S_OK;
}

HRESULT WorkflowRun::preprocess(const store::PageRef& page) {
    model->setPicture(*page, KernelCleanPicture(*page->picture));
    const LONG pending = page->state & HM::PS_RECOGNISED ? HM::PS_PENDING : 0;
    page->zones->recognisedRevision = -1; // undoing an edit of zones doesn't bring the old pixels back
    model->setState(*page, page->state | HM::PS_PREPROCESSED | pending);
    fire(HM::ESN_ACT_IMGPREPROC, HM::EN_IMGPREPROC,
         {{HM::EPN_PROCESSEDPAGE, CComPtr<IUnknown>(HM::pageObject(*model, page).p)}});
    return S_OK;
}

HRESULT WorkflowRun::recognise(const store::PageRef& page) {
    const bool fresh = (page->state & HM::PS_RECOGNISED) && !(page->state & HM::PS_PENDING);
    if (fresh && !parameter("srcReRec", false))
        return S_OK;
    // Handlers of the progress may turn the page or edit its zones.
    const auto picture = page->picture;
    const int zonesRevision = page->zones->revision;
    const auto text = KernelReadPage(*picture, page->zones->order, [&](int percent) {
        fire(HM::ESN_WFACTHOST, HM::EN_WFA_OBJPROG, {{HM::EPN_PROG, LONG(percent)}});
        return true;
    });
    if (!text)
        return E_FAIL;
    if (page->document && page->picture == picture)
        model->setText(*page, text, zonesRevision);
    return S_OK;
}

HRESULT WorkflowRun::exportPages(const store::PageRef&) {
    const std::string name =
        platform::narrow(parameter("sxpConvName", std::u16string(u"converters.text.text")));
    const auto converter = std::find_if(std::begin(converters), std::end(converters),
                                        [&](const auto& row) { return name == row.converter; });
    if (converter == std::end(converters) || plan.output.empty())
        return E_INVALIDARG;
    fire(HM::ESN_ACTEXPORTIMG, HM::EN_EXPORTDOC_BEGIN);
    std::ofstream file(platform::toUtf8(plan.output), std::ios::binary);
    const auto body = std::make_shared<store::TextNode>(); // all pages as one text
    for (const auto& page : plan.pages)
        if (page->text && page->text->body)
            body->children.push_back(page->text->body);
    std::vector<BYTE> bytes;
    LLEWriteText({{0, 0}, body}, {}, converter->code, bytes);
    file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    file.close();
    fire(HM::ESN_ACTEXPORTIMG, HM::EN_EXPORTDOC_END);
    return file.good() ? S_OK : E_FAIL;
}
