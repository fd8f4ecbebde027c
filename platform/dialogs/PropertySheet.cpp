// Property sheets: the frame with its tabs and buttons, and the order in which pages are shown, left and
// applied.
#include "platform/dialogs/PropertySheet.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/DialogState.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/Resource.h"
#include "platform/user/ScreenPlace.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Tab.h"

#include <algorithm>

namespace platform {
namespace {

constexpr int tabId = AFX_IDC_TAB_CONTROL, applyId = ID_APPLY_NOW, helpId = IDHELP;
constexpr int margin = 7;
constexpr int buttonGap = 6;

// The address of description is given to the page's callback and, with WM_INITDIALOG, to its
// dialog procedure, so a Page has to stay in place while its sheet runs; the shared_ptr sees to
// that.
struct Page {
    PROPSHEETPAGEW description{};
    DialogTemplate content;
    std::u16string title;
    HWND window = nullptr; // from its first showing on
    bool changed = false;
};

HandleTable<Page>& pageTable() {
    static auto& table = lasting<HandleTable<Page>>(sheetPageHandles);
    return table;
}

std::u16string textOf(LPCWSTR text, HINSTANCE module) {
    // Null has to be tested first, because IS_INTRESOURCE is true for it as well and would look up
    // string 0.
    if (!text)
        return {};
    return IS_INTRESOURCE(text) ? findText(module, resourceId(text)) : text;
}

// Returns null when there is no template to build from; runSheet drops such pages. The template is
// copied, so the style changes below don't touch the caller's.
std::shared_ptr<Page> makePage(const PROPSHEETPAGEW& description) {
    const auto page = std::make_shared<Page>();
    page->description = description;
    if (description.dwFlags & PSP_DLGINDIRECT) {
        if (!description.pResource)
            return nullptr;
        page->content = *description.pResource;
    } else if (auto content = findDialog(description.hInstance, resourceId(description.pszTemplate))) {
        page->content = std::move(*content);
    } else {
        return nullptr;
    }
    // Taken before the template's title is cleared below, since the tab may need it.
    page->title = description.dwFlags & PSP_USETITLE ? textOf(description.pszTitle, description.hInstance)
                                                     : page->content.title;
    // Whatever frame the template has, the page is a part of the sheet.
    constexpr DWORD frame =
        WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_VISIBLE | WS_DISABLED | DS_MODALFRAME;
    // A style of 0x80C80080 (popup, caption, system menu, modal frame) becomes 0x40000400, a child
    // with DS_CONTROL. Losing WS_VISIBLE keeps the page hidden until show has placed it.
    page->content.style = (page->content.style & ~frame) | WS_CHILD | DS_CONTROL;
    page->content.exStyle &= ~WS_EX_CONTEXTHELP;
    page->content.x = page->content.y = 0;
    page->content.title.clear();
    return page;
}

// Runs one sheet. Page windows are made at their first showing and then only hidden, so what the
// user entered survives a change of tabs. The index current, the tab control's selection and the
// visible page belong together, and show is the one place that moves them.
class Sheet {
public:
    Sheet(const PROPSHEETHEADERW& header, std::vector<std::shared_ptr<Page>> pages)
        : header(header), pages(std::move(pages)) {}

