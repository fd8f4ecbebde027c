/*
 * Opens the toolkit's controls as dialogs for the menus and carries their results back to the
 * session, the scanner or the settings. The usual path is to create a control, attach it to what
 * it works on, show it and then read the choice from it. The scanner control also gets its saved
 * properties when it is created. The character window differs: it stays open beside the main
 * window and reports through events.
 */
#include "sample/Tools.h"

#include "controls/auxiliary/AuxiliaryTypes.h"
#include "controls/scanner/SpcTypes.h"
#include "platform/com/Connect.h"
#include "platform/core/Files.h"
#include "platform/core/Translation.h"
#include "platform/core/Unicode.h"
#include "platform/widgets/ClipboardText.h"
#include "sample/Dialogs.h"
#include "sample/Settings.h"
#include "toolkit/framework/Dialogs.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/Converter.h"
#include "toolkit/host/Engine.h"
#include "toolkit/store/PictureFile.h"

#include <algorithm>
#include <filesystem>

using platform::tr;

namespace {

constexpr LPCWSTR scannerSetting = u"Lumeric.Spc";

LONG_PTR handleOf(HWND window) { return reinterpret_cast<LONG_PTR>(window); }

template <class Interface>
CComPtr<Interface> create(REFCLSID clsid) {
    CComPtr<Interface> control;
    control.CoCreateInstance(clsid);
    return control;
}

// Each call makes a new control with the saved properties. Changes to it are lost unless the
// caller saves them, as ShowScannerProperties does.
CComPtr<ISpc> scannerControl() {
    const auto control = create<ISpc>(CLSID_Spc);
    LoadControl(scannerSetting, control);
    return control;
}

// Receives the events of the character control. The window is the floating one, whose title
// confirms what has been copied.
class CharacterCopier : public platform::Object<ICscEvents> {
public:
    explicit CharacterCopier(HWND window) : window(window) {}

    HRESULT CharacterSelected(SHORT Char) override {
        // The character arrives as a signed number, and the cast restores codes above 0x7FFF:
        // -1279 becomes 0xFB01. The zero ends the string.
        const WCHAR text[] = {WCHAR(Char), 0};
        if (platform::copyText(window, text))
            SetWindowTextW(window, platform::format(tr(u"Copied: %s"), {text}).c_str());
        return S_OK;
    }

private:
    const HWND window;
};

} // namespace

void ChooseScanner(HWND owner, Session& session) { ScannerOf(session.application).RunWizard(nullptr, owner); }

void ShowScannerSettings(HWND owner, Session& session) {
    const auto control = scannerControl();
    // The settings belong to the chosen scanner, so nothing is shown if the control can't be
    // attached to it.
    if (SUCCEEDED(control->Attach(ScannerOf(session.application).identity())))
        control->ShowCtrl(handleOf(owner));
}

void ShowScannerProperties(HWND owner) {
    const auto control = scannerControl();
    ShowPropertyPages(owner, tr(u"Scanner Control"), control);
    SaveControl(scannerSetting, control);
}

std::vector<std::shared_ptr<store::Picture>> PaperIn(const std::u16string& folder) {
    std::error_code ignored;
    std::vector<std::u16string> files;
    // A folder that can't be opened gives an empty list, because the error goes into `ignored`
    // instead of being thrown.
    for (const auto& entry : std::filesystem::directory_iterator(platform::nativePath(folder), ignored))
        files.push_back(platform::fromNativePath(entry.path().string()));
    // A directory is listed in no particular order, so without sorting the sheets could come out
    // shuffled.
    std::ranges::sort(files, [](const auto& one, const auto& other) {
        return platform::collateNumbers(one, other) < 0; // as Load Files takes them
    });
    std::vector<std::shared_ptr<store::Picture>> paper;
    for (const std::u16string& file : files)
        for (const auto& picture : store::loadPictures(file).pictures)
            paper.push_back(picture);
    return paper;
}

bool IsScannerSimulated(const Session& session) { return !ScannerOf(session.application).device(); }

void PutPaperOnScanner(HWND owner, Session& session) {
    const auto control = create<IBff>(CLSID_Bff);
    CComBSTR folder;
    control->Attach(session.application);
    control->SetFilters(CComBSTR(u"*.png;*.jpg;*.jpeg;*.tif;*.tiff;*.bmp"));
    // Compared with S_OK because other success codes mean that no folder was chosen, and SUCCEEDED
    // would let them pass.
    if (control->ShowCtrl(handleOf(owner), &folder) != S_OK)
        return;
    auto paper = PaperIn(folder.m_str);
    // A folder without pictures leaves the paper that was there before.
    if (paper.empty())
        Tell(owner, tr(u"This folder holds no pictures."));
    else
        ScannerOf(session.application).paper = std::move(paper);
}

void ChooseExportFormat(HWND owner, Session& session) {
    CComPtr<IUnknown> factory, converter, options;
    CComQIPtr<IEngine>(session.application)->GetConverterFactory(&factory);
    // The dialog works on a converter made for the present format, so it opens with that choice.
    // What the person picks is read back from the same converter, by way of its options and their
    // description.
    CComQIPtr<IConverterFactory>(factory)->Create(CComVariant(session.ExportFormat()), &converter);
    const auto control = create<ICmc>(CLSID_Cmc);
    if (FAILED(control->Attach(converter)) || control->ShowCtrl(handleOf(owner)) != S_OK)
        return;
    CComPtr<HM::IConverterDescription> description;
    CComQIPtr<IConverterOptions>(converter)->GetOptions(&options);
    CComQIPtr<HM::IExportOptions>(options)->GetDescription(&description);
    if (CComBSTR name; SUCCEEDED(description->GetName(&name)))
        session.SetExportFormat(name);
}

void ChooseFonts(HWND owner, Session& session) {
    const auto control = create<IFmc>(CLSID_Fmc);
    control->Attach(session.application);
    control->put_OCRFontNames(session.FontNames());
    control->ShowCtrl(handleOf(owner));
    // The control holds the names, so they are fetched from it after the dialog has closed.
    if (CComBSTR names; SUCCEEDED(control->get_OCRFontNames(&names)))
        session.SetFontNames(names);
}

void ShowCharacters(HWND owner, Session& session, CAxWindow& window) {
    // The command is a switch: a second call closes the window. The caller keeps `window` between
    // calls, as its handle tells which turn it is.
    if (window.IsWindow()) {
        window.DestroyWindow();
        return;
    }
    window.m_hWnd = ShowFloatingControl(owner, tr(u"Characters"), u"Lumeric.Csc", {400, 170});
    CComPtr<ICsc> control;
    if (FAILED(window.QueryControl(&control)))
        return;
    // The control is tied to the document that is active now. Nothing here moves it to another one
    // later.
    control->Attach(session.document);
    DWORD cookie = 0;
    // The connection holds a reference to the copier and so keeps it alive. The cookie isn't kept,
    // so the connection lasts as long as the control.
    AtlAdvise(control, platform::make<CharacterCopier>(window), IID_ICscEvents, &cookie);
}
