/*
 * Opens the editor's dialogs for a view and applies what comes back. The formatting functions
 * share one path: they copy records from the selection's context into a dialog, show it through
 * Run, and on IDOK hand the result to the view's setters or to DoCommand. Run answers IDCANCEL if
 * the page has gone or changed meanwhile, so a confirmed format can't land on another page.
 * Searching goes another way: AskForSearch carries a search record into the sheet and back for two
 * of the view's methods, while ShowSearchPage just opens a page of it.
 */
#include "editor/view/HLEViewDialogs.h"

#include "editor/dialogs/HLEBordersAndShadingDlg.h"
#include "editor/dialogs/HLEBulletsAndNumberingDlg.h"
#include "editor/dialogs/HLEDropCapDlg.h"
#include "editor/dialogs/HLEFindReplaceDlg.h"
#include "editor/dialogs/HLEFontDlg.h"
#include "editor/dialogs/HLEHyperlinkDlg.h"
#include "editor/dialogs/HLELanguageDlg.h"
#include "editor/dialogs/HLEOutlineDlg.h"
#include "editor/dialogs/HLEParaDlg.h"
#include "editor/dialogs/HLEStyleDlg.h"
#include "editor/dialogs/HLETabsDlg.h"
#include "editor/dialogs/ResourceIds.h"
#include "editor/proofing/training/MendquillDlg.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"

namespace {

// The dialog's result. It counts only for the page that the dialog was opened on.
template <class Dialog>
int Run(CHLEView& view, Dialog& dialog) {
    // Taken before the dialog opens, because its modal loop goes on dispatching messages, and one
    // of them may close or replace the page.
    const _LS_OBJID page = view.GetOpenedPageID();
    const int nResult = view.ShowModal([&] { return dialog.DoModal(); });
    return view.IsPageReady() && view.GetOpenedPageID() == page ? nResult : IDCANCEL;
}

// Without a paragraph format the result has an empty mask, so a dialog gets a record in which no
// field counts as set. Test the mask before reading a field, as ShowListDialog does.
LLEParaFormat GetParaFormat(const CHLEView& view) {
    return view.GetSelectionContext().paraFormat.value_or(LLEParaFormat{.mask = 0});
}

void EditFont(CHLEView& view, int nFocusID) {
    const LLEContext& context = view.GetSelectionContext();
    if (!view.GetLLEDocument().IsCommandEnabled(LLC_FONT) || !context.font || !context.charFormat)
        return;
    CHLEFontDlg dialog(&view, &view);
    // The dialog works on copies, since context refers to the view's own record, which can change
    // while the dialog is open.
    dialog.m_fontSource = *context.font;
    dialog.m_cfSource = *context.charFormat;
    dialog.m_pPrinterDC = &view.m_dcPrinter;
    dialog.m_nFocusID = nFocusID;
    if (Run(view, dialog) != IDOK)
        return;

    // Font and character format are separate commands, and the group makes them one undo step.
    CHLEView::CUndoGroup group(&view, LLC_FONT);
    // An empty name means that no font was chosen, and an empty mask below that no attribute was,
    // so neither runs a command.
    if (!dialog.m_fontResult.name.IsEmpty())
        view.DoCommand(LLC_FONT, &dialog.m_fontResult);
    if (dialog.m_cfResult.mask)
        view.DoCommand(LLC_CHARFORMAT, &dialog.m_cfResult);
    // One refresh serves both commands, and it depends on what the group reports at its end.
    if (group.End())
        view.RefreshAfterChange();
}

void ShowSearchPage(CHLEView& view, CHLEFindReplaceDlg::Page nPage) {
    CHLEFindReplaceDlg(IDS_FIND_CAPTION, &view).ShowPage(TRUE, nPage);
}

// TRUE says only that the sheet was shown; how it was closed is in *pnResult. If searching is
// disabled, search and *pnResult stay as they were. Otherwise search is written back even after a
// cancel, so the caller must look at the result before using it.
BOOL AskForSearch(CHLEView& view, LLEFindReplace& search, int* pnResult,
                  int (CHLEFindReplaceDlg::*pfnShow)()) {
    if (!view.IsFindReplaceEnabled())
        return FALSE;
    CHLEFindReplaceDlg sheet(IDS_FIND_CAPTION, &view);
    sheet.m_search = search;
    *pnResult = (sheet.*pfnShow)();
    search = sheet.m_search;
    return TRUE;
}

// Widens the selection to whole words, so that a caret in a word selects that word. It does
// nothing unless the selection begins at a letter and a word is found at its end.
void SelectWholeWords(CHLEView& view) {
    const LLESelection& selection = *view.GetSelection();
    const LLEMoveTo& moveTo = *view.GetMoveTo();
    LLEObject begin, end;
    selection.GetRangeInOrder(begin, end);
    LLEObject lastWord = end;
    if (begin.kind != LLE_OBJECT_LETTER || !moveTo.BeginOfWord(lastWord, LLE_WORD_RECOGNISED))
        return;
    // If the end is already the beginning of a word, that word isn't part of the selection. With
    // words beginning at 0 and 6, a selection of 2 to 6 becomes 0 to 6, while in 2 to 8 the end
    // moves on to the end of the second word.
    const bool bEndsAtWord = selection.GetTextPosition(lastWord) == selection.GetTextPosition(end);
    // A caret at the beginning of a word is the exception: without moving its end, nothing would
    // be selected.
    if (!bEndsAtWord || selection.GetType() == LLE_SELECTION_CARET)
        moveTo.EndOfWord(end, LLE_WORD_RECOGNISED);
    moveTo.BeginOfWord(begin, LLE_WORD_RECOGNISED);
    view.SetSelection(begin, end, TRUE);
}

} // namespace