    INT_PTR run(std::function<bool(MSG&)> translate) {
        const WNDPROC procedure = bind(&Sheet::procedure, this);
        ModalDialog dialog;
        dialog.owner = header.hwndParent;
        dialog.create = [&] {
            return createDialog(frame(), header.hInstance, header.hwndParent, procedure, 0);
        };
        dialog.translate = std::move(translate);
        const INT_PTR result = runModal(dialog);
        // The procedure is needed until the modal loop is over. The release callbacks follow for
        // each page that has one, even if it was never shown or its creation was refused.
        release(procedure);
        for (const auto& page : pages)
            if (page->description.dwFlags & PSP_USECALLBACK && page->description.pfnCallback)
                page->description.pfnCallback(nullptr, PSPCB_RELEASE, &page->description);
        return result;
    }

private:
    DialogTemplate frame() const {
        DialogTemplate dialog;
        dialog.style = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN | DS_MODALFRAME;
        dialog.title = textOf(header.pszCaption, header.hInstance);
        // Controls get no position here; arrange places them once the window exists and its fonts
        // and tabs can be measured.
        const auto add = [&dialog](int id, DWORD style, const char16_t* className, const char16_t* text) {
            dialog.items.push_back(
                {.id = uint32_t(id), .style = WS_TABSTOP | style, .className = className, .text = text});
        };
        // Visible when the bit is in the wanted state. Apply wants PSH_NOAPPLYNOW (0x80) clear:
        // flags 0x08 show it, flags 0x88 hide it. Help wants its bit set.
        const auto shown = [this](DWORD bit, bool wanted) {
            return bool(header.dwFlags & bit) == wanted ? WS_VISIBLE : 0;
        };
        add(tabId, WS_VISIBLE | WS_GROUP | WS_CLIPSIBLINGS, WC_TABCONTROLW, u"");
        add(IDOK, WS_VISIBLE | WS_GROUP | BS_DEFPUSHBUTTON, WC_BUTTONW, tr(u"OK"));
        add(IDCANCEL, WS_VISIBLE, WC_BUTTONW, tr(u"Cancel"));
        add(applyId, WS_DISABLED | shown(PSH_NOAPPLYNOW, false), WC_BUTTONW, tr(u"&Apply"));
        add(helpId, shown(PSH_HASHELP, true), WC_BUTTONW, tr(u"&Help"));
        return dialog;
    }

    static LRESULT procedure(void* sheet, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
        auto& self = *static_cast<Sheet*>(sheet);
        LRESULT result = 0;
        if (message == WM_INITDIALOG) {
            self.window = window;
            self.arrange();
            // Dropped pages can leave fewer than the header announced, so the start page is
            // clamped: 5 with three pages opens page 2. runSheet lets no empty list through, so
            // last is at least 0.
            const int last = int(self.pages.size()) - 1;
            self.show(std::clamp(int(self.header.nStartPage), 0, last), Leave::AtOnce);
            focusControl(GetNextDlgTabItem(window, nullptr, FALSE));
            // FALSE tells the dialog manager that the focus is already set.
            return FALSE;
        }
        if (!self.handle(message, wParam, lParam, result))
            return FALSE;
        SetWindowLongPtrW(window, DWLP_MSGRESULT, result);
        return TRUE;
    }

    bool handle(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) {
        switch (message) {
        case WM_COMMAND:
            return HIWORD(wParam) == BN_CLICKED && press(LOWORD(wParam));
        case WM_NOTIFY: {
            const auto& notice = *reinterpret_cast<const NMHDR*>(lParam);
            if (notice.hwndFrom != tabs() || notice.code != TCN_SELCHANGE)
                return false;
            // The tab control has already moved its selection when this notice comes; show moves
            // it back if the page can't be changed.
            show(int(SendMessageW(tabs(), TCM_GETCURSEL, 0, 0)), Leave::IfAllowed);
            return true;
        }
        case PSM_SETCURSEL:
            result = show(int(wParam), Leave::IfAllowed);
            return true;
        case PSM_CHANGED:
            mark(reinterpret_cast<HWND>(wParam), true);
            return true;
        case PSM_UNCHANGED:
            mark(reinterpret_cast<HWND>(wParam), false);
            return true;
        case PSM_APPLY:
            result = apply(false);
            return true;
        case PSM_PRESSBUTTON: {
            // Indexed by the PSBTN values: 4 gives applyId. Entries 0 to 2 hold an id that press
            // doesn't know, and larger numbers fail the bounds test, so both are left unhandled.
            static constexpr int ids[] = {0, 0, 0, IDOK, applyId, IDCANCEL, helpId};
            return wParam < std::size(ids) && press(ids[wParam]);
        }
        case PSM_GETTABCONTROL:
            result = reinterpret_cast<LRESULT>(tabs());
            return true;
        case PSM_GETCURRENTPAGEHWND:
            result = current < 0 ? 0 : reinterpret_cast<LRESULT>(pages[size_t(current)]->window);
            return true;
        case PSM_INDEXTOHWND:
            // Null for a page that hasn't been shown yet, as well as for an index out of range.
            result = wParam < pages.size() ? reinterpret_cast<LRESULT>(pages[wParam]->window) : 0;
            return true;
        default:
            return false;
        }
    }

