/*
 * Stores each row of the lower half from its first used column to the diagonal, row after row, and
 * solves equations with it. Reset lays out the room, At fills it, Factorize overwrites it with the
 * factor, and Solve can then run for many right-hand sides.
 */
#include "Physics/Kit/KitSkylineMatrix.h"
#include <algorithm>
#include <cmath>
#include <numeric>

namespace PLOQ {
void KitSkylineMatrix::Reset(const std::vector<int>& firstColumns) {
    first = firstColumns;
    starts.resize(first.size());
    std::size_t size = 0;
    for (std::size_t row = 0; row < first.size(); ++row) {
        starts[row] = size;
        // First columns 0, 0, 1 give rows of 1, 2 and 2 values, starting at 0, 1 and 3.
        size += row - first[row] + 1;
    }
    values.assign(size, 0);
}

// Cholesky: the matrix is L times its transpose. L needs no more room than the matrix.
void KitSkylineMatrix::Factorize() {
    const int size = static_cast<int>(first.size());
    for (int row = 0; row < size; ++row) {
        double* const own = &At(row, first[row]) - first[row];
        for (int column = first[row]; column <= row; ++column) {
            const double* const other = &At(column, first[column]) - first[column];
            // Left of this column one of the two rows is 0 and adds nothing.
            const int from = std::max(first[row], first[column]);
            const double sum = std::inner_product(own + from, own + column, other + from, 0.0);
            if (column < row)
                own[column] = (own[column] - sum) / other[column];
            else
                own[row] = std::sqrt(std::max(own[row] - sum, 1e-300));
        }
    }
}

void KitSkylineMatrix::Solve(std::vector<double>& right) const {
    const int size = static_cast<int>(first.size());
    double* const x = right.data();
    // Often only a few rows ask for something. What comes before them stays 0 in the first half.
    int begin = 0;
    while (begin < size && x[begin] == 0)
        ++begin;
    for (int row = begin; row < size; ++row) {
        const double* const own = &values[starts[row]] - first[row];
        const int from = std::max(first[row], begin);
        x[row] = (x[row] - std::inner_product(own + from, own + row, x + from, 0.0)) / own[row];
    }
    for (int row = size - 1; row >= 0; --row) {
        if (x[row] == 0)
            continue;
        const double* const own = &values[starts[row]] - first[row];
        // Final now, as all later rows have taken off their shares; next its own share goes off
        // the earlier ones.
        const double value = x[row] /= own[row];
        for (int column = first[row]; column < row; ++column)
            x[column] -= own[column] * value;
    }
}
}
