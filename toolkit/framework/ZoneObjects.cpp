/*
 * Wraps the zone records of a page in COM objects that callers can hold, list and edit. Zone and
 * shape objects keep no data of their own: they read the shared record at each call, and the
 * record points back to its live object, so that repeated requests give the same one. Cells and
 * iterators hold copies instead and don't follow later edits. Edits run the other way: the editor
 * turns a caller's zone object back into its record, hands that to ZoneModel and returns the
 * model's result. The factory functions at the end are the way in from other files.
 */
#include "toolkit/framework/ZoneObjects.h"

#include "toolkit/framework/Shape.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>

namespace HM {
namespace {

using toolkit::give;

using store::TableGrid;
using store::ZoneRef;

// Reads the shape from the zone's record at each call, so a caller that keeps this object sees the
// new outline after an edit. Its ZoneRef keeps the record reachable even when the zone has been
// deleted from the page.
class ZoneShape : public ShapeObject {
public:
    // The parameter hides the member and has been moved from by the time the body runs, hence
    // `this->zone`. The back pointer set here is what Zone::GetShape looks for; the destructor has
    // to clear it, or the next GetShape would hand out a dead object.
    explicit ZoneShape(ZoneRef zone) : zone(std::move(zone)) { this->zone->shapeObject = this; }
    ~ZoneShape() override { zone->shapeObject = nullptr; }

    HRESULT SetShape(const _LS_SHAPE&) override { return E_ACCESSDENIED; } // the zone editor does that

private:
    const LLEShape& shape() const override { return zone->data.shape; }

    const ZoneRef zone;
};

// A copy of one grid cell. There is no back pointer as with zones, so asking twice for the same
// cell gives two objects; compare them by GetUniqueId, not by pointer.
class Cell : public platform::Object<ICell> {
public:
    explicit Cell(const TableGrid::Cell& cell) : cell(cell) {}
    HRESULT GetUniqueId(LONG* id) override { return give(id, cell.id); }
    HRESULT GetLowRow(LONG* row) override { return give(row, cell.rows.first); }
    HRESULT GetHighRow(LONG* row) override {
        TOOLKIT_CALL("HM::ICell::GetHighRow");
        return give(row, LONG(cell.rows.last));
    }
    HRESULT GetLowCol(LONG* column) override { return give(column, cell.columns.first); }
    HRESULT GetHighCol(LONG* column) override { return give(column, cell.columns.last); }

private:
    const TableGrid::Cell cell;
};

// Walks a list that was complete when it was made.
template <class Interface, class Item>
class ListIterator : public platform::Object<Interface> {
public:
    // Holds a reference to each item, so the walk stays valid when the list it was made from
    // changes or goes away. It starts at the first item, also without a call to First.
    explicit ListIterator(std::vector<CComPtr<Item>> items) : items(std::move(items)) {}
    HRESULT First() override {
        index = 0;
        return S_OK;
    }
    HRESULT Next() override {
        // Goes on counting past the end and still returns S_OK; the end shows only in IsDone, or
        // in CurrentItem failing.
        ++index;
        return S_OK;
    }
    HRESULT IsDone(BOOL* done) override { return give(done, index >= items.size()); }
    HRESULT CurrentItem(Item** item) override {
        return index < items.size() ? items[index].CopyTo(item) : E_FAIL;
    }

private:
    const std::vector<CComPtr<Item>> items;
    size_t index = 0;
};

// Takes its own copy of the grid and of the cell list, which therefore agree with each other
// whatever is done to the table afterwards. A caller has to ask the table for new cells after an
// edit.
class Cells : public platform::Object<ICells> {
public:
    explicit Cells(const TableGrid& grid) : grid(grid), cells(grid.cells()) {}

