/*
 * Renders skins in software into a picture held in memory and packs that picture as PNG bytes.
 * DrawSkins fits one view around all the skins it is given, draws their triangles through a depth
 * buffer twice as fine as the target square, and blends the samples over what the picture already
 * holds. Front faces get their colour from Shade, which lights the normal that BendNormal tilts
 * near edges. Colours stay unclamped doubles until MakePNG turns them into bytes.
 */
#include "Workshop/Picture.h"
#include <algorithm>
#include <png.h>
#include <stdexcept>

namespace PLOQ::Workshop {
Picture::Picture(int newWidth, int newHeight, Colour fill)
    : width(newWidth), height(newHeight), pixels(static_cast<std::size_t>(newWidth) * newHeight, fill) {}

std::string Picture::MakePNG(Channels channels) const {
    std::string bytes;
    // Highlights can lift a channel above 1, so it is clamped before it becomes a byte: 1.2 gives
    // 255, 0.5 gives 128.
    const auto add = [&](double value) { bytes += static_cast<char>(std::lround(std::clamp(value, 0.0, 1.0) * 255)); };
    for (const Colour& c : pixels) {
        add(c.red);
        add(c.green);
        add(c.blue);
        if (channels == Channels::RGBA)
            add(c.alpha);
    }
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(width);
    image.height = static_cast<png_uint_32>(height);
    // Must agree with the loop above, which appended four bytes a pixel for RGBA and three
    // otherwise.
    image.format = channels == Channels::RGBA ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
    // libpng reads the room available from `size` and writes the length used back into it, so the
    // buffer starts at the upper bound and is cut down afterwards.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string file(size, '\0');
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, bytes.data(), 0, nullptr))
        throw std::runtime_error(std::string("cannot pack a picture: ") + image.message);
    file.resize(size);
    return file;
}

namespace {
struct View {
    Vec viewer, right, up, middle;
    double scale;
};

struct Triangle {
    Vec places[3], normals[3];
    const float* edges[3]; // their groups in the table of edges
    std::array<float, 2> texture[3];
};

class Canvas {
public:
    // `colours` takes its length from `depths`, and `depths` from `size`, so the members must stay
    // declared in this order. A depth of -1e30 marks a pixel as untouched, which At recognises.
    explicit Canvas(int newSize)
        : size(newSize), depths(static_cast<std::size_t>(size) * size, -1e30), colours(depths.size()) {}
    void Draw(const PlacedSkin&, const View&);
    // Null where nothing was drawn.
    const Colour* At(int x, int y) const {
        const std::size_t at = static_cast<std::size_t>(y) * size + x;
        return depths[at] > -1e29 ? &colours[at] : nullptr;
    }

private:
    void Draw(const Triangle&, const View&, Colour, bool isChequered);

    int size;
    std::vector<double> depths;
    std::vector<Colour> colours;
};
}

// What Content/README.md tells a fragment to do; the slopes of the distance come from the triangle itself.
static Vec BendNormal(const Triangle& t, const double (&share)[3]) {
    constexpr double width = 0.03;
    const Vec right = t.places[1] - t.places[0], up = t.places[2] - t.places[0], face = Cross(right, up);
    const Vec normal = Unit(t.normals[0] * share[0] + t.normals[1] * share[1] + t.normals[2] * share[2]);
    Vec lean;
    // Four records of four floats, one for each edge considered: the distance to it, then how far
    // to lean towards it and how far sideways. All are interpolated from the corners by their
    // shares.
    for (int record = 0; record < 16; record += 4) {
        double edge[3] = {};
        for (int k = 0; k < 3; ++k)
            for (int corner = 0; corner < 3; ++corner)
                edge[k] += t.edges[corner][record + k] * share[corner];
        // The gradient of the distance across the triangle, up to a positive factor: `Cross(up,
        // face)` is square to `up`, `Cross(face, right)` to `right`, so each difference counts
        // along its own side only.
        const Vec away = Cross(up, face) * (t.edges[1][record] - t.edges[0][record]) +
                         Cross(face, right) * (t.edges[2][record] - t.edges[0][record]);
        // Points to where the distance shrinks. Where it is the same at all corners, `away` is
        // zero, and the lower bound keeps the division finite so that the record adds nothing.
        const Vec direction = -away * (1 / std::max(Length(away), 1e-20));
        // The lean fades linearly with the distance: full at 0, half at 0.015, none from 0.03 on.
        lean += (direction * edge[1] + Cross(normal, direction) * edge[2]) * std::clamp(1 - edge[0] / width, 0.0, 1.0);
    }
    return Unit(normal + lean);
}

static Triangle TriangleOf(const Mesh& mesh, std::size_t firstIndex, const Placement& place) {
    Triangle triangle;
    for (int k = 0; k < 3; ++k) {
        const std::uint32_t corner = mesh.indices[firstIndex + k];
        triangle.places[k] = place.Point(mesh.positions[corner]);
        triangle.normals[k] = place.Direction(mesh.normals[corner]);
        // `edgeEntries` runs parallel to `indices`, not to the vertices, so one vertex can have
        // different edges in different triangles. The pointer leads into the mesh, which must
        // outlive the triangle.
        triangle.edges[k] = &mesh.edges[mesh.edgeEntries[firstIndex + k]];
        triangle.texture[k] =
            mesh.textureCoordinates.empty() ? std::array<float, 2>{} : mesh.textureCoordinates[corner];
    }
    return triangle;
}

Vec BendNormal(const Mesh& mesh, std::size_t firstIndex, const double (&share)[3]) {
    return BendNormal(TriangleOf(mesh, firstIndex, {}), share);
}

