/*
 * Turns a page, or the whole document, into the texts of one row of the page list. ReadPage
 * collects status, statistics, image data and note in turn; ReadTotals fills only the label and
 * the statistics. Both clear the row first and share ReadStatistics. A failed image or note makes
 * ReadPage return false, with whatever was read before it still in the row.
 */
#include "controls/docmanager/pagelist/ItemInfo.h"

#include "controls/docmanager/pagelist/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/DocumentPages.h"
#include "frame/text/HLEGlobals.h"

#include <algorithm>
#include <climits>

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentManager;
constexpr int longestNote = 100;

CString Text(UINT nID) {
    CString text;
    text.LoadString(nID);
    return text;
}

CString Whole(LONG value) {
    CString text;
    text.Format(u"%i", value);
    return text;
}

// With a comma as m_strDecimal, 2.5 becomes " 2,500": three decimals, padded to six characters.
CString Fraction(double value) {
    CString text;
    text.Format(u"%6.3f", value);
    text.Replace(u".", HLEGlobals().m_strDecimal);
    return text;
}

// The framework has two codes for most kinds of pixels.
constexpr LONG blackWhiteTypes[] = {0x0201, HM::eBW_Vanilla}, grayTypes[] = {0x0802},
               paletteTypes[] = {0x1002, 0x1005}, colorTypes[] = {0x3003, 0x3103};

// An unlisted code gives an empty text, and ReadImage still succeeds.
CString ImageTypeText(LONG colorScheme) {
    if (std::ranges::count(blackWhiteTypes, colorScheme))
        return Text(IDS_DMC_BLACKWHITE);
    if (std::ranges::count(grayTypes, colorScheme))
        return Text(IDS_DMC_GRAY);
    if (std::ranges::count(paletteTypes, colorScheme))
        return Text(IDS_DMC_GRAY) + u"/" + Text(IDS_DMC_PALETTE);
    if (std::ranges::count(colorTypes, colorScheme))
        return Text(IDS_DMC_COLOR);
    TRACE_CHECK(FALSE);
    return {};
}

// A pasted picture is loaded from a temporary file with a name like CLP1F3A.TMP.
bool IsClipboardFile(CString name) {
    // CLP.TMP has seven characters, so this keeps out a name with nothing between prefix and
    // ending.
    if (name.GetLength() < 8)
        return false;
    name.MakeUpper();
    // The view points into name, so the change to capitals has to come before it.
    std::u16string_view rest = name.view();
    if (rest.ends_with(u".TMP"))
        rest.remove_suffix(4);
    if (rest.starts_with(u"CLP"))
        rest.remove_prefix(3);
    // CLP1F3A.TMP leaves 1F3A and passes; CLPSCAN.TMP leaves SCAN and fails at the S. A dot or
    // backslash in the rest fails as well.
    return rest.find_first_not_of(u"0123456789ABCDEF") == rest.npos;
}

// Logs a failure and passes the outcome on, so that calls can be chained in a condition.
bool Succeeded(HRESULT hr, const char* function) {
    if (FAILED(hr))
        TRACE_MESSAGE(Error, "DetailView.UpdateItem: function ", function, " failed! HRESULT = ", hr);
    return SUCCEEDED(hr);
}

} // namespace

bool tagITEMINFO::ReadPage(const CSmrtPage& page, bool bActive) {
    Clear();
    HM::IPage* const pPage = page.GetPage().get();
    TRACE_CHECK(pPage);
    if (!pPage) {
        TRACE_MESSAGE(Error, "DetailView.UpdateItem: HM::IPage parameter is NULL!");
        return false;
    }
    ReadStatus(page, bActive);
    HM::IP<HM::IStatistics> statistics;
    pPage->GetStatistics(statistics.Out());
    ReadStatistics(statistics);
    if (!ReadImage(*pPage) || !Succeeded(GetPageNote(*pPage, csNote), "HM::IPage::GetNote"))
        return false;
    if (csNote.GetLength() > longestNote)
        csNote = csNote.Left(longestNote - 3) + u"...";
    return true;
}

