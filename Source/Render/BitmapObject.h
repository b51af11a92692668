#pragma once
#include "Foundation/Object.h"
#include "Render/TextureSettings.h"

namespace PLOQ {
// The pixels of a mutable texture in memory. Draw into them and Commit; see Texture::GetBitmap.
class BitmapObject : public virtual Object {
public:
    const TextureSettings& GetSettings() const { return settings; }
    // Hands the pixels to the texture. Nothing happens once the texture has gone.
    virtual void Commit() = 0;

protected:
    explicit BitmapObject(const TextureSettings& description) : settings(description) {}

private:
    const TextureSettings settings;
};
}
