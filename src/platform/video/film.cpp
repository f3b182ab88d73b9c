/*
 * Decodes Theora pictures from an Ogg file held in memory. Bytes pass into the sync state, leave
 * it as pages, enter the stream and leave it as packets for the decoder; NextPacket asks NextPage
 * for more whenever it runs dry. A FilmReader opens the file and measures it when built, after
 * which each Next decodes one packet and Plane gives access to the picture. Film uses a
 * short-lived reader just for the measurements, and takes the sound from the same bytes.
 */
#include "platform/video/film.h"

#include <ogg/ogg.h>
#include <theora/theoradec.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "base/methods.h"
#include "platform/assets/kinds.h"

namespace platform {

struct FilmReader::Decoder {
  explicit Decoder(std::shared_ptr<const std::string> bytes) : file(std::move(bytes)) {
    ogg_sync_init(&sync);
    // The serial number 0 only fills the place until Open has found the stream of pictures.
    ogg_stream_init(&stream, 0);
    th_info_init(&info);
    th_comment_init(&comment);
  }
  ~Decoder() {
    // The context is still null if Open threw before allocating it.
    if (context) th_decode_free(context);
    th_setup_free(setup);
    th_comment_clear(&comment);
    th_info_clear(&info);
    ogg_stream_clear(&stream);
    ogg_sync_clear(&sync);
  }
  // The library's structures own memory that the destructor frees, so a copy would free it twice.
  Decoder(const Decoder&) = delete;

  bool NextPage(ogg_page& page) {
    while (ogg_sync_pageout(&sync, &page) != 1) {
      constexpr std::size_t kPart = 1 << 16;
      // A file of 100000 bytes is fed as 65536 and then 34464, and a size of 0 means that its end
      // is reached.
      const std::size_t size = std::min(kPart, file->size() - at);
      if (size == 0) return false;
      std::memcpy(ogg_sync_buffer(&sync, long(size)), file->data() + at, size);
      ogg_sync_wrote(&sync, long(size));
      at += size;
    }
    return true;
  }

  bool NextPacket(ogg_packet& packet) {
    // A packet may span several pages and a page may hold several packets, so pages are added only
    // when no packet is complete.
    while (ogg_stream_packetout(&stream, &packet) != 1) {
      ogg_page page;
      if (!NextPage(page)) return false;
      ogg_stream_pagein(&stream, &page);  // leaves pages of the sound alone
    }
    return true;
  }

  // Finds the stream of pictures by its first packet, and reads its headers.
  void Open() {
    ogg_page page;
    ogg_packet packet;
    // In Ogg the first pages of all streams stand together at the beginning. The first page
    // without that mark therefore ends the search.
    while (NextPage(page) && ogg_page_bos(&page)) {
      // Gives the stream the serial number of this candidate and discards what an earlier one left
      // in it.
      ogg_stream_reset_serialno(&stream, ogg_page_serialno(&page));
      ogg_stream_pagein(&stream, &page);
      if (ogg_stream_packetout(&stream, &packet) != 1 ||
          th_decode_headerin(&info, &comment, &setup, &packet) <= 0)
        continue;
      // Theora has three header packets, and the first has just been read to recognise the stream.
      for (int headers = 1; headers < 3; ++headers)
        if (!NextPacket(packet) || th_decode_headerin(&info, &comment, &setup, &packet) <= 0)
          throw std::runtime_error("no film: broken header");
      constexpr ogg_uint32_t kLargest = 4096;
      // Checked before th_decode_alloc, which reserves memory according to these sizes.
      if (info.frame_width > kLargest || info.frame_height > kLargest)
        throw std::runtime_error("no film: too large");
      context = th_decode_alloc(&info, setup);
      // The constructor of FilmReader divides by the denominator, so zero is refused here.
      if (!context || !info.fps_denominator) throw std::runtime_error("no film: unknown form");
      return;
    }
    throw std::runtime_error("no film: no pictures in it");
  }

