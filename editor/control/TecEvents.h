// How the text editor control tells its host what happens in the editor. Each event goes first to automation
// clients, which may live on other threads, and then to listeners with the control's own interface. A
// listener may let go of the control.
#pragma once

#include "editor/control/TecTypes.h"
#include "frame/control/MarshalledConnectionPoint.h"

template <class T>
class CProxyITecEvents : public CMarshalledConnectionPoint<T, &DIID__ITecEvents>,
                         public IConnectionPointImpl<T, &IID_ITecEvents> {
public:
    void Fire_SelChange() { Tell(1, &ITecEvents::SelChange); }
    void Fire_CharacterProperties(const VARIANT& record) {
        Tell(2, &ITecEvents::CharacterProperties, record);
    }
    void Fire_PopupRect() { Tell(3, &ITecEvents::PopupRect); }
    void Fire_TrainingDataChange() { Tell(4, &ITecEvents::TrainingDataChange); }
    void Fire_UserDictRequired() { Tell(5, &ITecEvents::UserDictRequired); }

    bool HasListeners() const { return HasSinks(ScriptPoint::m_vec) || HasSinks(CustomPoint::m_vec); }

private:
    using ScriptPoint = CMarshalledConnectionPoint<T, &DIID__ITecEvents>;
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
