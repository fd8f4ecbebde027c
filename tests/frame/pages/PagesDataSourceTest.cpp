/*
 * Checks the records that a CPagesDataSource offers for pages, and the static readers that take
 * such records apart. Render asks a source directly for one format and returns the block as
 * DWORDs, so that the layout can be compared word by word. Forged goes the other way: it offers
 * hand-written words through a plain COleDataSource, and the readers see them through a
 * COleDataObject. An indexed record holds the document, the drop effect, the count, the indexes
 * and one last word, and a record too short for its count has to be refused.
 */
#include "frame/pages/PagesDataSource.h"

#include "platform/core/Files.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/host/HostObjects.h"

#include <gtest/gtest.h>

namespace {

std::vector<DWORD> Render(CPagesDataSource& source, CLIPFORMAT format) {
    FORMATETC description{format, nullptr, DVASPECT_CONTENT, -1, TYMED_HGLOBAL};
    HGLOBAL block = nullptr;
    if (!source.OnRenderGlobalData(&description, &block))
        return {};
    std::vector<DWORD> words(GlobalSize(block) / 4);
    std::memcpy(words.data(), GlobalLock(block), words.size() * 4);
    GlobalUnlock(block);
    GlobalFree(block);
    return words;
}

// Offers the given words in that format, as a foreign or damaged program might.
struct Forged {
    COleDataSource source;
    COleDataObject data;

    Forged(CLIPFORMAT format, const std::vector<DWORD>& words) {
        const HGLOBAL block = GlobalAlloc(GHND, words.size() * 4);
        // A block of no bytes has no memory to lock, so the copy is left out for an empty record.
        if (!words.empty())
            std::memcpy(GlobalLock(block), words.data(), words.size() * 4);
        // The data source takes over the block, so it is not freed here.
        source.CacheGlobalData(format, block);
        // With FALSE the data object does not release the interface, so source has to outlive
        // data; it is declared first and therefore destroyed last.
        data.Attach(source.GetInterface(), FALSE);
    }
};

const CComPtr<IUnknown> document = HM::makeValue().p;

CComPtr<IHDocument> DocumentWithPages(int count) {
    CComPtr<IHDocument> document = CreateHostDocument(CreateHostApplication());
    while (count--)
        StoreOf(document)->insert(-1, {StoreOf(document)->newPage(nullptr)});
    return document;
}

TEST(PagesDataSource, RecordsWordByWord) {
    const CComPtr<IHDocument> document = DocumentWithPages(6);
    CPagesDataSource source;
    EXPECT_TRUE(Render(source, GetRunPagesClipFormat()).empty()); // no document yet
    CDWordArray indexes;
    for (const DWORD index : {0, 2, 5})
        indexes.Add(index);
    source.SetSourceIndexedPages(document, indexes);
    source.SetSourceIndexedPages(document, CDWordArray()); // no list: the former one stays
    source.SetDropEffect(DROPEFFECT_MOVE);
    const auto indexed = Render(source, GetIndexedPagesClipFormat());
    ASSERT_EQ(indexed.size(), 7u);
    EXPECT_NE(indexed[0], 0u);
    EXPECT_EQ(std::vector<DWORD>(indexed.begin() + 1, indexed.end()), (std::vector<DWORD>{2, 3, 0, 2, 5, 0}));

    // The record follows the pages: one leaves, another comes to the front.
    StoreOf(document)->remove({StoreOf(document)->data.at(2)});
    // Of the pages 0, 2 and 5, the removal of page 2 leaves 0 and 5, and the latter now stands at
    // 4. Moved to the front it becomes 0 and pushes the other to 1, hence the count 2 and the
    // indexes 0 and 1.
    StoreOf(document)->move({StoreOf(document)->data.at(4)}, 0);
    EXPECT_EQ(Render(source, GetIndexedPagesClipFormat()), (std::vector<DWORD>{indexed[0], 2, 2, 0, 1, 0}));

    source.SetSourceRunPages(document, RUN_SELECTED);
    source.SetProcessID(77);
    const auto run = Render(source, GetRunPagesClipFormat());
    ASSERT_EQ(run.size(), 4u);
    EXPECT_EQ(std::vector<DWORD>(run.begin() + 1, run.end()), (std::vector<DWORD>{0, 1, 77}));
}

TEST(PagesDataSource, ReadersGetTheDocumentBack) {
    CPagesDataSource source;
    source.SetSourceRunPages(document, RUN_ALL);
    source.SetProcessID(GetCurrentProcessId());
    source.CacheRunPages();
    COleDataObject data;
    data.Attach(source.GetInterface(), FALSE);
    IUnknown* found = nullptr;
    int kind = -1;
    DWORD process = 0;
    EXPECT_EQ(CPagesDataSource::GetSourceRunPages(&data, &found, &kind), S_OK);
    EXPECT_EQ(found, document.p);
    EXPECT_EQ(kind, RUN_ALL);
    EXPECT_EQ(CPagesDataSource::GetProcessID(&data, &process), S_OK);
    EXPECT_EQ(process, GetCurrentProcessId());
    HM::IP<HM::IImage> image;
    EXPECT_EQ(CPagesDataSource::GetImageOverlay(&data, image), E_FAIL);
}

TEST(PagesDataSource, ForgedRecordsLeadNowhere) {
    const DWORD unknown = 0x7FFFFFFF;
    // The words follow the layout of an indexed record. The count 0xFFFFFFFF is there because 4
    // further words added to it in 32 bits give 3, which would seem to fit into the five words
    // present.
    const struct {
        const char* name;
        std::vector<DWORD> words;
        HRESULT result;
    } cases[] = {
        {"empty", {}, E_FAIL},
        {"cut in the header", {unknown, 2}, E_FAIL},
        {"more indexes than there is room", {unknown, 2, 0xFFFFFFFF, 1, 2}, E_FAIL},
        {"no index", {unknown, 2, 0, 0}, E_FAIL},
        {"cut at the end", {unknown, 2, 1, 4}, E_FAIL},
        {"unknown document", {unknown, 2, 1, 4, 0}, S_OK},
    };
    for (const auto& c : cases) {
        Forged forged(GetIndexedPagesClipFormat(), c.words);
        IUnknown* found = nullptr;
        DROPEFFECT effect = 0;
        CDWordArray indexes;
        // S_OK says that the record is well formed, not that its document was found, so a caller
        // still has to look at the pointer.
        EXPECT_EQ(CPagesDataSource::GetSourceIndexedPages(&forged.data, &found, &effect, indexes), c.result)
            << c.name;
        EXPECT_EQ(found, nullptr) << c.name;
    }
    // The process id is the fourth word of a run record, as the 77 above shows, and this record
    // ends after three.
    Forged run(GetRunPagesClipFormat(), {unknown, unknown, 0});
    DWORD process = 0;
    EXPECT_EQ(CPagesDataSource::GetProcessID(&run.data, &process), E_FAIL);
}

} // namespace
