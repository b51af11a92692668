#pragma once
#include <vector>

namespace PLOQ {
// A symmetric, positive definite matrix whose rows hold something only near the diagonal. Solving takes a time that
// grows with the square of that width, and with the size itself only once.
class KitSkylineMatrix {
public:
    // `firstColumns` has, for each row, the first column that isn't 0; all of it is 0 at first.
    void Reset(const std::vector<int>& firstColumns);
    // Of the lower half: column <= row.
    double& At(int row, int column) { return values[starts[row] + column - first[row]]; }
    double At(int row, int column) const { return values[starts[row] + column - first[row]]; }

    // Splits the matrix into factors, in place.
    void Factorize();
    // `values` becomes the solution for these right-hand sides.
    void Solve(std::vector<double>& right) const;

private:
    std::vector<int> first;
    std::vector<std::size_t> starts;
    std::vector<double> values;
};
}
