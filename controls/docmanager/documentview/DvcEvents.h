// The events of the document view, each on the two connection points in its own order. The caller holds the
// control and the document, and not the control's lock.
#pragma once

#include "controls/docmanager/documentview/DvcTypes.h"
#include "frame/control/MarshalledConnectionPoint.h"
#include "toolkit/host/HostDocument.h"

template <class T>
using CProxy_IDvcEvents = CMarshalledConnectionPoint<T, &DIID__IDvcEvents>;
template <class T>
using CProxyIDvcEvents = IConnectionPointImpl<T, &IID_IDvcEvents>;

// The Fire_ methods reach custom sinks through FireCustom and, for the first three events,
// dispatch sinks through Fire. What a sink returns doesn't reach the caller.
template <class T>
class CDvcEvents : public CProxy_IDvcEvents<T>, public CProxyIDvcEvents<T> {
protected:
    void Fire_ActiveDocumentChanged(LONG lIndex, IDispatch* pDocument) {
        CProxy_IDvcEvents<T>::Fire(DISPID_DVC_ACTIVEDOCUMENTCHANGED,
                                   {CComVariant(lIndex), CComVariant(pDocument)});
        FireCustom(&IDvcEvents::ActiveDocumentChanged, lIndex, pDocument);
    }
    // Custom sinks hear first here, the reverse of the other two events that go to both. They get
    // `title` as it came, even null, while dispatch sinks get a string in either case.
    void Fire_DocumentTitleChanged(LONG lIndex, IDispatch* pDocument, BSTR title) {
        FireCustom(&IDvcEvents::DocumentTitleChanged, lIndex, pDocument, title);
        CProxy_IDvcEvents<T>::Fire(
            DISPID_DVC_DOCUMENTTITLECHANGED,
            {CComVariant(lIndex), CComVariant(pDocument), CComVariant(title ? title : u"")});
    }
    void Fire_CloseDocument(LONG lIndex, IDispatch* pDocument) {
        CProxy_IDvcEvents<T>::Fire(DISPID_DVC_CLOSEDOCUMENT, {CComVariant(lIndex), CComVariant(pDocument)});
        FireCustom(&IDvcEvents::CloseDocument, lIndex, pDocument);
    }
    // Nothing is fired for a document without a working file.
    void Fire_RegisterDocument(IHDocument& document) {
        // Goes to custom sinks only; dispatch sinks aren't told of working files.
        FireFileName(&IDvcEvents::RegisterDocument, document);
    }
    void Fire_UnregisterDocument(IHDocument& document) {
        FireFileName(&IDvcEvents::UnregisterDocument, document);
    }

private:
    // Arguments is deduced from both the method and the values, so the types must match exactly: a
    // CComBSTR, for example, has to be passed as its m_str.
    template <class... Arguments>
    void FireCustom(HRESULT (IDvcEvents::*event)(Arguments...), Arguments... arguments) {
        ForEachSink<IDvcEvents>(CProxyIDvcEvents<T>::m_vec,
                                [&](IDvcEvents& sink) { (sink.*event)(arguments...); });
    }
    // `name` owns the string and frees it on return, so a sink that needs it later must copy it.
    void FireFileName(HRESULT (IDvcEvents::*event)(BSTR), IHDocument& document) {
        if (CComBSTR name; SUCCEEDED(document.get_WorkingFileName(&name)))
            FireCustom(event, name.m_str);
    }
};
