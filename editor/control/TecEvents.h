// How the text editor control tells its host what happens in the editor. Each event goes first to automation
// clients, which may live on other threads, and then to listeners with the control's own interface. A
// listener may let go of the control.
#pragma once

#include "editor/control/TecTypes.h"
#include "frame/control/MarshalledConnectionPoint.h"

template <class T>
using CProxy_ITecEvents = CMarshalledConnectionPoint<T, &DIID__ITecEvents>;

template <class T>
class CProxyITecEvents : public CProxy_ITecEvents<T>, public IConnectionPointImpl<T, &IID_ITecEvents> {
public:
    void Fire_SelChange() { Tell(DISPID_TEC_SELCHANGE, &ITecEvents::SelChange); }
    void Fire_CharacterProperties(const VARIANT& record) {
        Tell(DISPID_TEC_CHARACTERPROPERTIES, &ITecEvents::CharacterProperties, record);
    }
    void Fire_PopupRect() { Tell(DISPID_TEC_POPUPRECT, &ITecEvents::PopupRect); }
    void Fire_TrainingDataChange() { Tell(DISPID_TEC_TRAININGDATACHANGE, &ITecEvents::TrainingDataChange); }
    void Fire_UserDictRequired() { Tell(DISPID_TEC_USERDICTREQUIRED, &ITecEvents::UserDictRequired); }

    bool HasListeners() const { return HasSinks(ScriptPoint::m_vec) || HasSinks(CustomPoint::m_vec); }

private:
    using ScriptPoint = CProxy_ITecEvents<T>;
    using CustomPoint = IConnectionPointImpl<T, &IID_ITecEvents>;

    // A sink that has left leaves an empty entry.
    static bool HasSinks(const CComDynamicUnkArray& sinks) {
        for (int i = 0; i < sinks.GetSize(); ++i)
            if (sinks.GetAt(i))
                return true;
        return false;
    }

    template <class Event, class... Arguments>
    void Tell(DISPID id, Event event, const Arguments&... arguments) {
        ScriptPoint::Fire(id, {CComVariant(arguments)...});
        ForEachSink<ITecEvents>(CustomPoint::m_vec, [&](ITecEvents& sink) { (sink.*event)(arguments...); });
    }
};
