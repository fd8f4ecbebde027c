// One training run: the checks, the two dialogs, and the changes to the document.
#include "editor/proofing/training/TrainingHandler.h"

#include "editor/proofing/ResourceIds.h"
#include "editor/proofing/ToolHelpers.h"
#include "editor/proofing/TrackedRanges.h"
#include "editor/proofing/training/CheckTrainingDlg.h"
#include "editor/proofing/training/LearnRecord.h"
#include "editor/proofing/training/TrainingDlg.h"
#include "editor/shell/EditorView.h"
#include "frame/control/TraceScope.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/mfc/App.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/LLESelection.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr int MOST_LETTERS = 5; // in one shape

// A letter that was typed has no picture on the page, so nothing can be learned from it.
BOOL IsEditedCharInSel(const LLELetterExArray& letters, int nSel, int nSelLength) {
    // A length of 0, as with a caret, still checks the letter at `nSel`. The range is cut to the
    // array at both ends.
    BOOL bEdited = FALSE;
    for (int i = std::max(nSel, 0); i < nSel + std::max(nSelLength, 1) && i < letters.GetSize(); ++i)
        bEdited |= !letters[i].hasPlace();
    TRACE_MESSAGE(Detail, "TrainingHandler.IsEditedCharInSel: <bEdited = ", bEdited, ">");
    return bEdited;
}

void RemoveEditedChars(LLELetterExArray& letters, int& nSel) {
    // Goes backwards so that a removal does not shift the letters still to be looked at. If
    // letters 1 and 4 have no place, an `nSel` of 3 becomes 2. The selected length can stay,
    // because DoTraining has refused selections with such letters.
    for (INT_PTR i = letters.GetUpperBound(); i >= 0; --i) {
        if (letters[i].hasPlace())
            continue;
        letters.RemoveAt(i);
        if (i < nSel)
            --nSel;
    }
}

HPAGE GetKernelPage(HM::IP<HM::IImage> image) {
    HM::IP<HM::IEngPage> page;
    HPAGE hPage = nullptr;
    if (FAILED(image->GetHPAGE(page.Out())))
        TRACE_MESSAGE(Error, "TrainingHandler.DoTraining: function HM::IImage::GetHPAGE failed!");
    else if (FAILED(page->GetHPAGE(&hPage)))
        TRACE_MESSAGE(Error, "TrainingHandler.DoTraining: function HM::IEngPage::GetHPAGE failed!");
    return hPage;
}

} // namespace

CTrainingHandler::CTrainingHandler() = default;

CTrainingHandler::~CTrainingHandler() = default;

BOOL CTrainingHandler::IsPageOpen() const {
    return m_pView && m_pView->m_hWnd && m_pView->GetLLEDocument().IsOpened() &&
           m_pView->GetLLEDocument().IsPageOpened();
}

// Asked after each dialog, during which the host may have closed the document or turned the page.
BOOL CTrainingHandler::IsTrainedPageOpen() const {
    // Compares with the page that DoTraining stored before the first dialog, so another page of
    // the same document does not pass.
    return IsPageOpen() && m_pView->GetOpenedPage().get() == m_ipPage.get();
}

BOOL CTrainingHandler::IsTrainingEnabled(HM::IP<HM::IDocument> document) {
    // The view must have the keyboard focus, and a caret inside a word is enough; no text needs to
    // be selected.
    if (!IsPageOpen() || !document || ::GetFocus() != m_pView->m_hWnd)
        return FALSE;
    const int nType = m_pView->GetSelection()->GetType();
    LLEObject objBegin, objEnd;
    return (nType == LLE_SELECTION_TEXT || nType == LLE_SELECTION_CARET) &&
           GetCurrentWord(objBegin, objEnd) && GetActivePageImage(document);
}

