/*
 * Draws frames of textured quads through OpenGL ES 3 and keeps the GPU objects this takes.
 * gpu::start() must come first, with a context current; before it, and after contextLost() or
 * freeAll(), drawing, reading and uploading send nothing to the GPU. gpu::draw() puts the quads of
 * the whole frame into one vertex buffer, then gives each pass to a PassRun, which picks a program
 * for each batch. All share one State, in which textures enter themselves, so that a lost context
 * can be forgotten and a new one filled.
 */
#include "platform/scene/gpu.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <unordered_set>

#include "platform/core/log.h"

namespace platform {

namespace {

// Brings a region's coordinates to the GPU's range of -1 to 1 with one scale and one shift. The
// slot is flat, since a number that picks a texture must not be blended between corners.
constexpr const char* vertexShader = R"(#version 300 es
layout(location = 0) in vec4 corner;  // place, then place in the texture
layout(location = 1) in vec4 tint;
layout(location = 2) in uint itsSlot;
uniform vec4 view;
out highp vec2 uv;
out lowp vec4 color;
flat out uint slot;
void main() {
    gl_Position = vec4(corner.xy * view.xy + view.zw, 0.0, 1.0);
    uv = corner.zw;
    color = tint;
    slot = itsSlot;
})";

// In recolored() the fourth value of a row is multiplied by alpha: an offset of 0.2 adds 0.1 at
// alpha 0.5. The clamp to c.a keeps the rule of multiplied alpha that no colour exceeds its alpha.
constexpr const char* fragmentHead = R"(#version 300 es
precision highp float;
in highp vec2 uv;
in lowp vec4 color;
uniform sampler2D picture;
uniform sampler2D mask;
uniform vec4 recolor[3];
uniform vec4 extra;
uniform vec4 region;  // where the mask begins, and its parts of a pixel
out vec4 result;
vec4 recolored(vec4 c) {
    return vec4(clamp(vec3(dot(recolor[0], c), dot(recolor[1], c), dot(recolor[2], c)), 0.0, c.a), c.a);
}
)";

// Alpha is multiplied into all colours, so the offsets of a recolouring are scaled by it.
constexpr const char* fragmentBodies[] = {
    // plain
    "void main() { result = texture(picture, uv) * color; }",
    // untinted: what most pictures are
    "void main() { result = texture(picture, uv); }",
    // recolor
    "void main() { result = recolored(texture(picture, uv) * color); }",
    // masked
    "void main() { vec2 at = (gl_FragCoord.xy - region.xy) * region.zw;"
    "  float share = at == clamp(at, 0.0, 1.0) ? texture(mask, at).a : 0.0;"
    "  result = recolored(texture(picture, uv) * color * (extra.x > 0.5 ? 1.0 - share : share)); }",
    // blur: at most 12 samples to each side, further apart for a wide blur
    "void main() { float reach = extra.z * 2.5; float apart = max(1.0, reach / 12.0); vec4 sum = "
    "texture(picture, uv);"
    "  float total = 1.0;"
    "  for (float i = 1.0; i <= 12.0; i += 1.0) { float far = i * apart; if (far > reach + 1.0) break;"
    "    float weight = exp(-far * far / (2.0 * extra.z * extra.z)); vec2 aside = extra.xy * far;"
    "    sum += (texture(picture, uv + aside) + texture(picture, uv - aside)) * weight; total += 2.0 * "
    "weight; }"
    "  result = sum / total * color; }",
    // glow
    "void main() { result = recolored(color * min(1.0, texture(picture, uv).a * extra.x)); }",
    // manyTextures: their numbers must be constants
    "flat in uint slot; uniform sampler2D pictures[8];"
    "vec4 texel() { switch (slot) {"
    "  case 0u: return textureLod(pictures[0], uv, 0.0); case 1u: return textureLod(pictures[1], uv, 0.0);"
    "  case 2u: return textureLod(pictures[2], uv, 0.0); case 3u: return textureLod(pictures[3], uv, 0.0);"
    "  case 4u: return textureLod(pictures[4], uv, 0.0); case 5u: return textureLod(pictures[5], uv, 0.0);"
    "  case 6u: return textureLod(pictures[6], uv, 0.0); default: return textureLod(pictures[7], uv, 0.0); } "
    "}"
    "void main() { result = texel() * color; }",
};
// State has one place for each body, and programOf() uses the number of a GpuProgram as the index,
// so the bodies must stand in the order of that enum.
constexpr std::size_t programCount = std::size(fragmentBodies);