  // The last page of the pictures tells how many there are.
  int CountFrames() {
    constexpr std::size_t kHeader = 27;
    const std::string_view bytes = *file;
    // Searches backwards, so the first match is the last page that counts. The page header holds
    // the position at byte 6 and the serial number at byte 14. A position of -1 means that no
    // packet ends on the page, and it is passed over.
    for (std::size_t start = bytes.rfind("OggS"); start != bytes.npos;
         start = start ? bytes.rfind("OggS", start - 1) : bytes.npos) {
      if (start + kHeader > bytes.size()) continue;
      ogg_int64_t position = 0;
      std::int32_t serial = 0;
      std::memcpy(&position, bytes.data() + start + 6, sizeof position);
      std::memcpy(&serial, bytes.data() + start + 14, sizeof serial);
      // Frames are numbered from 0, so a last frame of 299 means 300 of them.
      if (serial == stream.serialno && position >= 0) return int(th_granule_frame(context, position) + 1);
    }
    return 0;
  }

  std::shared_ptr<const std::string> file;
  std::size_t at = 0;  // bytes read so far
  ogg_sync_state sync;
  ogg_stream_state stream;
  th_info info;
  th_comment comment;
  th_setup_info* setup = nullptr;
  th_dec_ctx* context = nullptr;
};

FilmReader::FilmReader(std::shared_ptr<const std::string> file)
    : decoder_(std::make_unique<Decoder>(std::move(file))) {
  decoder_->Open();
  const th_info& info = decoder_->info;
  width = int(info.pic_width);
  height = int(info.pic_height);
  frameRate = double(info.fps_numerator) / info.fps_denominator;
  // Needs the serial number and the context that Open has set up.
  frameCount = decoder_->CountFrames();
}
FilmReader::~FilmReader() = default;

bool FilmReader::Next() {
  ogg_packet packet;
  if (!decoder_->NextPacket(packet)) return false;
  // Only negative values are errors. A positive one says that the picture repeats the previous
  // one, and it still counts as a frame.
  if (th_decode_packetin(decoder_->context, &packet, nullptr) < 0)
    throw std::runtime_error("the film is damaged");
  ++frame_;
  return true;
}

// The result points into the decoder's own memory, so use or copy it before the next call of Next,
// and don't outlive the reader.
FilmPlane FilmReader::Plane(int channel) const {
  th_ycbcr_buffer planes;
  th_decode_ycbcr_out(decoder_->context, planes);
  const th_img_plane& plane = planes[channel];
  const th_info& info = decoder_->info;
  // Colours may have fewer pixels than brightness.
  const int across = int(info.frame_width) / plane.width, down = int(info.frame_height) / plane.height;
  const int x = int(info.pic_x) / across, y = int(info.pic_y) / down;
  // Skips to the visible part of the padded frame. Sizes round up, so a width of 101 needs 51
  // colour pixels.
  return {plane.data + y * plane.stride + x, (width + across - 1) / across, (height + down - 1) / down,
          plane.stride};
}

Film::Film(std::string bytes) : file(std::make_shared<const std::string>(std::move(bytes))) {
  const FilmReader reader(file);
  width = reader.width;
  height = reader.height;
  frameRate = reader.frameRate;
  frameCount = reader.frameCount;
  // A film whose sound can't be loaded stays usable, while errors in its pictures have already
  // been thrown above.
  try {
    sound = LoadOgg(file);
  } catch (const std::runtime_error&) {  // silent
  }
}

// The film is parsed as soon as the file's bytes are there; the returned function only makes the
// clip from it.
static const AssetKind films({".ogv"}, [](AssetFile file) -> MakeAsset {
  return [name = file.name, film = Film(std::move(file.bytes))](Links&) {
    return Named(Make<VideoClip>(film), name);
  };
});

DESCRIBE(VideoClip, SharedObject) {
  LOCALS(name);
  METHOD("Seconds", [](const VideoClip& self) { return self.Seconds(); });
}

}  // namespace platform
