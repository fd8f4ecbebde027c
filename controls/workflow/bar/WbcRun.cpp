// The four buttons: each composes a run on the document's workflow handler and starts it. The run's events
// then change the workflow button's face, which is all the run state that the bar keeps.
#include "controls/workflow/bar/Wbc.h"

#include "controls/workflow/bar/PageList.h"
#include "platform/dialogs/MessageBox.h"

#include <tuple>

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {

bool HasFlag(IPage& page, HRESULT (IPage::*getFlag)(VARIANT_BOOL*)) {
    // A getter that fails counts as an unset flag, so a page that can't be asked is treated as
    // having no text.
    VARIANT_BOOL flag = VARIANT_FALSE;
    return SUCCEEDED((page.*getFlag)(&flag)) && flag == VARIANT_TRUE;
}

bool HasText(IPage& page) {
    return HasFlag(page, &IPage::get_Recognized) || HasFlag(page, &IPage::get_Modified);
}

} // namespace

LRESULT CWbc::OnButtonCommand(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wbc.OnButtonCommand: <wNotifyCode = ", wNotifyCode, "> <wID = ", wID, ">");
    if (wID == IDC_COMPACTBUTTON) {
        // The flag changes first because SetButtonWidth lays the bar out by it. The host hears of
        // the new size last, once it can be measured.
        m_bCompact = !m_bCompact;
        SetButtonWidth();
        EnableControls();
        AnnounceSize();
    } else if (wNotifyCode != CBarButton::rightClicked) {
        PressButton(wID);
    } else if (wID <= IDC_TARGETBUTTON) {
        // Each of the four buttons has its box at a fixed distance in the ids, which must be kept
        // when ids are added. A right click on a later id does nothing.
        GetBox(wID + boxIdOffset).ToggleList();
    }
    return 0;
}

void CWbc::PressButton(UINT id) {
    switch (id) {
    case IDC_WORKFLOWBUTTON:
        return ExecuteStartStop();
    case IDC_SOURCEBUTTON:
        return ExecuteSource();
    case IDC_PROCESSBUTTON:
        return ExecuteProcess();
    case IDC_TARGETBUTTON:
        return ExecuteTarget();
    case ID_WBC_QUERYCLOSEDOC:
        return Fire_QueryCloseDoc();
    case ID_WBC_QUERYCLOSEAPP:
        return Fire_QueryCloseApp();
    case ID_WBC_QUERYCLOSEMACHINE:
        return Fire_QueryCloseMachine();
    }
}

// ---- the handler; a dialog on the way may have ended with the document detached ----

HRESULT CWbc::Compose(LONG kind, BSTR source, BSTR target) {
    return CallHandler(&IWFHandler::SelectStep, kind, source, target);
}

HRESULT CWbc::SetParameter(const char* name, const CComVariant& value, LONG flag) {
    return CallHandler(&IWFHandler::SetParam, CComBSTR(CString(name)), value, flag);
}

// Mode and parameters are for this run alone. Left behind, they would make the host's next run replace the
// document or recognize corrected pages again.
HRESULT CWbc::Run(LONG mode) {
    // Execute can let in events that detach the document and clear the member. The local reference
    // keeps the handler alive and makes sure that the cleanup reaches the handler that ran.
    const CComPtr<IWFHandler> handler = m_spWFHandler;
    if (!handler)
        return E_FAIL;
    HRESULT result = mode ? CallHandler(&IWFHandler::SetMode, mode) : S_OK;
    if (SUCCEEDED(result))
        result = handler->Execute(EXECUTE);
    // Also reached when SetMode itself failed. A run without a mode has nothing to take back.
    if (FAILED(result) && mode)
        handler->SetMode(0);
    handler->ClearParams();
    return result;
}

// ---- the workflow button ----

