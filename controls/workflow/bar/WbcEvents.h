// The connection point for IWbcEvents.
#pragma once

#include "controls/workflow/bar/WbcTypes.h"
#include "frame/control/Sinks.h"

template <class T>
class CProxyIWbcEvents : public IConnectionPointImpl<T, &IID_IWbcEvents> {
public:
    void Fire_AdviseSize(LONG width, LONG height) { Fire(&IWbcEvents::AdviseSize, width, height); }
    void Fire_QueryCloseDoc() { Fire(&IWbcEvents::QueryCloseDoc); }
    void Fire_QueryCloseApp() { Fire(&IWbcEvents::QueryCloseApp); }
    void Fire_QueryCloseMachine() { Fire(&IWbcEvents::QueryCloseMachine); }
    bool Fire_QueryDocument() { // false: the host keeps its pages
        bool agreed = true;
        // The answers are gathered without stopping, so a refusal doesn't keep later sinks from
        // being asked. Only E_ABORT refuses: a sink that returns E_NOTIMPL agrees, and so does a
        // host without sinks.
        ForEachSink<IWbcEvents>(this->m_vec,
                                [&](IWbcEvents& sink) { agreed &= sink.QueryDocument() != E_ABORT; });
        return agreed;
    }

private:
    // The sinks' results are dropped, so an event sent this way can't be refused.
    void Fire(auto event, auto... arguments) {
        ForEachSink<IWbcEvents>(this->m_vec, [&](IWbcEvents& sink) { (sink.*event)(arguments...); });
    }
};
