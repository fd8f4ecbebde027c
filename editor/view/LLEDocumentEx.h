// The engine's document and selection as the editing view owns them: what the engine announces goes to the
// view's hooks.
#pragma once

#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLESelection.h"

class CHLEView;

class LLESelectionEx : public LLESelection {
public:
    using LLESelection::LLESelection;
};

class LLEDocumentEx : public LLEDocument {
public:
    ~LLEDocumentEx() override;

    CHLEView* m_pView = nullptr; // without one, notifications have no effect

    void OnPageModifiedFlagChanged(int nPage, BOOL bModified) override;
    void OnImageModifiedFlagChanged(int nPage, BOOL bModified) override;
    void OnModifiedFlagChanged(BOOL bModified) override;
    void OnSelectionChanged(int nOldType, int nNewType) override;
    void OnUpdateUI() override;

    LLESelection* CreateSelection() override;
    void DeleteSelection(LLESelection* pSelection) override;
};
