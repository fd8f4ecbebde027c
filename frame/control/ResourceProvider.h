// How a control tells its host about files that were written: the connection point for IResourceProvider.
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
};
