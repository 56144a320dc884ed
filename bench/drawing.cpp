// A busy scene: two thousand turning pictures from three sheets. The GPU's own work is left out, and what
// remains is measured against the least that any program would do for the same quads.

#include <GLES3/gl3.h>
#include <ctime>

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "bench.h"
#include "platform/app/application.h"
#include "platform/scene/mesh.h"
#include "platform/scene/renderer.h"

using namespace platform;

namespace {

// The division drops its remainder: 2000 / 3 gives 666 pictures a sheet, 1998 in all, and bareTime
// draws the same 666 quads a sheet. More than 16384 views would overflow the 16-bit indices there,
// since each quad takes four vertices.
constexpr int views = 2000, sheets = 3, frames = 200;

using bench::cpuSeconds;

struct Place {
    double x, y, angle;
};
// Both sides of the comparison call this for each view and frame, so the cost of its sines is in
// both times. The centres stay within x 25 to 625 and y 78 to 1078, inside the stage of 650 ×
// 1156. View 0 in frame 0 has t = 0 and lands on (325, 1078) with angle 1.
Place placeOf(int view, int frame) {
    const double t = view * 0.7 + frame * 0.02;
    return {325 + 300 * std::sin(t), 578 + 500 * std::cos(t * 1.3), t * 0.7 + 1};
}

double sceneTime() {
    const Ref<Renderer> renderer =
        make<Renderer>([] { return make<Container>(); }, Rect{0, 0, 650, 1156}, Renderer::Gpu::current);
    renderer->setStageSize(650, 1156);
    renderer->start();
    std::vector<Ref<Image>> images;
    for (int sheet = 0; sheet < sheets; ++sheet) {
        const Ref<Texture> texture = Texture::fromColor(1024, 1024, 0x80c040);
        for (int i = 0; i < views / sheets; ++i) {
            // Thirty columns of 32 pixels take 960 of the sheet's 1024. The last picture, i = 665,
            // lies in column 5 and row 22, at (160, 704), so no region leaves the texture.
            images.push_back(make<Image>(Texture::region(texture, {i % 30 * 32.0, i / 30 * 32.0, 32, 32})));
            // The pivot is the middle of the 32 pixel square, so the picture turns about its
            // centre, as the quads in bareTime do with their half edge of 16.
            images.back()->setPivot({16, 16});
            renderer->root()->addChild(images.back());
        }
    }
    // One drawing before the clock starts keeps the work of a first frame out of the measured
    // ones.
    renderer->draw();
    // From here the GPU drops all primitives after the vertex stage and no pixel is filled. The
    // state belongs to the context, which bareTime uses next, so it is switched off again after
    // the loop.
    glEnable(GL_RASTERIZER_DISCARD);
    const double start = cpuSeconds();
    for (int frame = 0; frame < frames; ++frame) {
        for (std::size_t i = 0; i < images.size(); ++i) {
            const Place place = placeOf(static_cast<int>(i), frame);
            images[i]->setPosition({place.x, place.y});
            images[i]->setRotation(place.angle);
        }
        renderer->draw();
    }
    const double spent = cpuSeconds() - start;
    glDisable(GL_RASTERIZER_DISCARD);
    renderer->dispose();
    return spent;
}

// The vertex shader turns stage pixels into clip space with y upwards: (0, 0) becomes (-1, 1), and
// (650, 1156) becomes (1, -1). Locations 0 and 1 must match the attribute pointers set in
// bareTime.
GLuint program() {
    const GLuint made = glCreateProgram();
    const auto add = [&](GLenum kind, const char* text) {
        const GLuint shader = glCreateShader(kind);
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        glAttachShader(made, shader);
    };
    add(GL_VERTEX_SHADER,
        "#version 300 es\nlayout(location=0) in vec4 a; layout(location=1) in vec4 c; out vec2 uv; out vec4 "
        "tint;\n"
        "void main() { gl_Position = vec4(a.x / 325.0 - 1.0, 1.0 - a.y / 578.0, 0, 1); uv = a.zw; tint = c; "
        "}");
    add(GL_FRAGMENT_SHADER,
        "#version 300 es\nprecision highp float; uniform sampler2D t; in vec2 uv; in vec4 tint; out vec4 "
        "colour;\n"
        "void main() { colour = texture(t, uv) * tint; }");
    glLinkProgram(made);
    return made;
}

double bareTime() {
    // Four floats fill bytes 0 to 15 and the colour follows at 16, which is the offset given to
    // the second attribute pointer. A new field before the colour would move it.
    struct Vertex {
        float x, y, u, v;
        std::uint32_t colour;
    };
    std::vector<Vertex> vertices(views * 4);
    std::vector<std::uint16_t> triangles;
    for (int quad = 0; quad < views; ++quad) {
        // Two triangles share the diagonal from corner 1 to corner 2. Quad 1 gives 4, 5, 6 and 6,
        // 5, 7.
        for (const int corner : {0, 1, 2, 2, 1, 3})
            triangles.push_back(static_cast<std::uint16_t>(quad * 4 + corner));
    }
    std::array<GLuint, 2> buffers{};
    std::array<GLuint, sheets> textures{};
    glGenBuffers(2, buffers.data());
    glGenTextures(sheets, textures.data());
    for (const GLuint texture : textures) {
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 1024, 1024, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    }
    const GLuint shaders = program();
    GLuint array = 0;
    glGenVertexArrays(1, &array);
    // The vertex array must be bound before the index buffer and the attribute pointers, because
    // it records them; the loop then needs no further setup for its draw calls.
    glBindVertexArray(array);
    glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(triangles.size() * 2), triangles.data(),
                 GL_STATIC_DRAW);
    glVertexAttribPointer(0, 4, GL_FLOAT, GL_FALSE, sizeof(Vertex), nullptr);
    glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), reinterpret_cast<void*>(16));
    glEnableVertexAttribArray(0);
    glEnableVertexAttribArray(1);
    glUseProgram(shaders);
    glEnable(GL_RASTERIZER_DISCARD);

    const double start = cpuSeconds();
    for (int frame = 0; frame < frames; ++frame) {
        for (int quad = 0; quad < views; ++quad) {
            const Place place = placeOf(quad, frame);
            const double cosine = std::cos(place.angle) * 16, sine = std::sin(place.angle) * 16;
            for (int corner = 0; corner < 4; ++corner) {
                // Bit 0 of the corner picks the side in x and bit 1 the side in y, so corner 0 is
                // (-1, -1) and corner 3 is (1, 1).
                const double x = corner & 1 ? 1 : -1, y = corner & 2 ? 1 : -1;
                vertices[static_cast<std::size_t>(quad * 4 + corner)] = {
                    static_cast<float>(place.x + x * cosine - y * sine),
                    static_cast<float>(place.y + x * sine + y * cosine), static_cast<float>(quad % 30) / 32,
                    static_cast<float>(quad / 30 % 30) / 32, 0xffffffff};
            }
        }
        glClear(GL_COLOR_BUFFER_BIT);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(Vertex)),
                     vertices.data(), GL_STREAM_DRAW);
        for (int sheet = 0; sheet < sheets; ++sheet) {
            glBindTexture(GL_TEXTURE_2D, textures[static_cast<std::size_t>(sheet)]);
            constexpr int part = views / sheets * 6;
            // With a buffer bound, the last argument is an offset in bytes. A sheet has 666 × 6 =
            // 3996 indices of two bytes, so sheet 2 starts at 15984.
            glDrawElements(GL_TRIANGLES, part, GL_UNSIGNED_SHORT,
                           reinterpret_cast<void*>(std::intptr_t{sheet} * part * 2));
        }
    }
    const double spent = cpuSeconds() - start;
    glDisable(GL_RASTERIZER_DISCARD);
    glBindVertexArray(0);
    glDeleteVertexArrays(1, &array);
    glDeleteProgram(shaders);
    glDeleteTextures(sheets, textures.data());
    glDeleteBuffers(2, buffers.data());
    return spent;
}

// The application must live through all the runs, as both functions make GL calls that need a
// current context. Scene and bare runs alternate, so a slow spell of the machine tends to touch
// both.
const bench::Row busyScene("drawing 2000 moving views, against bare quads", 1.6, "×", [] {
    const Application application(Application::Window::hidden);
    double scene = sceneTime(), bare = bareTime();
    for (int i = 0; i < 4; ++i) {  // the ratio of the best, not the best ratio
        scene = std::min(scene, sceneTime());
        bare = std::min(bare, bareTime());
    }
    return scene / bare;
});

}  // namespace
