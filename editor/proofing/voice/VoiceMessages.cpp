/*
 * Carries texts to a window through its message queue, as heap copies in lParam. PostVoiceText
 * makes the copy and TakeVoiceText frees it, so each posted text must be taken exactly once, by
 * the receiver or by DropVoiceTexts.
 */
#include "editor/proofing/voice/VoiceMessages.h"

#include <cstdlib>

BOOL PostVoiceText(HWND hWnd, UINT nMessage, const CString& text) {
    const LPWSTR pszCopy = _wcsdup(text);
    const BOOL bPosted = PostMessageW(hWnd, nMessage, 0, reinterpret_cast<LPARAM>(pszCopy));
    // Without a message nobody will take the copy, so it is freed here.
    if (!bPosted)
        std::free(pszCopy);
    return bPosted;
}

CString TakeVoiceText(LPARAM lParam) {
    const LPWSTR pszText = reinterpret_cast<LPWSTR>(lParam);
    CString text = pszText;
    std::free(pszText);
    return text;
}

void DropVoiceTexts(HWND hWnd) {
    for (const UINT nMessage : {WM_VOICE_RESULT, WM_VOICE_ERROR, WM_VOICE_COMMAND, WM_VOICE_SELECTION}) {
        MSG msg;
        // A request to quit passes every filter; it stays for the host's loop.
        while (PeekMessageW(&msg, hWnd, nMessage, nMessage, PM_NOREMOVE) && msg.message == nMessage &&
               PeekMessageW(&msg, hWnd, nMessage, nMessage, PM_REMOVE))
            TakeVoiceText(msg.lParam);
    }
}