// Returns E_FAIL when the run could not start, 1 when something was learned and kept, and 0
// otherwise.
int CTrainingHandler::DoTraining(HM::IP<HM::IDocument> document) {
    TRACE_SCOPE("TrainingHandler.DoTraining", "HM::IDocument = 0x%x",
                document ? document.operator->() : nullptr);
    if (!IsTrainingEnabled(document)) {
        TRACE_MESSAGE(Error, "TrainingHandler.DoTraining: Training is disabled");
        return trace.LogReturn(E_FAIL);
    }
    const CLifeGuard guard(m_pView); // the view owns this object
    HM::IP<HM::IImage> image = GetActivePageImage(document);
    HM::ImageInfo info{};
    if (const HRESULT hr = image->GetImageInfo(&info); FAILED(hr)) {
        TRACE_MESSAGE(Error,
                      "TrainingHandler.DoTraining: function HM::IImage::GetImageInfo failed! HRESULT = ", hr);
        return trace.LogReturn(E_FAIL);
    }
    TRACE_CHECK(info.colorScheme == HM::eBW_Vanilla);
    m_nResX = info.xDpi;
    m_nResY = info.yDpi;

    LLELetterExArray letters;
    int nSel = 0, nSelLength = 0;
    if (!GetSelCharsEnvironment(letters, nSel, nSelLength))
        return trace.LogReturn(E_FAIL);
    // A longer selection is cut and not refused: of eight selected letters the first five are
    // trained.
    nSelLength = std::min(nSelLength, MOST_LETTERS);
    if (IsEditedCharInSel(letters, nSel, nSelLength)) {
        ShowMessage(IDS_TRAINING_EDITED);
        return trace.LogReturn(E_FAIL);
    }
    m_hPage = GetKernelPage(image);
    if (!m_hPage)
        return trace.LogReturn(E_FAIL);
    // The page stays set for the whole run and is taken back after Train. A return added in
    // between would have to reset it as well.
    if (const int nError = CoreSetActualImage(m_hPage)) {
        ShowMessage(IDS_TRAINING_FAILED);
        TRACE_MESSAGE(Error,
                      "TrainingHandler.DoTraining: function CoreSetActualImage failed! KRNERR = ", nError);
        return trace.LogReturn(E_FAIL);
    }

    m_ipPage = m_pView->GetOpenedPage();
    m_ipImage = image;
    m_pView->Guarded(HLE_PROCESS_EDIT, [&] { Train(letters, nSel, nSelLength); });
    // Read after Train, which empties m_arrLearned when the person discards the run. The data then
    // keeps its old identifier.
    const bool bLearned = !m_arrLearned.empty();
    // Each page stores the identifier of the training that was applied to it last.
    if (GUID guid; bLearned && guard.IsAlive() && SUCCEEDED(CoCreateGuid(&guid)))
        m_pView->GetTrainingDataHandler()->SetGuid(guid);
    m_arrLearned.clear();
    m_listTrain.RemoveAll();
    m_strLearned.Empty();
    CoreSetActualImage(nullptr);
    m_ipImage = {};
    m_ipPage = {};
    return trace.LogReturn(int(bLearned));
}

// The letters of the word in which the selection starts, and the part of them that is selected.
BOOL CTrainingHandler::GetSelCharsEnvironment(LLELetterExArray& letters, int& nSel, int& nSelLength) {
    LLEObject objBegin, objEnd;
    if (!GetCurrentWord(objBegin, objEnd))
        return FALSE;
    GetLetters(objBegin, objEnd, letters);
    const LLERange word = GetRange(objBegin, objEnd), selected = GetSelectedRange(*m_pView);
    // Positions become relative to the word, and the end is cut to it. For a word from 10 to 16
    // and a selection from 12 to 20 this gives `nSel` 2 and a length of 4.
    nSel = selected.start - word.start;
    nSelLength = std::min(selected.end, word.end) - selected.start;
    return TRUE;
}

