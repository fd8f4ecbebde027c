/*
 * Corrects one word or the whole page through the view and lists the engine's records, or walks
 * through the suspect words and logs what the etalon has in their place. OnOK picks the mode:
 * correcting ends in ListRecords, testing goes through Run, LogSuspectWords and GetEtalonWord.
 * UpdateControls derives what is enabled and shown from the buttons, paths and view, so a handler
 * that changes one of these ends in it. The engine's debug settings are shared state: recording is
 * on for the dialog's lifetime, and both listing and selecting a record read from there.
 */
#include "editor/proofing/training/MendquillDlg.h"

#include "editor/dialogs/HLEDialog.h"
#include "editor/proofing/ResourceIds.h"
#include "editor/view/HLEView.h"
#include "editor/view/controls/EditorFonts.h"
#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/mfc/App.h"
#include "platform/mfc/File.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/LLESelection.h"

#include <climits>

namespace {

// Pairs of label and pattern divided by bars; the double bar ends the list.
constexpr LPCWSTR ETALON_FILTER = u"Etalon Files (*.gtxt)|*.gtxt|All Files (*.*)|*.*||",
                  TRAINING_FILTER = u"Skillgraft Files (*.tre)|*.tre|All Files (*.*)|*.*||",
                  LOG_FILTER = u"Log Files (*.log)|*.log|All Files (*.*)|*.*||";
constexpr DWORD OPEN_FLAGS = OFN_FILEMUSTEXIST | OFN_HIDEREADONLY;

// Kind 1 gives " [IgnoreAll]"; a kind outside the table, such as -1 or 3, gives an empty tag, so
// the record is still listed.
LPCWSTR GetKindTag(int nKind) {
    constexpr LPCWSTR tags[] = {u" [Mendquill]", u" [IgnoreAll]", u" [ChangeAll]"}; // by LLE_RECORD_ value
    return nKind >= 0 && nKind < std::ssize(tags) ? tags[nKind] : u"";
}

} // namespace

// Test mode has its own handler because choosing it also resets data; the other mode buttons only
// change what is enabled.
BEGIN_MESSAGE_MAP(CHLEMendquillDlg, CDialog)
ON_EN_CHANGE(IDC_MQ_CORRECTED, &CHLEMendquillDlg::UpdateControls)
ON_EN_CHANGE(IDC_MQ_LIMIT, &CHLEMendquillDlg::UpdateControls)
ON_BN_CLICKED(IDC_MQ_WORD_MODE, &CHLEMendquillDlg::UpdateControls)
ON_BN_CLICKED(IDC_MQ_PAGE_MODE, &CHLEMendquillDlg::UpdateControls)
ON_BN_CLICKED(IDC_MQ_LIMIT_STEPS, &CHLEMendquillDlg::UpdateControls)
ON_LBN_SELCHANGE(IDC_MQ_RECORDS, &CHLEMendquillDlg::OnSelectRecord)
ON_BN_CLICKED(IDC_MQ_TEST_MODE, &CHLEMendquillDlg::OnTestMode)
ON_BN_CLICKED(IDC_MQ_BROWSE_ETALON, &CHLEMendquillDlg::OnBrowseEtalon)
ON_BN_CLICKED(IDC_MQ_CLEAR_TRAINING, &CHLEMendquillDlg::OnClearTraining)
ON_BN_CLICKED(IDC_MQ_OPEN_TRAINING, &CHLEMendquillDlg::OnOpenTraining)
ON_BN_CLICKED(IDC_MQ_SAVE_TRAINING, &CHLEMendquillDlg::OnSaveTraining)
ON_BN_CLICKED(IDC_MQ_TEST_COMMAND, &CHLEMendquillDlg::OnTestCommand)
ON_BN_CLICKED(IDC_MQ_SAVE_LOG, &CHLEMendquillDlg::OnSaveLog)
END_MESSAGE_MAP()

CHLEMendquillDlg::CHLEMendquillDlg(BOOL bTestMode, CHLEView* pView)
    : CDialog(IDD_MENDQUILL, pView), m_pView(pView), m_bTestMode(bTestMode) {
    // Must be on before a run, because ListRecords has nothing else to list from.
    LLEDebugSettings::GetDebugSettings().flags |= LLE_DEBUG_RECORDING;
}

CHLEMendquillDlg::~CHLEMendquillDlg() {
    // The cast takes the complement in the width of a DWORD, so the other debug flags stay as they
    // are.
    LLEDebugSettings::GetDebugSettings().flags &= ~DWORD(LLE_DEBUG_RECORDING);
}

