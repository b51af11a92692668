/*
 * Draws one small scene at several compatibility levels and holds each result against the same
 * picture, so the output must stay alike whichever driver features are given up. Each level gets a
 * new renderer, MakeMeshes builds the buffers and the texture with it, and DrawScene uses them, so
 * the order has to be renderer, meshes, scene. The box tries lighting and culling; the sheet tries
 * texture, vertex colours and blending.
 */
#include "Render/BitmapObject.h"
#include "Support/DrawingTest.h"

namespace PLOQ {
class CompatibilityLevelTest : public DrawingTest {
protected:
    // A lit box with a striped, see-through sheet in front of it.
    void DrawScene() {
        BeginPicture(Color(0.2f, 0.3f, 0.5f, 1));
        // The box goes first, because the sheet blends with what is already in the picture.
        DrawBox();
        DrawSheet();
        render->EndFrame();
    }

    void DrawBox() {
        Light light;
        light.direction = {1, -2, 3};
        light.ambient = Color(0.2f, 0.2f, 0.2f, 1);
        light.specular = Color::Black();
        render->SetLight(&light, 0);
        MaterialColors colors;
        colors.diffuse = Color::Red();
        colors.ambient = Color::Red();
        colors.specular = colors.emission = Color::Black();
        render->SetMaterialParameters(colors);
        render->EnableLighting(true);
        // The picture's y axis points down, which turns everything round.
        render->SetFrontFace(FrontFace::Clockwise);
        render->SetCullMode(CullMode::Back);
        Matrix3D place;
        place.SetEulerRotation(0.5f, 0.7f, 0);
        place.SetPosition({100, 100, 0});
        render->SetWorldMatrix(place);
        render->SetVertexBuffer(box.Get());
        render->DrawVertexBuffer();
        // Off again for the sheet, which is made without normals and should show whichever way its
        // triangles wind.
        render->EnableLighting(false);
        render->SetCullMode(CullMode::None);
    }

    void DrawSheet() {
        // The box's rotation and position are still set; without this the sheet would be turned
        // and moved with it.
        render->SetWorldMatrix(Matrix3D::Identity());
        render->SetTexture(stripes.Get(), 0);
        render->EnableBlending(true);
        render->SetVertexBuffer(sheet.Get());
        render->DrawVertexBuffer();
        render->EnableBlending(false);
    }

    void MakeMeshes() {
        box = MakeBox(40);
        VertexBuffer::CreateArgs sheetArgs(4, 4);
        sheetArgs.colorSetCount = 1;
        sheetArgs.texCoordDims = {2};
        sheet = render->CreateVertexBuffer(sheetArgs);
        // The sheet is 140 units wide and its texture runs from 0 to 4 across, so one repeat takes
        // 35 units: 17.5 of stripe and 17.5 of gap.
        const float positions[] = {90, 60, 500, 230, 60, 500, 90, 160, 500, 230, 160, 500};
        const float coordinates[] = {0, 0, 4, 0, 0, 1, 4, 1};
        // Yellow on the left runs to green on the right, while alpha falls from 0.9 at y = 60 to
        // 0.5 at y = 160.
        const float colors[] = {1, 1, 0, 0.9f, 0, 1, 0, 0.9f, 1, 1, 0, 0.5f, 0, 1, 0, 0.5f};
        const int indices[] = {0, 1, 2, 3};
        sheet->SetPositionsRaw(positions, 0, 4, 0);
        sheet->SetTexCoordsRaw(coordinates, 0);
        sheet->SetColorsRaw(colors, 0, 4, 0);
        sheet->SetIndices(indices, 0, 4, 0);
        sheet->SetPrimitiveType(PrimitiveType::TriangleStrip);

        std::uint8_t pixels[4 * 8];
        // The pixels are white throughout and only alpha drops to 0 from the fifth one on, so the
        // vertex colours alone tint the stripes.
        for (int i = 0; i < 8; ++i)
            for (int channel = 0; channel < 4; ++channel)
                pixels[4 * i + channel] = i < 4 ? 255 : channel == 3 ? 0 : 255;
        Texture::CreateArgs2D texture;
        texture.alphaMode = Texture::AlphaMode::AlphaChannel;
        texture.filter = Texture::Filter::Nearest;
        texture.bitmap = {8, 1, 1, PixelFormats::RGBA, sizeof pixels, sizeof pixels, pixels, nullptr};
        stripes = render->CreateTexture(texture);
    }

    RefPointer<VertexBuffer> MakeBox(float halfSize) {
        // Six faces with 4 corners and 6 indices each. Faces don't share corners, since a corner
        // needs the normal of its own face.
        VertexBuffer::CreateArgs args(24, 36);
        args.withNormals = true;
        const RefPointer<VertexBuffer> made = render->CreateVertexBuffer(args);
        std::vector<float> positions, normals;
        std::vector<int> indices;
        for (int axis = 0; axis < 3; ++axis)
            for (float side : {-1.0f, 1.0f}) {
                const int first = static_cast<int>(positions.size()) / 3;
                for (int corner = 0; corner < 4; ++corner)
                    for (int i = 0; i < 3; ++i) {
                        // Mirroring by side keeps the winding alike as seen from outside;
                        // otherwise culling would take the wrong faces. On axis 0 and side 1,
                        // corners 0, 1 and 2 are (1, -1, -1), (1, 1, -1) and (1, -1, 1), which
                        // wind about +x. On side -1 the y values swap signs and the winding is
                        // about -x.
                        const float across = corner & 1 ? side : -side, up = corner & 2 ? 1.0f : -1.0f;
                        positions.push_back(halfSize * (i == axis ? side : i == (axis + 1) % 3 ? across : up));
                        normals.push_back(i == axis ? side : 0);
                    }
                for (int index : {0, 1, 2, 2, 1, 3})
                    indices.push_back(first + index);
            }
        made->SetPositionsRaw(positions.data(), 0, 24, 0);
        made->SetNormalsRaw(normals.data(), 0, 24);
        made->SetIndices(indices.data(), 0, 36, 0);
        return made;
    }

    RefPointer<VertexBuffer> box, sheet;
    RefPointer<Texture> stripes;
};

// The same picture, whatever the driver may do for it.
TEST_F(CompatibilityLevelTest, EveryLevelDrawsTheScene) {
    // By GLExtensionsTest, shaders are given up at 20, vertex buffers are gone by 60 and the
    // remaining features at 80, so these steps take the renderer through quite different ways of
    // drawing.
    for (unsigned level : {0u, 20u, 40u, 60u, 80u}) {
        render = MakeRender(level);
        ASSERT_TRUE(render);
        MakeMeshes();
        DrawScene();
        EXPECT_TRUE(MatchesPicture(ReadPicture(), "SmallScene")) << "at level " << level;
    }
}
}
