// What the font and folder dialogs share: the life of the object around one modal run. For this folder only.
#pragma once

#include "platform/core/Text.h"
#include "platform/dialogs/SharedDialog.h"
#include "platform/user/Window.h"
#include "platform/widgets/ListBox.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/support/Outputs.h"

#include <optional>

namespace HM {

// A derived dialog supplies describe() and the handlers of SharedDialog, and stores its text in
// `result` before it ends with IDOK. Run tells only whether that happened; the text is fetched
// afterwards with GetResult.
template <class Interface>
class Chooser : public platform::Object<Interface>, protected platform::SharedDialog {
public:
    HRESULT Initialize(IP<IHollowmere>, HWND window) override {
        owner = window;
        return S_OK;
    }
    HRESULT SetOption(LONG) override { return S_OK; }
    HRESULT Run() override {
        // Messages are dispatched during the modal run, so a caller may release the last outside
        // reference meanwhile. This one keeps the members alive until run() has returned.
        const CComPtr<Interface> kept = this;
        return run(owner, platform::ModalLoop::Kind::Dialog, describe()) == IDOK ? S_OK : S_FALSE;
    }
    HRESULT GetWindow(HWND* window) override {
        return IsWindow(dialog) ? toolkit::give(window, dialog) : E_FAIL;
    }
    HRESULT GetResult(IDSVar** text) override { return result ? makeValue(*result).CopyTo(text) : E_FAIL; }

protected:
    virtual Description describe() const = 0;

    static std::vector<std::u16string> split(LPCWSTR texts) {
        std::vector<std::u16string> parts;
        CString part;
        // Parts are trimmed and blank ones dropped, while order and duplicates stay: "a; ;b" gives
        // "a" and "b". A null text gives no parts.
        for (int i = 0; texts && AfxExtractSubString(part, texts, i, u';'); ++i)
            if (!part.Trim().IsEmpty())
                parts.emplace_back(part.view());
        return parts;
    }
    void fillList(int id, const std::vector<std::u16string>& rows) const {
        send(id, LB_RESETCONTENT);
        for (const std::u16string& row : rows)
            send(id, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(row.c_str()));
    }
    int selectedRow(int id) const { return int(send(id, LB_GETCURSEL)); }

    // Unset makes GetResult fail, whereas an empty text is a valid answer.
    std::optional<std::u16string> result;

private:
    HWND owner = nullptr;
};

} // namespace HM
