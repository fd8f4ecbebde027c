// One call by late binding, with random arguments of the types that the member's table gives.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/com/TypeTable.h"
#include "tests/random/Dice.h"
#include "tests/random/Journal.h"

#include <list>

// What the host keeps in the current folder.
namespace files {
inline constexpr WCHAR document[] = u"document.kwy", picture[] = u"picture.bmp", workflow[] = u"workflow.xwf",
                       zones[] = u"template.zon", dictionary[] = u"words.txt";
inline LPCWSTR ofType(RESOURCE_TYPE type) { return type == RES_TYPE_WORKFLOW ? workflow : zones; }
} // namespace files

class RandomCall {
public:
    // What makes sense as an argument for this control.
    struct Choices {
        HWND parent = nullptr;
        std::span<const CComPtr<IUnknown>> objects;
        const GUID* commands = nullptr;
    };

    RandomCall(Dice& dice, Journal& journal, const Choices& choices)
        : dice(dice), journal(journal), choices(choices) {}

    void make(IDispatch* object, const platform::Member& member);

private:
    VARIANT argumentFor(const platform::Parameter& parameter, platform::Way way);
    CComVariant value(const platform::ValueType& type);
    CComVariant records(REFGUID record, int count);
    LONG number();
    LONG constantOf(REFGUID enumeration);
    LONG chooseGroup();
    LONG command();
    LPCWSTR text();
    void describe(const CComVariant& argument);

    Dice& dice;
    Journal& journal;
    const Choices choices;
    std::span<const platform::Constant> group; // the commands of the group that this call is about
    std::list<CComVariant> owned;              // what the arguments refer to
};