void CWbc::ExecuteStartStop() {
    TRACE_MESSAGE(Detail, "Wbc.ExecuteStartStop.");
    if (m_spEngine && !m_spDocument &&
        (GetFace() == ItemType::ThreeSteps || GetFace() == ItemType::WorkflowFile))
        Fire_QueryDocument();
    // Read only after the event above, in which the host may attach a document and so provide the
    // handler.
    const CComPtr<IWFHandler> handler = m_spWFHandler;
    // Only E_ABORT ends the command here; any other failure to clear parameters doesn't prevent a
    // start or a stop.
    if (!handler || CallHandler(&IWFHandler::ClearParams) == E_ABORT)
        return;
    // The handler is asked to stop while the argument is evaluated, so GetFace is read after that
    // call has returned. If the run's end has already changed the face, it isn't overwritten with
    // a stopping one.
    const auto showStopping = [&](HRESULT asked, ItemType face) {
        if (FAILED(asked) || !IsRunFace(GetFace())) // the run may have ended inside the call
            return;
        m_btnWorkflow.SetItem(GetTemplate(face));
        EnableControls();
    };
    switch (GetFace()) {
    case ItemType::ThreeSteps:
        return StartThreeSteps();
    case ItemType::TwoSteps:
        return StartSource(STEP_LOAD_CONVERT, STEP_SCAN_CONVERT, CComBSTR(GetShown(IDC_TARGETBUTTON).key), 0);
    case ItemType::WorkflowFile:
        return StartWorkflowFile(GetShown(IDC_WORKFLOWBUTTON));
    case ItemType::RunningBuiltIn:
        return showStopping(handler->Stop(), ItemType::StoppingBuiltIn);
    case ItemType::RunningFile:
        return showStopping(handler->StopWorkflow(0), ItemType::StoppingFile);
    // The stopping faces end up here, so pressing the button again while a run is stopping has no
    // effect.
    default:
        return;
    }
}

// Nothing when the user cancels, or when the question was about a document that has been detached since.
std::optional<int> CWbc::AskHowToStart(CStartChoiceDlg&& dialog) {
    const CComPtr<IWFHandler> handler = m_spWFHandler;
    // Remains the answer if RunModal doesn't get to show the dialog, which then counts as a
    // cancel.
    INT_PTR answer = IDCANCEL;
    RunModal(Refusal::AnyValue, [&] { answer = dialog.DoModal(m_hWnd); });
    return answer == IDOK && handler == m_spWFHandler ? std::optional(dialog.m_nResult) : std::nullopt;
}

void CWbc::StartThreeSteps() {
    // An empty document needs no question: pages can only be added. With pages, the answer decides
    // between loading more and working on those that are there.
    const std::optional<int> start = GetPageCount() > 0 ? AskHowToStart(CAutoStartDlg()) : IDC_WBC_AUTO_ADD;
    if (!start || (start == IDC_WBC_AUTO_AGAIN && FAILED(SetParameter(HM::SP_RECOGNISEAGAIN, true))))
        return;
    const CComBSTR target(GetShown(IDC_TARGETBUTTON).key);
    // Adding takes the source shown on its button, while the other answers compose without a
    // source. With five pages and IDC_WBC_AUTO_AGAIN, the run is STEP_RECOGNIZE_EXPORT over all
    // five, and the parameter set above makes it recognize them anew.
    const HRESULT composed = start == IDC_WBC_AUTO_ADD ? ComposeWithSource(STEP_LOAD_RECOGNIZE_EXPORT,
                                                                           STEP_SCAN_RECOGNIZE_EXPORT, target)
                                                       : Compose(STEP_RECOGNIZE_EXPORT, nullptr, target);
    if (SUCCEEDED(composed) && SUCCEEDED(CallHandler(&IWFHandler::SelectPages, PAGES_ALL, 0)))
        Run();
}

