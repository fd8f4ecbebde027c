// lumeric-scanner: SANE's drivers, in a process of their own. The ground starts it when a scanner is wanted
// first, and it ends with the connection that it has inherited, whatever a driver does.
#include "toolkit/host/ScannerMessages.h"
#include "toolkit/host/sane/SaneLibrary.h"
#include "toolkit/host/sane/SaneScanner.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <mutex>
#include <thread>

#include <fcntl.h>
#include <pthread.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

struct Request {
    ScannerMessage message{ScannerTask::LetGo};
    bool isLast = false; // the library has gone
};

// What the library asks for. It is heard on a thread of its own, while a driver is at work on the first one.
class Requests {
public:
    Requests(const ScannerConnection& library, milliseconds stopping, milliseconds closing)
        : library(library), stopping(stopping), closing(closing) {
        std::thread([this] { listen(); }).detach();
    }

    Request next() {
        std::unique_lock lock(mutex);
        changed.wait(lock, [&] { return !waiting.empty(); });
        Request request = std::move(waiting.front());
        waiting.pop_front();
        return request;
    }
    void served() {
        const std::lock_guard guard(mutex);
        --unserved;
        changed.notify_all();
    }
    bool isWanted() const { return wanted; } // what is at work

private:
    void listen() {
        for (;;) {
            Request request;
            const auto received = library.receive(request.message, -1);
            if (received == ScannerConnection::Received::Nothing)
                continue;
            request.isLast = received == ScannerConnection::Received::End;
            wanted = !request.isLast && request.message.task != ScannerTask::LetGo;
            add(std::move(request));
            if (!wanted)
                insist();
        }
    }
    void add(Request request) {
        const std::lock_guard guard(mutex);
        waiting.push_back(std::move(request));
        ++unserved;
        changed.notify_all();
    }

    // Between two pieces of a sheet the driver is asked to stop, and then closes the scanner, which is the
    // last request. One that hangs would keep its scanner from everybody.
    void insist() {
        constexpr milliseconds moment{1000};
        if (!isDownTo(1, moment))
            std::thread([this] {
                if (!wanted)
                    SaneScanner::cancelOpened();
            }).detach();
        if (!isDownTo(1, stopping) || !isDownTo(0, closing))
            kill(0, SIGKILL); // with all that the driver has started
    }
    bool isDownTo(int count, milliseconds patience) {
        std::unique_lock lock(mutex);
        return changed.wait_for(lock, patience, [&] { return unserved <= count; });
    }

    const ScannerConnection& library;
    const milliseconds stopping, closing; // as DriverPatience has them
    std::mutex mutex;
    std::condition_variable changed;
    std::deque<Request> waiting;
    int unserved = 0; // those that wait, and the one at work
    std::atomic<bool> wanted = true;
};

class Program {
public:
    Program(toolkit::Descriptor connection, milliseconds stopping, milliseconds closing)
        : library(std::move(connection)), requests(library, stopping, closing) {}

    [[noreturn]] void run() {
        for (;; requests.served()) {
            Request request = requests.next();
            if (request.isLast) {
                scanner.reset();
                scanners.rest();
                _exit(EXIT_SUCCESS); // what drivers would still do then is better left undone
            }
            serve(request.message);
        }
    }

private:
    void serve(ScannerMessage& request) {
        const ScannerTask task = request.task;
        const auto answer = [&](HRESULT result, auto&&... results) {
            ScannerMessage message(task);
            message << result;
            ((message << std::forward<decltype(results)>(results)), ...);
            library.send(message);
        };
        const auto goesOn = [this](int percent) { return tell(percent); };
        if (task == ScannerTask::LetGo) {
            scanner.reset();
            return answer(S_OK);
        }
        if (task == ScannerTask::Find)
            return answer(S_OK, scanners.find(goesOn));
        if (task == ScannerTask::Open) {
            FoundScanner wanted;
            request >> wanted;
            return answer(scanners.open(wanted, goesOn, scanner));
        }
        if (!scanner)
            return answer(SCAN_E_NOANSWER);
        if (task == ScannerTask::Tell) {
            ScanAbilities abilities;
            const HRESULT result = scanner->tell(abilities);
            answer(result, abilities);
        } else if (task == ScannerTask::Set) {
            ScanSettings settings;
            request >> settings;
            const HRESULT result = scanner->set(settings);
            answer(result, settings);
        } else if (task == ScannerTask::BeginSide) {
            answer(scanner->beginSide());
        } else if (task == ScannerTask::ReadSide) {
            ScannedSide side;
            const HRESULT result = scanner->readSide(side);
            answer(result, std::move(side));
        }
    }

    bool tell(int percent) {
        const Clock::time_point now = Clock::now();
        if (percent != latestPercent || now - latestSign > milliseconds(1000)) {
            library.send(ScannerMessage(ScannerTask::SignOfLife) << percent);
            latestPercent = percent;
            latestSign = now;
        }
        return requests.isWanted();
    }

    const ScannerConnection library;
    Requests requests;
    SaneLibrary scanners;
    std::unique_ptr<OpenScanner> scanner;
    int latestPercent = 0;
    Clock::time_point latestSign;
};

bool isConnection(int number) {
    int type = 0;
    socklen_t size = sizeof type;
    return getsockopt(number, SOL_SOCKET, SO_TYPE, &type, &size) == 0 && type == SOCK_SEQPACKET;
}

// Drivers print for developers. That must not mix with what the host's program prints for others.
void keepOutputApart() {
    const int nowhere = open("/dev/null", O_RDWR);
    dup2(nowhere, STDIN_FILENO);
    if (fcntl(STDERR_FILENO, F_GETFD) < 0)
        dup2(nowhere, STDERR_FILENO);
    dup2(STDERR_FILENO, STDOUT_FILENO);
}

// Some drivers read in a process of their own. They end it with a signal, which is held back here, and the
// library must not take it for this one.
void releaseDriversProcesses() {
    pthread_atfork(nullptr, nullptr, [] {
        close(scannerConnection);
        sigset_t none;
        sigemptyset(&none);
        sigprocmask(SIG_SETMASK, &none, nullptr);
    });
}

} // namespace

int main(int count, char** arguments) {
    if (count != 3 || !isConnection(scannerConnection)) {
        std::fputs("This program holds the drivers of scanners. Lumeric starts it when it needs them.\n",
                   stderr);
        return EXIT_FAILURE;
    }
    fcntl(scannerConnection, F_SETFD, FD_CLOEXEC);
    keepOutputApart();
    releaseDriversProcesses();
    const auto patience = [&](int argument) { return milliseconds(std::atoi(arguments[argument])); };
    Program(toolkit::Descriptor(scannerConnection), patience(1), patience(2)).run();
}
