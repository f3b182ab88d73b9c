// A finger plays a road through the game, on a new phone in a temporary folder and without a display. A step
// that is not reached, an exception or an error line ends it with an exception that names the step.
//   Tour tour(LongRoad());
//   tour.beforeStep = [&](const Tour::Step& step) { if (step.name == "login") ...tour.session->outside...; };
//   tour.Play();
// Every frame is laid out, but only those that become pictures are painted. One at a time.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "base/files.h"
#include "base/log.h"
#include "base/temporary_folder.h"
#include "desktop/picture.h"
#include "desktop/session.h"
#include "game/watch_command.h"
#include "platform/audio/audio.h"
#include "platform/gpu/screen.h"
#include "standins/finger.h"

class Tour {
 public:
  struct Step {
    std::string_view name;
    void (*act)(Tour&);  // what the finger does; may be null
    bool (*sees)(Tour&);  // what the player must then see
    double settle = .5;  // seconds of the game for windows to open, before the picture and the next step
  };
  struct Road {
    void (*prepare)(Options&);
    std::span<const Step> steps;
    std::string_view expectedError = {};  // part of an error line that belongs to this road
  };

  explicit Tour(Road road, Options options = {});  // `options.tour` may name a folder for pictures
  ~Tour();

  void Play();
  void PlayTo(std::string_view last);  // steps not yet played, up to and including `last`
  void Take(std::string_view name);  // one step, also out of its order or again

  bool Logged(std::string_view part) const { return log_.find(part) != std::string::npos; }

  // For tests and measurements. See also the finger's `meanwhile`, patience and stride.
  std::function<void(const Step&)> beforeStep;
  std::function<void(double seconds)> afterFrame;  // processor time of the game's frame
  std::function<bool(const platform::LogEntry&)> forgives;  // true for an expected error
  bool refereed = true;  // the battle is checked against the headless one, which slows its frames

 private:
  class Phone {
   public:
    explicit Phone(const Options& options);
    ~Phone() { platform::GetFolders() = before_; }

   private:
    const platform::Folders before_ = platform::GetFolders();
    const TemporaryFolder files_;
  };

  const Step& Named(std::string_view name) const;
  void Take(const Step& step);
  void Frame(double seconds);
  void Hear(const platform::LogEntry& entry);
  void SavePicture(const Step& step);

  const Road road_;
  const Options options_;
  std::size_t played_ = 0;  // steps
  std::string log_, fault_;
  const platform::LogListener listener_{[this](const platform::LogEntry& entry) { Hear(entry); }};
  const Phone phone_{options_};
  std::optional<platform::Screen> screen_;
  std::optional<Picture> picture_;
  bool painting_ = false;
  platform::AudioDevice audio_{false};

 public:  // declared last, so that they end first
  std::optional<Session> session;  // none once the player has quit
  Finger finger{[this](double seconds) { Frame(seconds); }};
  platform::Shared<BattleReferee> referee;  // of the battle that is being played
};