// Name 0 means not linked yet. A location of -1 means that the body does not use the uniform, and
// PassRun then leaves recolor and extra unsent.
struct Program {
    GLuint name = 0;
    GLint view = -1, recolor = -1, extra = -1, region = -1;
};

struct VertexBuffer {
    GLuint array = 0, buffer = 0;
    // The room in the buffer, not what was last drawn. At 0 the first quads make draw() allocate
    // it.
    std::size_t quads = 0;
};

struct State {
    bool active = false;
    std::array<Program, programCount> programs;
    // Used in turn: the GPU may still read the former ones.
    std::array<VertexBuffer, 3> vertexBuffers;
    std::size_t turn = 0;
    GLuint indexBuffer = 0, frameBuffer = 0;
    std::size_t indexedQuads = 0;
    // Not owners: the constructor of a texture enters it and the destructor takes it out.
    std::unordered_set<GpuTexture*> textures;
    std::shared_ptr<GpuTexture> white;
};

State& state() {
    static State* the = new State;  // textures in static variables may outlive everything else
    return *the;
}

// A failed compile is logged, with at most 999 characters of the report, and the shader is
// returned all the same. The caller has to delete it.
GLuint compile(GLenum kind, const std::string& source) {
    const GLuint shader = glCreateShader(kind);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (!good) {
        std::array<char, 1000> report{};
        glGetShaderInfoLog(shader, static_cast<GLsizei>(report.size()), nullptr, report.data());
        Log::error(std::string("shader: ") + report.data());
    }
    return shader;
}

Program link(const char* body) {
    Program program;
    program.name = glCreateProgram();
    const GLuint vertex = compile(GL_VERTEX_SHADER, vertexShader);
    const GLuint fragment = compile(GL_FRAGMENT_SHADER, std::string(fragmentHead) + body);
    glAttachShader(program.name, vertex);
    glAttachShader(program.name, fragment);
    glLinkProgram(program.name);
    // GL keeps an attached shader until its program is deleted, so both can be given up here.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    program.view = glGetUniformLocation(program.name, "view");
    program.recolor = glGetUniformLocation(program.name, "recolor");
    program.extra = glGetUniformLocation(program.name, "extra");
    program.region = glGetUniformLocation(program.name, "region");
    // glUniform calls act on the program in use, so this comes before them. The units are set once
    // for good: picture reads unit 0, mask unit 1, and pictures[n] unit n. A sampler the body
    // lacks has location -1, which GL ignores.
    glUseProgram(program.name);
    glUniform1i(glGetUniformLocation(program.name, "picture"), 0);
    glUniform1i(glGetUniformLocation(program.name, "mask"), 1);
    constexpr std::array<GLint, GpuBatch::mostTextures> units{0, 1, 2, 3, 4, 5, 6, 7};
    glUniform1iv(glGetUniformLocation(program.name, "pictures"), units.size(), units.data());
    return program;
}

bool drawsInSoftware() {
    const std::string driver = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return std::ranges::any_of(std::array{"llvmpipe", "softpipe", "SwiftShader", "Software"},
                               [&](const char* name) { return driver.find(name) != driver.npos; });
}

/// Linked when it is first used: most scenes need two or three of them.
const Program& programOf(GpuProgram kind) {
    const auto index = static_cast<std::size_t>(kind);
    Program& program = state().programs[index];
    // Linking changes the program in use. PassRun::draw() is not misled, as the address of a
    // program it has not used yet differs from program_ and makes it call glUseProgram.
    if (!program.name) program = link(fragmentBodies[index]);
    return program;
}

// Needs the vertex array bound, since that array records the element buffer. Refilling keeps the
// buffer's name, so the other arrays stay valid. It makes twice what is asked, and at least 4096:
// 3000 quads give 6000, 10 give 4096.
void makeIndices(std::size_t quads) {
    State& s = state();
    if (quads <= s.indexedQuads) return;
    quads = std::max<std::size_t>(quads * 2, 4096);
    std::vector<std::uint32_t> indices;
    indices.reserve(quads * 6);
    // Counterclockwise in the window: a software driver turns all others round, one by one.
    for (std::uint32_t corner = 0; corner < quads * 4; corner += 4) {
        // Two triangles that share the diagonal from corner 1 to corner 2. The second quad gets 4,
        // 6, 5, 5, 6, 7.
        for (const std::uint32_t i : {0U, 2U, 1U, 1U, 2U, 3U}) indices.push_back(corner + i);
    }
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, s.indexBuffer);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * 4), indices.data(),
                 GL_STATIC_DRAW);
    s.indexedQuads = quads;
}

