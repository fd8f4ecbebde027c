/*
 * Stores a document as streams in one compound file and loads it again: one for the document, up
 * to three for each page (data, text and image) and one with the facts of all pictures. The
 * transfer functions serve both directions, so the order of their fields is the file's format.
 * Saving goes through write(), loading through readDocument() and its PageReader. Unusable input
 * throws Damaged, which ends as a page with parts left out or as ERROR_INVALID_DATA. After saving
 * or loading, pictures remember their stream, so that the next save can copy it.
 */
#include "toolkit/engine/formats/DocumentFile.h"

#include "platform/core/Files.h"
#include "platform/core/Rectangles.h"
#include "platform/core/Translation.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/formats/PageStream.h"
#include "toolkit/engine/formats/Readers.h"
#include "toolkit/engine/formats/StoredFormats.h"
#include "toolkit/engine/formats/StoredZones.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/store/StoredPicture.h"
#include "toolkit/support/StartUp.h"

#include <algorithm>
#include <map>

using namespace store;

namespace engine {

namespace {

// Numbers are stored with the lowest byte first, so the file has K, W, Y, 1 in this order.
constexpr uint32_t signature = 0x31'59'57'4B; // "KWY1"
constexpr char16_t documentStream[] = u"Document|Data", factsOfPictures[] = u"Document|Pictures";
constexpr char16_t dataOfPage[] = u"Data", textOfPage[] = u"Text", imageStream[] = u"Image";
constexpr LONG stateOfText = HM::PS_RECOGNISED | HM::PS_TEXT | HM::PS_PROOFING;

// Stream names count pages from 1: index 0 with dataOfPage gives Document|Page1|Data.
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
void transferDocument(Archive& archive, Stored<Archive, DocumentData> data) {
    auto& settings = data.settings;
    // Comes first, so an empty or foreign stream is refused before any other field is read.
    transferMark(archive, signature);
    archive(data.pageCount, data.active, data.zoneTemplate.name, data.zoneTemplate.embedded);
    // With 3 pages active may be -1 to 2, with none it must be -1. Writing doesn't check this, as
    // ArchiveWriter::require() does nothing.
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
    // The state is a parameter of its own because dataStream() writes one that can differ from
    // page.state.
    archive(state, page.note, page.sourceFile, page.numberInFile, page.edited, page.recognitionTime,
            page.acquisitionTime);
    archive(guid.Data1, guid.Data2, guid.Data3, guid.Data4);
    transferZones(archive, *page.zones);
    transferInk(archive, markedInkMark, page.markedInk);
}

// Each stream is read back before it is written: a good file is never replaced by one that would be refused.
toolkit::Bytes dataStream(const Page& page, LONG addedState) {
    ArchiveWriter archive;
    // The added bits, such as PS_SAVED, go into the file without changing the page, and the
    // selection is not kept.
    transferPage(archive, page, (page.state | addedState) & ~HM::PS_SELECTED);
    // The mark lies behind the page's record, where PageReader::read() looks for it with
    // takeMark().
    if (page.text && LLEIsAsRead(page, *page.text)) // its number would tell of words that are gone
        transferMark(archive, asReadMark);
    toolkit::Bytes bytes = archive.take();
    Page back;
    ArchiveReader reader(bytes);
    transferPage(reader, back, back.state);
    return bytes;
}

TextRef textFrom(const toolkit::Bytes& bytes) {
    auto text = readPageStream({reinterpret_cast<const BYTE*>(bytes.data()), bytes.size()});
    checkInput(text != nullptr);
    return text;
}

toolkit::Bytes textStream(const Page& page) {
    toolkit::Bytes bytes = writePageStream(*page.text);
    // The text read back is dropped: what counts is that textFrom() throws Damaged if the stream
    // is refused.
    textFrom(bytes);
    return bytes;
}

// ---- pictures ----

template <class Archive>
void transferFacts(Archive& archive, Stored<Archive, std::vector<PictureFacts>> pictures) {
    archive.list(pictures, [&](auto& facts) {
        auto& header = facts.header;
        archive(facts.xDpi, facts.yDpi, facts.quarters, facts.upsideDown, header.format, header.size.cx,
                header.size.cy, header.depth, header.compressed);
    });
}

// Writes the pictures of a document. One that a file holds already is copied from there: packing it again, as
// the pages of a large TIFF need, would take many times as long.
class PictureStreams {
public:
    explicit PictureStreams(const Document& document) : facts(size_t(document.count())) {}

