/*
 * Converts between PNG or JPEG files and pixels in memory, and turns pixels into textures. Rows in
 * memory run from the bottom up, those in the files from the top down, so decoding and encoding
 * both flip them. A file without the JPEG mark is read as PNG, whose reader then reports unknown
 * formats. Library state lives in objects whose destructors free it, and a failing library call
 * becomes a std::runtime_error.
 */
#include "platform/gpu/image_file.h"

#include <csetjmp>
#include <cstddef>
#include <cstdio>
#include <cstring>
#include <stdexcept>

#include <jpeglib.h>
#include <png.h>

#include "base/large_blocks.h"
#include "platform/gpu/driver.h"
#include "platform/gpu/plain_png.h"

namespace platform {
namespace {

constexpr int kLargest = 16384;  // pixels a side
// At 4 bytes each this is 256 MiB: 8192 x 8192 just fits, and a side of 16384 leaves 4096 for the
// other.
constexpr std::size_t kMostPixels = std::size_t(1) << 26;

void CheckSize(std::size_t width, std::size_t height) {
  if (!width || !height || width > kLargest || height > kLargest || width * height > kMostPixels) {
    throw std::runtime_error("a picture of " + std::to_string(width) + " x " + std::to_string(height) +
                             " pixels");
  }
}

Texels BlankTexels(std::size_t width, std::size_t height) {
  // Decoders pass sizes straight from a file's header, so they are checked before memory is taken.
  CheckSize(width, height);
  Texels image{int(width), int(height), {}};
  ReserveLarge(image.rgba, width * height * 4);
  image.rgba.resize(width * height * 4);
  return image;
}

struct PngReader {  // reads the header when made
  png_image png{};

  explicit PngReader(std::string_view file) {
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, file.data(), file.size()))
      throw std::runtime_error(png.message);
  }
  ~PngReader() { png_image_free(&png); }
  PngReader(const PngReader&) = delete;
  PngReader& operator=(const PngReader&) = delete;
};

Texels DecodePng(std::string_view file) {
  PngReader reader(file);
  png_image& png = reader.png;
  // Reading the header stored the file's own format here. Replacing it makes libpng convert to
  // four 8-bit channels.
  png.format = PNG_FORMAT_RGBA;
  Texels image = BlankTexels(png.width, png.height);
  if (FillFromPlainPng(file, image)) return image;
  // The negative stride stores rows bottom first: at width 100 it is -400, and the file's top row
  // lands last in the buffer.
  if (!png_image_finish_read(&png, nullptr, image.rgba.data(), -image.width * 4, nullptr))
    throw std::runtime_error(png.message);
  return image;
}

bool IsJpeg(std::string_view file) { return file.starts_with("\xFF\xD8"); }

// The JPEG library leaves a failing call by longjmp, which runs no destructors. So the steps given to Do own
// no objects.
struct JpegErrors : jpeg_error_mgr {
  std::jmp_buf back;
  char message[JMSG_LENGTH_MAX];
};
template <class State>
struct JpegCoder {
  JpegErrors errors;
  State jpeg{};

  JpegCoder() {
    // This fills in the default handlers, so the two replacements must follow it. It also has to
    // precede the library's create call, which reports its own failures through err.
    jpeg.err = jpeg_std_error(&errors);
    // The library expects this never to return. The message is written first, for Do to throw
    // after the jump.
    errors.error_exit = [](j_common_ptr failed) {
      auto& all = *static_cast<JpegErrors*>(failed->err);
      all.format_message(failed, all.message);
      std::longjmp(all.back, 1);
    };
    errors.output_message = [](j_common_ptr) {};
  }
  // Does nothing if creation never happened, as the zeroed struct has no memory manager yet.
  ~JpegCoder() { jpeg_destroy(reinterpret_cast<j_common_ptr>(&jpeg)); }

  template <class Step>
  void Do(Step step) {
    // Set anew for each step, since a jump back is valid only while the function that called
    // setjmp is still running.
    if (setjmp(errors.back)) throw std::runtime_error(errors.message);
    step();
  }
};

// The library's output: a string that doubles whenever it is full.
struct JpegFile : jpeg_destination_mgr {
  std::string bytes;

  JpegFile() : jpeg_destination_mgr{} {
    init_destination = [](j_compress_ptr jpeg) { Of(jpeg).Grow(); };
    // The library calls this with the whole buffer used, whatever free_in_buffer says, so Grow may
    // count all bytes as written.
    empty_output_buffer = [](j_compress_ptr jpeg) -> boolean {
      Of(jpeg).Grow();
      return TRUE;
    };
    term_destination = [](j_compress_ptr jpeg) {
      Of(jpeg).bytes.resize(Of(jpeg).bytes.size() - Of(jpeg).free_in_buffer);
    };
  }
  static JpegFile& Of(j_compress_ptr jpeg) { return *static_cast<JpegFile*>(jpeg->dest); }
  // The size goes from 0 to 1024, 3072, 7168. Both output fields are set again because resizing
  // can move the string.
  void Grow() {
    const std::size_t used = bytes.size();
    bytes.resize(2 * used + 1024);
    next_output_byte = reinterpret_cast<JOCTET*>(bytes.data() + used);
    free_in_buffer = bytes.size() - used;
  }
};