// Halves are rounded away from zero, so 10.5 becomes 11.
GLint wholePixels(double value) { return static_cast<GLint>(std::lround(value)); }

/// Issues the calls of one pass, leaving out settings that are there already.
class PassRun {
public:
    // Works out view_ for the vertex shader. With x 10 and width 100 the scale is 0.02 and the
    // shift -1.2, so 10 lands at -1 and 110 at 1. For the window the vertical scale is negative,
    // which puts the region's top at 1. Width and height are divided by, so neither may be 0.
    PassRun(const GpuFrame& frame, const GpuPass& pass) : frame_(frame), pass_(pass) {
        const Rect& r = pass.region;
        const auto w = static_cast<float>(2 / r.width), h = static_cast<float>(2 / r.height);
        const auto x = static_cast<float>(r.x), y = static_cast<float>(r.y);
        if (pass.target) {
            // Row 0 of a texture is its top, and the bottom of what the GPU draws.
            glBindFramebuffer(GL_FRAMEBUFFER, state().frameBuffer);
            glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, pass.target->name, 0);
            glViewport(0, 0, wholePixels(r.width), wholePixels(r.height));
            glClearColor(0, 0, 0, 0);
            view_ = {w, h, -1 - x * w, -1 - y * h};
        } else {
            glBindFramebuffer(GL_FRAMEBUFFER, 0);
            glViewport(frame.windowLeft, frame.windowBottom, wholePixels(r.width), wholePixels(r.height));
            glClearColor(0, 0, 0, 1);
            view_ = {w, -h, -1 - x * w, 1 + y * h};
        }
        // glClear obeys the scissor box: one left by an earlier pass would keep the rest of the
        // target uncleared.
        glDisable(GL_SCISSOR_TEST);
        glClear(GL_COLOR_BUFFER_BIT);
        // Has to agree with unit_, which starts at 0, or bind() would leave out a switch that is
        // needed.
        glActiveTexture(GL_TEXTURE0);
    }

    void draw(const GpuBatch& batch) {
        const GpuStyle& style = frame_.styles[batch.material.style];
        const Program& program = programOf(programFor(batch, style));
        // Each program has a fixed place in State, so addresses tell them apart. Uniform values
        // stay with their program, so after a switch they are sent again even if the style is the
        // same as before.
        const bool fresh = &program != program_;
        if (fresh) {
            program_ = &program;
            glUseProgram(program.name);
            glUniform4fv(program.view, 1, view_.data());
        }
        if (program.recolor >= 0 && (fresh || style.recolor != last_.recolor)) {
            glUniform4fv(program.recolor, 3, frame_.recolors[style.recolor].rows[0].data());
        }
        const GpuExtra& extra = frame_.extras[style.extra];
        if (program.extra >= 0 && (fresh || style.extra != last_.extra))
            setExtra(program, style.program, extra);

        for (std::size_t unit = 0; unit < batch.textureCount; ++unit) {
            const GpuTexture* texture = batch.textures[unit];
            // A batch without a texture gets the white one, so that its tint alone makes the
            // colour.
            bind(unit, texture ? *texture : *state().white, batch.material.smooth);
        }
        // Blending and scissor settings outlive a pass, and last_ knows nothing of them at first,
        // so the first batch sets both whatever its style.
        if (first_ || style.blend != last_.blend) glBlendFunc(style.blend.source, style.blend.destination);
        if (first_ || style.clip != last_.clip) clip(style.clip);
        first_ = false;
        last_ = style;
        // A quad has 6 indices of 4 bytes, hence 24: firstQuad 10 starts at byte 240, which is
        // index 60 and names corner 40.
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(batch.quads * 6), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(batch.firstQuad * 24));
    }