// Only attaches the controls, no values travel. The base OnInitDialog calls this, so the members
// are usable right after it.
void CHLEMendquillDlg::DoDataExchange(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_MQ_RECORDS, m_lstRecords);
    DDX_Control(pDX, IDC_MQ_CORRECTED, m_edtCorrected);
    DDX_Control(pDX, IDC_MQ_WORD, m_edtWord);
    DDX_Control(pDX, IDC_MQ_PROGRESS, m_progress);
}

BOOL CHLEMendquillDlg::OnInitDialog() {
    CDialog::OnInitDialog();
    GetDlgItem(IDC_MQ_TEST_MODE)->EnableWindow(GetSuspectWordCount() != 0);
    LLEObject begin = m_pView->GetSelection()->GetBeginPos(TRUE);
    m_pView->GetMoveTo()->BeginOfWord(begin, LLE_WORD_USER);
    // The end is searched from the start of the word, not from the end of the old selection, so a
    // selection of several words shrinks to its first.
    LLEObject end = begin;
    m_pView->GetMoveTo()->EndOfWord(end, LLE_WORD_USER);
    m_pView->SetSelection(begin, end, TRUE);
    m_strWord = m_pView->GetSelection()->GetText();

    CreateDialogUnicodeFont(m_font, GetFont());
    // Both edits start with the same word, and CanRun asks for a difference, so word mode cannot
    // run until the user has typed something.
    for (CHLEUnicodeEdit* pEdit : {&m_edtWord, &m_edtCorrected}) {
        pEdit->SetFont(&m_font);
        pEdit->SetText(m_strWord);
    }
    m_edtCorrected.SetSel(0, -1);
    // A rich edit sends EN_CHANGE only when its event mask asks for it. Without this the OK button
    // would not follow the typing.
    m_edtCorrected.SetEventMask(m_edtCorrected.GetEventMask() | ENM_CHANGE);
    // The mode has to be checked before UpdateControls, which reads it from the buttons.
    CheckDlgButton(m_bTestMode ? IDC_MQ_TEST_MODE : IDC_MQ_WORD_MODE, BST_CHECKED);
    UpdateControls();
    GetDlgItem(m_bTestMode ? IDC_MQ_TEST_MODE : IDC_MQ_CORRECTED)->SetFocus();
    // FALSE tells the dialog manager that the focus has been set here.
    return FALSE;
}

// ---- states ----

int CHLEMendquillDlg::GetSuspectWordCount() const { return m_pView->GetProofing()->GetSuspectWordCount(); }

// Works from the current state alone, so it may be called at any time. It must not write to the
// corrected word or the limit: their change notifications lead back here.
void CHLEMendquillDlg::UpdateControls() {
    const bool bTest = IsDlgButtonChecked(IDC_MQ_TEST_MODE);
    HLEEnableItems(*this,
                   {IDC_MQ_LISTS_LABEL, IDC_MQ_IGNOREALL, IDC_MQ_CHANGEALL, IDC_MQ_OPEN_TRAINING,
                    IDC_MQ_RECORDS_GROUP, IDC_MQ_RECORD_COUNT_LABEL, IDC_MQ_RECORDS, IDC_MQ_RECORD_COUNT},
                   !bTest);
    HLEEnableItems(
        *this, {IDC_MQ_CORRECTED, IDC_MQ_WORD, IDC_MQ_WORD_GROUP, IDC_MQ_WORD_LABEL, IDC_MQ_CORRECTED_LABEL},
        IsDlgButtonChecked(IDC_MQ_WORD_MODE));
    HLEEnableItems(*this,
                   {IDC_MQ_ETALON_LABEL, IDC_MQ_ETALON, IDC_MQ_BROWSE_ETALON, IDC_MQ_TEST_GROUP, IDC_MQ_LOG,
                    IDC_MQ_SKILLGRAFT, IDC_MQ_LIMIT_STEPS, IDC_MQ_STEPS, IDC_MQ_STEPS_LABEL},
                   bTest);
    // The limit needs both test mode and its check box, which keeps its tick while another mode is
    // chosen.
    HLEEnableItems(*this, {IDC_MQ_LIMIT, IDC_MQ_LIMIT_LABEL},
                   bTest && IsDlgButtonChecked(IDC_MQ_LIMIT_STEPS));
    HLEEnableItems(*this, {IDC_MQ_SAVE_LOG}, bTest && GetDlgItem(IDC_MQ_LOG)->GetWindowTextLength() > 0);
    HLEEnableItems(*this, {IDC_MQ_SAVE_TRAINING}, m_pView->GetTrainingDataHandler()->IsModified());
    HLEEnableItems(*this, {IDC_MQ_TEST_COMMAND, IDC_MQ_CLEAR_TRAINING}, m_pView->IsTestToolCommandEnabled());
    HLEEnableItems(*this, {IDOK}, CanRun());
    SetDlgItemText(IDC_MQ_ETALON, m_strEtalonPath.IsEmpty() ? u"[none]" : m_strEtalonPath.GetString());
    SetDlgItemText(IDC_MQ_TRAINING_NAME, GetTrainingName());
}