    HRESULT Count(LONG* count) override {
        TOOLKIT_CALL("HM::ICells::Count");
        return give(count, LONG(cells.size()));
    }
    HRESULT CreateIterator(ICellIterator** iterator, LONG) override {
        std::vector<CComPtr<ICell>> objects;
        for (const auto& cell : cells)
            objects.push_back(new Cell(cell));
        return CComPtr<ICellIterator>(new ListIterator<ICellIterator, ICell>(std::move(objects)))
            .CopyTo(iterator);
    }
    // The interface takes the column first, cellAt the row first. Positions count from 0, so a
    // table of 3 columns accepts 0 to 2. Where cells are merged, several positions lead to a cell
    // with the same id.
    HRESULT GetCellByPos(LONG column, LONG row, ICell** cell) override {
        if (row < 0 || column < 0 || row >= grid.count(TableGrid::Rows) ||
            column >= grid.count(TableGrid::Columns))
            return E_INVALIDARG;
        return CComPtr<ICell>(new Cell(grid.cellAt(row, column))).CopyTo(cell);
    }
    HRESULT GetItemByKey(LONG id, ICell** cell) override {
        TOOLKIT_CALL("HM::ICells::GetItemByKey");
        const auto found =
            std::find_if(cells.begin(), cells.end(), [&](const auto& item) { return item.id == id; });
        return found == cells.end() ? E_INVALIDARG : CComPtr<ICell>(new Cell(*found)).CopyTo(cell);
    }

private:
    const TableGrid grid;
    const std::vector<TableGrid::Cell> cells;
};

constexpr int lineReach = 60; // twips around a line that count as on it

// The one live object of a zone record. Its ZoneRef keeps the record alive, while the record's
// pointer back is cleared by the destructor; once all callers have let go, the next request makes
// a new object.
class Zone : public platform::Object<IZone, ITableZone> {
public:
    explicit Zone(ZoneRef zone) : zone(std::move(zone)) { this->zone->object = this; }
    ~Zone() override { zone->object = nullptr; }
    const ZoneRef zone;

    HRESULT QueryInterface(REFIID iid, void** object) override {
        // The class implements the table interface for every zone, so it has to be refused here
        // for those that aren't tables. The type is read at each query, and the answer changes
        // with an edit of the type.
        if (iid == IID_ITableZone && zone->data.type != ZT_TABLE) {
            *object = nullptr;
            return E_NOINTERFACE;
        }
        return Object::QueryInterface(iid, object);
    }

    HRESULT GetUniqueId(LONG* id) override { return give(id, zone->id); }
    HRESULT GetType(LONG* type) override { return give(type, zone->data.type); }
    HRESULT GetState(LONG* state) override { return give(state, zone->state); }
    HRESULT GetContent(LONG* bits) override { return give(bits, zone->data.content); }
    HRESULT GetFilling(LONG* bit) override { return give(bit, zone->data.filling); }
    HRESULT GetRecModule(LONG* bit) override { return give(bit, zone->data.module); }
    HRESULT ModifyState(LONG set, LONG clear) override {
        // Clears first and sets afterwards, so a bit in both masks ends up set: state 5 with set 3
        // and clear 1 becomes 4 | 3 = 7.
        zone->state = (zone->state & ~clear) | set;
        return S_OK;
    }
    HRESULT GetShape(IShape** shape) override {
        TOOLKIT_CALL("HM::IZone::GetShape");
        // Reuses the shape object that some caller still holds; otherwise the new one registers
        // itself with the record in its constructor.
        CComPtr<IShape> object = zone->shapeObject;
        if (!object)
            object = new ZoneShape(zone);
        return object.CopyTo(shape);
    }