private:
    // Several textures override the program of the style. As manyTextures neither recolours nor
    // reads extras, only batches of plain styles may gather them.
    static GpuProgram programFor(const GpuBatch& batch, const GpuStyle& style) {
        if (batch.textureCount > 1) return GpuProgram::manyTextures;
        return style.program == GpuProgram::plain && !batch.tinted ? GpuProgram::untinted : style.program;
    }

    // Filtering belongs to the texture, not to the unit, so texture.smooth remembers across passes
    // what the GPU has. Changing it needs the texture bound on the active unit, which is why one
    // already in place is bound again.
    void bind(std::size_t unit, const GpuTexture& texture, bool smooth) {
        if (bound_[unit] == &texture && texture.smooth == smooth) return;
        if (unit != unit_) glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
        unit_ = unit;
        bound_[unit] = &texture;
        glBindTexture(GL_TEXTURE_2D, texture.name);
        if (texture.smooth == smooth) return;
        texture.smooth = smooth;
        const GLint mode = smooth ? GL_LINEAR : GL_NEAREST;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mode);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, mode);
    }

    void setExtra(const Program& program, GpuProgram kind, const GpuExtra& extra) {
        switch (kind) {
            case GpuProgram::blur:
                // With sigma 2 the shader reaches 5 steps, samples one step apart and stops after
                // 6 to each side. With sigma 24 it reaches 60, and its 12 samples lie 5 steps
                // apart.
                glUniform4f(program.extra, extra.stepX, extra.stepY, extra.sigma, 0);
                break;
            case GpuProgram::glow:
                // Multiplies the alpha of the picture, cut at 1: with strength 2, an alpha of 0.5
                // already gives the full colour.
                glUniform4f(program.extra, extra.strength, 0, 0, 0);
                break;
            // Beyond the mask's edges its share counts as 0, so nothing shows there, or all of it
            // when inverted. The mask is dereferenced, so a masked style must have one.
            case GpuProgram::masked:
                glUniform4f(program.extra, extra.inverted ? 1 : 0, 0, 0, 0);
                setMaskRegion(program, extra.maskRegion);
                bind(1, *extra.mask, extra.mask->smooth);
                break;
            default:
                break;
        }
    }

    // The shader compares with window pixels, which count upwards. In a window pass 600 high, with
    // windowBottom 0, a mask at y 100 and 50 high gets top 500 and a negative scale: pixel 500
    // gives 0 and pixel 450 gives 1.
    void setMaskRegion(const Program& program, const Rect& mask) const {
        const double left = mask.x - pass_.region.x + (pass_.target ? 0 : frame_.windowLeft);
        const double top =
            pass_.target ? mask.y - pass_.region.y : pass_.region.bottom() - mask.y + frame_.windowBottom;
        const double down = pass_.target ? 1 : -1;
        glUniform4f(program.region, static_cast<float>(left), static_cast<float>(top),
                    static_cast<float>(1 / mask.width), static_cast<float>(down / mask.height));
    }

    // Index 0 stands for no clipping; the entry at that place is not read here.
    void clip(std::uint16_t index) const {
        if (index == 0) return glDisable(GL_SCISSOR_TEST);
        const Rect& r = frame_.clips[index];
        const double left = r.x - pass_.region.x + (pass_.target ? 0 : frame_.windowLeft);
        // In the window the box is measured from below: in a region from 0 to 600, a clip from 100
        // to 150 starts at 450, plus windowBottom. In a texture row 0 is the top already, so
        // nothing is turned over.
        const double bottom =
            pass_.target ? r.y - pass_.region.y : pass_.region.bottom() - r.bottom() + frame_.windowBottom;
        glEnable(GL_SCISSOR_TEST);
        glScissor(wholePixels(left), wholePixels(bottom), wholePixels(r.width), wholePixels(r.height));
    }

    const GpuFrame& frame_;
    const GpuPass& pass_;
    std::array<float, 4> view_{};
    const Program* program_ = nullptr;
    // Empty at the start of each pass, so nothing is assumed about what uploads or earlier passes
    // left bound.
    std::array<const GpuTexture*, GpuBatch::mostTextures> bound_{};
    std::size_t unit_ = 0;
    bool first_ = true;
    GpuStyle last_;
};

}  // namespace

GpuTexture::GpuTexture(int w, int h) : width(w), height(h) { state().textures.insert(this); }

GpuTexture::~GpuTexture() {
    free();
    state().textures.erase(this);
}

