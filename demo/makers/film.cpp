// Draws the film that the game opens with: night ends over the land that the entrance shows. The sound is
// taken from the existing film.
//   ninja -C build film && build/film demo/fonts/default.ttf demo/resources/Launcher/film.ogv
//   cp demo/resources/Launcher/film.ogv demo/assets/Films/dawn.ogv
#include <theora/theoraenc.h>

#include <cstring>
#include <iostream>
#include <iterator>
#include <stdexcept>

#include "dawn.h"
#include "platform/gpu/font.h"

namespace {

// Makes an Ogg film of 110 frames, about 4.6 seconds, and writes it over the film whose sound it
// takes. Encode has Draw paint each frame, turns it into Planes and collects the encoder's pages;
// SoundOf picks the Vorbis pages out of the old film. Add gives the pages of both the time by
// which main merges them. As SoundOf drops all but the sound, the tool can run again on its own
// result.
constexpr int kWidth = 1280, kHeight = 720, kRate = 24, kFrames = 110;
constexpr Vec2 kCorner{240, 99};  // of the part of the land that the entrance shows
constexpr float kStrike = 2;  // when the sound strikes, in seconds

// ---- the pictures ----

float Smooth(float part) {
  // The clamp lets Draw use times before a change begins, which give 0, and after it ends, which
  // give 1.
  const float t = std::clamp(part, 0.f, 1.f);
  return t * t * (3 - 2 * t);
}

void Write(Painting& picture, platform::Font& font, std::u32string_view words, int pixels, Vec2 pen,
           Color ink) {
  for (const char32_t character : words) {
    const platform::Glyph glyph = font.Get(character, pixels);
    const platform::Texture& drawn = *font.Picture();
    const Vec2 size{float(drawn.Width()), float(drawn.Height())};
    // Whole pixels, so that each pixel of the painting meets exactly one of the glyph's and the
    // letters stay sharp.
    const Vec2 low{std::round(pen.x + glyph.box.x), std::round(pen.y + glyph.box.y)};
    const Vec2 from = Vec2{glyph.uv.x, glyph.uv.y} * size - low;
    const auto distance = [&](Vec2 p) {
      const bool inside =
          p.x > low.x && p.y > low.y && p.x < low.x + glyph.box.width && p.y < low.y + glyph.box.height;
      const Vec2 at = p + from;
      // Turns coverage into a distance: full is -.5, half is 0, the edge, and none is .5. Outside
      // the box nothing is read, as other glyphs may lie there.
      return inside ? .5f - float(drawn.Pixels()[std::size_t(int(at.y) * drawn.Width() + int(at.x))]) / 255
                    : 1;
    };
    picture.Fill(low, low + Vec2{glyph.box.width, glyph.box.height}, distance, ink);
    pen.x += font.Advance(character, pixels);
  }
}

Painting Draw(platform::Font& font, float seconds) {
  const float left = float(kFrames) / kRate - seconds, since = seconds - kStrike;
  Painting picture(kDawnWidth, kDawnHeight);
  // The light creeps to .3 until the strike and reaches 1 in the 1.6 seconds after it. The army
  // starts 128 pixels behind and is about one pixel short of its place in the last frame.
  PaintDawn(picture, .3f * Smooth(seconds / kStrike) + .7f * Smooth(since / 1.6f), left * 28);
  const float shown = Smooth(since / .15f);
  picture.Wash([=](Vec2 p) {  // a flash behind the title
    const Vec2 way = (p - kCorner - Vec2{390, 600}) * Vec2{1, 2};
    // Before the strike the exponential is large, but `shown` is 0 and keeps the flash away.
    return Rgb(0xFFE8B0, shown * std::exp(-since * 3 - std::hypot(way.x, way.y) / 160));
  });
  // The shadow comes first, 2 pixels to the right and below, and the golden letters cover it.
  for (const auto& [offset, ink] :
       {std::pair{Vec2{2, -2}, Rgb(0x000000, shown / 2)}, {{}, Rgb(0xFFE399, shown)}}) {
    Write(picture, font, U"晨光王国", 72, kCorner + Vec2{228, 592} + offset, ink);
    Write(picture, font, U"KINGDOM OF THE DAWN", 27, kCorner + Vec2{232, 544} + offset, ink);
  }
  // Comes last so that the title fades as well: in over .6 seconds, out over the last .4.
  picture.Wash(Rgb(0x05060F, 1 - Smooth(seconds / .6f) * Smooth(left / .4f)));
  return picture;
}

// ---- the file ----

struct Page {
  double seconds;
  std::string bytes;
};

// Adds a page with the time at which it ends, by which the two streams are merged. The first page of each
// stream gets -2 and its other headers -1, as they must come first.
void Add(std::vector<Page>& pages, const ogg_page& page, double seconds) {
  const ogg_int64_t position = ogg_page_granulepos(&page);
  if (position == 0) seconds = ogg_page_bos(&page) ? -2 : -1;
  // Needs an earlier page, which is there, as a stream starts with a header page at position 0.
  if (position < 0) seconds = pages.back().seconds;  // no packet ends in this page
  std::string bytes(reinterpret_cast<const char*>(page.header), std::size_t(page.header_len));
  pages.push_back(
      {seconds, bytes.append(reinterpret_cast<const char*>(page.body), std::size_t(page.body_len))});
}

std::vector<Page> SoundOf(const std::string& film) {
  std::vector<Page> pages;
  ogg_sync_state reader;
  ogg_sync_init(&reader);
  std::memcpy(ogg_sync_buffer(&reader, long(film.size())), film.data(), film.size());
  ogg_sync_wrote(&reader, long(film.size()));
  int stream = 0;
  std::uint32_t rate = 0;
  // The whole film is in the buffer already, so the loop never has to feed in more.
  for (ogg_page page; ogg_sync_pageout(&reader, &page) == 1;) {
    if (ogg_page_bos(&page) && !std::memcmp(page.body, "\1vorbis", 7)) {
      stream = ogg_page_serialno(&page);
      // In Vorbis's first header the rate follows the 7 bytes compared above, 4 of version and 1
      // of channels: 7 + 4 + 1 = 12.
      std::memcpy(&rate, page.body + 12, sizeof rate);
    }
    // The rate stays 0 until the sound's first page is found, so nothing is divided by 0. Vorbis
    // positions count samples, hence the division.
    if (rate && ogg_page_serialno(&page) == stream)
      Add(pages, page, double(ogg_page_granulepos(&page)) / rate);
  }
  ogg_sync_clear(&reader);
  return pages;
}

// Brightness and two colours, which have a quarter of its pixels; rows from the top down.
struct Planes {
  std::vector<std::uint8_t> planes[3];

