// A workflow description and its activities. The steps never change; each run gets a fresh description and
// records in it its progress, what it has worked on and what went wrong. Views read that and are told when it
// changes.
#pragma once

#include "toolkit/framework/Objects.h"
#include "toolkit/framework/WorkflowView.h"
#include "toolkit/framework/workflow/StepTypes.h"

#include <functional>
#include <variant>

namespace HM {

class Activity : public platform::Object<IWFUIA_Proof, IWFA_RecImg, IWFStep> {
public:
    explicit Activity(const Step& step);

    const StepType& type;
    const CComPtr<IHMParams> parameters = makeParams();
    LONG state = ACT_WAITING;
    int done = 0, total = 0; // pages or files; no total when it isn't known
    int percent = 0;         // of the one at work
    bool interrupted = false;
    LONG severities = 0;                       // of its results
    std::function<void(LONG result)> onReport; // while the user has the turn

    bool flag(const char* name) const;
    std::u16string text(const char* name) const;
    bool hasEntries(const char* list) const;
    GUID stepId() const;
    using Object::QueryInterface;

    HRESULT QueryInterface(REFIID iid, void** object) override;
    HRESULT GetType(LONG* code, LONG reserved1, LONG reserved2) override;
    HRESULT GetState(LONG* target) override;
    HRESULT GetParams(IHMParams** target) override;
    HRESULT GetStep(IUnknown** step) override;
    HRESULT Report(LONG result) override;
    HRESULT GetIds(GUID* step, GUID* typeId) override;

protected:
    void* find(REFIID iid) override;
};

// A file or page that a step has worked on. Its id is its position among the items, from 1.
struct WorkItem {
    enum Kind { Page, InputFile, OutputFile };

    Kind kind;
    std::variant<std::u16string, int> name; // of the file, or the number of the page
    std::u16string path = {};               // of the file, or of the file that the page came from
    LONG parent = 0;                        // the file that holds this page
    size_t step = 0;
    bool atWork = false;
    LONG severities = 0;
    std::u16string message = {};

    std::u16string label() const; // in the current language
};

struct WorkResult {
    LONG id;
    LONG severity;
    std::u16string object, action, message;
};

class Description : public platform::Object<IWFDescription> {
public:
    struct Observer {
        virtual void descriptionChanged() = 0;

    protected:
        ~Observer() = default;
    };

    explicit Description(LONG kind = WFKIND_NONE, WorkflowDefinition workflow = {}, std::u16string path = {});
    // Null for a foreign object.
    static CComPtr<Description> of(IUnknown* object);

    const LONG kind;
    const WorkflowDefinition definition;
    const std::u16string path;
    std::vector<CComPtr<Activity>> activities;
    std::vector<WorkItem> items;
    std::vector<WorkResult> results;
    std::vector<Observer*> observers;

    LONG addItem(WorkItem item); // returns its id
    WorkItem* findItem(LONG id);
    // `item` 0: the result concerns the step as a whole.
    void addResult(size_t step, LONG item, LONG severity, const std::u16string& message);
    void changed();

    HRESULT GetKind(LONG* target) override;
    HRESULT GetSubKind(LONG* target) override;
    HRESULT GetPath(BSTR* target) override;
    HRESULT GetName(BSTR* target) override;
    HRESULT GetOptions(IHMParams** options) override;
    HRESULT GetStepCount(LONG* count) override;
    HRESULT GetStep(LONG index, LONG* id, BSTR* type, LONG* value) override;
    HRESULT GetActivity(LONG index, IUnknown** activity) override;
    HRESULT FindActivity(LONG reserved, LONG code, IUnknown** activity) override;
    HRESULT FindStep(REFGUID id, REFGUID type, LONG* position) override;
    HRESULT GetStepEntry(LONG reserved1, LONG reserved2, LONG index, IUnknown** step) override;
    HRESULT GetObject(LONG id, IUnknown** object) override;

private:
    bool has(LONG index) const { return index >= 0 && size_t(index) < activities.size(); }
};

} // namespace HM
