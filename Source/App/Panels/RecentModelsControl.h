#pragma once
#include "Foundation/OperationQueue.h"
#include "Foundation/Updater.h"
#include "Program/QMZApplication.h"
#include "UI/MatrixLayoutControl.h"
#include "UI/RenderControl.h"

namespace PLOQ {
class SceneResources;
class StorageScene2;
class StorageSceneControl;

// The models that were opened or saved last, the newest first; a click opens one. Their files are read in the
// background, so an entry comes some updates after its file was named. The layout gives it the size of its cells.
class RecentModelsControl : public MatrixLayoutControl, private QMZApplicationObserver, private UpdateObserver {
public:
    static constexpr unsigned MostEntries = 6;
    // A model with more bricks is shown by the picture in its file, if there is one: without a graphics card, drawing
    // it would hold up every start for seconds.
    static constexpr unsigned MostBricksDrawn = 1000;

    // One cell: a frame with the model's picture and name.
    class RecentModelControl : public RenderControl, private ControlObserver {
    public:
        // `picture` stands in for the model; it may be null.
        RecentModelControl(ControlManager& controlManager, SceneResources& resources, Texture& atlas,
                           StorageScene2& model, Texture* picture, const Path& file, const String& realPath);
        ~RecentModelControl() override;

        const Path& GetPath() const { return path; }
        // The same past all links.
        const String& GetPlace() const { return place; }
        StorageSceneControl& GetThumbnail() const { return *thumbnail; }

        void RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) override;
        void OnFinalRelease() override;

    private:
        void ShowName();
        // Of itself, and of its thumbnail.
        void OnMouseEntered(Control&, const Vector2&) override;
        void OnMouseLeft(Control&, const Vector2&) override;
        void OnMouseClicked(Control&, const Vector2&, int button) override;

        const Path path;
        const String place, name;
        const RefPointer<StorageSceneControl> thumbnail;
    };

    // The resources outlive it.
    RecentModelsControl(ControlManager& controlManager, SceneResources& caches);
    ~RecentModelsControl() override;
    // Once. Begins to read the application's recent models; those that are gone or can't be read leave its list. False
    // without the atlas.
    [[nodiscard]] bool Initialize();

    bool IsReading() const { return !readings.IsEmpty(); }
    // Its own cells. Other controls that a layout or script lists here stand behind them from the next model on.
    BasicArray<RecentModelControl*> GetEntries() const;
    RecentModelControl& GetEntry(unsigned index) const { return *GetEntries()[index]; }

    void Draw(ControlDrawContext&) override { wasDrawn = true; }
    void OnFinalRelease() override;

private:
    class Reading;

    void OnRecentModelsChanged(const Path& file) override;
    void Update() override;
    Reading& StartReading(const String& file);
    void ReadWhatIsWithinReach();
    void TakeReadings();
    // False when all show.
    bool ShowNextThumbnail();
    // Adds the name under which the same file had an entry before.
    void PutInFront(const Reading& reading, BasicArray<String>& replaced);

    SceneResources& resources;
    RefPointer<Texture> atlas;
    // The oldest model first.
    BasicArray<RefPointer<Reading>> readings;
    OperationQueue queue;
    // Since the last thumbnail began to show.
    bool wasDrawn = true;
};
}
