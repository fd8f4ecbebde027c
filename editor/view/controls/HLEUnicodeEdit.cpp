#include "editor/view/controls/HLEUnicodeEdit.h"

#include "frame/control/RegisteredNames.h"
#include "frame/control/ScopedValue.h"
#include "frame/text/HLEGlobals.h"
#include "platform/com/Clipboard.h"
#include "platform/com/DragDrop.h"
#include "platform/core/Files.h"
#include "platform/core/Modules.h"
#include "toolkit/kernel/Characters.h"

namespace {

constexpr int UNICODE_VERSION = 3, FIRST_UNICODE_MINOR = 30;

// By its full path: a bare name would also be looked for in the working folder.
HMODULE LoadSystemLibrary(LPCWSTR pszName) {
    WCHAR folder[MAX_PATH];
    const UINT nLength = ::GetSystemDirectoryW(folder, MAX_PATH);
    return nLength > 0 && nLength < MAX_PATH ? ::LoadLibraryW(CString(folder) + u"/" + pszName) : nullptr;
}

int GetMinorVersion(HMODULE hModule) {
    WCHAR path[MAX_PATH] = {};
    ::GetModuleFileNameW(hModule, path, MAX_PATH);
    DWORD dwHandle = 0;
    std::vector<BYTE> data(::GetFileVersionInfoSizeW(path, &dwHandle));
    void* pInfo = nullptr;
    UINT nSize = 0;
    if (data.empty() || !::GetFileVersionInfoW(path, 0, DWORD(data.size()), data.data()) ||
        !::VerQueryValueW(data.data(), u"\\", &pInfo, &nSize))
        return 0;
    return LOWORD(static_cast<VS_FIXEDFILEINFO*>(pInfo)->dwFileVersionMS);
}

HMODULE GetRichEditLibrary() {
    static const HMODULE hLibrary = LoadSystemLibrary(u"RICHED20.DLL");
    return hLibrary;
}

int GetRichEditVersion() {
    static const int nVersion = [] {
        if (const HMODULE hLibrary = GetRichEditLibrary())
            return GetMinorVersion(hLibrary) >= FIRST_UNICODE_MINOR ? UNICODE_VERSION : 2;
        const HMODULE hFirst = LoadSystemLibrary(u"RICHED32.DLL");
        return hFirst && ::FreeLibrary(hFirst) ? 1 : 0;
    }();
    return nVersion;
}

// WM_COPY, WM_CUT or WM_PASTE for those messages and their keys, else 0.
UINT GetClipboardRequest(UINT nMessage, WPARAM nKey) {
    if (nMessage == WM_COPY || nMessage == WM_CUT || nMessage == WM_PASTE)
        return nMessage;
    if (nMessage != WM_KEYDOWN || ::GetKeyState(VK_MENU) < 0)
        return 0;
    const bool bControl = ::GetKeyState(VK_CONTROL) < 0, bShift = ::GetKeyState(VK_SHIFT) < 0;
    if (bControl && !bShift)
        return nKey == 'C' || nKey == VK_INSERT ? WM_COPY : nKey == 'X' ? WM_CUT : nKey == 'V' ? WM_PASTE : 0;
    return bShift && !bControl && nKey == VK_INSERT ? WM_PASTE : 0;
}

// The characters that follow the key presses of Ctrl+C, Ctrl+V and Ctrl+X.
bool IsClipboardCharacter(UINT nMessage, WPARAM nChar) {
    return nMessage == WM_CHAR && (nChar == ('C' & 0x1F) || nChar == ('V' & 0x1F) || nChar == ('X' & 0x1F));
}

CString ReadClipboardText(HWND hWnd) {
    CString text;
    if (!::OpenClipboard(hWnd))
        return text;
    if (const HGLOBAL hText = HGLOBAL(::GetClipboardData(CF_UNICODETEXT)))
        if (const auto* pText = static_cast<const WCHAR*>(::GlobalLock(hText))) {
            const WCHAR* pEnd = std::find(pText, pText + ::GlobalSize(hText) / sizeof(WCHAR), 0);
            text = CString(pText, int(pEnd - pText));
            ::GlobalUnlock(hText);
        }
    ::CloseClipboard();
    return text;
}

void WriteClipboardText(HWND hWnd, const CString& text, bool bAlone) {
    if (!::OpenClipboard(hWnd))
        return;
    if (bAlone)
        ::EmptyClipboard();
    const size_t nCount = size_t(text.GetLength()) + 1;
    if (const HGLOBAL hText = ::GlobalAlloc(GMEM_MOVEABLE | GMEM_SHARE, nCount * sizeof(WCHAR))) {
        std::copy_n(text.GetString(), nCount, static_cast<WCHAR*>(::GlobalLock(hText)));
        ::GlobalUnlock(hText);
        if (!::SetClipboardData(CF_UNICODETEXT, hText))
            ::GlobalFree(hText);
    }
    ::CloseClipboard();
}

int CopyToBuffer(const CString& text, LPWSTR pszBuffer, int nSize) {
    if (nSize <= 0)
        return 0;
    const int nCount = std::min(text.GetLength(), nSize - 1);
    *std::copy_n(text.GetString(), nCount, pszBuffer) = 0;
    return nCount;
}

} // namespace

