// One row of the page list: the texts of its cells as they were when the page was last read. Painting uses
// nothing else.
#pragma once

#include "frame/pages/SmrtPage.h"
#include "frame/pages/StatusImages.h"
#include "platform/core/Text.h"

// A page row has no flags.
inline constexpr LONG DV_ITEM_FLAG_VIRTUAL = 0x10000000, DV_ITEM_FLAG_TOTAL = 0x1,
                      DV_ITEM_FLAG_LOADPROGRESS = 0x10;

struct tagITEMINFO {
    int nImage = IMAGE_NONE;
    int nPage = 0;          // the row's index + 1
    HM::IP<HM::IPage> page; // that stood there when the row was made
    CString csPage, csStatus;
    CString csRejectChar, csSuspectWords, csCharacters, csWords, csAccuracy, csWordsPerMinute,
        csRecognitionTime;
    CString csImageSource, csAcquisitionTime, csImageResolution, csImageSize, csImageType;
    CString csNote;
    int nStatus = 0;
    LONG lPageState = 0;
    LONG lItemFlag = 0;
    bool bDirty = false; // to be read again before it is shown

    bool IsVirtual() const { return lItemFlag & DV_ITEM_FLAG_VIRTUAL; }

    // Both replace all cells. A failure is logged and leaves the remaining ones empty.
    bool ReadPage(const CSmrtPage& page, bool bActive);
    void ReadTotals(HM::IDocument& document);

private:
    void Clear() { *this = {.nPage = nPage, .page = page, .lItemFlag = lItemFlag}; }
    void ReadStatus(const CSmrtPage& page, bool bActive);
    void ReadStatistics(const HM::IP<HM::IStatistics>& statistics);
    bool ReadImage(HM::IPage& page);
};
