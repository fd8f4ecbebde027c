// What the view reads aloud, and the commands for it.
#include "editor/view/CommandIds.h"
#include "editor/view/HLESpeech.h"
#include "editor/view/HLEView.h"

ITTSManager* CHLEView::GetSpeechManager() const { return m_pSpeech->GetManager(); }

BOOL CHLEView::IsSpeechMode() const { return m_pSpeech->IsOn(); }

void CHLEView::InitTextToSpeech(BOOL bOn) {
    // The negations compare both sides as plain yes or no. The switch can be refused, so callers
    // must ask IsSpeechMode afterwards.
    if (!bOn != !IsSpeechMode() && IsTextToSpeechChangingEnabled())
        m_pSpeech->Switch(bOn, m_nUILanguage);
}

// Turns speech on by itself, even for an empty text, and then checks whether that worked before it
// uses the manager.
void CHLEView::SpeakText(LPCWSTR pszText, int nLength) {
    InitTextToSpeech(TRUE);
    if (IsSpeechMode() && nLength > 0)
        GetSpeechManager()->Speak(pszText, nLength);
}

void CHLEView::StopSpeaking() {
    if (IsSpeechMode())
        GetSpeechManager()->StopSpeaking();
}

void CHLEView::SpeakCharacter(WCHAR character) {
    // Without this test SpeakText would turn speech on at the first character.
    if (IsSpeechMode())
        SpeakText(&character, 1);
}

void CHLEView::SpeakPage() {
    // The mode is tested before the text is fetched, for the same reason as in SpeakCharacter, and
    // an empty page is passed over.
    if (const LLEString text = IsSpeechMode() && IsPageReady() ? GetPageText() : LLEString(); !text.IsEmpty())
        SpeakText(text, text.GetLength());
}

void CHLEView::SpeakBetween(const LLEObject& one, const LLEObject& other) {
    if (!IsSpeechMode() || !IsPageReady())
        return;
    const LLERange range = m_document.GetRangeFromObjects(one, other);
    const LLEString text = m_document.GetPageText(range.start, range.length());
    SpeakText(text, text.GetLength());
}

void CHLEView::SpeakLine() {
    // Both copies start at the selection's end and are moved to the first and last character of
    // its line; if either move fails, nothing is spoken.
    LLEObject first = m_pSelection->GetEndPos(FALSE), last = first;
    if (IsSpeechMode() && m_pMoveTo->FirstChar(first) && m_pMoveTo->LastChar(last))
        SpeakBetween(first, last);
}

// Moves by object, word or sentence and to either end of the text speak the stretch between the
// two positions, moves by line the whole new line. Moves not listed, such as those by paragraph,
// page or cell, stay silent.
void CHLEView::SpeakMovement(int nMove, const LLEObject& after, const LLEObject& before, BOOL) {
    switch (nMove) {
    case HLE_MOVE_PREVOBJECT:
    case HLE_MOVE_NEXTOBJECT:
    case HLE_MOVE_PREVWORD:
    case HLE_MOVE_NEXTWORD:
    case HLE_MOVE_PREVSENTENCE:
    case HLE_MOVE_NEXTSENTENCE:
    case HLE_MOVE_TEXTSTART:
    case HLE_MOVE_TEXTEND:
        return SpeakBetween(before, after);
    case HLE_MOVE_LINEUP:
    case HLE_MOVE_LINEDOWN:
        return SpeakLine();
    }
}

void CHLEView::OnSpeechCommand(UINT nID) {
    // These two only move the selection, so they work with speech off as well. Holding Shift is
    // passed on to MoveSelection.
    if (nID == ID_TEC_TTS_NEXTSENTENCE || nID == ID_TEC_TTS_PREVSENTENCE) {
        MoveSelection(nID == ID_TEC_TTS_NEXTSENTENCE ? HLE_MOVE_NEXTSENTENCE : HLE_MOVE_PREVSENTENCE,
                      ::GetKeyState(VK_SHIFT) < 0);
        return;
    }
    if (!IsSpeechMode())
        return;
    // The word or sentence at the cursor: on to its end, and from there back to its beginning.
    const auto speakUnit = [this](int nMoveForwards, int nMoveBack) {
        LLEObject anchor, end = m_pSelection->GetEndPos(FALSE);
        MoveCursor(nMoveForwards, TRUE, anchor, end);
        // During zone validation this holds the position within the active zone, so that no text
        // of a hidden zone is read out. The work is done on copies, and the selection itself isn't
        // set.
        KeepInActiveZone(end);
        LLEObject begin = end;
        MoveCursor(nMoveBack, TRUE, anchor, begin);
        KeepInActiveZone(begin);
        SpeakBetween(begin, end);
    };
    switch (nID) {
    case ID_TEC_TTS_PAUSE:
        return m_pSpeech->TogglePause();
    case ID_TEC_TTS_FASTER:
        return m_pSpeech->ChangeRate(+1);
    case ID_TEC_TTS_SLOWER:
        return m_pSpeech->ChangeRate(-1);
    case ID_TEC_TTS_DEFAULTS:
        return m_pSpeech->RestoreDefaults();
    case ID_TEC_TTS_SPEAKWORD:
        return speakUnit(HLE_MOVE_NEXTWORD, HLE_MOVE_PREVWORD);
    case ID_TEC_TTS_SPEAKSENTENCE:
        return speakUnit(HLE_MOVE_NEXTSENTENCE, HLE_MOVE_PREVSENTENCE);
    case ID_TEC_TTS_SPEAKPAGE:
        return SpeakPage();
    }
}
