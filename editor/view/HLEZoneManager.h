// Zone validation: the view shows and selects the text of one zone at a time. Zones without text are
// skipped. The view has a manager only while it is in this mode.
#pragma once

#include "toolkit/engine/LLENodes.h"

class CHLEView;

class CHLEZoneManager {
public:
    explicit CHLEZoneManager(CHLEView* pView);
    virtual ~CHLEZoneManager(); // ends the mode
    CHLEZoneManager(const CHLEZoneManager&) = delete;
    CHLEZoneManager& operator=(const CHLEZoneManager&) = delete;

    BOOL IsValidationMode() const { return m_bValidating; }
    void SetValidationMode(BOOL bOn);
    int GetFormerViewFormat() const { return m_nFormerViewFormat; } // that returns when the mode ends

    // `nID`: the command for the first, previous, next or last zone.
    BOOL MoveToZone(UINT nID);
    BOOL IsCommandEnabled(UINT nID) const;
    BOOL ShowZones(LLEZoneNode* pZone, BOOL bAll);

    BOOL SetActiveZone(int nIndex);
    int GetActiveZoneIndex() const;      // -1: none
    LLERange GetActiveZoneRange() const; // {-1, -1}: none
    LLEString GetActiveZoneText() const;
    BOOL SetActiveZoneText(LPCWSTR pszText);

    // What keeps a person's hands off the text that the mode hides.
    BOOL SelectActiveZone();
    BOOL KeepInActiveZone(LLEObject& object) const; // moves it to the nearest end; FALSE: there is no text
    BOOL JoinsHiddenZone(UINT nKey) const;          // Backspace and Delete at the zone's ends
    void FollowSelection();                         // after the engine has moved it

    void OnPageClosing();
    void OnPageOpened();

private:
    void LoadTree();
    LLEZoneNode* FindZone(UINT nID) const;

    CHLEView* const m_pView;
    LLEZoneManager* const m_pEngineZones;
    LLEZoneNode* m_pTree = nullptr;
    LLEZoneNode* m_pActiveZone = nullptr;
    BOOL m_bValidating = FALSE;
    int m_nFormerViewFormat = 0;
};
