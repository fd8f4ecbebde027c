// The window of a workflow view: mouse, keys and tips. The sink is notified of each click and key first and
// may refuse it; it may also destroy the window or replace the description, so nothing is kept across its
// calls.
#pragma once

#include "platform/widgets/Control.h"
#include "toolkit/framework/workflow/ViewLayout.h"

namespace HM {

class ViewWindow : public platform::Control {
public:
    static std::shared_ptr<ViewWindow> create(std::shared_ptr<ViewModel> model, HWND parent,
                                              const RECT& place, DWORD style, LONG id);
    ViewWindow(HWND window, std::shared_ptr<ViewModel> model) : Control(window), model(std::move(model)) {}

    ViewLayout currentLayout() const;
    void toggle(LONG item);
    void reveal(LONG item);
    void showTip(LONG item);
    void hideTip();

    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    void paint(HDC context) override;

    void mouseMoved(POINT point);
    void clicked(UINT message, POINT point);
    void stationClicked(LONG station, UINT message, POINT point);
    void objectClicked(LONG item, UINT message, POINT point);
    void keyPressed(UINT message, UINT key);
    void moveSelection(int stations, int rows);
    void scroll(LONG direction, std::optional<size_t> station);
    void wheelTurned(POINT point, int notches);
    void showTip(const std::u16string& text, POINT below);
    void showTipUnderMouse();

    const std::shared_ptr<ViewModel> model;
    WFVHitTest underMouse{};
    LONG pressedStation = 0; // by the left button
    HWND tip = nullptr;
    struct Drag {
        int startX, startWidth, station;
    };
    std::optional<Drag> drag; // of a gripper
};

} // namespace HM