void CTrainingHandler::Train(LLELetterExArray& letters, int nSel, int nSelLength) {
    // Must be asked before the next line removes the very letters that it looks for. The answer is
    // needed at the end, to decide whether the word is read again.
    const BOOL bEdited = IsEditedCharInSel(letters, 0, int(letters.GetSize()));
    RemoveEditedChars(letters, nSel);
    if (!TrainingDlg(letters, nSel, nSelLength))
        return;
    // CheckTrainingDlg would accept an empty list without asking, and then no word would change.
    if (m_listTrain.empty())
        return ForceChangesOnCurrentWord();

    int nIndex = 0, nIndexTop = 0, nResult = CHECK_NONE;
    // Training again starts from the letters of the chosen word, with the selection that the check
    // dialog handed back. Success returns to the top of the list; after a cancel the check dialog
    // opens at the same word.
    while ((nResult = CheckTrainingDlg(nIndex, nIndexTop, nSel, nSelLength)) == CHECK_TRAIN_AGAIN)
        if (TrainingDlg(m_listTrain[size_t(nIndex)].m_arrLetters, nSel, nSelLength))
            nIndex = nIndexTop = 0;

    if (nResult == CHECK_DISCARD) {
        // Deletes all shapes of this run, including those from training again. The exchange leaves
        // the member empty, which is how DoTraining sees that nothing was kept.
        std::ranges::for_each(std::exchange(m_arrLearned, {}), LearnDeleteLetter);
    } else if (nResult == CHECK_ACCEPT && IsTrainedPageOpen()) {
        // Reading the current word again may change its length, and so move the words of the list.
        std::vector<LLERange> words;
        for (const CRecTrain& record : m_listTrain)
            words.push_back({record.m_nBegin, record.m_nEnd});
        // The ranges must be tracked before CheckCurrentWord changes the text, or the list's
        // positions would be out of date.
        const CTrackedRanges tracked(m_pView->GetLLEDocument(), words);
        const CHLEView::CUndoGroup undo(m_pView, LLC_LETTERS);
        if (bEdited)
            CheckCurrentWord();
        ReplaceModifiedWords(tracked);
    }
}

// ---- dialogs ----

void CTrainingHandler::ShowMessage(UINT nIDText) {
    m_pView->ShowModal([&] { return HLEMessageBoxID(nIDText, MB_OK, UINT(-1)); });
}

// TRUE means that the shape was learned and the page is still open. FALSE may also follow a
// successful learning, when the page has gone; the shape is then already in m_arrLearned and
// counts for DoTraining.
BOOL CTrainingHandler::TrainingDlg(const LLELetterExArray& letters, int nSel, int nSelLength) {
    HLEARNOBJECT hLearnObject = 0;
    ConvLettersToLearnObject(letters, hLearnObject);
    if (!hLearnObject)
        return FALSE;
    CTrainingDlg dlg(m_pView);
    dlg.SetLearnObject(hLearnObject, nSel, nSelLength);
    dlg.m_hPage = m_hPage;
    const bool bLearned = m_pView->ShowModal([&] { return dlg.DoModal(); }) == IDOK;
    // Uses the dialog's handle and not the local one, since the dialog may have replaced the
    // object. The rectangle has to be read before the object is freed.
    m_rcLearned = CLearnRecord(dlg.m_hLearnObject).GetLetterRect();
    LearnFreeObject(dlg.m_hLearnObject);
    if (!bLearned)
        return FALSE;
    m_strLearned = dlg.GetText();
    m_arrLearned.push_back(dlg.m_hART);
    if (!IsTrainedPageOpen())
        return FALSE;
    CheckText(dlg.m_hART);
    return TRUE;
}

int CTrainingHandler::CheckTrainingDlg(int& nIndex, int& nIndexTop, int& nSel, int& nSelLength) {
    // With a single word there is nothing to choose from, so it is accepted without a dialog and
    // the positions stay as they are.
    if (m_listTrain.size() <= 1)
        return CHECK_ACCEPT;
    CCheckTrainingDlg dlg(m_pView);
    dlg.SetHPAGE(m_hPage);
    dlg.SetTrainList(&m_listTrain);
    dlg.SetCurSel(nIndex, nIndexTop, nSel, nSelLength);
    m_pView->ShowModal([&] { return dlg.DoModal(); });
    dlg.GetCurSel(&nIndex, &nIndexTop, &nSel, &nSelLength);
    return dlg.m_nResult;
}

// ---- changing the document ----

