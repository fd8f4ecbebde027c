// The rows that type tables are written in. Only files that hold tables include this one:
//
//     INTERFACE_TABLE(IPainter, "IPainter Interface") = {
//         METHOD(20, Attach, "Attaches a document", in(VT_UNKNOWN, u"Document")),
//         METHOD(23, GetState, "Whether it can run", in(VT_I4, u"Command"), out(VT_BOOL, u"Enabled")),
//         PROPERTY(51, Zoom, "The size of a page in percent", VT_I4),
//         READ_ONLY(52, PageCount, "How many pages there are", VT_I4),
//         PROPERTY(70, Buttons, "What a group shows", arrayOf<VISBUTTON>, in(VT_I4, u"Group")),
//     };
//     EVENTS_TABLE(_IPainterEvents, "_IPainterEvents Interface") = {
//         EVENT(1, OnZoom, "Fired after the size has changed", in(VT_I4, u"Percent")),
//     };
//     ENUM_TABLE(PAINTMODE, "How to paint") = {VALUE(PM_FAST, "Fast"), HIDDEN_VALUE(PM_DEBUG, "Framed")};
//     RECORD_TABLE(VISBUTTON, "Button struct") = {FIELD(ButtonID, VT_I4), FIELD(Enabled, VT_BOOL)};
//     CLASS_TABLE(Painter, "Painter Control", DEFAULT_INTERFACE(IPainter), DEFAULT_SOURCE(_IPainterEvents))
//     TYPE_LIST(GetPainterTypes, PAINTMODE, VISBUTTON, IPainter, _IPainterEvents, Painter)
//
// METHOD calls the member function of that name, PROPERTY put_… and get_…, each with its indexes first. Types
// are written out, since VARIANT_BOOL and SHORT are one type to the compiler; rows that don't fit their
// functions don't compile. A parameter that the function declares as an enumeration is described as that one;
// an EVENT, which has no function, says `enumOf<PAINTMODE>`. Tables stand outside any namespace.
#pragma once

#include "platform/com/TypeTable.h"

