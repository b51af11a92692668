#pragma once
#include "ModelFiles/StorageScene2.h"
#include "Storage/Path.h"

namespace PLOQ {
// Writes one format of model files. The old file stays whole until the new one is complete.
class ModelSaver : public Object {
public:
    // False when the file could not be written; `message` then tells why.
    [[nodiscard]] virtual bool Save(const Path& path, const StorageScene2& model) = 0;

    // About the last save; empty when all went well.
    String message;

protected:
    // Replaces the file by the text, or leaves it alone and sets the message.
    [[nodiscard]] bool WriteFile(const Path& path, const AString& text);
};
}