BOOL ReplaceDialogItem(UINT nID, CWnd* pDialog,
                       const std::function<BOOL(DWORD, DWORD, const CRect&)>& create) {
    CWnd* pItem = pDialog ? pDialog->GetDlgItem(int(nID)) : nullptr;
    if (!pItem)
        return FALSE;
    CRect rect;
    pItem->GetWindowRect(rect);
    pDialog->ScreenToClient(rect);
    const DWORD dwStyle = pItem->GetStyle(), dwExStyle = pItem->GetExStyle();
    const HWND hBefore = ::GetWindow(*pItem, GW_HWNDPREV);
    pItem->DestroyWindow();
    return create(dwExStyle, dwStyle, rect) &&
           ::SetWindowPos(::GetDlgItem(*pDialog, int(nID)), hBefore ? hBefore : HWND_TOP, 0, 0, 0, 0,
                          SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
}

IMPLEMENT_DYNAMIC(CHLEUnicodeEdit, CRichEditCtrl)

const UINT& CHLEUnicodeEdit::MSG_UNICODECHAR = ::MSG_UNICODECHAR;

BEGIN_MESSAGE_MAP(CHLEUnicodeEdit, CRichEditCtrl)
ON_WM_CREATE()
ON_WM_LBUTTONDOWN()
ON_REGISTERED_MESSAGE(::MSG_UNICODECHAR, &CHLEUnicodeEdit::OnUnicodeChar)
END_MESSAGE_MAP()

// ---- the window ----

BOOL CHLEUnicodeEdit::InitRichEdit() { return AfxInitRichEdit() && GetRichEditLibrary(); }

BOOL CHLEUnicodeEdit::Create(DWORD dwStyle, const RECT& rect, CWnd* pParent, UINT nID) {
    return Create(0, dwStyle, rect, pParent, nID);
}

BOOL CHLEUnicodeEdit::Create(DWORD dwExStyle, DWORD dwStyle, const RECT& rect, CWnd* pParent, UINT nID) {
    return InitRichEdit() &&
           CreateEx(dwExStyle, GetRichEditVersion() >= 2 ? RICHEDIT_CLASS : RICHEDIT_CLASS10, nullptr,
                    dwStyle | WS_CHILD, rect, pParent, nID);
}

BOOL CHLEUnicodeEdit::ReplaceDlgItem(UINT nID, CWnd* pDialog) {
    return ReplaceDialogItem(nID, pDialog, [&](DWORD dwExStyle, DWORD dwStyle, const CRect& rect) {
        return Create(dwExStyle, dwStyle, rect, pDialog, nID);
    });
}

void CHLEUnicodeEdit::PreSubclassWindow() {
    WCHAR name[32] = {};
    ::GetClassNameW(m_hWnd, name, std::size(name));
    m_nVersion =
        lstrcmpi(name, RICHEDIT_CLASS) == 0 ? GetRichEditVersion() : lstrcmpi(name, RICHEDIT_CLASS10) == 0;
    if (m_dwFlags & NO_DRAG_DROP)
        ::RevokeDragDrop(m_hWnd);
}

int CHLEUnicodeEdit::OnCreate(LPCREATESTRUCT pCreate) {
    const int nResult = CRichEditCtrl::OnCreate(pCreate);
    if (m_dwFlags & NO_DRAG_DROP)
        ::RevokeDragDrop(m_hWnd);
    return nResult;
}

// A press on selected text would start to drag it.
void CHLEUnicodeEdit::OnLButtonDown(UINT nFlags, CPoint point) {
    if ((m_dwFlags & NO_DRAG_DROP) && !(nFlags & MK_SHIFT) && GetSelectionType() != SEL_EMPTY) {
        CHARRANGE range{};
        GetSel(range);
        SetSel(range.cpMin, range.cpMin);
    }
    CRichEditCtrl::OnLButtonDown(nFlags, point);
}

// ---- text ----

void CHLEUnicodeEdit::SetWindowText(LPCWSTR pszText) { Insert(pszText, true); }

void CHLEUnicodeEdit::ReplaceSel(LPCWSTR pszText) {
    const int nRoom = GetLimitText() - GetTextLength() + GetSelText().GetLength();
    Insert(CString(pszText).Left(std::max(nRoom, 0)), false);
}

void CHLEUnicodeEdit::Insert(const CString& text, bool bReplaceAll) {
    if (m_nVersion == UNICODE_VERSION) {
        const SETTEXTEX how{bReplaceAll ? ST_DEFAULT : ST_SELECTION, CP_UTF16};
        SendMessage(EM_SETTEXTEX, WPARAM(&how), LPARAM(text.GetString()));
    } else if (m_nVersion > 0) {
        InsertConverted(text, bReplaceAll);
    }
}

// The older rich edits hold 8-bit codes, each with its character set.
void CHLEUnicodeEdit::InsertConverted(const CString& text, bool bReplaceAll) {
    CString codes;
    std::vector<BYTE> charsets;
    for (const WCHAR unit : text.view()) {
        BYTE code = '?';
        ChrConvUnicode_2_8O(unit, &code, &charsets.emplace_back(ANSI_CHARSET));
        codes += WCHAR(code);
    }
    {
        const CHLERedrawLock lock(this);
        CHARRANGE range{};
        if (bReplaceAll) {
            CWnd::SetWindowText(codes);
        } else {
            GetSel(range);
            CRichEditCtrl::ReplaceSel(codes);
        }
        CHARFORMAT format{};
        GetDefaultCharFormat(format);
        format.dwMask = CFM_CHARSET;
        range.cpMax = range.cpMin;
        for (const BYTE charset : charsets) {
            SetSel(range.cpMax, range.cpMax + 1);
            format.bCharSet = charset;
            SetSelectionCharFormat(format);
            ++range.cpMax;
        }
        if (!bReplaceAll)
            SetSel(range);
    }
    Invalidate();
}

LLEString CHLEUnicodeEdit::GetText() const {
    CString text;
    if (m_nVersion == 1) {
        CWnd::GetWindowText(text);
    } else if (m_nVersion > 1) {
        std::vector<WCHAR> buffer(size_t(GetTextLength()) + 1);
        const GETTEXTEX how{DWORD(buffer.size() * sizeof(WCHAR)), GT_DEFAULT, CP_UTF16, nullptr, nullptr};
        SendMessage(EM_GETTEXTEX, WPARAM(&how), LPARAM(buffer.data()));
        text = buffer.data();
    }
    return text;
}

LLEString CHLEUnicodeEdit::GetSelText() const {
    CHARRANGE range{};
    GetSel(range);
    const CString text = GetText();
    return text.Mid(range.cpMin, (range.cpMax < 0 ? text.GetLength() : range.cpMax) - range.cpMin);
}

int CHLEUnicodeEdit::GetWindowText(LPWSTR pszBuffer, int nSize) const {
    return CopyToBuffer(GetText(), pszBuffer, nSize);
}

int CHLEUnicodeEdit::GetSelText(LPWSTR pszBuffer, int nSize) const {
    return CopyToBuffer(GetSelText(), pszBuffer, nSize);
}

LRESULT CHLEUnicodeEdit::OnUnicodeChar(WPARAM nChar, LPARAM) {
    const WCHAR text[] = {WCHAR(nChar), 0};
    if (!(GetStyle() & ES_READONLY))
        ReplaceSel(text);
    return 0;
}

// ---- the clipboard ----

LRESULT CHLEUnicodeEdit::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    static thread_local bool bInClipboard = false; // then the rich edit's own handling is meant
    if (IsClipboardCharacter(nMessage, wParam))
        return 0;
    const UINT nRequest = bInClipboard ? 0 : GetClipboardRequest(nMessage, wParam);
    if (!nRequest)
        return CRichEditCtrl::WindowProc(nMessage, wParam, lParam);
    const CScopedValue inClipboard(bInClipboard, true);
    if (nRequest != WM_PASTE)
        CopySelection(nRequest == WM_CUT);
    else if (!(GetStyle() & ES_READONLY))
        PasteText();
    return 0;
}

void CHLEUnicodeEdit::CopySelection(bool bCut) {
    if (GetSelectionType() == SEL_EMPTY)
        return;
    if (m_dwFlags & RICH_CLIPBOARD)
        Copy();
    WriteClipboardText(m_hWnd, GetSelText(), !(m_dwFlags & RICH_CLIPBOARD));
    if (bCut)
        Clear();
}

void CHLEUnicodeEdit::PasteText() {
    CString text = m_dwFlags & NO_UNICODE_PASTE ? CString() : ReadClipboardText(m_hWnd);
    // A copied line, or cell of a table, brings its end along, which nobody would see in a field of one line.
    if (!(GetStyle() & ES_MULTILINE))
        text = text.TrimLeft(u"\r\n").SpanExcluding(u"\r\n");
    if (!text.IsEmpty())
        ReplaceSel(text);
    else if (m_dwFlags & RICH_CLIPBOARD)
        Paste();
}
