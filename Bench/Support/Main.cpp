/*
 * Measures the figures linked into the program; the exit code is MeasureAll's.
 */
#include "Support/Figure.h"

int main(int count, char** arguments) {
    return Bench::MeasureAll(count, arguments);
}
