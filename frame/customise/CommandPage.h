// The page for a control's tool bar or its menu: the same page over different properties of the control.
#pragma once

#include "frame/control/TraceScope.h"
#include "frame/customise/PropsCommand.h"

// Connects the page with a control through four pointers to accessors, which a derived class
// passes to the constructor and which then stay fixed. Each override writes a log line and calls
// the control through the matching pointer, and the accessor's HRESULT goes back unchanged. All
// four pointers must be set, while the log name may be left out. The group arrives as a plain
// number and is cast to the control's own Command type.
template <class Interface, class Command, const GUID* pCommands>
class CCommandPage : public CPropsCommand<Interface, pCommands> {
protected:
    struct CProperties {
        HRESULT (Interface::*getArray)(Command, SAFEARRAY**);
        HRESULT (Interface::*putArray)(Command, SAFEARRAY*);
        HRESULT (Interface::*getEnable)(VARIANT_BOOL*);
        HRESULT (Interface::*putEnable)(VARIANT_BOOL);
        CLogName log{}; // without a name the page writes no lines
    };
    CCommandPage(const CustomPageFacts& facts, const CProperties& properties)
        : CPropsCommand<Interface, pCommands>(facts), m_properties(properties) {}

    HRESULT GetArray(Interface* control, LONG group, SAFEARRAY** items) override {
        Log(".GetArray.");
        return (control->*m_properties.getArray)(Command(group), items);
    }
    HRESULT PutArray(Interface* control, LONG group, SAFEARRAY* items) override {
        Log(".PutArray.");
        return (control->*m_properties.putArray)(Command(group), items);
    }
    HRESULT GetEnable(Interface* control, VARIANT_BOOL* visible) override {
        Log(".GetEnable.");
        return (control->*m_properties.getEnable)(visible);
    }
    HRESULT PutEnable(Interface* control, VARIANT_BOOL visible) override {
        Log(".PutEnable.");
        return (control->*m_properties.putEnable)(visible);
    }

private:
    void Log(const char* function) const {
        // TRACE_MESSAGE takes its channel from the variable of this name, so don't rename it.
        const LogChannel traceChannel = m_properties.log.channel;
        if (m_properties.log.name)
            TRACE_MESSAGE(Detail, m_properties.log.name, function);
    }

    const CProperties m_properties;
};
