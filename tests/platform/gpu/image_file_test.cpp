#include "platform/gpu/image_file.h"

#include <gtest/gtest.h>

using namespace platform;

TEST(ImageFile, AJpegReadsBackUpright) {
  Bitmap image{300, 200, {}};
  for (int y = 0; y < image.height; ++y) {
    for (int x = 0; x < image.width; ++x)
      image.pixels.push_back({std::uint8_t(x / 2), std::uint8_t(y), 200, 0});
  }
  const Bitmap back = DecodeImage(EncodeJpeg(image, 95));
  ASSERT_EQ(back.width, image.width);
  ASSERT_EQ(back.height, image.height);
  for (std::size_t i = 0; i < image.pixels.size(); i += 97) {
    ASSERT_NEAR(back.pixels[i].r, image.pixels[i].r, 4);
    ASSERT_NEAR(back.pixels[i].g, image.pixels[i].g, 4);
    ASSERT_NEAR(back.pixels[i].b, 200, 4);
  }
  EXPECT_THROW(EncodeJpeg({}), std::runtime_error);
}
