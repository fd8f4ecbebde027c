// How a control keeps its arrays of records in its stream, behind its properties. Each is stored as the type
// of its records, its bound, and every field of every record as a typed value, little-endian; an array that
// isn't there as an empty type.
#pragma once

#include "frame/customise/RecordArray.h"

#include <span>

struct IStream;

HRESULT SaveRecordArrays(IStream* pStream, std::span<const CRecordSlot> slots);
// Ends at the first array that is cut short, damaged or of another type: it and those behind it stay as they
// are.
void LoadRecordArrays(IStream* pStream, std::span<const CRecordSlot> slots);
