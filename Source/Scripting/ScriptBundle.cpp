/*
 * Loads a script file with all that it includes and lines the results up in the order in which
 * they must run. Add reads a file and queues it for the workers, AddIncludes asks for the files
 * that it names, and Collect walks the finished graph once there is no problem left. The calling
 * thread alone touches the maps and the bundle, and it looks at a file's results just after
 * queue.Wait.
 */
#include "Scripting/ScriptBundle.h"
#include "Foundation/OperationQueue.h"

namespace PLOQ {
namespace {
class BundleReader {
public:
    BundleReader(const Directory& base, const ScriptFileSet& loadedFiles, OperationQueue& workers)
        : prefix(Path(base).GetFullPath() + "/"), loaded(loadedFiles), queue(workers) {}

    // Round by round: what the files of one round include makes the next.
    ScriptBundle Read(const Path& rootPath, const std::atomic<bool>& isAborted) {
        const ScriptFile* root = Add(rootPath, {});
        // Includes are followed in the order of the files, not in that of the workers, so the same
        // problem is found first each time. Files that include each other end the rounds too,
        // since Add queues a path once.
        while (!round.IsEmpty() && !isAborted) {
            queue.Wait();
            for (const ScriptFile* file : std::exchange(round, {}))
                AddIncludes(*file);
        }
        // An abort can end the loop right after files were queued, so these are waited for as
        // well.
        queue.Wait();
        if (isAborted)
            Fail("Loading was aborted");
        if (root && bundle.problem.IsEmpty())
            Collect(*root);
        return std::move(bundle);
    }

private:
    // Null when there is nothing to load.
    ScriptFile* Add(const Path& path, const String& askedFrom) {
        const String fullPath = path.GetFullPath();
        if (loaded.Contains(fullPath) || !bundle.problem.IsEmpty())
            return nullptr;
        RefPointer<ScriptFile>& file = files[fullPath];
        if (file)
            return file.Get();
        // With the base /a/scripts the prefix has 11 characters, and /a/scripts/ui/x.xml is shown
        // as ui/x.xml. A file elsewhere keeps its full path.
        const bool isBelowBase = fullPath.Substring(0, prefix.Length()) == prefix;
        file = new ScriptFile(path, fullPath.Substring(isBelowBase ? prefix.Length() : 0));
        if (!file->Read()) {
            Fail(askedFrom + file->GetProblem());
            return nullptr;
        }
        queue.Add(*file);
        round.PushBack(file.Get());
        return file.Get();
    }

    void AddIncludes(const ScriptFile& file) {
        if (!file.GetProblem().IsEmpty())
            return Fail(file.GetProblem());
        for (const ScriptFile::Item& item : file.GetItems()) {
            if (!item.include)
                continue;
            // ReadText can be dereferenced because ScriptFile makes items just of includes that
            // have this attribute. The name counts from the folder of the including file.
            const String name = *item.include->ReadText("file"), place = item.include->GetPlace() + ": ";
            Path path = file.GetPath();
            if (path.ToParent() && path.Append(name))
                included[item.include.Get()] = Add(path, place);
            else
                Fail(place + "the folder of " + name + " is missing");
        }
    }

    // Depth first with a stack of its own instead of recursion. If A includes B and then has a
    // chunk, B's chunks come first, then A's; B's layouts also precede A's. A file is marked in
    // bundle.files when it is entered, so a second include of it, or a circle, adds nothing.
    void Collect(const ScriptFile& root) {
        struct Step {
            const ScriptFile* file;
            unsigned nextItem = 0;
        };
        BasicArray<Step> open;
        const auto enter = [&](const ScriptFile* file) {
            if (file && bundle.files.insert(file->GetPath().GetFullPath()).second)
                open.PushBack({file});
        };
        for (enter(&root); !open.IsEmpty();) {
            const ScriptFile& file = *open.Back().file;
            // Advanced before `enter`, which may grow `open` and move its steps.
            const unsigned index = open.Back().nextItem++;
            if (index == file.GetItems().Size()) {
                bundle.layouts.Append(file.GetLayouts());
                open.PopBack();
            } else if (const ScriptFile::Item& item = file.GetItems()[index]; item.include)
                enter(included[item.include.Get()]);
            else
                bundle.chunks.PushBack(item.chunk);
        }
    }

    // The first problem stays; later ones are often its consequences.
    void Fail(const String& problem) {
        if (bundle.problem.IsEmpty())
            bundle.problem = problem;
    }

    const String prefix;
    const ScriptFileSet& loaded;
    OperationQueue& queue;
    BasicMap<String, RefPointer<ScriptFile>, StringCaseInsensitiveLess<String>> files;
    BasicMap<const LayoutElement*, const ScriptFile*> included;
    BasicArray<const ScriptFile*> round;
    ScriptBundle bundle;
};
}

ScriptBundle ReadScriptBundle(const Path& root, const Directory& base, const ScriptFileSet& loaded,
                              OperationQueue& queue, const std::atomic<bool>& isAborted) {
    return BundleReader(base, loaded, queue).Read(root, isAborted);
}
}
