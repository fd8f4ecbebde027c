// A recursive lock, and the scope that holds it.
#pragma once

#include "platform/core/Thread.h"

#include <utility>

// Wraps a Win32 critical section, which one thread may enter repeatedly, and a scope object that
// remembers whether it holds the section, so its destructor leaves only what is still held.
class CCriticalSection {
public:
    CCriticalSection() { InitializeCriticalSection(&m_sect); }
    ~CCriticalSection() { DeleteCriticalSection(&m_sect); }
    CCriticalSection(const CCriticalSection&) = delete;
    CCriticalSection& operator=(const CCriticalSection&) = delete;

    BOOL Lock() { return EnterCriticalSection(&m_sect), TRUE; }
    BOOL Unlock() { return LeaveCriticalSection(&m_sect), TRUE; }

    CRITICAL_SECTION m_sect;
};

class CSingleLock {
public:
    explicit CSingleLock(CCriticalSection* section, BOOL lock = FALSE) : m_section(section) {
        if (lock)
            Lock();
    }
    ~CSingleLock() { Unlock(); }
    CSingleLock(const CSingleLock&) = delete;
    CSingleLock& operator=(const CSingleLock&) = delete;

    // A repeated call doesn't enter the section again, so one Unlock is enough.
    BOOL Lock() { return m_locked = m_locked || m_section->Lock(); }
    // Without a held lock this returns TRUE and doesn't touch the section.
    BOOL Unlock() { return !std::exchange(m_locked, false) || m_section->Unlock(); }

private:
    CCriticalSection* const m_section;
    bool m_locked = false;
};