    HWND tabs() const { return GetDlgItem(window, tabId); }

    // ---- layout

    void arrange() {
        // Tabs go in first, because TCM_ADJUSTRECT below has to allow for the space they take.
        for (size_t i = 0; i < pages.size(); ++i) {
            TCITEMW item{};
            item.mask = TCIF_TEXT;
            item.pszText = pages[i]->title.data();
            SendMessageW(tabs(), TCM_INSERTITEMW, i, reinterpret_cast<LPARAM>(&item));
        }
        // The sheet is sized for its largest page, from the templates alone, as no page window
        // exists yet.
        SIZE largest{0, 0};
        for (const auto& page : pages) {
            const SIZE size = dialogPixels(page->content.width, page->content.height);
            largest = {std::max(largest.cx, size.cx), std::max(largest.cy, size.cy)};
        }
        const SIZE buttonSize = buttonSizeIn(window);
        int buttons = 0;
        for (const int id : {IDOK, IDCANCEL, applyId, helpId})
            buttons += shows(id) ? buttonSize.cx + buttonGap : 0;
        // The sum has one gap too many. Three visible buttons of 75 make 3 * 81 = 243, and the row
        // needs 237.
        largest.cx = std::max<LONG>(largest.cx, buttons - buttonGap);

        RECT box{0, 0, largest.cx, largest.cy};
        // Turns the area wanted for a page into the tab control's whole rectangle. That grows to
        // the left and above 0, so it is then shifted to the margin.
        SendMessageW(tabs(), TCM_ADJUSTRECT, TRUE, reinterpret_cast<LPARAM>(&box));
        OffsetRect(&box, margin - box.left, margin - box.top);
        MoveWindow(tabs(), box.left, box.top, width(box), height(box), FALSE);

        // Aligns the row to the right edge of the tabs. With that edge at 407 and the 243 from
        // above, x starts at 170, and the buttons at 170, 251 and 332 end at 407. Hidden buttons
        // are moved too but don't advance x.
        int x = box.right - buttons + buttonGap;
        for (const int id : {IDOK, IDCANCEL, applyId, helpId}) {
            MoveWindow(GetDlgItem(window, id), x, box.bottom + margin, buttonSize.cx, buttonSize.cy, FALSE);
            x += shows(id) ? buttonSize.cx + buttonGap : 0;
        }
        fitDialog(window, {box.right + margin, box.bottom + margin + buttonSize.cy + margin},
                  header.hwndParent);
        setDialogKeys(window, [this](const MSG& message) { return turnPage(message); });
    }

    // Reads the button's own style bit. IsWindowVisible would also ask the sheet, which is created
    // without WS_VISIBLE.
    bool shows(int id) const { return GetWindowLongW(GetDlgItem(window, id), GWL_STYLE) & LONG(WS_VISIBLE); }

    RECT pagePlace() const {
        RECT place;
        GetWindowRect(tabs(), &place);
        MapWindowPoints(nullptr, window, reinterpret_cast<POINT*>(&place), 2);
        // The reverse of the call in arrange: from the control's rectangle, now in the sheet's
        // coordinates, to the area inside it.
        SendMessageW(tabs(), TCM_ADJUSTRECT, FALSE, reinterpret_cast<LPARAM>(&place));
        return place;
    }

