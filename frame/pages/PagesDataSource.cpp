/*
 * Writes and reads the records that a drag or the clipboard carries. The Cache methods announce a
 * format without its data; when a receiver asks for it, OnRenderGlobalData builds the record from
 * the values set by then. The static readers go the other way: they test for the format, and
 * ReadRecord hands the bytes to a function that takes the numbers out in the order in which they
 * were written. Documents and images travel as tokens whose objects the data source holds, so a
 * reader must take its own reference to keep one longer.
 */
#include "frame/pages/PagesDataSource.h"

#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/DocumentPages.h"
#include "frame/pages/SmrtPage.h"
#include "frame/pages/VisualDropTarget.h"

#include <algorithm>
#include <optional>

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

// Zero until RegisterClipboardFormats has run. The rendering side uses them directly, because the
// constructor of the data source registers them; the readers go through the getters.
CLIPFORMAT runPagesFormat = 0, indexedPagesFormat = 0;

struct RunPagesRecord {
    DWORD document, image;
    int runKind;
    DWORD process;
};
struct IndexedPagesRecord {
    DWORD document;
    DROPEFFECT effect;
    std::vector<DWORD> indexes;
};

HGLOBAL GlobalFrom(const ground::ByteWriter& record) {
    // If the allocation fails, GlobalLock returns null as well, the copy is skipped, and the null
    // result makes OnRenderGlobalData return FALSE.
    const HGLOBAL block = GlobalAlloc(GMEM_MOVEABLE | GMEM_ZEROINIT | GMEM_SHARE, record.bytes.size());
    if (void* memory = GlobalLock(block)) {
        std::memcpy(memory, record.bytes.data(), record.bytes.size());
        GlobalUnlock(block);
    }
    return block;
}

// `read` gets the bytes of the format, which may come from anybody.
template <class Read>
auto ReadRecord(COleDataObject* data, CLIPFORMAT format, Read read) {
    // Stays empty unless `read` fills it, so a missing block gives the caller the same result as
    // an unreadable record.
    decltype(read(std::declval<ground::ByteReader&>())) result;
    const HGLOBAL block = data->GetGlobalData(format);
    if (!block)
        return result;
    if (const void* memory = GlobalLock(block)) {
        // GlobalSize may be more than the size once asked for, so `read` can't take the end of the
        // block for the end of the record.
        ground::ByteReader reader({static_cast<const std::byte*>(memory), GlobalSize(block)});
        result = read(reader);
        GlobalUnlock(block);
    }
    // The memory goes here, so `read` must have copied what it needs.
    GlobalFree(block);
    return result;
}

std::optional<RunPagesRecord> ReadRunPages(COleDataObject* data) {
    return ReadRecord(data, GetRunPagesClipFormat(), [](ground::ByteReader& reader) {
        // The numbers come in the order in which CreateCFRunPages writes them. The reader is asked
        // once, at the end, whether all went well; if not, the whole record is dropped.
        RunPagesRecord record;
        record.document = reader.number<DWORD>();
        record.image = reader.number<DWORD>();
        record.runKind = reader.number<int>();
        record.process = reader.number<DWORD>();
        return reader.good ? std::optional(record) : std::nullopt;
    });
}

std::optional<IndexedPagesRecord> ReadIndexedPages(COleDataObject* data) {
    return ReadRecord(data, GetIndexedPagesClipFormat(), [](ground::ByteReader& reader) {
        IndexedPagesRecord record;
        record.document = reader.number<DWORD>();
        record.effect = reader.number<DROPEFFECT>();
        // The count comes from the block itself, so no memory is reserved by it, and the loop also
        // ends at the first read that fails.
        for (DWORD count = reader.number<DWORD>(); count > 0 && reader.good; --count)
            record.indexes.push_back(reader.number<DWORD>());
        reader.number<DWORD>(); // the zero at the end
        return reader.good ? std::optional(record) : std::nullopt;
    });
}

// The record lives as long as its data source, which holds the object.
IUnknown* BorrowObject(DWORD token) { return ground::objectOf(token).p; }

} // namespace

void RegisterClipboardFormats() {
    // Both ids are set in one go, so the first one answers for both.
    if (runPagesFormat)
        return;
    runPagesFormat = RegisterClipboardFormatW(u"HALVERO_GLIMMERKIT_DOCUMENT_RUN_PAGES");
    indexedPagesFormat = RegisterClipboardFormatW(u"HALVERO_GLIMMERKIT_DOCUMENT_INDEXED_PAGES");
}
CLIPFORMAT GetRunPagesClipFormat() {
    RegisterClipboardFormats();
    return runPagesFormat;
}
CLIPFORMAT GetIndexedPagesClipFormat() {
    RegisterClipboardFormats();
    return indexedPagesFormat;
}

void CPagesDataSource::SetSourceRunPages(IUnknown* document, int runKind) {
    m_document = ground::ObjectToken(document);
    m_nRunKind = runKind;
}
// Nothing is rendered yet, so a value set after this call still gets into the record if nobody has
// asked for it before.
void CPagesDataSource::CacheRunPages() { DelayRenderData(runPagesFormat); }

void CPagesDataSource::SetSourceIndexedPages(IUnknown* document, const CDWordArray& indexes) {
    m_document = ground::ObjectToken(document);
    if (indexes.IsEmpty())
        return;
    HM::IP<HM::IDocument> framework;
    GetFrameworkDocument(document, framework);
    m_arrPages.clear();
    // An index without a page is passed over and not reported.
    for (const DWORD index : indexes)
        if (const CSmrtPage page(framework, LONG(index)); page.GetPage())
            m_arrPages.push_back(page.GetPage());
}
void CPagesDataSource::CacheIndexedPages() { DelayRenderData(indexedPagesFormat); }

