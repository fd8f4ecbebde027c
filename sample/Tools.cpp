#include "sample/Tools.h"

#include "controls/auxiliary/AuxiliaryTypes.h"
#include "controls/scanner/SpcTypes.h"
#include "platform/com/Clipboard.h"
#include "platform/com/Connect.h"
#include "platform/com/Streams.h"
#include "platform/core/Files.h"
#include "platform/dialogs/MessageBox.h"
#include "sample/Panes.h"
#include "sample/Settings.h"
#include "toolkit/framework/Dialogs.h"
#include "toolkit/host/Converter.h"
#include "toolkit/host/Engine.h"
#include "toolkit/host/SimulatedScanner.h"
#include "toolkit/store/PictureFile.h"

#include <filesystem>
#include <set>

namespace {

constexpr LPCWSTR scannerSetting = u"Lumeric.Spc";

LONG_PTR handleOf(HWND window) { return reinterpret_cast<LONG_PTR>(window); }

template <class Interface>
CComPtr<Interface> create(REFCLSID clsid) {
    CComPtr<Interface> control;
    control.CoCreateInstance(clsid);
    return control;
}

CComPtr<ISpc> scannerControl() {
    const auto control = create<ISpc>(CLSID_Spc);
    if (const std::vector<uint8_t> saved = ReadBytesSetting(scannerSetting); !saved.empty())
        CComQIPtr<IPersistStreamInit>(control)->Load(platform::makeStream(saved));
    return control;
}

class CharacterCopier : public platform::Object<ICscEvents> {
public:
    explicit CharacterCopier(HWND window) : window(window) {}

    HRESULT CharacterSelected(SHORT Char) override {
        const WCHAR text[] = {WCHAR(Char), 0};
        if (!OpenClipboard(window))
            return E_FAIL;
        const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE, sizeof text);
        std::ranges::copy(text, static_cast<WCHAR*>(GlobalLock(memory)));
        GlobalUnlock(memory);
        EmptyClipboard();
        SetClipboardData(CF_UNICODETEXT, memory);
        CloseClipboard();
        SetWindowTextW(window, (std::u16string(u"Characters: copied ") + text).c_str());
        return S_OK;
    }

private:
    const HWND window;
};

} // namespace

void ShowScannerSettings(HWND owner, Session& session) {
    const auto control = scannerControl();
    if (SUCCEEDED(control->Attach(ScannerOf(session.application).identity())))
        control->ShowCtrl(handleOf(owner));
}

void ShowScannerProperties(HWND owner) {
    const auto control = scannerControl();
    ShowPropertyPages(owner, u"Scanner Window", control);
    SaveControl(scannerSetting, control);
}

void PutPaperOnScanner(HWND owner, Session& session) {
    const auto control = create<IBff>(CLSID_Bff);
    CComBSTR folder;
    control->Attach(session.application);
    control->SetFilters(CComBSTR(u"*.png;*.jpg;*.jpeg;*.tif;*.tiff;*.bmp"));
    if (control->ShowCtrl(handleOf(owner), &folder) != S_OK)
        return;
    std::error_code ignored;
    const std::filesystem::directory_iterator entries(platform::nativePath(folder.m_str), ignored);
    std::vector<std::shared_ptr<store::Picture>> paper;
    for (const std::filesystem::path& file : std::set<std::filesystem::path>(entries, {}))
        for (const auto& picture : store::loadPictures(platform::fromUtf8(file.string())).pictures)
            paper.push_back(picture);
    if (paper.empty())
        MessageBoxW(owner, u"This folder holds no pictures.", u"Lumeric", MB_OK | MB_ICONEXCLAMATION);
    else
        ScannerOf(session.application).paper = std::move(paper);
}

void ChooseExportFormat(HWND owner, Session& session) {
    CComPtr<IUnknown> factory, converter, options;
    CComQIPtr<IEngine>(session.application)->GetConverterFactory(&factory);
    CComQIPtr<IConverterFactory>(factory)->Create(CComVariant(session.exportFormat), &converter);
    const auto control = create<ICmc>(CLSID_Cmc);
    if (FAILED(control->Attach(converter)) || control->ShowCtrl(handleOf(owner)) != S_OK)
        return;
    CComPtr<HM::IConverterDescription> description;
    CComQIPtr<IConverterOptions>(converter)->GetOptions(&options);
    CComQIPtr<HM::IExportOptions>(options)->GetDescription(&description);
    session.exportFormat.Empty();
    description->GetName(&session.exportFormat);
}

void ChooseFonts(HWND owner, Session& session) {
    const auto control = create<IFmc>(CLSID_Fmc);
    control->Attach(session.application);
    control->put_OCRFontNames(session.fontNames);
    control->ShowCtrl(handleOf(owner));
    session.fontNames.Empty();
    control->get_OCRFontNames(&session.fontNames);
}

// The window goes with its owner, or when it is closed.
void ShowCharacters(HWND owner, Session& session) {
    RECT place;
    GetWindowRect(owner, &place);
    place = {place.left + 120, place.top + 120, place.left + 520, place.top + 290};
    CAxWindow window;
    window.Create(owner, place, nullptr, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_VISIBLE,
                  WS_EX_TOOLWINDOW);
    CComPtr<ICsc> control;
    if (FAILED(window.CreateControl(u"Lumeric.Csc")) || FAILED(window.QueryControl(&control)))
        return;
    window.SetWindowText(u"Characters");
    control->Attach(session.document);
    DWORD cookie = 0;
    AtlAdvise(control, platform::make<CharacterCopier>(window), IID_ICscEvents, &cookie);
}
