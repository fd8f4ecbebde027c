// How a control asks its host for files, and tells it of those that were written: the connection point for
// IResourceProvider.
#pragma once

#include "frame/control/CmnVisual.h"
#include "frame/control/Sinks.h"

template <class T>
class CProxyIResourceProvider : public IConnectionPointImpl<T, &IID_IResourceProvider> {
public:
    void Fire_ResourceCreated(RESOURCE_TYPE type, const VARIANT& resource) {
        ForEachSink<IResourceProvider>(
            this->m_vec, [&](IResourceProvider& provider) { provider.ResourceCreated(type, resource); });
    }
    void Fire_ResourceChanged(RESOURCE_TYPE type, const VARIANT& resource) {
        ForEachSink<IResourceProvider>(
            this->m_vec, [&](IResourceProvider& provider) { provider.ResourceChanged(type, resource); });
    }
    // With several providers, the last one that responds wins.
    void Fire_GetResources(RESOURCE_TYPE type, CComVariant& resources) {
        ForEachSink<IResourceProvider>(this->m_vec, [&](IResourceProvider& provider) {
            CComVariant answer;
            provider.GetResources(type, &answer);
            if (answer.vt != VT_EMPTY)
                resources = std::move(answer);
        });
    }
};