static Colour Shade(const Triangle& t, const double (&share)[3], Vec viewer, Colour colour, bool isChequered) {
    double u = 0, v = 0;
    for (int k = 0; k < 3; ++k) {
        u += t.texture[k][0] * share[k];
        v += t.texture[k][1] * share[k];
    }
    const Vec normal = BendNormal(t, share);
    if (isChequered) { // red at the picture's top left corner
        // Four cells for each unit of u and v. With u = 0.3 and v = 0.6 this is column 1, row 2;
        // their sum is odd, so the cell is darkened to 0.8.
        const int column = static_cast<int>(u * 4), row = static_cast<int>(v * 4);
        colour = column + row == 0 ? Colour{0.9, 0.1, 0.1} : colour * ((column + row) % 2 ? 0.8 : 1);
    }
    const Vec light = Unit(Vec{-0.35, 0.8, 0.5});
    // Faces turned away from the light keep 0.35 of their colour; those that face it fully get all
    // of it.
    const double diffuse = std::max(0.0, Dot(normal, light)) * 0.65 + 0.35;
    const double highlight = std::pow(std::max(0.0, Dot(normal, Unit(light + viewer))), 40) * 0.45;
    return {colour.red * diffuse + highlight, colour.green * diffuse + highlight, colour.blue * diffuse + highlight, 1};
}

void Canvas::Draw(const PlacedSkin& placed, const View& view) {
    for (const Mesh& mesh : placed.skin.surfaces)
        for (std::size_t i = 0; i < mesh.indices.size(); i += 3)
            Draw(TriangleOf(mesh, i, placed.place), view, placed.colour, !mesh.textureCoordinates.empty());
}

void Canvas::Draw(const Triangle& t, const View& view, Colour colour, bool isChequered) {
    Vec flat[3];
    // Projects without perspective to pixels, y running down, and keeps the distance towards the
    // viewer in z, so the greater z is the nearer. Depth is therefore linear over the triangle and
    // can be mixed by the shares.
    for (int k = 0; k < 3; ++k)
        flat[k] = {size / 2.0 + (Dot(t.places[k], view.right) - view.middle.x) * view.scale,
                   size / 2.0 - (Dot(t.places[k], view.up) - view.middle.y) * view.scale,
                   Dot(t.places[k], view.viewer)};
    // Twice the signed area. A triangle seen edge-on is dropped, since the shares are divided by
    // this.
    const double area = Cross(flat[1] - flat[0], flat[2] - flat[0]).z;
    if (std::abs(area) < 1e-9)
        return;
    // Clips to the canvas. Beyond the right or lower border the first pixel exceeds the last, and
    // the loops do not run.
    const auto range = [&](double a, double b, double c) {
        return std::pair(std::max(0, static_cast<int>(std::min({a, b, c}))),
                         std::min(size - 1, static_cast<int>(std::max({a, b, c}))));
    };
    const auto [x0, x1] = range(flat[0].x, flat[1].x, flat[2].x);
    const auto [y0, y1] = range(flat[0].y, flat[1].y, flat[2].y);
    for (int y = y0; y <= y1; ++y)
        for (int x = x0; x <= x1; ++x) {
            const Vec place{x + 0.5, y + 0.5, 0};
            double share[3];
            // Each share is the part of the area opposite its corner. Dividing by the signed area
            // makes the shares positive inside for either winding, so backs are drawn too.
            for (int k = 0; k < 3; ++k)
                share[k] = Cross(flat[(k + 2) % 3] - flat[(k + 1) % 3], place - flat[(k + 1) % 3]).z / area;
            const double depth = flat[0].z * share[0] + flat[1].z * share[1] + flat[2].z * share[2];
            const std::size_t at = static_cast<std::size_t>(y) * size + x;
            if (share[0] < 0 || share[1] < 0 || share[2] < 0 || depth <= depths[at])
                continue;
            depths[at] = depth;
            // y runs down, so what is counter-clockwise from outside has a negative area here.
            colours[at] = area > 0 ? Colour{1, 0, 0.8, 1} : Shade(t, share, view.viewer, colour, isChequered);
        }
}

void DrawSkins(Picture& picture, int left, int top, int size, const std::vector<PlacedSkin>& skins, Vec from) {
    constexpr int finer = 2;
    View view;
    // The direction must not be parallel to Up, or the cross product below has no length.
    view.viewer = Unit(from);
    view.right = Unit(Cross(Up, view.viewer));
    view.up = Cross(view.viewer, view.right);
    Box box;
    for (const PlacedSkin& placed : skins)
        for (const Mesh& mesh : placed.skin.surfaces)
            for (const Vec corner : mesh.positions) {
                const Vec place = placed.place.Point(corner);
                box.Add({Dot(place, view.right), Dot(place, view.up), 0});
            }
    view.middle = box.Centre();
    // The longer extent fills 92 percent of the canvas: with a size of 100, 184 of 200 samples.
    view.scale = size * finer * 0.92 / std::max(box.Size().x, box.Size().y);
    Canvas canvas(size * finer);
    for (const PlacedSkin& placed : skins)
        canvas.Draw(placed, view);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            // Picture::At does not check its range, so the whole square must lie inside the
            // picture.
            Colour& pixel = picture.At(left + x, top + y);
            Colour sum{0, 0, 0, 1};
            for (int k = 0; k < finer * finer; ++k) {
                const Colour* sample = canvas.At(x * finer + k % finer, y * finer + k / finer);
                // An empty sample takes the old pixel, which softens outlines against the
                // background. `pixel` may change only after all four samples are summed, and its
                // alpha becomes 1 across the whole square.
                const Colour& seen = sample ? *sample : pixel;
                sum.red += seen.red / (finer * finer);
                sum.green += seen.green / (finer * finer);
                sum.blue += seen.blue / (finer * finer);
            }
            pixel = sum;
        }
}
}
