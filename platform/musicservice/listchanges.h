#pragma once

#include <algorithm>
#include <map>
#include <vector>

namespace velmo::music {

/// The steps that lead from one list to another: first the removal, then the moves, then the additions.
struct ListChanges {
    struct Move {
        int from, to;
        /// Where the item stands in the end.
        int finalPosition;
    };
    struct Run {
        int position, count;
    };

    template <class T>
    ListChanges(const std::vector<T> &before, const std::vector<T> &after) : origins(after.size(), -1)
    {
        std::multimap<T, int> unmatched;
        for (int i = 0; i < int(after.size()); ++i)
            unmatched.emplace(after[i], i);

        // The final positions of those that stay.
        std::vector<int> order;
        for (int i = 0; i < int(before.size()); ++i) {
            const auto match = unmatched.lower_bound(before[i]);
            if (match == unmatched.end() || match->first != before[i]) {
                removed.push_back(i);
                continue;
            }
            origins[match->second] = i;
            order.push_back(match->second);
            unmatched.erase(match);
        }

        for (auto place = order.begin(); place != order.end(); ++place) {
            const auto next = std::min_element(place, order.end());
            if (next != place)
                moves.push_back({int(next - order.begin()), int(place - order.begin()), *next});
            std::rotate(place, next, next + 1);
        }

        for (int i = 0; i < int(after.size()); ++i) {
            if (origins[i] >= 0)
                continue;
            if (i == 0 || origins[i - 1] >= 0)
                added.push_back({i, 0});
            ++added.back().count;
        }
    }

    bool isEmpty() const { return removed.empty() && moves.empty() && added.empty(); }

    std::vector<int> removed;
    std::vector<Move> moves;
    std::vector<Run> added;
    /// For each item of the new list its old position, or -1.
    std::vector<int> origins;
};

} // namespace velmo::music
