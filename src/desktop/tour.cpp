#include "desktop/tour.h"

#include <fmt/core.h>

#include <algorithm>
#include <ctime>
#include <stdexcept>
#include <utility>

#include "base/clock.h"
#include "desktop/stop_signals.h"
#include "platform/device/device.h"
#include "platform/device/preferences.h"

using namespace platform;

static double ThreadSeconds() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
}

// The road edits the options after the caller and so has the last word. This happens in the
// initializer list because options_ is const and phone_ already reads the result.
static Options Prepared(const Tour::Road& road, Options options) {
  road.prepare(options);
  return options;
}

Tour::Phone::Phone(const Options& options) {
  Folders& folders = GetFolders();
  folders.packaged = PackedDemo(options.remote);
  folders.persistent = files_ / "saved";
  folders.temporary = files_ / "temporary";
  for (const std::string& folder : {folders.persistent, folders.temporary})
    std::filesystem::create_directory(folder);
  Preferences::Reload();
  Device().language = SystemLanguage::ChineseSimplified;  // the finger reads captions
  Device().absoluteUrl.clear();
  SetScreenSize({Session::kWidth, Session::kHeight});
  Input::Clear();
}

Tour::Tour(Road road, Options options) : road_(road), options_(Prepared(road, std::move(options))) {
  // Without `tour` there are neither pictures nor printed steps; an empty one only prints the
  // steps, and a folder's name gives both.
  if (!options_.tour.value_or("").empty()) {
    screen_.emplace(Session::kWidth, Session::kHeight, false);
    picture_.emplace();
  }
  session.emplace(options_).game.world.render = [this] { painting_ ? picture_->Paint() : Picture::Skip(); };
}

Tour::~Tour() = default;

void Tour::Play() { PlayTo(road_.steps.back().name); }

void Tour::PlayTo(std::string_view last) {
  // played_ moves on before the step runs, so the next PlayTo doesn't repeat a step that threw.
  // With played_ at 2 and `last` the fifth step, indexes 2, 3 and 4 are taken; a `last` already
  // behind takes none.
  for (const Step* end = &Named(last); road_.steps.data() + played_ <= end;) Take(road_.steps[played_++]);
}

void Tour::Take(std::string_view name) { Take(Named(name)); }

const Tour::Step& Tour::Named(std::string_view name) const {
  const auto step = std::ranges::find(road_.steps, name, &Step::name);
  if (step == road_.steps.end()) throw std::invalid_argument(fmt::format("the road has no step '{}'", name));
  return *step;
}

void Tour::Take(const Step& step) try {
  const double begun = SteadySeconds();
  if (beforeStep) beforeStep(step);
  if (step.act) step.act(*this);
  finger.Await("what it should show", [&] { return step.sees(*this); });
  if (session) {
    finger.Pass(step.settle);
    if (picture_) SavePicture(step);
  }
  PumpLog();
  // Needed besides the check in Frame, as SavePicture's extra frame goes through Session::Frame
  // and not through that check. The exchange empties fault_, so that a later step starts without
  // it.
  if (!fault_.empty()) throw std::runtime_error(std::exchange(fault_, {}));
  if (options_.tour) fmt::print("tour: {} ({:.1f} s)\n", step.name, SteadySeconds() - begun);
} catch (const std::exception& error) {
  if (session && picture_) Guarded([&] { SavePicture(step); });  // of where it is stuck
  throw std::runtime_error(fmt::format("The tour ends at '{}': {}", step.name, error.what()));
}

void Tour::Frame(double seconds) {
  const double begun = ThreadSeconds();
  session.value().game.Step(seconds);
  if (afterFrame) afterFrame(ThreadSeconds() - begun);
  session->outside.Update();
  Guarded([&] { audio_.Update(seconds); }, "sound");
  if (!fault_.empty()) throw std::runtime_error(std::exchange(fault_, {}));
  if (IsToldToStop() || Requests().quit) throw std::runtime_error("the game has quit");
}

void Tour::Hear(const LogEntry& entry) {
  log_ += entry.message + "\n";
  const bool isPlain = entry.kind == LogKind::Log || entry.kind == LogKind::Warning;
  const bool isError = !isPlain || entry.message.starts_with("error: ");  // as the scripts' LogError prints
  const std::string_view expected = road_.expectedError;
  const bool isExpected = !expected.empty() && entry.message.find(expected) != std::string::npos;
  if (!isError || isExpected || (forgives && forgives(entry))) return;
  if (fault_.empty()) fault_ = "the log says: " + entry.message;
}

void Tour::SavePicture(const Step& step) {
  painting_ = true;
  session->Frame(1 / 60.0);
  painting_ = false;
  // Numbers start at 1: a first step `login` becomes 01-login.png. The subtraction needs a step
  // that lies in road_.steps itself, not a copy.
  picture_->Save(fmt::format("{}/{:02}-{}.png", *options_.tour, &step - road_.steps.data() + 1, step.name));
}
