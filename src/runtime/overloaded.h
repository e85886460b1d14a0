#pragma once

/// One function for each alternative of a variant: std::visit(Overloaded{[](int) {}, [](QString) {}}, value).
template<class... F>
struct Overloaded : F...
{
    using F::operator()...;
};
template<class... F>
Overloaded(F...) -> Overloaded<F...>; // for compilers that don't deduce it themselves
