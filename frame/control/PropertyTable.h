// The plain properties of a control: numbers, colours, switches and enumerations that it stores itself and
// hands to its view while there is one. A property is one line in the class and one row in the table:
//
//     PROPERTY_ACCESSORS(Zoom, LONG, DISPID_MY_ZOOM)
//
//     const CPropertyTable<CMy> CMy::m_properties({}, {
//         {DISPID_MY_ZOOM, "Zoom", Stored<&CMy::m_lZoom>,
//          [](CMy& c, LONG zoom) { c.m_pView->SetZoom(zoom); },
//          [](CMy& c) -> LONG { return c.m_pView->GetZoom(); }, "Zoom", "lZoom"},
//     });
//
// The control has `logName`, `logChannel` and `bool HasView() const`. A put does not ask listeners for
// permission and does not mark the control as modified.
#pragma once

#include "frame/control/NamedTraceScope.h"
#include "platform/atl/Control.h"
#include "platform/mfc/App.h"

#include <algorithm>
#include <vector>

#define PROPERTY_READER(Name, Type, dispid)                                                                  \
    HRESULT get_##Name(Type* pVal) override { return m_properties.Get(*this, dispid, pVal); }
#define PROPERTY_ACCESSORS(Name, Type, dispid)                                                               \
    PROPERTY_READER(Name, Type, dispid)                                                                      \
    HRESULT put_##Name(Type newVal) override { return m_properties.Put(*this, dispid, LONG(newVal)); }

constexpr VARIANT_BOOL ToVariantBool(BOOL value) { return value ? VARIANT_TRUE : VARIANT_FALSE; }

// ---- where a value is stored ------------------------------------------------------------------------------

// Values are passed as LONG, whatever their type; a VARIANT_BOOL is sign-extended.
template <class Control>
struct CPropertyField {
    LONG (*read)(Control& control) = nullptr;
    void (*write)(Control& control, LONG value) = nullptr;
    bool bFlag = false; // a BOOL, which the log shows as 1 or 0
};

template <bool bFlag, auto member, size_t... index>
struct CStoredIn {
    template <class Control>
    static auto& In(Control& control) {
        if constexpr (sizeof...(index) == 0)
            return control.*member;
        else
            return (control.*member)[(index + ...)];
    }
    template <class Control>
    operator CPropertyField<Control>() const {
        return {[](Control& control) {
                    return bFlag ? LONG(ToVariantBool(BOOL(In(control)))) : LONG(In(control));
                },
                [](Control& control, LONG value) {
                    using Value = std::remove_reference_t<decltype(In(control))>;
                    In(control) = Value(bFlag ? value == VARIANT_TRUE : value);
                },
                bFlag};
    }
};

// Stored unchanged in a member or, with an index, in an element of it.
template <auto member, size_t... index>
inline constexpr CStoredIn<false, member, index...> Stored;
// A VARIANT_BOOL stored in a BOOL, which only VARIANT_TRUE sets.
template <auto member, size_t... index>
inline constexpr CStoredIn<true, member, index...> StoredFlag;

// Not stored: only the view has the value, and without a view it reads as `otherwise`.
template <class Control, LONG otherwise = 0>
inline constexpr CPropertyField<Control> NotStored{[](Control&) { return otherwise; }, [](Control&, LONG) {}};

// ---- rows -------------------------------------------------------------------------------------------------

enum PropertyOptions : UINT {
    PROPERTY_SKIP_UNCHANGED = 1, // a put calls the getter first, and stops if the value is the same
    PROPERTY_SILENT = 2,         // a put notifies no listener
    PROPERTY_NEEDS_VIEW = 4,     // a put without a view returns S_FALSE
};

template <class Control>
struct CProperty {
    DISPID id;
    const char* name;
    CPropertyField<Control> field; // none: read-only, and without a view 0 with S_FALSE
    // Both run only while there is a view: after a put has stored the value, and before a get reads it.
    void (*apply)(Control& control, LONG value) = nullptr;
    LONG (*refresh)(Control& control) = nullptr;
    const char* argument = nullptr; // in the entry lines of the log; none: "newVal" and "pVal"
    const char* label = nullptr;    // in the line with the value that a get returns; none: no such line
    UINT options = 0;
    const char* errorArgument = nullptr; // if the error line uses another name than `argument`; "": none
    const char* getterName = nullptr;    // if the log spells `name` differently for a get
};

