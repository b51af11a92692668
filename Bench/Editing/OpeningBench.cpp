#include "Catalogue/Primitive.h"
#include "Catalogue/SceneMemory.h"
#include "ModelFiles/ModelContainer.h"
#include "ModelFiles/ModelSaverLDraw.h"
#include "ModelFiles/ModelSaverQBFML5.h"
#include "Program/ModelLoading.h"
#include "Support/Editing/TestEditor.h"
#include "Support/Figure.h"
#include "Support/MemoryFolder.h"
#include "Support/Model/GeneratedModels.h"
#include "Support/Program/TestProgram.h"
#include <ctime>
#include <fstream>
#include <malloc.h>

// What a file of less than a megabyte can cost on its whole way into the editor. Each kind of model is tried at the
// largest size that opens without a question. The environment's OPENING picks the cases with that text in their name.
namespace PLOQ {
namespace {
constexpr std::uint64_t Megabyte = 1 << 20;
using Model = RefPointer<StorageScene2>;
enum class Form { Container, Bare, LDraw };
struct Cost {
    double megabytes = 0, seconds = 0;
};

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
    return [=](unsigned count) {
        const Model model(new StorageScene2);
        for (unsigned i = 0; i < count; ++i)
            AddBrick(*model, designID, {step.x * (i % 32), step.y * (i / 1024), step.z * (i / 32 % 32)});
        return model;
    };
}

Model MakePlatesInBlock(unsigned count) {
    const Model model = Grid(1101, {0.8f, 0.32f, 0.8f})(count);
    for (unsigned i = 0; i < count / 60; ++i)
        AddBrick(*model, 1903, {0, 0.64f, 0});
    return model;
}

// All find room, and each small one has dozens of large neighbours.
Model MakeBlockOnPile(unsigned count) {
    const Model model(new StorageScene2);
    for (unsigned i = 1; i <= count / 120; ++i)
        AddBrick(*model, 1903, {0.8f * 32 * (i % 2), -0.34f * (i / 2 + 1), 0});
    model->bricks.Append(Grid(1101, {0.8f, 0.32f, 0.8f})(count)->bricks);
    return model;
}

std::function<Model(unsigned)> InBricksOf(unsigned partCount, unsigned designID, const Vector3& step) {
    return [=](unsigned count) {
        const Model single = Grid(designID, step)(count), model(new StorageScene2);
        for (unsigned i = 0; i < count; ++i)
            if (i % partCount == 0)
                model->bricks.PushBack(single->bricks[i]);
            else
                model->bricks.Back()->parts.Append(single->bricks[i]->parts);
        return model;
    };
}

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
    constexpr unsigned sample = 1024;
    Write(*make(sample), form, path);
    const double byMemory = 400.0 * Megabyte / EstimateSceneMemory(*make(sample), GetCatalogue());
    const double byFile = 1.1 * Megabyte / GetModelFileSize(path);
    for (double count = sample * std::min(byMemory, byFile);; count *= 0.97) {
        Write(*make(static_cast<unsigned>(count)), form, path);
        StorageScene2 read;
        if (GetModelFileSize(path) < Megabyte && LoadModelFile(path, read, GetCatalogue(), LoadErrors::Hide))
            return static_cast<unsigned>(count);
    }
}

// Of the whole process, since the last call.
double TakePeakMegabytes() {
    std::ifstream status("/proc/self/status");
    double kilobytes = 0;
    for (std::string word; status >> word;)
        if (word == "VmHWM:")
            status >> kilobytes;
    std::ofstream("/proc/self/clear_refs") << 5;
    return kilobytes / 1024;
}

Cost Open(const Path& path) {
    TestEditor editor;
    malloc_trim(0);
    TakePeakMegabytes();
    const std::clock_t start = std::clock();
    const Model model(new StorageScene2);
    if (!LoadModelFile(path, *model, editor.sceneManager.GetDatabase(), LoadErrors::Hide) || !editor.Load(*model))
        throw std::runtime_error("the model doesn't open");
    return {TakePeakMegabytes(), static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC};
}

Cost FindWorst() {
    TestProgram::Get();
    const Vector3 heaped{0, 0, 0}, apart{60, 60, 60};
    const struct {
        const char* name;
        std::function<Model(unsigned)> make;
        Form form = Form::Container;
    } cases[] = {
        {"a wall", MakeWall},
        {"bricks apart", Grid(1009, apart)},
        {"bricks heaped", Grid(1009, heaped)},
        {"axles apart", Grid(2402, apart)},
        {"axles heaped", Grid(2402, heaped)},
        {"small plates in a block", Grid(1101, {0.8f, 0.32f, 0.8f})},
        {"small plates in each other", Grid(1101, {0.1f, 0.04f, 0.1f})},
        {"ground plates apart", Grid(1903, apart)},
        {"small ground plates apart", Grid(1901, apart)},
        {"large plates apart", Grid(1011, apart)},
        {"middling ground plates apart", Grid(1902, apart)},
        {"ground plates heaped", Grid(1903, heaped)},
        {"ground plates in a block", MakePlatesInBlock},
        {"a block on a pile of ground plates", MakeBlockOnPile},
        {"strings side by side", Grid(3802, {9, 1, 0.8f})},
        {"hoses heaped", Grid(3801, heaped)},
        {"one brick of all parts", InBricksOf(1'000'000, 1101, apart)},
        {"bricks of many parts", InBricksOf(256, 1101, apart)},
        {"towers that turn", Grid(1404, {0.8f, 0.32f, 0.8f})},
        {"joints", MakeMachine},
        {"steps", MakeSteps},
        {"groups", MakeGroups},
        {"bare, apart", Grid(1009, apart), Form::Bare},
        {"bare, heaped", Grid(1902, heaped), Form::Bare},
        {"LDraw, apart", Grid(1009, apart), Form::LDraw},
        {"LDraw, heaped", Grid(1009, heaped), Form::LDraw},
    };
    Cost worst;
    for (const auto& c : cases) {
        if (const char* wanted = getenv("OPENING"); wanted && !strstr(c.name, wanted))
            continue;
        MemoryFolder files;
        const Path path = files.GetPath("model");
        const unsigned count = WriteLargest(c.make, c.form, path);
        const Cost cost = Open(path);
        printf("    %s, %u: %.0f MB, %.1f s\n", c.name, count, cost.megabytes, cost.seconds);
        fflush(stdout);
        worst = {std::max(worst.megabytes, cost.megabytes), std::max(worst.seconds, cost.seconds)};
    }
    return worst;
}

const Cost& GetWorst() {
    static const Cost worst = FindWorst();
    return worst;
}
}

FIGURE("Opening a file of less than a megabyte: the most memory", AtMost(500, "MB")) {
    return GetWorst().megabytes;
}

FIGURE("Opening a file of less than a megabyte: the longest computing", AtMost(10, "s")) {
    return GetWorst().seconds;
}
}
