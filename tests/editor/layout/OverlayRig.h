// The faithful view of a page with elements and a form.
#pragma once

#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "frame/text/HLEMeasure.h"
#include "tests/editor/view/ViewRig.h"

class OverlayTest : public ViewTest {
protected:
    // A pixel is 1440 / 96 = 15 twips at full size and 30 at half, so the figure fits 96 dpi and
    // the zoom set by openMixed().
    static constexpr int zoom = 50, twipsPerPixel = 30;

    OverlayTest() { openMixed(); }
    void openMixed() {
        open({mixedPage()}, HLE_VIEW_FACSIVIEW);
        run(ID_TEC_ZOOM_50);
    }

    Spot twips(int x, int y) { return at({x / twipsPerPixel, y / twipsPerPixel}); }
    store::TextRef state() { return engine().session().tree().root(); }
    // The reference points into the present root; fetch it again after an edit, which makes a new
    // one.
    const store::TextNode& body() { return *state()->body; }
    const store::TextNode& form() { return *body().children.back(); }
    CRect boundsOf(const store::TextNode& node) { return node.shape.bound; }
    CRect field(size_t index) { return boundsOf(*form().children.at(index)); }
    size_t selectedElements() { return view->GetLayoutEditor()->GetSelectedNodes().size(); }
    size_t selectedFields() { return view->GetFormEditor()->GetSelectedNodes().size(); }

    // The change must be one step.
    void expectUndoTo(const store::TextRef& former) {
        // Without this check a command that changed nothing could pass, as Undo might restore an
        // earlier step.
        EXPECT_NE(state(), former);
        run(ID_TEC_UNDO);
        EXPECT_EQ(state(), former);
    }
};