// With a path a.tre the name is "a.tre", or "a.tre *" when the data has changed since. Without a
// path it is "[unsaved]" or "[none]".
CString CHLEMendquillDlg::GetTrainingName() const {
    const BOOL bModified = m_pView->GetTrainingDataHandler()->IsModified();
    if (m_strTrainingPath.IsEmpty())
        return bModified ? u"[unsaved]" : u"[none]";
    return m_strTrainingPath + (bModified ? u" *" : u"");
}

BOOL CHLEMendquillDlg::CanRun() {
    // A failed test run turns the button off in all three modes; the flag is cleared only at the
    // start of OnOK.
    if (m_bFailed)
        return FALSE;
    if (IsDlgButtonChecked(IDC_MQ_WORD_MODE))
        return !m_edtCorrected.GetText().IsEmpty() && m_edtCorrected.GetText() != m_strWord;
    if (IsDlgButtonChecked(IDC_MQ_PAGE_MODE))
        return TRUE;
    // An empty field reads as 0 and is refused. The cast brings a typed -5 back from a huge
    // unsigned number to -5, which is refused too.
    if (IsDlgButtonChecked(IDC_MQ_LIMIT_STEPS) && int(GetDlgItemInt(IDC_MQ_LIMIT)) < 1)
        return FALSE;
    // Only the path is looked at here; whether the file can be read shows in LogSuspectWords.
    return GetSuspectWordCount() != 0 && !m_strEtalonPath.IsEmpty();
}

// Choosing test mode drops the training data, saved or not, when the view has the command enabled.
// The two check boxes belong to the correcting modes, so they are cleared before they are greyed.
void CHLEMendquillDlg::OnTestMode() {
    if (m_pView->IsTestToolCommandEnabled())
        m_pView->GetTrainingDataHandler()->Clear();
    CheckDlgButton(IDC_MQ_IGNOREALL, BST_UNCHECKED);
    CheckDlgButton(IDC_MQ_CHANGEALL, BST_UNCHECKED);
    UpdateControls();
}

void CHLEMendquillDlg::OnTestCommand() { m_pView->OnTestToolCommand(); }

// ---- running ----

void CHLEMendquillDlg::OnOK() {
    const CWaitCursor wait;
    m_bFailed = FALSE;
    CWnd& button = *GetDlgItem(IDOK);
    // Has to be asked before the button is disabled, since a disabled button cannot keep the
    // keyboard.
    const bool bHadFocus = GetFocus() == &button;
    HLEEnableItems(*this, {IDOK}, false);
    {
        // The inner block bounds the time in which the document's progress refers to this dialog;
        // it ends before the window is tested below.
        const CScopedValue progress(m_pView->GetLLEDocument().GetProgress(),
                                    LLEProgress{ProgressCallback, this});
        if (IsDlgButtonChecked(IDC_MQ_TEST_MODE))
            Run();
        else if (IsDlgButtonChecked(IDC_MQ_WORD_MODE) ? m_pView->ApplyMendquill(m_edtCorrected.GetText())
                                                      : m_pView->ApplyMendquillToPage())
            ListRecords();
    }
    // Messages are handled during a run, so the window may be gone by now. The object still
    // exists, but its controls must not be touched.
    if (!m_hWnd)
        return;
    m_progress.SetPos(100);
    // Also brings the OK button back, if CanRun still agrees.
    UpdateControls();
    if (bHadFocus && button.IsWindowEnabled())
        GotoDlgCtrl(&button);
}

// Static because the engine takes a plain function pointer; the dialog comes back as the untyped
// argument that OnOK put beside it.
int CHLEMendquillDlg::ProgressCallback(int nPosition, void* pDialog) {
    static_cast<CHLEMendquillDlg*>(pDialog)->m_progress.SetPos(nPosition);
    return 1;
}

