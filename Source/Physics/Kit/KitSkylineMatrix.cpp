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
    for (int row = 0; row < size; ++row) {
        for (int column = first[row]; column < row; ++column)
            right[row] -= At(row, column) * right[column];
        right[row] /= At(row, row);
    }
    for (int row = size - 1; row >= 0; --row) {
        right[row] /= At(row, row);
        for (int column = first[row]; column < row; ++column)
            right[column] -= At(row, column) * right[row];
    }
}
}
