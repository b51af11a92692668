#include "Program/ModelFileDialogs.h"
#include "Platform/Platform.h"
#include "Program/QMZApplication.h"
#include "Settings/LocalizedString.h"

namespace PLOQ {
bool IsSampleModel(const Path& path) {
    const Path folder("Models", GetStandardDirectory(StandardDirectoryKind::Resource));
    const String samples = GetRealPath(folder.GetFullPath()) + "/";
    return GetRealPath(path.GetFullPath()).EqualsNoCaseAt(0, samples.Length(), samples);
}

RefPointer<Directory> GetModelDirectory() {
    for (const String& recent : QMZApplication::Get().GetRecentModels())
        if (Path path; path.Append(recent) && !IsSampleModel(path))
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
