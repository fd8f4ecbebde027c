// Recognition zones of a page, in twips of its picture, in reading order. A zone is the same pointer for
// life, also after undo; its id is unique on the page.
#pragma once

#include "toolkit/framework/Document.h"
#include "toolkit/store/LLEShape.h"
#include "toolkit/store/ZoneContent.h"
#include "toolkit/store/ZoneKinds.h"

namespace HM {

inline constexpr LONG ZC_NEW = 0x1, ZC_DELETED = 0x2, ZC_TYPE = 0x10, ZC_CONTENT = 0x20, ZC_SHAPE = 0x40,
                      ZC_FILLING = 0x80, ZC_MODULE = 0x100, ZC_GRID = 0x200;

// IZone::GetRecModule: what reads it.
inline constexpr LONG ZMODULE_AUTO = 0x1, ZMODULE_VARIGLYPH_C = 0x2, ZMODULE_VARIGLYPH_B = 0x4,
                      ZMODULE_DOT = 0x8, ZMODULE_BAR = 0x10, ZMODULE_OMR = 0x20, ZMODULE_HANDNUM = 0x40,
                      ZMODULE_HANDPRINT = 0x80, ZMODULE_OTHER_B = 0x100, ZMODULE_MATRIX = 0x200,
                      ZMODULE_GENERAL = 0x400, ZMODULE_VARIGLYPH_D = 0x800, ZMODULE_VARIGLYPH_A = 0x1000,
                      ZMODULE_VARIGLYPH_E = 0x2000, ZMODULE_ASIAN = 0x4000, ZMODULE_OTHER_A = 0x8000;
// IZoneEditor::SetUpdateMode: whether each edit asks for recognition, or edits are collected.
inline constexpr LONG UPDATE_PROCESS = 0, UPDATE_COLLECT = 1;

// Refused, nothing changed. / The change is made, and the page needs recognition.
inline constexpr HRESULT HM_E_ZONEREFUSED = HRESULT(0x80040812);
inline constexpr HRESULT HM_E_PAGENOTRECOGNISED = HRESULT(0x80040813);

INTERFACE_ID(IShape, "d252051c-da3f-47d2-b08a-f7eaa80528c2")
struct IShape : IUnknown {
    virtual HRESULT GetShape(_LS_SHAPE* shape) = 0;
    virtual HRESULT SetShape(const _LS_SHAPE& shape) = 0; // only on shapes from the factory
    virtual HRESULT GetBoundRectangle(RECT* rectangle) = 0;
    virtual HRESULT GetRectangles(LONG* count, const RECT** rectangles) = 0;
    virtual HRESULT IsIrregular(BOOL* irregular) = 0;
    virtual HRESULT IntersectsRect(const RECT& rectangle, BOOL* intersects) = 0;
};

INTERFACE_ID(IZone, "f0c4d23a-90f3-48bd-8f48-03ddf9b11597")
struct IZone : IUnknown {
    virtual HRESULT GetUniqueId(LONG* id) = 0;
    virtual HRESULT GetType(LONG* type) = 0;
    virtual HRESULT GetState(LONG* state) = 0;
    virtual HRESULT GetContent(LONG* bits) = 0;
    virtual HRESULT GetFilling(LONG* bit) = 0;
    virtual HRESULT GetRecModule(LONG* bit) = 0;
    virtual HRESULT ModifyState(LONG set, LONG clear) = 0; // no event
    virtual HRESULT GetShape(IShape** shape) = 0;          // one live object a zone
};
INTERFACE_ID(IZoneIterator, "f8eadc73-d716-41dd-8071-4af691f58a4d")
struct IZoneIterator : IIterator<IZone> {};

INTERFACE_ID(IUserZones, "f849a18b-0f9e-4d05-a7a6-f5459d52d19d")
struct IUserZones : IUnknown {
    virtual HRESULT Count(LONG* count) = 0;
    virtual HRESULT GetItem(LONG position, IZone** zone) = 0;
    virtual HRESULT CreateIterator(IZoneIterator** iterator, LONG reserved) = 0;
    virtual HRESULT ModifyState(LONG set, LONG clear) = 0; // all zones, no event
};

INTERFACE_ID(IModZone, "f9ed3759-a4f7-4262-bde6-8747f31b34c5")
struct IModZone : IUnknown {
    virtual HRESULT GetZone(IZone** zone) = 0; // fails for a deleted zone
    virtual HRESULT GetFlags(LONG* changes) = 0;
};

INTERFACE_ID(ICell, "1c1a5497-efad-4413-b2f7-683f87108fd8")
struct ICell : IUnknown {
    virtual HRESULT GetUniqueId(LONG* id) = 0;
    virtual HRESULT GetLowRow(LONG* row) = 0;
    virtual HRESULT GetHighRow(LONG* row) = 0;
    virtual HRESULT GetLowCol(LONG* column) = 0;
    virtual HRESULT GetHighCol(LONG* column) = 0;
};
INTERFACE_ID(ICellIterator, "3f406722-f87a-46c8-b344-fca9e8fc2dc8")
struct ICellIterator : IIterator<ICell> {};
INTERFACE_ID(ICells, "d1e60778-8bac-44e1-add9-0b2c5ac49ac0")
struct ICells : IUnknown {
    virtual HRESULT Count(LONG* count) = 0;
    virtual HRESULT CreateIterator(ICellIterator** iterator, LONG reserved) = 0;
    virtual HRESULT GetCellByPos(LONG column, LONG row, ICell** cell) = 0;
    virtual HRESULT GetItemByKey(LONG id, ICell** cell) = 0;
};

// Implemented by a zone while its type is ZT_TABLE. Points are twips from the table's corner plus 1; lines
// count from 0, the left or top border.
INTERFACE_ID(ITableZone, "603f1c6f-61f8-4817-be4b-961a45c965e7")
struct ITableZone : IUnknown {
    virtual HRESULT GetShape(IShape** shape) = 0;
    virtual HRESULT GetRowCount(LONG* count) = 0;
    virtual HRESULT GetColCount(LONG* count) = 0;
    virtual HRESULT GetRowHeight(LONG row, LONG* height) = 0;
    virtual HRESULT GetColWidth(LONG column, LONG* width) = 0;
    virtual HRESULT GetGridStyle(LONG* style) = 0;
    virtual HRESULT GetBorderStyle(LONG* style) = 0;
    virtual HRESULT HasLines(BOOL* lines) = 0;
    virtual HRESULT GetCells(ICells** cells) = 0;
    virtual HRESULT GetRowIndex(LONG y, LONG* row) = 0; // a point on an edge belongs to the later one
    virtual HRESULT GetColIndex(LONG x, LONG* column) = 0;
    virtual HRESULT GetRowLineAt(LONG y, LONG* line, LONG tolerance) = 0; // -1: none so near
    virtual HRESULT GetColLineAt(LONG x, LONG* line, LONG tolerance) = 0;
    // Inner lines within 60 twips: the run of cells whose common edge it is; else line -1.
    virtual HRESULT GetColLineSpanAt(LONG x, LONG y, LONG* first, LONG* last, LONG* line) = 0;
    virtual HRESULT GetRowLineSpanAt(LONG x, LONG y, LONG* first, LONG* last, LONG* line) = 0;
};

struct GridModParams {
    LONG dir;   // 1: a line between columns
    LONG pos;   // in twips from the table's corner
    LONG grid;  // the line
    LONG begin; // rows or columns it spans
    LONG end;
};

// An empty handle means all selected zones, except in Create. Edits return HM_E_ZONEREFUSED or, in
// UPDATE_PROCESS, HM_E_PAGENOTRECOGNISED after they are made; nobody retries.
INTERFACE_ID(IZoneEditor, "4b8e5fba-a2e9-431f-9298-bd79e60d7a59")
struct IZoneEditor : IUnknown {
    virtual HRESULT Create(LONG left, LONG top, LONG right, LONG bottom, LONG type, IP<IZone> unused,
                           BOOL detect) = 0;
    virtual HRESULT SetShape(IP<IZone> zone, IP<IShape> shape) = 0;
    virtual HRESULT DeleteSelected(IP<IZone> zone, LONG reserved) = 0;
    virtual HRESULT SetType(IP<IZone> zone, LONG type, LONG reserved) = 0;
    virtual HRESULT SetContent(IP<IZone> zone, LONG bits, LONG reserved) = 0;
    virtual HRESULT SetFilling(IP<IZone> zone, LONG bit, LONG reserved) = 0;
    virtual HRESULT SetRecModule(IP<IZone> zone, LONG bit, LONG reserved) = 0;
    virtual HRESULT SetTableLines(IP<IZone> zone, LONG grid, LONG border,
                                  LONG reserved) = 0; // 0 keeps that style
    virtual HRESULT SetBackground(LONG process, LONG reserved) = 0;
    virtual HRESULT InsertLine(IP<IZone> zone, const GridModParams* line) = 0;
    virtual HRESULT MoveLine(IP<IZone> zone, const GridModParams* line) = 0;
    virtual HRESULT DeleteLine(IP<IZone> zone, const GridModParams* line) = 0;
    virtual HRESULT
    DeleteAllLines(IP<IZone> zone) = 0; // a table without inner lines gets them detected instead
    virtual HRESULT SetZoneOrder(IDSC_Vector* ids) = 0;
    virtual HRESULT
    Check(LONG reserved) = 0; // HM_E_PAGENOTRECOGNISED when the text doesn't belong to these zones
    virtual HRESULT GetUndoState(BOOL* can, LONG* kind) = 0;
    virtual HRESULT GetRedoState(BOOL* can, LONG* kind) = 0;
    virtual HRESULT Undo() = 0;
    virtual HRESULT Redo() = 0;
    virtual HRESULT SetUpdateMode(LONG mode) = 0; // UPDATE_COLLECT at first
    virtual HRESULT GetUpdateMode(LONG* mode) = 0;
};

} // namespace HM
