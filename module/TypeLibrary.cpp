#include "module/TypeLibrary.h"

#include "controls/auxiliary/VisualHelp.h"
#include "controls/imageviewer/IvcTypes.h"
#include "controls/thumbnails/TvcTypes.h"
#include "frame/control/CmnVisual.h"
#include "frame/control/LibraryId.h"
#include "platform/com/TypeTable.h"

using platform::typeTable;

void RegisterTypeLibrary() {
    platform::registerTypes(LIBID_Lumeric, LUMERIC_TYPELIB_MAJOR, LUMERIC_TYPELIB_MINOR,
                            {
                                &typeTable<eUnitType>(),
                                &typeTable<ICmnVisual>(),
                                &typeTable<ICmnVisualUIHelper>(),
                                &typeTable<ICmnVisualUIHelperCallback>(),
                                &typeTable<IVisualDataObject>(),
                                &typeTable<RESOURCE_TYPE>(),
                                &typeTable<IResourceProvider>(),
                                &typeTable<VISBUTTON>(),
                                &typeTable<VISTOOLTIP>(),
                                &typeTable<TVCCOMMAND>(),
                                &typeTable<ITvc>(),
                                &typeTable<_ITvcEvents>(),
                                &typeTable<ITvcEvents>(),
                                &typeTable<Tvc>(),
                                &typeTable<TvcProps>(),
                                &typeTable<IVCTOOLBARBUTTON>(),
                                &typeTable<IVCSPECZOOMFACTORS>(),
                                &typeTable<IVCZONECHANGE>(),
                                &typeTable<DORVRECT>(),
                                &typeTable<IIvc>(),
                                &typeTable<_IIvcEvents>(),
                                &typeTable<IIvcEvents>(),
                                &typeTable<Ivc>(),
                                &typeTable<IvcPropsColor>(),
                                &typeTable<IvcPropsGeneral>(),
                                &typeTable<IvcPropsToolbar>(),
                                &typeTable<IvcPropsMenu>(),
                                &typeTable<IvcPropsTooltips>(),
                                &typeTable<IVisualHelp>(),
                                &typeTable<VisualHelp>(),
                            });
}

void ForgetTypeLibrary() { platform::forgetTypes(LIBID_Lumeric); }
