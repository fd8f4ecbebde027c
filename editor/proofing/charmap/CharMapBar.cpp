// The bar's character sets, its children, commands and menu, and what it keeps from one run to the next.
#include "editor/proofing/charmap/CharMapBar.h"

#include "editor/proofing/charmap/Cell.h"
#include "editor/proofing/charmap/EditorKeys.h"
#include "editor/proofing/charmap/MapView.h"
#include "editor/proofing/charmap/RecentView.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "editor/shell/EditorView.h"
#include "editor/view/CommandIds.h"
#include "frame/control/Platform.h"
#include "platform/mfc/App.h"
#include "platform/user/System.h"
#include "platform/widgets/ScrollBar.h"
#include "toolkit/kernel/Characters.h"

#include <algorithm>
#include <sstream>

namespace {

// Both ends belong to the range: Initialize walks from chFirst up to and including chLast, so
// Basic Latin has 95 places, 0x0020 to 0x007E.
struct CharacterRange {
    UINT nCmdID;
    WCHAR chFirst, chLast;
};

// The profile names a set by its place in this table.
constexpr CharacterRange ranges[] = {
    {ID_TEC_CHARMAP_CHARSET_BASICLATIN, 0x0020, 0x007E},
    {ID_TEC_CHARMAP_CHARSET_LATIN1, 0x00A0, 0x00FF},
    {ID_TEC_CHARMAP_CHARSET_LATINEXTENDEDA, 0x0100, 0x017F},
    {ID_TEC_CHARMAP_CHARSET_LATINEXTENDEDB, 0x0180, 0x024F},
    {ID_TEC_CHARMAP_CHARSET_IPAEXTENSIONS, 0x0250, 0x02AF},
    {ID_TEC_CHARMAP_CHARSET_SPACINGMODIFIERLETTERS, 0x02B0, 0x02FF},
    {ID_TEC_CHARMAP_CHARSET_COMBININGDIACRITICALMARKS, 0x0300, 0x036F},
    {ID_TEC_CHARMAP_CHARSET_BASICGREEK, 0x0370, 0x03CF},
    {ID_TEC_CHARMAP_CHARSET_CYRILLIC, 0x0400, 0x04FF},
    {ID_TEC_CHARMAP_CHARSET_HEBREWEXTENDED, 0x0590, 0x05CF},
    {ID_TEC_CHARMAP_CHARSET_BASICHEBREW, 0x05D0, 0x05FF},
    {ID_TEC_CHARMAP_CHARSET_BASICARABIC, 0x0600, 0x0652},
    {ID_TEC_CHARMAP_CHARSET_ARABICEXTENDED, 0x0660, 0x06FF},
    {ID_TEC_CHARMAP_CHARSET_LATINEXTENDEDADDITIONAL, 0x1E00, 0x1EFF},
    {ID_TEC_CHARMAP_CHARSET_GENERALPUNCTUATION, 0x2000, 0x206F},
    {ID_TEC_CHARMAP_CHARSET_SUPERSCRIPTSANDSUBSCRIPTS, 0x2070, 0x209F},
    {ID_TEC_CHARMAP_CHARSET_CURRENCYSYMBOLS, 0x20A0, 0x20CF},
    {ID_TEC_CHARMAP_CHARSET_LETTERLIKESYMBOLS, 0x2100, 0x214F},
    {ID_TEC_CHARMAP_CHARSET_NUBERFORMS, 0x2150, 0x218F},
    {ID_TEC_CHARMAP_CHARSET_MISCELLANEOUSTECHNICAL, 0x2300, 0x23FF},
    {ID_TEC_CHARMAP_CHARSET_BOXDRAWING, 0x2500, 0x257F},
    {ID_TEC_CHARMAP_CHARSET_BLOCKELEMENTS, 0x2580, 0x259F},
    {ID_TEC_CHARMAP_CHARSET_GEOMETRICSHAPES, 0x25A0, 0x25FF},
    {ID_TEC_CHARMAP_CHARSET_ARABICPRESENTATIONFORMSA, 0xFB50, 0xFDFF},
    {ID_TEC_CHARMAP_CHARSET_ARABICPRESENTATIONFORMSB, 0xFE70, 0xFEFF},
};

constexpr WCHAR RECENT_ENTRY[] = u"RecentChars", SETS_ENTRY[] = u"CharSets";

CString ProfileSection(LPCWSTR lpszSection) { return CString(lpszSection) + u"\\CharMap"; }

// A command's string holds its prompt and, after a line feed, its name.
CString LoadName(UINT nID) {
    CString fields, name;
    fields.LoadString(nID);
    // Fields count from 0, so 1 is the part after the first line feed. A string without one has no
    // such field and is used whole.
    return AfxExtractSubString(name, fields, 1) ? name : fields;
}

// For a popup, ::GetParent gives the owner, so the climb goes on from a floating frame to the
// window that owns it. Null goes in and comes out as null.
HWND GetTopWindowOf(HWND hWnd) {
    while (const HWND hParent = hWnd ? ::GetParent(hWnd) : nullptr)
        hWnd = hParent;
    return hWnd;
}

} // namespace

