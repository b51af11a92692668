/*
 * Finds the most memory and computing that opening a small file can take, over many kinds of
 * model. For each case, WriteLargest looks for the largest model that still fits the limits and
 * leaves its file behind, then WriteAndOpen opens that file and measures the process. FindWorst
 * shares the cases among a few workers and keeps the worst of each value. Both figures read the
 * same result, so the cases are run only once.
 */
#include "Catalogue/Primitive.h"
#include "ModelFiles/ModelContainer.h"
#include "ModelFiles/ModelSaverLDraw.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Program/ModelLoading.h"
#include "Program/SceneMemory.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Figure.h"
#include "Support/MemoryFolder.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/Program/TestProgram.h"
#include "View/SceneView.h"
#include <QImage>
#include <atomic>
#include <ctime>
#include <fstream>
#include <future>
#include <malloc.h>

// What a file of less than a megabyte can cost on its whole way into the editor, until all of it is drawn. Each kind
// of model is tried at the largest size that opens without a question. The environment's OPENING picks the cases with
// that text in their name, and has each of them printed.
namespace PLOQ {
namespace {
constexpr std::uint64_t Megabyte = 1 << 20;
using Model = RefPointer<StorageScene2>;
enum class Form { Container, Bare, LDraw };
struct Cost {
    // Takes the larger of each value on its own, so the worst memory and the worst time may come
    // from different cases.
    void Include(const Cost& other) {
        megabytes = std::max(megabytes, other.megabytes);
        seconds = std::max(seconds, other.seconds);
    }