void CWbc::StartWorkflowFile(const Choice& file) {
    CHandlerState handler(m_spWFHandler);
    // The file is chosen again unless the handler holds it in a state from which it can start or
    // go on. The handler's state is then read afresh, as the old snapshot no longer applies.
    if (!handler.HoldsFile(file.key) || (handler.state != RUN_FILE && handler.state != RUN_STOPPED)) {
        const std::tuple closeRequests(m_bQueryCloseDoc, m_bQueryCloseApp, m_bQueryCloseMachine);
        SelectItem(file, IDC_WORKFLOWBOX, asUser);
        handler = CHandlerState(m_spWFHandler);
        if (GetFace() != ItemType::WorkflowFile || !handler.HoldsFile(file.key)) // it is damaged or gone
            return;
        std::tie(m_bQueryCloseDoc, m_bQueryCloseApp, m_bQueryCloseMachine) =
            closeRequests; // a choice clears them
    }
    // A stopped run goes on with the pages it had, so the question is left out.
    if (GetPageCount() > 0 && handler.state != RUN_STOPPED) {
        const std::optional<int> start = AskHowToStart(CWorkflowStartDlg());
        if (!start)
            return;
        // The last branch also catches IDC_WBC_START_OWNPAGES, but its value isn't used then:
        // SelectPages is skipped and the handler's pages stay as they are.
        const LONG pages = start == IDC_WBC_START_ALL        ? PAGES_ALL
                           : start == IDC_WBC_START_SELECTED ? PAGES_SELECTED
                                                             : PAGES_ACTIVE;
        if (start != IDC_WBC_START_OWNPAGES && CallHandler(&IWFHandler::SelectPages, pages, 0) == E_ABORT)
            return;
    }
    if (SUCCEEDED(CheckScan()))
        Run();
}

// ---- the three steps alone ----

void CWbc::ExecuteSource() {
    TRACE_MESSAGE(Detail, "Wbc.ExecuteSource.");
    if (m_spEngine && !m_spDocument && m_eMode == WBC_MODE_123)
        Fire_QueryDocument();
    if (!m_spWFHandler) {
        TRACE_MESSAGE(Error, "Wbc.ExecuteSource: IWFHandler or IDocument object is NULL!");
        return;
    }
    if (CallHandler(&IWFHandler::ClearParams) == E_ABORT)
        return;
    // A setting that was never written reads as 0, which keeps the selection.
    const bool selects = BarSettings::ReadInt(GetSettingsId(), BarSettings::selectLoadedPages).value_or(0);
    StartSource(STEP_LOAD, STEP_SCAN, nullptr, selects ? MODE_SELECTLOADED : MODE_KEEPSELECTION);
}

void CWbc::StartSource(LONG loadKind, LONG scanKind, const CComBSTR& target, LONG mode) {
    // In this mode a source step doesn't add to a document that has pages. The host is asked for
    // another one, and its refusal ends the command.
    if (m_eMode == WBC_MODE_1_23 && GetPageCount() > 0 && !Fire_QueryDocument())
        return;
    // Each step runs only if the one before succeeded. The old input is deleted before the new one
    // is set, and a scan needs no input of its own.
    if (SUCCEEDED(ComposeWithSource(loadKind, scanKind, target)) && SUCCEEDED(DeleteInput(mode)) &&
        (IsScan(GetShown(IDC_SOURCEBUTTON).type) || SUCCEEDED(SetInput())))
        Run(mode);
}

// The numbers of the pages. Without a selection, the handler takes the current page.
std::vector<LONG> CWbc::GetRecognizedSelection() const {
    const CComPtr<IHDocument> document = m_spDocument;
    CComPtr<IPages> pages;
    if (!document || FAILED(document->GetPages(&pages)))
        return {};
    CComPtr<IPage> current;
    document->GetCurrentPage(&current);
    bool isAnySelected = false;
    std::vector<LONG> recognized, recognizedCurrent;
    CComPtr<IPage> page;
    // Numbers count from 1 and items from 0. The loop ends at the first index that get_Item
    // refuses. The page is released each time because CComPtr must be empty before its address is
    // passed.
    for (LONG number = 1; SUCCEEDED(pages->get_Item(number - 1, &page)); ++number, page.Release()) {
        const bool isSelected = HasFlag(*page, &IPage::get_Selected);
        isAnySelected |= isSelected;
        if (HasText(*page) && isSelected)
            recognized.push_back(number);
        if (HasText(*page) && page.IsEqualObject(current))
            recognizedCurrent.push_back(number);
    }
    // With pages 2 and 3 selected and text only on 3, the result is {3}. If only page 2 is
    // selected, it is empty even when the current page has text, because a selection rules the
    // current page out.
    return isAnySelected ? recognized : recognizedCurrent;
}