namespace platform {

template <class T>
inline constexpr ValueType arrayOf{VARTYPE(VT_ARRAY | VT_RECORD), &__uuidof(T)};

template <class T>
inline constexpr ValueType enumOf{VT_I4, nullptr, &__uuidof(T)};

constexpr Parameter in(ValueType type, const char16_t* name = u"") { return {name, type, Way::In}; }
constexpr Parameter out(ValueType type, const char16_t* name = u"") { return {name, type, Way::Out}; }
constexpr Parameter inout(ValueType type, const char16_t* name = u"") { return {name, type, Way::InOut}; }
constexpr Parameter result(ValueType type, const char16_t* name = u"") { return {name, type, Way::Result}; }

// Deliberately not constexpr: a wrong row calls one of these, and the compiler's error shows its name.
void theRowHasAnotherNumberOfParametersThanItsFunction();
void aTypeInTheRowDoesNotFitItsFunction();

// Texts, arrays and objects are pointers passed as values; a pointer to anything else is an output parameter.
template <class T>
struct Place : std::false_type {
    using Value = T;
};
template <class T>
requires(std::is_arithmetic_v<T> && !std::is_same_v<T, char16_t>) || std::is_enum_v<T> ||
    std::is_pointer_v<T> || std::is_same_v<T, VARIANT> struct Place<T*> : std::true_type {
    using Value = T;
};

// A record is passed by its address.
template <class T>
concept Record = std::is_class_v<T> && !std::is_base_of_v<IUnknown, T> && requires {
    __uuidof(T);
};

template <class T>
constexpr bool fits(VARTYPE type) {
    if constexpr (std::is_same_v<T, VARIANT>)
        return type == VT_VARIANT;
    else if constexpr (std::is_pointer_v<T>) {
        using Target = std::remove_cv_t<std::remove_pointer_t<T>>;
        if constexpr (std::is_same_v<Target, char16_t>)
            return type == VT_BSTR;
        else if constexpr (std::is_same_v<Target, SAFEARRAY>)
            return (type & VT_ARRAY) != 0;
        else if constexpr (Record<Target>)
            return type == VT_RECORD;
        else
            return type == VT_UNKNOWN || type == VT_DISPATCH;
    } else if constexpr (std::is_floating_point_v<T>)
        return sizeof(T) == 4 ? type == VT_R4 : type == VT_R8 || type == VT_DATE;
    else
        switch (sizeof(T)) {
        case 1:
            return type == VT_I1 || type == VT_UI1;
        case 2:
            return type == VT_I2 || type == VT_UI2 || type == VT_BOOL;
        case 4:
            return type == VT_I4 || type == VT_UI4 || type == VT_INT || type == VT_UINT || type == VT_ERROR;
        default:
            return type == VT_I8 || type == VT_UI8;
        }
}

template <class T>
constexpr void check(Parameter& parameter) {
    using Value = typename Place<T>::Value;
    if (!fits<Value>(parameter.type.type) || Place<T>::value != (parameter.way != Way::In))
        aTypeInTheRowDoesNotFitItsFunction();
    if constexpr (std::is_enum_v<Value> && requires { __uuidof(Value); })
        parameter.type.enumeration = &__uuidof(Value);
    if constexpr (std::is_pointer_v<Value>) {
        using Target = std::remove_pointer_t<Value>;
        if constexpr (Record<Target>)
            parameter.type.record = &__uuidof(Target);
        else if constexpr (requires { __uuidof(Target); } && !std::is_same_v<Target, IUnknown> &&
                           !std::is_same_v<Target, IDispatch>)
            parameter.wanted = &__uuidof(Target);
    }
}

template <class T>
T argument(VARIANT& value) {
    using Value = typename Place<T>::Value;
    void* const place = std::is_same_v<Value, VARIANT> ? static_cast<void*>(&value) : &value.llVal;
    if constexpr (Place<T>::value)
        return static_cast<T>(place);
    else
        return *static_cast<T*>(place);
}

template <auto function>
struct Caller;
template <class Class, class... Arguments, HRESULT (Class::*function)(Arguments...)>
struct Caller<function> {
    static HRESULT call(void* object, VARIANT* values) {
        return call(object, values, std::index_sequence_for<Arguments...>());
    }
    template <size_t... index>
    static HRESULT call(void* object, VARIANT* values, std::index_sequence<index...>) {
        return (static_cast<Class*>(object)->*function)(argument<Arguments>(values[index])...);
    }
    static constexpr void check(Member& member) {
        if (member.count != sizeof...(Arguments))
            theRowHasAnotherNumberOfParametersThanItsFunction();
        int index = 0;
        (platform::check<Arguments>(member.parameters[index++]), ...);
    }
};

template <class... Parameters>
constexpr Member member(DISPID id, const char16_t* name, const char16_t* help, Parameters... parameters) {
    static_assert(sizeof...(Parameters) <= Member::limit);
    return {id, name, help, int(sizeof...(Parameters)), {parameters...}};
}

template <auto function>
consteval Member method(Member member) {
    Caller<function>::check(member);
    member.method = Caller<function>::call;
    return member;
}

// A property that can't be read.
template <auto function>
consteval Member putOnly(Member member) {
    Caller<function>::check(member);
    member.put = Caller<function>::call;
    return member;
}

// The value's type is given first but becomes the last parameter: an output of the getter, an input of the
// setter.
template <auto get, auto put, class... Parameters>
consteval Member property(DISPID id, const char16_t* name, const char16_t* help, ValueType type,
                          Parameters... indexes) {
    Member row = member(id, name, help, indexes..., in(type, name));
    if constexpr (put != nullptr) {
        Caller<put>::check(row);
        row.put = Caller<put>::call;
    }
    row.parameters[row.count - 1].way = Way::Result;
    Caller<get>::check(row);
    row.get = Caller<get>::call;
    return row;
}

template <class T>
consteval VARTYPE checkedField(VARTYPE type) {
    if (!fits<T>(type))
        aTypeInTheRowDoesNotFitItsFunction();
    return type;
}

template <class... Types>
TypeList typeList() {
    return {&typeTable<Types>()...};
}

// The scope in which the rows of a type are written, so that they need no prefix.
template <class T>
struct Rows {
    using Described = T;
    static const std::initializer_list<Member> members;
    static const std::initializer_list<Constant> constants;
    static const std::initializer_list<Field> fields;
};

} // namespace platform

