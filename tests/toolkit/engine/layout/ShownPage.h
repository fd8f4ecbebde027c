// A page that is open in the engine, and what a window would show of it.
#pragma once

#include "platform/gdi/Context.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/engine/layout/Canvas.h"
#include "toolkit/store/Document.h"

// The first two share ONEFLOW and differ in PLAIN and WORDWRAP; the faithful one wraps words but
// leaves ONEFLOW out.
inline constexpr DWORD plainFormat = LLE_PROPERTY_ONEFLOW | LLE_PROPERTY_PLAIN,
                       formattedFormat = LLE_PROPERTY_ONEFLOW | LLE_PROPERTY_WORDWRAP,
                       faithfulFormat = LLE_PROPERTY_WORDWRAP;

// Stores one page and opens it as a window would. The page points back to the stored member, so an
// object of this type must stay where it was built and not be copied or moved.
struct ShownPage {
    ShownPage(store::TextRef text, DWORD properties, std::shared_ptr<store::Picture> picture = nullptr) {
        const auto page = std::make_shared<store::Page>();
        page->id = {stored.id, ++stored.lastPageId};
        page->document = &stored;
        page->text = std::move(text);
        page->picture = std::move(picture);
        stored.pages.push_back(page);
        // Open gets nothing but an id, so the page has to be in the stored document by now. The
        // properties come first, so the page is opened with them already set.
        document.SetProperties({properties});
        document.Open(_LS_OBJID{stored.id, 0});
        document.OpenPage(0);
        document.SetFocus();
    }

    LLESelection& selection() { return *document.GetSelectionHandler(); }
    LLEMoveTo& move() { return *document.GetMoveToHandler(); }
    LLEObject at(int position) { return selection().GetLLEObject(position); }
    int positionOf(const LLEObject& object) { return selection().GetTextPosition(object); }
    int find(LPCWSTR text) { return document.GetPageText().Find(text); }
    void select(int anchor, int cursor) { selection().SetRange(at(anchor), at(cursor)); }

    RECT rectOf(const LLEObject& object) {
        RECT rect{0, 0, 0, 0};
        document.GetObjectRect(object, rect);
        return rect;
    }
    RECT rectOf(LPCWSTR text) { return rectOf(at(find(text))); } // of its first letter

    // What a click at the point selects.
    LLEObject clickAt(POINT point) {
        LLEObjectList list = document.ObjectFromPoint(point, FALSE);
        const LLEObject* object = list.GetPrevObject(LLE_OBJECTS_CARET);
        // Copies the object out, since the pointer leads into the list that ends with this call; a
        // point with nothing to select gives an empty object.
        return object ? *object : LLEObject();
    }

    void draw(const std::shared_ptr<platform::Surface>& window, POINT scrolled, const RECT& clip) {
        const engine::SurfaceContext context(window);
        // Moves the drawing so that the scrolled point lands at 0, 0 of the surface. The clip
        // stays in document coordinates: scrolled by 3000, a clip from 3000 down begins at the
        // surface's top.
        SetViewportOrgEx(context, -scrolled.x, -scrolled.y, nullptr);
        document.Draw(context, clip);
    }

    std::shared_ptr<platform::Surface> picture(const RECT& part) {
        auto window = platform::Surface::create(part.right - part.left, part.bottom - part.top,
                                                platform::PixelFormat::Rgb32);
        draw(window, {part.left, part.top}, part);
        return window;
    }
    std::shared_ptr<platform::Surface> picture() {
        // Pending changes are laid out first, or the rectangle could be that of the page before
        // them.
        document.UpdateDocument();
        return picture(document.GetDocumentRect());
    }

    // Declared before the engine's document, so it is destroyed after it and outlives whatever the
    // engine still refers to.
    store::Document stored;
    LLEDocument document;
};
