#include "platform/Gl.h"

#include <cstring>
#include <vector>

#include "base/Error.h"

namespace platform {

namespace {

// Shaders and programs are asked in the same way, by functions of their own.
template <class Get, class Words, class Delete>
GLuint checked(const char* what, GLuint made, GLenum status, Get get, Words getWords, Delete remove) {
    GLint worked = 0;
    get(made, status, &worked);
    if (worked) return made;
    char words[1024] = "";
    getWords(made, sizeof words, nullptr, words);
    remove(made);
    throw Error(std::string(what) + ": " + words);
}

GLuint compile(GLenum kind, std::string_view source) {
    const GLuint shader = glCreateShader(kind);
    const char* text = source.data();
    const auto length = static_cast<GLint>(source.size());
    glShaderSource(shader, 1, &text, &length);
    glCompileShader(shader);
    return checked("shader", shader, GL_COMPILE_STATUS, glGetShaderiv, glGetShaderInfoLog, glDeleteShader);
}

}  // namespace

GLuint makeProgram(std::string_view vertexShader, std::string_view fragmentShader,
                   std::initializer_list<const char*> attributes) {
    const GLuint vertex = compile(GL_VERTEX_SHADER, vertexShader);
    const GLuint fragment = compile(GL_FRAGMENT_SHADER, fragmentShader);
    const GLuint program = glCreateProgram();
    glAttachShader(program, vertex);
    glAttachShader(program, fragment);
    GLuint place = 0;
    for (const char* name : attributes) glBindAttribLocation(program, place++, name);
    glLinkProgram(program);
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    return checked("shader program", program, GL_LINK_STATUS, glGetProgramiv, glGetProgramInfoLog,
                   glDeleteProgram);
}

GLenum uploadFormat(Picture::Order order) {
    static const bool takesBgra = hasExtension("GL_EXT_texture_format_BGRA8888");
    return order == Picture::Order::bgra && takesBgra ? GL_BGRA_EXT : GL_RGBA;
}

GLuint makeTexture(const Picture& picture, bool mipLevels) {
    GLuint texture = 0;
    glGenTextures(1, &texture);
    fillTexture(texture, picture);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mipLevels ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    if (mipLevels) glGenerateMipmap(GL_TEXTURE_2D);
    return texture;
}

void fillTexture(GLuint texture, const Picture& picture) {
    if (picture.pixels.empty()) return fillTexture(texture, Picture(1, 1, picture.order));
    glBindTexture(GL_TEXTURE_2D, texture);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 4);
    const GLenum format = uploadFormat(picture.order);
    glTexImage2D(GL_TEXTURE_2D, 0, static_cast<GLint>(format), picture.width, picture.height, 0, format,
                 GL_UNSIGNED_BYTE, picture.pixels.data());
    if (picture.order == Picture::Order::bgra && format != GL_BGRA_EXT) {
        // The sampler puts red and blue back in their places.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R, GL_BLUE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, GL_RED);
    }
}

GLuint makeQuadIndices(int quads) {
    std::vector<std::uint16_t> indices;
    indices.reserve(static_cast<std::size_t>(quads) * 6);
    for (int quad = 0; quad < quads; ++quad)
        for (int corner : {0, 1, 2, 1, 3, 2})
            indices.push_back(static_cast<std::uint16_t>(quad * 4 + corner));
    GLuint buffer = 0;
    glGenBuffers(1, &buffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffer);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * sizeof indices[0]),
                 indices.data(), GL_STATIC_DRAW);
    return buffer;
}

bool hasExtension(std::string_view name) {
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLint i = 0; i < count; ++i)
        if (name == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, static_cast<GLuint>(i))))
            return true;
    return false;
}

int useWholeScreen(int width, int height) {
    int side = 1024;
    while (side < width || side < height) side *= 2;
    glViewport(0, height - side, side, side);
    return side;
}

bool rendersInSoftware() {
    const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return renderer.find("llvmpipe") != renderer.npos;
}

}  // namespace platform
