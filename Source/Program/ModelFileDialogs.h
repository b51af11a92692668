#pragma once
#include "Storage/Path.h"

namespace PLOQ {
class DialogOwner;

// Whether it is one of the models that come with the program, whatever links have led there.
bool IsSampleModel(const Path& path);
// Where file dialogs begin: the folder of the newest of the user's models that is within reach, or else their
// documents. An open model is the newest. May be null.
RefPointer<Directory> GetModelDirectory();
// Offers models of every kind. Empty when the user cancels.
Path AskForModelFile(const char* titleKey, const DialogOwner& owner);
}
