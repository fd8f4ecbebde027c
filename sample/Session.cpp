/*
 * Creates the application, gives it the remembered choices and keeps the active document together
 * with that document's workflow. Menu actions go to this one workflow: a step or a file is
 * selected, its input or parameters are set, and Execute starts it. Choices such as language,
 * fonts and export format are written to the settings and also passed on to the running
 * application. Whenever another document becomes active, Follow has to be called, or the actions
 * would still reach the former one.
 */
#include "sample/Session.h"

#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "sample/Dialogs.h"
#include "sample/KeptChoices.h"
#include "sample/Layout.h"
#include "sample/ReadingLanguages.h"
#include "sample/Settings.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/host/Converter.h"
#include "toolkit/host/Documents.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/host/RunRecord.h"
#include "toolkit/host/WorkflowRun.h"
#include "toolkit/kernel/Languages.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/support/CompoundFile.h"

#include <algorithm>

namespace {

// Values are stored under these names, so a changed name would lose what was remembered under the
// old one.
constexpr LPCWSTR languageSetting = u"Language", exportSetting = u"ExportFormat", fontsSetting = u"Fonts";
constexpr SIZE thumbnailSize{140, 160};

} // namespace

// The order matters: the property store is needed by the lines after it, and the fonts are set
// under 0, where new documents take their settings from. NewDocument comes last and fills
// `document` and `workflow`, which the other methods use without a test. Saved values are found
// here if OpenSettings has run before.
Session::Session() : application(CreateHostApplication()) {
    CComPtr<IUnknown> root;
    CComQIPtr<IRootAccess>(application)->GetRoot(&root);
    CComQIPtr<HM::IHollowmere>(root)->GetPropertyStore(&properties);
    properties->PutString(HM::PROP_APPNAME, programName);
    properties->PutString(PROP_DEFAULTCONVERTER, ExportFormat());
    SetUserLanguage(application, ReadSetting(languageSetting, LANGUAGE_ENGLISH));
    KernelSetFontNames(0, FontNames());
    UseKeptLanguages();
    RestoreChoices(application);
    NewDocument();
}

void Session::NewDocument() {
    std::u16string title;
    // The title is captured by reference, so each round of the loop tests the newest one.
    const auto hasTitle = [&](IHDocument* other) { // now, or for other pages than its file's
        const store::Document& data = StoreOf(other)->data;
        return data.title == title || data.hostTitle == title;
    };
    // The counter goes on rising and passes over titles in use: after two documents, with a loaded
    // "Document 3" open, the next one is "Document 4". The number of a closed document isn't used
    // again.
    do
        title = platform::format(platform::tr(u"Document %d"), {++documentsMade});
    while (std::ranges::any_of(Documents(), hasTitle));
    AddDocument(title);
}

CComPtr<IHDocument> Session::AddDocument(const std::u16string& title) {
    CComPtr<IDispatch> added;
    // On failure the former document stays active and followed.
    if (FAILED(CComQIPtr<IDocuments>(application)->Add(&added)))
        return nullptr;
    const CComQIPtr<IHDocument> made(added);
    made->put_Title(CComBSTR(title.c_str()));
    made->put_Active(VARIANT_TRUE);
    Follow(made);
    return made.p;
}

void Session::Follow(IHDocument* active) {
    document = active;
    workflow = WorkflowOf(document);
    // Controls make documents too, such as the editor, which keeps copies from before a redaction.
    const SIZE size{platform::onThisScreen(thumbnailSize.cx), platform::onThisScreen(thumbnailSize.cy)};
    // The width alone tells whether the size has been set, so coming back to a document doesn't
    // set its thumbnails again.
    if (const auto model = StoreOf(document); model->data.thumbnailSize.cx != size.cx)
        model->setThumbnails(size, RGB(255, 255, 255));
}

std::vector<CComPtr<IHDocument>> Session::Documents() const {
    const CComQIPtr<IDocuments> collection(application);
    std::vector<CComPtr<IHDocument>> all;
    // The number of documents found so far is the next index, and the first failing index ends the
    // list. The item is released after each round because get_Item needs an empty pointer to write
    // to. The result holds its own references, so it stays usable while the collection changes.
    for (CComPtr<IDispatch> item; SUCCEEDED(collection->get_Item(LONG(all.size()), &item)); item.Release())
        all.push_back(CComQIPtr<IHDocument>(item));
    return all;
}

void Session::setProperty(const char* name, LONG value) {
    // Setting a property that doesn't exist yet doesn't give S_OK, so it is added then.
    if (properties->SetLong(name, value) != S_OK)
        properties->AddLong(name, value);
}