std::u16string CCharMapBar::s_recentChars;

IMPLEMENT_DYNAMIC(CCharMapBar, CDialogBar)

BEGIN_MESSAGE_MAP(CCharMapBar, CDialogBar)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_ERASEBKGND()
ON_WM_SHOWWINDOW()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_WINDOWPOSCHANGING, &CCharMapBar::OnWindowPosChanging)
ON_MESSAGE(WM_SETICON, &CCharMapBar::OnSetIcon)
ON_MESSAGE(WM_VSCROLL, &CCharMapBar::OnVScroll)
ON_MESSAGE(WM_READJUST, &CCharMapBar::OnReadjustWindowSize)
ON_COMMAND_RANGE(IDC_CHARMAP_MAPLEFT, IDC_CHARMAP_RECENTRIGHT, &CCharMapBar::OnScrollButton)
ON_COMMAND(IDC_CHARMAP_MENU, &CCharMapBar::OnMenu)
ON_COMMAND(IDC_CHARMAP_INCREASE, &CCharMapBar::OnIncrease)
ON_COMMAND(IDC_CHARMAP_DECREASE, &CCharMapBar::OnDecrease)
ON_COMMAND_RANGE(ID_TEC_CHARMAP_FIRST, ID_TEC_CHARMAP_LAST, &CCharMapBar::OnCommands)
ON_UPDATE_COMMAND_UI_RANGE(ID_TEC_CHARMAP_FIRST, ID_TEC_CHARMAP_LAST, &CCharMapBar::OnUpdateCommands)
ON_UPDATE_COMMAND_UI_RANGE(IDC_CHARMAP_FIRST, IDC_CHARMAP_LAST, &CCharMapBar::OnUpdateControls)
END_MESSAGE_MAP()

// ---- life ----

CCharMapBar::CCharMapBar(DWORD dwFlags)
    : m_wndRecent(std::make_unique<CRecentView>(*this)), m_wndMap(std::make_unique<CMapView>(*this)),
      m_wndCell(std::make_unique<CCell>(*this)), m_editor(std::make_unique<CEditor>(*this)),
      m_bShowRecent(!(dwFlags & NO_RECENT)), m_bShowMap(!(dwFlags & NO_MAP)),
      m_bNoRecentOnlyItem(m_bShowMap && (dwFlags & NO_RECENT_ONLY_ITEM)),
      m_bSizeButtons(!(dwFlags & NO_SIZE_BUTTONS)), m_bMenuButton(!(dwFlags & NO_MENU_BUTTON)),
      m_bMouseDocking(!(dwFlags & NO_MOUSE_DOCKING)) {}

// The window has to go while this is still a CCharMapBar. In the base destructor OnDestroy would
// no longer be reached, and the cell and m_editor, which it uses, would be gone.
CCharMapBar::~CCharMapBar() { DestroyWindow(); }

