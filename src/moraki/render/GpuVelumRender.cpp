#include "moraki/render/GpuVelumRender.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <string>

#include "moraki/FpsSync.h"
#include "moraki/GameRoot.h"
#include "moraki/GameSprite.h"
#include "moraki/Viewport.h"
#include "platform/Gl.h"
#include "platform/NativeStage.h"

namespace {

constexpr int quadsInIndexBuffer = QuadBuffer::MAX_VERTEX_COUNT / QuadBuffer::VERTEX_PER_QUAD;

// All is highp: a software renderer has a fast path for upright rectangles, and conversions would close it.
const char* const vertexShader = R"(
in vec2 place;
in vec2 texel;
#ifdef TINTED
in vec4 color;
out highp vec4 tint;
#endif
uniform highp vec2 scale;
out highp vec2 at;
void main() {
    at = texel;
#ifdef TINTED
    tint = color;
#ifdef PREMULTIPLIED
    tint.rgb *= tint.a;
#endif
#endif
    gl_Position = vec4(place * scale + vec2(-1.0, 1.0), 0.0, 1.0);
}
)";

const char* const fragmentShader = R"(
precision highp float;
precision highp sampler2D;
uniform sampler2D picture;
uniform vec4 pulse;
in vec2 at;
#ifdef TINTED
in vec4 tint;
#else
const vec4 tint = vec4(1.0);
#endif
out vec4 result;
float gray(vec4 c) { return dot(c.rgb, vec3(0.85, 0.387, 0.114)); }
void main() {
    vec4 t = texture(picture, at);
#if SHADER == 0
    result = t * tint;
#elif SHADER == 1
    result = t * tint * pulse;
#elif SHADER == 2
    result = vec4(vec3(gray(t)), t.a) * tint;
#elif defined(TINTED)
    result = vec4(vec3(gray(t)), t.a) * tint * pulse;
#else
    result = t * pulse;
#endif
}
)";

// Of an upright picture only what lies on the screen. The software renderer cuts up what reaches far beyond
// it, and then finds no rectangles there any more.
void trimToScreen(std::array<QuadVertex, QuadBuffer::VERTEX_PER_QUAD>& quad, const Rect& camera) {
    auto& [bottomLeft, topLeft, bottomRight, topRight] = quad;
    const bool isUpright = bottomLeft.x == topLeft.x && bottomRight.x == topRight.x &&
                           bottomLeft.y == bottomRight.y && topLeft.y == topRight.y;
    if (!isUpright) return;
    // A mirrored one runs the other way.
    const auto trim = [](float& from, float& to, float& texelFrom, float& texelTo, double size) {
        if (from == to) return;
        const float texelsPerUnit = (texelTo - texelFrom) / (to - from), most = static_cast<float>(size);
        const float first = std::clamp(from, 0.0f, most), last = std::clamp(to, 0.0f, most);
        texelFrom += (first - from) * texelsPerUnit;
        texelTo += (last - to) * texelsPerUnit;
        from = first, to = last;
    };
    trim(topLeft.x, bottomRight.x, topLeft.u, bottomRight.u, camera.width);
    trim(topLeft.y, bottomRight.y, topLeft.v, bottomRight.v, camera.height);
    bottomLeft.x = topLeft.x, bottomLeft.u = topLeft.u;
    bottomLeft.y = bottomRight.y, bottomLeft.v = bottomRight.v;
    topRight.x = bottomRight.x, topRight.u = bottomRight.u;
    topRight.y = topLeft.y, topRight.v = topLeft.v;
}

std::size_t programIndex(std::uint32_t programId) {
    constexpr std::uint32_t lowBits = GpuImage::TINTED | GpuImage::PREMULTIPLIED_ALPHA;
    return programId >> 8 << 2 | (programId & lowBits);
}

}  // namespace

void GpuVelumRender::config() {
    BaseRender::config();
    if (attributes_ || !platform::theStage().isOpen()) return;

    for (std::uint32_t type = 0; type < 4; ++type)
        for (std::uint32_t bits = 0; bits < 4; ++bits) {
            std::string head = "#version 300 es\n#define SHADER " + std::to_string(type) + "\n";
            if (bits & GpuImage::TINTED) head += "#define TINTED\n";
            if (bits & GpuImage::PREMULTIPLIED_ALPHA) head += "#define PREMULTIPLIED\n";
            Program& program = programs_[programIndex(type << 8 | bits)];
            program.id = platform::makeProgram(head + vertexShader, head + fragmentShader,
                                               {"place", "texel", "color"});
            program.darkens = type == FilterManager::BLINK_BLACK;
            program.scale = glGetUniformLocation(program.id, "scale");
            program.pulse = glGetUniformLocation(program.id, "pulse");
        }
    isSoftware_ = platform::rendersInSoftware();

    glGenVertexArrays(1, &attributes_);
    glGenBuffers(1, &vertices_);
    glBindVertexArray(attributes_);
    indices_ = platform::makeQuadIndices(quadsInIndexBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, vertices_);
    const auto attribute = [](GLuint index, GLint size, GLenum type, std::size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, size, type, type == GL_UNSIGNED_BYTE, sizeof(QuadVertex),
                              reinterpret_cast<const void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, offsetof(QuadVertex, x));
    attribute(1, 2, GL_FLOAT, offsetof(QuadVertex, u));
    attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(QuadVertex, red));
    glBindVertexArray(0);
}

