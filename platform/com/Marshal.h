// Passing an event sink to other threads of this process. Marshalling puts it into a stream, from which any
// thread may take it any number of times: its own thread gets the object itself, others a stand-in whose
// Invoke runs on the object's thread and waits for the answer.
#pragma once

#include "platform/com/Streams.h"

inline constexpr HRESULT RPC_E_DISCONNECTED = HRESULT(0x80010108); // the object's thread has ended
inline constexpr HRESULT RPC_E_WRONG_THREAD = HRESULT(0x8001010E);

// The object must answer for `iid` here already; a refusal is the result.
HRESULT AtlMarshalPtrInProc(IUnknown* object, const IID& iid, IStream** stream);
// Off the object's thread only dispatch interfaces can be had; others are E_NOINTERFACE. Any other stream
// than one from above is refused.
HRESULT AtlUnmarshalPtr(IStream* stream, const IID& iid, IUnknown** object);
// Lets go of the object and of the stream.
HRESULT AtlFreeMarshalStream(IStream* stream);
