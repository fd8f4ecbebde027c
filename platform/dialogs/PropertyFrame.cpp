// OleCreatePropertyFrame: each page object gets an empty dialog of its size in a property sheet, and puts its
// own window there.
#include "platform/com/Ole.h"
#include "platform/dialogs/PropertySheet.h"
#include "platform/user/Window.h"

#include <memory>
#include <string>
#include <vector>

using namespace platform;

namespace {

class Page;

// The page object holds this site by reference count and may keep it longer than the Page lives,
// so the way back is a plain pointer that ~Page clears. A late status change then finds null and
// just returns S_OK.
class Site final : public Object<IPropertyPageSite> {
public:
    explicit Site(Page* page) : page(page) {}
    HRESULT OnStatusChange(DWORD flags) override;

    Page* page; // null once the frame has closed
};

class Page {
public:
    Page(CComPtr<IPropertyPage> object, ULONG count, IUnknown** objects) : object(std::move(object)) {
        site = make<Site>(this);
        this->object->SetPageSite(site);
        PROPPAGEINFO info{};
        info.cb = sizeof info;
        if (SUCCEEDED(this->object->GetPageInfo(&info))) {
            title = info.pszTitle ? info.pszTitle : u"";
            size = info.size;
            // GetPageInfo hands over all three strings, so each is freed though only the title is
            // used. CoTaskMemFree accepts null.
            CoTaskMemFree(info.pszTitle);
            CoTaskMemFree(info.pszDocString);
            CoTaskMemFree(info.pszHelpFile);
        }
        this->object->SetObjects(count, objects);
        frame.style = WS_CHILD | DS_CONTROL;
        frame.exStyle = WS_EX_CONTROLPARENT;
        // The object gives its size in pixels, while a template counts in dialog units. If
        // GetPageInfo failed, the size is still 0 by 0 and the title empty.
        const SIZE units = dialogUnits(size);
        frame.width = int16_t(units.cx);
        frame.height = int16_t(units.cy);
        frame.title = title;
    }
    ~Page() {
        // Cut first, so that a status change raised by the two calls below doesn't reach a Page
        // that is being destroyed.
        site->page = nullptr;
        object->SetObjects(0, nullptr);
        object->SetPageSite(nullptr);
    }
    Page(const Page&) = delete;
    Page& operator=(const Page&) = delete;

    PROPSHEETPAGEW description() {
        PROPSHEETPAGEW page{};
        page.dwSize = sizeof page;
        page.dwFlags = PSP_DLGINDIRECT;
        page.pResource = &frame;
        page.pfnDlgProc = procedure;
        page.lParam = LPARAM(this);
        return page;
    }

    // Does nothing before WM_INITDIALOG and after WM_DESTROY, when window is null. S_FALSE, the
    // answer of a clean page, is a success code too, hence the comparison with S_OK.
    void statusChanged() const {
        if (window)
            SendMessageW(GetParent(window), object->IsPageDirty() == S_OK ? PSM_CHANGED : PSM_UNCHANGED,
                         WPARAM(window), 0);
    }

private:
    static INT_PTR procedure(HWND dialog, UINT message, WPARAM, LPARAM lParam) {
        if (message == WM_INITDIALOG) {
            SetWindowLongPtrW(dialog, DWLP_USER, reinterpret_cast<const PROPSHEETPAGEW*>(lParam)->lParam);
            page(dialog)->show(dialog);
            return TRUE;
        }
        Page* const self = page(dialog);
        if (!self)
            return FALSE;
        if (message == WM_DESTROY) {
            self->object->Deactivate();
            self->window = nullptr;
        } else if (message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == PSN_APPLY) {
            // A clean page counts as applied without a call. A failed Apply keeps the sheet open
            // without changing pages. The answer goes through DWLP_MSGRESULT, as the return value
            // only says that the message was handled.
            const bool applied = self->object->IsPageDirty() != S_OK || SUCCEEDED(self->object->Apply());
            SetWindowLongPtrW(dialog, DWLP_MSGRESULT, applied ? PSNRET_NOERROR : PSNRET_INVALID_NOCHANGEPAGE);
            return TRUE;
        }
        return FALSE;
    }
    static Page* page(HWND dialog) { return reinterpret_cast<Page*>(GetWindowLongPtrW(dialog, DWLP_USER)); }

    void show(HWND dialog) {
        // Set before Activate, so that a status change during it already reaches the sheet.
        window = dialog;
        const RECT place{0, 0, size.cx, size.cy};
        if (SUCCEEDED(object->Activate(dialog, &place, TRUE)))
            object->Show(SW_SHOW);
    }

    const CComPtr<IPropertyPage> object;
    CComPtr<Site> site;
    std::u16string title;
    SIZE size{0, 0};
    DialogTemplate frame;
    HWND window = nullptr;
};

HRESULT Site::OnStatusChange(DWORD) {
    if (page)
        page->statusChanged();
    return S_OK;
}

} // namespace

HRESULT OleCreatePropertyFrame(HWND owner, UINT, UINT, LPCOLESTR caption, ULONG objectCount,
                               IUnknown** objects, ULONG pageCount, CLSID* pageClasses, LCID, DWORD, void*) {
    if (!objects || !pageClasses || objectCount == 0 || pageCount == 0)
        return E_INVALIDARG;
    return answer([&]() -> HRESULT {
        // The descriptions point into the pages, which must outlive the sheet; through unique_ptr
        // they keep their addresses while the vector grows. A class that can't be created ends the
        // call before anything is shown, and the pages made so far are destroyed.
        std::vector<std::unique_ptr<Page>> pages;
        std::vector<PROPSHEETPAGEW> descriptions;
        for (ULONG i = 0; i < pageCount; i++) {
            CComPtr<IPropertyPage> object;
            const HRESULT created = object.CoCreateInstance(pageClasses[i]);
            if (FAILED(created))
                return created;
            pages.push_back(std::make_unique<Page>(std::move(object), objectCount, objects));
            descriptions.push_back(pages.back()->description());
        }
        PROPSHEETHEADERW header{};
        header.dwSize = sizeof header;
        header.dwFlags = PSH_PROPSHEETPAGE;
        header.hwndParent = owner;
        header.pszCaption = caption;
        header.nPages = UINT(descriptions.size());
        header.ppsp = descriptions.data();
        // Cancel gives S_OK as well, since only a negative result counts as failure.
        return PropertySheetW(&header) < 0 ? E_FAIL : S_OK;
    });
}
