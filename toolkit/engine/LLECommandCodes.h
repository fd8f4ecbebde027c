// The numbers of the text engine's commands, with their arguments; LLECommands.h says how these are passed.
// Resource scripts read this file, too, so it holds nothing else.
#pragma once

enum LLE_COMMAND : int {
    LLC_NONE = 0,
    LLC_BEGIN = 1,          // label, LLE_GROUP_ flag: opens an undo group
    LLC_END = 2,            // closes the innermost group
    LLC_DELETE = 3,         // the selection
    LLC_FONT = 4,           // LLEFontAttr*
    LLC_CHARFORMAT = 5,     // LLECharFormat*
    LLC_PARAFORMAT = 6,     // LLEParaFormat*
    LLC_PARASTYLE = 7,      // LLEParaStyle*
    LLC_CHARSTYLE = 8,      // LLECharStyle*
    LLC_TYPE = 9,           // character or LLE_KEY_ code, LLE_KEYSTATE_ bits
    LLC_TEXT = 10,          // LPCWSTR, count (-1: to its end)
    LLC_PAGESTREAM = 11,    // bytes, size
    LLC_RTF = 12,           // bytes, size
    LLC_BORDERS = 13,       // LLEBorderAttr*, for the selected cells
    LLC_TABLESIZE = 14,     // LLETableAttr*
    LLC_MERGECELLS = 15,    //
    LLC_SPLITCELLS = 16,    //
    LLC_CELLALIGN = 17,     // LLE_CELL_
    LLC_ADDPARASTYLE = 18,  // LLEParaStyle*
    LLC_ADDCHARSTYLE = 19,  // LLECharStyle*
    LLC_EDITPARASTYLE = 20, // style id, LLEParaStyle*
    LLC_EDITCHARSTYLE = 21, // style id, LLECharStyle*
    LLC_CUT = 22,           // label
    LLC_PASTE = 24,         // label
    LLC_DROPCOPY = 25,      // label
    LLC_DROPMOVE = 26,      // label
    LLC_LETTERS = 27,       // LLEObject* begin, count, sizeof(LLELetter) as int, LLELetter*, count
    LLC_PROOF = 28,         // LLEObject* begin, count, LPCWSTR, length
    LLC_REPLACE = 29,       // label of FindReplaceText
    LLC_CONVERT = 30,       // LLE_CONVERT_, ids
    LLC_FRAME = 31,         // ids
    LLC_COLUMNS = 32,       // ids
    LLC_UNGROUP = 33,       // ids
    LLC_REORDER = 34,       // container id, ids in their new order
    LLC_ERASE = 35,         // ids
    LLC_RESHAPE = 36,       // id, LLEShape* in twips; for a rule line the offsets of its edges
    LLC_TOPART = 37,        // LLE_PART_, ids
    LLC_ELEMENTBORDER = 38, // id, LLEBorderAttr*
    LLC_OUTLINE = 39,       // LLEOutlineNode* moved, LLEOutlineNode* target, BOOL before
    LLC_LINK = 40,          // LLECrossRefAttr*
    LLC_UNLINK = 41,        //
    LLC_ALIGNFIELDS = 42,   // LLE_FIELDS_, ids, index of the focus field
    LLC_FIELDORDER = 43,    // LLE_ORDER_, ids
    LLC_TABORDER = 44,      // ids
    LLC_ERASEFIELDS = 45,   // ids
    LLC_RESHAPEFIELD = 46,  // id, LLEShape* in twips; for a line the offsets of its edges
    // Container id, RECT* in twips. In the order of the form kinds: see LLENewFieldCommand.
    LLC_NEWFIELD = 47,
    LLC_NEWTEXT = LLC_NEWFIELD,
    LLC_NEWLINE, // x1, y1, x2, y2 in place of the rectangle
    LLC_NEWRECTANGLE,
    LLC_NEWGRAPHIC,
    LLC_NEWFILLTEXT, // and 1
    LLC_NEWCOMB,     // and the number of elements
    LLC_NEWCHECKBOX,
    LLC_NEWCIRCLETEXT,
    LLC_NEWTABLE, // and rows, columns
    LLC_NEWDATA,
    LLC_PROPERTIES = 57, // labels, one a form kind: see LLEPropertiesLabel
    LLC_LASTPROPERTIES = 66,
    LLC_FIELDBORDER = 67, // id, LLEBorderAttr*
    LLC_CHANGEWORD = 68,  // labels of LLEProofing
    LLC_IGNOREWORD = 69,
    LLC_CHANGEALL = 70,
    LLC_IGNOREALL = 71,
    LLC_ADDWORD = 72,     // LPCWSTR, LLEAddWordCallback, void* context
    LLC_MARK = 73,        // LLE_MARK_
    LLC_REDACT = 74,      // LLE_REDACT_
    LLC_UNDO = 75,        //
    LLC_REDO = 76,        //
    LLC_FORMDATA = 77,    // id, LLEFormData*
    LLC_INPUTLINE = 78,   // id, LLEInputLineAttr*
    LLC_TEXTLINES = 79,   // id, lines, height or LLE_SHARE_ROOM, 0
    LLC_COMBCELLS = 80,   // id, elements, width or LLE_SHARE_ROOM, gap or LLE_SHARE_ROOM
    LLC_FIELDTABLE = 81,  // id, LLETableAttr*
    LLC_WORDADDED = 82,   // LPCWSTR
    LLC_CORRECT = 84,     // LPCWSTR
    LLC_CORRECTPAGE = 85, //
    LLC_STYLEBIT = 86,    // LLE_STYLE_BOLD or LLE_STYLE_ITALIC, BOOL on
};