    void put(toolkit::CompoundWriter& file, int index, const std::shared_ptr<Picture>& picture) {
        const std::u16string name = pageStream(index, imageStream);
        // Copying needs the former file to open, to have the stamp noted with the copy and to hold
        // the stream. Otherwise the picture is packed below.
        if (const auto copy = picture->storedCopy())
            if (const auto former = openFormer(*copy); former && former->sizeOf(copy->stream)) {
                facts[size_t(index)] = copy->facts;
                return file.put(name, former, copy->stream);
            }
        // The lambda shares the picture but holds this object by address, so PictureStreams must
        // live until the writer has called it. The facts of a newly packed picture are known only
        // then.
        file.put(name, [=, this] {
            toolkit::Bytes bytes = picture->toBytes();
            const auto found = factsOf(bytes);
            checkInput(found.has_value());
            facts[size_t(index)] = *found;
            return bytes;
        });
    }
    // Of all pictures; written after them.
    toolkit::Bytes factsStream() const {
        ArchiveWriter archive;
        transferFacts(archive, facts);
        return archive.take();
    }
    // Called once the file has been saved: from then on the pictures name the new file as their
    // source, and the next save can copy from there.
    void remember(const Document& document, const std::u16string& file,
                  const platform::FileStamp& stamp) const {
        for (int index = 0; index < document.count(); ++index)
            if (const auto& picture = document.at(index)->picture)
                picture->setStoredCopy(std::make_shared<const StoredCopy>(
                    StoredCopy{file, pageStream(index, imageStream), stamp, facts[size_t(index)]}));
    }

private:
    // Null when it has been changed or removed since.
    std::shared_ptr<const toolkit::CompoundReader> openFormer(const StoredCopy& copy) {
        // The pages share one reader for each former file. One that couldn't be opened stays in
        // the map, too, and isn't tried again for the next page.
        auto& reader = formers[copy.file];
        if (!reader)
            reader = std::make_shared<const toolkit::CompoundReader>(copy.file);
        return *reader && reader->stamp() == copy.stamp ? reader : nullptr;
    }