// The list keeps the lines of earlier runs; the engine has the records of the last run only.
void CHLEMendquillDlg::ListRecords() {
    const auto& records = LLEDebugSettings::GetDebugSettings().records;
    m_nFirstRecord = m_lstRecords.GetCount();
    for (const LLEDebugSettings::Record& record : records)
        m_lstRecords.AddString(record.source + u" --> " + record.target + GetKindTag(record.kind));
    SetDlgItemInt(IDC_MQ_RECORD_COUNT, UINT(records.size()));
}

void CHLEMendquillDlg::OnSelectRecord() {
    const auto& records = LLEDebugSettings::GetDebugSettings().records;
    const int nRecord = m_lstRecords.GetCurSel() - m_nFirstRecord;
    if (nRecord >= 0 && nRecord < std::ssize(records))
        m_pView->SetSelection(records[size_t(nRecord)].begin, records[size_t(nRecord)].end, TRUE);
}

void CHLEMendquillDlg::Run() {
    SetDlgItemText(IDC_MQ_LOG, u"Working...");
    // Lets the "Working..." text be painted before the long work starts.
    PumpAllButInput();
    if (!m_hWnd)
        return;
    const CWaitCursor wait;
    CString log = u"Etalon file: " + m_strEtalonPath + u"\r\n\r\n";
    // The log is captured by reference, so what was written before a failure is still shown,
    // followed by the error line.
    m_bFailed = !m_pView->Guarded(HLE_PROCESS_UNNAMED, [&] { return LogSuspectWords(log); });
    if (m_bFailed)
        log += u"\r\nERROR! The auto correction is stopped!\r\n";
    SetDlgItemText(IDC_MQ_LOG, log + u"\r\n");
}

// Changes nothing in the document.
BOOL CHLEMendquillDlg::LogSuspectWords(CString& log) {
    // Read again on each run, so changes made to the file between two runs count.
    if (!m_etalon.Load(m_strEtalonPath)) {
        log += u"Cannot process etalon file: " + m_strEtalonPath + u"\r\n";
        return FALSE;
    }
    if (!m_text.Init(m_pView)) {
        log += u"Cannot initialize the Editor.\r\n";
        return FALSE;
    }
    m_pView->SetViewFormat(HLE_VIEW_PLAINTEXT, TRUE);
    log.AppendFormat(u"%d suspect words have been found.\r\n", GetSuspectWordCount());
    // Each suspect word takes one step, hence the same number twice.
    log.AppendFormat(u"%d correction steps are required.\r\n", GetSuspectWordCount());
    // Stands for no limit.
    int nLimit = INT_MAX;
    if (IsDlgButtonChecked(IDC_MQ_LIMIT_STEPS)) {
        nLimit = int(GetDlgItemInt(IDC_MQ_LIMIT));
        log += HLEGetText(*GetDlgItem(IDC_MQ_LIMIT)) + u" steps are enabled.\r\n";
    }
    const bool bSkillgraft = IsDlgButtonChecked(IDC_MQ_SKILLGRAFT);
    log += bSkillgraft ? u"Skillgraft is enabled.\r\n" : u"Skillgraft is disabled.\r\n";
    if (bSkillgraft && m_pView->IsTestToolCommandEnabled())
        m_pView->GetTrainingDataHandler()->Clear();
    log += u"\r\nCorrecting suspect words...\r\n\r\n";

    LLEProofing& proofing = *m_pView->GetProofing();
    LLEString strWord, strReading;
    LLERange word;
    int nStep = 0;
    // The limit is tested after the next word is found, and the body counts the step while logging
    // it. With a limit of 2 and five suspect words, steps 1 and 2 are logged, the third word is
    // found and the loop ends with nStep at 2.
    for (BOOL bFound = proofing.FindFirstSuspectWord(0, strWord, word); bFound && nStep < nLimit;
         bFound = proofing.FindNextSuspectWord(0, strWord, word)) {
        log.AppendFormat(u"%d)\r\nUser change:\r\n    %s --> ", ++nStep, strWord.GetString());
        // A word without a reading is logged and counted like the others; it does not make the run
        // fail.
        if (GetEtalonWord(word, strReading))
            log += strReading + u"\r\n";
        else
            log += u"\r\nCannot get correct word for: " + strWord +
                   u"\r\nContinue correction with the suspect word.\r\n";
    }
    log.AppendFormat(u"\r\nCorrection is done.\r\n%d steps were required.\r\n", nStep);
    SetDlgItemInt(IDC_MQ_STEPS, UINT(nStep));
    return TRUE;
}

