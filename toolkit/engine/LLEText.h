// Identifiers and letters of recognised text, as the whole toolkit passes them.
#pragma once

#include "platform/core/Types.h"

// Of a document {document, 0}, of a page {document, page}. Unique in the process, never reused. All zero:
// none.
struct _LS_OBJID {
    LONG first;
    LONG second;
    bool operator==(const _LS_OBJID&) const = default;
};
