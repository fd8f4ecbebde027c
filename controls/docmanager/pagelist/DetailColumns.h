// The column table as data: what a column shows, and how its properties are reached.
#pragma once

#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/docmanager/pagelist/ItemInfo.h"

#include <array>

struct CDetailCell {
    CString tagITEMINFO::*text = nullptr;
    // Without a text: the image that is drawn for pages in that state.
    LONG lState = 0;
    StatusImage image = IMAGE_NONE;
};

template <class T>
struct CColumnProperty {
    HRESULT (IDmc::*get)(T*);
    HRESULT (IDmc::*put)(T);
};

struct CDetailColumn {
    DMLVCOLUMN id;
    UINT nTitle;
    int nDefaultWidth;
    CDetailCell cell;
    // The page number has none of the following.
    int nPlace = -1;
    CColumnProperty<VARIANT_BOOL> show{};
    CColumnProperty<LONG> width{}, order{};
};

const CDetailColumn& GetDetailColumn(LONG id); // from 1 to 21
CString GetDMLVColumnTitle(LONG id);           // empty for any other id

// The properties of one column.
struct tagCOLUMNINFO {
    CString name;
    LONG width = 0;
    LONG order = 0;
    BOOL show = FALSE;
};
using CColumnInfos = std::array<tagCOLUMNINFO, DMC_OPTIONALCOLUMNS>; // by id, from DMLV_CSTATUS on

inline constexpr LONG DMC_MAXCOLUMNWIDTH = 32767;

// A control's column properties, made safe to use: a host or a stream may have set any values. The orders are
// the positions from 2 to 21, each once, and the widths are within bounds.
CColumnInfos ReadColumns(IDmc& control);
