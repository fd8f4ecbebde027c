// The viewer's two connection points for its events. The answers start as VARIANT_TRUE, and the last sink
// that writes one decides.
#pragma once

#include "controls/workflow/viewer/WfvcTypes.h"
#include "frame/control/MarshalledConnectionPoint.h"

#include <algorithm>

template <class T>
class CProxy_IWfvcEvents : public CMarshalledConnectionPoint<T, &DIID__IWfvcEvents> {
public:
    template <class... Values>
    void TellDispatchSinks(DISPID id, Values... values) {
        this->Fire(id, {CComVariant(ULONG(values))...});
    }
    template <class... Values>
    VARIANT_BOOL AskDispatchSinks(DISPID id, Values... values) {
        std::vector<CComVariant> arguments{CComVariant(ULONG(values))...};
        // DISPPARAMS holds the last argument first: x, y, message, id is passed as id, message, y,
        // x. TellDispatchSinks does without this, as the control calls it with one value at most.
        std::ranges::reverse(arguments);
        DISPPARAMS parameters{arguments.data(), nullptr, UINT(arguments.size()), 0};
        CComVariant answer;
        this->Fire(id, &parameters, &answer);
        // A host without a handler leaves `answer` empty, and that counts as consent; so does an
        // answer that is not a VT_BOOL.
        return answer.vt == VT_BOOL ? answer.boolVal : VARIANT_TRUE;
    }
};

template <class T>
class CProxyIWfvcEvents : public IConnectionPointImpl<T, &IID_IWfvcEvents> {
public:
    template <class Event, class... Values>
    void CallCustomSinks(Event event, Values... values) {
        ForEachSink<IWfvcEvents>(this->m_vec, [&](IWfvcEvents& sink) { (sink.*event)(values...); });
    }
};
