// How the image viewer control tells its host what happens in its view. Each event goes first to automation
// clients, which may live on other threads, and then to listeners with the control's own interface. A
// listener may release the control.
#pragma once

#include "controls/imageviewer/IvcTypes.h"
#include "frame/control/MarshalledConnectionPoint.h"

// Passes what happens in the view to two connection points, one for automation clients and one for
// sinks that implement IIvcEvents. The Fire_ methods turn their parameters into the event's
// argument list and hand it to Tell, or to Ask when a listener may answer. Both helpers send the
// event by DISPID with variants first, then call the matching member function on the sinks of the
// second point. The DISPID and the member pointer in a Fire_ method must therefore name the same
// event.
template <class T>
class CProxyIIvcEvents : public CMarshalledConnectionPoint<T, &DIID__IIvcEvents>,
                         public IConnectionPointImpl<T, &IID_IIvcEvents> {
public:
    void Fire_MouseButtonDown(LONG button, LPARAM point) {
        // The point is packed like a mouse message's LPARAM, x in the low word and y in the high
        // one: 0x00140064 gives x 100 and y 20.
        Tell(1, &IIvcEvents::MouseButtonDown, button, LOWORD(point), HIWORD(point));
    }
    void Fire_MouseButtonUp(LONG button, LPARAM point) {
        Tell(2, &IIvcEvents::MouseButtonUp, button, LOWORD(point), HIWORD(point));
    }
    void Fire_MouseMovedTo(LPARAM point) { Tell(3, &IIvcEvents::MouseMovedTo, LOWORD(point), HIWORD(point)); }
    void Fire_ReorderingFinished() { Tell(4, &IIvcEvents::ReorderingFinished); }
    void Fire_ActiveZoneChanged(LONG zone) { Tell(9, &IIvcEvents::ActiveZoneChanged, zone); }
    void Fire_BeforeZonesChanged() { Tell(10, &IIvcEvents::BeforeZonesChanged); }
    void Fire_AfterZonesChanged(LONG zone, LONG change) {
        Tell(11, &IIvcEvents::AfterZonesChanged, zone, change);
    }

    // These return TRUE when a listener draws instead of the control.
    BOOL Fire_BeforeCustomPaint(const RECT& part, OLE_HANDLE dc) {
        // Listeners get a corner and a size, not two corners: left 10, top 20, right 110, bottom
        // 70 goes out as 10, 20, 100, 50.
        return Ask(5, &IIvcEvents::BeforeCustomPaint, part.left, part.top, part.right - part.left,
                   part.bottom - part.top, dc);
    }
    void Fire_AfterCustomPaint(const RECT& part, OLE_HANDLE dc) {
        Tell(6, &IIvcEvents::AfterCustomPaint, part.left, part.top, part.right - part.left,
             part.bottom - part.top, dc);
    }
    BOOL Fire_BeforeZoneCustomDrawing(LONG zone, const VARIANT& rects, VARIANT_BOOL active,
                                      VARIANT_BOOL selected, OLE_HANDLE dc) {
        return Ask(7, &IIvcEvents::BeforeZoneCustomDrawing, zone, rects, active, selected, dc);
    }
    void Fire_AfterZoneCustomDrawing(LONG zone, const VARIANT& rects, VARIANT_BOOL active,
                                     VARIANT_BOOL selected, OLE_HANDLE dc) {
        Tell(8, &IIvcEvents::AfterZoneCustomDrawing, zone, rects, active, selected, dc);
    }

    bool HasListeners() const {
        return CProxy_IIvcEvents::m_vec.GetSize() > 0 || CustomPoint::m_vec.GetSize() > 0;
    }

private:
    using CProxy_IIvcEvents = CMarshalledConnectionPoint<T, &DIID__IIvcEvents>;
    using CustomPoint = IConnectionPointImpl<T, &IID_IIvcEvents>;

    static CComVariant Argument(LONG value) { return value; }
    static CComVariant Argument(OLE_HANDLE value) { return LONG(value); }
    // VARIANT_BOOL is a short, so without the explicit type the variant would hold a VT_I2 number
    // and not a Boolean.
    static CComVariant Argument(VARIANT_BOOL value) { return {value, VT_BOOL}; }
    static CComVariant Argument(const VARIANT& value) { return value; }

    // The argument types are deduced from the member pointer alone. type_identity_t keeps the
    // values out of the deduction, so the WORDs of a mouse position convert to the method's
    // parameter types and don't clash with them.
    template <class... Arguments>
    void Tell(DISPID id, HRESULT (IIvcEvents::*event)(Arguments...),
              std::type_identity_t<Arguments>... arguments) {
        CProxy_IIvcEvents::Fire(id, {Argument(arguments)...});
        ForEachSink<IIvcEvents>(CustomPoint::m_vec, [&](IIvcEvents& sink) { (sink.*event)(arguments...); });
    }
    // Automation clients share one answer, and all are called. The other listeners are called until one says
    // yes.
    template <class Event, class... Arguments>
    BOOL Ask(DISPID id, Event event, Arguments... arguments) {
        VARIANT_BOOL cancel = VARIANT_FALSE;
        // The answer travels by reference: the variant points at the local cancel, where
        // automation clients write straight into it.
        VARIANT reference{};
        reference.vt = VT_BOOL | VT_BYREF;
        reference.pboolVal = &cancel;
        CProxy_IIvcEvents::Fire(id, {Argument(arguments)..., Argument(reference)});
        // Only VARIANT_TRUE, which is -1, counts as yes. A client that writes 1 has not taken over
        // the drawing.
        if (cancel == VARIANT_TRUE)
            return TRUE;
        // An automation client may have left another value, such as 1, so the sinks start again
        // from a plain no.
        cancel = VARIANT_FALSE;
        ForEachSink<IIvcEvents>(CustomPoint::m_vec, [&](IIvcEvents& sink) {
            if (cancel != VARIANT_TRUE)
                (sink.*event)(arguments..., &cancel);
        });
        return cancel == VARIANT_TRUE;
    }
};
