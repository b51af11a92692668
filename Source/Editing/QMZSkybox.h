#pragma once
#include "Render/Skybox.h"
#include "Settings/Preferences.h"

namespace PLOQ {
class SimpleSound;

// The skies of the folder "Graphics/Skyboxes". While it is shown and the preference "PlaySound" is on, it plays the
// sound that lies beside the pictures of the present sky, if there is one.
//
//     control.GetRenderer().SetSkybox(QMZSkybox::Load(render).Get());
class QMZSkybox : public Skybox, public PreferencesObserver {
public:
    // Null when there is no sky that can be shown.
    static RefPointer<QMZSkybox> Load(class Render& renderer);
    QMZSkybox(class Render& renderer, Directory& rootFolder);
    ~QMZSkybox() override;

    void Next() override;
    bool Select(const String& folderName) override;
    // For whoever draws it.
    void SetShown(bool shown);
    // Empty while nothing is to be heard.
    const Path& GetSoundPath() const { return soundPath; }

private:
    void OnPreferenceChanged(const String& key) override;
    Path FindSound() const;
    void UpdateSound();

    const RefPointer<Directory> skies;
    Path soundPath;
    RefPointer<SimpleSound> sound;
    bool isShown = false;
};
}