// For a shape that changed no word, not even its own: the letters that were read from its ink get the learned
// text anyway. After a click in the dialog they may be others than the selected ones.
void CTrainingHandler::ForceChangesOnCurrentWord() {
    LLEObject objBegin, objEnd;
    if (m_strLearned.IsEmpty() || !GetCurrentWord(objBegin, objEnd))
        return;
    LLELetterExArray word;
    GetLetters(objBegin, objEnd, word);
    const auto isLearned = [this](const LLELetterEx& letter) {
        ARTChar art{};
        ConvLetterToARTChar(letter, art);
        // A letter counts when the line down its middle, one pixel wide, meets the learned
        // rectangle. With a rectangle from 105 to 130, a letter from 100 to 120 belongs to it, but
        // one from 125 to 150, with its middle at 137, merely touches it.
        const int x = CRect(art.place).CenterPoint().x;
        return letter.hasPlace() &&
               !(CRect(x, art.place.top, x + 1, art.place.bottom) & m_rcLearned).IsRectEmpty();
    };
    // Takes the first unbroken run of such letters. When there is none, both searches end at the
    // end of the word and the count is 0.
    const auto first = std::find_if(word.begin(), word.end(), isLearned);
    const int nCount = int(std::find_if_not(first, word.end(), isLearned) - first);
    if (nCount == 0)
        return;
    LLELetterExArray letters;
    for (int i = 0; i < m_strLearned.GetLength(); ++i) {
        // The new letters take over everything but the character from the old ones, and the last
        // old letter serves for any surplus: three characters over two letters copy letters 0, 1
        // and 1. A shorter text simply replaces more letters than it has.
        letters.Add(first[std::min(i, nCount - 1)]);
        letters[i].unit = m_strLearned[i];
    }
    KeepLineEnd(letters, letters.GetSize(), first[nCount - 1]);
    const int nBegin = GetRange(objBegin, objEnd).start + int(first - word.begin());
    ReplaceLetters({nBegin, nBegin + nCount}, letters);
    ShowCaretAt(nBegin);
}

// A word with typed letters is not on the list, so it is read again by itself.
void CTrainingHandler::CheckCurrentWord() {
    LLEObject objBegin, objEnd;
    LLELetterExArray letters, newLetters;
    if (!GetCurrentWord(objBegin, objEnd))
        return;
    GetLetters(objBegin, objEnd, letters);
    // If reading fails, the word stays as it was typed.
    if (!Reread(letters, 0, newLetters))
        return;
    const LLERange word = GetRange(objBegin, objEnd);
    ReplaceLetters(word, newLetters);
    ShowCaretAt(word.start);
}

// `words` has the present place of each record of the list.
void CTrainingHandler::ReplaceModifiedWords(const CTrackedRanges& words) {
    const CWaitCursor wait;
    // The replacements can change the length of words before the selection, so its start is
    // tracked and the caret is put where it has moved to.
    const CTrackedRanges selected(m_pView->GetLLEDocument(), {GetSelectedRange(*m_pView)});
    for (size_t i = 0; i < m_listTrain.size(); ++i)
        ReplaceLetters(words[i], m_listTrain[i].m_arrLetters);
    ShowCaretAt(selected[0].start);
}

void CTrainingHandler::ReplaceLetters(LLERange range, const LLELetterExArray& letters) {
    LLELetterArray plain;
    letters.ToLetters(plain);
    const LLEObject begin = m_pView->GetSelection()->GetLLEObject(range.start);
    // Replaces `range.length()` letters by the new ones, whose number may differ. Positions behind
    // the range are then no longer valid unless they are tracked.
    m_pView->DoCommand(LLC_LETTERS, &begin, range.length(), int(sizeof(LLELetter)), plain.GetData(),
                       int(plain.GetSize()));
}

void CTrainingHandler::ShowCaretAt(int nPosition) {
    LLESelection& selection = *m_pView->GetSelection();
    const LLEObject caret = selection.GetLLEObject(nPosition);
    // Both ends are the same, so the selection shrinks to a caret.
    selection.SetRange(caret, caret);
    m_pView->RedrawInvalidRect(TRUE);
    m_pView->RefreshView();
}
