#include "sample/Export.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "sample/Runs.h"
#include "toolkit/framework/StepNames.h"
#include "toolkit/host/HostObjects.h"

#include <cstdio>

int ExportPictures(const std::vector<std::u16string>& files, const std::u16string& output) {
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document = CreateHostDocument(application);
    const bool rich = platform::sameText(platform::splitPath(output).extension, u".rtf");

    const CComPtr<IWFHandler> workflow = WorkflowOf(document);
    workflow->SelectStep(STEP_LOAD_RECOGNIZE_EXPORT, nullptr, nullptr);
    workflow->SetInput(PathList(files), CComVariant());
    workflow->SetOutput(CComBSTR(output.c_str()), CComBSTR(rich ? HM::CONVERTER_RTF : HM::CONVERTER_UTF8));
    const HRESULT result = workflow->Execute(EXECUTE_AND_WAIT);
    const std::u16string errors = ErrorsOf(*workflow);
    std::fputs(platform::toUtf8(errors).c_str(), stderr);
    StoreOf(document)->data.modified = false; // or closing would keep the pages in a working file
    return FAILED(result) || !errors.empty();
}
