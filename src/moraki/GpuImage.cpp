/*
 * Puts a sprite's picture into a quad of the renderer's buffer and keeps the state by which quads
 * are drawn together. bind() fetches the neighbouring components, then config() finds the picture,
 * sets the size of the box and takes a slot. After that, setAtlasReference() writes the texture
 * coordinates, updateCoords() the corner positions, and the filter calls the tint and the shader
 * bits.
 */
#include "moraki/GpuImage.h"

#include <cmath>

#include "base/Log.h"
#include "moraki/BaseRender.h"
#include "moraki/GameRoot.h"
#include "moraki/GameSprite.h"

void GpuImage::bind() {
    BaseView::bind();
    bounds_ = owner()->get<RenderBounds>();
    matrix_ = owner()->get<TransformationMatrix>();
    render_ = root_->render;
}

void GpuImage::config() {
    if (initialized) return;
    if (!reference_) reference_ = root_->atlasReference(assetId);
    // A scene with a source of pictures reports the missing name and tries a substitute; one
    // without goes on silently and takes no slot.
    if (!reference_ && root_->options.atlasReference) {
        root_->traceOnce("-------------------ATLAS REFERENCE NOT FOUND--------------- : " + assetId);
        reference_ = root_->atlasReference("missing_texture");
    }
    BaseView::config();
    if (!reference_) return;

    bounds_->baseWidth = reference_->width;
    bounds_->baseHeight = reference_->height;
    // With no loaded atlas quad_ stays null. The writers below then skip the vertices, while the
    // box is still kept up.
    if (reference_->atlas && reference_->atlas->loaded) slot_ = render_->quads.take();
    if (slot_ != QuadBuffer::none) {
        quad_ = render_->quads.at(slot_);
        writeTint(0xFFFFFFFF);
    }
    setAtlasReference(reference_);
}

void GpuImage::destroy() {
    if (slot_ != QuadBuffer::none) render_->quads.giveBack(slot_);
    slot_ = QuadBuffer::none;
    quad_ = nullptr;
    BaseView::destroy();
    bounds_ = nullptr;
    matrix_ = nullptr;
}

void GpuImage::setAtlasReference(const AtlasReference* picture) {
    // An animation may lack a picture. The one before stays.
    if (!picture) return;
    reference_ = picture;
    if (picture->atlas != atlas_) {
        atlas_ = picture->atlas;
        atlasChanged();
    }
    // Before bind() and after destroy() there is no box. The picture is remembered all the same,
    // and config() prefers it to a search by name.
    if (!bounds_) return;
    if (quad_) {
        const auto uMin = static_cast<float>(picture->uMin), uMax = static_cast<float>(picture->uMax);
        const auto vMin = static_cast<float>(picture->vMin), vMax = static_cast<float>(picture->vMax);
        quad_[0].u = quad_[1].u = uMin;
        quad_[2].u = quad_[3].u = uMax;
        quad_[1].v = quad_[3].v = vMin;
        quad_[0].v = quad_[2].v = vMax;
    }
    bounds_->update();
    // A turned picture of another size has another box.
    if (matrix_ && matrix_->modificationDone())
        if (Layer* mine = layer()) mine->changed();
}

void GpuImage::updateCoords() {
    const AtlasReference* picture = reference_;
    if (!picture) return;
    RenderBounds& box = *bounds_;
    const double left = box.point.x + picture->frameX, right = box.right + picture->frameXR;
    const double top = box.point.y + picture->frameY, bottom = box.bottom + picture->frameYR;
    // Left bottom, left top, right bottom, right top: the same order in which setAtlasReference()
    // hands out u and v.
    Point corners[4] = {{left, bottom}, {left, top}, {right, bottom}, {right, top}};

    if (matrix_ && matrix_->modificationDone()) {
        // The turn goes about the middle of the untrimmed picture: with the box at x = 10 and a
        // width of 40 that is x = 30.
        const Point middle{box.point.x + picture->width / 2, box.point.y + picture->height / 2};
        Matrix turn;
        turn.translate(-middle.x, -middle.y);
        turn.concat(matrix_->modificationMatrix());
        turn.translate(middle.x, middle.y);
        for (Point& corner : corners) corner = turn.apply(corner);

        const Rect turned =
            turn.bounds({box.point.x, box.point.y, box.right - box.point.x, box.bottom - box.point.y});
        // The box now becomes the one around the turned picture, so corners and middle had to be
        // taken from it before this.
        box.point = {turned.x, turned.y};
        box.right = turned.right();
        box.bottom = turned.bottom();
    }
    if (!quad_) return;
    for (int i = 0; i < 4; ++i) {
        quad_[i].x = static_cast<float>(corners[i].x);
        quad_[i].y = static_cast<float>(corners[i].y);
    }
}

bool GpuImage::hitTest(Point local) const {
    if (!reference_ || !reference_->atlas) return false;
    const AtlasReference& picture = *reference_;
    double x = std::floor(local.x - picture.frameX);
    const double y = std::floor(local.y - picture.frameY);
    if (x < 0 || y < 0 || x >= picture.atlasWidth || y >= picture.atlasHeight) return false;
    // In a picture 10 wide, x = 2 becomes 7.
    if (picture.uMin > picture.uMax) x = picture.atlasWidth - 1 - x;  // seen in a mirror
    const HitData& mask = picture.atlas->hit;
    // Without a mask the whole rectangle counts as hit.
    return mask.source.empty() || mask.hitTest(picture.x + x, picture.y + y);
}

void GpuImage::updateRGBAFilter(std::uint32_t rgba) {
    const std::uint32_t tinted = rgba != 0xFFFFFFFF ? TINTED : 0;
    // The state changes just when a tint comes or goes. From white to red it does; from red to
    // blue only the vertices are rewritten.
    if (tinted != (state_ & TINTED)) {
        state_ ^= TINTED;
        stateChanged();
    }
    writeTint(rgba);
}

void GpuImage::writeTint(std::uint32_t rgba) {
    if (!quad_) return;
    for (int i = 0; i < 4; ++i) {
        // Red is in the highest byte: 0xFF800040 gives red 255, green 128, blue 0, alpha 64.
        quad_[i].red = static_cast<std::uint8_t>(rgba >> 24);
        quad_[i].green = static_cast<std::uint8_t>(rgba >> 16);
        quad_[i].blue = static_cast<std::uint8_t>(rgba >> 8);
        quad_[i].alpha = static_cast<std::uint8_t>(rgba);
    }
}

void GpuImage::updateShaderType(int type) {
    state_ = (state_ & ~0xFF00u) | (static_cast<std::uint32_t>(type) & 0xFF) << 8;
    stateChanged();
}

void GpuImage::atlasChanged() {
    // Keeps the shader type and TINTED, and drops the old atlas with its two flags. An atlas with
    // id 5 then adds 0x50000.
    state_ &= 0xFFFF & ~(PREMULTIPLIED_ALPHA | COMPRESSED);
    if (atlas_) {
        state_ |= static_cast<std::uint32_t>(atlas_->id) << 16;
        if (atlas_->premultipliedAlpha) state_ |= PREMULTIPLIED_ALPHA;
        if (atlas_->compressed) state_ |= COMPRESSED;
    }
    stateChanged();
}

void GpuImage::stateChanged() {
    if ((state_ >> 8 & 0xFF) <= FilterManager::BLINK_BLACK)
        programId_ = state_ & 0xFFFF;
    else
        trace("Error shader not found for filter state" + std::to_string(state_));
}
