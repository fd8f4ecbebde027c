// How a page view's control tells its host about drags and drops of pages, and asks whether they are allowed.
// Each event has two connection points: one for automation clients, which may live on other threads, and one
// for listeners with the control's own interface. All listeners share one answer, which begins as "yes".
#pragma once

#include "frame/control/MarshalledConnectionPoint.h"

#include <functional>

inline constexpr DISPID DISPID_ONDROPDONE = 1, DISPID_ONQUERYDRAGENABLED = 2, DISPID_ONQUERYDROPENABLED = 3;

// Which results of an automation client count as an answer.
enum class ScriptAnswers { AnyType, BooleanOnly };

// Returns `answer` as the listeners have left it.
using FireDispatchEvent = std::function<void(DISPID id, DISPPARAMS* parameters, VARIANT* result)>;
VARIANT_BOOL AskDispatchListeners(const FireDispatchEvent& fire, DISPID id,
                                  std::initializer_list<CComVariant> lastArgumentFirst, VARIANT_BOOL answer,
                                  ScriptAnswers accepted);

template <class T, class DispatchEvents, class CustomEvents, ScriptAnswers accepted = ScriptAnswers::AnyType>
class CPageDragEvents : public CMarshalledConnectionPoint<T, &__uuidof(DispatchEvents)>,
                        public IConnectionPointImpl<T, &__uuidof(CustomEvents)> {
public:
    void Fire_OnDropDone() {
        const CComPtr<IUnknown> hold = Hold();
        DISPPARAMS none{};
        DispatchPoint::Fire(DISPID_ONDROPDONE, &none, nullptr);
        ForEachCustomSink([](CustomEvents& sink) { sink.OnDropDone(); });
    }
    bool Fire_OnQueryDragEnabled(bool bPageMove) {
        const CComPtr<IUnknown> hold = Hold();
        const VARIANT_BOOL pageMove = bPageMove ? VARIANT_TRUE : VARIANT_FALSE;
        VARIANT_BOOL enable = VARIANT_TRUE;
        ForEachCustomSink([&](CustomEvents& sink) { sink.OnQueryDragEnabled(pageMove, &enable); });
        return Ask(DISPID_ONQUERYDRAGENABLED, {CComVariant(pageMove, VT_I2)}, enable) == VARIANT_TRUE;
    }
    bool Fire_OnQueryDropEnabled(IUnknown* srcDocument, bool bPageMove, LONG pageCount, LONG dropIndex) {
        const CComPtr<IUnknown> hold = Hold();
        const VARIANT_BOOL pageMove = bPageMove ? VARIANT_TRUE : VARIANT_FALSE;
        VARIANT_BOOL enable = VARIANT_TRUE;
        ForEachCustomSink([&](CustomEvents& sink) {
            sink.OnQueryDropEnabled(srcDocument, pageMove, pageCount, dropIndex, &enable);
        });
        const CComQIPtr<IDispatch> document(srcDocument);
        return Ask(DISPID_ONQUERYDROPENABLED,
                   {CComVariant(ULONG(dropIndex)), CComVariant(ULONG(pageCount)),
                    CComVariant(pageMove, VT_BOOL), CComVariant(document.p)},
                   enable) == VARIANT_TRUE;
    }

private:
    using DispatchPoint = CMarshalledConnectionPoint<T, &__uuidof(DispatchEvents)>;
    using CustomPoint = IConnectionPointImpl<T, &__uuidof(CustomEvents)>;

    // Keeps the control alive: the view fires outside any message of the control, and a listener may release
    // it.
    CComPtr<IUnknown> Hold() { return static_cast<T*>(this)->GetUnknown(); }
    template <class Call>
    void ForEachCustomSink(Call&& call) {
        ForEachSink<CustomEvents>(CustomPoint::m_vec, call);
    }
    VARIANT_BOOL Ask(DISPID id, std::initializer_list<CComVariant> arguments, VARIANT_BOOL answer) {
        return AskDispatchListeners([this](DISPID id, DISPPARAMS* parameters,
                                           VARIANT* result) { DispatchPoint::Fire(id, parameters, result); },
                                    id, arguments, answer, accepted);
    }
};
