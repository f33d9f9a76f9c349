#pragma once

// What an operation answers: 0 when it succeeded, -1 when it failed, or a code of its own that its interface names.
// The compiler refuses a call whose answer nobody looks at; where it doesn't matter the caller says so with (void).
class [[nodiscard]] ResultCode {
public:
    constexpr ResultCode(int code) : m_code(code) { }
    constexpr operator int() const { return m_code; }

private:
    int m_code;
};