    HRESULT GetRowCount(LONG* count) override { return give(count, grid().count(TableGrid::Rows)); }
    HRESULT GetColCount(LONG* count) override { return give(count, grid().count(TableGrid::Columns)); }
    HRESULT GetRowHeight(LONG row, LONG* height) override { return size(TableGrid::Rows, row, height); }
    HRESULT GetColWidth(LONG column, LONG* width) override { return size(TableGrid::Columns, column, width); }
    HRESULT GetGridStyle(LONG* style) override { return give(style, zone->data.gridStyle); }
    HRESULT GetBorderStyle(LONG* style) override { return give(style, zone->data.borderStyle); }
    HRESULT HasLines(BOOL* lines) override { return give(lines, grid().hasInnerLines()); }
    HRESULT GetCells(ICells** cells) override {
        TOOLKIT_CALL("HM::ITableZone::GetCells");
        return CComPtr<ICells>(new Cells(grid())).CopyTo(cells);
    }
    HRESULT GetRowIndex(LONG y, LONG* row) override { return indexAt(TableGrid::Rows, y, row); }
    HRESULT GetColIndex(LONG x, LONG* column) override { return indexAt(TableGrid::Columns, x, column); }
    // Points count from 1 at the corner and grid positions from 0, hence the 1 taken off here and
    // in the methods below.
    HRESULT GetRowLineAt(LONG y, LONG* line, LONG tolerance) override {
        return give(line, lineAt(TableGrid::Rows, y - 1, tolerance));
    }
    HRESULT GetColLineAt(LONG x, LONG* line, LONG tolerance) override {
        return give(line, lineAt(TableGrid::Columns, x - 1, tolerance));
    }
    HRESULT GetColLineSpanAt(LONG x, LONG y, LONG* first, LONG* last, LONG* line) override {
        return spanAt(TableGrid::Columns, x - 1, y - 1, first, last, line);
    }
    // The same search as for columns with the axes swapped: y now runs towards the line and x
    // beside it.
    HRESULT GetRowLineSpanAt(LONG x, LONG y, LONG* first, LONG* last, LONG* line) override {
        return spanAt(TableGrid::Rows, y - 1, x - 1, first, last, line);
    }

private:
    const TableGrid& grid() const { return zone->data.grid; }
    // The distance between the two lines that enclose the row or column. With lines at 0, 1000 and
    // 2500, index 1 gives 1500. The check keeps index + 1 on an existing line.
    HRESULT size(TableGrid::Direction direction, LONG index, LONG* twips) {
        if (index < 0 || index >= grid().count(direction))
            return E_INVALIDARG;
        return give(twips, grid().position(direction, index + 1) - grid().position(direction, index));
    }
    // Points are counted from the corner plus 1.
    int indexOf(TableGrid::Direction direction, LONG position) const {
        // Finds the last line at or before the position. With lines at 0, 1000 and 2500, position
        // 1000 has two lines not beyond it and gives index 1, the later row. Position 2500 would
        // give 2 and is clamped to 1; a negative one gives -1 and is clamped to 0. The clamp needs
        // a grid with at least one row and column.
        const auto& lines = grid().lines(direction);
        const int index = int(std::upper_bound(lines.begin(), lines.end(), position) - lines.begin()) - 1;
        return std::clamp(index, 0, grid().count(direction) - 1);
    }
    HRESULT indexAt(TableGrid::Direction direction, LONG point, LONG* index) {
        return give(index, LONG(indexOf(direction, point - 1)));
    }
    int lineAt(TableGrid::Direction direction, LONG position, LONG tolerance) const {
        const auto& lines = grid().lines(direction);
        const auto nearest = std::min_element(lines.begin(), lines.end(), [&](int one, int other) {
            return std::abs(one - position) < std::abs(other - position);
        });
        return std::abs(*nearest - position) <= tolerance ? int(nearest - lines.begin()) : -1;
    }
    // `across` is measured towards the line, `along` beside it.
    HRESULT spanAt(TableGrid::Direction direction, LONG across, LONG along, LONG* first, LONG* last,
                   LONG* line) {
        const auto other = direction == TableGrid::Columns ? TableGrid::Rows : TableGrid::Columns;
        // The row or column that the point lies in; the line has to be a real edge there.
        const int at = indexOf(other, along);
        // Tells whether the line separates two cells at this index. A merged cell that reaches
        // across it has the same id on both sides, so the line isn't there at that place. Asks for
        // line - 1 and line, so only inner lines may be passed.
        const auto parts = [&](int line, int index) {
            const auto before = direction == TableGrid::Columns ? grid().cellAt(index, line - 1)
                                                                : grid().cellAt(line - 1, index);
            const auto after =
                direction == TableGrid::Columns ? grid().cellAt(index, line) : grid().cellAt(line, index);
            return before.id != after.id;
        };
        // A nearer line may end before it comes here.
        int found = -1, distance = lineReach + 1;
        // Starts at 1 and stops before the count, which leaves out both borders. As distance
        // begins at 61, a line exactly 60 twips away still counts; of two equally near lines the
        // first is kept.
        for (int candidate = 1; candidate < grid().count(direction); ++candidate) {
            const int away = std::abs(grid().position(direction, candidate) - across);
            if (away < distance && parts(candidate, at)) {
                found = candidate;
                distance = away;
            }
        }
        // `first` and `last` aren't written in this case, so callers must look at the line before
        // using them.
        if (found < 0)
            return give(line, -1);
        int from = at, to = at;
        while (from > 0 && parts(found, from - 1))
            --from;
        while (to + 1 < grid().count(other) && parts(found, to + 1))
            ++to;
        give(first, from);
        give(last, to);
        return give(line, found);
    }
};

// Gives the same object for a zone as long as someone holds it, so callers can compare zones by
// pointer. Create Zone objects only through here: a second one would overwrite the record's back
// pointer.
CComPtr<IZone> zoneObject(const ZoneRef& zone) {
    if (zone->object)
        return zone->object;
    return CComPtr<IZone>(new Zone(zone));
}

// The way back from a caller's object to its record. Only this file's Zone has one, which the cast
// finds out; a null pointer gives an empty ref, which the model's `zoneOrSelected` parameters take
// for the selected zones.
ZoneRef recordOf(IZone* zone) {
    const auto* own = dynamic_cast<Zone*>(zone);
    return own ? own->zone : nullptr;
}

// A live view of the page's zones or of the recommended ones: the order is fetched anew at each
// call, so positions and count may change between calls when an edit comes in between. Use an
// iterator to keep to one state of the list.
class UserZones : public platform::Object<IUserZones> {
public:
    UserZones(const ZoneModel& model, bool recommended) : model(model), recommended(recommended) {}

