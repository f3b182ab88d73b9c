/*
 * Writes pictures as JPEG and PNG, reads them back through the same DecodeImage, and compares the
 * pixels: closely for JPEG, exactly for PNG. Damaged files must throw and not return a wrong
 * picture. For kinds of PNG that the encoder is not asked for, the last test puts small files
 * together chunk by chunk, with lengths and checksums of its own.
 */
#include "platform/gpu/image_file.h"

#include <gtest/gtest.h>

#include <random>

#include "base/bytes.h"
#include "base/deflate.h"

using namespace platform;
using namespace std::string_view_literals;

TEST(ImageFile, AJpegReadsBackUpright) {
  Bitmap image{300, 200, {}};
  // Soft slopes of colour lose little in a JPEG, so a tolerance of 4 is enough. Green grows with
  // y, so a picture turned upside down would fail.
  for (int y = 0; y < image.height; ++y)
    for (int x = 0; x < image.width; ++x)
      image.pixels.push_back({std::uint8_t(x / 2), std::uint8_t(y), 200, 0});
  const Bitmap back = DecodeImage(EncodeJpeg(image, 95));
  ASSERT_EQ(back.width, image.width);
  ASSERT_EQ(back.height, image.height);
  // A step of 97 shares no factor with the width of 300, so the samples wander over all columns
  // and not just a few.
  for (std::size_t i = 0; i < image.pixels.size(); i += 97) {
    ASSERT_NEAR(back.pixels[i].r, image.pixels[i].r, 4);
    ASSERT_NEAR(back.pixels[i].g, image.pixels[i].g, 4);
    ASSERT_NEAR(back.pixels[i].b, 200, 4);
  }
  EXPECT_THROW(EncodeJpeg({}), std::runtime_error);
}

// Bands of rows that are alike in different ways, so that the encoder stores them in all of its ways.
static Bitmap Bands() {
  // Without a seed the generator gives the same numbers in each run, so a failure can be repeated.
  std::mt19937 random;
  Bitmap image{90, 100, {}};
  for (int y = 0; y < image.height; ++y) {
    for (int x = 0; x < image.width; ++x) {
      const int band = y / 20, noise = int(random() % 256), little = noise % 4;
      // One entry for each band of 20 rows: pure noise, alike along a row, alike down a column,
      // rising both ways, and a curved surface. The height of 100 keeps y / 20 at 4 or less; a
      // taller picture would read past the end.
      const int values[] = {noise, 37 * y + little, 71 * x + little, 5 * x + 3 * y + little,
                            (x * y + noise / 16) / 4};
      const auto value = std::uint8_t(values[band]);
      image.pixels.push_back(
          {value, std::uint8_t(value + x), std::uint8_t(255 - value), std::uint8_t(y + x)});
    }
  }
  return image;
}

TEST(ImageFile, PngsReadBack) {
  Bitmap image = Bands();
  EXPECT_EQ(DecodeImage(EncodePng(image)).pixels, image.pixels);
  // Written without alpha, so each pixel must come back fully opaque.
  const std::string opaque = EncodePng(image, false);
  for (Color32& pixel : image.pixels) pixel.a = 255;
  EXPECT_EQ(DecodeImage(opaque).pixels, image.pixels);
  // Starts behind the 8 bytes of the signature and stays clear of the last 12, which are the
  // length, name and checksum of the closing chunk. A single flipped bit anywhere between must be
  // noticed.
  for (std::size_t at = 8; at + 12 < opaque.size(); at += 97) {  // the last chunk is empty
    std::string damaged = opaque;
    damaged[at] ^= 4;
    EXPECT_THROW(DecodeImage(damaged), std::runtime_error) << at;
  }
}

TEST(ImageFile, PngsOfAllKinds) {
  // A PNG chunk is the length, the name, the data and a checksum. The numbers are stored with the
  // highest byte first, hence the swapping, and the checksum covers name and data but not the
  // length.
  const auto chunk = [](std::string_view name, std::string_view data) {
    const std::string body = std::string(name).append(data);
    std::string out;
    Put(out, SwapBytes(std::uint32_t(data.size())));
    out += body;
    Put(out, SwapBytes(Crc32(body)));
    return out;
  };
  struct Case {
    // These are views with a length, made with the sv suffix, because the data contains zero bytes
    // at which a plain literal would end.
    std::string_view kind, extraName, extra, row;
    Color32 pixel;
  };
  for (const auto& [kind, extraName, extra, row, pixel] : {
           Case{"\x08\x02\0\0\0"sv, "tEXt", "by\0me"sv, "\0\1\2\3"sv, {1, 2, 3, 255}},
           Case{"\x08\x02\0\0\0"sv, "tRNS", "\0\1\0\2\0\3"sv, "\0\1\2\3"sv, {1, 2, 3, 0}},
           Case{"\x08\x03\0\0\0"sv, "PLTE", "\4\5\6\7\x08\x09"sv, "\0\1"sv, {7, 8, 9, 255}},
           Case{"\x08\0\0\0\0"sv, "tEXt", "by\0me"sv, "\0\x80"sv, {128, 128, 128, 255}},
           Case{"\x10\x06\0\0\0"sv, "sRGB", "\0"sv, "\0\xFF\xFF\0\0\xFF\xFF\xFF\xFF"sv, {255, 0, 255, 255}},
       }) {
    // The extra chunk stands before the picture's data, where PNG requires a palette or
    // transparency to be.
    const std::string file = "\x89PNG\r\n\x1A\n" +
                             chunk("IHDR", std::string("\0\0\0\1\0\0\0\1", 8).append(kind)) +
                             chunk(extraName, extra) + chunk("IDAT", Deflate(row, 6)) + chunk("IEND", "");
    EXPECT_EQ(DecodeImage(file).pixels[0], pixel) << extraName;
  }
}