BOOL CPagesDataSource::OnRenderGlobalData(FORMATETC* format, HGLOBAL* data) {
    if (*data) // the caller's own block; the caller is responsible for its size
        return FALSE;
    if (format->cfFormat == runPagesFormat)
        *data = CreateCFRunPages();
    else if (format->cfFormat == indexedPagesFormat)
        *data = CreateCFIndexedPages();
    // An unknown format and a record that couldn't be built both leave null, and FALSE says that
    // nothing was rendered.
    return *data != nullptr;
}

HGLOBAL CPagesDataSource::CreateCFRunPages() const {
    if (!m_document.value())
        return nullptr;
    ground::ByteWriter record;
    // Four numbers of 4 bytes, 16 bytes in all. ReadRunPages depends on their order.
    for (const DWORD number : {m_document.value(), m_image.value(), DWORD(m_nRunKind), m_dwProcessID})
        record.number(number);
    return GlobalFrom(record);
}

HGLOBAL CPagesDataSource::CreateCFIndexedPages() const {
    std::vector<DWORD> indexes;
    for (const auto& page : m_arrPages)
        if (const LONG index = CSmrtPage(page).GetIndex(); index >= 0)
            indexes.push_back(DWORD(index));
    // When all copied pages have left the document there is nothing to render, and
    // GetSourceIndexedPages fails for the receiver.
    if (!m_document.value() || indexes.empty())
        return nullptr;
    // MovesForPaste needs ascending indexes, but pages may have changed places since they were
    // copied. If pages 1 and 3 of 5 were taken and the first then moved to the end, they now
    // answer 4 and 2.
    std::sort(indexes.begin(), indexes.end());
    ground::ByteWriter record;
    // Copied pages 1 and 3 become document, effect, 2, 1, 3 and the zero below: six numbers, 24
    // bytes.
    for (const DWORD number : {m_document.value(), DWORD(m_dropEffect), DWORD(indexes.size())})
        record.number(number);
    for (const DWORD index : indexes)
        record.number(index);
    record.number(DWORD(0));
    return GlobalFrom(record);
}

// The outputs are written after the last check, so a failure leaves them as the caller had them.
HRESULT CPagesDataSource::GetSourceRunPages(COleDataObject* data, IUnknown** document, int* runKind) {
    if (!document || !runKind) {
        TRACE_MESSAGE(Error, "PagesDataSource.GetSourceRunPages: invalid parameter!");
        return E_FAIL;
    }
    if (!data->IsDataAvailable(GetRunPagesClipFormat())) {
        TRACE_MESSAGE(Error, "PagesDataSource.GetSourceRunPages: data isn't available!");
        return E_FAIL;
    }
    const auto record = ReadRunPages(data);
    if (!record)
        return E_FAIL;
    *document = BorrowObject(record->document);
    *runKind = record->runKind;
    return S_OK;
}

// The id is a plain number that makes sense in a record of another process too, so
// ValidateProcessID can compare it before a token is looked up. A missing format isn't logged
// here, unlike in the other readers.
HRESULT CPagesDataSource::GetProcessID(COleDataObject* data, DWORD* id) {
    const auto record =
        id && data->IsDataAvailable(GetRunPagesClipFormat()) ? ReadRunPages(data) : std::nullopt;
    if (!record)
        return E_FAIL;
    *id = record->process;
    return S_OK;
}

HRESULT CPagesDataSource::GetImageOverlay(COleDataObject* data, HM::IP<HM::IImage>& image) {
    if (!data->IsDataAvailable(GetRunPagesClipFormat())) {
        TRACE_MESSAGE(Error, "PagesDataSource.GetImageOverlay: data isn't available!");
        return E_FAIL;
    }
    const auto record = ReadRunPages(data);
    // Null both for an unreadable record and for an object without HM::IImage; either way the
    // result is E_FAIL.
    CComQIPtr<HM::IImage> object(record ? ground::objectOf(record->image).p : nullptr);
    image = object.p;
    return image ? S_OK : E_FAIL;
}

HRESULT CPagesDataSource::GetSourceIndexedPages(COleDataObject* data, IUnknown** document, DROPEFFECT* effect,
                                                CDWordArray& indexes) {
    // The indexes found are appended, so a list that isn't empty would mix earlier pages with
    // them.
    if (!document || !effect || !indexes.IsEmpty()) {
        TRACE_MESSAGE(Error, "PagesDataSource.GetSourceIndexedPages: invalid parameter!");
        return E_FAIL;
    }
    if (!data->IsDataAvailable(GetIndexedPagesClipFormat())) {
        TRACE_MESSAGE(Error, "PagesDataSource.GetSourceIndexedPages: data isn't available!");
        return E_FAIL;
    }
    const auto record = ReadIndexedPages(data);
    if (!record)
        return E_FAIL;
    *document = BorrowObject(record->document);
    *effect = record->effect;
    for (const DWORD index : record->indexes)
        indexes.Add(index);
    // Document and effect are already set when a record without indexes fails here.
    // CreateCFIndexedPages doesn't write such a record.
    return record->indexes.empty() ? E_FAIL : S_OK;
}

SCODE CPagesDropSource::GiveFeedback(DROPEFFECT effect) {
    TRACE_MESSAGE(Detail, "PagesDropSource.GiveFeedback: <effect = ", effect, ">");
    // Without a notifier OLE shows its own cursors. The S_OK below tells it that the cursor has
    // been chosen.
    if (!m_pNotifier)
        return DRAGDROP_S_USEDEFAULTCURSORS;
    m_pNotifier->ChangeCursor(effect);
    return S_OK;
}