    double megabytes = 0, seconds = 0;
};

// The brick has one part, with the bones of the design in the catalogue. Each bone is moved by the
// same `place`, which keeps their arrangement. The catalogue must have the design, as the result
// is used without a check.
void AddBrick(StorageScene2& model, unsigned designID, const Vector3& place) {
    const RefPointer<StorageScene2::Part> part(new StorageScene2::Part(designID));
    part->materials = {21};
    for (const Primitive::Bone& bone : GetCatalogue().GetPrimitive(designID)->bones) {
        part->bones.PushBack(new StorageScene2::Bone);
        part->bones.Back()->transformation = bone.transform;
        part->bones.Back()->transformation.SetPosition(bone.transform.GetPosition() + place);
    }
    model.bricks.PushBack(new StorageScene2::Brick(designID));
    model.bricks.Back()->parts.PushBack(part);
}

// A cube of them, `step` apart.
std::function<Model(unsigned)> Grid(unsigned designID, const Vector3& step) {
    // The step is captured by value, because the function is called long after Grid has returned.
    // Rows run along x, then z, then y: number 1,100 is at 12 in x, 2 in z and 1 in y.
    return [=](unsigned count) {
        const Model model(new StorageScene2);
        for (unsigned i = 0; i < count; ++i)
            AddBrick(*model, designID, {step.x * (i % 32), step.y * (i / 1024), step.z * (i / 32 % 32)});
        return model;
    };
}

Model MakeBricksOfHouses(unsigned count) {
    // The division rounds down, so one more house makes sure that there are enough bricks to cut
    // off at `count`. If a house had 100 bricks, 250 would take three houses.
    const Model model = MakeHouses(count / LoadSampleModel("House")->bricks.Size() + 1);
    model->bricks.Resize(count);
    return model;
}

Model MakePlatesInBlock(unsigned count) {
    const Model model = Grid(1101, {0.8f, 0.32f, 0.8f})(count);
    // Adds one ground plate for each 60 small ones, all at the same place inside the block, so the
    // model has slightly more than `count` bricks.
    for (unsigned i = 0; i < count / 60; ++i)
        AddBrick(*model, 1903, {0, 0.64f, 0});
    return model;
}

// All find room, and each small one has dozens of large neighbours.
Model MakeBlockOnPile(unsigned count) {
    const Model model(new StorageScene2);
    // Two piles side by side: odd numbers go to x = 25.6 and even ones to 0. Number 1 is at y =
    // -0.34, and 2 and 3 are both at -0.68. The block then stands on top, from y = 0 upwards.
    for (unsigned i = 1; i <= count / 120; ++i)
        AddBrick(*model, 1903, {0.8f * 32 * (i % 2), -0.34f * (i / 2 + 1), 0});
    model->bricks.Append(Grid(1101, {0.8f, 0.32f, 0.8f})(count)->bricks);
    return model;
}

std::function<Model(unsigned)> InBricksOf(unsigned partCount, unsigned designID, const Vector3& step) {
    return [=](unsigned count) {
        const Model single = Grid(designID, step)(count), model(new StorageScene2);
        // Number 0 always starts a brick, so there is one to append to. With 256 parts each,
        // number 256 starts the second. A `partCount` above `count` puts everything into a single
        // brick.
        for (unsigned i = 0; i < count; ++i)
            if (i % partCount == 0)
                model->bricks.PushBack(single->bricks[i]);
            else
                model->bricks.Back()->parts.Append(single->bricks[i]->parts);
        return model;
    };
}

// Here `count` is the number of groups, while the wall stays at 100 bricks. Group 100 has the same
// parts as group 0, so beyond 100 groups the bricks are shared.
Model MakeGroups(unsigned count) {
    const Model model = MakeWall(100);
    model->groupSystems.Resize(1);
    for (unsigned i = 0; i < count; ++i) {
        model->groupSystems[0].groups.PushBack(new StorageScene2::Group);
        model->groupSystems[0].groups.Back()->parts = model->bricks[i % 100]->parts;
    }
    return model;
}

// Its guide has four steps for each brick.
Model MakeSteps(unsigned count) {
    const Model model = MakeWall(count);
    model->buildingInstructions.Resize(1);
    for (unsigned i = 0; i < 4 * count; ++i) {
        const RefPointer<StorageScene2::BIStep> step(new StorageScene2::BIStep);
        // Only every fourth step brings a part, and the three after it are empty: step 8 brings
        // brick 2, and steps 9 to 11 bring nothing.
        if (i % 4 == 0)
            step->children.PushBack(new StorageScene2::BIPart(model->bricks[i / 4]->parts[0].Get()));
        model->buildingInstructions[0].events.PushBack(step);
    }
    return model;
}

void Write(const StorageScene2& model, Form form, const Path& path) {
    String problem;
    if (!(form == Form::Container ? SaveModelFile(path, model, {}, problem)
          : form == Form::Bare    ? ModelSaverQBFML5().Save(path, model)
                                  : ModelSaverLDraw().Save(path, model)))
        throw std::runtime_error("the model isn't saved");
}

// Finds the size by trying: smaller and smaller, until the file is small and is not refused.
unsigned WriteLargest(const std::function<Model(unsigned)>& make, Form form, const Path& path) {
    // Scales the count by whichever limit is tighter. If the estimate is twice what is allowed and
    // the file is half a megabyte, the factors are 0.5 and 2, and the count is halved.
    const auto scaleToLimits = [&](unsigned count) {
        const Model model = make(count);
        Write(*model, form, path);
        return count * std::min(1.0 * MostMemoryUnasked / EstimateSceneMemory(*model, GetCatalogue()),
                                1.0 * Megabyte / GetModelFileSize(path));
    };
    // Memory and file size don't grow exactly with the count, so the scaling is done twice, the
    // second time close to the goal. From just below that, each failure takes off another 3 %. The
    // file of the successful try stays at `path` for the caller.
    for (double count = 0.995 * scaleToLimits(static_cast<unsigned>(scaleToLimits(1024)));; count *= 0.97) {
        Write(*make(static_cast<unsigned>(count)), form, path);
        StorageScene2 read;
        if (GetModelFileSize(path) < Megabyte && LoadModelFile(path, read, GetCatalogue(), LoadErrors::Hide))
            return static_cast<unsigned>(count);
    }
}

// Of the whole process, since the last call.
double TakePeakMegabytes() {
    // VmHWM is the peak of the resident memory in kilobytes. Writing 5 to clear_refs sets that
    // peak back to what is resident now, so the next call sees only what came after this one.
    std::ifstream status("/proc/self/status");
    double kilobytes = 0;
    for (std::string word; status >> word;)
        if (word == "VmHWM:")
            status >> kilobytes;
    std::ofstream("/proc/self/clear_refs") << 5;
    return kilobytes / 1024;
}

const Vector3 Heaped{0, 0, 0}, Apart{60, 60, 60};
// The index in this list is what a worker draws and hands to WriteAndOpen, and the name is what
// OPENING is compared with.
const struct Case {
    const char* name;
    std::function<Model(unsigned)> make;
    Form form = Form::Container;
} Cases[] = {
    {"a wall", MakeWall},
    {"houses", MakeBricksOfHouses},
    {"bricks side by side", Grid(1009, {3.2f, 2, 1.6f})},
    {"worm gears side by side", Grid(2506, {2, 2, 2})},
    {"ground plates side by side", Grid(1903, {25.6f, 1, 25.6f})},
    {"bricks apart", Grid(1009, Apart)},
    {"bricks heaped", Grid(1009, Heaped)},
    {"axles apart", Grid(2402, Apart)},
    {"axles heaped", Grid(2402, Heaped)},
    {"small plates in a block", Grid(1101, {0.8f, 0.32f, 0.8f})},
    {"small plates in each other", Grid(1101, {0.1f, 0.04f, 0.1f})},
    {"ground plates apart", Grid(1903, Apart)},
    {"small ground plates apart", Grid(1901, Apart)},
    {"large plates apart", Grid(1011, Apart)},
    {"middling ground plates apart", Grid(1902, Apart)},
    {"ground plates heaped", Grid(1903, Heaped)},
    {"ground plates in a block", MakePlatesInBlock},
    {"a block on a pile of ground plates", MakeBlockOnPile},
    {"strings side by side", Grid(3802, {9, 1, 0.8f})},
    {"hoses heaped", Grid(3801, Heaped)},
    {"one brick of all parts", InBricksOf(1'000'000, 1101, Apart)},
    {"bricks of many parts", InBricksOf(256, 1101, Apart)},
    {"towers that turn", Grid(1404, {0.8f, 0.32f, 0.8f})},
    {"joints", MakeMachine},
    {"steps", MakeSteps},
    {"groups", MakeGroups},
    {"bare, apart", Grid(1009, Apart), Form::Bare},
    {"bare, heaped", Grid(1902, Heaped), Form::Bare},
    {"LDraw, apart", Grid(1009, Apart), Form::LDraw},
    {"LDraw, heaped", Grid(1009, Heaped), Form::LDraw},
};

// Answers the number of bricks or groups, the estimated megabytes, and the cost.
Bench::Trial::Values WriteAndOpen(unsigned which) {
    TestEditor editor;
    editor.OpenSample("House"); // as at the start of the program
    editor.ReadFinishedPicture();
    MemoryFolder files;
    const Path path = files.GetPath("model");
    const double count = WriteLargest(Cases[which].make, Cases[which].form, path);

    // Gives freed memory back to the system first. Otherwise the opening could reuse what the
    // search for the size has left, and seem to need less.
    malloc_trim(0);
    // The first call drops the peak from the search, and the second one reads the present level,
    // from which the increase is counted.
    TakePeakMegabytes();
    const double before = TakePeakMegabytes();
    // This clock counts the processor time of all threads of the process, so work on two threads
    // for one second counts as two.
    const std::clock_t start = std::clock();
    const Model model(new StorageScene2);
    if (!LoadModelFile(path, *model, editor.sceneManager.GetDatabase(), LoadErrors::Hide) || !editor.Load(*model))
        throw std::runtime_error("the model doesn't open");
    editor.renderer.GetView().Update();
    // Drawing is the work of a graphics card.
    const double seconds = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
    editor.ReadFinishedPicture();
    const double megabytes = TakePeakMegabytes() - before;
    return {count, static_cast<double>(EstimateSceneMemory(*model, GetCatalogue()) / Megabyte), megabytes, seconds};
}
const Bench::Trial Opening(WriteAndOpen);

// Takes cases until none is left.
Cost FindWorstOf(std::atomic<unsigned>& next) {
    const char* const wanted = getenv("OPENING");
    Cost worst;
    // Each number is handed out once, even to workers that run at the same time. A number past the
    // end of the list ends the loop.
    for (unsigned which; (which = next++) < std::size(Cases);) {
        if (wanted && !strstr(Cases[which].name, wanted))
            continue;
        const Bench::Trial::Values values = Opening.Run(Bench::Driver::Real, which);
        // Values 2 and 3 are the megabytes and seconds, in the order in which WriteAndOpen returns
        // them.
        worst.Include({values.at(2), values.at(3)});
        if (wanted)
            fprintf(stderr, "    %s, %.0f: estimated %.0f MB, takes %.0f MB, %.1f s\n", Cases[which].name, values[0],
                    values[1], values[2], values[3]);
    }
    return worst;
}

// Several at a time, which changes neither memory nor the time of computing much.
Cost FindWorst() {
    const char* const jobs = getenv("JOBS");
    // Without JOBS it is half of the hardware threads, kept between 1 and 4: 16 give 4, and 2 give
    // 1. An unknown number is reported as 0 and also gives 1, as does a JOBS that is no number.
    const int atATime = std::clamp<int>(jobs ? atoi(jobs) : std::thread::hardware_concurrency() / 2, 1, 4);
    // Declared before the futures, so it is destroyed after them. If one share throws, the others
    // are still waited for while they use this counter.
    std::atomic<unsigned> next = 0;
    std::vector<std::future<Cost>> shares;
    for (int i = 0; i < atATime; ++i)
        shares.push_back(std::async(std::launch::async, FindWorstOf, std::ref(next)));
    Cost worst;
    for (std::future<Cost>& share : shares)
        worst.Include(share.get());
    return worst;
}

const Cost& GetWorst() {
    // Computed at the first call and kept, so whichever of the two figures runs first pays for all
    // the cases.
    static const Cost worst = FindWorst();
    return worst;
}
}

FIGURE("Opening a file of less than a megabyte: the most memory that it adds", AtMost(1000, "MB")) {
    return GetWorst().megabytes;
}

FIGURE("Opening a file of less than a megabyte: the longest computing", AtMost(10, "s")) {
    return GetWorst().seconds;
}
}
