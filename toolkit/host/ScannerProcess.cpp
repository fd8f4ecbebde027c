#include "toolkit/host/ScannerProcess.h"

#include "platform/core/Files.h"
#include "platform/core/Thread.h"
#include "toolkit/support/OptionalLibrary.h"

#include <cerrno>
#include <csignal>
#include <thread>

#include <spawn.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <sys/wait.h>

namespace {

// A session that ends tells all its programs, but this one waits for the host, which may want to keep a
// sheet. A driver that writes to a scanner that has gone gets an error.
sigset_t heldSignals() {
    sigset_t held;
    sigemptyset(&held);
    for (const int each : {SIGHUP, SIGINT, SIGTERM, SIGPIPE})
        sigaddset(&held, each);
    return held;
}

// The program gets its end of the connection and the standard streams, but nothing else that the host has.
pid_t start(std::string program, const DriverPatience& patience, int connection) {
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_adddup2(&files, connection, scannerConnection);
    posix_spawn_file_actions_addclosefrom_np(&files, scannerConnection + 1);
    posix_spawn_file_actions_addchdir_np(&files, "/"); // SANE looks for its settings where it is started

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes,
                             POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETPGROUP);
    sigset_t all;
    sigfillset(&all);
    posix_spawnattr_setsigdefault(&attributes, &all);
    const sigset_t held = heldSignals();
    posix_spawnattr_setsigmask(&attributes, &held);

    std::string stopping = std::to_string(patience.stopping), closing = std::to_string(patience.closing);
    char* const arguments[] = {program.data(), stopping.data(), closing.data(), nullptr};
    pid_t id = 0;
    const int failure = posix_spawn(&id, program.c_str(), &files, &attributes, arguments, environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return failure ? 0 : id;
}

} // namespace

ScannerProcess::ScannerProcess(const DriverPatience& patience) : silence(patience.silence) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends) != 0)
        return;
    connection = ScannerConnection(toolkit::Descriptor(ends[0]));
    const toolkit::Descriptor other(ends[1]);
    const pid_t id = start(platform::nativePath(toolkit::besideGround(u"lumeric-scanner")), patience, *other);
    if (!id)
        return; // which closes the other end
    process = toolkit::Descriptor(int(syscall(SYS_pidfd_open, id, 0)));
    std::thread reaper([id] { // the host's own way to hear of its children stays as it is
        while (waitpid(id, nullptr, 0) < 0 && errno == EINTR) {
        }
    });
    reaper.detach();
}

void ScannerProcess::signal(int number) const {
    syscall(SYS_pidfd_send_signal, *process, number, nullptr, 0);
}

HRESULT ScannerProcess::awaitAnswer(ScannerTask task, const ScanGoesOn& goesOn,
                                    ScannerMessage& answer) const {
    constexpr int askAgain = 100; // milliseconds
    int percent = 0;
    for (DWORD latest = GetTickCount(); goesOn(percent);) {
        const auto received = connection.receive(answer, askAgain);
        if (received == ScannerConnection::Received::End)
            return SCAN_E_NOANSWER;
        if (received == ScannerConnection::Received::Message) {
            latest = GetTickCount();
        } else if (GetTickCount() - latest >= silence) {
            signal(SIGKILL);
            return SCAN_E_NOANSWER;
        } else {
            continue;
        }
        if (answer.task == ScannerTask::SignOfLife)
            answer >> percent;
        HRESULT result = SCAN_E_NOANSWER;
        if (answer.task == task) { // any other is about something that was given up
            answer >> result;
            return result;
        }
    }
    return E_ABORT;
}

void ScannerProcess::letGo() const {
    connection.send(ScannerMessage(ScannerTask::LetGo));
    signal(SIGCONT); // somebody may have stopped it
}

bool ScannerProcess::isReadyAgain(const ScanGoesOn& goesOn) const {
    ScannerMessage answer;
    return connection.isOpen() && awaitAnswer(ScannerTask::LetGo, goesOn, answer) != SCAN_E_NOANSWER;
}
