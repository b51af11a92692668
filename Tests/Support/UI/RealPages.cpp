/*
 * Shows pages written on the spot in the real page engine. The constructor links the engine into a
 * temporary folder and makes that the resource directory, Write puts pages there, and Turns polls
 * the drawn window through WaitFor until a colour appears. The driver must outlive this object,
 * which keeps a reference to it.
 */
#include "Support/UI/RealPages.h"
#include "Storage/StandardDirectories.h"
#include "Support/BuildFolder.h"
#include "Support/UI/ControlDriver.h"
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QImage>
#include <QTimer>
#include <fstream>

namespace PLOQ {
static const std::filesystem::path Engine = BUILD_FOLDER "/libWebPageEngine.so";

bool RealPages::HasEngine() {
    return std::filesystem::exists(Engine);
}

RealPages::RealPages(ControlDriver& user) : driver(user) {
    std::filesystem::create_symlink(Engine, pageFolder.GetPath() / Engine.filename());
    SetStandardDirectory(StandardDirectoryKind::Resource, OpenNativeDirectory(pageFolder.GetPath().c_str()));
}

RealPages::~RealPages() {
    // Runs before the member `pageFolder` is destroyed, so the resource directory doesn't point to
    // a folder that is gone.
    SetStandardDirectory(StandardDirectoryKind::Resource, OpenNativeDirectory(GetBuildFolder()));
}

String RealPages::Write(const char* name, const std::string& color, const std::string& link, const std::string& more) {
    const std::filesystem::path file = pageFolder.GetPath() / name;
    std::filesystem::create_directories(file.parent_path());
    std::ofstream(file) << "<body style='margin: 0; background: " << color << "'><a href='" << link
                        << "' style='display: block; height: 100px'></a>" << more;
    return file.c_str();
}

// In a real loop: between single calls of processEvents the engine works slowly.
bool RealPages::WaitFor(const std::function<bool()>& condition) {
    // The condition is asked before any waiting, then after every 30 ms of event loop and an
    // update.
    for (const QDeadlineTimer end(60000); !condition(); driver.Update()) {
        if (end.hasExpired())
            return false;
        QEventLoop loop;
        QTimer::singleShot(30, &loop, &QEventLoop::quit);
        loop.exec();
    }
    return true;
}

unsigned RealPages::GetColorAt(int x, int y) {
    // Drops the alpha byte: 0xffff0000 becomes 0xff0000.
    return driver.ReadPicture().pixel(x, y) & 0xffffff;
}

bool RealPages::Turns(unsigned color) {
    return WaitFor([&] { return GetColorAt(490, 390) == color; });
}
}
