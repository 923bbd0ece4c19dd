#include "platform/ScreenPicture.h"

namespace platform {

namespace {

// A strip of four corners that needs no vertex buffer.
constexpr std::string_view vertexShader = R"(#version 300 es
uniform vec4 place;  // left, top, right, bottom in clip space
out vec2 uv;
void main() {
    uv = vec2(gl_VertexID & 1, gl_VertexID >> 1);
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
    glViewport(0, 0, static_cast<GLsizei>(screen.width), static_cast<GLsizei>(screen.height));
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glUseProgram(program_);
    const auto clipX = [&](double x) { return static_cast<float>(2 * x / screen.width - 1); };
    const auto clipY = [&](double y) { return static_cast<float>(1 - 2 * y / screen.height); };
    glUniform4f(glGetUniformLocation(program_, "place"), clipX(place.x), clipY(place.y), clipX(place.right()),
                clipY(place.bottom()));
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, texture_);
    glBindVertexArray(0);
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    glBindTexture(GL_TEXTURE_2D, 0);
    glUseProgram(0);
}

}  // namespace platform
