// The clipboard members of LLEDocument. A data set only holds on to the immutable text and picture that were
// selected; the work is done when a format is asked for.
#include "toolkit/engine/LLEDocument.h"

#include "platform/gdi/Bitmap.h"
#include "toolkit/engine/editing/Session.h"
#include "toolkit/engine/formats/Piece.h"
#include "toolkit/engine/formats/TextWriter.h"
#include "toolkit/engine/tree/Nodes.h"

#include <map>

using namespace store;

namespace engine {

namespace {

// A header and 24-bit rows from the bottom up.
std::optional<std::string> deviceIndependentBitmap(const Picture& picture) {
    const RECT whole{0, 0, picture.width(), picture.height()};
    // The picture is drawn at its own size, so one pixel of it becomes one pixel of the bitmap.
    // When the surface or the drawing fails, the empty result makes RenderClipboardData return
    // FALSE.
    const auto surface =
        platform::Surface::create(whole.right, whole.bottom, platform::PixelFormat::Rgb24, true);
    if (!surface || !picture.draw(*surface, whole, whole))
        return std::nullopt;
    // An inch is 0.0254 m, so 300 dpi gives 300 * 10000 / 254 = 11811 pixels per metre.
    const auto perMetre = [](int dpi) { return MulDiv(dpi, 10000, 254); };
    // A positive height is what tells a reader of the format that the rows run from the bottom up.
    const BITMAPINFOHEADER header{.biSize = sizeof(BITMAPINFOHEADER),
                                  .biWidth = whole.right,
                                  .biHeight = whole.bottom,
                                  .biPlanes = 1,
                                  .biBitCount = 24,
                                  .biSizeImage = DWORD(surface->size()),
                                  .biXPelsPerMeter = perMetre(picture.xDpi),
                                  .biYPelsPerMeter = perMetre(picture.yDpi)};
    return std::string(reinterpret_cast<const char*>(&header), sizeof header)
        .append(reinterpret_cast<const char*>(surface->memory()), surface->size());
}

// Text formats end with a zero of their unit's width: two bytes for UTF-16, one for ANSI, RTF and
// CSV. Page streams and bitmaps get none.
size_t closingZeroBytes(int format) {
    return format == LLE_UTF16 ? sizeof(WCHAR) : format & (LLE_ANSI | LLE_RTF | LLE_CSV) ? 1 : 0;
}

// The selection is kept rather than the places it stands for, because these belong to a PageTree
// and render() builds a new one for each request.
struct DataSet {
    TextRef text;
    Selection selection;
    int types; // that it copies
    std::shared_ptr<Picture> picture;
    _LS_OBJID page;
    std::shared_ptr<const StyleSheet> styles;
    int pose;

