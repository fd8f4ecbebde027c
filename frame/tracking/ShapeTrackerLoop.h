// What all dragging with a shape tracker has in common: a modal loop that follows the pointer, scrolls the
// view as long as the pointer is outside, and shows feedback by inverting pixels, so that drawing it again
// erases it.
#pragma once

#include "frame/tracking/HLEShapeTracker.h"

class CHLEShapeTracker::Loop {
public:
    Loop(CHLEShapeTracker& tracker, CScrollView* view);
    virtual ~Loop();
    Loop(const Loop&) = delete;
    Loop& operator=(const Loop&) = delete;

    void Run(); // until a handler returns false or the capture is lost
    void OnTrackerGone() { m_pTracker = nullptr; }

protected:
    virtual void DrawFeedback() = 0;
    virtual void OnMove(CPoint client) = 0; // while no feedback is on the screen
    virtual bool OnButton(const MSG& message) = 0;
    virtual bool OnKey(const MSG& message) = 0; // pressed or released

    bool IsAlive() const { return m_pTracker && ::IsWindow(m_hWnd); }
    void ShowFeedback(bool show);
    bool PassOn(const MSG& message); // to its window, which may paint, or destroy the view and the tracker
    CPoint ScrollTowards(CPoint client); // returns the logical point
    CPoint ToLogical(CPoint client);

    CHLEShapeTracker* m_pTracker;
    CScrollView* const m_pView;
    const HWND m_hWnd;
    CClientDC m_dc;

private:
    bool OnMessage(const MSG& message);
    void MoveTo(CPoint client);
    void FollowPointer();

    const int m_nSaved;
    const UINT_PTR m_nTimer; // keeps scrolling while the pointer is still
    bool m_bShown = false;
    bool m_bScrolled = false;
};
