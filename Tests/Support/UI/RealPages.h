#pragma once
#include "Foundation/String.h"
#include "Support/TemporaryFolder.h"
#include <functional>

namespace PLOQ {
class ControlDriver;

// Pages for the real engine. While it lives, a temporary folder stands for the program's, so what lies in its "HTML" is
// the program's own.
class RealPages {
public:
    // Tests are skipped without it.
    static bool HasEngine();

    explicit RealPages(ControlDriver& user);
    ~RealPages();

    // A page of that colour whose top 100 pixels are a link. Answers its native name.
    String Write(const char* name, const std::string& color, const std::string& link, const std::string& more = "");
    // False when it doesn't come true within a minute.
    bool WaitFor(const std::function<bool()>& condition);
    // In the window, as 0xrrggbb.
    unsigned GetColorAt(int x, int y);
    // Waits for it at (490, 390): of a page at (100, 100), that is in the second strip of its picture.
    bool Turns(unsigned color);

private:
    ControlDriver& driver;
    const TemporaryFolder pageFolder;
};
}
