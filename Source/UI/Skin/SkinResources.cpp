/*
 * Turns names into textures and sounds, and gives controls their click. Failure shows as a null
 * pointer, which callers have to test.
 */
#include "UI/Skin/SkinResources.h"
#include "Platform/SimpleSound.h"
#include "Program/QMZApplication.h"
#include "Render/Render.h"
#include "Storage/StandardDirectories.h"
#include "UI/ButtonSoundAugmentation.h"

namespace PLOQ {
RefPointer<Texture> LoadTextureFromDataFolder(const String& path, Render& render) {
    Texture::LoadArgs2D arguments(Path(path, GetStandardDirectory(StandardDirectoryKind::Assets)));
    return render.CreateTexture(arguments);
}

RefPointer<SimpleSound> LoadSound(const String& name, SoundLoading loading) {
    // A preference that was never set counts as off, and then the file isn't touched.
    if (loading == SoundLoading::WhenSoundIsOn && !Preferences::Instance()->GetBoolOr("PlaySound", false))
        return nullptr;
    const RefPointer<SimpleSound> sound(new SimpleSound);
    const Path path(String("Sound/") + name, GetStandardDirectory(StandardDirectoryKind::Resource));
    return sound->Load(path) ? sound : nullptr;
}

void AddButtonSound(Control& control) {
    // The temporary pointer holds the new augmentation until Attach has returned. Without a click
    // sound nothing is attached.
    if (SimpleSound* click = QMZApplication::Get().GetClickSound())
        RefPointer<ControlAugmentation>(new ButtonSoundAugmentation(click))->Attach(control, "buttonSound");
}
}
