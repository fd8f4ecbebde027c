// The open page as it is shown: its layout, kept up to date on demand, the scale, and what has to be
// repainted. Nobody reports changes to it; every call compares the session with what it saw last.
#pragma once

#include "toolkit/engine/layout/PictureCache.h"
#include "toolkit/engine/layout/Printer.h"
#include "toolkit/engine/layout/Scale.h"
#include "toolkit/engine/layout/TextLayout.h"

namespace engine {

class PageView {
public:
    explicit PageView(Session& session) : session(session) {}

    Scale scale;
    RECT viewRect{0, 0, 0, 0};
    bool focused = false;
    PictureCache pictures;

    std::optional<Printer>& printer() { return sheets; } // while printing
    void setPrinter(std::optional<Printer> printer);

    // Of the page as it is now. The reference holds until the next call.
    const PageLayout& layout(Needed needed = {});
    const PageLayout& layoutDownTo(int pixel) { return layout({.y = scale.toTwips(POINT{0, pixel}).y}); }
    void dropLayout();
    // In the page-faithful format, exact up to that paragraph.
    std::shared_ptr<const PageLayout> faithfulLayout(const PageTree& tree, int paragraph);

    std::optional<RECT> rectOf(const LLEObject& object); // twips; none when it is hidden or gone

    RECT takeInvalidRect();
    void invalidateAll() { painted.layout = nullptr; }

private:
    // A change of any of these repaints everything.
    struct Look {
        Scale scale;
        DWORD properties = 0;
        int globalsRevision = 0, suspectThreshold = 0;
        const store::Picture* picture = nullptr;
        bool operator==(const Look&) const = default;
    };
    struct SelectionLook {
        Selection selection;
        bool focused = false;
        bool operator==(const SelectionLook&) const = default;
    };

    LayoutSetup presentSetup() const;
    RECT reachOfSelection(const Selection& selection) const;

    Session& session;
    std::optional<Printer> sheets;
    TextLayout engine;
    std::shared_ptr<const PageLayout> current;
    LayoutSetup setup;
    DWORD setupProperties = 0;
    int setupRevision = 0;
    _LS_OBJID page{0, 0};
    Needed neededSoFar;

    // The state at the last takeInvalidRect.
    struct {
        std::shared_ptr<const PageLayout> layout;
        RECT document{0, 0, 0, 0}; // pixels
        Look look;
        SelectionLook selection;
        RECT selectionReach{0, 0, 0, 0}; // twips
    } painted;
};

} // namespace engine
