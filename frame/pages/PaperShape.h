// Which way the paper lies when pages are printed.
#pragma once

#include "platform/mfc/App.h"
#include "platform/mfc/Graphics.h"
#include "toolkit/framework/Document.h"

// Before each page of the job: as the page that comes next lies, unless the user has chosen an orientation.
void TurnPaper(CDC& printer, const CPrintInfo& info, const HM::IP<HM::IDocument>& document);
