// How the speech wrappers and the dictation support, on whatever thread, reach the proofreading dialog. All
// messages are posted: a sent one would deadlock with a dialog that waits for the sender's thread to end.
#pragma once

#include "platform/core/Text.h"
#include "platform/user/Message.h"

enum : UINT {
    // lParam is a constant text.
    WM_VOICE_QUALITY = WM_USER + 1,
    WM_VOICE_STATUS = WM_USER + 2,
    // These two frame each result, which has at most one text.
    WM_VOICE_ENTER = WM_USER + 3,
    WM_VOICE_LEAVE = WM_USER + 5,
    WM_VOICE_DEADTHREAD = WM_USER + 6,
    // lParam is a text that the receiver takes with TakeVoiceText.
    WM_VOICE_RESULT = WM_USER + 4, // alternatives are joined by '|'
    WM_VOICE_ERROR = WM_USER + 7,
    WM_VOICE_COMMAND = WM_USER + 8,
    WM_VOICE_SELECTION = WM_USER + 9,
};

BOOL PostVoiceText(HWND hWnd, UINT nMessage, const CString& text);
CString TakeVoiceText(LPARAM lParam);
// Frees the texts that still wait for the window. Their senders must have stopped.
void DropVoiceTexts(HWND hWnd);