    std::vector<PictureFacts> facts; // empty ones for pages without a picture
    std::map<std::u16string, std::shared_ptr<const toolkit::CompoundReader>> formers;
};

// ---- writing ----

platform::FileStamp write(toolkit::CompoundWriter& file, const Document& document,
                          const StoredSettings& settings, LONG pageState, const std::u16string& path,
                          const std::optional<platform::FileStamp>& expected) try {
    ArchiveWriter archive;
    // The name of a template that is not embedded is a path, and a redacted document is stored
    // without it.
    const bool isPathSecret = document.isRedacted && !document.zoneTemplate.embedded;
    transferDocument(archive, {document.count(), document.active, *document.styles,
                               isPathSecret ? Document::ZoneTemplate() : document.zoneTemplate, settings});
    file.put(documentStream, archive.take());
    PictureStreams pictures(document);
    for (int index = 0; index < document.count(); ++index) {
        const PageRef page = document.at(index);
        file.put(pageStream(index, dataOfPage), [=] { return dataStream(*page, pageState); });
        if (page->text)
            file.put(pageStream(index, textOfPage), [=] { return textStream(*page); });
        if (page->picture)
            pictures.put(file, index, page->picture);
    }
    // Put last, because its function reads the facts that the functions of the pictures fill in.
    file.put(factsOfPictures, [&] { return pictures.factsStream(); });
    // An empty stamp means failure. The pictures then keep the stored copies they knew.
    const platform::FileStamp stamp = file.save(path, expected);
    if (stamp)
        pictures.remember(document, path, stamp);
    return stamp;
} catch (const Damaged&) {
    SetLastError(ERROR_INVALID_DATA);
    return {};
}

// ---- reading ----

// Empty when the stream is missing.
toolkit::Bytes contentsOf(const toolkit::CompoundReader& file, const std::u16string& stream) {
    // A missing stream is left to the callers to judge; one that is there but can't be read is
    // damage.
    if (!file.sizeOf(stream))
        return {};
    auto bytes = file.read(stream);
    checkInput(bytes.has_value());
    return std::move(*bytes);
}

// A file without this stream gives no bytes, and the check of the signature then throws Damaged.
DocumentData readData(const toolkit::CompoundReader& file) {
    const toolkit::Bytes bytes = contentsOf(file, documentStream);
    ArchiveReader archive(bytes);
    DocumentData data;
    transferDocument(archive, data);
    return data;
}

// Reads the pages of one file. Each part of a page has its own isSound(), so a damaged text costs
// neither the zones nor the picture.
class PageReader {
public:
    explicit PageReader(const std::u16string& path, std::shared_ptr<const toolkit::CompoundReader> file)
        : path(path), file(std::move(file)) {
        // The outcome is ignored, because the facts only save time: without them picture() finds
        // them out from the bytes.
        isSound([&] {
            const toolkit::Bytes bytes = contentsOf(*this->file, factsOfPictures);
            if (ArchiveReader archive(bytes); !bytes.empty())
                transferFacts(archive, facts);
        });
    }

    // What is damaged is left out, and `complete` false.
    PageRef read(int index, bool& complete) const {
        auto page = std::make_shared<Page>();
        bool isAsRead = false;
        // The record is read into a page of its own and moved at the end, so a failure halfway
        // leaves the defaults and not half a record. This must come before text and picture, which
        // the move would overwrite.
        complete = isSound([&] {
            const toolkit::Bytes bytes = contentsOf(*file, pageStream(index, dataOfPage));
            ArchiveReader archive(bytes);
            Page read;
            transferPage(archive, read, read.state);
            isAsRead = archive.takeMark(asReadMark);
            *page = std::move(read);
        });
        // Without a text stream the page simply has no text. A missing data stream, above, does
        // count as damage, because its first field can't be read.
        complete &= isSound([&] {
            if (const toolkit::Bytes bytes = contentsOf(*file, pageStream(index, textOfPage)); !bytes.empty())
                page->text = textFrom(bytes);
        });
        complete &= isSound([&] { page->picture = picture(index); });
        if (isAsRead && page->text && page->picture)
            LLERememberAsRead(*page, *page->text);
        const SIZE size = page->picture ? page->picture->sizeInTwips() : SIZE();
        for (RECT& ink : page->markedInk) // farther out it couldn't be saved any more once it was turned
            ink = platform::common(ink, {0, 0, size.cx, size.cy});
        // Others rely on these bits, so they follow what is really there.
        page->state &= ~(stateOfText | HM::PS_IMAGE);
        // If the stored state says recognised but the text was damaged, all the bits of
        // stateOfText are off afterwards.
        page->state |= (page->text ? stateOfText : 0) | (page->picture ? HM::PS_IMAGE : 0);
        return page;
    }

private:
    template <class Read>
    static bool isSound(const Read& read) try {
        read();
        return true;
    } catch (const Damaged&) {
        return false;
    }

