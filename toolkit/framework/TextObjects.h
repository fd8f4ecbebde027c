// The framework's small objects that lead to the text engine.
#pragma once

#include "toolkit/framework/Document.h"
#include "toolkit/store/PageText.h"

namespace HM {

CComPtr<IEngineObject> makeEngineObject(_LS_OBJID id);
// The object implements ICharacterObject; null for an index outside the text.
CComPtr<IUnknown> makeCharacter(const store::PageText& text, int index);

} // namespace HM
