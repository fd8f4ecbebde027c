// A property page in its frame.
#include "platform/atl/Page.h"
#include "platform/widgets/Button.h"

#include <gtest/gtest.h>

// Leads a property page through the calls of its frame, from the questions about its size to its
// deactivation. CTestPage becomes dirty when its button 1000 is clicked and clean again in Apply,
// and Site writes down what the page reports about that. The site has to be set before the clicks,
// or nobody would hear of them, and the page has to be activated before it can be shown.
CLASS_ID(TestPage, "2b8e6f90-41d3-4c5a-a7f2-9c0d1e3b5a01")

namespace {

class CTestPage : public CComObjectRootEx<CComSingleThreadModel>,
                  public CComCoClass<CTestPage, &CLSID_TestPage>,
                  public IPropertyPageImpl<CTestPage>,
                  public CDialogImpl<CTestPage> {
public:
    enum { IDD = 330 };
    BEGIN_COM_MAP(CTestPage)
    COM_INTERFACE_ENTRY(IPropertyPage)
    END_COM_MAP()
    BEGIN_MSG_MAP(CTestPage)
    COMMAND_HANDLER(1000, BN_CLICKED, OnChange)
    CHAIN_MSG_MAP(IPropertyPageImpl<CTestPage>)
    END_MSG_MAP()
    CTestPage() { m_dwTitleID = 331; }
    HRESULT Apply() override {
        SetDirty(FALSE);
        return S_OK;
    }

private:
    LRESULT OnChange(WORD, WORD, HWND, BOOL&) {
        SetDirty(TRUE);
        return 0;
    }
};

class Site final : public platform::Object<IPropertyPageSite> {
public:
    HRESULT OnStatusChange(DWORD flags) override {
        heard.push_back(flags);
        return S_OK;
    }
    std::vector<DWORD> heard;
};

} // namespace

TEST(Page, IsADialogInItsFrame) {
    CComPtr<IPropertyPage> page;
    ASSERT_EQ(CTestPage::CreateInstance(&page), S_OK);
    PROPPAGEINFO info{};
    ASSERT_EQ(page->GetPageInfo(&info), S_OK);
    EXPECT_EQ(info.size.cx, 180); // 120 * 6 / 4
    EXPECT_EQ(info.size.cy, 65);  // 40 * 13 / 8
    EXPECT_EQ(std::u16string(info.pszTitle), u"General");
    EXPECT_EQ(info.pszHelpFile, nullptr);
    // The title was allocated for the caller, who has to free it.
    CoTaskMemFree(info.pszTitle);

    const CComPtr<Site> site = platform::make<Site>();
    page->SetPageSite(site);
    CWindow frame;
    // The inner rectangle is 180 by 65, the very size that the page has reported.
    RECT place{0, 0, 300, 200}, inside{10, 20, 190, 85};
    frame.Create(u"Static", nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
    // Until it is activated the page has no dialog to show, and activation without a rectangle is
    // refused.
    EXPECT_EQ(page->Show(SW_SHOW), E_UNEXPECTED);
    EXPECT_EQ(page->Activate(frame, nullptr, FALSE), E_POINTER);
    ASSERT_EQ(page->Activate(frame, &inside, FALSE), S_OK);
    page->Show(SW_SHOW);
    const CWindow dialog = GetWindow(frame, GW_CHILD);
    RECT window;
    dialog.GetWindowRect(&window);
    // The frame has no border and stands at 0, 0, so positions inside it equal those on the screen
    // and can be compared directly.
    EXPECT_TRUE(EqualRect(&window, &inside));

    dialog.GetDlgItem(1000).SendMessage(BM_CLICK);
    // The second click changes nothing, as the page is dirty already: the site hears of one change
    // to dirty and one to clean.
    dialog.GetDlgItem(1000).SendMessage(BM_CLICK);
    EXPECT_EQ(page->IsPageDirty(), S_OK);
    page->Apply();
    EXPECT_EQ(page->IsPageDirty(), S_FALSE);
    EXPECT_EQ(site->heard, (std::vector<DWORD>{PROPPAGESTATUS_DIRTY, PROPPAGESTATUS_CLEAN}));
    MSG timer{dialog, WM_TIMER}, tab{dialog, WM_KEYDOWN, VK_TAB};
    // S_FALSE leaves a message to the frame. The timer is no key, while Tab is used by the dialog
    // itself.
    EXPECT_EQ(page->TranslateAccelerator(&timer), S_FALSE);
    EXPECT_EQ(page->TranslateAccelerator(&tab), S_OK);
    page->Deactivate();
    // The handle is kept from before, so this shows that deactivation destroyed the dialog and did
    // not just hide it.
    EXPECT_FALSE(dialog.IsWindow());
    frame.DestroyWindow();
}