void tagITEMINFO::ReadTotals(HM::IDocument& document) {
    Clear();
    csPage = Text(IDS_DMC_TOTAL);
    HM::IP<HM::IStatistics> statistics;
    document.GetStatistics(statistics.Out());
    ReadStatistics(statistics);
}

void tagITEMINFO::ReadStatus(const CSmrtPage& page, bool bActive) {
    // In the order of CSmrtPage::Status.
    static constexpr UINT texts[] = {IDS_DMC_ACQUIRED, IDS_DMC_RECOGNIZED, IDS_DMC_MODIFIED, IDS_DMC_PENDING,
                                     IDS_DMC_SAVED};
    page.GetPage()->GetState(&lPageState);
    nStatus = page.GetStatus();
    // The status is the index, so the enumeration and the array have to change together.
    csStatus = Text(texts[nStatus]);
    if (page.IsProofed() &&
        (nStatus == CSmrtPage::STATUS_RECOGNISED || nStatus == CSmrtPage::STATUS_MODIFIED))
        csStatus += u", " + Text(IDS_DMC_PROOFED);
    nImage = GetStatusImage(nStatus, page.IsProofed(), bActive);
    csPage = Whole(nPage);
    if (bActive)
        csPage += u" " + Text(IDS_DMC_CURRENT);
}

void tagITEMINFO::ReadStatistics(const HM::IP<HM::IStatistics>& statistics) {
    // Without statistics the zeros remain, and the row shows 0 instead of failing.
    LONG data[HM::STAT_SIZE] = {};
    if (statistics)
        statistics->GetData(data);
    const LONG characters = data[HM::STAT_CHARACTERS], rejected = data[HM::STAT_REJECTED],
               words = data[HM::STAT_WORDS], milliseconds = data[HM::STAT_RECOGNITIONTIME];
    csRejectChar = Whole(rejected);
    csSuspectWords = Whole(data[HM::STAT_SUSPECTWORDS]);
    csCharacters = Whole(characters);
    csWords = Whole(words);
    csRecognitionTime = Fraction(milliseconds / 1000.0);
    // 3 rejected out of 200 characters give 98.500. Without characters there is no accuracy, and
    // the division is avoided.
    if (characters > 0)
        csAccuracy = Fraction(float((1.0 - double(rejected) / characters) * 100.0));
    // Counts at least one millisecond so as not to divide by zero: 300 words in 60000 ms give 300,
    // 5 words in 0 ms give 300000.
    const double perMinute = words * 60000.0 / std::max<LONG>(milliseconds, 1);
    // A double beyond the range of LONG can't be converted: 40000 words in 1 ms would be
    // 2400000000 and become 2147483647.
    csWordsPerMinute = Whole(LONG(std::clamp<double>(perMinute, INT_MIN, INT_MAX)));
    csAcquisitionTime = Fraction(data[HM::STAT_ACQUISITIONTIME] / 1000.0);
}

bool tagITEMINFO::ReadImage(HM::IPage& page) {
    HM::IP<HM::IDSVar> file;
    if (!Succeeded(page.GetOrgImgFileName(file.Out(), nullptr), "HM::IPage::GetOrgImgFileName"))
        return false;
    // A page without a file name isn't an error; its source just stays empty.
    if (const WCHAR* name = nullptr; file && SUCCEEDED(file->GetWide(&name)))
        csImageSource = IsClipboardFile(name) ? Text(IDS_DMC_CLIPBOARD) : CString(name);

    HM::IP<HM::IImage> image;
    page.GetImage(HM::IMG_PAGE, image.Out());
    // The pointer decides, not the result of GetImage.
    if (!image) {
        TRACE_MESSAGE(Error, "DetailView.UpdateItem: function HM::IPage::GetImage failed!");
        return false;
    }
    HM::ImageInfo info{};
    if (!Succeeded(image->GetImageInfo(&info), "HM::IImage::GetImageInfo"))
        return false;
    csImageResolution.Format(u"%i, %i", info.xDpi, info.yDpi);
    csImageSize.Format(u"%ix%i", info.width, info.height);
    csImageType = ImageTypeText(info.colorScheme);
    return true;
}
