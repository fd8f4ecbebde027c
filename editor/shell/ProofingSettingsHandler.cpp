/*
 * Puts the proofing values of workflow steps into an editor view and takes them out again. Save
 * records what the view has and makes a copy of its kernel settings the current one. The two Set
 * overloads bring the view and that copy in line with a step, and Restore gives the view its
 * recorded values back. Handlers that hold a copy are listed in g_savedHandlers, so that
 * FreeWorkingSID can keep their previous ids valid whichever of them ends first.
 */
#include "editor/shell/ProofingSettingsHandler.h"

#include "editor/shell/EditorView.h"
#include "editor/shell/StepParameters.h"
#include "toolkit/diagnostics/Settings.h"
#include "toolkit/kernel/Dictionaries.h"

#include <cstring>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// The kernel has one current settings id, and the workflows of two editors may end in any order.
std::vector<CProofingSettingsHandler*> g_savedHandlers;

// Changes one bit and leaves the others: 0x3 becomes 0x7 when switched on, and 0x7 becomes 0x3
// when switched off.
void SetFormatterDFMode(int nSID, BOOL bOn) {
    constexpr int headersAndFooters = 0x4, settingGroup = 251;
    // Declared before the setting and so destroyed after it: the switch outlasts each use of the
    // setting.
    const CSIDSwitch settings(nSID);
    CIntSetting mode("formatter.df.mode", 0, settingGroup);
    mode = bOn ? mode | headersAndFooters : mode & ~headersAndFooters;
}

} // namespace

void CProofingSettingsHandler::Save() {
    TRACE_SCOPE("ProofingSettingsHandler.Save", "pEditorView = 0x%x", &m_view);
    // A second Save would record the step's values as the user's own, so it does nothing until
    // Restore.
    if (IsSaved())
        return;
    m_view.EndMarksForProof(); // they are no settings
    m_bMarkers = m_view.HasProperty(LLE_PROPERTY_MARKERS);
    m_bMarkNonDict = m_view.HasProperty(LLE_PROPERTY_NONDICTIONARY);
    m_bSkillgraft = m_view.IsSkillgraftEnabled();
    m_strTrainingFile = m_view.GetTrainingFile();
    m_strUserDictionary = m_view.GetProofing()->GetUserDictionary();
    m_strProfDictionaries = m_view.GetProofing()->GetVerticalDictionaries();
    m_languages = m_view.GetLangDictionarySet();

    // Without the property the flags read as 0, and the steps are taken to have values of their
    // own.
    m_bFollowsSID = m_view.GetWFHelper().GetProperty(HM::PROP_WORKFLOWFLAGS).value_or(0) & HM::WFFLAG_BUILTIN;
    m_bProofingApplied = m_bRecognitionApplied = false;
    // If no copy can be made, IsSaved stays false, so that Set and Restore refuse and leave the
    // view's values alone.
    const int nCopy = KernelCopySID(m_view.GetSID());
    if (nCopy < 0)
        return;
    // Read before kSetSID replaces it, since FreeWorkingSID has to go back to it.
    m_nPreviousSID = kGetSID();
    m_nWorkingSID = nCopy;
    kSetSID(nCopy);
    g_savedHandlers.push_back(this);
}

// The step's parameters; empty when the step can't be applied.
HM::IP<HM::IHMParams> CProofingSettingsHandler::BeginStep(HM::IWFActivity& step, bool& bApplied) {
    // Each kind of step is applied once between Save and Restore. The caller's flag rises only
    // when the parameters have been fetched, so a step that failed here can be tried again.
    HM::IP<HM::IHMParams> parameters;
    if (!IsSaved())
        TRACE_MESSAGE(Error, "ProofingSettingsHandler.Set: not allowed!");
    else if (bApplied)
        TRACE_MESSAGE(Error, "ProofingSettingsHandler.Set: already saved!");
    else if (FAILED(step.GetParams(parameters.Out())) || !parameters)
        TRACE_MESSAGE(Error, "ProofingSettingsHandler.Set: HM::IHMParams parameter is empty!");
    else
        bApplied = true;
    return parameters;
}

