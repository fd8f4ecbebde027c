// How a control tells its host about status texts, help, tool tips and modal states: the connection point for
// ICmnVisualUIHelperCallback. Fire only on the control's own thread.
#pragma once

#include "frame/control/CmnVisual.h"
#include "frame/control/Sinks.h"

template <class T, class Base = IConnectionPointImpl<T, &IID_ICmnVisualUIHelperCallback>>
class CProxyICmnVisualUIHelperCallback : public Base {
public:
    void Fire_SetMessageString(BSTR text) {
        ForEachSink([&](auto& sink) { sink.SetMessageString(text); });
    }
    void Fire_SetHelp(VARIANT_BOOL context, LONG id) {
        ForEachSink([&](auto& sink) { sink.SetHelp(context, id); });
    }
    // The sinks share one text or flag: the last value written is the result.
    void Fire_SetToolTip(LONG id, BSTR* text) {
        ForEachSink([&](auto& sink) { sink.SetToolTip(id, text); });
    }
    void Fire_EnterModal(VARIANT_BOOL* cancel) {
        ForEachSink([&](auto& sink) { sink.EnterModal(cancel); });
    }
    void Fire_LeaveModal() {
        ForEachSink([](auto& sink) { sink.LeaveModal(); });
    }

private:
    template <class Call>
    void ForEachSink(Call&& call) {
        ::ForEachSink<ICmnVisualUIHelperCallback>(this->m_vec, call);
    }
};