    // Its bytes can wait if the file says what they hold.
    std::shared_ptr<Picture> picture(int index) const {
        const std::u16string stream = pageStream(index, imageStream);
        // No stream, or an empty one, means a page without a picture, not damage.
        if (file->sizeOf(stream).value_or(0) == 0)
            return nullptr;
        // Shares the reader, so the picture can still get its bytes after the PageReader is gone.
        // What can't be read comes back as no bytes.
        const auto fetch = [file = file, stream] { return file->read(stream).value_or(toolkit::Bytes()); };
        std::optional<PictureFacts> known;
        if (size_t(index) < facts.size())
            known = facts[size_t(index)];
        // With usable facts the bytes are not read here, so damage in them shows later, when
        // readDocumentFile() calls fetch(). Otherwise they are read and examined at once.
        std::shared_ptr<Picture> picture = known ? pictureFrom(*known, fetch) : nullptr;
        if (!picture) {
            const toolkit::Bytes bytes = fetch();
            known = factsOf(bytes);
            picture = Picture::fromBytes(bytes);
        }
        checkInput(picture && known);
        // Lets the next save copy the stream from this file, as long as its stamp is still the
        // same.
        picture->setStoredCopy(
            std::make_shared<const StoredCopy>(StoredCopy{path, stream, file->stamp(), *known}));
        return picture;
    }

