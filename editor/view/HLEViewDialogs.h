// The view's side of the editor's dialogs. Each gets copies of the selection's records, and what the person
// confirms becomes one undo step.
#pragma once

class CHLEView;

void ShowFontDialog(CHLEView& view);
void ShowFontSizeDialog(CHLEView& view); // the same, with the focus on the size
void ShowParagraphDialog(CHLEView& view);
void ShowTabsDialog(CHLEView& view);
void ShowDropCapDialog(CHLEView& view);
void ShowListDialog(CHLEView& view);
void ShowCellBordersDialog(CHLEView& view);
void ShowStyleDialog(CHLEView& view);
void ShowLanguageDialog(CHLEView& view);
void ShowOutlineDialog(CHLEView& view);
void ShowHyperlinkDialog(CHLEView& view);
void ShowFindPage(CHLEView& view);
void ShowReplacePage(CHLEView& view);
void ShowMarkTextPage(CHLEView& view);
void ShowWordCorrectionDialog(CHLEView& view);
void ShowPageCorrectionDialog(CHLEView& view);