    HRESULT Count(LONG* count) override { return give(count, LONG(order().size())); }
    HRESULT GetItem(LONG position, IZone** zone) override {
        // The negative case has to go first, since the cast to size_t would turn it into a huge
        // number.
        if (position < 0 || size_t(position) >= order().size())
            return E_INVALIDARG;
        return zoneObject(order()[size_t(position)]).CopyTo(zone);
    }
    HRESULT CreateIterator(IZoneIterator** iterator, LONG) override {
        std::vector<CComPtr<IZone>> objects;
        for (const auto& zone : order())
            objects.push_back(zoneObject(zone));
        return CComPtr<IZoneIterator>(new ListIterator<IZoneIterator, IZone>(std::move(objects)))
            .CopyTo(iterator);
    }
    HRESULT ModifyState(LONG set, LONG clear) override {
        for (const auto& zone : order())
            zone->state = (zone->state & ~clear) | set;
        return S_OK;
    }

private:
    // Not const, because asking for recommended zones may make the model look for them first; even
    // Count can set that off.
    const store::ZoneOrder& order() { return recommended ? model.recommended() : model.zones().order; }

    ZoneModel model;
    const bool recommended;
};

// One entry of a change report: which zone, and ZC_ flags for what happened to it.
class ModZone : public platform::Object<IModZone> {
public:
    ModZone(ZoneRef zone, LONG flags) : zone(std::move(zone)), flags(flags) {}
    HRESULT GetZone(IZone** object) override {
        // The record is still held for a deleted zone, but isn't handed out; its flags remain
        // readable.
        return flags & ZC_DELETED ? E_FAIL : zoneObject(zone).CopyTo(object);
    }
    HRESULT GetFlags(LONG* changes) override { return give(changes, flags); }

private:
    const ZoneRef zone;
    const LONG flags;
};

// Translates interface calls into ZoneModel edits. Each edit runs on a temporary copy of the model
// that lives until the call returns, and the lambdas capture parameters, not members. Keep it so:
// after an edit, `this` may no longer exist.
class ZoneEditor : public platform::Object<IZoneEditor> {
public:
    explicit ZoneEditor(const ZoneModel& model) : model(model) {}

