#pragma once
#include "Catalogue/Brands.h"
#include "Foundation/Notifier.h"
#include "Platform/Application.h"

namespace PLOQ {
class BrickPalette;
class Font;
class PostProcessingEffect;
class PostProcessor;
class QMZApplication;
class Render;
class SimpleSound;

// The application's fonts by their use. Numbers between these are fonts too, of the usual size.
enum class FontUse : unsigned {
    Count = 0, // also the names of recent models
    DialogTitle = 1,
    Label = 3,
    DeveloperPanel = 6,
    Message = 7,
    DialogButton = 9,
    GroupTitle = 14, // of colours and boxes
    NegativeCount = 15
};

// The sign in a message box: the first argument of ShowMessage.
enum MessageKind : int { InformationMessage, WarningMessage, ErrorMessage, QuestionMessage };

class QMZApplicationObserver : public Observer<QMZApplication, QMZApplicationObserver> {
public:
    // The palette has followed already.
    virtual void OnBrandChanged(QMZBrands) {}
    // This model was just opened or saved.
    virtual void OnRecentModelsChanged(const Path&) {}
    virtual void OnExtendedTooltipChanged(bool /*isExtended*/) {}
};

// What every room may ask of the running program. It keeps what is mere state; whatever needs dialogs or the open
// model is left to the program's own class, which stands on all rooms, or to that of a test.
//
// Nobody holds it counted: it lives from before the first window until after the last. Main thread only.
class QMZApplication : public Application, public Notifier<QMZApplicationObserver> {
public:
    // Only while there is one.
    static QMZApplication& Get();

    QMZApplication(const String& name, BasicArray<String>& arguments);
    ~QMZApplication() override;

    // What a preference is while the user has not chosen.
    static const PreferenceDefaults& GetPreferenceDefaults();

    // Null while there is no renderer.
    Font* GetFont(FontUse use) const;
    // Null where it can't be played. Whether it should be is the preference "PlaySound".
    SimpleSound* GetClickSound();

    BrickPalette& GetBrickPalette() const { return *palette; }
    QMZBrands GetBrand() const { return brand; }
    void SetBrand(QMZBrands newBrand);
    // In these editions every design may have any colour, and no box is counted. The same as IsUnrestrictedBrand.
    bool IsRestrictedBrand() const { return IsUnrestrictedBrand(brand); }

    // The preferences as they were at the start, as far as the renderer allows: meshes and materials depend on them.
    bool UseShadersInScene() const { return useShadersInScene; }
    bool UseShadersInPalette() const { return useShadersInPalette; }
    // Only shaders can draw meshes with round edges, so both of the above hold then.
    bool UseRoundEdges() const { return useRoundEdges; }
    bool IsRoundEdgeSupported() const { return isRoundEdgeSupported; }

    bool IsPostProcessingAvailable() const { return !GetPostProcessingEffects().IsEmpty(); }
    // The preference "SelectedPostProcessingEffect" counts them from 1.
    const BasicArray<RefPointer<PostProcessingEffect>>& GetPostProcessingEffects() const;
    // Null where there are no effects.
    PostProcessor* GetPostProcessor() const { return postProcessor.Get(); }

    bool AreTooltipsExtended() const { return areTooltipsExtended; }
    void SetTooltipsExtended(bool areExtended);

    // Full storage paths, the newest first. Changes are stored at once.
    BasicArray<String> GetRecentModels() const;
    void AddRecentModel(const Path& path);
    void RemoveRecentModels(const BasicArray<String>& paths);

    // ShowMessage with a check box that clears the preference. Shows nothing, and answers 0, once it is cleared.
    virtual int ShowMessageWithDontShowAgain(MessageKind kind, const String& preference, const String& checkText,
                                             const String& text, const String& caption, const String& button) = 0;
    // Both offer to save the open model first. False when the user keeps it, or the file can't be read.
    virtual bool NewModel() = 0;
    virtual bool OpenModel(const Path& path) = 0;
    bool NewDocument() final { return NewModel(); }
    bool OpenDocument(const Path& path) final { return OpenModel(path); }

protected:
    // Makes fonts and effects, and decides about shaders and round edges: so it comes before the first mesh is read.
    void BeginDrawing(Render& render);
    // Lets go of what lives on the graphics card, before the renderer goes.
    void EndDrawing();

private:
    void MakeFonts(Render& render);
    void StoreRecentModels(const BasicArray<String>& paths);

    QMZBrands brand = QMZBrands::Crafton;
    RefPointer<BrickPalette> palette;
    BasicArray<RefPointer<Font>> fonts;
    RefPointer<PostProcessor> postProcessor;
    RefPointer<SimpleSound> clickSound;
    bool hasTriedClickSound = false;
    bool useShadersInScene = false, useShadersInPalette = false, useRoundEdges = false, isRoundEdgeSupported = false;
    bool areTooltipsExtended = false;
};
}