// ---- characters and paragraphs ----

void ShowFontDialog(CHLEView& view) { EditFont(view, 0); }
void ShowFontSizeDialog(CHLEView& view) { EditFont(view, IDC_FONT_SIZE); }

void ShowParagraphDialog(CHLEView& view) {
    const auto& frame = view.GetSelectionContext().frame;
    // The dialog needs the edges of a column or text box, so without such a frame it doesn't open.
    if (!frame || !(frame->kind & (LLE_FRAME_COLUMN | LLE_FRAME_TEXTBOX)))
        return;
    CHLEParaDlg dialog(&view, &view, FALSE);
    dialog.m_pfSource = GetParaFormat(view);
    dialog.m_nColumnLeft = frame->rect.left;
    dialog.m_nColumnRight = frame->rect.right;
    if (Run(view, dialog) == IDOK)
        view.SetParaFormat(dialog.m_pfResult);
}

void ShowTabsDialog(CHLEView& view) {
    CHLETabsDlg dialog(&view, &view);
    dialog.m_pfSource = GetParaFormat(view);
    if (Run(view, dialog) != IDOK)
        return;
    // Narrows the result to the tabs, so that other fields of the paragraph format aren't applied
    // along with them.
    dialog.m_pfResult.mask &= LLE_PARA_TABS;
    view.SetParaFormat(dialog.m_pfResult);
}

void ShowDropCapDialog(CHLEView& view) {
    const LLEParaFormat former = GetParaFormat(view);
    CHLEDropCapDlg dialog(&view, &view);
    dialog.m_nUnit = view.GetMeasurementUnit();
    dialog.m_dropCap = former.dropCap;
    if (Run(view, dialog) != IDOK)
        return;
    // The new format carries the drop cap alone, and confirming an unchanged one runs no command,
    // which would leave an undo step without effect.
    if (const LLEParaFormat format{.mask = LLE_PARA_DROPCAP, .dropCap = dialog.m_dropCap};
        format.IsDropCapChanged(former))
        view.SetParaFormat(format);
}

void ShowListDialog(CHLEView& view) {
    const LLEParaFormat format = GetParaFormat(view);
    const bool bNumbered = (format.mask & LLE_PARA_BULLETS) && format.bullets.IsNumbered();
    // The last argument is the index of the page shown first: 0 for bullets, 1 for numbering. It
    // depends on the order of the AddPage calls below.
    CHLEBulletsAndNumberingDlg sheet(IDS_BULNUM_CAPTION, &view, bNumbered ? 1 : 0);
    // The sheet keeps pointers to its pages, so they have to live until DoModal has returned.
    CHLEBulletsPage bullets;
    CHLENumberingPage numbering;
    sheet.AddPage(&bullets);
    sheet.AddPage(&numbering);
    sheet.m_pfCurrent = format;
    sheet.m_nLastNumber = view.GetSelection()->GetNumberingLastNumber();
    view.GetSelection()->GetNumberingInfo(sheet.m_pfNumbering1, sheet.m_pfNumbering2);
    // In a numbered selection a start of 0 stands for continuing; otherwise the first record from
    // GetNumberingInfo must be numbered for that to be offered.
    sheet.m_bCanContinue =
        bNumbered ? format.bullets.start == 0 : (sheet.m_pfNumbering1.mask & LLE_PARA_NUMBERED) != 0;
    if (Run(view, sheet) == IDOK && sheet.m_pfCurrent != format)
        view.SetParaFormat(sheet.m_pfCurrent);
}

void ShowCellBordersDialog(CHLEView& view) {
    if (!view.GetSelectionContext().border)
        return;
    CHLEBordersAndShadingDlg sheet(IDS_BORDERS_CAPTION, &view);
    CHLEBordersPage borders;
    CHLEShadingPage shading;
    sheet.AddPage(&borders);
    sheet.AddPage(&shading);
    // The sheet edits this copy in place, so the same member is source and result.
    sheet.m_border = *view.GetSelectionContext().border;
    if (Run(view, sheet) == IDOK)
        view.SetBorderAttr(sheet.m_border);
}

