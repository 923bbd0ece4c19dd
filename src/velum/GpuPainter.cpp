/*
 * Draws with OpenGL ES the quads that a Painter has gathered. The constructor builds one program
 * for each set of shader definitions; show() walks the batches in order, chooses the program, sets
 * uniforms as far as needed and draws as many quads as each batch counts. A batch knows no start
 * of its own, so the quads must lie in the order of the batches, which Painter::end() brings
 * about.
 */
#include "velum/GpuPainter.h"

#include <algorithm>
#include <cstddef>
#include <string>
#include <vector>

#include "platform/Gl.h"

namespace velum {

namespace {

constexpr int quadsInIndexBuffer = 16384;  // as many as 16 bits can number

// All is highp: a software renderer has a fast path for upright rectangles, and conversions would close it.
const char* const vertexShader = R"(#version 300 es
layout(location = 0) in vec2 place;
layout(location = 1) in vec2 texel;
#ifdef TINTED
layout(location = 2) in vec4 color;
out highp vec4 tint;
#endif
uniform highp vec4 screen;
uniform highp sampler2D picture;
out highp vec2 at;
void main() {
    // One colour comes from the middle of the first texel, which is white. At its edge a software renderer
    // would take the long way.
    at = texel.x < -0.5 ? 0.5 / vec2(textureSize(picture, 0)) : texel;
#ifdef TINTED
    tint = color;
#endif
    gl_Position = vec4(place * screen.xy + screen.zw, 0.0, 1.0);
}
)";

// Colours come in and go out multiplied with their alpha. A filter works on plain ones, so alpha
// is divided out and multiplied back in. Where it is under 0.0001, step() drops the offset, which
// could otherwise give empty texels a colour.
const char* const fragmentShader = R"(#version 300 es
precision highp float;
precision highp sampler2D;
uniform sampler2D picture;
in vec2 at;
#ifdef TINTED
in vec4 tint;
#endif
#ifdef FILTERED
uniform mat4 matrix;
uniform vec4 offset;
#endif
out vec4 result;

vec4 texelsHere() {
#ifdef SHRUNK
    // Each mixes four texels, so that together they see sixteen.
    vec2 right = dFdx(at) / 4.0, down = dFdy(at) / 4.0;
    return (texture(picture, at - right - down) + texture(picture, at + right - down) +
            texture(picture, at - right + down) + texture(picture, at + right + down)) / 4.0;
#else
    return texture(picture, at);
#endif
}

void main() {
#ifdef FILTERED
    vec4 c = texelsHere() * tint;
    c.rgb /= max(c.a, 0.0001);
    c = clamp(matrix * c + offset * step(0.0001, c.a), 0.0, 1.0);
    result = vec4(c.rgb * c.a, c.a);
#elif defined(TINTED)
    result = texelsHere() * tint;
#else
    result = texelsHere();
#endif
}
)";

// Mesa's software renderer sees that two triangles are a rectangle only if a whole call fits into its 4 KB
// for vertices, with 16 bytes for the place and for each of the others. The last quad never does.
constexpr int quadsPerSoftwareCall(int values) {
    // With 2 values 4096 / 32 gives 128 corners, 32 quads and so 31; with 3 it is 85, 21 and 20.
    return 4096 / (16 * values) / 4 - 1;
}

// The definitions go behind the first line, as GLSL wants #version before all else.
std::string with(const char* shader, const char* definitions) {
    std::string source = shader;
    return source.insert(source.find('\n') + 1, definitions);
}

}  // namespace

GpuPainter::GpuPainter() : isSoftware_(platform::rendersInSoftware()) {
    // In the order of Kind, by which show() picks a program.
    const char* const definitions[kinds] = {"", "#define TINTED\n", "#define TINTED\n#define FILTERED\n",
                                            "#define TINTED\n#define SHRUNK\n",
                                            "#define TINTED\n#define FILTERED\n#define SHRUNK\n"};
    for (int kind = 0; kind < kinds; ++kind) {
        Program& program = programs_[kind];
        program.id = platform::makeProgram(with(vertexShader, definitions[kind]),
                                           with(fragmentShader, definitions[kind]), {"place", "texel"});
        program.screen = glGetUniformLocation(program.id, "screen");
        program.matrix = glGetUniformLocation(program.id, "matrix");
        program.offset = glGetUniformLocation(program.id, "offset");
    }

    glGenVertexArrays(1, &attributes_);
    glGenBuffers(1, &vertices_);
    // show() binds no index buffer, it relies on the one that this vertex array remembers; so the
    // indices are made while it is bound.
    glBindVertexArray(attributes_);
    indices_ = platform::makeQuadIndices(quadsInIndexBuffer);
    for (GLuint attribute : {0u, 1u, 2u}) glEnableVertexAttribArray(attribute);
    glBindVertexArray(0);

    platform::Picture white(1, 1);
    std::fill(white.pixels.begin(), white.pixels.end(), std::uint8_t{255});
    white.order = platform::Picture::Order::bgra;
    white_ = platform::makeTexture(white);
}

