/*
 * Counts the users of the text engine and its libraries, starting them for the first and stopping
 * them after the last. The lock is held throughout, so a second caller waits until the start has
 * finished.
 */
#include "editor/control/EditorServices.h"

#include "editor/view/controls/HLEUnicodeEdit.h"
#include "frame/control/LumericModule.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/kernel/Kernel.h"
#include "toolkit/support/StartUp.h"

#include <mutex>
#include <utility>

namespace {

std::mutex g_lock; // controls of several threads may come and go at once
int g_nUsers = 0;
void* g_pLocations = nullptr;

HRESULT Start() {
    if (!CHLEUnicodeEdit::InitRichEdit() || LLEInit() != 0)
        return E_FAIL;
    // A negative result is passed on as it is, since it also counts as a failed HRESULT; positive
    // ones are successes.
    if (const int result = krnInitPart(0, 0); result < 0)
        return result;
    const CString strFolder = GetLibraryFolder();
    if (strFolder.IsEmpty())
        return E_FAIL;
    g_pLocations = CreateDefaultLocationId();
    SetDefaultLocationW(strFolder + u"VESKO.INI", LOCATION_IMAGEBLOCK_INI, g_pLocations, false);
    if (const int result = L_InitVesko(g_pLocations); result < 0)
        return result;
    const int result = InitFormatter();
    return result < 0 ? result : S_OK;
}

// Each library accepts its stop without having been started.
void Stop() {
    FreeDefaultLocationId(std::exchange(g_pLocations, nullptr));
    QuitFormatter();
    L_QuitVesko();
    KernelQuitPart();
    LLEExit();
}

} // namespace

HRESULT AcquireEditorServices() {
    const std::lock_guard lock(g_lock);
    // The count rises even if Start fails, so the matching release still stops whatever had been
    // started.
    return ++g_nUsers == 1 ? Start() : S_OK;
}

void ReleaseEditorServices() {
    const std::lock_guard lock(g_lock);
    if (--g_nUsers == 0)
        Stop();
}
