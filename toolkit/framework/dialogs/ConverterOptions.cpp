/*
 * Lets the user pick an export format from radio buttons and turns the choice into the name of a
 * converter. OptionsWindow edits a string that its caller owns, and writes to it only on OK.
 * ShowAttached hands it the string inside the caller's options object, so that object itself
 * changes. ShowNew works on a copy and wraps the outcome in a new object, which GetOptions gives
 * out afterwards.
 */
#include "toolkit/framework/dialogs/ConverterOptions.h"

#include "platform/core/Translation.h"
#include "platform/dialogs/SharedDialog.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "toolkit/framework/ExportFormats.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

using platform::tr;
using platform::translatable;

namespace HM {
namespace {

// OptionsDialog finds this class by dynamic_cast to reach `converter`, so any other implementation
// of IExportOptions is refused with E_INVALIDARG. One object answers for both interfaces.
class ExportOptions : public platform::Object<IExportOptions, IConverterDescription> {
public:
    explicit ExportOptions(std::u16string converter) : converter(std::move(converter)) {}
    std::u16string converter;

    HRESULT GetDescription(IConverterDescription** description) override {
        return QueryInterface(description);
    }
    HRESULT GetName(BSTR* name) override { return toolkit::giveText(name, converter); }
};

// The button of format i has the id 100 + i, which begin() and command() use to get from a format
// to its button.
constexpr int firstChoice = 100; // the button of the first format

class OptionsWindow : platform::SharedDialog {
public:
    // Returns IDOK with `converter` changed, or IDCANCEL.
    int ask(HWND owner, const WCHAR* title, std::u16string& converter) {
        // The pointer is used by begin() and command() while run() is active, so the caller's
        // string must live until ask() returns.
        chosen = &converter;
        Description description{
            title, 220, 110, {{IDC_STATIC, WC_BUTTONW, tr(u"File format"), BS_GROUPBOX, 7, 7, 206, 76}}};
        // WS_GROUP on the first button starts the radio group and WS_GROUP on OK ends it, which
        // keeps the arrow keys among the formats. The frame ends at 7 + 76 = 83: the fifth button
        // covers 67 to 77 and fits, a sixth would reach 89.
        for (int i = 0; i < int(formats.size()); ++i)
            description.rows.push_back({firstChoice + i, WC_BUTTONW, tr(formats[i].label),
                                        DWORD(BS_AUTORADIOBUTTON | (i ? 0 : WS_GROUP)), 15, 19 + 12 * i, 190,
                                        10});
        description.rows.push_back(
            {IDOK, WC_BUTTONW, tr(u"OK"), BS_DEFPUSHBUTTON | WS_TABSTOP | WS_GROUP, 109, 89, 50, 14});
        description.rows.push_back({IDCANCEL, WC_BUTTONW, tr(u"Cancel"), WS_TABSTOP, 163, 89, 50, 14});
        return run(owner, platform::ModalLoop::Kind::Dialog, description) == IDOK ? IDOK : IDCANCEL;
    }

private:
    HWND begin() override {
        // A converter that no format has leaves the first button checked.
        int current = firstChoice;
        for (int i = 0; i < int(formats.size()); ++i)
            if (*chosen == formats[i].converter)
                current = firstChoice + i;
        CheckDlgButton(dialog, current, BST_CHECKED);
        return item(current);
    }
    void command(int id, UINT) override {
        // The string is written before end(), because ask() returns to a caller that reads it at
        // once. Cancel leaves it as it was.
        for (int i = 0; i < int(formats.size()); ++i)
            if (id == IDOK && checked(firstChoice + i))
                *chosen = formats[i].converter;
        if (id == IDOK || id == IDCANCEL)
            end(id);
    }

    const std::span<const ExportFormat> formats = exportFormats();
    std::u16string* chosen = nullptr;
};

class OptionsDialog : public platform::Object<_IAdvConvOptionsDlg> {
public:
    HRESULT ShowAttached(LONG, IP<IHollowmere>, IP<IExportOptions> options, IP<ILanguageUser>, HWND owner,
                         LONG, LONG* button) override {
        TOOLKIT_CALL("HM::_IAdvConvOptionsDlg::ShowAttached");
        auto* const own = dynamic_cast<ExportOptions*>(options.get());
        // The button that closed the window comes back through `button`, for Cancel too.
        return own && button
                   ? toolkit::give(button, OptionsWindow().ask(owner, tr(u"Export Format"), own->converter))
                   : E_INVALIDARG;
    }
    HRESULT ShowNew(IP<IExportOptions> options, IP<ILanguageUser>, HWND owner) override {
        const auto* const model = dynamic_cast<ExportOptions*>(options.get());
        if (!model)
            return E_INVALIDARG;
        std::u16string converter = model->converter;
        if (OptionsWindow().ask(owner, tr(u"New Converter"), converter) != IDOK)
            return S_FALSE;
        // Replaced only after OK, so a later run that is cancelled leaves the earlier options for
        // GetOptions.
        chosen = makeExportOptions(converter);
        return S_OK;
    }
    HRESULT GetOptions(IUnknown** options) override { return chosen ? chosen.CopyTo(options) : E_FAIL; }

private:
    CComPtr<IUnknown> chosen;
};

// The framework's dialogs follow the language of the controls by themselves.
struct LanguageUser : platform::Object<ILanguageUser> {
    HRESULT SetLanguage(LONG) override { return S_OK; }
};

} // namespace

CComPtr<IUnknown> makeExportOptions(std::u16string converter) {
    return (new ExportOptions(std::move(converter)))->identity();
}
CComPtr<IUnknown> makeConverterOptionsDialog() { return new OptionsDialog; }
CComPtr<IUnknown> makeLanguageUser() { return new LanguageUser; }

} // namespace HM
