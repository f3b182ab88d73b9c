/*
 * Creates, fills and binds the device's side of textures and meshes, lazily, at the moment they
 * are needed. Storage is stamped with the number of the device that made it; Bind compares this
 * with the current number and builds anew on a mismatch, so objects outlive a lost device. Changed
 * pixels and vertices wait in the object until Bind sends them. Drawing into a texture marks it as
 * changed, and the next Bind resolves its samples and renews its mipmaps. Open must come before
 * the rest, with a current context, and Close ends that device's number.
 */
#include "platform/gpu/driver.h"

#include <GLES3/gl3.h>
// Comes after gl3.h, whose types it needs.
#include <GLES2/gl2ext.h>

#include <algorithm>
#include <bit>
#include <stdexcept>

#include "base/log.h"
#include "platform/device/device.h"
#include "platform/gpu/program.h"

namespace platform {

// 0 means that there is no device.
unsigned Driver::device = 0;
int Driver::largestTexture = 4096;
DeviceCounters deviceCounters;

namespace {

// What a device may lack.
int mostAnisotropy = 1;
// Stands in for mirroring once where the device lacks it: the same picture as far as one
// reflection, but repeating beyond.
GLint mirrorOnce = GL_MIRRORED_REPEAT;
bool halfFloats = false;  // can be drawn into

bool Has(std::string_view extension) {
  GLint count = 0;
  glGetIntegerv(GL_NUM_EXTENSIONS, &count);
  for (GLuint i = 0; i < GLuint(count); ++i)
    if (extension == reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i))) return true;
  return false;
}

// Tries it out: some devices list the extension and refuse it.
bool MirrorsOnce() {
  // Old errors must be gone before the test, or they would be taken for its result. The bound
  // keeps a device that reports errors without end from hanging the loop.
  constexpr int kMostErrors = 10;  // of earlier calls
  GLuint texture;
  glGenTextures(1, &texture);
  glBindTexture(GL_TEXTURE_2D, texture);
  for (int i = 0; i < kMostErrors && glGetError(); ++i) {
  }
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_MIRROR_CLAMP_TO_EDGE_EXT);
  glDeleteTextures(1, &texture);
  // The error of the setting above is still recorded here, since deleting the texture does not
  // reset it.
  return !glGetError();
}

// Builds a frame of one pixel and asks whether it is complete, as being able to sample a format
// does not imply being able to draw into it.
bool DrawsHalfFloats() {
  GLuint texture, frame;
  glGenTextures(1, &texture);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA16F, 1, 1);
  glGenFramebuffers(1, &frame);
  glBindFramebuffer(GL_FRAMEBUFFER, frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
  const bool draws = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
  glDeleteFramebuffers(1, &frame);  // the window is bound again
  glDeleteTextures(1, &texture);
  return draws;
}

// Needs a current context, and runs for each new device because the limits may differ.
void ReadLimits() {
  glGetIntegerv(GL_MAX_TEXTURE_SIZE, &Driver::largestTexture);
  mostAnisotropy = 1;
  if (Has("GL_EXT_texture_filter_anisotropic"))
    glGetIntegerv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &mostAnisotropy);
  mirrorOnce = MirrorsOnce() ? GL_MIRROR_CLAMP_TO_EDGE_EXT : GL_MIRRORED_REPEAT;
  halfFloats = DrawsHalfFloats();
}

// The layout that is really used, which can differ from the format asked for: without half floats,
// Rgba16F gets 8 bits a channel. Read calls this too, to choose how to fetch the pixels.
GLenum Layout(Format format) {
  switch (format) {
    case Format::Alpha8:
      return GL_R8;
    case Format::Rgba16F:
      return halfFloats ? GL_RGBA16F : GL_RGBA8;
    case Format::Depth:
      return GL_DEPTH_COMPONENT24;
    default:
      return GL_RGBA8;
  }
}