    const std::u16string path;
    const std::shared_ptr<const toolkit::CompoundReader> file;
    std::vector<PictureFacts> facts;
};

// Returns the names of those that are damaged and were left out.
std::vector<std::u16string> copyEmbedded(const toolkit::CompoundReader& file, toolkit::CompoundWriter& copy,
                                         StoredSettings& settings) {
    std::vector<std::u16string> damaged;
    for (const std::u16string& name : file.names(embeddedStorage)) {
        if (copy.copy(file, name))
            continue;
        // Takes what is behind the last separator. If there is none, rfind() gives npos, adding 1
        // makes 0, and the whole name is taken.
        damaged.push_back(name.substr(name.rfind(toolkit::streamSeparator) + 1));
        // The settings write these names with a separator in front, names() without. A setting
        // that points to a file left out is emptied, or it would name something absent.
        for (auto* used : {&settings.trainingFile, &settings.userDictionary})
            if (*used == toolkit::streamSeparator + name)
                used->clear();
    }
    return damaged;
}

DocumentFile readDocument(const std::u16string& path, std::shared_ptr<const toolkit::CompoundReader> file) {
    DocumentData data = readData(*file);
    // write() gives every page a data stream, so an intact file has at least as many names here as
    // pages.
    checkInput(size_t(data.pageCount) <= file->names(u"Document|Page").size()); // or it would never end
    DocumentFile loaded{std::make_shared<Document>(), std::move(data.settings)};
    Document& document = *loaded.document;
    document.file = path;
    document.stamp = file->stamp();
    document.active = data.active;
    document.styles = std::make_shared<StyleSheet>(std::move(data.styles));
    document.zoneTemplate = std::move(data.zoneTemplate);
    const PageReader reader(path, file);
    for (int index = 0; index < data.pageCount; ++index) {
        bool complete = true;
        // A damaged page is added all the same, so the active index and the indices of the pages
        // behind it still fit.
        const PageRef& page = document.pages.emplace_back(reader.read(index, complete));
        // Page ids aren't stored but given anew at each loading, in page order.
        page->id = {document.id, ++document.lastPageId};
        page->document = &document;
        page->index = index;
        if (!complete)
            loaded.damagedPages.push_back(page);
    }
    loaded.damagedFiles = copyEmbedded(*file, loaded.embedded, loaded.settings);
    return loaded;
}

// Picture and text never change, so they are shared; zones are edited in place.
PageRef copyOf(const Page& page, Document& owner) {
    // Copies every member, pointers included. The two that must not be shared, owner and zones,
    // are replaced below.
    const auto copy = std::make_shared<Page>(page);
    const Zones& zones = *page.zones;
    copy->document = &owner;
    copy->zones = std::make_shared<Zones>(Zones{
        .lastId = zones.lastId, .revision = zones.revision, .recognisedRevision = zones.recognisedRevision});
    // Each zone becomes a new object with the same id, state and data, so later edits of the
    // document don't reach the copy.
    for (const ZoneRef& zone : zones.order)
        copy->zones->order.push_back(std::make_shared<Zone>(Zone{zone->id, zone->state, zone->data}));
    return copy;
}

// Whoever has the file open may know where else a page's picture is kept.
std::shared_ptr<Picture> pictureFromImageBlocks(int pageNumber) {
    // The picture is looked up between request and release, while the image handle is held. Page
    // numbers count from 1.
    HPAGE image = nullptr;
    if (!L_RequestImageBlock(IMAGEBLOCK_VIEW, pageNumber, &image) || !image)
        return nullptr;
    const auto picture = Picture::find(image);
    L_RequestImageBlock(IMAGEBLOCK_RELEASE, pageNumber, &image);
    return picture;
}

} // namespace

std::optional<DocumentFile> loadDocumentFile(const std::u16string& file, LLE_ERROR& error) try {
    const auto reader = std::make_shared<const toolkit::CompoundReader>(file);
    if (!*reader) {
        // The error is read before another call can change it. ERROR_INVALID_DATA counts as
        // damage, everything else as LLE_ERROR_DOCUMENT.
        error = GetLastError() == ERROR_INVALID_DATA ? LLE_ERROR_DAMAGED : LLE_ERROR_DOCUMENT;
        return std::nullopt;
    }
    return readDocument(file, reader);
} catch (const Damaged&) {
    // Damage within single pages is caught by PageReader. What gets here is, for example, a
    // damaged document stream or an impossible page count.
    SetLastError(ERROR_INVALID_DATA);
    error = LLE_ERROR_DAMAGED;
    return std::nullopt;
}

std::shared_ptr<Picture> damageNotice(const Page& page, const std::u16string& message) {
    const SIZE size =
        page.text && page.text->size.cx > 0 && page.text->size.cy > 0 ? page.text->size : pageA4;
    PageDraft draft(size);
    // An eighth stays free at the left, right and top: on a page of 16000 by 24000 the message
    // lies from 2000 to 14000 across and from 3000 to 12000 down.
    draft.text({size.cx / 8, size.cy / 8, size.cx * 7 / 8, size.cy / 2}, message, {.points = 24});
    std::shared_ptr<Picture> picture;
    KernelComposePage(*draft.finish(), 150, picture);
    return picture;
}

std::shared_ptr<Picture> damageNotice(const Page& page) {
    return damageNotice(page, platform::tr(u"The picture of this page is damaged in the document's file."));
}

std::shared_ptr<Document> readDocumentFile(const std::u16string& path, LLE_ERROR& error) {
    // The path may name a stream inside the file, and the part that names the file is what is
    // loaded.
    const auto loaded = loadDocumentFile(toolkit::StreamPath(path).file, error);
    if (!loaded)
        return nullptr;
    for (const PageRef& page : loaded->document->pages) {
        // Loading may have relied on the stored facts alone, so fetch() decides about a picture
        // that is there. A page without one is damaged if loading listed it.
        const bool damaged =
            page->picture ? !page->picture->fetch() : std::ranges::count(loaded->damagedPages, page) > 0;
        // Tried for undamaged pages without a picture, too. If nothing is found, those stay
        // without one, while damaged pages get the notice.
        if (!page->picture || damaged)
            page->picture = pictureFromImageBlocks(loaded->document->indexOf(*page) + 1);
        if (!page->picture && damaged)
            page->picture = damageNotice(*page);
    }
    return loaded->document;
}

// Of what was redacted. Neither learned shapes nor words of the user's dictionary say which page they came
// from, a workflow that was stopped may list the names, and paths name folders as those of scans do. `file`
// holds the embedded files, too.
static void dropTraces(const toolkit::CompoundReader& file, toolkit::CompoundWriter& embedded,
                       StoredSettings& settings) {
    constexpr std::string_view list = "atmRedactList="; // HM::AP_REDACTLIST
    const auto wanted = std::as_bytes(std::span(list));
    for (const std::u16string& name : file.names(workflowStorage)) {
        const toolkit::Bytes steps = file.read(name).value_or(toolkit::Bytes());
        if (std::search(steps.begin(), steps.end(), wanted.begin(), wanted.end()) != steps.end())
            embedded.remove(name);
    }
    // Storage and setting go together, or the setting would name a file that is no longer there.
    embedded.remove(trainingStorage);
    settings.trainingFile.clear();
    // exchange() empties the setting and hands over its old value. The test for an empty name must
    // come before substr(1), which would throw.
    if (const std::u16string dictionary = std::exchange(settings.userDictionary, {}); !dictionary.empty())
        embedded.remove(dictionary.substr(1)); // behind the separator
}

std::optional<DocumentFile> snapshotOf(const Document& document) {
    DocumentFile snapshot{std::make_shared<Document>(), StoredSettings::of(document)};
    // The working file holds the embedded files. If it is missing or empty there are none to copy;
    // if it can't be read the snapshot fails, as saving without them would lose them.
    if (toolkit::streamSize(document.workingFile).value_or(0) > 0)
        if (toolkit::CompoundReader working(document.workingFile);
            !working || !snapshot.embedded.copy(working, embeddedStorage)) {
            SetLastError(ERROR_INVALID_DATA);
            return std::nullopt;
        }
    // Must follow the copying, because it takes out of embedded what was just put in.
    if (document.isRedacted)
        dropTraces(toolkit::CompoundReader(document.workingFile), snapshot.embedded, snapshot.settings);
    Document& copy = *snapshot.document;
    copy.active = document.active;
    copy.styles = document.styles;
    copy.zoneTemplate = document.zoneTemplate;
    // write() looks at this to leave out the template's path.
    copy.isRedacted = document.isRedacted;
    for (const PageRef& page : document.pages)
        copy.pages.push_back(copyOf(*page, copy));
    return snapshot;
}

platform::FileStamp writeDocumentFile(const Document& document, const std::u16string& file, LONG pageState) {
    const auto snapshot = snapshotOf(document);
    return snapshot ? writeDocumentFile(*snapshot, file, pageState) : platform::FileStamp();
}

platform::FileStamp writeDocumentFile(const DocumentFile& contents, const std::u16string& file,
                                      LONG pageState, const std::optional<platform::FileStamp>& expected) {
    // A copy, because write() adds streams to it while contents must stay as it is.
    toolkit::CompoundWriter writer = contents.embedded;
    return write(writer, *contents.document, contents.settings, pageState, file, expected);
}

std::optional<platform::FileStamp> expectedStamp(const Document& document, const std::u16string& file) {
    // A document without a stamp, or a target other than its own file, gives no stamp to expect.
    const bool isOwn = document.stamp && platform::samePath(file, document.file);
    return isOwn ? std::optional(document.stamp) : std::nullopt;
}

std::optional<std::vector<std::u16string>> rewriteDocumentFile(Document& document, const std::u16string& file,
                                                               Replaces replaces) try {
    // A file that has vanished must not keep the text from being saved.
    const toolkit::CompoundReader former(document.file);
    toolkit::CompoundWriter writer;
    // Settings and embedded files come from the document's file on disk, not from the open
    // document, so changes made to them since are not saved here. If that file can't be opened,
    // the document's own settings serve.
    StoredSettings settings = former ? readData(former).settings : StoredSettings::of(document);
    const std::vector<std::u16string> damaged = copyEmbedded(former, writer, settings);
    if (document.isRedacted)
        dropTraces(former, writer, settings);
    const platform::FileStamp stamp =
        write(writer, document, settings, HM::PS_SAVED, file,
              replaces == Replaces::Any ? std::nullopt : expectedStamp(document, file));
    // After a failure the document keeps its file and stamp, so a later attempt still expects the
    // same former file.
    if (!stamp)
        return std::nullopt;
    // From now on this is the document's own file, and its stamp is the one that the next rewrite
    // expects.
    document.file = file;
    document.stamp = stamp;
    return damaged;
} catch (const Damaged&) {
    SetLastError(ERROR_INVALID_DATA);
    return std::nullopt;
}

} // namespace engine
