// A small control in a library of its own: it fills itself with a colour, keeps it, and tells of strokes from
// a second thread.
#pragma once

#include "platform/com/TypeTable.h"

CLASS_ID(Painter, "3c5f8a10-6d1b-4a7e-9d55-0a2b7c9e1f01")

INTERFACE_ID(IPainter, "3c5f8a10-6d1b-4a7e-9d55-0a2b7c9e1f02")
struct IPainter : IDispatch {
    virtual HRESULT put_Colour(LONG colour) = 0;
    virtual HRESULT get_Colour(LONG* colour) = 0;
    virtual HRESULT StrokeElsewhere() = 0; // fires OnStroke on a thread of its own
};

EVENTS_ID(_IPainterEvents, "3c5f8a10-6d1b-4a7e-9d55-0a2b7c9e1f03")
struct _IPainterEvents : IDispatch {};
inline constexpr DISPID strokeEvent = 1; // OnStroke(thread that fires)