void GpuTexture::create() {
    usable = true;
    if (!gpu::active()) return;
    if (!name) glGenTextures(1, &name);
    // Must match the linear filters set below, as bind() trusts it and would otherwise skip a
    // change.
    smooth = true;
    glBindTexture(GL_TEXTURE_2D, name);
    std::vector<std::uint32_t> pixels;
    if (fill) pixels.assign(static_cast<std::size_t>(width) * static_cast<std::size_t>(height), *fill);
    // Without a fill the null pointer only reserves storage, and its content is undefined until
    // something is uploaded or drawn there.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                 fill ? pixels.data() : nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
}

// What would stick out to the right or below is cut off; if nothing remains, nothing is sent.
void GpuTexture::upload(const Bitmap& bitmap, int x, int y) {
    if (!usable) create();
    const int columns = std::min(width - x, bitmap.width), rows = std::min(height - y, bitmap.height);
    if (!name || columns <= 0 || rows <= 0) return;
    glBindTexture(GL_TEXTURE_2D, name);
    // Lets GL step over the columns cut off. A bitmap 100 wide put at x 200 of a texture 256 wide
    // sends 56 pixels a row, yet the next row still begins 100 further on. The setting is global,
    // so it goes back to 0 afterwards.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, bitmap.width);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, columns, rows, GL_RGBA, GL_UNSIGNED_BYTE, bitmap.pixels.data());
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
}

// Names of a context that is gone are dropped without a GL call. The texture stays in State's set
// and can be created again.
void GpuTexture::free() {
    if (name && gpu::active()) glDeleteTextures(1, &name);
    name = 0;
    usable = false;
}

// Finds the slot with which a quad of another material can join this batch, or nothing if it needs
// a new one. Style and smoothing must agree. With most 8 and textures A and B, B gives 1, and a
// new C is appended and gives 2; a ninth texture is refused. So a call may change the batch.
std::optional<std::uint32_t> GpuBatch::slotFor(const GpuMaterial& other, std::size_t most) {
    if (other == material) return 0;
    if (most == 1 || other.style != material.style || other.smooth != material.smooth) return {};
    std::size_t slot = 0;
    while (slot < textureCount && textures[slot] != other.texture) ++slot;
    if (slot == most) return {};
    if (slot == textureCount) textures[textureCount++] = other.texture;
    return static_cast<std::uint32_t>(slot);
}

namespace gpu {

bool active() { return state().active; }

void start() {
    State& s = state();
    if (s.active) return;
    s.active = true;
    glGenBuffers(1, &s.indexBuffer);
    glGenFramebuffers(1, &s.frameBuffer);
    for (VertexBuffer& vertices : s.vertexBuffers) {
        glGenVertexArrays(1, &vertices.array);
        glGenBuffers(1, &vertices.buffer);
        glBindVertexArray(vertices.array);
        // The vertex array records this binding, so draw() need only bind the array to have its
        // indices.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, s.indexBuffer);
        glBindBuffer(GL_ARRAY_BUFFER, vertices.buffer);
        glEnableVertexAttribArray(0);
        glEnableVertexAttribArray(1);
        glVertexAttribPointer(0, 4, GL_FLOAT, GL_FALSE, sizeof(GpuVertex), nullptr);
        // GL_TRUE scales the bytes, so 255 reaches the shader as 1.0. The slots get no pointer
        // here, as their place depends on the buffer's size.
        glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(GpuVertex),
                              reinterpret_cast<const void*>(offsetof(GpuVertex, color)));
    }
    // Otherwise later buffer bindings could change the last array.
    glBindVertexArray(0);
    texturesInACall = drawsInSoftware() ? 1 : GpuBatch::mostTextures;

    // Kept when a context is lost. It is made before the loop below, because its constructor adds
    // it to the set walked there.
    if (!s.white) {
        s.white = std::make_shared<GpuTexture>(1, 1);
        s.white->fill = 0xFFFFFFFF;
    }
    // Only textures of one colour can be restored from what they hold; the others have to get
    // their content again from outside.
    for (GpuTexture* texture : s.textures) {
        if (texture->fill) texture->create();
    }
}

// Deletes nothing on the GPU, as the names went with the context. With active off and all names 0,
// start() can build everything anew.
void contextLost() {
    State& s = state();
    s.active = false;
    for (GpuTexture* texture : s.textures) {
        texture->name = 0;
        texture->usable = false;
    }
    s.programs = {};
    s.vertexBuffers = {};
    s.indexBuffer = s.frameBuffer = 0;
    s.indexedQuads = 0;
}