void GpuVelumRender::destroy() {
    BaseRender::destroy();
    if (!attributes_) return;
    farAtlases_.release();
    for (const Program& program : programs_) glDeleteProgram(program.id);
    glDeleteBuffers(1, &vertices_);
    glDeleteBuffers(1, &indices_);
    glDeleteVertexArrays(1, &attributes_);
    attributes_ = 0;
}

void GpuVelumRender::update() {
    if (!attributes_) return;
    seen_.clear();
    calls_.clear();
    farAtlases_.beginFrame();
    for (const Layer* layer : gameRoot_->layers)
        for (const GameSprite* sprite : layer->renderChildren()) {
            const GpuImage& image = *sprite->view;
            if (image.slot() == QuadBuffer::none) continue;
            const Matrix& transform = sprite->matrix->modificationMatrix();
            const unsigned texture = farAtlases_.textureFor(
                *image.atlas(), viewport_->scale() / std::hypot(transform.a, transform.b));
            if (calls_.empty() || calls_.back().state != image.state() || calls_.back().texture != texture ||
                calls_.back().count == quadsPerCall(image))
                calls_.push_back({image.state(), image.programId(), image.atlas()->premultipliedAlpha,
                                  texture, seen_.size(), 0});
            ++calls_.back().count;
            std::copy_n(quads.at(image.slot()), QuadBuffer::VERTEX_PER_QUAD, seen_.emplace_back().begin());
            trimToScreen(seen_.back(), viewport_->rect());
        }
}

// Mesa's software renderer sees that two triangles are a rectangle only in a call whose vertices fit into its
// 4 KB: 16 bytes for the place and for each value that goes along. That halves its work.
std::size_t GpuVelumRender::quadsPerCall(const GpuImage& image) const {
    if (!isSoftware_) return quadsInIndexBuffer;
    return 4096 / (16 * (image.state() & GpuImage::TINTED ? 3 : 2)) / QuadBuffer::VERTEX_PER_QUAD - 1;
}

void GpuVelumRender::draw() {
    if (!attributes_) return;
    // Nothing is left of the last frame: the interface has drawn since.
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    const double side = platform::useWholeScreen(platform::theStage().width(), platform::theStage().height());
    // From canvas units to that square.
    const Rect& camera = viewport_->rect();
    const Point scale{2 * platform::theStage().width() / (camera.width * side),
                      -2 * platform::theStage().height() / (camera.height * side)};
    for (GLenum off : {GL_SCISSOR_TEST, GL_STENCIL_TEST, GL_DEPTH_TEST, GL_CULL_FACE}) glDisable(off);
    glEnable(GL_BLEND);
    glActiveTexture(GL_TEXTURE0);
    glBindVertexArray(attributes_);
    glBindBuffer(GL_ARRAY_BUFFER, vertices_);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(seen_.size() * sizeof(Quad)), seen_.data(),
                 GL_STREAM_DRAW);

    const Call* last = nullptr;
    const Program* program = nullptr;
    for (const Call& call : calls_) {
        if (!last || call.texture != last->texture) {
            glBindTexture(GL_TEXTURE_2D, call.texture);
            glBlendFunc(call.premultiplied ? GL_ONE : GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
        }
        const Program& needed = programs_[programIndex(call.program)];
        if (program != &needed) use(*(program = &needed), scale);
        constexpr std::size_t indexBytes = 6 * sizeof(std::uint16_t);
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(call.count * 6), GL_UNSIGNED_SHORT,
                       reinterpret_cast<const void*>(call.first * indexBytes));
        last = &call;
    }
    glBindVertexArray(0);
    glBindBuffer(GL_ARRAY_BUFFER, 0);
    glBindTexture(GL_TEXTURE_2D, 0);
}

void GpuVelumRender::use(const Program& program, Point scale) const {
    // Up and down again in 120 steps.
    const double beat = std::abs((gameRoot_->frameNum % 120 - 60) / 60.0);
    glUseProgram(program.id);
    glUniform2f(program.scale, static_cast<float>(scale.x), static_cast<float>(scale.y));
    const float light = static_cast<float>(0.5 + 0.5 * beat);
    if (program.darkens)
        glUniform4f(program.pulse, light, light, light, 1);
    else
        glUniform4f(program.pulse, 1, 0.75f, light, static_cast<float>(beat));
}
