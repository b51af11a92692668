#include "Platform/Desktop.h"
#include "Support/Figure.h"

// A measuring program that opens windows leaves the desktop as the program does.
int main(int count, char** arguments) {
    const int result = Bench::MeasureAll(count, arguments);
    PLOQ::Desktop::Disconnect();
    return result;
}