  explicit Planes(const Painting& picture) {
    const auto at = [&](int x, int y) {
      // The middle of a pixel; rows are turned over, as a painting's heights grow upwards.
      return picture.At(kCorner + Vec2{float(x) + .5f, float(kHeight - 1 - y) + .5f});
    };
    const auto byte = [](float value) { return std::uint8_t(std::lround(value)); };
    for (int y = 0; y < kHeight; ++y) {
      for (int x = 0; x < kWidth; ++x) {
        const Color c = at(x, y);
        // Video range: black gives 16, and white 16 + 65.481 + 128.553 + 24.966 = 235.
        planes[0].push_back(byte(16 + 65.481f * c.r + 128.553f * c.g + 24.966f * c.b));
        if (x % 2 || y % 2) continue;
        // The mean of a block of 2 by 2. Width and height are even, so x + 1 and y + 1 stay inside
        // the frame.
        const Color d = Mix(Mix(c, at(x + 1, y), .5f), Mix(at(x, y + 1), at(x + 1, y + 1), .5f), .5f);
        planes[1].push_back(byte(128 - 37.797f * d.r - 74.203f * d.g + 112 * d.b));
        planes[2].push_back(byte(128 + 112 * d.r - 93.786f * d.g - 18.214f * d.b));
      }
    }
  }
};

std::vector<Page> Encode(platform::Font& font) {
  th_info info;
  th_info_init(&info);
  // Theora wants frame sizes that are multiples of 16; 1280 and 720 are 80 and 45 times that.
  info.frame_width = info.pic_width = kWidth;
  info.frame_height = info.pic_height = kHeight;
  info.fps_numerator = kRate;
  info.fps_denominator = info.aspect_numerator = info.aspect_denominator = 1;
  info.pixel_fmt = TH_PF_420;
  info.quality = 50;
  th_enc_ctx* encoder = th_encode_alloc(&info);
  if (!encoder) throw std::runtime_error("the encoder refuses its settings");
  th_comment comment;
  th_comment_init(&comment);
  ogg_stream_state stream;
  // The serial number tells the streams of a file apart, so it must differ from the sound's.
  ogg_stream_init(&stream, 7);

  std::vector<Page> pages;
  ogg_packet packet;
  const auto flush = [&] {
    for (ogg_page page; ogg_stream_flush(&stream, &page);)
      Add(pages, page, th_granule_time(encoder, ogg_page_granulepos(&page)));
  };
  while (th_encode_flushheader(encoder, &comment, &packet) > 0) {
    ogg_stream_packetin(&stream, &packet);
    // Ogg wants the first header alone on its page; the flush after the loop likewise keeps the
    // other headers apart from the frames.
    if (packet.b_o_s) flush();
  }
  flush();
  for (int frame = 0; frame < kFrames; ++frame) {
    Planes drawn(Draw(font, float(frame) / kRate));
    th_ycbcr_buffer planes;
    for (int i = 0; i < 3; ++i) {
      const int part = i ? 2 : 1;
      // These point into `drawn`, which must live until the encoder has taken the frame.
      planes[i] = {kWidth / part, kHeight / part, kWidth / part, drawn.planes[i].data()};
    }
    th_encode_ycbcr_in(encoder, planes);
    while (th_encode_packetout(encoder, frame + 1 == kFrames, &packet) > 0)
      ogg_stream_packetin(&stream, &packet);
    // A page at least every quarter second, so that sound and pictures can be interleaved closely.
    if (frame % 6 == 5) flush();
  }
  flush();
  ogg_stream_clear(&stream);
  th_comment_clear(&comment);
  th_encode_free(encoder);
  th_info_clear(&info);
  return pages;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) return std::cerr << "usage: film FONT FILM\n", 2;
  const auto font = platform::Make<platform::Font>(platform::ReadFile(arguments[1]).value());
  const std::vector<Page> pictures = Encode(*font), sound = SoundOf(platform::ReadFile(arguments[2]).value());
  std::vector<Page> pages;
  // Both lists must be in order of time. On equal times the pictures go first, so the file starts
  // with the first pages of both streams, then their other headers.
  std::ranges::merge(pictures, sound, std::back_inserter(pages), {}, &Page::seconds, &Page::seconds);
  std::string file;
  for (const Page& page : pages) file += page.bytes;
  platform::ReplaceFile(arguments[2], file);
}
