/*
 * Draws an image or a plain fill, with a text over it. The setters store what Draw reads later and
 * ask for a new drawing when the look may change. The first setter that concerns the text makes
 * the text layout. Texture and layout are both watched, so a change made directly to one of them
 * also leads to a new drawing. Size flows both ways: an image or a measured text can set the
 * control's size, and the control's size can set where lines break.
 */
#include "UI/RenderControl.h"
#include "Render/ImageLoader.h"
#include "Render/Render.h"
#include "UI/ControlDrawContext.h"
#include "UI/ControlManager.h"

namespace PLOQ {
RenderControl::RenderControl(ControlManager& controlManager) : BufferedAbleRenderControl(controlManager) {
    AddBehaviour(SizeFromImage);
}

RenderControl::~RenderControl() = default;

void RenderControl::SetImage(Texture* texture, const std::optional<Rect>& source) {
    const Rect rect = source.value_or(texture ? Rect(texture->GetSize()) : Rect());
    if (image == texture && imageRect == rect)
        return;
    // Both bases of the watcher have a SetSubject, so the call names one. The watcher moves on
    // before `image` lets go of the old texture, which may be the last hold on it.
    watcher.TextureObserver::SetSubject(texture);
    image = texture;
    imageRect = rect;
    InvalidateUnlessDrawing();
    // A mirrored source runs backwards, from 24 to 8 for example, and still gives a width of 16.
    if (ShowsPlainImage() && HasBehaviour(SizeFromImage))
        SetSize(rect.AbsSize());
}

void RenderControl::SetImageByName(const String& name) {
    Rect rect;
    // The loader fills in `rect`, the part of the texture that belongs to the name. The pointer
    // holds the texture until SetImage has taken it.
    const RefPointer<Texture> texture = ImageLoader::GetInstance()->LoadTexture(name, rect);
    SetImage(texture.Get(), rect);
}

void RenderControl::SetImageShader(Shader* shader) {
    imageShader = shader;
    InvalidateUnlessDrawing();
}

void RenderControl::SetTileImage(bool tiles) {
    // The exchange returns the former value, so setting the same again draws nothing anew.
    if (std::exchange(isTiled, tiles) != tiles)
        InvalidateUnlessDrawing();
}

void RenderControl::SetFrame(const FrameWidths& columns, const FrameWidths& rows, FrameCenter center) {
    if (frameColumns == columns && frameRows == rows && frameCenter == center)
        return;
    frameColumns = columns;
    frameRows = rows;
    frameCenter = center;
    // Widths don't show while the image isn't drawn as a frame. SetDrawImageAsFrame asks for the
    // drawing when that changes.
    if (isFrame)
        InvalidateUnlessDrawing();
    // The minimum only grows: columns of 7, 0 and 17 raise a minimum of 10 to 24 but leave one of
    // 30. Narrower borders set later don't lower it again.
    SetMinSize({Max(GetMinSize().x, columns.Sum()), Max(GetMinSize().y, rows.Sum())});
}

void RenderControl::SetDrawImageAsFrame(bool drawsFrame) {
    if (std::exchange(isFrame, drawsFrame) != drawsFrame)
        InvalidateUnlessDrawing();
}

void RenderControl::SetTransparent(bool transparent) {
    // With an image there is no fill, so the change wouldn't show.
    if (std::exchange(isTransparent, transparent) != transparent && !image)
        InvalidateUnlessDrawing();
}

TextLayoutRender* RenderControl::EnsureTextLayout() {
    if (!textLayout) {
        TextLayout::CreateArgs arguments{String()};
        // If the renderer makes none, this passes null and changes nothing, and the caller gets
        // null.
        SetTextLayout(GetManager().GetRender().CreateObject<TextLayoutRender>(arguments).Get());
    }
    return textLayout.Get();
}

void RenderControl::SetTextLayout(TextLayoutRender* layout) {
    if (textLayout == layout)
        return;
    watcher.TextLayoutObserver::SetSubject(layout);
    textLayout = layout;
    // A layout from outside brings its own line width, so it is fitted to the control at once.
    WrapTextAtWidth();
    InvalidateUnlessDrawing();
}

void RenderControl::WrapTextAtWidth() {
    // The fraction is cut off, so that 100.7 becomes 100 and lines don't get wider than the
    // control.
    if (textLayout && HasBehaviour(WrapsText))
        textLayout->SetMaxWidth(static_cast<int>(GetSize().x));
}

bool RenderControl::SetText(const String& text) {
    return EnsureTextLayout() && textLayout->SetText(text);
}

bool RenderControl::SetFont(Font* font) {
    return EnsureTextLayout() && textLayout->SetFont(font);
}

bool RenderControl::SetTextAlignment(HorizontalAlignment horizontal, VerticalAlignment vertical) {
    return EnsureTextLayout() && textLayout->SetAlignment(horizontal, vertical);
}

bool RenderControl::SetHAlignment(HorizontalAlignment horizontal) {
    return EnsureTextLayout() && textLayout->SetHorizontalAlignment(horizontal);
}

bool RenderControl::SetVAlignment(VerticalAlignment vertical) {
    return EnsureTextLayout() && textLayout->SetVerticalAlignment(vertical);
}

void RenderControl::SetAlignmentOffsets(const Vector2& offset) {
    if (std::exchange(textOffset, offset) != offset)
        InvalidateUnlessDrawing();
}

Vector2 RenderControl::MeasureText(int maxWidth) {
    if (!textLayout)
        return {};
    // The limit stays in the layout after the measuring. With WrapsText, the next change of the
    // rectangle puts the control's width in its place.
    textLayout->SetMaxWidth(maxWidth);
    const Vector2 needed = textLayout->GetSize();
    if (!ShowsPlainImage())
        return needed;
    // A text of 130 x 15 on an image of 100 x 20 gives 100 x 15.
    return {Min(needed.x, imageRect.AbsWidth()), Min(needed.y, imageRect.AbsHeight())};
}

bool RenderControl::ResizeToFitText(int maxWidth) {
    return SetSize(MeasureText(maxWidth));
}

bool RenderControl::ResizeHeightToFitText() {
    return SetSize({GetSize().x, MeasureText(static_cast<int>(GetSize().x)).y});
}

void RenderControl::RectangleChanged(const Vector2& oldPosition, const Vector2& oldSize) {
    WrapTextAtWidth();
    BufferedAbleRenderControl::RectangleChanged(oldPosition, oldSize);
}

void RenderControl::Draw(ControlDrawContext& context) {
    context.SetViewport(ViewportMode::TwoD);
    const Color color = GetEffectiveColor();
    // An invisible control skips its text too, as the text is drawn in the same colour.
    if (color.a <= 0.0001f)
        return;
    if (image) {
        if (imageShader)
            context.GetRender().SetShader(imageShader.Get());
        DrawImage(context, color);
        // Taken back before the text, which is drawn without the image's shader.
        if (imageShader)
            context.GetRender().SetShader(nullptr);
    } else if (!isTransparent) {
        context.FillRect(color, Rect(GetSize()));
    }
    DrawText(context, color);
}

void RenderControl::DrawImage(ControlDrawContext& context, const Color& color) {
    const Rect whole(GetSize());
    if (isFrame) {
        // Control and source are cut with the same border widths, so the corners aren't scaled.
        // With columns of 4, 1 and 1, a control 100 wide is cut at 4 and 99, and a source from 45
        // to 51 at 49 and 50. The middle width isn't used here.
        NineSlices rects = CutIntoSlices(whole, frameColumns, frameRows);
        if (frameCenter == FrameCenter::Empty)
            rects[CenterSlice] = {};
        context.DrawSlices(rects, *image, CutIntoSlices(imageRect, frameColumns, frameRows), color);
    } else if (isTiled) {
        // Counted in whole textures: a control 160 wide over a texture allocated 64 wide runs from
        // 0 to 2.5. The image's rectangle plays no part.
        Rect coordinates = whole;
        coordinates.DivideBy(image->GetAllocatedSize());
        context.DrawImage(whole, *image, coordinates, color);
    } else {
        context.DrawImagePart(whole, *image, imageRect, color);
    }
}

void RenderControl::DrawText(ControlDrawContext& context, const Color& color) {
    if (textLayout)
        context.DrawText(textLayout->AlignRect(GetSize(), textOffset), *textLayout, color);
}
}
