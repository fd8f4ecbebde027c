// A driver for SANE whose scanners do what drivers must not, "hangs" for ever, "crashes" after two sheets or
// "stays" when it is closed, or what only some do: "forks" for reading, "parks" its lamp when it is closed.
#include <sane/sane.h>

#include <algorithm>
#include <csignal>
#include <string>

#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr SANE_Parameters format{SANE_FRAME_GRAY, SANE_TRUE, 2, 2, 2, 8};
std::string opened;
int sheets = 0, bytesLeft = 0;
pid_t reader = 0;

} // namespace

// SANE looks for them by the name that the test gives this file.
#define DRIVER(function) sane_wilful_##function

extern "C" {

SANE_Status DRIVER(init)(SANE_Int* version, SANE_Auth_Callback) {
    *version = SANE_VERSION_CODE(1, 0, 0);
    return SANE_STATUS_GOOD;
}
void DRIVER(exit)() {}
SANE_Status DRIVER(get_devices)(const SANE_Device*** list, SANE_Bool) {
    static const SANE_Device* none = nullptr;
    *list = &none;
    return SANE_STATUS_GOOD;
}
SANE_Status DRIVER(open)(SANE_String_Const name, SANE_Handle* handle) {
    opened = name;
    *handle = &opened;
    return SANE_STATUS_GOOD;
}
void DRIVER(close)(SANE_Handle) {
    if (opened == "parks")
        sleep(2);
    while (opened == "stays")
        pause();
}
const SANE_Option_Descriptor* DRIVER(get_option_descriptor)(SANE_Handle, SANE_Int) { return nullptr; }
SANE_Status DRIVER(control_option)(SANE_Handle, SANE_Int, SANE_Action, void*, SANE_Int*) {
    return SANE_STATUS_INVAL;
}
SANE_Status DRIVER(get_parameters)(SANE_Handle, SANE_Parameters* told) {
    *told = format;
    return SANE_STATUS_GOOD;
}
SANE_Status DRIVER(start)(SANE_Handle) {
    while (opened == "hangs")
        pause();
    const pid_t driver = getpid();
    if (opened == "forks" && (reader = fork()) == 0) {
        while (getppid() == driver)
            usleep(10000);
        _exit(0);
    }
    if (++sheets > 2)
        _exit(1);
    bytesLeft = format.bytes_per_line * format.lines;
    return SANE_STATUS_GOOD;
}
SANE_Status DRIVER(read)(SANE_Handle, SANE_Byte* bytes, SANE_Int most, SANE_Int* length) {
    *length = std::min(most, bytesLeft);
    std::fill_n(bytes, *length, SANE_Byte(0));
    bytesLeft -= *length;
    return *length ? SANE_STATUS_GOOD : SANE_STATUS_EOF;
}
void DRIVER(cancel)(SANE_Handle) {
    if (reader) {
        kill(reader, SIGTERM);
        waitpid(reader, nullptr, 0);
    }
    reader = 0;
}
SANE_Status DRIVER(set_io_mode)(SANE_Handle, SANE_Bool) { return SANE_STATUS_UNSUPPORTED; }
SANE_Status DRIVER(get_select_fd)(SANE_Handle, SANE_Int*) { return SANE_STATUS_UNSUPPORTED; }
}