GpuPainter::~GpuPainter() {
    for (const Program& program : programs_) glDeleteProgram(program.id);
    glDeleteBuffers(1, &vertices_);
    glDeleteBuffers(1, &indices_);
    glDeleteVertexArrays(1, &attributes_);
    glDeleteTextures(1, &white_);
}

void GpuPainter::clear(std::uint32_t color) const {
    const auto channel = [&](int shift) { return static_cast<float>(color >> shift & 255) / 255; };
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDisable(GL_SCISSOR_TEST);
    glClearColor(channel(16), channel(8), channel(0), 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

// If `isNew` is false the quads come from the last upload, while batches and filters are still
// read from the painter; they must belong together.
void GpuPainter::show(const Painter& painter, const Size& screen, bool isNew) {
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    const int side =
        platform::useWholeScreen(static_cast<int>(screen.width), static_cast<int>(screen.height));
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_STENCIL_TEST);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glEnable(GL_BLEND);
    // For colours already multiplied with alpha. A tint whose alpha was taken away only adds to
    // what is there, which is how Painter makes lights.
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glActiveTexture(GL_TEXTURE0);

    glBindVertexArray(attributes_);
    glBindBuffer(GL_ARRAY_BUFFER, vertices_);
    if (isNew)
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(painter.quads().size() * sizeof(DrawnQuad)),
                     painter.quads().data(), GL_STREAM_DRAW);

    int block = -1;  // of as many quads as the indices reach
    int kind = -1, filter = -1, first = 0;
    for (const Batch& batch : painter.batches()) {
        const GLuint texture = batch.texture ? batch.texture->handle() : white_;
        // The quads of a released texture are still in the buffer. Unless `first` passes them, all
        // later batches would draw the wrong ones.
        if (!texture) {  // released
            first += batch.quadCount;
            continue;
        }
        // Only a batch that is neither shrunk nor filtered nor tinted can do without the colour.
        const int needed = batch.shrunk        ? batch.filter >= 0 ? shrunkAndFiltered : shrunk
                           : batch.filter >= 0 ? filtered
                           : batch.tinted      ? tinted
                                               : plain;
        if (needed != kind) {
            kind = needed;
            // The new program may hold the filter of an earlier batch, so the next check must set
            // it again.
            filter = -1;
            glUseProgram(programs_[kind].id);
            // From px to clip space, y downwards: with a side of 1000 the point (500, 0) comes to
            // (0, 1).
            glUniform4f(programs_[kind].screen, 2.0f / static_cast<float>(side),
                        -2.0f / static_cast<float>(side), -1, 1);
        }
        if (batch.filter != filter) {
            filter = batch.filter;
            const ColorMatrix& m = painter.filter(filter);
            // Four rows of five; the fifth number of each is the offset. GL_TRUE says that the
            // matrix comes in rows.
            const float matrix[] = {m[0],  m[1],  m[2],  m[3],  m[5],  m[6],  m[7],  m[8],
                                    m[10], m[11], m[12], m[13], m[15], m[16], m[17], m[18]};
            glUniformMatrix4fv(programs_[kind].matrix, 1, GL_TRUE, matrix);
            glUniform4f(programs_[kind].offset, m[4], m[9], m[14], m[19]);
        }
        glBindTexture(GL_TEXTURE_2D, texture);

        const int quadsPerCall =
            isSoftware_ ? quadsPerSoftwareCall(kind == plain ? 2 : 3) : quadsInIndexBuffer;
        for (const int end = first + batch.quadCount; first < end;) {
            // 16-bit indices can't reach beyond a block, so the attributes start anew at each:
            // quad 20000 is number 3616 in block 1.
            if (first / quadsInIndexBuffer != block) {
                block = first / quadsInIndexBuffer;
                const std::size_t start =
                    static_cast<std::size_t>(block) * quadsInIndexBuffer * sizeof(DrawnQuad);
                const auto attribute = [&](GLuint index, GLint size, GLenum type, std::size_t offset) {
                    glVertexAttribPointer(index, size, type, type == GL_UNSIGNED_BYTE, sizeof(Corner),
                                          reinterpret_cast<const void*>(start + offset));
                };
                attribute(0, 2, GL_FLOAT, offsetof(Corner, x));
                attribute(1, 2, GL_FLOAT, offsetof(Corner, u));
                attribute(2, 4, GL_UNSIGNED_BYTE, offsetof(Corner, color));
            }
            const int inBlock = first % quadsInIndexBuffer;
            // A call ends with the batch, the limit or the block, whichever comes first. From
            // 16380 to 16400 on a GPU it draws 4 quads, then 16 in the next block.
            const int count = std::min({end - first, quadsPerCall, quadsInIndexBuffer - inBlock});
            glDrawElements(GL_TRIANGLES, count * 6, GL_UNSIGNED_SHORT,
                           reinterpret_cast<const void*>(static_cast<std::size_t>(inBlock) * 12));
            first += count;
        }
    }
    glBindVertexArray(0);
    glBindBuffer(GL_ARRAY_BUFFER, 0);
}

}  // namespace velum
