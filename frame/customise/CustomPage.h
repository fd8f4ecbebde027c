// The base of the controls' property pages. One page class may serve several dialogs, so each instance has
// its own ids.
#pragma once

#include "platform/atl/Page.h"
#include "platform/com/TypeTable.h"
#include "platform/core/Machine.h"

struct CustomPageFacts {
    UINT dialog;
    UINT title;
    UINT helpFile;               // 0: none
    UINT about;                  // 0: none
    DWORD statusOnceApplied = 0; // PROPPAGESTATUS_x, reported to the frame
};

template <class Page, class Interface>
class CCustomPage : public CComObjectRootEx<CComSingleThreadModel>,
                    public IPropertyPageImpl<Page>,
                    public CDialogImpl<Page> {
public:
    BEGIN_COM_MAP(CCustomPage)
    COM_INTERFACE_ENTRY(IPropertyPage)
    END_COM_MAP()

    const UINT IDD;

    IUnknown* GetMessageOwner() override { return IsAlive() ? GetUnknown() : nullptr; }

protected:
    explicit CCustomPage(const CustomPageFacts& facts)
        : IDD(facts.dialog), m_dwStatusOnceApplied(facts.statusOnceApplied) {
        this->m_dwTitleID = facts.title;
        this->m_dwHelpFileID = facts.helpFile;
        this->m_dwDocStringID = facts.about;
    }

    // The first object that the page was given; null when that is no such control.
    CComPtr<Interface> GetControl() const {
        CComPtr<Interface> control;
        if (this->m_nObjects > 0 && this->m_ppUnk[0])
            this->m_ppUnk[0]->QueryInterface(__uuidof(Interface), reinterpret_cast<void**>(&control));
        return control;
    }

    // A property of that control, read through automation.
    HRESULT GetProperty(DISPID id, CComVariant& value) const {
        DISPPARAMS none{};
        return InvokeControl(id, DISPATCH_PROPERTYGET, none, &value);
    }
    HRESULT PutProperty(DISPID id, CComVariant value) const {
        DISPID name = DISPID_PROPERTYPUT;
        DISPPARAMS argument{&value, &name, 1, 1};
        return InvokeControl(id, DISPATCH_PROPERTYPUT, argument, nullptr);
    }

    void SetApplied() {
        if (!std::exchange(this->m_bDirty, FALSE))
            return;
        if (this->m_pPageSite)
            this->m_pPageSite->OnStatusChange(m_dwStatusOnceApplied);
    }

private:
    HRESULT InvokeControl(DISPID id, WORD kind, DISPPARAMS& arguments, VARIANT* result) const {
        const CComPtr<Interface> control = GetControl();
        return control ? control->Invoke(id, IID_NULL, LOCALE_USER_DEFAULT, kind, &arguments, result, nullptr,
                                         nullptr)
                       : E_NOINTERFACE;
    }

    const DWORD m_dwStatusOnceApplied;
};
