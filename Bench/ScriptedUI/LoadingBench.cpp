/*
 * Times how a script manager loads a hundred layout files from a memory directory and how long
 * making their controls takes. WriteFiles puts the files there once; Measure then loads them five
 * times, each time with a new LuaScriptManager. After Load, it keeps calling SystemUpdater until
 * IsLoading turns false, and only then makes the controls. Both figures read one Times through
 * GetTimes, so the measuring is done once per process.
 */
#include "Foundation/Clock.h"
#include "Foundation/SystemUpdater.h"
#include "ScriptedUI/ScriptClasses.h"
#include "Scripting/LuaScriptManager.h"
#include "Storage/RootDirectory.h"
#include "Support/Figure.h"
#include "Support/UI/ControlDriver.h"
#include <thread>

using namespace PLOQ;

namespace {
struct Times {
    // These start far above any real time, so that the first run replaces them in std::min.
    double loadMs = 1e9, longestUpdateMs = 1e9, layoutMs = 1e9;
};
}

// 100 files, each with a script and a panel of nine buttons.
static void WriteFiles(Directory& folder) {
    const auto write = [&](const std::string& name, const std::string& text) {
        if (!folder.OpenFile(name.c_str(), FileAccess::Alone, IfMissing::Create, 0)->Write(text.size(), text.data()))
            std::abort();
    };
    std::string root = "<a><Text typeFontName='systemFont' height='13'/>";
    for (int file = 0; file < 100; ++file) {
        const std::string name = "Panel" + std::to_string(file);
        std::string xml = "<a><Script>function Tell" + name + "(x) return x + 1 end</Script><" + name +
                          " class='Control' size='400,40'><Children>";
        // With the panel itself this makes ten controls per file, 1,000 in all.
        for (int button = 0; button < 9; ++button)
            xml += "<b" + std::to_string(button) + R"( class="ButtonControl" size="36,36" font="Text" text="Go"
                image="Graphics/General/Grid.png" subPosSize="0,0,36,36"><Over subPosSize="0,36,36,36"/>
                <Anchors><hAnchor point="right" offset="4"/><vAnchor point="center"/></Anchors>
                <OnMouseClicked>self.count = (self.count or 0) + 1</OnMouseClicked></b)" +
                   std::to_string(button) + ">";
        write(name + ".xml", xml + "</Children></" + name + "></a>");
        root += "<Include file='" + name + ".xml'/>";
    }
    write("Root.xml", root + "</a>");
}

static double MsSince(std::uint64_t microseconds) {
    return static_cast<double>(GetMicroseconds() - microseconds) / 1000;
}

static Times Measure() {
    ControlDriver driver;
    const RefPointer<Directory> folder = RootDirectory::Get()->OpenDirectory("memory/layouts", IfMissing::Create);
    WriteFiles(*folder);
    Times best;
    for (int run = 0; run < 5; ++run) {
        const RefPointer<LuaScriptManager> scripts(new LuaScriptManager(folder));
        RegisterScriptClasses(*scripts, driver.manager);
        std::uint64_t start = GetMicroseconds();
        const auto request = scripts->Load("Root.xml");
        // Load holds up this thread just as an update does, so its time is the first candidate for
        // the longest.
        double longestMs = MsSince(start);
        // The pause of 1 ms after each update counts towards loadMs, but not towards longestMs.
        for (; scripts->IsLoading(); std::this_thread::sleep_for(std::chrono::milliseconds(1))) {
            const std::uint64_t updateStart = GetMicroseconds();
            SystemUpdater::Instance()->Update();
            longestMs = std::max(longestMs, MsSince(updateStart));
        }
        best.loadMs = std::min(best.loadMs, MsSince(start));
        // This is the longest wait within a run, but the shortest of these over the runs. The
        // three minima may come from different runs.
        best.longestUpdateMs = std::min(best.longestUpdateMs, longestMs);

        start = GetMicroseconds();
        // The controls are made only if loading has succeeded. A failure of either ends the
        // program rather than giving a time.
        if (!request->HasSucceeded() ||
            !scripts->GetLuaState().DoString(
                "for n = 0, 99 do Layout:NewFromLayout(controlManager:GetBackground(), 'p' .. n, 'Panel' .. n) end"))
            std::abort();
        best.layoutMs = std::min(best.layoutMs, MsSince(start));
    }
    return best;
}

static const Times& GetTimes() {
    static const Times times = Measure();
    return times;
}

FIGURE("Loading 100 layout files and making their 1,000 controls", AtMost(150, "ms")) {
    return GetTimes().loadMs + GetTimes().layoutMs;
}

FIGURE("The longest update while they load", AtMost(8, "ms")) {
    return GetTimes().longestUpdateMs;
}
