// Reading the parameters of a framework event.
#pragma once

#include "toolkit/framework/Events.h"

inline HM::IP<HM::IDSVar> EventValue(const HM::IP<HM::_IEvent>& event, const char* name) { // empty: missing
    HM::IP<HM::IDSVar> value;
    if (event)
        event->GetEventParam(name, value.Out());
    return value;
}
inline LONG EventLong(const HM::IP<HM::_IEvent>& event, const char* name, LONG otherwise) {
    if (const auto value = EventValue(event, name))
        value->GetLong(&otherwise);
    return otherwise;
}
template <class T>
HM::IP<T> ObjectOf(const HM::IP<HM::IDSVar>& value) { // empty: no value, or no T in it
    HM::IP<T> object;
    if (value)
        value->GetObject(object.Reset());
    if (FAILED(object.query()))
        object.Release();
    return object;
}
template <class T>
HM::IP<T> EventObject(const HM::IP<HM::_IEvent>& event, const char* name) {
    return ObjectOf<T>(EventValue(event, name));
}
