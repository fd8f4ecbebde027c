// The end of a program while work goes on beside its first thread. That work uses static objects, of ours and
// of libraries, which go soon after the end of main.
#pragma once

namespace toolkit {

// Made before such work begins, and kept until it is done: the program's end waits for that.
class BeforeEnd {
public:
    BeforeEnd();
    ~BeforeEnd();
    BeforeEnd(const BeforeEnd&) = delete;
    BeforeEnd& operator=(const BeforeEnd&) = delete;

    bool isOver() const; // the program waits, so the work should give up

private:
    const bool isLate; // made by a static object at its own end, which waits for the work itself
};

} // namespace toolkit
