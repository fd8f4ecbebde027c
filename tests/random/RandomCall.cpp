/*
 * Calls one member of a control through IDispatch, with arguments drawn at random to fit its type
 * table. make() decides between writing and reading and builds the argument list; argumentFor()
 * fills each place by the parameter's name, direction and type, and leaves most values to value(),
 * which records() calls again for every field. The arguments point into `owned`, which has to
 * outlive the call. Parameters are filled in their declared order, so a Group that comes first
 * decides which commands the records after it are given.
 */
#include "tests/random/RandomCall.h"

#include <algorithm>
#include <climits>

using platform::Way;

namespace {

bool namesAWindow(std::u16string_view parameter) {
    return parameter.find(u"Parent") != parameter.npos || parameter == u"Handle";
}

bool isGroup(const platform::Constant& command) {
    return std::u16string_view(command.name).find(u"_GRP_") != std::u16string_view::npos;
}

} // namespace

void RandomCall::make(IDispatch* object, const platform::Member& member) {
    const bool puts = member.put && (!member.get || dice.percent(80));
    journal.detail((puts ? u"put " : member.get ? u"get " : u"") + std::u16string(member.name));

    std::vector<VARIANT> arguments;
    // A put passes each parameter as input, whatever direction the table gives; otherwise the
    // result is left out, since Invoke returns it separately. DISPPARAMS wants the last argument
    // first, hence the insertion at the front.
    for (const platform::Parameter& parameter : std::span(member.parameters, size_t(member.count)))
        if (const Way way = puts ? Way::In : parameter.way; way != Way::Result)
            arguments.insert(arguments.begin(), argumentFor(parameter, way));
    DISPID named = DISPID_PROPERTYPUT;
    // `puts` also serves as the number of named arguments: COM wants the new value of a property
    // to be named DISPID_PROPERTYPUT, while other calls name none.
    DISPPARAMS parameters{arguments.data(), &named, UINT(arguments.size()), puts};
    CComVariant result;
    object->Invoke(member.id, IID_NULL, 0,
                   puts ? DISPATCH_PROPERTYPUT : DISPATCH_METHOD | DISPATCH_PROPERTYGET, &parameters, &result,
                   nullptr, nullptr);
}

VARIANT RandomCall::argumentFor(const platform::Parameter& parameter, Way way) {
    CComVariant& argument = owned.emplace_back();
    if (namesAWindow(parameter.name))
        argument = CComVariant(LONG(reinterpret_cast<intptr_t>(choices.parent)));
    else if (parameter.name == std::u16string_view(u"Group") && choices.commands)
        argument = chooseGroup();
    else if (way != Way::Out)
        argument = value(parameter.type);
    describe(argument);

    // A plain copy that frees nothing: strings, arrays and objects still belong to `owned`, a
    // list, whose elements stay in place as more are added.
    VARIANT passed = argument;
    if (way != Way::In) {
        passed.vt = VT_BYREF | VT_VARIANT;
        passed.pvarVal = &argument;
    } else if (parameter.type.type == VT_RECORD) { // the one element of the array
        const CComPtr<IRecordInfo> info = platform::recordInfo(*parameter.type.record);
        // The VARIANT takes no reference of its own, so `owned` keeps the description alive.
        owned.emplace_back(static_cast<IUnknown*>(info));
        passed.vt = VT_RECORD;
        passed.pvRecord = argument.parray->pvData;
        passed.pRecInfo = info;
    }
    return passed;
}

CComVariant RandomCall::value(const platform::ValueType& type) {
    if (type.enumeration)
        return dice.percent(90) ? constantOf(*type.enumeration) : number();
    switch (type.type) {
    case VT_BOOL:
        return dice.percent(60);
    case VT_BSTR:
        return text();
    case VT_I2:
        // Narrowed without a check, so 100'000 arrives as -31072.
        return SHORT(number());
    case VT_UI4: // a colour
        return dice.oneOf<ULONG>({RGB(0, 0, 0), RGB(250, 240, 0), 0x80000005, 0x8000FFFF, 0xFFFFFFFF, 2});
    case VT_UNKNOWN:
    case VT_DISPATCH:
        return dice.among(choices.objects).p;
    case VT_RECORD:
        return records(*type.record, 1);
    case VT_ARRAY | VT_RECORD:
        return records(*type.record, dice.below(6));
    case VT_VARIANT:
        // None of these is VT_VARIANT again, so this goes one level deep.
        return value(dice.oneOf({VT_I4, VT_I4, VT_I4, VT_BSTR, VT_BOOL, VT_UNKNOWN, VT_R8, VT_EMPTY}));
    case VT_R8:
        return number() / 2.0;
    case VT_EMPTY:
        return {};
    default:
        return number();
    }
}

CComVariant RandomCall::records(REFGUID record, int count) {
    const CComPtr<IRecordInfo> info = platform::recordInfo(record);
    const platform::Type& table = *platform::findType(record);
    CComVariant array;
    array.vt = VT_ARRAY | VT_RECORD;
    array.parray = SafeArrayCreateVectorEx(VT_RECORD, 0, ULONG(count), info.p);
    for (int i = 0; i < count; ++i)
        for (const platform::Field& field : table.fields) {
            const bool isCommand = std::u16string_view(field.name) == u"ButtonID";
            CComVariant content = isCommand && choices.commands ? CComVariant(command()) : value(field.type);
            describe(content);
            info->PutField(INVOKE_PROPERTYPUT, static_cast<BYTE*>(array.parray->pvData) + i * table.size,
                           field.name, &content);
        }
    return array;
}

LONG RandomCall::number() {
    // One in ten is an extreme; of all numbers, 54% lie near zero and 36% below 600.
    if (dice.percent(10))
        return dice.oneOf({INT_MIN, INT_MAX, -100'000, 100'000, SHRT_MAX, -2});
    return dice.percent(60) ? dice.between(-1, 5) : dice.below(600);
}

LONG RandomCall::constantOf(REFGUID enumeration) {
    return dice.among(platform::findType(enumeration)->constants).value;
}

// In the enumeration, each group is followed by its commands.
LONG RandomCall::chooseGroup() {
    const auto all = platform::findType(*choices.commands)->constants;
    auto head = all.begin() + (dice.percent(30) ? 0 : dice.below(all.size()));
    // With constants G1, a, b, G2, c, landing on b walks back to G1 and leaves a and b as the
    // group. A group without commands stays empty, and command() then draws from the whole
    // enumeration.
    while (head != all.begin() && !isGroup(*head))
        --head;
    group = {head + 1, std::find_if(head + 1, all.end(), isGroup)};
    return dice.percent(95) ? head->value : number();
}

LONG RandomCall::command() {
    return !group.empty() && dice.percent(85) ? dice.among(group).value : constantOf(*choices.commands);
}

LPCWSTR RandomCall::text() {
    return dice.oneOf<LPCWSTR>({nullptr, u"", u"e", u"the", u"Arial", u"1-2,4",
                                u"two\r\nlines\tand \xD83D %s", u"new", files::document, files::picture,
                                files::workflow, files::workflow});
}

void RandomCall::describe(const CComVariant& argument) {
    CComVariant written;
    // Arrays and objects have no text form and are skipped; records() has described the fields one
    // by one.
    if (SUCCEEDED(VariantChangeType(&written, &argument, 0, VT_BSTR)))
        journal.detail(u'"' + std::u16string(platform::view(written.bstrVal)) + u'"');
}
