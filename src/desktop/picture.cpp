/*
 * Draws frames into a texture as large as the screen, which Save reads back and writes as a PNG
 * file.
 */
#include "desktop/picture.h"

#include "base/files.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/screen.h"

using namespace platform;

Picture::Picture() : texture_(Make<Texture>(int(ScreenSize().x), int(ScreenSize().y), Format::Rgba8, true)) {}

void Picture::Skip() {
  CollectDraws();
  FrameDraws().Reset();
}

void Picture::Save(const std::string& file) const {
  ReplaceFile(file, EncodePng(ReadImage(*texture_), false));
}
