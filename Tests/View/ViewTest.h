/*
 * Gives tests a scene, the view that shows it, a camera and a way to judge the picture. A test
 * changes the scene and then calls ShowsTheScene or ShowsJust, which draws once through the view
 * and once part by part with BrickDraw, and counts the pixels that differ. The resources are
 * shared by all tests, so the constructor resets the program before it shows an empty scene.
 */
#pragma once
#include "Render/Camera.h"
#include "Render/RenderQueue.h"
#include "Support/Picture.h"
#include "Support/Program/TestProgram.h"
#include "Support/View/TestBricks.h"
#include "View/BrickDraw.h"
#include "View/SceneImage.h"
#include "View/SceneView.h"

namespace PLOQ {
// A scene with its view.
class ViewTest : public testing::Test {
protected:
    ViewTest() {
        TestProgram::Get().Reset();
        Show(resources.GetBrickConnect().NewScene());
    }

    void Show(const RefPointer<Scene>& shown) {
        // The view goes over to the new scene while the old one is still held by the member below.
        view->SetScene(shown.Get());
        scene = shown;
    }
    // So that the whole scene is seen.
    void LookFrom(const Vector3& direction) {
        // The eye is five radii from the centre whatever the length of the direction: a radius of
        // 2 puts it 10 away. The direction must not be zero or vertical, as up is the y axis.
        const Sphere sphere(scene->GetBoundingBox(Element::Bounds::Exact));
        camera.LookAt(sphere.center + direction * (5 * sphere.radius / direction.Length()), sphere.center, {0, 1, 0});
    }
    BasicArray<RefPointer<Part>> GetParts() const {
        BasicArray<RefPointer<Part>> parts;
        scene->GetParts(parts);
        return parts;
    }
    unsigned CountTriangles() {
        view->Update();
        return view->CountTriangles();
    }

    QImage DrawView() {
        Bitmap image(320, 240, Bitmap::Alpha::Without);
        EXPECT_TRUE(RenderToImage(render, *view, {camera}, image, nullptr));
        return ToImage(image);
    }
    QImage DrawQueue() {
        Bitmap image(320, 240, Bitmap::Alpha::Without);
        EXPECT_TRUE(RenderQueueToImage(render, queue, {camera}, image, nullptr));
        return ToImage(image);
    }
    // The simple way: each part by itself, with all its triangles.
    QImage DrawParts(const BasicArray<RefPointer<Part>>& parts) {
        BrickDraw draw(resources);
        for (const RefPointer<Part>& part : parts)
            EXPECT_TRUE(draw.AddScenePart(*part, MaterialSet::Scene));
        draw.Queue(queue, camera.GetPosition());
        return DrawQueue();
    }
    testing::AssertionResult ShowsJust(const BasicArray<RefPointer<Part>>& parts) {
        const QImage drawn = DrawView(), expected = DrawParts(parts);
        int differentPixels;
        // Up to 30 of the 76800 pixels may differ.
        FindDifference(drawn, expected, differentPixels);
        // Where two surfaces meet, either may win.
        if (differentPixels <= 30)
            return testing::AssertionSuccess();
        drawn.save(BUILD_FOLDER "/Tests/View-drawn.png");
        expected.save(BUILD_FOLDER "/Tests/View-expected.png");
        return testing::AssertionFailure()
               << differentPixels << " pixels differ: see " BUILD_FOLDER "/Tests/View-*.png";
    }
    testing::AssertionResult ShowsTheScene() {
        BasicArray<RefPointer<Part>> shown;
        // GetParts returns hidden parts too, so they are taken out here.
        for (const RefPointer<Part>& part : GetParts())
            if (!part->IsHidden())
                shown.PushBack(part);
        return ShowsJust(shown);
    }

    // The order of the members matters, as each uses those above it. The scene comes after the
    // view, so it is destroyed first and the view has to bear that.
    SceneResources& resources = GetTestResources();
    Render& render = resources.GetRender();
    RenderQueue& queue = *render.GetRenderQueue(0);
    const RefPointer<SceneView> view{new SceneView(resources)};
    RefPointer<Scene> scene;
    Camera camera{0.9f, 1500, 80, 1400, Camera::Mode::Orbit};
};
}