void CProofingSettingsHandler::Set(HM::IP<HM::IWFUIA_Proof> pStep) {
    TRACE_SCOPE("ProofingSettingsHandler.Set", "HM::IWFUIA_Proof = 0x%x", pStep.get());
    const auto parameters = BeginStep(*pStep.get(), m_bProofingApplied);
    if (!parameters)
        return;
    if (!m_bMarkers)
        m_view.SetShowMarkers(TRUE);

    // Loading a training file stamps the open page, although nothing has been applied to it.
    CSmrtPage page(m_view.GetOpenedPage());
    // Taken before either branch loads a file and written back below if it has changed.
    const GUID stamp = page.GetTrainingGuid();
    if (m_bFollowsSID) {
        m_view.SetTrainingFile(m_nWorkingSID, FALSE);
    } else {
        // The view is touched only where the step differs from what Save recorded.
        if (const BOOL bMark = StepFlag(*parameters.get(), HM::AP_MARKNONDICTWORDS); bMark != m_bMarkNonDict)
            m_view.SetMarkNonDictWords(bMark);
        if (const BOOL bTrain = StepFlag(*parameters.get(), HM::AP_USEMENDQUILL); bTrain != m_bSkillgraft)
            m_view.SetSkillgraftEnabled(bTrain);
        const CString strFile = StepText(*parameters.get(), HM::AP_TRAININGFILE);
        KernelSetTrainingFile(m_nWorkingSID, strFile);
        m_view.SetTrainingFile(strFile, TRUE);
    }
    if (page.GetTrainingGuid() != stamp)
        page.SetTrainingGuid(stamp);
}

void CProofingSettingsHandler::Set(HM::IP<HM::IWFA_RecImg> pStep) {
    TRACE_SCOPE("ProofingSettingsHandler.Set", "HM::IWFA_RecImg = 0x%x", pStep.get());
    const auto step = BeginStep(*pStep.get(), m_bRecognitionApplied);
    if (!step)
        return;
    // The values of a built-in workflow are in the working copy already, so the view takes them
    // from there by id.
    if (m_bFollowsSID) {
        m_view.SetUserDictionary(m_nWorkingSID);
        m_view.SetProfDictionary(m_nWorkingSID);
        m_view.SetLangDictionary(m_nWorkingSID);
        return;
    }
    HM::IHMParams& parameters = *step.get();
    SetFormatterDFMode(m_nWorkingSID, StepFlag(parameters, HM::AP_HEADERSFOOTERS));
    const CString strDictionary = StepText(parameters, HM::AP_USERDICTIONARY);
    m_view.SetUserDictionary(strDictionary);
    KernelSetUserDictionary(m_nWorkingSID, strDictionary, nullptr);
    SetProfDictionaries(parameters);
    SetLanguages(parameters);
    // Only the first character counts. An empty text leaves the one that came with the copy.
    if (const CString strRejected = StepText(parameters, HM::AP_REJECTCHARACTER); !strRejected.IsEmpty())
        KernelSetRejectionChar(m_nWorkingSID, strRejected[0]);
}

