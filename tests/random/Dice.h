// Random choices that a seed repeats, with any standard library.
#pragma once

#include <initializer_list>
#include <iterator>
#include <random>

class Dice {
public:
    explicit Dice(unsigned seed) : engine(seed) {}

    int below(size_t limit) { return limit ? int(engine() % limit) : 0; }
    int between(int least, int most) { return least + below(size_t(most - least + 1)); }
    bool percent(int chance) { return below(100) < chance; }

    template <class Range>
    auto& among(Range& range) {
        return *(std::begin(range) + below(std::size(range)));
    }
    template <class T>
    T oneOf(std::initializer_list<T> values) {
        return among(values);
    }
    // A row of a table, each as often as its `weight` says.
    template <class Table>
    auto& weighted(Table& table) {
        size_t total = 0;
        for (const auto& row : table)
            total += row.weight;
        auto row = std::begin(table);
        for (int left = below(total); left >= row->weight; ++row)
            left -= row->weight;
        return *row;
    }

private:
    std::mt19937 engine;
};
