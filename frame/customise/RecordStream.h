// How a control keeps its arrays of records in its stream, after its properties. Each is stored as the type
// of its records, its bound, and every field of every record as a typed value, little-endian; a missing array
// is stored as an empty type.
#pragma once

#include "frame/customise/RecordArray.h"

#include <span>

struct IStream;

HRESULT SaveRecordArrays(IStream* pStream, std::span<const CRecordSlot> slots);
// Stops at the first array that is truncated, damaged or of another type: it and the following ones keep
// their values.
void LoadRecordArrays(IStream* pStream, std::span<const CRecordSlot> slots);
