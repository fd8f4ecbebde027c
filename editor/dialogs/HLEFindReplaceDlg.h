// The sheet that finds, replaces and marks text. It is modal, but its buttons work on the document at once.
// For a host it can also just ask: then the first button closes it and nothing is searched.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/view/controls/HLEUnicodeEdit.h"
#include "toolkit/engine/LLERecords.h"

class CHLEFindReplaceDlg;

class CHLEFindPage : public CHLEPropertyPage {
public:
    CHLEFindPage();

protected:
    CHLEFindPage(UINT nTemplate, const HLEHelpTopics& help) : CHLEPropertyPage(nTemplate, help) {}
    CHLEFindReplaceDlg& GetSheet() const;
    void InitEdit(CHLEUnicodeEdit& edit, int nID);
    void ShowText(CHLEUnicodeEdit& edit, const LLEString& text);

    virtual void UpdateControls(); // from the sheet's record
    virtual void ReadControls();   // into it

    BOOL OnInitDialog() override;
    BOOL OnSetActive() override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    afx_msg void OnSearchChanged();
    afx_msg void OnEditFocused();
    DECLARE_MESSAGE_MAP()

    bool m_bUpdating = false; // the page itself is writing into its fields

private:
    CHLEUnicodeEdit m_editFind;
    CComboBox m_comboDirection;
    CFont m_font;
};

class CHLEReplacePage : public CHLEFindPage {
public:
    CHLEReplacePage();

protected:
    void UpdateControls() override;
    void ReadControls() override;
    BOOL OnInitDialog() override;
    afx_msg void OnReplacementChanged();
    DECLARE_MESSAGE_MAP()

private:
    CHLEUnicodeEdit m_editReplace;
};

class CHLEMarkTextPage : public CHLEFindPage {
public:
    CHLEMarkTextPage();

protected:
    void UpdateControls() override;
    afx_msg void OnMarkPagesClicked();
    DECLARE_MESSAGE_MAP()
};

class CHLEFindReplaceDlg : public CHLEPropertySheet {
public:
    enum Page { FindPage, ReplacePage, MarkPage };
    enum Result { Closed, FindNextPressed, ReplacePressed, ReplaceAllPressed };

    CHLEFindReplaceDlg(UINT nCaptionID, CHLEView* pView);

    // These tell the host of the modal run themselves. The last two return a Result.
    int ShowPage(BOOL bShow, int nPage);
    int ShowFindOnly();
    int ShowReplaceOnly();

    LLEFindReplace m_search; // what the pages show; a caller may set it before the run and read it after

    BOOL OnInitDialog() override;
    BOOL PreTranslateMessage(MSG* pMessage) override;

protected:
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    afx_msg void OnClose() { Close(Closed); }
    DECLARE_MESSAGE_MAP()

private:
    friend class CHLEFindPage;
    friend class CHLEMarkTextPage;

    int Run(CHLEFindPage& first);
    int ShowOnly(CHLEFindPage& page);
    void RemoveButtons();
    void TakeSelectedText();
    bool GetCoveredSelection(CRect& selection, CRect& sheet) const; // in document coordinates
    void ShowOccurrence();
    void MoveAwayFromSelection();
    bool IsPressAfterMove(const MSG& message);
    bool ActivateTabByKey(WCHAR key);

    bool OnButton(UINT nID); // false: it is none of the operations
    void InitSearch(BOOL bContinue);
    CHLEView* BeginOperation(DWORD dwOperation);
    void FindNext();
    void Replace();
    void ReplaceAll();
    BOOL SelectOccurrence(CHLEView& view);
    bool IsOccurrenceSelected() const;
    void MarkAndGoOn(UINT nID);
    void Close(Result result);

    CHLEFindPage m_pageFind;
    CHLEReplacePage m_pageReplace;
    CHLEMarkTextPage m_pageMark;
    bool m_bFreshStart = false; // text or options have changed since the search began
    bool m_bMarkPages = false;
    // The mark page looks for each new text as redaction does, or a misread name would seem not to be there.
    // What follows a text that was highlighted or struck out must be exactly the same.
    bool m_bRedacting = true;
    bool m_bOneShot = false;
    HWND m_hPressed = nullptr;             // the control that the mouse has pressed last
    std::optional<CPoint> m_pointerAtMove; // when the sheet went out of the way; until the mouse is moved
};