void Session::SetWindow(HWND window) {
    setProperty(HM::PROP_APPWINDOW, LONG(reinterpret_cast<intptr_t>(window)));
}

LONG Session::Language() const {
    LONG language = LANGUAGE_ENGLISH;
    // Read from the application and not from the settings, so that a suggested language shows up
    // too.
    properties->GetLong(HM::PROP_UILANGUAGE, &language);
    return language;
}

void Session::SetLanguage(LONG language) {
    WriteSetting(languageSetting, language);
    SetUserLanguage(application, language);
}

void Session::SuggestLanguage(LONG language) {
    // LANGUAGE_NONE serves as the mark for no stored choice. The suggestion itself isn't stored,
    // so a later one can still replace it.
    if (ReadSetting(languageSetting, LANGUAGE_NONE) == LANGUAGE_NONE)
        SetUserLanguage(application, language);
}

CComBSTR Session::ExportFormat() const { return ReadTextSetting(exportSetting, HM::CONVERTER_UTF8).c_str(); }

void Session::SetExportFormat(LPCWSTR converter) {
    WriteTextSetting(exportSetting, converter);
    properties->PutString(PROP_DEFAULTCONVERTER, converter);
}

CComBSTR Session::FontNames() const { return ReadTextSetting(fontsSetting).c_str(); }

void Session::SetFontNames(LPCWSTR names) {
    WriteTextSetting(fontsSetting, names);
    KernelSetFontNames(0, names); // for the documents to come
    // Open documents have settings of their own, which the call for 0 doesn't reach.
    for (const auto& each : Documents())
        if (LONG settings = 0; SUCCEEDED(each->GetSettingsId(&settings)))
            KernelSetFontNames(settings, names);
}

void Session::Run(LONG step, LONG pages, const char* option) {
    if (FAILED(workflow->SelectStep(step, nullptr, nullptr)))
        return;
    workflow->ClearParams(); // a control may have left the order to read recognised pages again
    if (option)
        workflow->SetParam(CComBSTR(CString(option)), CComVariant(true), 0);
    workflow->SelectPages(pages, 0);
    workflow->Execute(EXECUTE);
    // The option is meant for this run alone and mustn't carry over to the next.
    workflow->ClearParams();
}

bool IsDocumentFile(const std::u16string& path) {
    return platform::sameText(platform::splitPath(path).extension, HM::DOCUMENT_EXTENSION) ||
           toolkit::isCompoundFile(path);
}

void Session::Load(const std::vector<std::u16string>& paths, LONG how) {
    // A document file is opened just when it comes alone. Given together with a picture, it goes
    // to the load step like the rest of the list. The two steps take their input in different
    // arguments of SetInput.
    if (paths.size() == 1 && IsDocumentFile(paths[0])) {
        workflow->SelectStep(STEP_OPEN, nullptr, nullptr);
        workflow->SetInput(CComVariant(), CComVariant(paths[0].c_str()));
    } else {
        workflow->SelectStep(STEP_LOAD, nullptr, nullptr);
        workflow->SetInput(PathList(paths), CComVariant());
    }
    workflow->Execute(how);
}

void Session::RunFile(LPCWSTR path) {
    workflow->ClearParams(); // those of the last built-in run would override the file's settings
    if (SUCCEEDED(workflow->Load(CComBSTR(path), 0)))
        workflow->Execute(EXECUTE);
}

void Session::Stop() { workflow->Stop(); }

bool Session::EndScans() {
    bool hasNewPages = false;
    for (const auto& each : Documents())
        if (const auto run = RunOf(each).run)
            hasNewPages |= run->endScanning();
    return hasNewPages;
}

bool Session::IsRunning() const {
    VARIANT_BOOL running = VARIANT_FALSE;
    workflow->IsRunning(&running);
    return running != VARIANT_FALSE;
}

bool Session::HasPages() const {
    CComPtr<IPages> pages;
    LONG count = 0;
    return SUCCEEDED(document->GetPages(&pages)) && SUCCEEDED(pages->get_Count(&count)) && count > 0;
}

void Session::SelectPageOnView() {
    const auto model = StoreOf(document);
    const store::PageRef onView = model->data.at(model->data.active);
    const store::PageList selected = model->selected();
    // With no page or several pages selected, the selection is left as it is. The same goes for a
    // view without a page.
    if (!onView || selected.size() != 1 || selected[0] == onView)
        return;
    // Just the selection bit changes, and the other state bits of both pages are kept.
    model->setState(*selected[0], selected[0]->state & ~HM::PS_SELECTED);
    model->setState(*onView, onView->state | HM::PS_SELECTED);
}