// Gives the bound frame a buffer as large as the texture. Returns the buffer's name on the device.
GLuint AddBuffer(GLenum attachment, GLenum layout, GLsizei samples, const Texture& texture) {
  GLuint buffer;
  glGenRenderbuffers(1, &buffer);  // kept: a bound frame loses buffers that are deleted
  glBindRenderbuffer(GL_RENDERBUFFER, buffer);
  if (samples > 1)
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, layout, texture.Width(), texture.Height());
  else
    glRenderbufferStorage(GL_RENDERBUFFER, layout, texture.Width(), texture.Height());
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
  return buffer;
}

// As many samples for each pixel as the texture wants, and the device has for both colours and depths.
GLsizei SamplesOf(const Texture& texture, GLenum layout) {
  if (texture.samples < 2) return 1;
  GLint colors = 1, depths = 1;
  glGetInternalformativ(GL_RENDERBUFFER, layout, GL_SAMPLES, 1, &colors);  // the highest number
  glGetInternalformativ(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, GL_SAMPLES, 1, &depths);
  return std::min({texture.samples, colors, depths});
}

}  // namespace

// ---- textures ----

struct Pool {  // memory of temporary textures between two uses
  struct Rest {
    Texture::Storage storage;
    int width, height;
    bool depth;
    Format format;
    int samples;
    int age;
  };
  static inline std::vector<Rest> rests;

  // Moves the storage out of the pool, so two textures cannot share it. The picture still holds
  // whatever was drawn last.
  static bool Take(Texture& texture) {
    const auto fits = [&](const Rest& rest) {
      return rest.width == texture.width_ && rest.height == texture.height_ && rest.depth == texture.depth_ &&
             rest.format == texture.format_ && rest.samples == texture.samples;
    };
    const auto found = std::ranges::find_if(rests, fits);
    if (found == rests.end()) return false;
    // The record of sampling settings comes along, so Bind still knows what this picture was last
    // set to.
    texture.storage_ = found->storage;
    rests.erase(found);
    return true;
  }
  static void Give(const Texture& texture, const Texture::Storage& storage) {
    rests.push_back(
        {storage, texture.width_, texture.height_, texture.depth_, texture.format_, texture.samples, 0});
  }
  static void Delete(const Texture::Storage& storage) {
    for (const GLuint frame : {storage.frame, storage.resolved}) glDeleteFramebuffers(1, &frame);  // 0: none
    for (const GLuint buffer : {storage.depth, storage.samples}) glDeleteRenderbuffers(1, &buffer);
    if (storage.picture) glDeleteTextures(1, &storage.picture);
  }
};

// Ages the pooled storage by one frame. An entry starts at age 0, survives 60 calls and is deleted
// in the 61st.
void Driver::EndFrame() {
  glFlush();  // without a window nothing else does, and the commands of every frame would pile up
  constexpr int kFrames = 60;
  std::erase_if(Pool::rests, [](Pool::Rest& rest) {
    if (++rest.age <= kFrames) return false;
    Pool::Delete(rest.storage);
    return true;
  });
}

// Empties the texture's storage first, so a second call does nothing.
void Driver::Free(Texture& texture) {
  const Texture::Storage storage = std::exchange(texture.storage_, {});
  // Names from an earlier device died with it, and the current one may have given the same numbers
  // to other objects.
  if (!storage.picture || storage.device != device) return;
  if (texture.temporary_)
    Pool::Give(texture, storage);
  else
    Pool::Delete(storage);
}

