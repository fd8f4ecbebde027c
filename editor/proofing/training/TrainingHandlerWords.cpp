// Reading the words of the page again with a learned shape, and listing those that change.
#include "editor/proofing/training/TrainingHandler.h"

#include "editor/proofing/ToolHelpers.h"
#include "editor/proofing/training/LearnRecord.h"
#include "editor/proofing/training/PageArea.h"
#include "editor/shell/EditorView.h"
#include "frame/control/TraceScope.h"
#include "frame/text/HLEMeasure.h"
#include "platform/mfc/App.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/kernel/Characters.h"

#include <algorithm>
#include <functional>
#include <span>

constexpr LogChannel traceChannel = LogChannel::Editor;
constexpr int WORD_MARGIN = 3; // pixels around a word's picture

// ---- walking ----

BOOL CTrainingHandler::GetCurrentWord(LLEObject& objBegin, LLEObject& objEnd) {
    // Only the start of the selection counts, so a selection that spans several words yields the
    // one it begins in.
    objBegin = m_pView->GetSelection()->GetLLEObject(GetSelectedRange(*m_pView).start);
    if (!m_pView->GetMoveTo()->BeginOfWord(objBegin, LLE_WORD_RECOGNISED))
        return FALSE;
    objEnd = objBegin;
    m_pView->GetMoveTo()->EndOfWord(objEnd, LLE_WORD_RECOGNISED);
    // A word without length is refused here, so the caller gets TRUE only with something to read.
    return GetRange(objBegin, objEnd).length() > 0;
}

// This and GetNextWord may stop where there is no letter, as in an empty paragraph.
BOOL CTrainingHandler::GetFirstWord(LLEObject& objBegin, LLEObject& objEnd) {
    objBegin = m_pView->GetSelection()->GetBeginPos(FALSE);
    if (!m_pView->GetMoveTo()->FirstPara(objBegin))
        return FALSE;
    objEnd = objBegin;
    m_pView->GetMoveTo()->EndOfWord(objEnd, LLE_WORD_RECOGNISED);
    return TRUE;
}

BOOL CTrainingHandler::GetNextWord(LLEObject& objBegin, LLEObject& objEnd) {
    // The step starts from objEnd, the end of the word before, and never reads objBegin. A caller
    // must pass objEnd on unchanged from one call to the next.
    if (!m_pView->GetMoveTo()->NextWord(objEnd, LLE_WORD_RECOGNISED))
        return FALSE;
    objBegin = objEnd;
    m_pView->GetMoveTo()->EndOfWord(objEnd, LLE_WORD_RECOGNISED);
    return TRUE;
}

BOOL CTrainingHandler::GetLine(LLEObject& objBegin, LLEObject& objEnd) {
    // objBegin comes in as a position somewhere in the line and leaves as the line's first
    // character.
    if (!m_pView->GetMoveTo()->FirstChar(objBegin))
        return FALSE;
    objEnd = objBegin;
    return m_pView->GetMoveTo()->LastChar(objEnd);
}

LLERange CTrainingHandler::GetRange(const LLEObject& objBegin, const LLEObject& objEnd) {
    return m_pView->GetLLEDocument().GetRangeFromObjects(objBegin, objEnd);
}

void CTrainingHandler::GetLetters(const LLEObject& objBegin, const LLEObject& objEnd,
                                  LLELetterExArray& letters) {
    const LLERange range = GetRange(objBegin, objEnd);
    LLELetterArray plain;
    m_pView->GetLLEDocument().GetPageLetters(range.start, range.length(), plain);
    letters.FromLetters(plain);
}

// ---- letters and learn objects ----

void CTrainingHandler::ConvLetterToARTChar(const LLELetterEx& letter, ARTChar& art) const {
    // Letters hold their places in twips, learn objects in pixels of the page. The resolutions
    // start at 0, so they must be set from the page in training before this or the reverse
    // conversion runs.
    art.code = U2I(letter.unit);
    art.place = letter.place;
    ScaleTwipsRectToPixels(&art.place, m_nResX, m_nResY, 100);
}

void CTrainingHandler::ConvARTCharToLetter(const ARTChar& art, LLELetterEx& letter) const {
    // Only the code, origin, reserved field and place are overwritten. The rest stays as the
    // caller had it, which is why ConvLearnObjectToLetters passes in a copy of an old letter.
    letter.unit = art.code;
    ChrConvInternal2Unicode(&letter.unit);
    letter.origin = LLE_ORIGIN_TRAINING;
    letter.reserved = 0;
    letter.place = art.place;
    ScalePixelRectToTwips(&letter.place, m_nResX, m_nResY, 100);
}