// The view gets the names as one text with a semicolon after each, such as "Law;Medicine;". The
// kernel gets records, so the installed dictionaries are walked through and those found in that
// text are collected.
void CProofingSettingsHandler::SetProfDictionaries(HM::IHMParams& parameters) {
    CString strNames;
    for (const CString& strName : StepTexts(parameters, HM::AP_PROFDICTIONARIES))
        strNames += strName + u";";
    if (strNames != m_strProfDictionaries)
        m_view.SetProfDictionary(strNames);

    KernelDictionaryName installed{};
    int nHandle = 0, nInstalled = 0, nChosen = 0;
    // With none installed, the working copy keeps the list it was copied with, although the view
    // has its names.
    if (ChkGetFirstLangExtDict(installed, nHandle, nInstalled) != 0 || nInstalled <= 0)
        return;
    // One slot for each installed dictionary. The loop also stops when all are taken, so it can't
    // write past the end if more are enumerated than were counted.
    const auto chosen = std::make_unique<KernelDictionaryName[]>(size_t(nInstalled));
    do {
        if (strNames.Find(CString(installed)) >= 0) // also as a part of a name; workflows may rely on that
            std::memcpy(chosen[size_t(nChosen++)], installed, sizeof installed);
    } while (nChosen < nInstalled && ChkGetNextLangExtDict(nHandle, installed) == 0);
    KernelSetProfDictionaries(m_nWorkingSID, chosen.get(), nChosen);
}

void CProofingSettingsHandler::SetLanguages(HM::IHMParams& parameters) {
    CLanguageSet languages;
    int flags[LANGUAGE_COUNT] = {};
    // A code outside the range is dropped, as it would index past the flags. A repeated one sets
    // the same flag again.
    for (const auto& item : StepList(parameters, HM::AP_LANGUAGES))
        if (LONG code = 0; SUCCEEDED(item->GetLong(&code)) && code >= 0 && code < LANGUAGE_COUNT) {
            languages.set(size_t(code));
            flags[code] = 1;
        }
    if (languages != m_languages)
        m_view.SetLangDictionarySet(languages);
    KernelSetLanguages(m_nWorkingSID, flags);
}

void CProofingSettingsHandler::Restore() {
    TRACE_SCOPE("ProofingSettingsHandler.Restore");
    if (!IsSaved()) {
        TRACE_MESSAGE(Error, "ProofingSettingsHandler.Restore: not allowed!");
        return;
    }
    // Comes first, so that the working copy isn't the kernel's current one while the view gets its
    // values back.
    FreeWorkingSID();
    m_view.EndMarksForProof();
    if (m_view.HasProperty(LLE_PROPERTY_MARKERS) != m_bMarkers)
        m_view.SetShowMarkers(m_bMarkers);
    if (m_view.HasProperty(LLE_PROPERTY_NONDICTIONARY) != m_bMarkNonDict)
        m_view.SetMarkNonDictWords(m_bMarkNonDict);
    m_view.SetSkillgraftEnabled(m_bSkillgraft);
    if (m_strUserDictionary.CompareNoCase(m_view.GetProofing()->GetUserDictionary()) != 0)
        m_view.SetUserDictionary(m_strUserDictionary);
    m_view.SetProfDictionary(m_strProfDictionaries);
    if (m_view.GetLangDictionarySet() != m_languages)
        m_view.SetLangDictionarySet(m_languages);
    // The flag matches the one in Set: FALSE for a built-in workflow, TRUE for a file named by the
    // step.
    m_view.SetTrainingFile(CString(m_strTrainingFile), !m_bFollowsSID); // last, since it can reach the host
}

// Unlinks this handler as one unlinks a node from a list. Say id 1 is current, A saves with copy
// 5, then B with copy 6 and previous id 5. If A ends first, B's previous id becomes 1 and 6 stays
// current; when B ends, 1 is current again. Without the loop B would go back to the freed 5.
void CProofingSettingsHandler::FreeWorkingSID() {
    if (!IsSaved())
        return;
    std::erase(g_savedHandlers, this);
    for (CProofingSettingsHandler* pOther : g_savedHandlers)
        if (pOther->m_nPreviousSID == m_nWorkingSID)
            pOther->m_nPreviousSID = m_nPreviousSID;
    if (kGetSID() == m_nWorkingSID)
        kSetSID(m_nPreviousSID);
    // Freed after the other handlers and the kernel have been led away from it. The ids are then
    // cleared, so the destructor does nothing after a Restore.
    KernelFreeSID(m_nWorkingSID);
    m_nWorkingSID = m_nPreviousSID = NO_SID;
}
