#pragma once

// Runs the demo program in a separate process and sends it script commands.

#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <utility>
#include <vector>

class RunningDemo {
public:
    explicit RunningDemo(std::vector<std::string> arguments) {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends)) return;
        const std::string path = std::filesystem::canonical("/proc/self/exe").parent_path() / "demo";
        process = fork();
        if (process == 0) {
            dup2(ends[1], STDIN_FILENO);
            dup2(ends[1], STDOUT_FILENO);
            arguments.insert(arguments.begin(), "demo");
            arguments.insert(arguments.end(), {"--script", "-"});
            std::vector<char*> list;
            for (std::string& argument : arguments) list.push_back(argument.data());
            list.push_back(nullptr);
            execv(path.c_str(), list.data());
            _exit(127);
        }
        close(ends[1]);
        connection = ends[0];
        answers = fdopen(dup(connection), "r");
    }
    ~RunningDemo() {
        Leave();
        if (answers) fclose(answers);
        if (connection >= 0) close(connection);
    }
    RunningDemo(const RunningDemo&) = delete;
    RunningDemo& operator=(const RunningDemo&) = delete;

    void Send(const std::string& commands) {
        (void)!send(connection, commands.data(), commands.size(), MSG_NOSIGNAL);
    }
    // Ends the program. Returns how many milliseconds that took.
    double Leave() {
        const auto start = std::chrono::steady_clock::now();
        Send("answer no\nquit\n");  // does not save what the measurement has changed
        if (process > 0) waitpid(std::exchange(process, -1), nullptr, 0);
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }
    int AskForShapes() {
        Send("get DemoDS ShapeCount\n");
        char line[64] = {};
        return answers && std::fgets(line, sizeof line, answers) ? std::atoi(line) : -1;
    }
    // Runs the commands. Returns how many milliseconds passed until the program was idle again.
    double Time(const std::string& commands) {
        const auto start = std::chrono::steady_clock::now();
        Send(commands + "wait 1\n");
        if (AskForShapes() < 0) {  // otherwise a program that has crashed would seem very fast
            std::printf("error: the demo program exited during the measurement\n");
            std::exit(1);
        }
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    }
    double GetMemory(const char* file, const std::string& key) const {  // in MiB; -1: not found
        std::ifstream in("/proc/" + std::to_string(process) + "/" + file);
        for (std::string line; std::getline(in, line);)
            if (line.starts_with(key)) return std::atof(line.c_str() + key.size()) / 1024;
        return -1;
    }

private:
    pid_t process = -1;
    int connection = -1;
    FILE* answers = nullptr;
};
