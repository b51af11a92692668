#pragma once
#include "Foundation/RefPointer.h"
#include "Foundation/String.h"

namespace PLOQ {
class Control;
class Render;
class SimpleSound;
class Texture;

// The sheets that many controls cut their pictures from; Content/Artwork/README.md tells what lies where.
inline constexpr const char* MainAtlas = "Graphics/QMZgraphics01.png";
inline constexpr const char* EditScreenAtlas = "Graphics/EditScreen/EditMode_Final.png";
inline constexpr const char* PopupAtlas = "Graphics/General/Popup Final.png";

// A picture in the assets folder. Whoever loads the same one shares it while it lives. Null when it can't be read.
RefPointer<Texture> LoadTextureFromDataFolder(const String& path, Render& render);

enum class SoundLoading { WhenSoundIsOn, Always };
// A file in the program's folder "Sound". Null when it can't be played, and while the preference "PlaySound" is off.
RefPointer<SimpleSound> LoadSound(const String& name, SoundLoading loading = SoundLoading::WhenSoundIsOn);

// From now on the control clicks when it is pressed, while sounds are on. Nothing where there is no sound to be had.
void AddButtonSound(Control& control);
}
