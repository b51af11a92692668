/*
 * Writes down what a scene control and its brick counts announce, as one string of words in the
 * order of arrival. The constructor subscribes to both, the handlers append their words, and Take
 * hands the string over and starts afresh. What was announced before the object was made is
 * missed, so it has to stand before the edit in question.
 */
#pragma once
#include "Editing/BrickConnectSceneControl.h"
#include "Editing/BrickCounts.h"
#include <sstream>

namespace PLOQ {
// Notes what the observers of a scene control are told.
//
//     EditorNews news(*editor.control);
//     ...
//     EXPECT_EQ(news.Take(), "some selection ");
class EditorNews : public BrickConnectSceneControlObserver, public ModelBuyabilityObserver {
public:
    explicit EditorNews(BrickConnectSceneControl& control) {
        // Both bases have a SetSubject, so each call must name its base.
        BrickConnectSceneControlObserver::SetSubject(&control);
        ModelBuyabilityObserver::SetSubject(&control.GetCounts());
    }
    // Since the last time, each word with a blank behind it.
    std::string Take() { return std::exchange(words, {}); }
    // Only these words.
    std::string Take(std::initializer_list<std::string> wanted) {
        // Empties the whole record, the unwanted words too. After "modified some selection ",
        // asking for {"selection", "modified"} gives "modified selection ": the order is that of
        // arrival, and repeated words stay.
        std::string kept, word;
        for (std::istringstream all(Take()); all >> word;)
            if (std::find(wanted.begin(), wanted.end(), word) != wanted.end())
                kept += word + " ";
        return kept;
    }

private:
    // Empty, as a test holds this object as a local variable, which must not be deleted.
    void OnFinalRelease() override {}
    void OnSceneReplaced() override { words += "replaced "; }
    void OnModelLoadStarted(StorageScene2&) override { words += "loading "; }
    void OnModelLoaded(StorageScene2&, bool succeeded) override { words += succeeded ? "loaded " : "failed "; }
    void OnSceneCleared() override { words += "cleared "; }
    void OnModifiedChanged(bool isModified) override { words += isModified ? "modified " : "unmodified "; }
    void OnSelectionEmptyChanged(bool isEmpty) override { words += isEmpty ? "none " : "some "; }
    void OnSelectionChanged(const BasicArray<RefPointer<Part>>&) override { words += "selection "; }
    void OnHiddenChanged(bool hidden) override { words += hidden ? "hidden " : "shown "; }
    void OnBrickCountsChanged() override { words += "counts "; }
    void OnPartsDescriptionChanged(const BasicArray<RefPointer<Brick>>&) override { words += "look "; }
    void OnTransformsChanged() override { words += "transforms "; }
    void OnSceneContentChanged() override { words += "content "; }
    void OnBricksChanged() override { words += "bricks "; }
    void OnModelBuyabilityChanged(bool areAllBuyable) override { words += areAllBuyable ? "buyable " : "unbuyable "; }

    std::string words;
};
}
