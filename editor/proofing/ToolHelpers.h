// Small services that proofreading, training and the character map share.
#pragma once

#include "platform/mfc/Wnd.h"
#include "toolkit/framework/Document.h"
#include "toolkit/store/LLEText.h"

class CHLEUnicodeEdit;
class CHLEView;

// Where a child window stands in its parent's client area.
CRect GetChildRect(const CWnd& child);
// The image that recognition has read; empty when the active page has none.
HM::IP<HM::IImage> GetActivePageImage(const HM::IP<HM::IDocument>& document);
LLERange GetSelectedRange(CHLEView& view);
// Cuts the field's text back to the longest beginning that can be learned, and returns its length.
int KeepLearnableText(CHLEUnicodeEdit& edit, int nMaxLength);
