#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

/// Owns one reference to something that counts its references through addReference() and
/// release(). Scripts rely on an object ending the moment its last reference goes.
template<class T>
class Shared
{
public:
    constexpr Shared() = default;
    constexpr Shared(std::nullptr_t) { }
    explicit Shared(T *object) : m_object(object)
    {
        if (m_object)
            m_object->addReference();
    }
    Shared(const Shared &other) : Shared(other.m_object) { }
    Shared(Shared &&other) noexcept : m_object(std::exchange(other.m_object, nullptr)) { }
    template<class U>
        requires std::is_convertible_v<U *, T *>
    Shared(const Shared<U> &other) : Shared(static_cast<T *>(other.get()))
    {
    }
    ~Shared()
    {
        if (m_object)
            m_object->release();
    }

    Shared &operator=(Shared other) noexcept
    {
        std::swap(m_object, other.m_object);
        return *this;
    }

    T *get() const { return m_object; }
    T *operator->() const { return m_object; }
    T &operator*() const { return *m_object; }
    explicit operator bool() const { return m_object; }
    bool operator==(const Shared &) const = default;

private:
    T *m_object = nullptr;
};

template<class T, class... Arguments>
Shared<T> makeShared(Arguments &&...arguments)
{
    return Shared<T>(new T(std::forward<Arguments>(arguments)...));
}