// Leaves the picture bound to the active unit, as Bind expects for the sending and settings that
// follow.
void Driver::Make(Texture& texture) {
  Texture::Storage& storage = texture.storage_;
  if (texture.temporary_ && Pool::Take(texture)) return glBindTexture(GL_TEXTURE_2D, storage.picture);
  // An old picture without pixels to send again has lost its content. One that has a frame was
  // drawn into and can be drawn anew, so it gives no warning.
  if (storage.picture && !storage.frame && texture.pixels_.empty())
    LogWarning("texture " + texture.name + " was lost with its device: set keep");
  // Drops the old names and the remembered sampling, since neither holds for the new picture.
  storage = {.device = device};
  glGenTextures(1, &storage.picture);
  glBindTexture(GL_TEXTURE_2D, storage.picture);
  // Counts the halvings down to one pixel: 256 x 128 gives bit_width(256) = 9 levels, 100 x 60
  // gives 7.
  const int levels =
      texture.mipmaps ? std::bit_width(unsigned(std::max(texture.width_, texture.height_))) : 1;
  glTexStorage2D(GL_TEXTURE_2D, levels, Layout(texture.format_), texture.width_, texture.height_);
  if (texture.format_ == Format::Depth) {
    // Shaders that sample with a reference depth get the result of the comparison instead of the
    // depth itself.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
  }
  // The only channel is stored as red. Shaders read it as alpha, with white as the colour.
  if (texture.format_ == Format::Alpha8) {
    for (const GLenum channel : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B})
      glTexParameteri(GL_TEXTURE_2D, channel, GL_ONE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
  }
  // Marks every row as changed, so that Bind sends the whole picture.
  if (!texture.pixels_.empty()) texture.changedFrom_ = 0, texture.changedTo_ = texture.height_;
}

// Sends the rows from changedFrom_ up to, but not including, changedTo_. The texture must be bound
// to the active unit, and the range must not be empty.
void Driver::Send(Texture& texture) {
  const bool alpha = texture.format_ == Format::Alpha8;
  const std::size_t row = std::size_t(texture.width_) * (alpha ? 1 : 4);
  const int from = std::exchange(texture.changedFrom_, 0), to = std::exchange(texture.changedTo_, 0);
  // Rows are packed without gaps. The default alignment of 4 would expect a row of 3 alpha pixels
  // to take 4 bytes.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  glTexSubImage2D(GL_TEXTURE_2D, 0, 0, from, texture.width_, to - from, alpha ? GL_RED : GL_RGBA,
                  GL_UNSIGNED_BYTE, &texture.pixels_[std::size_t(from) * row]);
  deviceCounters.bytes += long(row) * (to - from);
  texture.storage_.changed = true;
  // Swapping with an empty vector gives the memory back, which clear() would not do.
  if (!texture.keep) std::vector<std::uint8_t>().swap(texture.pixels_);
}

// The order matters: the picture must exist before rows are sent, and both sending and resolving
// must precede the mipmaps, which are made from the largest level.
void Driver::Bind(Texture& texture, int unit) {
  glActiveTexture(GL_TEXTURE0 + GLenum(unit));
  Texture::Storage& storage = texture.storage_;
  if (storage.device == device)
    glBindTexture(GL_TEXTURE_2D, storage.picture);
  else
    Make(texture);
  if (texture.changedFrom_ < texture.changedTo_) Send(texture);
  // Taking the flag down here makes the work happen once for each change, however often the
  // texture is bound.
  if (std::exchange(storage.changed, false)) {
    if (storage.samples) Resolve(texture);
    if (texture.mipmaps) glGenerateMipmap(GL_TEXTURE_2D);
  }
  const int anisotropy = std::clamp(texture.anisotropy, 1, mostAnisotropy);
  // Packs the settings into one number, to skip the calls below when nothing changed. Smooth and
  // repeating with anisotropy 4 gives 1 + 2 + 64 = 67.
  const int sampling =
      texture.smooth | texture.repeat << 1 | texture.mirror << 2 | texture.mipmaps << 3 | anisotropy << 4;
  if (std::exchange(storage.sampling, sampling) == sampling) return;
  const auto set = [](GLenum what, GLint value) { glTexParameteri(GL_TEXTURE_2D, what, value); };
  const GLint filter = texture.smooth ? GL_LINEAR : GL_NEAREST;
  const GLint smaller = texture.smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_NEAREST;
  set(GL_TEXTURE_MIN_FILTER, texture.mipmaps ? smaller : filter);
  set(GL_TEXTURE_MAG_FILTER, filter);
  // Mirroring without repeating reflects once if the device can.
  const GLint wrap = texture.repeat   ? texture.mirror ? GL_MIRRORED_REPEAT : GL_REPEAT
                     : texture.mirror ? mirrorOnce
                                      : GL_CLAMP_TO_EDGE;
  set(GL_TEXTURE_WRAP_S, wrap);
  set(GL_TEXTURE_WRAP_T, wrap);
  if (mostAnisotropy > 1) set(GL_TEXTURE_MAX_ANISOTROPY_EXT, anisotropy);
}

