// The geometry of the thumbnail grid: columns, rows, the rectangle of each tile and the tile under a point.
// It draws nothing and knows nothing of pages; tile i stands for page i, row by row from the top left.
// Coordinates are pixels from the corner of tile 0.
//
// A tile is named by its index, by a point on it or by row and column. A query about a tile that doesn't
// exist is logged, and computed as if it did; check with IsValidTile first.
#pragma once

#include "platform/mfc/Graphics.h"

class CPropertyNotifier;

class CTileLayoutMan {
public:
    CTileLayoutMan(int nTileWidth, int nTileHeight, CPropertyNotifier* pNotifier);
    virtual ~CTileLayoutMan();

    virtual void AssertValid() const;
    virtual void RecalcLayout();
    virtual bool IsLastRowFull();
    // A grid narrower than one tile still has one column; 0 means no layout at all.
    virtual void SetAvailableWidth(int nAvailableWidth);
    virtual void SetTileCount(int nTileCount, int nVirtualTileCount);
    virtual void SetTileWidth(int nWidth);
    virtual void SetTileHeight(int nHeight);
    virtual int GetNormalTileCount();
    virtual int GetVirtualTileCount();
    virtual int GetRowCount();
    virtual int GetColCount();
    // Four rectangles cover the grid: the full rows, the strip to their right, the last row when it isn't
    // full (or the only row), the strip to its right.
    virtual CRect GetFilledRowsArea();
    virtual CRect GetFilledRowsRemainderArea();
    virtual CRect GetPartialRowArea();
    virtual CRect GetPartialRowRemainderArea();
    virtual CRect GetLayoutArea();

    virtual bool IsValidTile(int nIndex);
    virtual bool IsValidTile(const CPoint& pt);
    virtual bool IsValidTile(int nRow, int nCol);
    virtual int GetTileIndex(const CPoint& pt);
    virtual int GetTileIndex(int nRow, int nCol);
    virtual CRect GetTileRect(int nIndex);
    virtual CRect GetTileRect(const CPoint& pt);
    virtual CRect GetTileRect(int nRow, int nCol);
    // The part that reacts to clicks.
    virtual CRect GetTileSensitiveRect(int nIndex);
    virtual CRect GetTileSensitiveRect(const CPoint& pt);
    virtual CRect GetTileSensitiveRect(int nRow, int nCol);
    virtual CSize GetTileSize();
    virtual int GetTileRow(int nIndex);
    virtual int GetTileRow(const CPoint& pt);
    virtual int GetTileCol(int nIndex);
    virtual int GetTileCol(const CPoint& pt);
    // The upper half in a single column, else the left half.
    virtual bool IsCloserToTileHead(const CPoint& pt);

    virtual bool IsTileIntersectingRect(const CRect& rect, int nIndex);
    virtual bool IsTileIntersectingRect(const CRect& rect, const CPoint& pt);
    virtual bool IsTileIntersectingRect(const CRect& rect, int nRow, int nCol);
    // Without any: -1 searching forward, the tile count searching backward.
    virtual int FindTileIntersectingRect(const CRect& rect, bool bForward);
    virtual bool IsTileInsideRect(const CRect& rect, int nIndex);
    virtual bool IsTileInsideRect(const CRect& rect, const CPoint& pt);
    virtual bool IsTileInsideRect(const CRect& rect, int nRow, int nCol);
    virtual int FindTileInsideRect(const CRect& rect, bool bForward);
    bool IsTileFullHeightInRect(const CRect& rect, int nIndex);

    virtual bool IsRightEdgeTile(int nIndex);
    virtual bool IsRightEdgeTile(const CPoint& pt);
    virtual bool IsRightEdgeTile(int nRow, int nCol);
    virtual bool IsLeftEdgeTile(int nIndex);
    virtual bool IsLeftEdgeTile(const CPoint& pt);
    virtual bool IsLeftEdgeTile(int nRow, int nCol);
    virtual bool IsBottomEdgeTile(int nIndex); // no tile lies directly below
    virtual bool IsBottomEdgeTile(const CPoint& pt);
    virtual bool IsBottomEdgeTile(int nRow, int nCol);
    virtual bool IsTopEdgeTile(int nIndex);
    virtual bool IsTopEdgeTile(const CPoint& pt);
    virtual bool IsTopEdgeTile(int nRow, int nCol);

    virtual int CalcMaxVisibleTileCount(const CRect& rect); // whole tiles in a rectangle of that size
    // -1 for none; left and right stop at the ends of a row.
    virtual int GetUpperTile(int nIndex);
    virtual int GetLowerTile(int nIndex);
    virtual int GetLeftTile(int nIndex);
    virtual int GetRightTile(int nIndex);

private:
    bool IsMulticolumn() const;
    void CheckIndex(int nIndex) const;
    void CheckPoint(const CPoint& pt) const;
    // The first or last tile among those rows and columns, all bounds included.
    int FindTile(int nFirstRow, int nLastRow, int nFirstCol, int nLastCol, bool bForward) const;

    int m_nAvailableWidth = 0;
    int m_nTileWidth;
    int m_nTileHeight;
    int m_nNormalTileCount = 0;
    int m_nVirtualTileCount = 0;
    int m_nRowCount = 0;
    int m_nColCount = 0;
    int m_nTileCountInLastRow = 0;
    CRect m_rectFilledCover;
    CRect m_rectFilledRem;
    CRect m_rectPartialCover;
    CRect m_rectPartialRem;
    CPropertyNotifier* m_pNotifier;
};
