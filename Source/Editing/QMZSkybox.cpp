/*
 * Adds a looping sound to the skybox. A change of sky, of visibility or of the preference ends in
 * UpdateSound, which works out the file to be heard now and compares it with soundPath. Only a
 * difference stops the old sound and starts another, so extra calls do no harm.
 */
#include "Editing/QMZSkybox.h"
#include "Platform/SimpleSound.h"
#include "Storage/StandardDirectories.h"

namespace PLOQ {
RefPointer<QMZSkybox> QMZSkybox::Load(class Render& renderer) {
    const RefPointer<Directory> assets = GetStandardDirectory(StandardDirectoryKind::Assets);
    const RefPointer<Directory> folder = assets ? assets->OpenDirectory("Graphics/Skyboxes") : nullptr;
    const RefPointer<QMZSkybox> skybox(folder ? new QMZSkybox(renderer, *folder) : nullptr);
    return skybox && skybox->Scan() ? skybox : nullptr;
}

QMZSkybox::QMZSkybox(class Render& renderer, Directory& rootFolder) : Skybox(renderer, rootFolder), skies(&rootFolder) {
    SetSubject(Preferences::Instance().Get());
}

QMZSkybox::~QMZSkybox() = default;

void QMZSkybox::Next() {
    Skybox::Next();
    UpdateSound();
}

bool QMZSkybox::Select(const String& folderName) {
    const bool isSelected = Skybox::Select(folderName);
    // Also after a failed selection, since the sound goes by the name that the sky has then.
    UpdateSound();
    return isSelected;
}

void QMZSkybox::SetShown(bool shown) {
    isShown = shown;
    UpdateSound();
}

void QMZSkybox::OnPreferenceChanged(const String& key) {
    if (key.EqualsNoCase("PlaySound"))
        UpdateSound();
}

Path QMZSkybox::FindSound() const {
    const RefPointer<Directory> folder = skies->OpenDirectory(GetName());
    if (!folder)
        return {};
    BasicSet<Descriptor> files;
    folder->Find("*.mp3", files);
    folder->Find("*.wav", files);
    return files.IsEmpty() ? Path() : Path(files.begin()->name, folder);
}

void QMZSkybox::UpdateSound() {
    const Path wanted = isShown && Preferences::Instance()->GetBoolOr("PlaySound", false) ? FindSound() : Path();
    if (wanted == soundPath)
        return;
    // Set before loading, so a file that can't be loaded isn't tried again until another path is
    // wanted.
    soundPath = wanted;
    if (sound)
        sound->Stop();
    sound = soundPath.IsEmpty() ? nullptr : new SimpleSound;
    if (sound && sound->Load(soundPath)) {
        sound->SetLoop(true);
        sound->Play();
    }
}
}
