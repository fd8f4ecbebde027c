#include "platform/mfc/LifeGuard.h"

#include "platform/mfc/Wnd.h"

#include <utility>

CLifeGuard::CLifeGuard(const CWnd* window) : m_life(window ? window->m_life : nullptr) {
    for (platform::WindowLife* life = m_life.get(); life; life = life->holder.get())
        ++life->guards;
}

// From the inside out: the inner object may be a member of the outer one.
CLifeGuard::~CLifeGuard() {
    for (platform::WindowLife* life = m_life.get(); life; life = life->holder.get())
        if (--life->guards == 0 && life->windowEnded && life->object)
            std::exchange(life->object, nullptr)->PostNcDestroy();
}
