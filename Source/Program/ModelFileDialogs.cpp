/*
 * Finds the folder where file dialogs for models begin, and runs the dialog that opens one. The
 * folder comes from the recent models, without those that come with the program.
 */
#include "Program/ModelFileDialogs.h"
#include "Platform/Platform.h"
#include "Program/QMZApplication.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
bool IsSampleModel(const Path& path) {
    const Path folder("Models", GetStandardDirectory(StandardDirectoryKind::Resource));
    // The slash at the end keeps a neighbour such as "ModelsOld" from counting as part of
    // "Models".
    const String samples = GetRealPath(folder.GetFullPath()) + "/";
    return GetRealPath(path.GetFullPath()).EqualsNoCaseAt(0, samples.Length(), samples);
}

RefPointer<Directory> GetModelDirectory() {
    const BasicArray<String> recent = QMZApplication::Get().GetRecentModels();
    // The dialog would wait for a share that is out of reach, and the user with it.
    std::vector<std::future<String>> places;
    for (const String& file : recent)
        places.push_back(FindRealPath(file));
    // All waits share this one deadline, so they take a second together and not each. A place that
    // is ready by its turn still counts after that.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    // A future gives its value only once, so get() is called a single time, and only when it is
    // ready.
    for (unsigned i = 0; i < recent.Size(); ++i)
        if (Path path; places[i].wait_until(end) == std::future_status::ready && !places[i].get().IsEmpty() &&
                       path.Append(recent[i]) && !IsSampleModel(path))
            return path.GetDirectory();
    return GetStandardDirectory(StandardDirectoryKind::Documents);
}

Path AskForModelFile(const char* titleKey, const DialogOwner& owner) {
    const FileFilters filters = {
        {LocalizedString("ModelFiles"), "qbf"},
        {LocalizedString("BareModelFiles"), "qbfml"},
        {LocalizedString("LDrawFiles"), "ldr"},
        {LocalizedString("AllFiles"), "*"},
    };
    Path chosen;
    const bool isChosen = Platform::Get().ShowOpenFileDialog(chosen, GetModelDirectory().Get(), {}, filters, &owner,
                                                             LocalizedString(titleKey));
    return isChosen ? chosen : Path();
}
}