    // ---- pages

    LRESULT tell(size_t index, UINT code, LPARAM argument = 0) {
        // A page without a window answers 0, which means consent to PSN_KILLACTIVE and
        // PSNRET_NOERROR to PSN_APPLY. Pages the user never opened therefore hold nothing up.
        const HWND page = pages[index]->window;
        if (!IsWindow(page))
            return 0;
        PSHNOTIFY notice{{window, UINT_PTR(GetDlgCtrlID(window)), code}, argument};
        return SendMessageW(page, WM_NOTIFY, notice.hdr.idFrom, reinterpret_cast<LPARAM>(&notice));
    }

    HWND create(Page& page) {
        PROPSHEETPAGEW& description = page.description;
        const bool asks = description.dwFlags & PSP_USECALLBACK && description.pfnCallback;
        if (asks && !description.pfnCallback(nullptr, PSPCB_CREATE, &description))
            return nullptr;
        page.window = createDialog(page.content, description.hInstance, window, description.pfnDlgProc,
                                   reinterpret_cast<LPARAM>(&description));
        if (!(description.dwFlags & PSP_DLGINDIRECT))
            noteTemplate(page.window, description.pszTemplate);
        const RECT place = pagePlace();
        // HWND_TOP puts the page above the tab control, a sibling that covers the same area.
        SetWindowPos(page.window, HWND_TOP, place.left, place.top, width(place), height(place),
                     SWP_NOACTIVATE);
        return page.window;
    }

    // AtOnce skips PSN_KILLACTIVE: at the start there is no page to ask, and in apply the current
    // one has already agreed.
    enum class Leave { IfAllowed, AtOnce };

    // False when the current page refuses to be left or the new one can't be created.
    bool show(int index, Leave leave) {
        if (index == current)
            return true;
        const int former = current;
        bool good = index >= 0 && index < int(pages.size());
        // The old page is asked before the new one is created, so a refusal costs nothing. Its
        // handler may have closed the sheet, hence the IsWindow test before going on.
        good = good && (former < 0 || leave == Leave::AtOnce || tell(size_t(former), PSN_KILLACTIVE) == 0);
        good = good && IsWindow(window) && (pages[size_t(index)]->window || create(*pages[size_t(index)]));
        if (!good) {
            // Puts the selection back where it was; a former of -1 selects no tab.
            SendMessageW(tabs(), TCM_SETCURSEL, WPARAM(former), 0);
            return false;
        }
        // Set before PSN_SETACTIVE, so that a page asking the sheet for the current page during it
        // gets the new one.
        current = index;
        tell(size_t(index), PSN_SETACTIVE);
        if (!IsWindow(window))
            return false;
        SendMessageW(tabs(), TCM_SETCURSEL, WPARAM(index), 0);
        const HWND page = pages[size_t(index)]->window;
        ShowWindow(page, SW_SHOWNA);
        if (former >= 0) {
            const HWND left = pages[size_t(former)]->window;
            // The focus must leave the old page before it is hidden, or keys would go to an
            // invisible control. Focus elsewhere, as on the tabs, is left alone.
            if (IsChild(left, GetFocus()))
                focusControl(GetNextDlgTabItem(page, nullptr, FALSE));
            ShowWindow(left, SW_HIDE);
        }
        separateMnemonics(window);
        return true;
    }

    void mark(HWND page, bool changed) {
        bool any = false;
        for (const auto& each : pages) {
            // Pages not yet shown have a null window, so without the second test a null argument
            // would match them all. apply passes null just to have the button's state worked out
            // again.
            if (each->window == page && page)
                each->changed = changed;
            any = any || each->changed;
        }
        EnableWindow(GetDlgItem(window, applyId), any);
    }

    // ---- buttons and keys

