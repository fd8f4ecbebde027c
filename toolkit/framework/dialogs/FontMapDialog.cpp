/*
 * Moves font names between a list of installed fonts and a list of chosen ones. `chosen` is what
 * the user edits, and show() derives `others` from it as the installed fonts that aren't chosen.
 * The list boxes only mirror these vectors: command() changes `chosen` and then calls show(),
 * which rebuilds `others` and both lists. SetNames fills `chosen` before the run, and OK joins it
 * with ';' into `result`.
 */
#include "platform/core/Translation.h"
#include "platform/gdi/Font.h"
#include "platform/user/Input.h"
#include "platform/user/Paint.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Static.h"
#include "toolkit/framework/dialogs/Chooser.h"
#include "toolkit/framework/dialogs/Choosers.h"
#include "toolkit/support/NotifyHandler.h"

#include <algorithm>
#include <set>

using platform::tr;

namespace HM {
namespace {

enum : int { InstalledList = 100, ChosenList, AddButton, RemoveButton, AddAllButton, RemoveAllButton };

constexpr int helpCode = 0x69;
constexpr DWORD dialogTopic = 5340;
// clang-format off
constexpr DWORD controlTopics[] = {
    InstalledList, 5341, ChosenList, 5342, AddButton, 5343, RemoveButton, 5344,
    AddAllButton, 5345, RemoveAllButton, 5346, IDOK, 5347, IDCANCEL, 5348, 0, 0};
// clang-format on

UINT_PTR askForHelp(HWND dialog, UINT message, WPARAM, LPARAM lParam) {
    // FALSE leaves every other message to the dialog's normal handling.
    if (message != WM_HELP)
        return FALSE;
    CNotifyHandler& hub = CNotifyHandler::GetInstance();
    // F1 alone asks for the topic of the whole dialog. Shift+F1, or a help request made without F1
    // being down, asks for the topic of the control in HELPINFO, which is looked up in the pairs
    // of controlTopics.
    if (GetKeyState(VK_F1) < 0 && GetKeyState(VK_SHIFT) >= 0)
        hub.Notify(NOTIFY_HELP, helpCode, dialog, HH_HELP_CONTEXT, dialogTopic);
    else
        hub.Notify(NOTIFY_HELP, helpCode, static_cast<HWND>(reinterpret_cast<HELPINFO*>(lParam)->hItemHandle),
                   HH_TP_HELP_WM_HELP, reinterpret_cast<DWORD_PTR>(controlTopics));
    return TRUE;
}

// The set sorts the names and drops repeats, since a family may be reported once for each
// character set it supports.
std::set<std::u16string> installedFaces() {
    std::set<std::u16string> faces;
    LOGFONTW any{};
    // With an empty face name this character set enumerates all families in all character sets.
    any.lfCharSet = DEFAULT_CHARSET;
    const HDC screen = GetDC(nullptr);
    EnumFontFamiliesExW(
        screen, &any,
        [](const LOGFONTW* font, const TEXTMETRICW*, DWORD type, LPARAM data) {
            if (type != RASTER_FONTTYPE)
                reinterpret_cast<std::set<std::u16string>*>(data)->insert(font->lfFaceName);
            // Zero would stop the enumeration.
            return 1;
        },
        reinterpret_cast<LPARAM>(&faces), 0);
    ReleaseDC(nullptr, screen);
    return faces;
}

class FontMapDialog : public Chooser<IFontMapDlg> {
public:
    HRESULT SetNames(BSTR names) override {
        result = names ? std::optional<std::u16string>(names) : std::nullopt; // stays after Cancel
        // Names that aren't installed are kept too: they appear in the chosen list and are written
        // back on OK.
        chosen = split(names);
        return S_OK;
    }

private:
    Description describe() const override {
        constexpr DWORD list = LBS_NOTIFY | WS_BORDER | WS_VSCROLL | WS_TABSTOP;
        return {tr(u"Fonts"),
                364,
                150,
                {{IDC_STATIC, WC_STATICW, tr(u"&Installed fonts:"), 0, 7, 7, 132, 8},
                 {InstalledList, WC_LISTBOXW, u"", list, 7, 18, 132, 104},
                 {AddButton, WC_BUTTONW, tr(u"&Add"), WS_TABSTOP, 145, 18, 74, 14},
                 {AddAllButton, WC_BUTTONW, tr(u"Add A&ll"), WS_TABSTOP, 145, 36, 74, 14},
                 {RemoveButton, WC_BUTTONW, tr(u"&Remove"), WS_TABSTOP, 145, 60, 74, 14},
                 {RemoveAllButton, WC_BUTTONW, tr(u"Re&move All"), WS_TABSTOP, 145, 78, 74, 14},
                 {IDC_STATIC, WC_STATICW, tr(u"&Fonts for recognized text:"), 0, 225, 7, 132, 8},
                 {ChosenList, WC_LISTBOXW, u"", list, 225, 18, 132, 104},
                 {IDOK, WC_BUTTONW, tr(u"OK"), BS_DEFPUSHBUTTON | WS_TABSTOP, 253, 129, 50, 14},
                 {IDCANCEL, WC_BUTTONW, tr(u"Cancel"), WS_TABSTOP, 307, 129, 50, 14}},
                askForHelp};
    }

    HWND begin() override {
        show();
        return item(InstalledList);
    }

    void show() {
        others.clear();
        // Read again on each call, so a font installed while the dialog is open appears after the
        // next change.
        for (const std::u16string& face : installedFaces())
            if (std::ranges::find(chosen, face) == chosen.end())
                others.push_back(face);
        for (const auto& [id, rows] : {std::pair(InstalledList, &others), {ChosenList, &chosen}}) {
            // The row must be read before fillList empties the list. Keeping its number lets
            // repeated clicks on Add or Remove work down the list. If row 4 of five is removed,
            // min(4, 3) selects row 3; in an empty list the result is -1, which selects nothing.
            const int row = std::max(selectedRow(id), 0);
            fillList(id, *rows);
            send(id, LB_SETCURSEL, WPARAM(std::min(row, int(rows->size()) - 1)));
        }
    }

    void command(int id, UINT code) override {
        if (id == IDOK) {
            // Starts from an empty text, so OK with no fonts returns "" and not a failure. "Arial"
            // and "Symbol" become "Arial;Symbol".
            result.emplace();
            for (const std::u16string& face : chosen)
                *result += (result->empty() ? u"" : u";") + face;
        }
        if (id == IDOK || id == IDCANCEL)
            return end(id);
        const bool twice = code == LBN_DBLCLK;
        // A double click does the same as the button. Without a selected row neither branch
        // applies and the function returns.
        if ((id == AddButton || (id == InstalledList && twice)) && selectedRow(InstalledList) >= 0)
            chosen.push_back(others[size_t(selectedRow(InstalledList))]);
        else if ((id == RemoveButton || (id == ChosenList && twice)) && selectedRow(ChosenList) >= 0)
            chosen.erase(chosen.begin() + selectedRow(ChosenList));
        else if (id == AddAllButton)
            chosen.insert(chosen.end(), others.begin(), others.end());
        else if (id == RemoveAllButton)
            chosen.clear();
        else
            return;
        // Reached only after a branch has changed `chosen`. Plain selection changes return before
        // it, otherwise each click would refill the lists.
        show();
    }

    std::vector<std::u16string> chosen, others;
};

} // namespace

CComPtr<IUnknown> makeFontMapDialog() { return (new FontMapDialog)->identity(); }

} // namespace HM
