// Reading the text of a page.
#pragma once

#include "toolkit/kernel/FontChoice.h"
#include "toolkit/store/PageText.h"
#include "toolkit/store/Picture.h"
#include "toolkit/store/Poses.h"
#include "toolkit/store/Zones.h"

#include <functional>
#include <string>

// A snapshot of all that reading needs. It is made on the application's thread and read on any.
struct ReadingJob {
    ReadingJob(std::shared_ptr<store::Picture> picture, const store::ZoneOrder& zones, bool background,
               int sid);

    struct Zone {
        LONG id;
        store::ZoneData data;
    };
    // What page analysis looks for, by the processing mode. Zones are read as they are drawn.
    struct Expected {
        // Rows: each line runs across the page and stands by itself, like a label with its entry in a form.
        enum Flow { Columns, OneColumn, Rows } flow = Columns;
        bool tables = true, pictures = true;
        // Lists without lines are text with tabs, tables, or all the page is one table.
        enum Lists { AsText, AsTables, OneTable } lists = AsText;
        bool lineNumbers = false;    // in the left margin, as on pleading paper; they are left out
        bool textOnPictures = false; // also what only seems to be text, for a search that must miss nothing
        // Those of a redaction, which are taken out otherwise. Most words beside them are read worse then,
        // but not the same ones.
        bool blackBars = false;
    };
    std::shared_ptr<store::Picture> picture;
    std::vector<Zone> zones; // in reading order; without any, the whole page is read
    bool background;         // what lies outside the zones is read too
    Expected expected;
    std::vector<std::string> languages; // names of the recognition library's data, such as "eng"
    FontChoice fonts;
    bool mayTurn = false; // the caller turns the page as the result says, when it lies upside down or askew
    // Learned letters take precedence over the library's reading: this callback gets each paragraph that was
    // read, with the page's black-and-white picture, and may exchange letters. Optional; called on the thread
    // that reads.
    std::function<void(store::Picture& blackWhite, std::vector<LLELetter>& letters)> applyTraining;
};

enum class ReadFailure { NoFailure, Stopped, NoLanguageData, DamagedPicture, NoMemory };

// Text from before, such as a copied piece, finds its place on the new picture by the turn.
struct Straightened {
    std::shared_ptr<store::Picture> picture; // null: the page keeps its own
    store::Turn turn = {};                   // that has made it from the page's
};

struct ReadingResult {
    std::shared_ptr<const store::PageText> text; // null after a failure
    ReadFailure failure = ReadFailure::NoFailure;
    bool isUpsideDown = false; // the text is that of the picture turned by 180 degrees
    bool isDoubtful = false;   // there is print on the page, and nearly nothing of it could be read
    bool hasNoText = false;    // no word was found on a page that isn't blank
    // Of a page that was photographed askew. All the above is said of this picture then.
    Straightened straight = {};
};

// Twips. A text's last paragraph gets the distance to what follows as the space below it, up to this much:
// more would part the texts too far where they flow on a screen.
inline constexpr int widestReadSpace = 360;

// A page that we composed gives the text it was drawn from; any other is read by the recognition library.
// `progress` is called on the calling thread, at least ten times a second, with percents that never fall and
// may repeat; when it returns false the call ends within a second.
ReadingResult KernelReadPage(const ReadingJob& job, const std::function<bool(int percent)>& progress);

// For a message that names the page.
const char16_t* reasonOf(ReadFailure failure);

struct Cleaning {
    bool straighten = true, whitenPaper = true, removeSpecks = true;
};
// The cleaned picture has the same size; it is the same picture when letters would be lost. Null when it is
// damaged or memory is short. `turnedBy` gets the angle by which it was straightened, in radians to the
// right. For any thread.
std::shared_ptr<store::Picture> KernelCleanPicture(store::Picture& picture, const Cleaning& cleaning = {},
                                                   double* turnedBy = nullptr);
