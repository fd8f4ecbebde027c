/*
 * Turns scans into a text file in a single run of the workflow. ExportPictures checks the output's
 * name and place before it creates anything, then makes an application with a document, gives the
 * document's workflow the scans, the output and a converter picked by extension, and waits until
 * it has finished. The reading languages go another way, into the kernel's settings for new
 * documents, so they must be chosen before ExportPictures makes its own.
 */
#include "sample/Export.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/dialogs/FileIcon.h"
#include "toolkit/framework/ExportFormats.h"
#include "toolkit/framework/StepNames.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/store/PictureFile.h"
#include "toolkit/support/CompoundFile.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <sstream>

bool ChooseReadingLanguages(const std::string& codes) {
    // The kernel gets the flags only after all names were found, so an unknown one leaves the
    // earlier choice as it was. "deu+eng" sets two flags, and a name given twice sets the same
    // flag again. "deu++eng" fails at its empty middle part, while a plus at the very end adds no
    // part.
    int flags[LANGUAGE_COUNT] = {};
    std::istringstream names(codes);
    for (std::string name; std::getline(names, name, '+');) {
        int language = 0;
        while (language < LANGUAGE_COUNT && KernelFindLanguage(language)->readerData != name)
            ++language;
        if (name.empty() || language == LANGUAGE_COUNT)
            return false;
        flags[language] = 1;
    }
    return KernelSetLanguages(0, flags) == 0;
}

static const WCHAR* ConverterFor(const std::u16string& file) {
    for (const HM::ExportFormat& format : HM::exportFormats())
        if (platform::sameText(platform::splitPath(file).extension, format.extension))
            return format.converter;
    return HM::CONVERTER_UTF8;
}

// Programs would take a text under such a name for a damaged file. All others may have one.
static bool IsOfAnotherKind(const std::u16string& file) {
    constexpr const WCHAR* others[] = {u".pdf", u".doc", u".docx", u".odt",  u".xls", u".xlsx",
                                       u".ods", u".htm", u".html", u".epub", u".kwy", u".tre",
                                       u".ud",  u".zon", u".ipp",  u".xwf"};
    const std::u16string extension = platform::splitPath(file).extension;
    return platform::fileKindByName(file) == platform::FileKind::Picture ||
           std::ranges::any_of(others, [&](auto other) { return platform::sameText(extension, other); });
}

bool HoldsScans(const std::u16string& file) {
    return store::loadPicture(file) || toolkit::isCompoundFile(file);
}

// Most likely because the text's name was left out, so that the first scan stands in its place. It may have
// any name, and be a link.
static bool WouldReplaceScan(const std::vector<std::u16string>& scans, const std::u16string& output) {
    const auto isOutput = [&](const std::u16string& scan) {
        // With an error code the comparison doesn't throw when the output doesn't exist yet, which
        // is the usual case; it gives false, and the scan counts as another file.
        std::error_code missing;
        return std::filesystem::equivalent(platform::nativePath(scan), platform::nativePath(output), missing);
    };
    return std::ranges::any_of(scans, isOutput) || HoldsScans(output);
}

int ExportPictures(const std::vector<std::u16string>& files, const std::u16string& output) {
    if (IsOfAnotherKind(output) || WouldReplaceScan(files, output)) {
        std::fprintf(stderr, "Can't write %s: choose another name, with .txt, .rtf or .csv\n",
                     platform::nativePath(output).c_str());
        return 1;
    }
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document = CreateHostDocument(application);

    const CComPtr<IWFHandler> workflow = WorkflowOf(document);
    workflow->SelectStep(STEP_LOAD_RECOGNIZE_EXPORT, nullptr, nullptr);
    workflow->SetInput(PathList(files), CComVariant());
    workflow->SetOutput(CComBSTR(output.c_str()), CComBSTR(ConverterFor(output)));
    const HRESULT result = workflow->Execute(EXECUTE_AND_WAIT);
    const std::u16string errors = ErrorsOf(*workflow);
    std::fputs(platform::toUtf8(errors).c_str(), stderr);
    StoreOf(document)->data.modified = false; // or closing would keep the pages in a working file
    // Stricter than FAILED: a success code other than S_OK, such as S_FALSE, gives exit status 1
    // as well.
    return result != S_OK;
}
