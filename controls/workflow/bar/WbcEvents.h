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
    void Fire_QueryDocument() { Fire(&IWbcEvents::QueryDocument); }

private:
    void Fire(auto event, auto... arguments) {
        ForEachSink<IWbcEvents>(this->m_vec, [&](IWbcEvents& sink) { (sink.*event)(arguments...); });
    }
};
