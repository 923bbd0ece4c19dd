#include "platform/ScreenPicture.h"

namespace platform {

namespace {

// Two triangles that need no vertex buffer. Mesa's software renderer would not see a rectangle in a strip.
constexpr std::string_view vertexShader = R"(#version 300 es
uniform highp vec4 place;  // left, top, right, bottom in clip space
out highp vec2 uv;
void main() {
    const int corners[6] = int[6](0, 1, 2, 1, 3, 2);
    int corner = corners[gl_VertexID];
    uv = vec2(corner & 1, corner >> 1);
    gl_Position = vec4(mix(place.xy, place.zw, uv), 0.0, 1.0);
})";
constexpr std::string_view fragmentShader = R"(#version 300 es
precision highp float;
uniform highp sampler2D picture;
in vec2 uv;
out vec4 color;
void main() { color = texture(picture, uv); })";

}  // namespace

ScreenPicture::ScreenPicture(const Picture& picture)
    : size_{static_cast<double>(picture.width), static_cast<double>(picture.height)},
      texture_(makeTexture(picture)),
      program_(makeProgram(vertexShader, fragmentShader, {})) {
    glBindTexture(GL_TEXTURE_2D, 0);
}

ScreenPicture::~ScreenPicture() {
    glDeleteTextures(1, &texture_);
    glDeleteProgram(program_);
}

void ScreenPicture::draw(const Rect& place, Size screen) const {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    const double side = useWholeScreen(static_cast<int>(screen.width), static_cast<int>(screen.height));
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glUseProgram(program_);
    const auto clipX = [&](double x) { return static_cast<float>(2 * x / side - 1); };
    const auto clipY = [&](double y) { return static_cast<float>(1 - 2 * y / side); };
    glUniform4f(glGetUniformLocation(program_, "place"), clipX(place.x), clipY(place.y), clipX(place.right()),
                clipY(place.bottom()));
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture_);
    glBindVertexArray(0);
    glDrawArrays(GL_TRIANGLES, 0, 6);
    glBindTexture(GL_TEXTURE_2D, 0);
    glUseProgram(0);
}

}  // namespace platform