// Defines the table, and begins the definition of its rows.
#define TYPE_TABLE(Name, about, Sort, Row, rows, ...)                                                        \
    template <>                                                                                              \
    const std::initializer_list<platform::Row> platform::Rows<Name>::rows;                                   \
    template <>                                                                                              \
    const platform::Type& platform::typeTable<Name>() {                                                      \
        static const Type table{.kind = Type::Kind::Sort,                                                    \
                                .guid = __uuidof(Name),                                                      \
                                .name = u"" #Name,                                                           \
                                .help = u"" about,                                                           \
                                .rows = Rows<Name>::rows __VA_OPT__(, ) __VA_ARGS__};                        \
        return table;                                                                                        \
    }                                                                                                        \
    template <>                                                                                              \
    constinit const std::initializer_list<platform::Row> platform::Rows<Name>::rows

#define INTERFACE_TABLE(Name, help) TYPE_TABLE(Name, help, Interface, Member, members)
#define METHOD(id, Name, help, ...)                                                                          \
    method<&Described::Name>(member(id, u"" #Name, u"" help __VA_OPT__(, ) __VA_ARGS__))
#define PROPERTY(id, Name, help, ...)                                                                        \
    property<&Described::get_##Name, &Described::put_##Name>(id, u"" #Name, u"" help, __VA_ARGS__)
#define READ_ONLY(id, Name, help, ...)                                                                       \
    property<&Described::get_##Name, nullptr>(id, u"" #Name, u"" help, __VA_ARGS__)

#define EVENTS_TABLE(Name, help)   TYPE_TABLE(Name, help, Events, Member, members)
#define EVENT(id, Name, help, ...) member(id, u"" #Name, u"" help __VA_OPT__(, ) __VA_ARGS__)

#define ENUM_TABLE(Name, help) TYPE_TABLE(Name, help, Enumeration, Constant, constants)
#define VALUE(Name, help)                                                                                    \
    Constant { u"" #Name, int32_t(Name), u"" help, false }
#define HIDDEN_VALUE(Name, help)                                                                             \
    Constant { u"" #Name, int32_t(Name), u"" help, true }

#define RECORD_TABLE(Name, help) TYPE_TABLE(Name, help, Record, Field, fields, .size = sizeof(Name))
#define FIELD(Name, type)                                                                                    \
    Field { u"" #Name, checkedField<decltype(Described::Name)>(type), offsetof(Described, Name) }

#define CLASS_TABLE(Name, about, ...)                                                                        \
    template <>                                                                                              \
    const platform::Type& platform::typeTable<Name>() {                                                      \
        static const std::vector<Implemented> interfaces{__VA_ARGS__};                                       \
        static const Type table{.kind = Type::Kind::Class,                                                   \
                                .guid = __uuidof(Name),                                                      \
                                .name = u"" #Name,                                                           \
                                .help = u"" about,                                                           \
                                .interfaces = interfaces};                                                   \
        return table;                                                                                        \
    }
#define DEFAULT_INTERFACE(Name)                                                                              \
    Implemented { &__uuidof(Name), IMPLTYPEFLAG_FDEFAULT }
#define OTHER_INTERFACE(Name)                                                                                \
    Implemented { &__uuidof(Name), 0 }
#define DEFAULT_SOURCE(Name)                                                                                 \
    Implemented { &__uuidof(Name), IMPLTYPEFLAG_FDEFAULT | IMPLTYPEFLAG_FSOURCE }
#define OTHER_SOURCE(Name)                                                                                   \
    Implemented { &__uuidof(Name), IMPLTYPEFLAG_FSOURCE }

// After the tables that it names.
#define TYPE_LIST(Function, ...)                                                                             \
    platform::TypeList Function() { return platform::typeList<__VA_ARGS__>(); }