void ShowStyleDialog(CHLEView& view) {
    const LLEContext& context = view.GetSelectionContext();
    CHLEStyleDlg dialog(&view, &view);
    if (context.charStyle && context.charStyle->id != 0) // 0 only says that the letters follow the paragraph
        dialog.m_strCharStyle = context.charStyle->name;
    dialog.m_strParaStyle = context.paraStyle ? context.paraStyle->name : CString();
    const bool bChosen = Run(view, dialog) == IDOK;
    // If the dialog returns both styles, only the paragraph style is applied.
    if (bChosen && dialog.m_paraStyle)
        view.ApplyParaStyle(*dialog.m_paraStyle);
    else if (bChosen && dialog.m_charStyle)
        view.ApplyCharStyle(*dialog.m_charStyle);
    // The window may be gone after the dialog, and then there are no lists to refill.
    if (view.m_hWnd) // also a cancelled dialog may have added styles
        view.PostMessage(MSG_DELAYED_UPDATE, HLE_DELAYED_STYLELISTS);
}

// The plain format has no say here: the language belongs to the text.
void ShowLanguageDialog(CHLEView& view) {
    // Run reports a lost page as IDCANCEL too, so the page is compared again below before the old
    // selection is restored.
    const _LS_OBJID page = view.GetOpenedPageID();
    const LLEObject anchor = view.GetSelection()->GetBeginPos(FALSE),
                    cursor = view.GetSelection()->GetEndPos(FALSE);
    // With a mere caret the language is to apply to the word around it, and the dialog should show
    // that word's format.
    SelectWholeWords(view);
    if (!view.GetSelectionContext().charFormat)
        return;
    CHLELanguageDlg dialog(&view, &view);
    dialog.SetCharFormat(*view.GetSelectionContext().charFormat);
    const int nResult = Run(view, dialog);
    if (nResult != IDOK && view.GetOpenedPageID() == page)
        view.SetSelection(anchor, cursor, TRUE); // what is typed next would replace the word
    // The selection is checked again after the dialog, and without the language bit in the mask
    // there is nothing to apply.
    if (nResult == IDOK && view.GetSelection()->GetType() & (LLE_SELECTION_TEXT | LLE_SELECTION_CELLS) &&
        dialog.GetCharFormat().mask & LLE_CHAR_LANGUAGE &&
        view.DoCommand(LLC_CHARFORMAT, &dialog.GetCharFormat()))
        view.RefreshAfterChange();
}

void ShowOutlineDialog(CHLEView& view) {
    CHLEOutlineDlg dialog(&view);
    Run(view, dialog);
}

void ShowHyperlinkDialog(CHLEView& view) {
    // Without a link at the selection, the dialog starts from a new one that has the selected
    // text.
    const LLECrossRefAttr former =
        view.GetSelectionContext().link.value_or(LLECrossRefAttr{.text = view.GetSelection()->GetText()});
    CHLEHyperlinkDlg dialog(&view);
    dialog.SetCrossRefAttr(former);
    const int nResult = Run(view, dialog);
    LLECrossRefAttr link;
    dialog.GetCrossRefAttr(link);
    // Removing has a result of its own. Confirming a link that is equal to the former one changes
    // nothing.
    if (nResult == ID_TEC_HLINK_REMOVE)
        view.RemoveHyperlink();
    else if (nResult == IDOK && link != former)
        view.SetHyperlink(link);
}

// ---- searching and correcting ----

void ShowFindPage(CHLEView& view) { ShowSearchPage(view, CHLEFindReplaceDlg::FindPage); }
void ShowReplacePage(CHLEView& view) { ShowSearchPage(view, CHLEFindReplaceDlg::ReplacePage); }
void ShowMarkTextPage(CHLEView& view) { ShowSearchPage(view, CHLEFindReplaceDlg::MarkPage); }

BOOL CHLEView::ShowFindDialog(LLEFindReplace& search, int* pnResult) {
    return AskForSearch(*this, search, pnResult, &CHLEFindReplaceDlg::ShowFindOnly);
}

BOOL CHLEView::ShowReplaceDialog(LLEFindReplace& search, int* pnResult) {
    return AskForSearch(*this, search, pnResult, &CHLEFindReplaceDlg::ShowReplaceOnly);
}

void ShowWordCorrectionDialog(CHLEView& view) {
    // The result isn't needed: nothing is applied here after the dialog. The flag tells the word
    // dialog from the page dialog below.
    view.ShowModal([&] { return CHLEMendquillDlg(FALSE, &view).DoModal(); });
}

void ShowPageCorrectionDialog(CHLEView& view) {
    view.ShowModal([&] { return CHLEMendquillDlg(TRUE, &view).DoModal(); });
}
