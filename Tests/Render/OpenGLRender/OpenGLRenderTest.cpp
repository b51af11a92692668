/*
 * Checks the OpenGL render by what it draws, counts and reports. Some tests read pixels back and
 * compare them with exact values or a kept picture; others ask the render for the state it was
 * given. State set on the render stays in force for later draws, so the drawing tests switch each
 * setting back before the next shape. The last tests cover occlusion counts and the graphics card
 * report.
 */
#include "Foundation/Plane.h"
#include "Render/OpenGLRender/OpenGLGraphicsCardInfo.h"
#include "Render/SingleMesh.h"
#include "Support/DrawingTest.h"

namespace PLOQ {
using OpenGLRenderTest = DrawingTest;

TEST_F(OpenGLRenderTest, CountsPixelsFromTheTopLeftCorner) {
    BeginPicture();
    // Both edges of a side lose their fraction: 10.5 to 110.5 becomes pixels 10 up to 110, which
    // is 100 wide, and 20.2 to 70.2 becomes 50 high.
    render->SetScissor(Rect(10.5f, 20.2f, 110.5f, 70.2f));
    render->SetClearColor(Color::Red());
    render->Clear(Render::ColorBuffer);
    const QImage picture = ReadPicture();
    // An empty QRect joined with a pixel gives that pixel, so this grows into the bounds of all
    // red pixels.
    QRect red;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            if (picture.pixel(x, y) == 0xFFFF0000)
                red |= QRect(x, y, 1, 1);
    EXPECT_EQ(red.x(), 10);
    EXPECT_EQ(red.y(), 20);
    EXPECT_EQ(red.width(), 100);
    EXPECT_EQ(red.height(), 50);
    render->DisableScissor();
    // The clear colour is still red and the scissor is off, so a black corner shows that this call
    // leaves the colours alone.
    render->Clear(8);
    EXPECT_EQ(ReadPicture().pixel(0, 0), 0xFF000000u);
    render->EndFrame();
}

TEST_F(OpenGLRenderTest, KeepsWhatItIsTold) {
    render->SetOpacity(1.7f);
    EXPECT_EQ(render->GetOpacity(), 1);
    render->SetOpacity(-0.2f);
    EXPECT_EQ(render->GetOpacity(), 0);
    Matrix3D moved;
    moved.SetTranslation({1, 2, 3});
    render->SetWorldMatrix(moved);
    EXPECT_TRUE(IsNear(render->GetWorldMatrix(), moved));
    render->SetViewMatrix(moved);
    // Setting the view matrix puts the world matrix back to identity, so a caller has to set the
    // view first and the world after it.
    EXPECT_TRUE(IsNear(render->GetWorldMatrix(), Matrix3D::Identity()));
    // A power of two shares no bit with the number below it, as in 4096 & 4095 = 0.
    EXPECT_EQ(render->GetMaxTextureSize() & (render->GetMaxTextureSize() - 1), 0);
    EXPECT_EQ(render->GetRenderQueue(3), render->GetRenderQueue(3));
}

// Every switch reaches the next draw, whatever was drawn before.
TEST_F(OpenGLRenderTest, DrawsShapesWithTheStateInForce) {
    BeginPicture(Color::Brown());
    // Boxes are 30 wide and start 40 apart, so each state shows in a column of its own.
    const auto drawBox = [&](float x) { render->DrawBox({x, 10, -20}, {x + 30, 40, 20}, false); };
    Light light;
    light.direction = {0, 0, 1};
    render->SetLight(&light, 0);
    MaterialColors blue;
    blue.diffuse = Color(0.2f, 0.4f, 1, 1);
    blue.ambient = blue.specular = blue.emission = Color::Black();
    render->SetMaterialParameters(blue);
    render->EnableLighting(true);
    drawBox(10);
    render->EnableBlending(true);
    render->SetOpacity(0.5f);
    drawBox(50);
    render->EnableBlending(false);
    render->SetOpacity(1);
    render->SetPolygonMode(PolygonMode::Lines);
    drawBox(90);
    render->SetPolygonMode(PolygonMode::Fill);
    render->EnableClipPlane(true, 0);
    // The plane stands at x = 145, halfway through the box from 130 to 160, so the picture shows
    // whether the cut falls in the right place.
    render->SetClipPlane(Plane({-1, 0, 0}, {145, 0, 0}), 0);
    drawBox(130);
    render->EnableClipPlane(false, 0);
    render->SetColorWrite(false);
    drawBox(170);
    render->SetColorWrite(true);
    render->SetCullMode(CullMode::Front);
    drawBox(210);
    render->SetCullMode(CullMode::None);

    render->DrawSphere({60, 110, 0}, 40, false);
    render->EnableLighting(false);
    render->DrawSphere({180, 110, 0}, 40, true);
    render->DrawBox({110, 60, -20}, {130, 80, 20}, true);
    EXPECT_TRUE(MatchesPicture(ReadPicture(), "Shapes"));
    render->EndFrame();
}

TEST_F(OpenGLRenderTest, CountsWhatCanBeSeenOfAMesh) {
    ASSERT_TRUE(render->IsOcclusionQuerySupported());
    Texture::RenderTargetCreateArgs2D args;
    args.width = args.height = 64;
    const RefPointer<Texture> target = render->CreateTexture(args);
    VertexBuffer::CreateArgs meshArgs(4, 4);
    const RefPointer<VertexBuffer> square = render->CreateVertexBuffer(meshArgs);
    // The corners run in strip order, two at y = 0 and two at y = 10, and make a square of 10 by
    // 10.
    const float positions[] = {0, 0, 0, 10, 0, 0, 0, 10, 0, 10, 10, 0};
    const int indices[] = {0, 1, 2, 3};
    square->SetPositionsRaw(positions, 0, 4, 0);
    square->SetIndices(indices, 0, 4, 0);
    square->SetPrimitiveType(PrimitiveType::TriangleStrip);
    const RefPointer<Mesh> mesh(new SingleMesh(nullptr, square.Get()));

    const RefPointer<Texture> previous = render->BeginOcclusionTest(target.Get());
    EXPECT_FALSE(previous);
    render->Clear(Render::ColorBuffer | Render::DepthBuffer);
    Matrix3D projection;
    // 64 units span 64 pixels, so the square covers 10 * 10 = 100 samples.
    projection.MakeOrthographic(Rect(0, 0, 64, 64), -100, 100);
    render->SetProjectionMatrix(projection);
    render->SetViewMatrix(Matrix3D::Identity());
    render->SetCullMode(CullMode::None);
    EXPECT_EQ(render->CountVisibleSamples(mesh.Get(), Matrix3D::Identity()), 100u);
    // Counting leaves nothing behind that could hide the next mesh.
    EXPECT_EQ(render->CountVisibleSamples(mesh.Get(), Matrix3D::Identity()), 100u);
    // This box stands in front of the square and covers x from 0 to 5 of it, which hides 5 * 10 =
    // 50 samples.
    render->DrawBox({-5, -5, 10}, {5, 20, 20}, false);
    EXPECT_EQ(render->CountVisibleSamples(mesh.Get(), Matrix3D::Identity()), 50u);
    render->EndOcclusionTest(previous.Get());
    EXPECT_EQ(render->GetRenderTarget(), nullptr);

    render = MakeRender(80);
    EXPECT_FALSE(render->IsOcclusionQuerySupported());
    // Without occlusion queries the count is 0, which callers can't tell from a hidden mesh unless
    // they ask for support first.
    EXPECT_EQ(render->CountVisibleSamples(mesh.Get(), Matrix3D::Identity()), 0u);
}

TEST_F(OpenGLRenderTest, ReportsTheGraphicsCard) {
    GraphicsCardInfo unknown;
    EXPECT_EQ(unknown.GetReport(), String("\n\nGRAPHICS CARD INFO:\n\nVendor: \nProductName: \nMB memory: 0\n"
                                          "Installed drivers: \nDriver version: 0\nDriver date: \n"));
    const String report = OpenGLGraphicsCardInfo(*render).GetReport();
    // Find gives a negative position for text that does not occur, so this asks for a product name
    // that is not empty.
    EXPECT_LT(report.Find("ProductName: \n"), 0);
    EXPECT_GT(report.Find("\nOpenGL version: "), 0);
    EXPECT_GT(report.Find("\nGLSL version: "), 0);
}
}