    DWORD formats() const;
    std::optional<std::string> render(int format, int sid) const;
    PageText piece(const PageTree& tree, int format) const;
    PageText pieceWith(std::vector<const NodePlace*> elements, const PageTree& tree, LLERange range,
                       int format) const;
};

// The tests go from the richest selection to the poorest, and the first that fits decides. A
// bitmap can hold one picture only, so it is offered only when nothing else is selected beside it.
// Zero means that there is nothing to copy.
DWORD DataSet::formats() const {
    constexpr DWORD ofText = LLE_PAGESTREAM | LLE_ANSI | LLE_UTF16 | LLE_RTF;
    return types & LLE_SELECTION_CELLS  ? ofText | LLE_CSV
           : types & LLE_SELECTION_TEXT ? ofText
           : types & LLE_SELECTION_PICTURE
               ? LLE_PAGESTREAM | LLE_RTF | (selection.beside.empty() ? LLE_DIB : 0)
               : 0;
}

PageText DataSet::piece(const PageTree& tree, int format) const {
    if (selection.type & LLE_SELECTION_CELLS)
        return pieceOfCells(*tree.find(selection.node)->node, selection.cells);
    if (selection.hasText())
        return pieceWith(selection.elements(tree), tree, selection.range, format);

    // Elements are copied as if nothing else stood on their page.
    const auto body = std::make_shared<TextNode>();
    body->kind = LayoutKind::Body;
    // Each reference shares ownership of the whole text while it points at one node, so the node
    // cannot outlive the tree it lies in.
    for (const NodePlace* element : selection.elements(tree))
        body->children.push_back(NodeRef(text, element->node));
    const PageText page{.body = body};
    const PageTree alone(page);
    // The places must be gathered anew from `alone`: pieceOfRange recognises them by address, and
    // those of `tree` would match nothing there.
    std::vector<const NodePlace*> elements;
    for (const NodePlace& place : alone.nodes())
        if (place.node->kind == LayoutKind::Table || isElementWithoutText(*place.node))
            elements.push_back(&place);
    return pieceWith(std::move(elements), alone, {0, alone.length()}, format);
}

PageText DataSet::pieceWith(std::vector<const NodePlace*> elements, const PageTree& tree, LLERange range,
                            int format) const {
    if (format != LLE_PAGESTREAM) // other formats have no rule lines
        std::erase_if(elements,
                      [](const NodePlace* place) { return place->node->kind == LayoutKind::RuleLine; });
    return pieceOfRange(tree, range, picture.get(), elements);
}

std::optional<std::string> DataSet::render(int format, int sid) const {
    // Plain text of anything but cells is written straight from the copied ranges. All other cases
    // first become a small page of their own, from which the wanted format is made.
    const PageTree tree(text);
    if (!(types & LLE_SELECTION_CELLS) && (format == LLE_ANSI || format == LLE_UTF16))
        return writeCopiedText(tree, selection.copiedRanges(tree), format, sid);
    PageText selected = piece(tree, format);
    selected.origin = page;
    selected.styles = styles;
    selected.pose = pose;
    // This must come before front() is used below. addPicture leaves out a picture that has no
    // pixels, so the body can well be empty.
    if (selected.body->children.empty()) // a picture without pixels
        return std::nullopt;
    if (format == LLE_DIB)
        return deviceIndependentBitmap(*selected.body->children.front()->pixels);
    return writePiece(selected, format, sid);
}

} // namespace

class ClipboardData {
public:
    // By the id that CreateClipboardData gave out. Ids count up from 1 and are not used again
    // after a removal, and 0 stays free to mean that nothing was copied.
    std::map<UINT, DataSet> sets;
    UINT lastId = 0;
    // RenderClipboardData hands out a pointer into this string, so the bytes hold only until the
    // next rendering or FreeClipboardDataBuffer.
    std::string rendered;
};

} // namespace engine

UINT LLEDocument::CreateClipboardData(int) {
    state->followStore(); // the page may have been redacted from outside
    const engine::Session& now = session();
    if (!now.isPageOpen() || now.selection().isAllRedacted(now.tree()))
        return 0;
    engine::DataSet set{now.tree().root(),          now.selection(), now.selection().copiedTypes(now.tree()),
                        now.page()->picture,        now.page()->id,  now.styles(),
                        now.page()->poses.present()};
    if (!set.formats())
        return 0;
    if (!clipboard)
        clipboard = std::make_shared<engine::ClipboardData>();
    clipboard->sets.emplace(++clipboard->lastId, std::move(set));
    return clipboard->lastId;
}

DWORD LLEDocument::GetAvailableClipboardDataFormats(UINT id) const {
    return clipboard && clipboard->sets.contains(id) ? clipboard->sets.at(id).formats() : 0;
}

BOOL LLEDocument::RenderClipboardData(UINT id, int format, DWORD& size, const void*& data) {
    // An unknown id has no formats, so this one test also guards the at() below.
    if (!(GetAvailableClipboardDataFormats(id) & DWORD(format)))
        return FALSE;
    auto bytes = clipboard->sets.at(id).render(format, session().sid);
    if (!bytes)
        return FALSE;
    // The closing zeros count in the size: two UTF-16 letters take 4 bytes and are reported as 6.
    clipboard->rendered = std::move(bytes->append(engine::closingZeroBytes(format), '\0'));
    size = DWORD(clipboard->rendered.size());
    data = clipboard->rendered.data();
    return TRUE;
}

void LLEDocument::FreeClipboardDataBuffer() {
    // Swapping with a new string gives the memory back, while clear() could keep it reserved. A
    // rendered picture can be large.
    if (clipboard)
        std::string().swap(clipboard->rendered);
}

void LLEDocument::RemoveClipboardData(UINT id) {
    // Bytes already rendered from this set stay valid, since they lie in a string of their own.
    if (clipboard)
        clipboard->sets.erase(id);
}
