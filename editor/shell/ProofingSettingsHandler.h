// Keeps the user's proofing settings while those of a workflow's steps are in force: Save, then Set for each
// step, then Restore. The steps' values go into the view's engine and into a working copy of the kernel
// settings, so the user's own settings are never written. Each view has its own handler.
#pragma once

#include "platform/core/Text.h"
#include "toolkit/framework/Workflow.h"
#include "toolkit/kernel/Languages.h"

#include <bitset>

class CEditorView;

using CLanguageSet = std::bitset<LANGUAGE_COUNT>;

class CProofingSettingsHandler {
public:
    explicit CProofingSettingsHandler(CEditorView& view) : m_view(view) {}
    ~CProofingSettingsHandler() { FreeWorkingSID(); }
    CProofingSettingsHandler(const CProofingSettingsHandler&) = delete;
    CProofingSettingsHandler& operator=(const CProofingSettingsHandler&) = delete;

    bool IsSaved() const { return m_nWorkingSID != NO_SID; }
    int GetWorkingSID() const { return m_nWorkingSID; }

    void Save();
    void Set(HM::IP<HM::IWFUIA_Proof> pStep);
    void Set(HM::IP<HM::IWFA_RecImg> pStep);
    void Restore();

private:
    static constexpr int NO_SID = -1;

    HM::IP<HM::IHMParams> BeginStep(HM::IWFActivity& step, bool& bApplied);
    void SetProfDictionaries(HM::IHMParams& parameters);
    void SetLanguages(HM::IHMParams& parameters);
    void FreeWorkingSID();

    CEditorView& m_view;
    int m_nWorkingSID = NO_SID;
    int m_nPreviousSID = NO_SID; // the kernel's current one before
    bool m_bFollowsSID = false;  // a built-in workflow: its steps have no values of their own
    bool m_bProofingApplied = false, m_bRecognitionApplied = false;

    BOOL m_bMarkers = TRUE, m_bMarkNonDict = TRUE, m_bSkillgraft = TRUE;
    CString m_strTrainingFile, m_strUserDictionary, m_strProfDictionaries;
    CLanguageSet m_languages;
};
