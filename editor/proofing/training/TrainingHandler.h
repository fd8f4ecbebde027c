// Teaches the recogniser the shape of the selected letters, reads the page again with it and, once the person
// has accepted the changed words, writes them into the document.
#pragma once

#include "editor/proofing/training/TrainList.h"
#include "toolkit/framework/Document.h"
#include "toolkit/learn/Learn.h"

#include <vector>

class CEditorView;
class CTrackedRanges;

class CTrainingHandler {
public:
    CTrainingHandler();
    virtual ~CTrainingHandler();

    BOOL IsTrainingEnabled(HM::IP<HM::IDocument> document);
    // 1 when shapes were learned and kept, 0 when none was, E_FAIL when training could not start.
    int DoTraining(HM::IP<HM::IDocument> document);

    CEditorView* m_pView = nullptr; // the owner sets it

private:
    // ---- one run (TrainingHandler.cpp) ----
    BOOL GetSelCharsEnvironment(LLELetterExArray& letters, int& nSel, int& nSelLength);
    void Train(LLELetterExArray& letters, int nSel, int nSelLength);
    BOOL TrainingDlg(const LLELetterExArray& letters, int nSel, int nSelLength);
    int CheckTrainingDlg(int& nIndex, int& nIndexTop, int& nSel, int& nSelLength);
    void ForceChangesOnCurrentWord();
    void CheckCurrentWord();
    void ReplaceModifiedWords(const CTrackedRanges& words);
    void ReplaceLetters(LLERange range, const LLELetterExArray& letters);
    void ShowCaretAt(int nPosition);
    void ShowMessage(UINT nIDText);
    BOOL IsPageOpen() const;
    BOOL IsTrainedPageOpen() const;

    // ---- reading the page again (TrainingHandlerWords.cpp) ----
    BOOL GetCurrentWord(LLEObject& objBegin, LLEObject& objEnd);
    BOOL GetFirstWord(LLEObject& objBegin, LLEObject& objEnd);
    BOOL GetNextWord(LLEObject& objBegin, LLEObject& objEnd);
    BOOL GetLine(LLEObject& objBegin, LLEObject& objEnd);
    LLERange GetRange(const LLEObject& objBegin, const LLEObject& objEnd);
    void GetLetters(const LLEObject& objBegin, const LLEObject& objEnd, LLELetterExArray& letters);
    void ConvLetterToARTChar(const LLELetterEx& letter, ARTChar& art) const;
    void ConvARTCharToLetter(const ARTChar& art, LLELetterEx& letter) const;
    void ConvLettersToLearnObject(const LLELetterExArray& letters, HLEARNOBJECT& hLearnObject) const;
    BOOL ConvLearnObjectToLetters(HLEARNOBJECT hLearnObject, const LLELetterExArray& oldLetters,
                                  LLELetterExArray& newLetters) const;
    BOOL Reread(const LLELetterExArray& oldLetters, HART hART, LLELetterExArray& newLetters) const;
    CRecTrain* SearchItemInTrainList(int nBegin, int nEnd);
    void CreateItemInTrainList(int nBegin, int nEnd, const LLELetterExArray& letters);
    static void RefreshItemInTrainList(CRecTrain& record, const LLELetterExArray& letters);
    void SetItemEnvironmentStrings(CRecTrain& record);
    void CheckWord(const LLEObject& objBegin, const LLEObject& objEnd, HART hART);
    void CheckText(HART hART);

    // These three are empty between runs.
    CRecTrainList m_listTrain;
    std::vector<HART> m_arrLearned;
    LLEString m_strLearned; // the text of the shape learned last
    CRect m_rcLearned;      // and its ink on the page, in pixels

    HM::IP<HM::IPage> m_ipPage;   // in training
    HM::IP<HM::IImage> m_ipImage; // keeps m_hPage valid
    HPAGE m_hPage = nullptr;
    int m_nResX = 0, m_nResY = 0;
};