    HRESULT Create(LONG left, LONG top, LONG right, LONG bottom, LONG type, IP<IZone>, BOOL detect) override {
        return edit().create({left, top, right, bottom}, type, detect != 0);
    }
    HRESULT SetShape(IP<IZone> zone, IP<IShape> shape) override {
        // Reads the outline through the interface, so a shape of any implementation will do. A
        // missing or unreadable one is turned down before the model is touched.
        _LS_SHAPE record{};
        if (!shape || FAILED(shape->GetShape(&record)))
            return E_INVALIDARG;
        return edit().setShape(recordOf(zone.get()), LLEShape(record));
    }
    HRESULT DeleteSelected(IP<IZone> zone, LONG) override { return edit().remove(recordOf(zone.get())); }
    HRESULT SetType(IP<IZone> zone, LONG type, LONG) override {
        return edit().setType(recordOf(zone.get()), type);
    }
    HRESULT SetContent(IP<IZone> zone, LONG bits, LONG) override {
        return edit().set(ZoneModel::SetContent, recordOf(zone.get()),
                          [&](auto& data) { data.content = bits; });
    }
    HRESULT SetFilling(IP<IZone> zone, LONG bit, LONG) override {
        return edit().set(ZoneModel::SetFilling, recordOf(zone.get()),
                          [&](auto& data) { data.filling = bit; });
    }
    HRESULT SetRecModule(IP<IZone> zone, LONG bit, LONG) override {
        return edit().set(ZoneModel::SetModule, recordOf(zone.get()), [&](auto& data) { data.module = bit; });
    }
    HRESULT SetTableLines(IP<IZone> zone, LONG grid, LONG border, LONG) override {
        // Both styles change in one step, which is named after the grid whenever that is given.
        // Grid 0 with border 2 is recorded as SetBorder and leaves the grid style as it was.
        return edit().set(grid ? ZoneModel::SetGrid : ZoneModel::SetBorder, recordOf(zone.get()),
                          [&](auto& data) {
                              data.gridStyle = grid ? grid : data.gridStyle;
                              data.borderStyle = border ? border : data.borderStyle;
                          });
    }
    HRESULT SetBackground(LONG process, LONG) override { return edit().setBackground(process != 0); }
    HRESULT InsertLine(IP<IZone> zone, const GridModParams* line) override {
        return edit().editGrid(ZoneModel::InsertLine, recordOf(zone.get()), line);
    }
    HRESULT MoveLine(IP<IZone> zone, const GridModParams* line) override {
        return edit().editGrid(ZoneModel::MoveLine, recordOf(zone.get()), line);
    }
    HRESULT DeleteLine(IP<IZone> zone, const GridModParams* line) override {
        return edit().editGrid(ZoneModel::DeleteLine, recordOf(zone.get()), line);
    }
    HRESULT DeleteAllLines(IP<IZone> zone) override { return edit().removeAllLines(recordOf(zone.get())); }
    HRESULT SetZoneOrder(IDSC_Vector* ids) override {
        if (!ids)
            return E_INVALIDARG;
        // Collects all ids before calling the model, so an element that can't be read leaves the
        // order unchanged.
        std::vector<LONG> numbers;
        LONG count = 0;
        ids->GetCount(&count);
        for (LONG i = 0; i < count; ++i) {
            // Declared inside the loop so that each element gets an empty pointer to be fetched
            // into and is released before the next.
            CComPtr<IDSVar> value;
            LONG number = 0;
            if (FAILED(ids->GetItem(i, &value, 0)) || FAILED(value->GetLong(&number)))
                return E_INVALIDARG;
            numbers.push_back(number);
        }
        return edit().setOrder(numbers);
    }
    HRESULT Check(LONG) override {
        TOOLKIT_CALL("HM::IZoneEditor::Check");
        return model.check();
    }
    HRESULT GetUndoState(BOOL* can, LONG* kind) override {
        return stepState(model.zones().undone, can, kind);
    }
    HRESULT GetRedoState(BOOL* can, LONG* kind) override {
        return stepState(model.zones().redone, can, kind);
    }
    HRESULT Undo() override { return edit().undo(); }
    HRESULT Redo() override { return edit().redo(); }
    HRESULT SetUpdateMode(LONG mode) override {
        // Stored with the page's zones, not in this object, so it holds for other editors of the
        // same page too. The model reads it to decide whether an edit answers with the result of
        // its check.
        model.zones().updateMode = mode;
        return S_OK;
    }
    HRESULT GetUpdateMode(LONG* mode) override { return give(mode, model.zones().updateMode); }

private:
    // An edit calls handlers, which may release this object.
    ZoneModel edit() const { return model; }
    // Reports the step at the back of the deque. With no steps the kind is 0, which isn't among
    // ZoneModel's kinds.
    static HRESULT stepState(const std::deque<store::Zones::Step>& steps, BOOL* can, LONG* kind) {
        give(can, !steps.empty());
        return give(kind, steps.empty() ? 0 : steps.back().kind);
    }

    ZoneModel model;
};

} // namespace

CComPtr<IUserZones> makeUserZones(const ZoneModel& model, bool recommended) {
    return new UserZones(model, recommended);
}
CComPtr<IZoneEditor> makeZoneEditor(const ZoneModel& model) { return new ZoneEditor(model); }
CComPtr<IModZone> makeModZone(const ZoneRef& zone, LONG flags) { return new ModZone(zone, flags); }

} // namespace HM