// Finds the text line that holds the word, the etalon line that matches it, and the part of the
// latter that lines up with the word. The search starts at the first line for each word. It fails
// when the lines run out or the reading is empty.
BOOL CHLEMendquillDlg::GetEtalonWord(LLERange word, LLEString& reading) {
    LLEString strText;
    int nStart = 0, nEnd = 0;
    for (BOOL bFirst = TRUE; nEnd <= word.start; bFirst = FALSE)
        if (!m_text.GetNextLine(bFirst, strText, nStart, nEnd))
            return FALSE;
    // Kept because reading further lines overwrites nStart, while the word's offsets count from
    // its first line: 12 to 15 become 2 to 5.
    const int nLineStart = nStart;
    LLEString strEtalon = m_etalon.FindLine(strText);
    // Text and etalon advance together, one line each, so that the joined strings still
    // correspond. A word at 20 to 30 in a line ending at 25 needs one more line.
    for (LLEString strMoreText, strMoreEtalon; nEnd < word.end;) { // the word goes on in the next line
        if (!m_text.GetNextLine(FALSE, strMoreText, nStart, nEnd) || !m_etalon.GetNextLine(strMoreEtalon))
            return FALSE;
        strText += strMoreText;
        strEtalon += strMoreEtalon;
    }
    reading = GetAlignedText(strEtalon, strText, word.start - nLineStart, word.end - nLineStart);
    return !reading.IsEmpty();
}

// ---- files ----

void CHLEMendquillDlg::OnBrowseEtalon() {
    // Cancelling keeps the former path.
    if (CFileDialog dlg(TRUE, nullptr, nullptr, OPEN_FLAGS, ETALON_FILTER, this); dlg.DoModal() == IDOK)
        m_strEtalonPath = dlg.GetPathName();
    UpdateControls();
}

void CHLEMendquillDlg::OnOpenTraining() {
    CFileDialog dlg(TRUE, u"tre", nullptr, OPEN_FLAGS, TRAINING_FILTER, this);
    UseTrainingFile(dlg, &LLETrainingDataHandler::Load, u"Cannot load Skillgraft data!");
}

void CHLEMendquillDlg::OnSaveTraining() {
    CFileDialog dlg(FALSE, u"tre", m_strTrainingPath, OFN_OVERWRITEPROMPT | OFN_HIDEREADONLY, TRAINING_FILTER,
                    this);
    UseTrainingFile(dlg, &LLETrainingDataHandler::Save, u"Cannot save Skillgraft data!");
}

// Loading and saving differ only in the member function and the message. The path is taken over
// only on success, so after a failure the former name stays.
void CHLEMendquillDlg::UseTrainingFile(CFileDialog& dlg, BOOL (LLETrainingDataHandler::*pfnUse)(const char*),
                                       LPCWSTR pszFailure) {
    if (dlg.DoModal() != IDOK)
        return;
    // The converted path is a temporary that lives until the whole call is done, so the pointer
    // from c_str() must not be kept longer.
    if ((m_pView->GetTrainingDataHandler()->*pfnUse)(ground::nativePath(dlg.GetPathName().view()).c_str()))
        m_strTrainingPath = dlg.GetPathName();
    else
        HLEMessageBox(pszFailure, MB_ICONEXCLAMATION, 0);
    // Runs after a failure too, as the data's modified state is read afresh.
    UpdateControls();
}

void CHLEMendquillDlg::OnClearTraining() {
    m_pView->GetTrainingDataHandler()->Clear();
    UpdateControls();
}

// Appends, in UTF-16 without a byte-order mark.
void CHLEMendquillDlg::OnSaveLog() {
    // No question about overwriting, because an existing file is added to.
    CFileDialog dlg(FALSE, u"log", nullptr, OFN_HIDEREADONLY, LOG_FILTER, this);
    if (dlg.DoModal() != IDOK)
        return;
    // The dashed line divides this log from those already in the file.
    const CString text = CString(u'-', 80) + u"\r\n\r\n" + HLEGetText(*GetDlgItem(IDC_MQ_LOG));
    CFile file;
    // modeCreate alone would empty an existing file; modeNoTruncate keeps its contents.
    const BOOL bOpen =
        file.Open(dlg.GetPathName(), CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite);
    if (bOpen)
        file.SeekToEnd();
    // Write counts bytes, so 100 characters make 200. It is not reached when opening failed, and
    // both failures give the same message.
    if (!bOpen || !file.Write(text.GetString(), UINT(text.GetLength()) * sizeof(WCHAR)))
        HLEMessageBox(u"Cannot save log file!", MB_ICONEXCLAMATION, 0);
}
