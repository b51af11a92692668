#include "Support/Figure.h"
#include "Support/RunningProgram.h"
#include <QElapsedTimer>
#include <algorithm>

using namespace PLOQ;

FIGURE("From the command to the drawn house", AtMost(2000, "ms")) {
    double best = 1e9;
    for (int run = 0; run < 3; ++run) {
        QElapsedTimer timer;
        timer.start();
        RunningProgram program({});
        if (!program.WaitForPicture().isNull())
            best = std::min<double>(best, timer.elapsed());
        program.Close();
    }
    return best;
}