void CWbc::ExecuteProcess() {
    TRACE_MESSAGE(Detail, "Wbc.ExecuteProcess.");
    // Taken before the question, so that the comparison after it shows whether the document was
    // detached or replaced meanwhile.
    const CComPtr<IWFHandler> handler = m_spWFHandler;
    if (const std::vector<LONG> pages = GetRecognizedSelection(); !pages.empty()) {
        CString question = LoadBarString(IDS_WBC_RECOGNIZE_PAGES);
        if (pages.size() == 1) {
            CString number;
            number.Format(u"%d", pages[0]);
            AfxFormatString1(question, IDS_WBC_RECOGNIZE_PAGE, number);
        }
        // Cancel is the default button, so a hasty Enter doesn't discard recognized or corrected
        // text.
        if (ShowMessage(Refusal::AnyValue, question, GetApplicationName(),
                        MB_OKCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2) != IDOK)
            return;
    }
    if (!handler || handler != m_spWFHandler) {
        TRACE_MESSAGE(Error, "Wbc.ExecuteProcess: IWFHandler object is NULL!");
        return;
    }
    // The pages asked for match those of GetRecognizedSelection: the selection, or else the active
    // page. The user has thus been asked about the text that this run replaces.
    if (CallHandler(&IWFHandler::ClearParams) != E_ABORT &&
        SUCCEEDED(SetParameter(HM::SP_RECOGNISEAGAIN, true)) && SUCCEEDED(Compose(STEP_RECOGNIZE)) &&
        SUCCEEDED(CallHandler(&IWFHandler::SelectPages, PAGES_SELECTEDORACTIVE, 0)))
        Run();
}

void CWbc::ExecuteTarget() {
    TRACE_MESSAGE(Detail, "Wbc.ExecuteTarget.");
    if (!m_spWFHandler) {
        TRACE_MESSAGE(Error, "Wbc.ExecuteTarget: IWFHandler object is NULL!");
        return;
    }
    if (CallHandler(&IWFHandler::ClearParams) == E_ABORT)
        return;
    const Choice target = GetShown(IDC_TARGETBUTTON);
    const bool converts = target.type == ItemType::Convert;
    // Only converting heeds the list in m_strSelectedPages; saving and links take all pages.
    if (SUCCEEDED(Compose(converts ? STEP_CONVERT : STEP_EXPORT, nullptr, CComBSTR(target.key))) &&
        SUCCEEDED(converts ? AddNamedPages() : CallHandler(&IWFHandler::SelectPages, PAGES_ALL, 0)))
        Run();
}

HRESULT CWbc::AddNamedPages() {
    if (!m_spWFHandler) {
        TRACE_MESSAGE(Error, "Wbc.AddNamedPages: IWFHandler or IDocument object is NULL!");
        return E_FAIL;
    }
    // A named set goes to the handler as it is, so it needs no page count and works before that is
    // checked.
    if (const std::optional<LONG> set = PageList::GetNamedSet(m_strSelectedPages))
        return CallHandler(&IWFHandler::SelectPages, *set, 0);
    const LONG pageCount = GetPageCount();
    if (pageCount == 0) {
        TRACE_MESSAGE(Error, "Wbc.AddNamedPages: number of pages is NULL!");
        return E_FAIL;
    }
    const std::set<LONG> indexes = PageList::GetIndexes(m_strSelectedPages, pageCount);
    if (indexes.empty()) {
        TRACE_MESSAGE(Error, "Wbc.AddNamedPages: the document has none of the pages ", m_strSelectedPages,
                      "!");
        // Lets the handler's own answer decide. If the first number in the list is 12 and the
        // document has five pages, the handler is given index 11.
        return CallHandler(&IWFHandler::SetPage, PageList::GetFirstNumber(m_strSelectedPages) - 1);
    }
    // Indexes set before a failure stay set, but ExecuteTarget doesn't start the run then.
    for (const LONG index : indexes)
        if (const HRESULT result = CallHandler(&IWFHandler::SetPage, index); FAILED(result)) {
            TRACE_MESSAGE(Error, "Wbc.AddNamedPages: failed!");
            return result;
        }
    return S_OK;
}