// What a shape has replaced in this run, another may replace again.
void CTrainingHandler::ConvLettersToLearnObject(const LLELetterExArray& letters,
                                                HLEARNOBJECT& hLearnObject) const {
    LLELetterArray plain;
    letters.ToLetters(plain);
    const std::vector<learn::Trust> trust = m_pView->GetProofing()->GetTrust(plain);
    std::vector<ARTChar> source;
    for (INT_PTR i = 0; i < letters.GetSize(); ++i) {
        ARTChar& art = source.emplace_back();
        ConvLetterToARTChar(letters[i], art);
        // The field has two uses: here it carries the letter's trust into the engine, while in a
        // result it tells how many new letters stand for how many old ones.
        art.run = WORD(letters[i].m_bChanged ? learn::Trust::Doubtful : trust[size_t(i)]);
    }
    hLearnObject = CLearnRecord::Create(source);
}

// Returns whether the result changes any letter.
BOOL CTrainingHandler::ConvLearnObjectToLetters(HLEARNOBJECT hLearnObject, const LLELetterExArray& oldLetters,
                                                LLELetterExArray& newLetters) const {
    const std::vector<ARTChar> result = CLearnRecord(hLearnObject).GetResult();
    newLetters.RemoveAll();
    BOOL bModified = FALSE;
    // i walks the result and j the old letters. When "rn" is read as "m", the run has 1 new letter
    // for 2 old ones, so i moves by 1 and j by 2 and both point at matching letters again.
    for (size_t i = 0, j = 0; i < result.size() && INT_PTR(j) < oldLetters.GetSize();) {
        const size_t nNew = size_t(ARTNewLetters(result[i].run)), nOld = size_t(ARTOldLetters(result[i].run));
        if (nNew == 0 && nOld == 0) {
            // Zero on both sides marks a letter left alone. It is copied whole, so a change mark
            // from an earlier shape survives.
            newLetters.Add(oldLetters[INT_PTR(j++)]);
            ++i;
            continue;
        }
        // Letters added before this point stay in newLetters, so the array counts only when the
        // result is TRUE.
        if (nNew == 0 || nOld == 0 || i + nNew > result.size() || INT_PTR(j + nOld) > oldLetters.GetSize())
            return FALSE; // a malformed run: empty on one side, or beyond the word
        for (size_t k = 0; k < nNew; ++k) {
            // Each new letter starts as a copy of the old one at the same place in the run, and
            // the last old one serves for any surplus: with 2 old and 3 new, the copies are of 0,
            // 1 and 1.
            LLELetterEx letter = oldLetters[INT_PTR(j + std::min(k, nOld - 1))];
            ConvARTCharToLetter(result[i + k], letter);
            letter.m_bChanged = TRUE;
            letter.flags |= LETTER_TRAINED;
            newLetters.Add(letter);
        }
        KeepLineEnd(newLetters, INT_PTR(nNew), oldLetters[INT_PTR(j + nOld - 1)]);
        i += nNew;
        j += nOld;
        bModified = TRUE;
    }
    return bModified;
}

// With one shape, or with all for 0. Returns whether the letters change.
BOOL CTrainingHandler::Reread(const LLELetterExArray& oldLetters, HART hART,
                              LLELetterExArray& newLetters) const {
    HLEARNOBJECT hLearnObject = 0;
    ConvLettersToLearnObject(oldLetters, hLearnObject);
    if (!hLearnObject)
        return FALSE;
    // The recheck takes the handle's address, so the result must be read through the handle as it
    // stands after the call.
    const BOOL bModified = LearnRecheckLetters(&hLearnObject, hART) == 0 &&
                           ConvLearnObjectToLetters(hLearnObject, oldLetters, newLetters);
    // Reached on success and failure alike; the letters have been copied out by then.
    LearnFreeObject(hLearnObject);
    return bModified;
}

// ---- the list ----

CRecTrain* CTrainingHandler::SearchItemInTrainList(int nBegin, int nEnd) {
    // The start of the word alone is the key, and a differing end is merely traced. This relies on
    // the document keeping its positions while the list is in use.
    const auto found = std::ranges::find(m_listTrain, nBegin, &CRecTrain::m_nBegin);
    CRecTrain* const pRecTrain = found == m_listTrain.end() ? nullptr : &*found;
    if (pRecTrain)
        TRACE_CHECK(nEnd == pRecTrain->m_nEnd);
    return pRecTrain;
}

