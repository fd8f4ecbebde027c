#include "sample/Export.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "toolkit/framework/StepNames.h"
#include "toolkit/framework/workflow/Description.h"
#include "toolkit/host/HostObjects.h"

#include <cstdio>

namespace {

CComVariant listOf(const std::vector<std::string>& files) {
    CComVariant list;
    list.vt = VT_ARRAY | VT_BSTR;
    list.parray = SafeArrayCreateVector(VT_BSTR, 0, ULONG(files.size()));
    for (LONG i = 0; i < LONG(files.size()); ++i)
        SafeArrayPutElement(list.parray, &i, CComBSTR(platform::fromUtf8(files[size_t(i)]).c_str()).m_str);
    return list;
}

// Returns how many there were.
int printErrors(IWFHandler& handler) {
    CComPtr<HM::IWFDescription> workflow;
    handler.GetWorkflow(&workflow);
    int count = 0;
    for (const HM::WorkResult& result : HM::Description::of(workflow)->results)
        if (result.severity == HM::WFSEVERITY_ERROR) {
            const std::u16string& subject = result.object.empty() ? result.action : result.object;
            std::fprintf(stderr, "%s\n", platform::toUtf8(subject + u": " + result.message).c_str());
            ++count;
        }
    return count;
}

} // namespace

int ExportPictures(const std::vector<std::string>& files, const std::string& output) {
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document = CreateHostDocument(application);
    const std::u16string path = platform::fromUtf8(output);
    const bool rich = CString(platform::splitPath(path).extension.c_str()).CompareNoCase(u".rtf") == 0;

    CComPtr<IWFHandler> handler;
    document->GetWorkflowHost(&handler);
    handler->SelectStep(STEP_LOAD_RECOGNIZE_EXPORT, nullptr, nullptr);
    handler->SetInput(listOf(files), CComVariant());
    handler->SetOutput(CComBSTR(path.c_str()), CComBSTR(rich ? HM::CONVERTER_RTF : HM::CONVERTER_UTF8));
    const HRESULT result = handler->Execute(EXECUTE_AND_WAIT);
    const int errors = printErrors(*handler);
    StoreOf(document)->data.modified = false; // or closing would keep the pages in a working file
    return FAILED(result) || errors > 0;
}
