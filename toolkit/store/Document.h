// The toolkit's data of a document and its pages: plain records that the framework, the host document, the
// text engine and the recognition kernel all read and write. Their COM objects hold a record and nothing of
// their own.
#pragma once

#include "platform/com/Unknown.h"
#include "platform/core/Files.h"
#include "toolkit/store/LLEFormats.h"
#include "toolkit/store/LLEText.h"
#include "toolkit/store/PageState.h"
#include "toolkit/store/Picture.h"
#include "toolkit/store/Poses.h"
#include "toolkit/store/Zones.h"

#include <array>
#include <memory>
#include <string>
#include <vector>

namespace HM {
struct IPage;
struct IImage;
} // namespace HM
struct IPage;

namespace store {

struct Document;
struct Page;
using Twins = std::vector<std::weak_ptr<Page>>;

inline constexpr int statisticsSize = 12; // the numbers of HM::IStatistics

struct Page {
    _LS_OBJID id{0, 0};
    LONG state = HM::PS_IMAGE | HM::PS_BACKGROUND;
    std::u16string note;
    std::u16string sourceFile;
    LONG numberInFile = 0;
    std::shared_ptr<Picture> picture;
    std::shared_ptr<const PageText> text; // null without recognised text; replaced as a whole
    Poses poses;                          // of the picture
    // Where a text that is gone was marked for redaction, until the page is read again.
    std::vector<RECT> markedInk;
    std::weak_ptr<const PageText> markedAnew; // the text that got these marks when it was read
    std::shared_ptr<Zones> zones = std::make_shared<Zones>();
    GUID trainingGuid = GUID_NULL;
    LONG edited = 0;
    struct Reading {
        size_t wording = 0;
        uint64_t scan = 0;
        bool operator==(const Reading&) const = default;
    };
    Reading wholeRead;   // the last one of its whole picture: see LLEIsAsRead
    int textChanges = 0; // by readers and persons, not what proofreading marks or corrects by itself
    // Whether the page was redacted, here or in the document to which it was moved: both share the answer.
    std::shared_ptr<bool> redacted = std::make_shared<bool>(false);
    // All that a page has been, if it was moved from document to document. One of them is in a document now,
    // or none.
    std::shared_ptr<Twins> twins;
    LONG recognitionTime = 0, acquisitionTime = 0; // milliseconds
    std::array<LONG, statisticsSize> statistics{};
    std::weak_ptr<const PageText> countedText; // from which they were counted

    Document* document = nullptr; // null once removed
    int index = -1;               // cached; Document::indexOf gives the true index

    void goToPose(int pose);                      // the text's places go with the picture
    void setText(const TextRef& taken, int pose); // whose places lie on the picture as it lay then
    // Whether its text is that one, or has only been turned with the picture since.
    bool holdsText(const TextRef& known) const;
    std::vector<std::weak_ptr<const PageText>> turnedTexts; // each became the next; the last one is present

    // The COM objects of the page, while anybody holds them. They set and clear these pointers themselves.
    HM::IPage* frameworkObject = nullptr;
    HM::IImage* imageObjects[4] = {};
    ::IPage* hostObject = nullptr;
};
using PageRef = std::shared_ptr<Page>;
using PageList = std::vector<PageRef>;

// What a document is called, on the screen and on the disk. It belongs to the pages: others that take their
// place don't replace them in the file, too.
struct DocumentName {
    std::u16string title;
    std::u16string file;       // empty before the first save
    platform::FileStamp stamp; // of `file`, as this document last read or wrote it
};

// Can be found by its id for as long as it lives.
struct Document : DocumentName {
    Document();
    ~Document();
    Document(const Document&) = delete;
    Document& operator=(const Document&) = delete;

    const LONG id;
    std::u16string hostTitle;   // while it has no file, whose name takes the title's place
    std::u16string workingFile; // in which an open document lives
    LONG settingsId = 0;
    PageList pages;
    std::shared_ptr<const StyleSheet> styles = StyleSheet::standard(); // replaced as a whole
    int active = -1;
    bool modified = false;
    SIZE thumbnailSize{100, 100};
    COLORREF thumbnailColour = RGB(255, 255, 255);
    bool isRedacted = false; // since it was opened: the training data in its file is not kept
    LONG lastPageId = 0;
    int closings = 0; // also when other pages take its place: what is at work on its contents must know
    std::array<int64_t, statisticsSize> totals{}; // of the pages' statistics
    struct ZoneTemplate {
        std::u16string name; // of an embedded one, or the path of a file; empty: none
        bool embedded = false;
        bool operator==(const ZoneTemplate&) const = default;
    } zoneTemplate;

    int count() const { return int(pages.size()); }
    PageRef at(int index) const { return index >= 0 && index < count() ? pages[size_t(index)] : nullptr; }
    // Constant time until the order changes; code that changes it must report that.
    int indexOf(const Page& page);
    void orderChanged() { numbered = false; }

private:
    bool numbered = false; // every page knows its index
};

// Null for what is gone. A document is found by the id of any of its pages too.
Document* findDocument(_LS_OBJID id);
PageRef findPage(_LS_OBJID id);

} // namespace store
