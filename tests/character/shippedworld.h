#pragma once

#include "testworld.h"

#include <random>

/// A new character with the data that ships, and nobody who answers questions.
struct ShippedWorld : TestWorld
{
    explicit ShippedWorld(void (*defineMore)(TestWorld &) = nullptr);

    int below(int count) { return int(random() % unsigned(count)); }
    clsItem &anyTrait() { return *character->Items.at(below(character->Items.count())); }

    /// One of the edits that change which traits and bonuses there are: 0 to 5 change the trait, others add one.
    static constexpr int edits = 8;
    void edit(clsItem &item, int which);

    std::mt19937 random{7};
};