// Rules that apply to all properties of a control.
struct CPropertyRules {
    HRESULT nullPointerResult = E_POINTER;
    bool bErrorNamesArgument = false; // "Zoom parameter is invalid!" instead of "invalid parameter!"
    LogToken valueLevel = LogToken::Detail;
    UINT options = 0;
};

// The log lines of one accessor. Their texts are put together only while the log is on.
class CAccessorTrace {
public:
    CAccessorTrace(CLogName control, const char* prefix, const char* property)
        : m_scope(control, prefix, property) {}

    void EnterPut(const char* argument, LONG value) const;
    void EnterGet(const char* argument, const void* place) const;
    void InvalidPointer(const char* argument) const; // null for the general text
    void Value(LogToken level, const char* label, LONG value) const;
    HRESULT Return(HRESULT result) const { return m_scope.LogReturn(result); }

private:
    const CNamedTraceScope m_scope;
};

// For methods with a scope of their own: writes the same error line as the accessors, and returns `result`.
HRESULT RefuseArgument(const CTraceScope& scope, HRESULT result, const char* argument = nullptr);

// ---- the table --------------------------------------------------------------------------------------------

template <class Control>
class CPropertyTable {
public:
    using Row = CProperty<Control>;

    CPropertyTable(const CPropertyRules& rules, std::vector<Row> rows)
        : m_rules(rules), m_rows(std::move(rows)) {}

    template <class T>
    HRESULT Get(Control& control, DISPID id, T* pVal) const {
        LONG value = 0;
        const HRESULT result = Get(control, Find(id), pVal, value);
        if (pVal)
            *pVal = T(value);
        return result;
    }

    HRESULT Put(Control& control, DISPID id, LONG value) const {
        AFX_MANAGE_STATE(AfxGetStaticModuleState())
        const Row& row = Find(id);
        const UINT options = row.options | m_rules.options;
        const CAccessorTrace trace({Control::logName, Control::logChannel}, ".put_", row.name);
        trace.EnterPut(row.argument, value);
        if (LONG former = 0; (options & PROPERTY_SKIP_UNCHANGED) &&
                             SUCCEEDED(Get(control, row, &former, former)) && former == value)
            return trace.Return(S_OK);

        const CComPtr<IUnknown> hold(control.GetUnknown()); // applying the value may call the host
        const bool bHasView = control.HasView();
        row.field.write(control, value);
        if (bHasView && row.apply)
            row.apply(control, value);
        if (!(options & PROPERTY_SILENT))
            CFirePropNotifyEvent::FireOnChanged(hold, id);
        return trace.Return(!bHasView && (options & PROPERTY_NEEDS_VIEW) ? S_FALSE : S_OK);
    }

    // Takes all values from a new view.
    void RefreshAll(Control& control) const {
        for (const Row& row : m_rows)
            if (LONG value = 0; row.refresh)
                Get(control, row, &value, value);
    }

    // Puts the stored values once more, so that a new view and the listeners learn them.
    void PutAgain(Control& control, std::initializer_list<DISPID> ids) const {
        for (const DISPID id : ids)
            Put(control, id, Find(id).field.read(control));
    }
    void PutAllAgain(Control& control) const {
        for (const Row& row : m_rows)
            if (row.field.read)
                Put(control, row.id, row.field.read(control));
    }

private:
    const Row& Find(DISPID id) const {
        return m_rows.at(size_t(std::ranges::find(m_rows, id, &Row::id) - m_rows.begin()));
    }

    HRESULT Get(Control& control, const Row& row, const void* place, LONG& value) const {
        AFX_MANAGE_STATE(AfxGetStaticModuleState())
        const CAccessorTrace trace({Control::logName, Control::logChannel}, ".get_",
                                   row.getterName ? row.getterName : row.name);
        trace.EnterGet(row.argument, place);
        if (!place) {
            const char* const named = row.errorArgument ? row.errorArgument : row.argument;
            trace.InvalidPointer(m_rules.bErrorNamesArgument && named && *named ? named : nullptr);
            return trace.Return(m_rules.nullPointerResult);
        }
        const bool bLive = row.refresh && control.HasView();
        value = bLive ? row.refresh(control) : row.field.read ? row.field.read(control) : 0;
        if (bLive && row.field.write)
            row.field.write(control, value);
        trace.Value(m_rules.valueLevel, row.label, row.field.bFlag ? value != 0 : value);
        return trace.Return(bLive || row.field.read ? S_OK : S_FALSE);
    }

    const CPropertyRules m_rules;
    const std::vector<Row> m_rows;
};
