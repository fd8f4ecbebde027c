// Every dialog and property page in every language: no text is cut off, no mnemonic is given twice.
// With LUMERIC_DIALOG_PICTURES set to a folder, each is also saved there as a picture.
#include "toolkit/framework/Dialogs.h"
#include "platform/dialogs/CommonDialog.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/dialogs/PropertySheet.h"
#include "platform/mfc/App.h"
#include "platform/mfc/View.h"
#include "platform/robot/Robot.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Static.h"
#include "tests/resources/Languages.h"
#include "toolkit/framework/dialogs/Choosers.h"
#include "toolkit/framework/dialogs/ConverterOptions.h"
#include "toolkit/framework/workflow/AssistantDialog.h"
#include "toolkit/framework/workflow/TemplateDialogs.h"

#include <algorithm>
#include <optional>

using namespace platform;

namespace {

// Where a control draws its text.
struct TextRoom {
    SIZE size;
    UINT format;
};

std::optional<TextRoom> roomOfLabel(DWORD style, SIZE size) {
    const DWORD kind = style & SS_TYPEMASK;
    if (kind > SS_RIGHT && kind != SS_SIMPLE && kind != SS_LEFTNOWORDWRAP)
        return {};
    const bool wraps = kind <= SS_RIGHT && !(style & (SS_CENTERIMAGE | SS_ELLIPSISMASK));
    return TextRoom{size,
                    DT_EXPANDTABS | (wraps ? DT_WORDBREAK : 0) | (style & SS_NOPREFIX ? DT_NOPREFIX : 0)};
}

std::optional<TextRoom> roomOfButton(DWORD style, SIZE size) {
    constexpr int pushMargins = 10, markAndGap = 18, groupIndents = 16;
    const DWORD kind = style & BS_TYPEMASK;
    if (kind == BS_OWNERDRAW || style & (BS_BITMAP | BS_ICON))
        return {};
    const bool pushes = kind == BS_PUSHBUTTON || kind == BS_DEFPUSHBUTTON || style & BS_PUSHLIKE;
    size.cx -= kind == BS_GROUPBOX ? groupIndents : pushes ? pushMargins : markAndGap;
    return TextRoom{size, style & BS_MULTILINE ? DT_WORDBREAK : DT_SINGLELINE};
}

std::optional<TextRoom> roomOf(Seen control) {
    const auto style = DWORD(GetWindowLongW(control, GWL_STYLE));
    if (sameText(control.className(), WC_STATICW))
        return roomOfLabel(style, control.size());
    return sameText(control.className(), WC_BUTTONW) ? roomOfButton(style, control.size()) : std::nullopt;
}

// By how much the control would have to be wider for all its text to be seen.
int missingPixels(Seen control, const TextRoom& room) {
    const Measure context(control, reinterpret_cast<HFONT>(SendMessageW(control, WM_GETFONT, 0, 0)));
    const std::u16string text = control.text();
    const int line = lineHeight(context);
    const int tallest =
        std::max(1, int(room.size.cy + 2) / line) * line; // the last line's leading may be cut
    const int unbroken = textSize(context, text, room.format & ~DT_WORDBREAK).cx;
    int needed = room.size.cx;
    for (; needed < unbroken; ++needed)
        if (const SIZE size = textSize(context, text, room.format, needed);
            size.cx <= needed && size.cy <= tallest)
            break;
    return needed - room.size.cx;
}

class Dialogs : public LanguageTest {
protected:
    void inspect(Seen dialog, const std::string& name) {
        std::vector<std::u16string> labels{dialog.text()}; // a page's tab may have a mnemonic
        int index = 0;
        for (HWND child = GetWindow(dialog, GW_CHILD); child;
             child = GetWindow(child, GW_HWNDNEXT), ++index) {
            const Seen control(child);
            const auto room = roomOf(control);
            if (!room)
                continue;
            if (const int missing = missingPixels(control, *room))
                ADD_FAILURE() << "dialog " << name << " " << inQuotes(dialog.text()) << ", control " << index
                              << ": " << inQuotes(control.text()) << " lacks " << missing << " pixels";
            if (GetWindowLongW(control, GWL_STYLE) & WS_VISIBLE && !(room->format & DT_NOPREFIX))
                labels.push_back(control.text());
        }
        expectDistinctMnemonics("dialog " + name, labels);
        if (const char* folder = std::getenv("LUMERIC_DIALOG_PICTURES")) {
            ShowWindow(dialog, SW_SHOW);
            robot.idle();
            savePng(*dialog.picture(), std::string(folder) + "/" + GetParam().code + "-" + name + ".png");
        }
    }

