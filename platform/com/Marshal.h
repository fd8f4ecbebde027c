// Passing an event sink to other threads of this process. Marshalling puts it into a stream, from which any
// thread may take it any number of times: its own thread gets the object itself, others a proxy whose Invoke
// runs on the object's thread and waits for the result.
#pragma once

#include "platform/com/Streams.h"

inline constexpr HRESULT RPC_E_DISCONNECTED = HRESULT(0x80010108); // the object's thread has ended
inline constexpr HRESULT RPC_E_WRONG_THREAD = HRESULT(0x8001010E);

// The object must implement `iid`; otherwise its QueryInterface error is returned.
HRESULT AtlMarshalPtrInProc(IUnknown* object, const IID& iid, IStream** stream);
// On other threads than the object's only dispatch interfaces are available; others give E_NOINTERFACE.
// Streams that were not made by the function above are refused.
HRESULT AtlUnmarshalPtr(IStream* stream, const IID& iid, IUnknown** object);
// Releases the object and the stream.
HRESULT AtlFreeMarshalStream(IStream* stream);
