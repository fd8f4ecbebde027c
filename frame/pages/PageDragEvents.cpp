#include "frame/pages/PageDragEvents.h"

VARIANT_BOOL AskDispatchListeners(const FireDispatchEvent& fire, DISPID id,
                                  std::initializer_list<CComVariant> lastArgumentFirst, VARIANT_BOOL answer,
                                  ScriptAnswers accepted) {
    std::vector<CComVariant> arguments(lastArgumentFirst);
    DISPPARAMS parameters{arguments.data(), nullptr, UINT(arguments.size()), 0};
    const CComVariant untouched(answer, VT_I2);
    CComVariant result(untouched);
    fire(id, &parameters, &result);

    if (accepted == ScriptAnswers::BooleanOnly)
        return result.vt == VT_BOOL ? result.boolVal : answer;
    // Scripts refuse with values of many types; a listener that returns nothing leaves the result empty.
    if (result == untouched || result.vt == VT_EMPTY || result.vt == VT_NULL ||
        FAILED(result.ChangeType(VT_BOOL)))
        return answer;
    return result.boolVal;
}
