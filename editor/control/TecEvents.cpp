// From the editor to the host.
#include "editor/control/BitPairs.h"
#include "editor/control/Tec.h"
#include "editor/shell/EditorFrame.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/UpdateCmdUIHelper.h"
#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "frame/pages/DocumentPages.h"
#include "platform/core/Machine.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/framework/Character.h"
#include "toolkit/host/CharacterProperties.h"

#include <optional>

// Turns what happens in the editor into events for the host. Notifications enter through a
// callback shared by all controls; those about a view are sent on to that view's window, and the
// control there fires the matching events. When the selection changes to a caret at a letter, that
// letter's properties are read from the document and sent along as a record. Some handlers wait
// for the host's reaction, because the editor uses the outcome as soon as they return: the user
// dictionary and the tool tips work this way.
constexpr LogChannel traceChannel = LogChannel::Editor;

// ---- the record of a character ----

namespace {

// The host's bit comes first, the engine's second.
constexpr CBitPair attributeBits[] = {
    {CHAR_BOLD, LLE_LOOK_BOLD},
    {CHAR_ITALIC, LLE_LOOK_ITALIC},
    {CHAR_UNDERLINE, LLE_LOOK_UNDERLINE},
    {CHAR_STRIKEOUT, LLE_LOOK_STRIKEOUT},
    {CHAR_SUBSCRIPT, LLE_LOOK_SUBSCRIPT},
    {CHAR_SUPERSCRIPT, LLE_LOOK_SUPERSCRIPT},
    {CHAR_SMALLCAPITALS, LLE_LOOK_SMALLCAPITALS},
    {CHAR_LINK, LLE_LOOK_LINK},
    {CHAR_HIGHLIGHTMARK, LLE_LOOK_HIGHLIGHTMARK},
    {CHAR_STRIKEOUTMARK, LLE_LOOK_STRIKEOUTMARK},
    {CHAR_REDACTIONMARK, LLE_LOOK_REDACTIONMARK},
    {CHAR_REDACTED, LLE_LOOK_REDACTED},
};
// LLE_STATE_LINEEND is missing here because it has a field of its own in the record, EndOfLine.
constexpr CBitPair stateBits[] = {
    {CHAR_SUSPECTWORD, LLE_STATE_SUSPECTWORD},
    {CHAR_SUSPECT, LLE_STATE_SUSPECTCHAR},
    {CHAR_REJECTED, LLE_STATE_REJECTEDCHAR},
    {CHAR_NONDICTIONARY, LLE_STATE_NONDICTIONARY},
    {CHAR_TYPED, LLE_STATE_TYPED},
    {CHAR_TRAINED, LLE_STATE_TRAINED},
};

// Designated initializers must follow the order of the declaration, which is why Size stands
// between Right and Bottom.
DORVCHARACTER PackCharacterProperties(const HM::CharacterRecord& source) {
    return {.Code = source.unit,
            .Left = source.place.left,
            .Top = source.place.top,
            .Right = source.place.right,
            .Size = source.size,
            .Bottom = source.place.bottom,
            .Color = LONG(source.textColour),
            .BkColor = LONG(source.background),
            .Attributes = ToHostBits(attributeBits, source.look),
            .State = ToHostBits(stateBits, source.state),
            .Confidence = source.confidence,
            .Language = source.language,
            .Line = source.line,
            .Paragraph = source.paragraph,
            .EndOfLine = ToVariantBool(source.state & LLE_STATE_LINEEND)};
}

// Of the active page.
std::optional<DORVCHARACTER> ReadCharacter(const HM::IP<HM::IDocument>& document, int nIndex) {
    const HM::IP<HM::IPages> pages = PagesOf(document);
    LONG lPage = -1;
    HM::IP<HM::IPage> page;
    HM::IP<HM::ICharacterObject> object;
    HM::IP<HM::ICharacter> character;
    const HM::CharacterRecord* pRecord = nullptr;
    // The tests run from left to right, each call using what an earlier one filled in, so their
    // order must stay. The first failure ends the chain with no record.
    if (!pages || FAILED(document->GetActivePageNum(&lPage)) || FAILED(pages->GetItem(lPage, page.Out())) ||
        FAILED(page->GetCharacter(0, -1, -1, nIndex, object.Reset())) || FAILED(object.query()) ||
        FAILED(object->GetProperties(0, character.Reset(), 1)) || FAILED(character.query()) ||
        FAILED(character->GetRecord(&pRecord)))
        return std::nullopt;
    // Copied out by value while the interfaces are still held; they are released on return.
    return PackCharacterProperties(*pRecord);
}

} // namespace