// A word may be broken over two lines. Its picture shows the part in which the first letter has changed.
static std::span<const LLELetterEx> GetShownPart(const LLELetterExArray& letters) {
    const auto endsLine = [](const LLELetterEx& letter) { return letter.flags & LETTER_LINEEND; };
    auto first = letters.begin();
    const auto changed = std::find_if(first, letters.end(), std::mem_fn(&LLELetterEx::m_bChanged));
    // Moves first past each line end before the changed letter. With letters 0 to 7, a line end at
    // 3 and the first change at 5, the part is 4 to 7; with the change at 2 it is 0 to 3.
    for (auto end = first; (end = std::find_if(end, changed, endsLine)) != changed;)
        first = ++end;
    // The search includes the changed letter, which may itself end the line. The line end belongs
    // to the part, hence the 1 added below, except when none was found and last is already the
    // end.
    const auto last = std::find_if(changed, letters.end(), endsLine);
    return {first, last == letters.end() ? last : last + 1};
}

void CTrainingHandler::CreateItemInTrainList(int nBegin, int nEnd, const LLELetterExArray& letters) {
    CRecTrain& record = m_listTrain.emplace_back();
    record.m_nBegin = nBegin;
    record.m_nEnd = nEnd;
    record.m_arrLetters.Copy(letters);
    for (const LLELetterEx& letter : GetShownPart(letters))
        record.m_rcWord |= letter.place;
    ScaleTwipsRectToPixels(record.m_rcWord, m_nResX, m_nResY, 100);
    record.m_rcWord.InflateRect(WORD_MARGIN, WORD_MARGIN);
    // Near the page's edge the margin can reach outside the picture, so the rectangle is cut back.
    record.m_rcWord &= GetPageBounds(m_hPage);
    SetItemEnvironmentStrings(record);
}

void CTrainingHandler::RefreshItemInTrainList(CRecTrain& record, const LLELetterExArray& letters) {
    // Must come before the copy: the text shown is the form the word had until this shape changed
    // it.
    record.m_strWord = GetLettersExText(record.m_arrLetters);
    record.m_arrLetters.Copy(letters);
}

void CTrainingHandler::SetItemEnvironmentStrings(CRecTrain& record) {
    LLEObject objBegin = m_pView->GetSelection()->GetLLEObject(record.m_nBegin), objEnd;
    if (!GetLine(objBegin, objEnd))
        return;
    LLELetterExArray letters;
    GetLetters(objBegin, objEnd, letters);
    const LLEString strLine = GetLettersExText(letters);
    const int nLineBegin = GetRange(objBegin, objEnd).start;
    // Offsets count from the start of the line. With the line at 100 and the word from 104 to 109,
    // the left text has 4 characters, the word 5, and the right text starts at 9. That needs one
    // character of text for each document position.
    record.m_strLeft = strLine.Left(record.m_nBegin - nLineBegin);
    record.m_strWord = strLine.Mid(record.m_nBegin - nLineBegin, record.m_nEnd - record.m_nBegin);
    record.m_strRight = strLine.Mid(record.m_nEnd - nLineBegin);
}

// A word that an earlier shape of this run has changed is read in its changed form.
void CTrainingHandler::CheckWord(const LLEObject& objBegin, const LLEObject& objEnd, HART hART) {
    LLELetterExArray letters, newLetters;
    GetLetters(objBegin, objEnd, letters);
    // A word with even one letter that has no place on the page is skipped, since rereading and
    // the word's picture both work from places.
    if (letters.IsEmpty() || !std::all_of(letters.begin(), letters.end(), std::mem_fn(&LLELetter::hasPlace)))
        return;
    // The range is that of the word in the document, even when the record's letters have since
    // become more or fewer.
    const LLERange word = GetRange(objBegin, objEnd);
    CRecTrain* const pRecord = SearchItemInTrainList(word.start, word.end);
    if (!Reread(pRecord ? pRecord->m_arrLetters : letters, hART, newLetters))
        return;
    if (pRecord)
        RefreshItemInTrainList(*pRecord, newLetters);
    else
        CreateItemInTrainList(word.start, word.end, newLetters);
}

void CTrainingHandler::CheckText(HART hART) {
    // Reread takes 0 to mean all shapes, whereas this pass is for a single one.
    TRACE_CHECK(hART != 0);
    const CWaitCursor wait;
    LLEObject objBegin, objEnd;
    for (BOOL bMore = GetFirstWord(objBegin, objEnd); bMore; bMore = GetNextWord(objBegin, objEnd))
        CheckWord(objBegin, objEnd, hART);
}
