// Calls a method of an object that belongs to the host. During the call the host may detach or end the
// control, which then lets go of the object, so the call holds a reference of its own.
//
//     CallHost(m_spDocument, &IHDocument::GetPages, &pages)
//
// E_FAIL without an object. What was true of the control before may be false afterwards.
#pragma once

#include "frame/control/Platform.h"

template <class Interface, class... Parameters, class... Arguments>
HRESULT CallHost(const CComPtr<Interface> object, HRESULT (Interface::*method)(Parameters...),
                 const Arguments&... arguments) {
    return object ? (object.p->*method)(arguments...) : E_FAIL;
}
