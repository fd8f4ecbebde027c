#include "toolkit/framework/DocumentFiles.h"

#include "platform/core/Files.h"
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/engine/formats/TextWriter.h"
#include "toolkit/framework/EventNames.h"
#include "toolkit/framework/StepNames.h"
#include "toolkit/framework/WorkingFile.h"

#include <algorithm>
#include <utility>

namespace HM {
namespace {

struct Converter {
    std::u16string_view name, extension;
    engine::ExportFormat format;
};
constexpr Converter converters[] = {{CONVERTER_TEXT, u".txt", engine::ExportFormat::Ansi},
                                    {CONVERTER_UNICODE, u".txt", engine::ExportFormat::Utf16},
                                    {CONVERTER_UTF8, u".txt", engine::ExportFormat::Utf8},
                                    {CONVERTER_CSV, u".csv", engine::ExportFormat::Csv},
                                    {CONVERTER_RTF, u".rtf", engine::ExportFormat::RichText}};

const Converter* findConverter(std::u16string_view name) {
    const auto found = std::ranges::find(converters, name, &Converter::name);
    return found == std::end(converters) ? nullptr : found;
}

HRESULT lastFailure() {
    const DWORD error = GetLastError();
    return error == ERROR_SUCCESS ? E_FAIL : HRESULT_FROM_WIN32(error);
}

bool hasUnsavedPages(const store::Document& document) { return document.modified && !document.pages.empty(); }

HRESULT writeUnsavedPages(store::Document& document) {
    if (!hasUnsavedPages(document))
        return S_OK;
    const std::u16string& file = workingFileOf(document);
    return !file.empty() && engine::writeDocumentFile(document, file, 0) ? S_OK : lastFailure();
}

// After the events of closing, whose handlers still ask for the working file's name.
void forgetFiles(store::Document& document, bool keepWorkingFile) {
    engine::StoredSettings::dropEmbedded(document);
    if (keepWorkingFile)
        document.workingFile.clear();
    deleteWorkingFile(document);
    document.file.clear();
    document.zoneTemplate = {};
    document.styles = store::StyleSheet::standard();
}

} // namespace

HRESULT saveDocument(DocumentModel& model, const std::u16string& path) {
    const auto kept = model.shared_from_this();
    store::Document& document = model.data;
    model.fire(EN_BEGINSAVE);
    const HRESULT result = engine::writeDocumentFile(document, path, PS_SAVED) ? S_OK : lastFailure();
    if (SUCCEEDED(result)) {
        document.file = path;
        document.title = platform::splitPath(path).name;
        document.modified = false;
        for (const store::PageRef& page : store::PageList(document.pages))
            model.setState(*page, page->state | PS_SAVED);
        fire(model.root, ESN_ACT_SAVEKWY, EN_SAVEKWY_FILENAME, {{EP_SAVEKWY_FILENAME, path}});
    }
    model.fire(EN_ENDSAVE);
    return result;
}

HRESULT openDocument(DocumentModel& model, const std::u16string& path) {
    LLE_ERROR error = LLE_ERROR_DAMAGED;
    const auto loaded = engine::loadDocumentFile(path, error);
    if (!loaded)
        return error == LLE_ERROR_DAMAGED ? HM_E_DAMAGED : HRESULT_FROM_WIN32(ERROR_FILE_NOT_FOUND);
    store::Document &source = *loaded->document, &document = model.data;
    const bool unsaved = hasUnsavedPages(document);
    const bool prepared = !workingFileOf(source).empty() && loaded->embedded.save(source.workingFile);
    if (const HRESULT result = prepared ? writeUnsavedPages(document) : lastFailure(); FAILED(result)) {
        deleteWorkingFile(source);
        return result;
    }

    for (const store::PageRef& page : source.pages)
        page->id = {document.id, ++document.lastPageId};
    model.open(path, std::exchange(source.pages, {}), source.active, [&] {
        forgetFiles(document, unsaved);
        document.title = platform::splitPath(path).name;
        document.workingFile = source.workingFile;
        document.zoneTemplate = source.zoneTemplate;
        document.styles = source.styles;
        loaded->settings.applyTo(document);
    });
    return S_OK;
}

HRESULT closeDocument(DocumentModel& model) {
    const auto kept = model.shared_from_this();
    const bool unsaved = hasUnsavedPages(model.data);
    if (const HRESULT result = writeUnsavedPages(model.data); FAILED(result))
        return result;
    model.close();
    forgetFiles(model.data, unsaved);
    return S_OK;
}

HRESULT exportPages(const store::PageList& pages, const std::u16string& path, std::u16string_view converter) {
    const Converter* found = findConverter(converter);
    if (!found || path.empty())
        return E_INVALIDARG;
    store::PageList withText = pages;
    std::erase_if(withText, [](const store::PageRef& page) { return !page->text || !page->document; });
    if (withText.empty())
        return S_FALSE;
    const std::string bytes =
        engine::writeExport(withText, found->format, withText.front()->document->settingsId);
    return platform::replaceFile(path, std::as_bytes(std::span(bytes))) ? S_OK : lastFailure();
}

std::u16string exportExtension(std::u16string_view converter) {
    const Converter* found = findConverter(converter);
    return std::u16string(found ? found->extension : u"");
}

} // namespace HM