// Surfaces that the light only grazes would shade themselves. So shadow maps store them deeper, by about as
// many texels as shaders compare round a point.
static void SlopeDepths(bool on) {
  constexpr float kTexels = 5;
  glPolygonOffset(on ? kTexels : 0, on ? 1 : 0);
  on ? glEnable(GL_POLYGON_OFFSET_FILL) : glDisable(GL_POLYGON_OFFSET_FILL);
}

// Makes the texture, or the window for null, the place where draws go. It may bind the texture to
// unit 0 on the way.
void Driver::Target(Texture* texture) {
  SlopeDepths(texture && texture->format_ == Format::Depth);
  if (!texture) return glBindFramebuffer(GL_FRAMEBUFFER, 0);
  Texture::Storage& storage = texture->storage_;
  // Pending pixels go first, or a later Bind would send them over what is drawn now.
  if (storage.device != device || texture->changedFrom_ < texture->changedTo_) Bind(*texture, 0);
  // Comes after Bind, which takes the flag down.
  storage.changed = true;
  storage.frame ? glBindFramebuffer(GL_FRAMEBUFFER, storage.frame) : MakeFrame(*texture);
}

// Called with a picture but no frame yet. With several samples there are two frames: `frame` takes
// the draws, and `resolved` wraps the texture that shaders read.
void Driver::MakeFrame(Texture& texture) {
  Texture::Storage& storage = texture.storage_;
  const bool hasColors = texture.format_ != Format::Depth;
  glGenFramebuffers(1, &storage.frame);
  glBindFramebuffer(GL_FRAMEBUFFER, storage.frame);
  glFramebufferTexture2D(GL_FRAMEBUFFER, hasColors ? GL_COLOR_ATTACHMENT0 : GL_DEPTH_ATTACHMENT,
                         GL_TEXTURE_2D, storage.picture, 0);
  // A shadow map has only depths, so the frame must be told that no colours are written or read.
  if (!hasColors) {
    constexpr GLenum kNone = GL_NONE;
    glDrawBuffers(1, &kNone);
    glReadBuffer(GL_NONE);
    return;
  }
  const GLsizei samples = SamplesOf(texture, Layout(texture.format_));
  if (samples > 1) {
    // The frame built so far already holds the texture, so it becomes the goal of Resolve, and a
    // new one takes the draws.
    storage.resolved = storage.frame;
    glGenFramebuffers(1, &storage.frame);
    glBindFramebuffer(GL_FRAMEBUFFER, storage.frame);
    storage.samples = AddBuffer(GL_COLOR_ATTACHMENT0, Layout(texture.format_), samples, texture);
  }
  if (texture.depth_)
    storage.depth = AddBuffer(GL_DEPTH_STENCIL_ATTACHMENT, GL_DEPTH24_STENCIL8, samples, texture);
}

