#include "sample/AssistantFiles.h"

#include "sample/ResourceFolders.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/framework/Root.h"
#include "toolkit/framework/Workflow.h"

namespace {

constexpr char handlerName[] = "AssistantFiles";

constexpr struct Question {
    RESOURCE_TYPE type;
    const char *step, *parameters, *list, *folder = nullptr;
} questions[] = {
    {RES_TYPE_PREPROCESSTEMPLATE, HM::ESN_STEP_PREPROCESS, HM::EPN_PREPROCESS_PARAMS,
     HM::SP_PREPROCESSTEMPLATES, HM::SP_PREPROCESSFOLDER},
    {RES_TYPE_ZONETEMPLATE, HM::ESN_STEP_ZONETEMP, HM::EPN_ZONETEMP_PARAMS, HM::AP_ZONETEMPLATES,
     HM::AP_ZONETEMPLATEFOLDER},
    {RES_TYPE_USERDICTIONARY, HM::ESN_STEP_RCI, HM::EPN_RCI_PARAMS, HM::SP_USERDICTIONARIES},
};

void answer(const Question& question, HM::IHMParams& parameters) {
    const CComPtr<HM::IDSC_Vector> files = HM::makeVector();
    for (const std::u16string& path : ResourceFiles(question.type))
        files->PushBack(HM::makeValue(path), 1);
    parameters.PutObject(question.list, files);
    if (question.folder)
        parameters.PutString(question.folder, ResourceFolder(question.type).c_str());
}

class Handler : public platform::Object<HM::_IEventHandler> {
public:
    HRESULT GetEntryCount(LONG* count) override {
        *count = LONG(std::size(questions));
        return S_OK;
    }
    HRESULT GetEntry(LONG index, const char** source, const char** event, const void** row) override {
        *source = questions[index].step;
        *event = HM::EN_GETDEFAULTPARAMS;
        *row = &questions[index];
        return S_OK;
    }
    HRESULT Invoke(HM::IP<HM::_IEvent> event, const char* text, const void* row) override {
        const Question& question = *static_cast<const Question*>(row);
        CComPtr<HM::IDSVar> value;
        CComPtr<IUnknown> object;
        if (FAILED(event.query()) || FAILED(event->GetEventParam(question.parameters, &value)) ||
            FAILED(value->GetObject(&object)))
            return E_FAIL;
        if (const CComQIPtr<HM::IHMParams> parameters(object); parameters)
            answer(question, *parameters.p);
        return S_OK;
    }
};

} // namespace

AssistantFiles::AssistantFiles(IUnknown* application) {
    CComPtr<IUnknown> root;
    CComQIPtr<IRootAccess>(application)->GetRoot(&root);
    CComQIPtr<HM::IHollowmere>(root)->GetEventManager(events.Reset());
    events.query();
    const CComPtr<HM::_IEventHandler> handler = new Handler;
    events->RegisterEventHandler(HM::IP<HM::_IEventHandler>(handler.p), handlerName);
}

AssistantFiles::~AssistantFiles() { events->ReleaseEventHandler(handlerName); }
