// Skins of the toolkit's own windows. A manifest paints a part of a control in one of its states; here none
// has a skin, so each reports that it painted nothing, and the control draws itself.
#pragma once

#include "platform/core/Types.h"

namespace SKIN {

class CItemManifest;

template <int itemCount>
class CManifest {
public:
    int Draw(HDC, const RECT&, UINT state, UINT, CItemManifest**) const { return 0; }
};

} // namespace SKIN

class CSkinnedTVC {
public:
    static inline const SKIN::CManifest<4> m_manifest;
};
class CSkinnedIVC {
public:
    static inline const SKIN::CManifest<4> m_manifest;
};
class CSkinnedTEC {
public:
    static inline const SKIN::CManifest<2> m_manifest;
};
class CSkinnedCharacterMap {
public:
    static inline const SKIN::CManifest<1> m_manifest;
};
