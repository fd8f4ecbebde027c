// The text of the page or of the active zone: reading, editing, printing and speaking it.
#include "editor/control/Tec.h"
#include "editor/shell/EditorView.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEZoneManager.h"
#include "frame/control/ScopedValue.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

// ---- reading ----

LLEString CTec::GetText() const {
    // m_pView isn't tested here. get_Text and get_TextLength call this only with an open page, and
    // get_ZoneText only after it has found a view in zone validation mode.
    return m_pView->IsZoneValidationMode() ? m_pView->GetZoneManager()->GetActiveZoneText()
                                           : m_pView->GetPageText();
}

HRESULT CTec::get_Text(BSTR* Text) {
    TRACE_SCOPE("Tec.get_Text", "pstrText = 0x%x", Text);
    if (!Text)
        return RefuseArgument(trace, E_POINTER, "Text");
    // Without an open page the text is a null BSTR, which counts as an empty string. Otherwise the
    // caller owns the new string and frees it.
    const CEditorCall call(*this);
    *Text = HasOpenPage() ? GetText().AllocSysString() : nullptr;
    // The CString turns a null BSTR into an empty string for the log.
    TRACE_MESSAGE(Detail, "Tec.get_Text: <Text = ", CString(*Text), ">");
    return trace.LogReturn(S_OK);
}

HRESULT CTec::get_TextLength(LONG* Length) {
    TRACE_SCOPE("Tec.get_TextLength", "Length = 0x%x", Length);
    if (!Length)
        return RefuseArgument(trace, E_POINTER, "Length");
    // Fetches the whole text to count it, so this costs about as much as reading it. The count is
    // taken before the conversion to a BSTR.
    const CEditorCall call(*this);
    *Length = HasOpenPage() ? GetText().GetLength() : 0;
    TRACE_MESSAGE(Detail, "Tec.get_TextLength: <lLength = ", *Length, ">");
    return trace.LogReturn(S_OK);
}

HRESULT CTec::GetTextExtent(LONG* Width, LONG* Height) {
    TRACE_SCOPE("Tec.GetTextExtent", "Width = 0x%x, Height = 0x%x", Width, Height);
    if (!Width || !Height)
        return RefuseArgument(trace, E_POINTER);
    // The view's call fills four values, of which only the total is wanted. It is in device units,
    // so the map mode needs no conversion. Without a view both results are 0.
    int nMapMode = 0;
    CSize total(0, 0), page, line;
    if (m_pView)
        m_pView->GetDeviceScrollSizes(nMapMode, total, page, line);
    *Width = total.cx;
    *Height = total.cy;
    return trace.LogReturn(S_OK);
}

// ---- the active zone ----

HRESULT CTec::get_ZoneText(BSTR* Text) {
    TRACE_SCOPE("Tec.get_ZoneText", "Text = 0x%x", Text);
    if (!Text)
        return RefuseArgument(trace, E_POINTER);
    const CEditorCall call(*this);
    *Text = nullptr;
    // Outside zone validation mode the result stays null. Without this test GetText would hand out
    // the text of the page as that of a zone.
    if (m_pView && m_pView->IsZoneValidationMode()) {
        *Text = GetText().AllocSysString();
        TRACE_MESSAGE(Detail, "Tec.get_ZoneText: <Text = ", *Text, ">");
    }
    return trace.LogReturn(S_OK);
}

HRESULT CTec::put_ZoneText(BSTR Text) {
    TRACE_SCOPE("Tec.put_ZoneText", "Text = %ws", Text);
    if (!Text)
        return RefuseArgument(trace, E_INVALIDARG);
    const CEditorCall call(*this);
    // Outside zone validation mode the text is dropped and the result is still S_OK.
    if (m_pView && m_pView->IsZoneValidationMode())
        m_pView->GetZoneManager()->SetActiveZoneText(Text);
    return trace.LogReturn(S_OK);
}

// ---- editing and printing ----

HRESULT CTec::UndoSilently(const char* scope, UINT nID) {
    // Runs an undo or redo with the view's m_bFindMessages set to FALSE.
    const CEditorCall call(*this);
    // There is no flag to set without a view, so SendViewCommand alone decides what the call
    // returns.
    if (!m_pView)
        return SendViewCommand(scope, nID);
    // Must be a named local: it then lasts until the command has run, while a temporary would end
    // with this statement.
    const CScopedValue silence(m_pView->m_bFindMessages, FALSE);
    return SendViewCommand(scope, nID);
}

HRESULT CTec::Cut() { return SendViewCommand("Tec.Cut", ID_TEC_CUT); }
HRESULT CTec::Copy() { return SendViewCommand("Tec.Copy", ID_TEC_COPY); }
HRESULT CTec::Paste() { return SendViewCommand("Tec.Paste", ID_TEC_PASTE); }
// Undo and Redo go through UndoSilently; the other simple commands here go straight to
// SendViewCommand.
HRESULT CTec::Undo() { return UndoSilently("Tec.Undo", ID_TEC_UNDO); }
HRESULT CTec::Redo() { return UndoSilently("Tec.Redo", ID_TEC_REDO); }
HRESULT CTec::MergeCells() { return SendViewCommand("Tec.MergeCells", ID_TEC_MERGECELLS); }
HRESULT CTec::SplitCells() { return SendViewCommand("Tec.SplitCells", ID_TEC_SPLITCELLS); }
HRESULT CTec::PrintText() { return SendViewCommand("Tec.PrintText", ID_TEC_PRINT); }

HRESULT CTec::PrintTextEx(LONG FromPage, LONG ToPage) {
    TRACE_SCOPE("Tec.PrintTextEx", "FromPage = %i, ToPage = %i", FromPage, ToPage);
    const CEditorCall call(*this);
    // Both pages travel in one LPARAM, the first in the low word and the last in the high word:
    // pages 2 to 5 give 0x00050002. Each must therefore fit in 16 bits. SendMessage returns only
    // when the view has handled the command.
    if (m_pView)
        m_pView->SendMessage(WM_COMMAND, ID_TEC_PRINT_RANGE, MAKELPARAM(FromPage, ToPage));
    return trace.LogReturn(S_OK);
}

// ---- speaking ----

HRESULT CTec::get_SpeechAvailable(VARIANT_BOOL* Available) {
    TRACE_SCOPE("Tec.get_SpeechAvailable", "pbAvailable = 0x%x", Available);
    if (!Available)
        return trace.LogReturn(E_POINTER);
    // Speech counts as available if the view has a speech manager. The view is tested first, so a
    // control without one answers VARIANT_FALSE.
    const CEditorCall call(*this);
    *Available = ToVariantBool(m_pView && m_pView->GetSpeechManager());
    TRACE_MESSAGE(Detail, "Tec.get_SpeechAvailable: <bAvailable = ", *Available, ">");
    return trace.LogReturn(S_OK);
}

HRESULT CTec::SpeakText(LONG PageIndex) {
    TRACE_SCOPE("Tec.SpeakText", "PageIndex = %i", PageIndex);
    const CEditorCall call(*this);
    // The index goes to the view as it came; its range isn't tested here.
    if (m_pView)
        m_pView->SpeakText(PageIndex, PageIndex);
    return trace.LogReturn(S_OK);
}

HRESULT CTec::StopSpeaking() {
    TRACE_SCOPE("Tec.StopSpeaking");
    const CEditorCall call(*this);
    if (m_pView)
        m_pView->StopSpeaking();
    return trace.LogReturn(S_OK);
}
