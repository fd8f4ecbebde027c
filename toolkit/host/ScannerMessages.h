// What the library and the program that drives scanners tell each other: a task with its values, signs of
// life, the answer. Neither side trusts the sizes that the other one names.
#pragma once

#include "toolkit/host/ScannerLibrary.h"

#include <type_traits>

enum class ScannerTask : LONG {
    SignOfLife, // with a percentage; while another task is at work
    Find,
    Open,
    Tell,
    Set,
    BeginSide,
    ReadSide,
    LetGo, // also of a task that is at work, which isn't answered then
};

class ScannerMessage {
public:
    explicit ScannerMessage(ScannerTask task = ScannerTask::SignOfLife) : task(task) { *this << task; }

    ScannerTask task;

    template <class Value>
    ScannerMessage& operator<<(const Value& value) {
        static_assert(std::is_trivially_copyable_v<Value> && !std::is_pointer_v<Value>);
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
        return *this;
    }
    ScannerMessage& operator<<(const std::string& text);
    ScannerMessage& operator<<(const FoundScanner& scanner);
    ScannerMessage& operator<<(const std::vector<FoundScanner>& scanners);
    ScannerMessage& operator<<(ScannedSide&& side);

    // In the same order. A value that is missing stays as it was.
    template <class Value>
    ScannerMessage& operator>>(Value& value) {
        static_assert(std::is_trivially_copyable_v<Value> && !std::is_pointer_v<Value>);
        if (const std::string_view part = take(sizeof value); !part.empty())
            part.copy(reinterpret_cast<char*>(&value), sizeof value);
        return *this;
    }
    ScannerMessage& operator>>(std::string& text);
    ScannerMessage& operator>>(FoundScanner& scanner);
    ScannerMessage& operator>>(std::vector<FoundScanner>& scanners);
    ScannerMessage& operator>>(ScannedSide& side);
    bool wasWhole() const { return !isShort && next == bytes.size(); } // once all has been taken

private:
    friend class ScannerConnection;
    std::string_view take(size_t size); // empty when there is less

    std::string bytes;
    SheetMemory rows; // of a side
    size_t next = 0;
    bool isShort = false;
};

inline constexpr int scannerConnection = 3; // the descriptor that the program finds

// One end of it. The other one may go at any time.
class ScannerConnection {
public:
    ScannerConnection() = default;
    explicit ScannerConnection(toolkit::Descriptor socket) : socket(std::move(socket)) {}

    bool send(const ScannerMessage& message) const;
    enum class Received { Message, Nothing, End };
    Received receive(ScannerMessage& message, int milliseconds) const; // negative: waits for ever
    bool isOpen() const;

private:
    toolkit::Descriptor socket;
};
