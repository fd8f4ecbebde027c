// What may be said to the proofreading dialog, in the language of the interface.
#pragma once

#include "platform/mfc/Object.h"

#include <span>

// Both take the suggestions as they are listed; each can be said by its number or by itself.
CString MakeVoiceGrammar(std::span<const CString> suggestions); // for the speech engines
void MakeVoiceCommands(std::span<const CString> suggestions, CStringArray& commands); // for dictation

// The string id of the command that the text is, IDS_VOICE_SUGGESTION for a number, or 0.
UINT FindVoiceCommand(const CString& text);
// The number behind the first blank; 0 without one.
int GetSuggestionNumber(const CString& text);
