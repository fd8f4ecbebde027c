// What the user does in the view: the host hears of it first and may refuse it; then the control opens an
// object's file or shows its menu. The host may detach or release the control in any of these calls.
#include "controls/workflow/viewer/Wfvc.h"
#include "frame/control/Platform.h"
#include "platform/dialogs/Shell.h"
#include "platform/mfc/Graphics.h"

constexpr LogChannel traceChannel = LogChannel::WorkflowViewer;

namespace {

// Empty when the item does not offer File, its parameters cannot be had or they hold no name, as a
// null pointer makes an empty CString. The return copies the text before `parameters` goes.
template <class File>
CString FileNameIn(IUnknown* item) {
    const CComQIPtr<File> file(item);
    HM::IP<HM::IHMParams> parameters;
    LPCWSTR name = nullptr;
    if (file && SUCCEEDED(file->GetParams(parameters.Out())))
        parameters->GetString(HM::WFP_FILENAME, &name);
    return name;
}

// The file that was read goes before the one that was written, which is used only when the first
// has no name. Empty when the object or its item cannot be had.
CString FileNameOf(HM::IWFDescription& description, LONG lObjID) {
    HM::IP<HM::IWFObject> object;
    CComPtr<IUnknown> item;
    if (FAILED(description.GetObject(lObjID, object.Reset())) || FAILED(object.query()) ||
        FAILED(object->GetItem(&item)))
        return {};
    const CString input = FileNameIn<HM::IWFFileIn>(item);
    return input.IsEmpty() ? FileNameIn<HM::IWFFileOut>(item) : input;
}

// The name may come from a workflow file, and so from anybody: it must not start a program or an address.
bool IsDocumentOrPicture(const CString& path) {
    static constexpr LPCWSTR extensions[] = {u".txt", u".csv",  u".rtf", u".kwy",  u".png",
                                             u".jpg", u".jpeg", u".tif", u".tiff", u".bmp"};
    const CString extension = ground::splitPath(path.view()).extension;
    const DWORD attributes = GetFileAttributes(path);
    DWORD programType = 0;
    // All the tests must pass. "scan.TIF" fails for want of a full path; "C:\work\scan.TIF" passes
    // if it is an existing file and no program, since the ending is compared without regard to
    // case. GetBinaryType succeeds for a program, so its success refuses the file; the type it
    // writes is not used.
    return ground::isAbsolutePath(path.view()) && attributes != INVALID_FILE_ATTRIBUTES &&
           !(attributes & FILE_ATTRIBUTE_DIRECTORY) && !GetBinaryType(path, &programType) &&
           std::ranges::any_of(extensions,
                               [&](LPCWSTR known) { return extension.CompareNoCase(known) == 0; });
}

} // namespace

// Both connection points are asked, the custom one even after a refusal by the first, and one
// refusal is enough. The values go to both in the order VIEWER_EVENTS declares; custom sinks get
// the place for the answer as an extra last argument.
template <class Event, class... Values>
BOOL CWfvc::AskHost(DISPID id, Event event, Values... values) {
    const VARIANT_BOOL dispatchAnswer = AskDispatchSinks(id, values...);
    VARIANT_BOOL customAnswer = VARIANT_TRUE;
    CallCustomSinks(event, values..., &customAnswer);
    return dispatchAnswer == VARIANT_TRUE && customAnswer == VARIANT_TRUE;
}