void CCharMapBar::Initialize() {
    // OnCreate and LoadState both come here, in either order. The first call fills the table; a
    // second must not, or it would append the sets again and select the first two over what the
    // profile said.
    if (!m_aSets.empty())
        return;
    for (const CharacterRange& range : ranges) {
        SETDESC set{range.nCmdID, range.chFirst, range.chLast, {}};
        // The loop ends because ++ch can step past chLast; with a chLast of 0xFFFF the 16-bit
        // value would wrap to 0 and go on for ever. Characters whose conversion does not return 0
        // are left out, so pChars may have gaps or be empty.
        for (WCHAR ch = set.chFirst, code = 0; ch <= set.chLast; ++ch)
            if (ChrConvUnicode2Internal(ch, &code) == 0)
                set.pChars += ch;
        m_aSets.push_back(std::move(set));
    }
    m_aSets[0].bSelected = m_aSets[1].bSelected = TRUE;
}

int CCharMapBar::OnCreate(LPCREATESTRUCT pCreate) {
    if (CDialogBar::OnCreate(pCreate) == -1)
        return -1;
    SetWindowText(u"Character Map");
    // Returning -1 makes the creation of the window fail. The children come before OnFontChange,
    // because that resizes the cell's window.
    if (!CreateChildren())
        return -1;
    Initialize();
    SetOwner(GetTopLevelFrame());
    EnableToolTips(TRUE);
    SetBorders(1, 1, 1, 1);
    OnFontChange();
    return 0;
}

BOOL CCharMapBar::CreateChildren() {
    constexpr DWORD dwChild = WS_CHILD | WS_VISIBLE;
    const struct {
        CBmpButton& button;
        UINT nID;
        LPCWSTR pszText;
    } buttons[] = {{m_btnMapLeft, IDC_CHARMAP_MAPLEFT, u"MAPLEFT"},
                   {m_btnMapRight, IDC_CHARMAP_MAPRIGHT, u"MAPRIGHT"},
                   {m_btnMapHome, IDC_CHARMAP_MAPHOME, u"MAPHOME"},
                   {m_btnMapEnd, IDC_CHARMAP_MAPEND, u"MAPEND"},
                   {m_btnRecentLeft, IDC_CHARMAP_RECENTLEFT, u"RECENTLEFT"},
                   {m_btnRecentRight, IDC_CHARMAP_RECENTRIGHT, u"RECENTRIGHT"},
                   {m_btnMenu, IDC_CHARMAP_MENU, u"MENU"},
                   {m_btnIncrease, IDC_CHARMAP_INCREASE, u"INCREASE"},
                   {m_btnDecrease, IDC_CHARMAP_DECREASE, u"DECREASE"}};
    if (!m_wndScrollBar.Create(dwChild | SBS_VERT, CRect(), this, IDC_CHARMAP_SCROLLBAR))
        return FALSE;
    m_wndScrollBar.SetWindowText(u"SCROLLBAR");
    for (const auto& [button, nID, pszText] : buttons) {
        if (!button.Create(pszText, dwChild | BS_OWNERDRAW, CRect(), this, nID))
            return FALSE;
        button.CenterImage();
        button.UseXPStyle();
        button.KickBackFocus(nullptr);
    }
    return m_wndSep1.Create(nullptr, dwChild | SS_SUNKEN, CRect(), this, 0) &&
           m_wndSep2.Create(nullptr, dwChild | SS_SUNKEN, CRect(), this, 0) &&
           m_wndRecent->Create(nullptr, u"RECENT", dwChild, CRect(), this, IDC_CHARMAP_RECENT) &&
           m_wndMap->Create(nullptr, u"MAP", dwChild, CRect(), this, IDC_CHARMAP_MAP) && m_wndCell->Create();
}

void CCharMapBar::OnDestroy() {
    m_wndCell->DestroyWindow();
    // The target may outlive the bar, so the subclass must come off it here, while m_editor still
    // exists.
    SetEditor(nullptr);
    CDialogBar::OnDestroy();
}