    bool press(int id) {
        switch (id) {
        case IDOK:
            if (apply(true))
                EndDialog(window, IDOK);
            return true;
        case IDCANCEL:
            cancel();
            return true;
        case applyId:
            apply(false);
            return true;
        case helpId:
            if (current >= 0)
                tell(size_t(current), PSN_HELP);
            return true;
        default:
            return false;
        }
    }

    // The current page must first agree to be left, then pages apply in index order until one
    // objects. Those before it have applied by then, but their changed flags stay set, so Apply
    // isn't disabled.
    bool apply(bool closing) {
        if (current >= 0 && tell(size_t(current), PSN_KILLACTIVE) != 0)
            return false;
        // A handler may destroy the sheet, so the window is tested on each round and once more
        // after the loop.
        for (size_t i = 0; i < pages.size() && IsWindow(window); ++i) {
            const LRESULT answer = tell(i, PSN_APPLY, closing);
            if (answer == PSNRET_NOERROR)
                continue;
            // With page 0 current, PSNRET_INVALID from page 2 brings page 2 forward;
            // PSNRET_INVALID_NOCHANGEPAGE leaves page 0 in front.
            if (answer == PSNRET_INVALID && int(i) != current)
                show(int(i), Leave::AtOnce);
            else
                tell(size_t(current), PSN_SETACTIVE); // it has been left above, and stays
            return false;
        }
        if (!IsWindow(window))
            return false;
        for (const auto& page : pages)
            page->changed = false;
        if (!closing) {
            mark(nullptr, false);
            // Makes up for the PSN_KILLACTIVE above, as the page stays in use after Apply. When
            // closing there is no need.
            if (current >= 0)
                tell(size_t(current), PSN_SETACTIVE);
        }
        return true;
    }

    void cancel() {
        // Only the current page can stop a cancel; afterwards each page that has a window is told
        // to reset.
        if (current >= 0 && tell(size_t(current), PSN_QUERYCANCEL) != 0)
            return;
        for (size_t i = 0; i < pages.size(); ++i)
            tell(i, PSN_RESET);
        EndDialog(window, IDCANCEL);
    }

    // Ctrl+Tab, and Ctrl+Page Up and Down.
    bool turnPage(const MSG& message) {
        // GetKeyState is negative while the key is down.
        if (message.message != WM_KEYDOWN || GetKeyState(VK_CONTROL) >= 0)
            return false;
        const bool back =
            message.wParam == VK_PRIOR || (message.wParam == VK_TAB && GetKeyState(VK_SHIFT) < 0);
        if (!back && message.wParam != VK_NEXT && message.wParam != VK_TAB)
            return false;
        const int count = int(pages.size());
        // Wraps at both ends without a negative remainder: of three pages, back from 0 gives (0 +
        // 2) % 3 = 2, and forward from 2 gives 3 % 3 = 0. The key counts as handled even if the
        // page refuses to be left.
        show((current + (back ? count - 1 : 1)) % count, Leave::IfAllowed);
        return true;
    }

    // A copy of the structure only; the caption it points to must last until the frame is built.
    const PROPSHEETHEADERW header;
    const std::vector<std::shared_ptr<Page>> pages;
    HWND window = nullptr;
    int current = -1;
};

} // namespace

INT_PTR runSheet(const PROPSHEETHEADERW& header, std::function<bool(MSG&)> translate) {
    std::vector<std::shared_ptr<Page>> pages;
    for (UINT i = 0; i < header.nPages; ++i)
        pages.push_back(header.dwFlags & PSH_PROPSHEETPAGE ? makePage(header.ppsp[i])
                                                           : pageTable().remove(header.phpage[i]));
    // Later pages move up: if the second of three is dropped, the third gets index 1 for the tabs
    // and for messages that name pages by index.
    std::erase(pages, nullptr);
    return pages.empty() ? -1 : Sheet(header, std::move(pages)).run(std::move(translate));
}

} // namespace platform

using namespace platform;

INT_PTR PropertySheetW(const PROPSHEETHEADERW* header) { return header ? runSheet(*header, {}) : -1; }
