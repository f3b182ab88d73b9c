/*
 * Answers requests below a route with files from a folder, whole or in part, and can spoil the
 * answers on purpose. Each request is logged and counted first, then the chosen fault decides
 * whether the file is read and how the reply is changed. Misbehave and TakeRequests pause the
 * server, as its threads use the same state.
 */
#include "standins/file_server.h"

#include <fmt/core.h>

#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <limits>
#include <optional>
#include <utility>

#include "base/files.h"

namespace {

struct ByteRange {
  std::int64_t from = 0, to = std::numeric_limits<std::int64_t>::max();
};
// An open end as in "bytes=500-" keeps the largest number for to. "bytes=-5" is read as a start of
// -5 and refused, and without a usable range the whole file is sent.
std::optional<ByteRange> RangeOf(const HttpServer::Request& request) {
  ByteRange range;
  const std::string header(request.Header("Range"));
  if (std::sscanf(header.c_str(), "bytes=%" SCNd64 "-%" SCNd64, &range.from, &range.to) < 1) return {};
  return range.from >= 0 && range.to >= range.from ? std::optional(range) : std::nullopt;
}

HttpServer::Reply PartOf(const std::string& file, ByteRange range) {
  // The end is cut to the file: of 1000 bytes, "bytes=900-5000" gives the 100 bytes 900 to 999,
  // while a start at 1000 gives status 416.
  const std::int64_t size = std::ssize(file), last = std::min(range.to, size - 1);
  if (range.from >= size)
    return {.status = 416, .headers = {{"Content-Range", fmt::format("bytes */{}", size)}}};
  return {.status = 206,
          .headers = {{"Content-Range", fmt::format("bytes {}-{}/{}", range.from, last, size)}},
          .body = file.substr(std::size_t(range.from), std::size_t(last + 1 - range.from))};
}

}  // namespace

FileServer::FileServer(HttpServer& server, std::string route, std::string folder)
    : server_(server), route_(std::move(route)), folder_(std::move(folder)) {
  server_.Route(route_, [this](const HttpServer::Request& request) { return Answer(request); });
}

FileServer::~FileServer() { server_.Unroute(route_); }

void FileServer::Misbehave(std::function<Fault(const Asked&)> choose) {
  const auto paused = server_.Pause();
  choose_ = std::move(choose);
}

std::vector<FileServer::Asked> FileServer::TakeRequests() {
  const auto paused = server_.Pause();
  return std::exchange(requests_, {});
}

HttpServer::Reply FileServer::Answer(const HttpServer::Request& request) {
  const std::string name = request.path.substr(route_.size());
  const std::optional<ByteRange> range = RangeOf(request);
  // Logged before the file is sought, so missing files count as well.
  requests_.push_back({request.method, name, range ? range->from : 0, ++counts_[name]});
  const Fault fault = choose_ ? choose_(requests_.back()) : Fault::None;
  if (fault == Fault::Error) return {.status = 503};

  const std::optional<std::string> path = platform::ConfinedPath(folder_, name);
  std::optional<std::string> file = path ? platform::ReadFile(*path) : std::nullopt;
  if (!file) return {.status = 404};
  HttpServer::Reply reply = range && fault != Fault::IgnoreRange
                                ? PartOf(*file, *range)
                                : HttpServer::Reply{.body = std::move(*file)};
  if (fault == Fault::Delay) reply.delay = 1. / 3;
  if (fault == Fault::Stall) reply.ending = HttpServer::Ending::Stall;
  if (fault == Fault::Cut) reply.ending = HttpServer::Ending::Cut;
  // Flipping bits guarantees a different byte while the length stays the same; of 10 bytes it is
  // the one at index 5.
  if (fault == Fault::Alter && !reply.body.empty()) reply.body[reply.body.size() / 2] ^= 0x55;
  return reply;
}