// On a usual screen, a cell has twice as many pixels as the font has points.
void CCharMapBar::OnFontChange() {
    LOGFONT font{};
    ::GetObject(::GetStockObject(DEFAULT_GUI_FONT), sizeof font, &font);
    lstrcpyn(font.lfFaceName, u"Arial", LF_FACESIZE);
    const int nPixelsPerInch = CClientDC(GetDesktopWindow()).GetDeviceCaps(LOGPIXELSY);
    // lfHeight is negative when it gives the character height, hence the abs. With -11 at 96
    // pixels per inch, MulDiv gives 8 points, and nUsualSize is 16.
    const int nUsualSize = 2 * MulDiv(std::abs(font.lfHeight), 72, nPixelsPerInch);
    m_nCellSize = ground::onThisScreen(nUsualSize);
    // This runs again from OnSetIcon, and a CFont must let go of its old handle before it can take
    // a new one.
    m_fontNormal.DeleteObject();
    m_fontNormal.CreateFontIndirect(&font);

    // Two points more than nUsualSize: 18 points at 96 pixels per inch make a height of -24, where
    // the minus sign asks for the character height.
    font.lfHeight = -MulDiv(nUsualSize + 2, nPixelsPerInch, 72);
    font.lfWeight = 600;
    m_fontLarge.DeleteObject();
    m_fontLarge.CreateFontIndirect(&font);

    m_wndCell->Hide();
    m_wndCell->SetWindowPos(nullptr, 0, 0, 2 * m_nCellSize, 2 * m_nCellSize,
                            SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    RecalcFrame();
}

// ---- for the views ----

// The magnified cell may watch the same window. Going later, it would take the newer subclass with it.
void CCharMapBar::SetEditor(CWnd* pEditor) {
    m_wndCell->Hide();
    m_editor->UnSubClassWindow();
    m_pEditor = pEditor;
    if (pEditor)
        m_editor->SubClassWindow(pEditor->m_hWnd);
}

BOOL CCharMapBar::IsTopParentFocused() const {
    // ::GetFocus gives null while a window of another thread has the focus, and that matches no
    // bar that has a parent.
    return GetTopWindowOf(::GetParent(m_hWnd)) == GetTopWindowOf(::GetFocus());
}

int CCharMapBar::GetDrawingSID() const {
    // The cast gives null for no target as well as for one of another class, and then
    // m_nDefaultSID decides. The view is asked anew at each call, so a change of its SID is
    // followed.
    auto* pView = DYNAMIC_DOWNCAST(CEditorView, m_pEditor);
    return pView ? pView->GetSID() : m_nDefaultSID;
}

int CCharMapBar::DrawChar(HDC hDC, WCHAR ch, RECT* pRect, UINT nFormat, BOOL bLarge) const {
    // The former font goes back in because GDI does not delete a font that is still selected in a
    // device context, and OnFontChange deletes both.
    const HGDIOBJ hFormer = ::SelectObject(hDC, (bLarge ? m_fontLarge : m_fontNormal).m_hObject);
    // DrawText takes "&" for a mnemonic prefix unless nFormat has DT_NOPREFIX, so a caller that
    // draws that character must pass it. The length of 1 makes a terminating zero unnecessary.
    const int nResult = ::DrawTextW(hDC, &ch, 1, pRect, nFormat);
    ::SelectObject(hDC, hFormer);
    return nResult;
}

// ---- the profile ----

void CCharMapBar::LoadState(LPCWSTR lpszSection) {
    if (!AfxGetApp())
        return;
    const CString section = ProfileSection(lpszSection);
    const auto ReadCells = [&](LPCWSTR pszEntry, int& nCells, int nLeast) {
        // nLeast is also the default, so a missing entry sets the count to its minimum, whereas a
        // stored value out of range, such as 0 or 300, leaves the count as it was.
        const int nStored = int(AfxGetApp()->GetProfileInt(section, pszEntry, nLeast));
        if (nStored >= nLeast && nStored <= MAX_CELLS)
            nCells = nStored;
    };
    ReadCells(u"DockX", m_nDockX, 1);
    ReadCells(u"DockY", m_nDockY, 1);
    ReadCells(u"FloatX", m_nFloatX, MIN_FLOATING_CELLS);
    ReadCells(u"FloatY", m_nFloatY, MIN_FLOATING_CELLS);
    m_sizeFloatTrack = CSize(m_nFloatX, m_nFloatY);

    Initialize();
    // LoadSets begins by clearing every selection. Without a stored recent list it is skipped, and
    // the sets selected so far stay.
    if (LoadRecent(section))
        LoadSets(section);
    RecalcFrame();
    RequestLayout();
}

bool CCharMapBar::LoadRecent(LPCWSTR pszSection) {
    s_recentChars.clear();
    CRecentView::RewindAll();
    BYTE* pBytes = nullptr;
    UINT nSize = 0;
    if (!AfxGetApp()->GetProfileBinary(pszSection, RECENT_ENTRY, &pBytes, &nSize))
        return false;
    // GetProfileBinary allocates the buffer with new[] and leaves it to the caller to free.
    const std::unique_ptr<BYTE[]> bytes(pBytes);
    // Two bytes make a character, low byte first. Zeros, duplicates and an odd last byte are
    // dropped: 41 00 41 00 E9 gives a single "A".
    for (UINT nAt = 0; nAt + 2 <= nSize && s_recentChars.size() < MAX_RECENT; nAt += 2)
        if (const WCHAR ch = MAKEWORD(bytes[nAt], bytes[nAt + 1]); ch && !IsRecent(ch))
            s_recentChars += ch;
    return true;
}

// Reads up to the first item that is no number.
void CCharMapBar::LoadSets(LPCWSTR pszSection) {
    for (SETDESC& set : m_aSets)
        set.bSelected = FALSE;
    std::istringstream list(CStringA(AfxGetApp()->GetProfileString(pszSection, SETS_ENTRY)).GetString());
    // Indices outside the table are skipped, and an empty set stays unselected, since the menu
    // does not list it and it could not be switched off there. "0 99 x 3" can select set 0,
    // ignores 99 and stops at x, before 3.
    for (int nIndex = 0; list >> nIndex;)
        if (nIndex >= 0 && nIndex < std::ssize(m_aSets))
            m_aSets[size_t(nIndex)].bSelected = !m_aSets[size_t(nIndex)].pChars.empty();
}

void CCharMapBar::SaveState(LPCWSTR lpszSection) const {
    CWinApp* pApp = AfxGetApp();
    if (!pApp)
        return;
    const CString section = ProfileSection(lpszSection);
    pApp->WriteProfileInt(section, u"DockX", m_nDockX);
    pApp->WriteProfileInt(section, u"DockY", m_nDockY);
    pApp->WriteProfileInt(section, u"FloatX", m_nFloatX);
    pApp->WriteProfileInt(section, u"FloatY", m_nFloatY);

    // Room for MAX_RECENT characters, 72 bytes. The loop relies on s_recentChars holding no more
    // than that, a limit that LoadRecent keeps and other code that adds to the list must keep too.
    BYTE bytes[2 * MAX_RECENT];
    UINT nSize = 0;
    for (const WCHAR ch : s_recentChars) {
        bytes[nSize++] = LOBYTE(ch);
        bytes[nSize++] = HIBYTE(ch);
    }
    pApp->WriteProfileBinary(section, RECENT_ENTRY, bytes, nSize);

    // The default choice is written as "0 1 ". As the numbers are places in the ranges table, a
    // row inserted between others would change which sets a stored profile selects.
    CString indices;
    for (size_t i = 0; i < m_aSets.size(); ++i)
        if (m_aSets[i].bSelected)
            indices.AppendFormat(u"%d ", int(i));
    pApp->WriteProfileString(section, SETS_ENTRY, indices);
}

// ---- commands ----

CCharMapBar::SETDESC* CCharMapBar::FindSet(UINT nCmdID) {
    const auto found = std::ranges::find(m_aSets, nCmdID, &SETDESC::nCmdID);
    return found == m_aSets.end() ? nullptr : &*found;
}

void CCharMapBar::OnCommands(UINT nID) {
    if (nID == ID_TEC_CHARMAP_SHOWRECENT)
        m_bShowRecent = !m_bShowRecent;
    else if (nID == ID_TEC_CHARMAP_RECENTONLY)
        m_bShowMap = !m_bShowMap;
    else if (SETDESC* pSet = FindSet(nID))
        pSet->bSelected = !pSet->bSelected;
    else
        return;
    // Without the map the bar is one line thick, so the frame must give it its new size before
    // FullRefresh places the parts in it.
    if (nID == ID_TEC_CHARMAP_RECENTONLY)
        RecalcFrame();
    FullRefresh();
}

void CCharMapBar::OnUpdateCommands(CCmdUI* pCmdUI) {
    if (pCmdUI->m_nID == ID_TEC_CHARMAP_SHOWRECENT)
        pCmdUI->SetCheck(m_bShowRecent);
    else if (pCmdUI->m_nID == ID_TEC_CHARMAP_RECENTONLY)
        pCmdUI->SetCheck(!m_bShowMap);
    else if (const SETDESC* pSet = FindSet(pCmdUI->m_nID))
        pCmdUI->SetCheck(pSet->bSelected);
}

void CCharMapBar::OnScrollButton(UINT nID) {
    switch (nID) {
    case IDC_CHARMAP_MAPLEFT:
        m_wndMap->ScrollLeft();
        break;
    case IDC_CHARMAP_MAPRIGHT:
        m_wndMap->ScrollRight();
        break;
    case IDC_CHARMAP_MAPHOME:
        m_wndMap->ScrollFastLeft();
        break;
    case IDC_CHARMAP_MAPEND:
        m_wndMap->ScrollFastRight();
        break;
    case IDC_CHARMAP_RECENTLEFT:
        m_wndRecent->ScrollLeft();
        break;
    case IDC_CHARMAP_RECENTRIGHT:
        m_wndRecent->ScrollRight();
        break;
    }
    // The state of the arrows depends on the new position. Updating at once greys an arrow at the
    // end of its list, also while a repeating button is held.
    UpdateControls();
}

void CCharMapBar::OnUpdateControls(CCmdUI* pCmdUI) {
    switch (pCmdUI->m_nID) {
    case IDC_CHARMAP_MAPLEFT:
    case IDC_CHARMAP_MAPHOME:
        return pCmdUI->Enable(m_wndMap->HasMoreBefore());
    case IDC_CHARMAP_MAPRIGHT:
    case IDC_CHARMAP_MAPEND:
        return pCmdUI->Enable(m_wndMap->HasMoreBehind());
    case IDC_CHARMAP_RECENTLEFT:
        return pCmdUI->Enable(m_wndRecent->HasMoreBefore());
    case IDC_CHARMAP_RECENTRIGHT:
        return pCmdUI->Enable(m_wndRecent->HasMoreBehind());
    default:
        return pCmdUI->Enable(TRUE);
    }
}

// ---- the menu ----

HMENU CCharMapBar::GetCharMapMenu() const {
    CMenu resource, menu, sets;
    if (!resource.LoadMenu(IDR_CHARMAPBAR) || !menu.Attach(::GetSubMenu(resource, 0)))
        return nullptr;
    // The popup still belongs to resource, whose destructor would destroy it. RemoveMenu takes it
    // out without destroying it, so that menu is its sole owner and frees it on the early return
    // below.
    resource.RemoveMenu(0, MF_BYPOSITION);
    if (!sets.CreatePopupMenu())
        return nullptr;
    const auto Check = [](BOOL bChecked) { return UINT(bChecked ? MF_CHECKED : MF_UNCHECKED); };
    for (const SETDESC& set : m_aSets)
        if (!set.pChars.empty())
            sets.AppendMenu(MF_STRING | Check(set.bSelected), set.nCmdID, LoadName(set.nCmdID));
    // Detach hands the submenu over to menu, which destroys it along with itself.
    menu.AppendMenu(MF_POPUP, UINT_PTR(sets.Detach()), LoadName(IDS_CHARMAP_SETS));

    menu.CheckMenuItem(ID_TEC_CHARMAP_SHOWRECENT, Check(m_bShowRecent));
    if (m_bNoRecentOnlyItem)
        menu.RemoveMenu(ID_TEC_CHARMAP_RECENTONLY, MF_BYCOMMAND);
    else
        menu.CheckMenuItem(ID_TEC_CHARMAP_RECENTONLY, Check(!m_bShowMap));
    return menu.Detach();
}

void CCharMapBar::OnContextMenu(CWnd*, CPoint point) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (CMenu menu; menu.Attach(GetCharMapMenu()))
        menu.TrackPopupMenu(TPM_LEFTALIGN | TPM_LEFTBUTTON, point.x, point.y, this);
}

void CCharMapBar::OnRButtonDown(UINT, CPoint point) {
    ClientToScreen(&point);
    OnContextMenu(this, point);
}

void CCharMapBar::OnMenu() {
    CRect rcButton;
    m_btnMenu.GetWindowRect(rcButton);
    OnContextMenu(this, rcButton.TopLeft());
}
