#pragma once

#include <string>

#include "base/Geometry.h"
#include "moraki/BaseView.h"
#include "moraki/QuadBuffer.h"

class BaseRender;
class RenderBounds;
class TransformationMatrix;

// A sprite's picture as a quad of the renderer's buffer. The first picture gives the sprite its size; later
// ones only change what is seen.
class GpuImage : public BaseView {
public:
    // The picture, or the one of that name.
    GpuImage(int layer, std::string asset, const AtlasReference* picture = nullptr)
        : BaseView(layer, picture), assetId(std::move(asset)) {}

    static constexpr std::uint32_t TINTED = 1, PREMULTIPLIED_ALPHA = 2, COMPRESSED = 4;

    void bind() override;
    void config() override;
    void destroy() override;
    void setAtlasReference(const AtlasReference* picture) override;
    void updateCoords() override;
    // Whether a touch meets what it shows. In units from the top left of the untrimmed picture.
    bool hitTest(Point local) const;  // nothing asks

    // For the sprite's filters.
    void updateRGBAFilter(std::uint32_t rgba);
    void updateShaderType(int type);

    // For the renderer. Neighbours with the same state are drawn together: bits 0 to 2 as above, 8 to 15 the
    // shader type, from 16 on the atlas.
    std::uint32_t state() const { return state_; }
    // The low half of the last state that there is a program for.
    std::uint32_t programId() const { return programId_; }
    int slot() const { return slot_; }  // none: not drawn
    const MorakiAtlas* atlas() const { return atlas_; }

    const std::string assetId;

private:
    void atlasChanged();
    void stateChanged();
    void writeTint(std::uint32_t rgba);

    RenderBounds* bounds_ = nullptr;
    TransformationMatrix* matrix_ = nullptr;
    BaseRender* render_ = nullptr;
    const MorakiAtlas* atlas_ = nullptr;
    QuadVertex* quad_ = nullptr;
    int slot_ = QuadBuffer::none;
    std::uint32_t state_ = 0;
    std::uint32_t programId_ = 0;
};
