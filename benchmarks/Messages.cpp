// A message on its way through a window with three procedures, against three virtual calls.
#include "benchmarks/Ratio.h"

#include "platform/user/Message.h"
#include "platform/user/Procedure.h"
#include "platform/user/Window.h"

#include <memory>

namespace {

// The window has its class procedure and two Layers over it, the rival chain three Steps linked by
// next. Both give the same result: the end of the chain returns the value and the two links before
// it add 1 each, so 5 comes back as 7. The volatile variables keep the compiler from working out
// the chain beforehand or dropping the loops.
constexpr UINT number = WM_APP;
constexpr int repeats = 1000; // a single call is too short for the clock

struct Layer {
    platform::ProcedureLayer layer;

    // The pointer comes back to handle as self, so a Layer has to stay at its address while it is
    // entered.
    explicit Layer(HWND window) { layer.enter(window, handle, this); }
    static LRESULT handle(void* self, HWND, UINT message, WPARAM wParam, LPARAM lParam) {
        return static_cast<Layer*>(self)->layer.next(message, wParam, lParam) + 1;
    }
};

struct Step {
    Step* next = nullptr;
    virtual ~Step() = default;
    virtual LRESULT handle(WPARAM value) { return next ? next->handle(value) + 1 : LRESULT(value); }
};
struct OtherStep : Step {
    LRESULT handle(WPARAM value) override { return next ? next->handle(value) + 2 : LRESULT(value) + 1; }
};
// Which of the two it is, is known only when the program runs.
std::unique_ptr<Step> makeStep(int choice) {
    // With the choice of 0 used below, all three are plain Steps. OtherStep is there so that
    // handle stays a real virtual call.
    return choice > 1000 ? std::make_unique<OtherStep>() : std::make_unique<Step>();
}

volatile LRESULT result;

const Benchmark send([] {
    WNDCLASS description{};
    description.lpfnWndProc = [](HWND, UINT message, WPARAM wParam, LPARAM) -> LRESULT {
        // Any other answer than TRUE to WM_NCCREATE would make CreateWindow fail; a wParam of 0
        // would do just that.
        return message == WM_NCCREATE ? TRUE : LRESULT(wParam);
    };
    description.lpszClassName = u"Benchmark";
    RegisterClass(&description);
    const HWND window =
        CreateWindow(u"Benchmark", nullptr, WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
    const Layer middle(window), top(window);

    volatile int choice = 0;
    const auto first = makeStep(choice), second = makeStep(choice), third = makeStep(choice);
    first->next = second.get();
    second->next = third.get();

    ratio(
        "send", 60,
        [&] {
            for (int i = 0; i < repeats; ++i)
                result = SendMessage(window, number, WPARAM(i), 0);
        },
        [&] {
            // The pointer itself is volatile, so it is read again for each call.
            Step* volatile start = first.get();
            for (int i = 0; i < repeats; ++i)
                result = start->handle(WPARAM(i));
        });
    DestroyWindow(window);
});

} // namespace
