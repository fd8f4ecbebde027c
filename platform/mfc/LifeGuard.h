// Keeps a window object from deleting itself while code still works with it.
//
// Any callback, sent message or modal loop may destroy the window. While a guard exists the window is
// destroyed, but PostNcDestroy is put off until the last guard ends. The same holds for the objects of the
// windows that it was created in, so a bar or control that is a member of its frame or dialog stays valid as
// well.
//
// Every message runs under a guard. Code that reaches the object in another way (a COM method, a drag
// callback) makes its own, and after each call out asks IsAlive, or checks m_hWnd.
#pragma once

#include <memory>

class CWnd;

namespace platform {

// The state of one window's association with its object. Used on the window's thread only.
struct WindowLife {
    CWnd* object;                       // null once the object is deleted or has taken another window
    std::shared_ptr<WindowLife> holder; // of the nearest window around it that has an object
    int guards = 0;
    bool windowEnded = false;
};

} // namespace platform

class CLifeGuard {
public:
    explicit CLifeGuard(
        const CWnd* window); // does nothing for null, or for an object that never had a window
    ~CLifeGuard();
    CLifeGuard(const CLifeGuard&) = delete;
    CLifeGuard& operator=(const CLifeGuard&) = delete;

    // Whether the object still has its window. Safe to call even after the object's owner has deleted it.
    bool IsAlive() const { return m_life && m_life->object && !m_life->windowEnded; }

private:
    const std::shared_ptr<platform::WindowLife> m_life;
};
