// Where each pair of signs stands in a text. Whoever looks for many other texts there tries only the places
// where one may begin.
#pragma once

#include <algorithm>
#include <map>
#include <vector>

namespace engine {

template <class Sign>
class SignPlaces {
public:
    void add(const Sign& sign, const Sign& next, int place) { places[sign][next].push_back(place); }

    // In ascending order.
    template <class IsFirst, class IsSecond>
    std::vector<int> of(const IsFirst& isFirst, const IsSecond& isSecond) const {
        std::vector<int> found;
        for (const auto& [first, pairs] : places)
            if (isFirst(first))
                for (const auto& [second, all] : pairs)
                    if (isSecond(second))
                        found.insert(found.end(), all.begin(), all.end());
        std::ranges::sort(found);
        return found;
    }

private:
    std::map<Sign, std::map<Sign, std::vector<int>>> places;
};

} // namespace engine
