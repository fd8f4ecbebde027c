// An X server of its own for a test, as long as this stands.
#pragma once

#include <csignal>
#include <cstdlib>
#include <string>

#include <sys/wait.h>
#include <unistd.h>

class Server {
public:
    explicit Server(int resolution = 96) {
        int ends[2];
        if (pipe(ends) != 0)
            return;
        if ((process = fork()) == 0) {
            // Otherwise it begins anew when its last client goes, and drops one that comes at that moment.
            execlp("Xvfb", "Xvfb", "-noreset", "-displayfd", std::to_string(ends[1]).c_str(), "-nolisten",
                   "tcp", "-dpi", std::to_string(resolution).c_str(), nullptr);
            _exit(1);
        }
        close(ends[1]);
        char number[16] = {};
        if (read(ends[0], number, sizeof number - 1) > 0)
            setenv("DISPLAY", (":" + std::to_string(std::atoi(number))).c_str(), 1);
        close(ends[0]);
    }
    ~Server() {
        if (process <= 0) // it never started
            return;
        kill(process, SIGTERM);
        waitpid(process, nullptr, 0);
    }

private:
    pid_t process = 0;
};