void CTec::FireCharacterProperties() {
    // Asked first, so that nothing is read from the document when nobody would hear of it.
    if (!m_pView || !HasListeners())
        return;
    const LLESelection* const pSelection = m_pView->GetSelection();
    const LLEObject caret = pSelection->GetEndPos(FALSE);
    // A selected range, or a caret at something other than a letter, sends no event at all.
    if (pSelection->GetType() != LLE_SELECTION_CARET || caret.kind != LLE_OBJECT_LETTER)
        return;
    std::optional<DORVCHARACTER> record = ReadCharacter(m_pView->GetWFDocument(), caret.index);
    CComPtr<IRecordInfo> pInfo;
    if (!record || FAILED(GetRecordInfoFromGuids(LIBID_DocumentModel, DOCUMENTMODEL_TYPELIB_MAJOR,
                                                 DOCUMENTMODEL_TYPELIB_MINOR, GetUserDefaultLCID(),
                                                 TYPEID_DORVCHARACTER, &pInfo)))
        return;
    // A plain VARIANT on purpose: clearing it would release pInfo's interface once too often and
    // try to free a record that lives on the stack. Both pointers hold only during the call, so a
    // listener that wants to keep the record must copy it.
    VARIANT argument{}; // owns neither of its pointers
    argument.vt = VT_RECORD;
    argument.pvRecord = &*record;
    argument.pRecInfo = pInfo;
    Fire_CharacterProperties(argument);
}

// ---- the editor's notifications ----

// One callback serves all controls, so it stays registered. News of a view go through that view's window to
// the control that has subclassed it.
void CTec::OnEditorNotify(UINT nCode, LPARAM, va_list arguments) {
    TRACE_MESSAGE(Detail, "Tec.OnEditorNotify.");
    // Read in every case, since va_arg only moves forward: for news of a view, the view's window
    // is the second argument and can be reached only past this one.
    const HWND hTool = va_arg(arguments, HWND);
    if (nCode != HLENotifyWindowShown && nCode != HLENotifyWindowHidden) {
        ::SendMessageW(va_arg(arguments, HWND), WM_VIEWNOTIFY, nCode, 0);
        return;
    }
    CUpdateCmdUIHelper& updater = CUpdateCmdUIHelper::GetInstance();
    if (nCode == HLENotifyWindowShown)
        updater.Register(hTool);
    else
        updater.UnRegister(hTool);
    // Runs for hiding as well as showing, after the list of windows has been brought up to date.
    updater.DoUpdate();
}

LRESULT CTec::OnViewNotify(UINT, WPARAM nCode, LPARAM, BOOL&) {
    if (!m_pView)
        return 0;
    const CEditorCall call(*this);
    // The notification's code arrives as the message's WPARAM. A closing page only clears the
    // control's own state; the host is told nothing.
    if (nCode == HLENotifyPageClosing) {
        ForgetFoundWord();
        m_pFrame->GetProofBar().ResetContent();
    } else if (nCode == HLENotifySelectionChanged) {
        // The host hears of the new selection before it gets the character.
        // FireCharacterProperties tests m_pView again, as a listener may have acted on the control
        // in between.
        Fire_SelChange();
        FireCharacterProperties();
    } else if (nCode == HLENotifyPopupRect) {
        Fire_PopupRect();
    }
    return 0;
}

// ---- the editor's requests ----

LRESULT CTec::OnTrainingFileChange(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Tec.OnTrainingFileChange.");
    Fire_TrainingDataChange();
    return 0;
}

// Takes the waiting messages of one kind out of the queue and handles them now, leaving other
// posted messages where they are. The window is tested before each round, because handling a
// message may destroy it.
void CTec::Deliver(HWND hWnd, UINT nMessage) {
    for (MSG waiting; ::IsWindow(hWnd) && PeekMessageW(&waiting, hWnd, nMessage, nMessage, PM_REMOVE);) {
        // PeekMessageW hands out WM_QUIT whatever the filter says. It has been removed from the
        // queue by then, so it is posted again, or the program's message loop would miss it and go
        // on running.
        if (waiting.message == WM_QUIT)
            return PostQuitMessage(int(waiting.wParam));
        DispatchMessageW(&waiting);
    }
}

// The view looks for the dictionary as soon as this returns, so the news of it must not wait in the queue.
LRESULT CTec::OnUserDictRequired(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Tec.OnUserDictRequired.");
    // Stays set until the function is left, and so covers the messages delivered below as well as
    // the event.
    const CScopedValue asking(m_bUserDictRequired, true);
    Fire_UserDictRequired();
    Deliver(m_hWnd, MSG_TEC_DOCUMENTCDCHANGE);
    return 0;
}

LRESULT CTec::OnIsAddToUserDictEnabled(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Tec.OnIsAddToUserDictEnabled.");
    // Yields 1 if anyone listens to the control and 0 if not; whether a listener handles this very
    // event is not asked.
    return HasListeners();
}

// The host may have another text for a button's tip, or want none.
LRESULT CTec::OnNeedText(int idCtrl, NMHDR* pRequest, BOOL&) {
    TRACE_MESSAGE(Detail, "Tec.OnNeedText: <idCtrl = ", idCtrl, ">");
    const CString strUsual = ground::toolText(pRequest);
    const CControlCommand* const pCommand = m_commands.FindByID(ground::toolCommand(pRequest));
    // A tip without text, or for a command unknown to the table, keeps its usual text, and the
    // host is not asked.
    if (strUsual.IsEmpty() || !pCommand)
        return 0;
    CComBSTR text(strUsual);
    // The host may replace the string or free it and leave null; null becomes an empty text below.
    // What is left is freed by `text`.
    Fire_SetToolTip(pCommand->number, &text.m_str);
    ground::answerToolText(pRequest, CString(text.m_str));
    return 0;
}
