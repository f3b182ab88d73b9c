// For makers of what is heard: one channel of samples as a file.
#pragma once

#include <vorbis/vorbisenc.h>

#include <algorithm>
#include <stdexcept>
#include <string>
#include <vector>

// Turns one channel of float samples into a complete Ogg Vorbis file, held in a string.
constexpr int kRate = 32000;

inline std::string EncodeOgg(const std::vector<float>& samples) {
  vorbis_info info;
  vorbis_comment comment;
  vorbis_dsp_state encoder;
  vorbis_block block;
  ogg_stream_state stream;
  vorbis_info_init(&info);
  if (vorbis_encode_init_vbr(&info, 1, kRate, .1f))
    throw std::runtime_error("the encoder refuses its settings");
  vorbis_comment_init(&comment);
  vorbis_analysis_init(&encoder, &info);
  vorbis_block_init(&encoder, &block);
  ogg_stream_init(&stream, 1);

  std::string file;
  const auto writePages = [&] {
    // Flushing closes a page even when it is not full, so no packet stays behind in the stream.
    for (ogg_page page; ogg_stream_flush(&stream, &page);)
      file.append(page.header, page.header + page.header_len).append(page.body, page.body + page.body_len);
  };
  ogg_packet heads[3];
  vorbis_analysis_headerout(&encoder, &comment, &heads[0], &heads[1], &heads[2]);
  for (ogg_packet& head : heads) ogg_stream_packetin(&stream, &head);
  // Vorbis wants the sound to begin on a fresh page, so the headers are flushed before any of it
  // is added.
  writePages();
  std::ranges::copy(samples, vorbis_analysis_buffer(&encoder, int(samples.size()))[0]);
  vorbis_analysis_wrote(&encoder, int(samples.size()));
  // A count of 0 marks the end; without it the encoder would keep waiting for more samples and
  // hold back the last blocks.
  vorbis_analysis_wrote(&encoder, 0);
  for (ogg_packet packet; vorbis_analysis_blockout(&encoder, &block) == 1;) {
    vorbis_analysis(&block, &packet);
    ogg_stream_packetin(&stream, &packet);
  }
  writePages();

  // Torn down in reverse: the block refers to the encoder, and the encoder to `info`.
  ogg_stream_clear(&stream);
  vorbis_block_clear(&block);
  vorbis_dsp_clear(&encoder);
  vorbis_comment_clear(&comment);
  vorbis_info_clear(&info);
  return file;
}
