// The numbers of commands that all programs have.
#pragma once

#include "platform/core/Types.h"

// Defines command numbers as typed compile-time constants, inline so that including files share
// one definition; the values have gaps, so none can be derived from its neighbour.
inline constexpr UINT ID_SEPARATOR = 0, ID_FILE_PRINT = 0xE107, ID_FILE_PRINT_DIRECT = 0xE108,
                      ID_FILE_PRINT_PREVIEW = 0xE109, ID_EDIT_CLEAR = 0xE120, ID_EDIT_COPY = 0xE122,
                      ID_EDIT_CUT = 0xE123, ID_EDIT_FIND = 0xE124, ID_EDIT_PASTE = 0xE125,
                      ID_EDIT_REPEAT = 0xE128, ID_EDIT_REPLACE = 0xE129, ID_EDIT_SELECT_ALL = 0xE12A,
                      ID_EDIT_UNDO = 0xE12B, ID_EDIT_REDO = 0xE12C;