HRESULT CWfvc::OnFireWorkflowChanged() {
    TRACE_SCOPE("Wfvc.OnFireWorkflowChanged");
    const CComPtr<IUnknown> hold(GetUnknown());
    TellDispatchSinks(DISPID_WFVC_ONWORKFLOWCHANGED);
    CallCustomSinks(&IWfvcEvents::OnWorkflowChanged);
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::OnFireViewerModeChanged(LONG eNewViewerMode) {
    TRACE_SCOPE("Wfvc.OnFireViewerModeChanged", "eNewViewerMode = %i", eNewViewerMode);
    const CComPtr<IUnknown> hold(GetUnknown());
    TellDispatchSinks(DISPID_WFVC_ONVIEWERMODECHANGED, eNewViewerMode);
    CallCustomSinks(&IWfvcEvents::OnViewerModeChanged, EViewerMode(eNewViewerMode));
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::OnFireStationEvent(LONG nStationID, LONG nXCoor, LONG nYCoor, LONG Msg, BOOL* bDefProcess) {
    TRACE_SCOPE("Wfvc.OnFireStationEvent", "nStationID = %i, nXCoor = %i, nYCoor = %i, Msg = %i", nStationID,
                nXCoor, nYCoor, Msg);
    const CComPtr<IUnknown> hold(GetUnknown());
    *bDefProcess = AskHost(DISPID_WFVC_ONSTATIONCLICKED, &IWfvcEvents::OnStationClicked, nXCoor, nYCoor, Msg,
                           nStationID);
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::OnFireKeyPressed(LONG lVKeyCode, LONG lKeyEvent, LONG lItemID, BOOL* bDefProcess) {
    TRACE_SCOPE("Wfvc.OnFireKeyPressed", "lVKeyCode = %i, lKeyEvent = %i, lItemID = %i", lVKeyCode, lKeyEvent,
                lItemID);
    const CComPtr<IUnknown> hold(GetUnknown());
    *bDefProcess =
        AskHost(DISPID_WFVC_ONKEYPRESSED, &IWfvcEvents::OnKeyPressed, lVKeyCode, lKeyEvent, lItemID);
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::OnFireObjectEvent(LONG lObjID, LONG lInternalID, LONG nXCoor, LONG nYCoor, LONG Msg,
                                 LONG lNodeState, BOOL* bDefProcess) {
    TRACE_SCOPE("Wfvc.OnFireObjectEvent", "lObjID = %i, lInternalID = %i, nXCoor = %i, nYCoor = %i, Msg = %i",
                lObjID, lInternalID, nXCoor, nYCoor, Msg);
    const CComPtr<IUnknown> hold(GetUnknown());
    // Kept to compare afterwards: lObjID means something only in the description it was clicked
    // in. If the host detached the control or gave it another workflow, nothing more is done.
    const HM::IP<HM::IWFDescription> clickedIn = m_ipWFDesc;
    *bDefProcess =
        AskHost(DISPID_WFVC_ONOBJECTCLICKED, &IWfvcEvents::OnObjectClicked, nXCoor, nYCoor, Msg, lInternalID);
    if (!*bDefProcess || !m_ipWFDesc || m_ipWFDesc.get() != clickedIn.get())
        return trace.LogReturn(S_OK);

    // LoadString in ShowObjectMenu needs this module's resources, not those of the host's MFC
    // state.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    m_strObjectFile = FileNameOf(*m_ipWFDesc.get(), lObjID);
    // Kept for the menu commands, which arrive as messages of their own. ToggleNode and
    // PopupToolTip of the view are given this internal id; lObjID served to find the file.
    m_lObjectID = lInternalID;
    if (Msg == LONG(WM_LBUTTONDBLCLK))
        OpenObjectFile();
    else if (Msg == LONG(WM_RBUTTONUP) || Msg == LONG(WM_CONTEXTMENU))
        ShowObjectMenu({nXCoor, nYCoor}, lNodeState);
    return trace.LogReturn(S_OK);
}

// The point is in the coordinates of m_hWndView, but m_hWnd owns the menu and gets the WM_COMMAND
// of the chosen entry. A node that is neither collapsed nor expanded gets no entry for either.
void CWfvc::ShowObjectMenu(POINT point, LONG lNodeState) {
    CMenu menu;
    menu.CreatePopupMenu();
    const auto append = [&](UINT command) {
        CString text;
        text.LoadString(command);
        menu.AppendMenu(MF_STRING, command, text);
    };
    if (IsDocumentOrPicture(m_strObjectFile)) {
        append(ID_WFVC_OPENFILE);
        // The 0 is a position, so the entry for opening must stay the first. As the default it
        // matches the double click, which opens the file too.
        SetMenuDefaultItem(menu.m_hMenu, 0, TRUE);
    }
    if (lNodeState == HM::WFVNODE_COLLAPSED)
        append(ID_WFVC_EXPAND);
    else if (lNodeState == HM::WFVNODE_EXPANDED)
        append(ID_WFVC_COLLAPSE);
    append(ID_WFVC_TOOLTIP);
    ground::makeMnemonicsDistinct(menu.m_hMenu);
    ::ClientToScreen(m_hWndView, &point);
    ::TrackPopupMenu(menu.m_hMenu, TPM_RIGHTALIGN, point.x, point.y, 0, m_hWnd, nullptr);
}

// Tested here again, since the file may have changed while the menu was open; the double click
// comes here without any earlier test.
void CWfvc::OpenObjectFile() {
    if (IsDocumentOrPicture(m_strObjectFile))
        ShellExecute(m_hWnd, u"open", m_strObjectFile, nullptr, nullptr, SW_SHOWNORMAL);
}

LRESULT CWfvc::OnOpenFile(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnOpenFile.");
    OpenObjectFile();
    return 0;
}

LRESULT CWfvc::OnToggleNode(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnToggleNode.");
    // The host may have detached the control between the menu and this command.
    if (m_ipWFView)
        m_ipWFView->ToggleNode(m_lObjectID);
    return 0;
}

LRESULT CWfvc::OnPopupToolTip(WORD wNotifyCode, WORD wID, HWND hWndCtl, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wfvc.OnPopupToolTip.");
    if (m_ipWFView)
        m_ipWFView->PopupToolTip(m_lObjectID);
    return 0;
}
