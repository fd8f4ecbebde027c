#include "toolkit/engine/formats/DocumentFile.h"

#include "platform/core/Files.h"
#include "toolkit/engine/formats/PageStream.h"
#include "toolkit/engine/formats/Readers.h"
#include "toolkit/engine/formats/StoredFormats.h"
#include "toolkit/engine/formats/StoredZones.h"
#include "toolkit/support/StartUp.h"

using namespace store;

namespace engine {

namespace {

constexpr uint32_t signature = 0x31'59'57'4B; // "KWY1"
constexpr char16_t documentStream[] = u"Document|Data";
constexpr LONG stateOfText = HM::PS_RECOGNISED | HM::PS_TEXT | HM::PS_PROOFING;

std::u16string pageStream(int index, const char16_t* name) {
    return platform::format(u"Document|Page%d|%s", {index + 1, name});
}

// ---- the document's own stream ----

struct DocumentData {
    int pageCount = 0, active = -1;
    StyleSheet styles;
    Document::ZoneTemplate zoneTemplate;
    StoredSettings settings;
};

template <class Archive>
void transferCharStyle(Archive& archive, Stored<Archive, LLECharStyle> style) {
    archive(style.id, style.name);
    archive.require(isIdentifier(style.id));
    transferFont(archive, style.font);
    transferCharFormat(archive, style.format);
}

template <class Archive>
void transferStyles(Archive& archive, Stored<Archive, StyleSheet> styles) {
    archive.list(styles.characters, [&](auto& style) { transferCharStyle(archive, style); });
    archive.list(styles.paragraphs, [&](auto& style) {
        archive(style.id, style.name);
        archive.require(isIdentifier(style.id));
        transferParaFormat(archive, style.format);
        transferCharStyle(archive, style.character);
    });
    archive.require(styles.character(0) && styles.paragraph(0));
}

template <class Archive>
void transferDocument(Archive& archive, Stored<Archive, DocumentData> data) {
    auto& settings = data.settings;
    transferMark(archive, signature);
    archive(data.pageCount, data.active, data.zoneTemplate.name, data.zoneTemplate.embedded);
    archive.require(data.pageCount >= 0 && isWithin(data.active, -1, data.pageCount - 1));
    archive(settings.languages, settings.professionalDictionaries, settings.userDictionary,
            settings.trainingFile, settings.rejectionCharacter, settings.processingMode, settings.numbers,
            settings.texts);
    transferStyles(archive, data.styles);
}

// ---- a page's own stream ----

template <class Archive>
void transferPage(Archive& archive, Stored<Archive, Page> page, Stored<Archive, LONG> state) {
    auto& guid = page.trainingGuid;
    archive(state, page.note, page.sourceFile, page.numberInFile, page.edited, page.recognitionTime,
            page.acquisitionTime);
    archive(guid.Data1, guid.Data2, guid.Data3, guid.Data4);
    transferZones(archive, *page.zones);
}

// The streams of one page; `text` and `image` are empty for a page without.
struct PageStreams {
    toolkit::Bytes data, text, image;
};
constexpr std::pair<const char16_t*, toolkit::Bytes PageStreams::*> pageStreams[] = {
    {u"Data", &PageStreams::data}, {u"Text", &PageStreams::text}, {u"Image", &PageStreams::image}};

PageRef pageFrom(const PageStreams& streams) {
    const auto page = std::make_shared<Page>();
    ArchiveReader archive(streams.data);
    transferPage(archive, *page, page->state);
    if (!streams.text.empty()) {
        page->text =
            readPageStream({reinterpret_cast<const BYTE*>(streams.text.data()), streams.text.size()});
        checkInput(page->text != nullptr);
    }
    if (!streams.image.empty()) {
        page->picture = Picture::fromBytes(streams.image);
        checkInput(page->picture != nullptr);
    }
    // Others rely on these bits, so they follow what is really there.
    page->state &= ~(stateOfText | HM::PS_IMAGE);
    page->state |= (page->text ? stateOfText : 0) | (page->picture ? HM::PS_IMAGE : 0);
    return page;
}

// Reads them back at once: a good file is never replaced by one that would be refused.
PageStreams streamsOf(const Page& page, LONG addedState) {
    ArchiveWriter archive;
    transferPage(archive, page, (page.state | addedState) & ~HM::PS_SELECTED);
    PageStreams streams{archive.take(), page.text ? writePageStream(*page.text) : toolkit::Bytes(),
                        page.picture ? page.picture->toBytes() : toolkit::Bytes()};
    const PageRef back = pageFrom(streams);
    checkInput(!back->text == !page.text && !back->picture == !page.picture);
    return streams;
}

// Empty when the stream is missing.
toolkit::Bytes contentsOf(toolkit::CompoundReader& file, const std::u16string& stream) {
    if (!file.sizeOf(stream))
        return {};
    auto bytes = file.read(stream);
    checkInput(bytes.has_value());
    return std::move(*bytes);
}

PageRef readPage(toolkit::CompoundReader& file, int index) {
    PageStreams streams;
    for (const auto& [name, bytes] : pageStreams)
        streams.*bytes = contentsOf(file, pageStream(index, name));
    return pageFrom(streams);
}

void putPage(toolkit::CompoundWriter& file, int index, PageStreams streams) {
    for (const auto& [name, bytes] : pageStreams)
        if (!(streams.*bytes).empty())
            file.put(pageStream(index, name), std::move(streams.*bytes));
}

void putDocument(toolkit::CompoundWriter& file, const Document& document, const StoredSettings& settings,
                 LONG pageState) {
    ArchiveWriter archive;
    transferDocument(archive,
                     {document.count(), document.active, *document.styles, document.zoneTemplate, settings});
    file.put(documentStream, archive.take());
    for (int index = 0; index < document.count(); ++index)
        putPage(file, index, streamsOf(*document.at(index), pageState));
}

DocumentFile readDocument(toolkit::CompoundReader& file) {
    const toolkit::Bytes bytes = contentsOf(file, documentStream);
    ArchiveReader archive(bytes);
    DocumentData data;
    transferDocument(archive, data);

    DocumentFile loaded{std::make_shared<Document>(), std::move(data.settings)};
    Document& document = *loaded.document;
    document.active = data.active;
    document.styles = std::make_shared<StyleSheet>(std::move(data.styles));
    document.zoneTemplate = std::move(data.zoneTemplate);
    for (int index = 0; index < data.pageCount; ++index) {
        const PageRef& page = document.pages.emplace_back(readPage(file, index));
        page->id = {document.id, ++document.lastPageId};
        page->document = &document;
    }
    checkInput(loaded.embedded.copy(file, embeddedStorage));
    return loaded;
}

// Picture and text never change, so they are shared; zones are edited in place.
PageRef copyOf(const Page& page, Document& owner) {
    const auto copy = std::make_shared<Page>(page);
    const Zones& zones = *page.zones;
    copy->document = &owner;
    copy->zones = std::make_shared<Zones>(Zones{
        .lastId = zones.lastId, .revision = zones.revision, .recognisedRevision = zones.recognisedRevision});
    for (const ZoneRef& zone : zones.order)
        copy->zones->order.push_back(std::make_shared<Zone>(Zone{zone->id, zone->state, zone->data}));
    return copy;
}

// Whoever has the file open may know where else a page's picture is kept.
std::shared_ptr<Picture> pictureFromImageBlocks(int pageNumber) {
    HPAGE image = nullptr;
    if (!L_RequestImageBlock(IMAGEBLOCK_VIEW, pageNumber, &image) || !image)
        return nullptr;
    const auto picture = Picture::find(image);
    L_RequestImageBlock(IMAGEBLOCK_RELEASE, pageNumber, &image);
    return picture;
}

} // namespace

std::optional<DocumentFile> loadDocumentFile(const std::u16string& file, LLE_ERROR& error) try {
    toolkit::CompoundReader reader(file);
    DocumentFile loaded = readDocument(reader);
    loaded.document->file = file;
    return loaded;
} catch (const Damaged&) {
    error =
        GetFileAttributesW(file.c_str()) == INVALID_FILE_ATTRIBUTES ? LLE_ERROR_DOCUMENT : LLE_ERROR_DAMAGED;
    return std::nullopt;
}

std::shared_ptr<Document> readDocumentFile(const std::u16string& path, LLE_ERROR& error) {
    const auto loaded = loadDocumentFile(toolkit::StreamPath(path).file, error);
    if (!loaded)
        return nullptr;
    for (const PageRef& page : loaded->document->pages)
        if (!page->picture)
            page->picture = pictureFromImageBlocks(loaded->document->indexOf(*page) + 1);
    return loaded->document;
}

std::optional<DocumentFile> snapshotOf(const Document& document) {
    DocumentFile snapshot{std::make_shared<Document>(), StoredSettings::of(document)};
    if (toolkit::streamSize(document.workingFile).value_or(0) > 0)
        if (toolkit::CompoundReader working(document.workingFile);
            !working || !snapshot.embedded.copy(working, embeddedStorage)) {
            SetLastError(ERROR_INVALID_DATA);
            return std::nullopt;
        }
    Document& copy = *snapshot.document;
    copy.active = document.active;
    copy.styles = document.styles;
    copy.zoneTemplate = document.zoneTemplate;
    for (const PageRef& page : document.pages)
        copy.pages.push_back(copyOf(*page, copy));
    return snapshot;
}

bool writeDocumentFile(const Document& document, const std::u16string& file, LONG pageState) {
    const auto snapshot = snapshotOf(document);
    return snapshot && writeDocumentFile(*snapshot, file, pageState);
}

bool writeDocumentFile(const DocumentFile& contents, const std::u16string& file, LONG pageState) try {
    toolkit::CompoundWriter writer = contents.embedded;
    putDocument(writer, *contents.document, contents.settings, pageState);
    return writer.save(file);
} catch (const Damaged&) {
    SetLastError(ERROR_INVALID_DATA);
    return false;
}

bool rewriteDocumentFile(Document& document, const std::u16string& file) try {
    LLE_ERROR error{};
    // A file that has vanished must not keep the text from being saved.
    DocumentFile former = loadDocumentFile(document.file, error)
                              .value_or(DocumentFile{.settings = StoredSettings::of(document)});
    putDocument(former.embedded, document, former.settings, HM::PS_SAVED);
    if (!former.embedded.save(file))
        return false;
    document.file = file;
    return true;
} catch (const Damaged&) {
    SetLastError(ERROR_INVALID_DATA);
    return false;
}

} // namespace engine
