/*
 * Turns a workflow definition into objects that callers query through COM interfaces while a run
 * records its progress. Building a Description creates one Activity per step, in step order, and
 * each Activity copies the step's settings into a parameter set. Steps are therefore addressed by
 * index from 0, while work items have ids from 1. The run adds items first and then results that
 * refer to them by id; both calls end by notifying the observers. Files and pages get small
 * wrapper objects, made on request from the stored items.
 */
#include "toolkit/framework/workflow/Description.h"

#include "platform/com/Texts.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>
#include <atomic>

namespace HM {

std::u16string WorkItem::label() const {
    const int* const number = std::get_if<int>(&name);
    return number ? platform::format(platform::tr(u"Page %d"), {*number}) : std::get<std::u16string>(name);
}
namespace {

using toolkit::give;
using toolkit::giveText;

// Tries the alternatives of the setting in turn; bool is what remains, so a new alternative needs
// its own test here or the last std::get throws. A list is copied text by text into a new vector.
CComPtr<IDSVar> valueOf(const Setting& setting) {
    if (const auto* texts = std::get_if<Texts>(&setting)) {
        const auto list = makeVector();
        for (const auto& text : *texts)
            list->PushBack(makeValue(text), 1);
        return makeValue(CComPtr<IUnknown>(list.p));
    }
    if (const auto* text = std::get_if<std::u16string>(&setting))
        return makeValue(*text);
    if (const auto* numbers = std::get_if<Numbers>(&setting))
        return makeValue(CComPtr<IUnknown>(makeVector(*numbers).p));
    const auto* number = std::get_if<LONG>(&setting);
    return number ? makeValue(*number) : makeValue(std::get<bool>(setting));
}

// An object that is its own item. `File` is IWFFileIn or IWFFileOut.
template <class File>
class FileObject : public platform::Object<IWFObject, File> {
public:
    explicit FileObject(const std::u16string& path) : parameters(makeParams({{WFP_FILENAME, path}})) {}
    // The base depends on File, so the call needs `this->` to be found.
    HRESULT GetItem(IUnknown** item) override { return this->QueryInterface(item); }
    HRESULT GetParams(IHMParams** target) override { return parameters.CopyTo(target); }

private:
    const CComPtr<IHMParams> parameters;
};

class PageObject : public platform::Object<IWFObject> {
public:
    HRESULT GetItem(IUnknown** item) override { return QueryInterface(item); }
};

} // namespace

Activity::Activity(const Step& step) : type(*step.type) {
    for (const SettingType& setting : type.settings) {
        const auto value = valueOf(step.valueOf(setting));
        parameters->PutItem(setting.name, value);
        // The same value is stored under both names, so readers of either one see the same
        // setting.
        if (setting.shownAs)
            parameters->PutItem(setting.shownAs, value);
    }
    if (type.code == WF_PROOFREAD || type.code == WF_ZONE)
        parameters->PutItem(AP_CURRENTPAGE, makeValue(LONG(-1)));
}

// The result code is ignored: when GetBool fails without writing, the preset FALSE is the answer.
bool Activity::flag(const char* name) const {
    BYTE value = FALSE;
    parameters->GetBool(name, &value);
    return value;
}

std::u16string Activity::text(const char* name) const {
    const WCHAR* value = u"";
    parameters->GetString(name, &value);
    return value;
}

bool Activity::hasEntries(const char* list) const {
    CComPtr<IDSC_Vector> entries;
    LONG count = 0;
    return SUCCEEDED(parameters->GetList(list, &entries)) && entries &&
           SUCCEEDED(entries->GetCount(&count)) && count > 0;
}

GUID Activity::stepId() const { return type.isLink() ? CLSID_Links : CLSID_QVSteps; }

// The class implements the proofreading and recognition interfaces for every step type. Asking for
// the one that doesn't fit the type is turned into a query for GUID_NULL, so a WF_ZONE step offers
// neither and callers can tell the kinds apart by querying.
HRESULT Activity::QueryInterface(REFIID iid, void** object) {
    const bool otherKind = (iid == IID_IWFUIA_Proof && type.code != WF_PROOFREAD) ||
                           (iid == IID_IWFA_RecImg && type.code != WF_RECOGNISE);
    return Object::QueryInterface(otherKind ? GUID_NULL : iid, object);
}

void* Activity::find(REFIID iid) {
    return iid == IID_IWFActivity ? static_cast<IWFActivity*>(static_cast<IWFUIA_Proof*>(this)) : nullptr;
}

HRESULT Activity::GetType(LONG* code, LONG reserved1, LONG reserved2) { return give(code, type.code); }

HRESULT Activity::GetState(LONG* target) { return give(target, state); }

HRESULT Activity::GetParams(IHMParams** target) { return parameters.CopyTo(target); }

HRESULT Activity::GetStep(IUnknown** step) { return QueryInterface(step); }

HRESULT Activity::Report(LONG result) {
    // The handler is taken out before it runs, so a second report does nothing and the handler may
    // set a new one for the next turn.
    if (const auto report = std::exchange(onReport, nullptr))
        report(result);
    return S_OK;
}

HRESULT Activity::GetIds(GUID* step, GUID* typeId) {
    if (!step || !typeId)
        return E_POINTER;
    *step = stepId();
    return give(typeId, type.id);
}

Description::Description(LONG kind, WorkflowDefinition workflow, std::u16string path)
    : kind(kind), definition(std::move(workflow)), path(std::move(path)) {
    // Reads the member, since the parameter has been moved from. Activity i belongs to step i,
    // which the index-based methods rely on.
    for (const Step& step : definition.steps)
        activities.push_back(new Activity(step));
}

CComPtr<Description> Description::of(IUnknown* object) {
    // The temporary keeps its reference until the returned pointer has taken its own.
    return dynamic_cast<Description*>(CComQIPtr<IWFDescription>(object).p);
}

// The id is the size after adding, so the first item gets 1 and 0 stays free for "no item". Items
// must not be removed or reordered, or ids would shift. Adding may also move the items, so
// pointers from findItem don't outlast this call.
LONG Description::addItem(WorkItem item) {
    items.push_back(std::move(item));
    changed();
    return LONG(items.size());
}

WorkItem* Description::findItem(LONG id) {
    return id >= 1 && size_t(id) <= items.size() ? &items[size_t(id) - 1] : nullptr;
}

// `step` must be a valid index; it isn't checked. Severities accumulate as bits, so 1 followed by
// 4 leaves 5, but an item keeps just its latest message. The label and step name are stored as
// text in the language current now.
void Description::addResult(size_t step, LONG id, LONG severity, const std::u16string& message) {
    // Shared by all descriptions, so result ids don't repeat from one run to the next.
    static std::atomic<LONG> lastId;
    Activity& activity = *activities[step];
    WorkItem* const item = findItem(id);
    activity.severities |= severity;
    if (item) {
        item->severities |= severity;
        item->message = message;
    }
    results.push_back(
        {++lastId, severity, item ? item->label() : u"", platform::tr(activity.type.name), message});
    changed();
}

// Code that writes the public fields directly has to call this itself. Observers must not join or
// leave the list during the call, as that would upset the loop.
void Description::changed() {
    for (Observer* observer : observers)
        observer->descriptionChanged();
}

HRESULT Description::GetKind(LONG* target) { return give(target, kind); }

HRESULT Description::GetSubKind(LONG* target) {
    // A workflow without steps counts as a sequence too.
    return give(target, activities.size() == 1 ? WFSUBKIND_SINGLESTEP : WFSUBKIND_SEQUENCE);
}

HRESULT Description::GetPath(BSTR* target) { return giveText(target, path); }

HRESULT Description::GetName(BSTR* target) { return giveText(target, definition.name); }

HRESULT Description::GetOptions(IHMParams** options) {
    return makeParams({{WFP_OPTIONS, kind == WFKIND_FILE ? WFOPTION_SHOW : 0}}).CopyTo(options);
}

HRESULT Description::GetStepCount(LONG* count) { return give(count, LONG(activities.size())); }

HRESULT Description::GetStep(LONG index, LONG* id, BSTR* type, LONG* value) {
    if (!has(index))
        return E_INVALIDARG;
    const StepType& found = activities[size_t(index)]->type;
    give(id, index + 1); // each of the three is optional
    giveText(type, platform::guidText(found.id));
    give(value, found.code);
    return S_OK;
}

HRESULT Description::GetActivity(LONG index, IUnknown** activity) {
    return has(index) ? activities[size_t(index)]->QueryInterface(activity) : E_INVALIDARG;
}

// Prefers a running step over the first one with this code. With states waiting, working, waiting,
// the first is taken, the second replaces it and the third is passed over. If several are running,
// the last wins.
HRESULT Description::FindActivity(LONG reserved, LONG code, IUnknown** activity) {
    Activity* found = nullptr;
    for (const auto& candidate : activities) {
        const bool runs = candidate->state == ACT_WORKING || candidate->state == ACT_USERSTURN;
        if (candidate->type.code == code && (runs || !found))
            found = candidate;
    }
    return found ? found->QueryInterface(activity) : E_FAIL;
}

// The position counts from 0, unlike the id from GetStep. Of several steps of the same type, the
// first is found.
HRESULT Description::FindStep(REFGUID id, REFGUID type, LONG* position) {
    const auto found = std::ranges::find_if(activities, [&](const auto& activity) {
        return activity->stepId() == id && activity->type.id == type;
    });
    return found == activities.end() ? E_FAIL : give(position, LONG(found - activities.begin()));
}

// An activity is its own step, so this gives the same object as GetActivity, but a bad index
// yields E_FAIL.
HRESULT Description::GetStepEntry(LONG reserved1, LONG reserved2, LONG index, IUnknown** step) {
    return has(index) ? activities[size_t(index)]->QueryInterface(step) : E_FAIL;
}

HRESULT Description::GetObject(LONG id, IUnknown** object) {
    const WorkItem* const item = findItem(id);
    if (!item)
        return E_INVALIDARG;
    // Tested before the kind: a page with a source path is presented as that input file, and any
    // item without a path as a plain page.
    if (item->path.empty())
        return platform::make<PageObject>()->QueryInterface(object);
    if (item->kind == WorkItem::OutputFile)
        return platform::make<FileObject<IWFFileOut>>(item->path)->QueryInterface(object);
    return platform::make<FileObject<IWFFileIn>>(item->path)->QueryInterface(object);
}

} // namespace HM
