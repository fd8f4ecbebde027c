/*
 * Builds the phrases a recogniser may listen for from string resources and the current
 * suggestions, then turns what was heard back into a command id and a number. NumberedSuggestion
 * writes the form that FindVoiceCommand and GetSuggestionNumber take apart, so they must change
 * together. Only the grammar filters the suggestions; the command list takes them all.
 */
#include "editor/proofing/voice/VoiceGrammar.h"

#include "editor/dialogs/HLEDialog.h"
#include "editor/proofing/ResourceIds.h"
#include "toolkit/kernel/Characters.h"

#include <algorithm>

namespace {

// Spoken numbers start at 1, so index 0 becomes the resource word, a blank and 1.
CString NumberedSuggestion(size_t nIndex) {
    CString text;
    text.Format(u"%s %i", HLELoadString(IDS_VOICE_SUGGESTION), nIndex + 1);
    return text;
}

// Suggestions come from recognised paper. One with a sign that could mean something to the grammar compiler
// can be chosen by its number only.
bool FitsGrammar(const CString& text) {
    // Trim works in place, hence the copy. A tab inside the text fails as a control character,
    // while the four listed signs pass even if they count as punctuation.
    return !CString(text).Trim().IsEmpty() && std::ranges::all_of(text.view(), [](WCHAR unit) {
        return std::u16string_view(u"'-.,").find(unit) != std::u16string_view::npos ||
               (unit >= u' ' && !ChrUIsPunct(unit) && !ChrUIsMisc(unit));
    });
}

} // namespace

CString MakeVoiceGrammar(std::span<const CString> suggestions) {
    CString text = u"!grammar \"DocName\";\r\n!start <Speech>;\r\n!modifiable<WFWords>;\r\n"
                   u"<Speech>:<WFWords>;\r\n<WFWords>: ";
    for (UINT nID = IDS_VOICE_IGNORE; nID <= IDS_VOICE_LESS; ++nID)
        text += (nID == IDS_VOICE_IGNORE ? u"" : u" | ") + HLELoadString(nID);
    for (size_t i = 0; i < suggestions.size(); ++i) {
        text += u"\r\n | " + NumberedSuggestion(i);
        if (FitsGrammar(suggestions[i]))
            text += u"\r\n | " + suggestions[i];
    }
    return text + u';';
}

void MakeVoiceCommands(std::span<const CString> suggestions, CStringArray& commands) {
    for (UINT nID = IDS_VOICE_IGNORE; nID <= IDS_VOICE_CLOSE; ++nID)
        commands.Add(HLELoadString(nID));
    for (size_t i = 0; i < suggestions.size(); ++i) {
        commands.Add(NumberedSuggestion(i));
        commands.Add(suggestions[i]);
    }
}

UINT FindVoiceCommand(const CString& text) {
    // This comes first because a number follows the word, so the comparison of whole texts below
    // wouldn't match.
    if (text.Find(HLELoadString(IDS_VOICE_SUGGESTION)) >= 0)
        return IDS_VOICE_SUGGESTION;
    for (UINT nID = IDS_VOICE_LESS; nID >= IDS_VOICE_IGNORE; --nID)
        if (text.CompareNoCase(HLELoadString(nID)) == 0)
            return nID;
    return 0;
}

int GetSuggestionNumber(const CString& text) {
    const int nBlank = text.Find(u' ');
    // _wtoi skips the leading blank: " 3" gives 3.
    return nBlank < 0 ? 0 : _wtoi(text.Mid(nBlank));
}