// Writes the mean of the samples into the texture, in the middle of whatever is being drawn.
void Driver::Resolve(const Texture& texture) {
  GLint target = 0;
  // Bind can call this between draws, so the current target is put back at the end.
  glGetIntegerv(GL_DRAW_FRAMEBUFFER_BINDING, &target);
  const bool cut = glIsEnabled(GL_SCISSOR_TEST);
  // Scissors also cut blits, and would leave part of the texture stale.
  glDisable(GL_SCISSOR_TEST);
  glBindFramebuffer(GL_READ_FRAMEBUFFER, texture.storage_.frame);
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, texture.storage_.resolved);
  const GLint width = texture.width_, height = texture.height_;
  glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
  glBindFramebuffer(GL_FRAMEBUFFER, GLuint(target));
  if (cut) glEnable(GL_SCISSOR_TEST);
}

// Leaves the texture's frame bound, so callers that go on drawing must set their target again.
std::vector<Color32> Driver::Read(Texture* texture, int width, int height) {
  std::vector<Color32> pixels(std::size_t(width) * std::size_t(height));
  Target(texture);
  // Pixels cannot be read straight from a frame with several samples, so the resolved one is read
  // instead.
  if (texture && texture->storage_.samples) {
    Resolve(*texture);
    glBindFramebuffer(GL_FRAMEBUFFER, texture->storage_.resolved);
  }
  // Half floats are fetched as floats and converted here to 8 bits a channel.
  if (texture && Layout(texture->format_) == GL_RGBA16F) {
    std::vector<Color> colors(pixels.size());
    glReadPixels(0, 0, width, height, GL_RGBA, GL_FLOAT, colors.data());
    std::ranges::transform(colors, pixels.begin(), ToColor32);
  } else {
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
  }
  return pixels;
}

std::vector<Color32> Texture::Read() const {
  if (!Driver::device) throw std::logic_error("texture " + name + ": there is no device to read it from");
  // The cast is needed because reading may first create the storage or send pending pixels.
  return Driver::Read(const_cast<Texture*>(this), width_, height_);
}

// ---- meshes ----

namespace {

// A device may read anything when a triangle names a vertex that is not there.
bool HasItsVertices(const Mesh& mesh) {
  const std::size_t count = mesh.VertexCount();
  for (int i = 0; i < mesh.SubmeshCount(); ++i) {
    const std::span<const std::uint32_t> triangles = mesh.GetTriangles(i);
    // Indices count from 0: with 4 vertices the highest valid one is 3. An empty submesh passes,
    // and has no maximum to ask for.
    if (triangles.empty() || std::ranges::max(triangles) < count) continue;
    LogError("mesh " + mesh.name + " has a triangle beyond its vertices: it is not drawn");
    return false;
  }
  return true;
}

// Colours are four bytes, scaled so that 255 reads as 1. `at` is an offset into the array buffer
// bound at the time of the call.
void SetChannel(GLuint channel, bool color, GLint floats, std::size_t stride, std::size_t at) {
  glEnableVertexAttribArray(channel);
  glVertexAttribPointer(channel, color ? 4 : floats, color ? GL_UNSIGNED_BYTE : GL_FLOAT, color,
                        GLsizei(stride), reinterpret_cast<void*>(at));
}

}  // namespace

void Driver::Free(Mesh& mesh) {
  const auto storage = std::exchange(mesh.storage_, {});
  if (!storage.array || storage.device != device) return;
  glDeleteVertexArrays(1, &storage.array);
  glDeleteBuffers(2, storage.buffers);
}

// Returns whether the mesh may be drawn; callers must skip it on false.
bool Driver::Bind(const Mesh& mesh) {
  auto& storage = mesh.storage_;
  if (storage.device != device) {
    storage.device = device;
    mesh.sent_ = false;
    glGenVertexArrays(1, &storage.array);
    glGenBuffers(2, storage.buffers);
  }
  // Must precede Send, because the channels and the index buffer are recorded in the bound vertex
  // array.
  glBindVertexArray(storage.array);
  if (!mesh.sent_) {
    // Set even if the check fails, so a broken mesh is reported once and not at every draw.
    mesh.sent_ = true;
    storage.whole = HasItsVertices(mesh);
    if (storage.whole) Send(mesh);
  }
  return storage.whole;
}