void freeAll() {
    State& s = state();
    if (!s.active) return;
    // Has to come while active is still set, since free() deletes nothing without it. GL ignores
    // the name 0 of programs never linked.
    for (GpuTexture* texture : s.textures) texture->free();
    for (const Program& program : s.programs) glDeleteProgram(program.name);
    for (const VertexBuffer& vertices : s.vertexBuffers) {
        glDeleteVertexArrays(1, &vertices.array);
        glDeleteBuffers(1, &vertices.buffer);
    }
    glDeleteBuffers(1, &s.indexBuffer);
    glDeleteFramebuffers(1, &s.frameBuffer);
    contextLost();
}

void draw(const GpuFrame& frame, const GpuVertex* vertices, const std::uint32_t* slots, std::size_t quads) {
    if (!active()) return;
    State& s = state();
    // Three buffers take turns, and each grows by itself, so a larger frame may allocate anew in
    // three draws running.
    VertexBuffer& buffer = s.vertexBuffers[s.turn++ % s.vertexBuffers.size()];
    glBindVertexArray(buffer.array);
    makeIndices(quads);
    glBindBuffer(GL_ARRAY_BUFFER, buffer.buffer);
    // The slots lie behind all vertices.
    const auto bytes = [](std::size_t count, std::size_t each) {
        return static_cast<GLsizeiptr>(count * 4 * each);
    };
    const bool tooSmall = quads > buffer.quads;
    if (tooSmall) buffer.quads = quads * 2;
    // Measured by the room, not by the quads of this frame, so the slots keep their place until
    // the buffer grows. If 100 quads do not fit, room for 200 is made and the slots start behind
    // 800 vertices.
    const GLsizeiptr slotsAt = bytes(buffer.quads, sizeof(GpuVertex));
    if (tooSmall) {
        glBufferData(GL_ARRAY_BUFFER, slotsAt + bytes(buffer.quads, sizeof *slots), nullptr, GL_DYNAMIC_DRAW);
        glVertexAttribIPointer(2, 1, GL_UNSIGNED_INT, 0, reinterpret_cast<const void*>(slotsAt));
    }
    glBufferSubData(GL_ARRAY_BUFFER, 0, bytes(quads, sizeof(GpuVertex)), vertices);
    if (texturesInACall > 1) {
        glEnableVertexAttribArray(2);
        glBufferSubData(GL_ARRAY_BUFFER, slotsAt, bytes(quads, sizeof *slots), slots);
    }
    glEnable(GL_BLEND);
    // The order of the passes counts: a texture must be drawn into before a later pass shows it. A
    // pass without batches still clears its target.
    for (const GpuPass& pass : frame.passes) {
        PassRun run(frame, pass);
        for (const GpuBatch& batch : pass.batches) run.draw(batch);
    }
    // create() and upload() bind to the active unit, so it is put back to the first.
    glActiveTexture(GL_TEXTURE0);
    glDisable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glBindVertexArray(0);
}

// The canvas sets the size and must already have room for 4 bytes a pixel. Row 0 of a texture is
// its top, so the rows arrive in order and need no turning.
void read(const GpuTexture& texture, Bitmap& canvas) {
    if (!active()) return;
    glBindFramebuffer(GL_FRAMEBUFFER, state().frameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.name, 0);
    glReadPixels(0, 0, canvas.width, canvas.height, GL_RGBA, GL_UNSIGNED_BYTE, canvas.pixels.data());
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

void logErrors() {
    if (!active()) return;
    // glGetError gives one error and clears it, so it is asked until none is left.
    for (GLenum error = glGetError(); error != GL_NO_ERROR; error = glGetError()) {
        Log::error("GPU error " + std::to_string(error));
    }
}

std::int64_t memoryUsed() {
    std::int64_t bytes = 0;
    for (const GpuTexture* texture : state().textures) {
        // Counts 4 bytes a pixel for textures that exist on the GPU, so 256 by 128 gives 131072;
        // buffers are left out. Starting with a 64-bit 4 keeps the product from overflowing an
        // int.
        if (texture->name) bytes += std::int64_t{4} * texture->width * texture->height;
    }
    return bytes;
}

}  // namespace gpu

}  // namespace platform