    // The next modal dialog is inspected and closed.
    void expect(ModalLoop::Kind kind, const std::string& name) {
        robot.next(kind, [this, name](Seen dialog) {
            inspect(dialog, name);
            const bool canCancel = GetDlgItem(dialog, IDCANCEL);
            canCancel ? robot.click(dialog.item(IDCANCEL)) : robot.key(VK_RETURN);
        });
    }

    Robot robot;
};

struct EmptyView final : CView {
    using CView::OnFilePrintPreview;
    void OnDraw(CDC*) override {}
    BOOL OnPreparePrinting(CPrintInfo* info) override {
        info->SetMaxPage(999);
        return DoPreparePrinting(info);
    }
};

struct NoOwner final : HM::AssistantDialog::Owner {
    HM::Texts resourceFiles(const HM::StepType&) override { return {}; }
    std::u16string chooseTemplate(HWND, const HM::StepType&, bool) override { return {}; }
    Saved save(HWND, const HM::WorkflowDefinition&) override { return Saved::Cancelled; }
};

} // namespace

TEST_P(Dialogs, OfTheLibraryShowAllTheirTexts) {
    const auto dialogs = language.dialogs();
    ASSERT_FALSE(dialogs.empty());
    for (auto [id, description] : dialogs) {
        description.style =
            (description.style & ~(WS_CHILD | WS_VISIBLE)) | WS_POPUP; // pages stand alone here
        const HWND dialog = createDialog(description, language.handle, nullptr, nullptr, 0);
        ASSERT_TRUE(dialog) << id;
        inspect(dialog, std::to_string(id));
        DestroyWindow(dialog);
    }
}

TEST_P(Dialogs, OfTheGroundShowAllTheirTexts) {
    for (const UINT buttons : {MB_OKCANCEL, MB_ABORTRETRYIGNORE, MB_YESNOCANCEL, MB_RETRYCANCEL}) {
        expect(Robot::MessageBox, "message-" + std::to_string(buttons));
        MessageBoxW(nullptr, u"?", nullptr, buttons);
    }

    WCHAR path[MAX_PATH] = {};
    OPENFILENAMEW file{.lStructSize = sizeof file, .lpstrFile = path, .nMaxFile = MAX_PATH};
    expect(Robot::File, "open");
    GetOpenFileNameW(&file);
    expect(Robot::File, "save");
    GetSaveFileNameW(&file);

    COLORREF custom[16] = {};
    CHOOSECOLORW colour{.lStructSize = sizeof colour, .lpCustColors = custom};
    expect(Robot::Colour, "colour");
    ChooseColorW(&colour);

    PRINTDLGW print{.lStructSize = sizeof print, .nMaxPage = 1};
    expect(Robot::Print, "print");
    PrintDlgW(&print);
    expect(Robot::Dialog, "preview");
    EmptyView().OnFilePrintPreview();

    const auto dialogs = language.dialogs();
    const auto child =
        std::ranges::find_if(dialogs, [](const auto& each) { return each.second.style & WS_CHILD; });
    const PROPSHEETPAGEW page{
        .dwSize = sizeof page, .hInstance = language.handle, .pszTemplate = MAKEINTRESOURCE(child->first)};
    const PROPSHEETHEADERW sheet{
        .dwSize = sizeof sheet, .dwFlags = PSH_PROPSHEETPAGE | PSH_HASHELP, .nPages = 1, .ppsp = &page};
    expect(Robot::Dialog, "sheet");
    PropertySheetW(&sheet);
}

TEST_P(Dialogs, OfTheToolkitShowAllTheirTexts) {
    expect(Robot::Dialog, "fonts");
    CComQIPtr<HM::IFontMapDlg>(HM::makeFontMapDialog())->Run();
    expect(Robot::Dialog, "folder");
    CComQIPtr<HM::IFolderDlg>(HM::makeFolderDialog())->Run();
    expect(Robot::Dialog, "enhancement");
    HM::createEnhancementTemplate(nullptr, u"");
    expect(Robot::Dialog, "converter");
    const CComQIPtr<HM::IExportOptions> options(HM::makeExportOptions(HM::CONVERTER_UTF8));
    CComQIPtr<HM::_IAdvConvOptionsDlg>(HM::makeConverterOptionsDialog())
        ->ShowNew(options.p, nullptr, nullptr);

    for (const HM::StepType& type : HM::stepTypes()) {
        if (type.code == HM::WF_NOTINSTALLED && type.id != HM::STEPTYPE_SendInMail) // these all look alike
            continue;
        NoOwner owner;
        HM::WorkflowDefinition workflow{u"Letters", {{&type}}};
        expect(Robot::Dialog, std::string("assistant-") + type.key);
        HM::AssistantDialog(owner, workflow, {&type}, HM::EDIT_DENY_NONE).show(nullptr, 0);
    }
}

INSTANTIATE_TEST_SUITE_P(, Dialogs, testing::ValuesIn(languages), testing::PrintToStringParamName());