// Fills the vertex buffer in one of two layouts and returns its size in bytes: interleaved
// vertices if used_ is set, otherwise one stream after another.
std::size_t Driver::SendVertices(const Mesh& mesh) {
  // The vertex array remembers channels from an earlier upload, which the mesh may no longer have.
  for (GLuint i = 0; i < Mesh::kChannels; ++i) glDisableVertexAttribArray(i);
  glBindBuffer(GL_ARRAY_BUFFER, mesh.storage_.buffers[0]);
  if (mesh.used_) {
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh.used_), mesh.vertices_.data(), GL_DYNAMIC_DRAW);
    // A part with 0 floats holds a colour in bytes.
    for (const Mesh::Part& part : mesh.parts_)
      SetChannel(GLuint(part.channel), !part.floats, part.floats, mesh.vertexSize_, part.offset);
    return mesh.used_;
  }
  const std::size_t count = mesh.VertexCount();
  std::size_t total = 0;
  // Example: 4 vertices with streams of 12 and 8 bytes each take 48 + 32 = 80 bytes, and the
  // second stream starts at 48.
  for (const Mesh::Stream& stream : mesh.streams_) total += stream.bytes.empty() ? 0 : count * stream.size;
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(total), nullptr, GL_DYNAMIC_DRAW);
  std::size_t at = 0;
  for (GLuint i = 0; i < Mesh::kChannels; ++i) {
    const Mesh::Stream& stream = mesh.streams_[i];
    if (stream.bytes.empty()) continue;
    const std::size_t bytes = count * stream.size;  // a channel that is too short leaves the rest unset
    glBufferSubData(GL_ARRAY_BUFFER, GLintptr(at), GLsizeiptr(std::min(bytes, stream.bytes.size())),
                    stream.bytes.data());
    // A colour stream counts as bytes only if its elements are as large as Color32; otherwise its
    // elements are read as floats.
    SetChannel(i, Channel(i) == Channel::Color && stream.size == sizeof(Color32), stream.size / 4,
               stream.size, at);
    at += bytes;
  }
  return total;
}

// Lays the submeshes' indices end to end in submesh order, so the start of each is the sum of the
// sizes before it.
void Driver::Send(const Mesh& mesh) {
  const std::size_t bytes = SendVertices(mesh);
  std::size_t indices = 0;
  for (int i = 0; i < mesh.submeshes_; ++i) indices += mesh.GetTriangles(i).size();
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mesh.storage_.buffers[1]);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices * 4), nullptr, GL_DYNAMIC_DRAW);
  GLintptr at = 0;
  for (int i = 0; i < mesh.submeshes_; ++i) {
    const std::span<const std::uint32_t> triangles = mesh.GetTriangles(i);
    if (triangles.empty()) continue;
    glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, at, GLsizeiptr(triangles.size_bytes()), triangles.data());
    at += GLintptr(triangles.size_bytes());
  }
  ++deviceCounters.uploads;
  deviceCounters.bytes += long(bytes + indices * 4);
}

// ---- devices ----

void Driver::Open() {
  static unsigned last = 0;
  // Numbers are not reused after Close, so storage of an earlier device cannot pass for current.
  device = ++last;
  ReadLimits();
  if (const GLubyte* name = glGetString(GL_RENDERER))
    Device().graphicsName = reinterpret_cast<const char*>(name);
  if (!globals.Find("_MainTex_ST")) globals.Set("_MainTex_ST", Vec4{1, 1, 0, 0});  // the whole texture
}

// Needs the context still current, since pooled storage is deleted on the device. Textures and
// meshes keep their old stamp, and are made again when bound under the next device.
void Driver::Close() {
  for (const Pool::Rest& rest : Pool::rests) Pool::Delete(rest.storage);
  Pool::rests.clear();
  Program::ForgetAll();
  // Comes last; from here on Free only forgets storage, without calling the device.
  device = 0;
}

}  // namespace platform
