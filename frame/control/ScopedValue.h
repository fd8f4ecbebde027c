// Sets a variable until the end of the scope, then restores its previous value.
#pragma once

#include <type_traits>
#include <utility>

template <class T>
class CScopedValue {
public:
    CScopedValue(T& variable, std::type_identity_t<T> value)
        : m_variable(variable), m_former(std::exchange(variable, std::move(value))) {}
    ~CScopedValue() { m_variable = std::move(m_former); }
    CScopedValue(const CScopedValue&) = delete;
    CScopedValue& operator=(const CScopedValue&) = delete;

private:
    T& m_variable;
    T m_former;
};