// The base is complete before the header is read, so its destructor runs even if this constructor
// throws.
struct JpegReader : JpegCoder<jpeg_decompress_struct> {  // reads the header when made
  explicit JpegReader(std::string_view file) {
    Do([&] {
      jpeg_create_decompress(&jpeg);
      jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(file.data()), file.size());
      jpeg_read_header(&jpeg, TRUE);
    });
  }
};

Texels DecodeJpeg(std::string_view file) {
  JpegReader reader(file);
  jpeg_decompress_struct& jpeg = reader.jpeg;
  Texels image = BlankTexels(jpeg.image_width, jpeg.image_height);
  reader.Do([&] {
    // Must come between reading the header, which picks a default, and the start of decompression.
    jpeg.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    while (jpeg.output_scanline < jpeg.output_height) {
      const std::size_t row = jpeg.output_height - 1 - jpeg.output_scanline;
      JSAMPROW line = &image.rgba[row * jpeg.output_width * 4];
      jpeg_read_scanlines(&jpeg, &line, 1);
    }
    jpeg_finish_decompress(&jpeg);
  });
  return image;
}

}  // namespace

Bitmap DecodeImage(std::string_view file) {
  const Texels texels = DecodeTexels(file);
  Bitmap image{texels.width, texels.height, std::vector<Color32>(texels.rgba.size() / 4)};
  std::memcpy(static_cast<void*>(image.pixels.data()), texels.rgba.data(), texels.rgba.size());
  return image;
}

Texels DecodeTexels(std::string_view file) { return IsJpeg(file) ? DecodeJpeg(file) : DecodePng(file); }

// Decodes no pixels and applies no size limit, so it can give a count that DecodeTexels would
// refuse. The cast makes the product 64 bits wide.
std::int64_t PixelsOf(std::string_view file) {
  if (!IsJpeg(file)) {
    const PngReader reader(file);
    return std::int64_t(reader.png.width) * reader.png.height;
  }
  const JpegReader reader(file);
  return std::int64_t(reader.jpeg.image_width) * reader.jpeg.image_height;
}

std::string EncodePng(const Bitmap& image, bool alpha) {
  png_image png{};
  png.version = PNG_IMAGE_VERSION;
  png.width = png_uint_32(image.width);
  png.height = png_uint_32(image.height);
  png.format = alpha ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
  std::vector<std::uint8_t> opaque;
  if (!alpha) {
    opaque.reserve(image.pixels.size() * 3);
    for (const Color32 pixel : image.pixels) opaque.insert(opaque.end(), {pixel.r, pixel.g, pixel.b});
  }
  const void* pixels = alpha ? static_cast<const void*>(image.pixels.data()) : opaque.data();
  const int row = -image.width * (alpha ? 4 : 3);
  // An upper bound for any content, so one call is enough; it sets size to the true length.
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
  std::string file(size, '\0');
  if (!png_image_write_to_memory(&png, file.data(), &size, 0, pixels, row, nullptr))
    throw std::runtime_error(png.message);
  file.resize(size);
  return file;
}

std::string EncodeJpeg(const Bitmap& image, int quality) {
  // A negative side becomes a huge unsigned number here and is refused too.
  CheckSize(std::size_t(image.width), std::size_t(image.height));
  // Declared before the writer, so that it outlives the library state pointing to it.
  JpegFile file;
  JpegCoder<jpeg_compress_struct> writer;
  jpeg_compress_struct& jpeg = writer.jpeg;
  writer.Do([&] {
    jpeg_create_compress(&jpeg);
    jpeg.dest = &file;
    jpeg.image_width = JDIMENSION(image.width);
    jpeg.image_height = JDIMENSION(image.height);
    jpeg.input_components = 4;
    jpeg.in_color_space = JCS_EXT_RGBA;
    // Chooses the file's color space from in_color_space, which must therefore be set already.
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    while (jpeg.next_scanline < jpeg.image_height) {
      const std::size_t row = jpeg.image_height - 1 - jpeg.next_scanline;
      auto* line = reinterpret_cast<JSAMPROW>(const_cast<Color32*>(&image.pixels[row * jpeg.image_width]));
      jpeg_write_scanlines(&jpeg, &line, 1);
    }
    jpeg_finish_compress(&jpeg);
  });
  return std::move(file.bytes);
}

Shared<Texture> MakeTexture(const Bitmap& image) {
  auto texture = Make<Texture>(image.width, image.height);
  texture->Write(0, 0, image.width, image.height, image.pixels.data());
  return texture;
}

// Hands its buffer on to the driver, whereas MakeTexture writes from a bitmap that the caller
// keeps.
Shared<Texture> TurnIntoTexture(Texels image) {
  auto texture = Make<Texture>(image.width, image.height);
  Driver::Fill(*texture, std::move(image.rgba));
  return texture;
}

Bitmap ReadImage(const Texture& texture) { return {texture.Width(), texture.Height(), texture.Read()}; }

}  // namespace platform
