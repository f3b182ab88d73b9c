#include "platform/gpu/particles.h"

#include <cmath>
#include <numbers>

#include "base/methods.h"
#include "platform/gpu/camera.h"
#include "platform/gpu/quality.h"
#include "platform/scene/layers.h"
#include "platform/scene/time.h"

namespace platform {
namespace {

constexpr float kRadians = std::numbers::pi_v<float> / 180;
constexpr int kMostParticles = 100000;
constexpr float kLongestSimulation = 600;

}  // namespace

// ---- playing ----

template <class F>
void ParticleSystem::Each(bool withChildren, F act) const {
  if (!withChildren) return act(const_cast<ParticleSystem&>(*this));
  for (const Ref<ParticleSystem>& system : object->GetInChildren<ParticleSystem>(true)) act(*system);
}

void ParticleSystem::Rewind() {
  time_ = due_ = 0;
  random_ = std::uint32_t(seed ? seed : std::uint32_t(Id()) * 7919 + Time::Frame()) * 2654435761u | 1;
}

void ParticleSystem::Play(bool withChildren) {
  Each(withChildren, [](ParticleSystem& system) {
    if (system.state_ == State::Stopped) system.Rewind();
    system.state_ = State::Playing;
  });
}
void ParticleSystem::Pause(bool withChildren) {
  Each(withChildren, [](ParticleSystem& system) { system.state_ = State::Paused; });
}
void ParticleSystem::Stop(bool withChildren) {
  Each(withChildren, [](ParticleSystem& system) { system.state_ = State::Stopped; });
}
void ParticleSystem::Clear(bool withChildren) {
  Each(withChildren, [](ParticleSystem& system) { system.particles_.clear(); });
}

void ParticleSystem::Simulate(float seconds, bool withChildren, bool restart) {
  InRange(seconds, {-kLongestSimulation, kLongestSimulation}, "the seconds to simulate");
  Each(withChildren, [&](ParticleSystem& system) {
    if (restart) {
      system.particles_.clear();
      system.Rewind();
    }
    system.state_ = State::Playing;
    system.Advance(seconds);
    system.state_ = State::Paused;
  });
}

bool ParticleSystem::IsAlive(bool withChildren) const {
  bool alive = false;
  Each(withChildren, [&](ParticleSystem& system) { alive |= !system.particles_.empty() || system.Emits(); });
  return alive;
}

void ParticleSystem::OnEnable() {
  if (playOnAwake) Play(false);
}
void ParticleSystem::OnDisable() {
  Stop(false);
  Clear(false);
}
void ParticleSystem::OnFrame() {
  if (state_ != State::Paused) Advance(unscaledTime ? Time::UnscaledDelta() : Time::Delta());
  if (state_ == State::Playing && particles_.empty() && !Emits()) state_ = State::Stopped;  // so Play rewinds
}

void ParticleSystem::Advance(float seconds) {
  constexpr float kLongestStep = .05f;
  for (double left = seconds; left > 0 && (Emits() || !particles_.empty());) {
    const auto step = float(std::min(left, double(kLongestStep)));
    left -= step;
    Move(step);
    if (state_ != State::Playing) continue;
    const double before = std::exchange(time_, time_ + step);
    if (time_ > startDelay) EmitDue(std::max(before - startDelay, 0.), time_ - startDelay);
  }
}

void ParticleSystem::Move(float step) {
  const float kept = std::exp(-drag * step);
  std::erase_if(particles_, [&](Particle& p) {
    p.age += step;
    p.velocity = p.velocity * kept;
    p.velocity.y -= gravity * step;
    p.place = p.place + p.velocity * step;
    if (drift != 0) {  // waves of unrelated lengths look like wind
      const auto t = float(p.age);
      p.place =
          p.place + Vec3{std::sin(t * 1.7f), std::sin(t * 2.3f) * .4f, std::cos(t * 1.3f)} * (drift * step);
    }
    p.rotation += p.spin * step;
    if (std::abs(p.rotation) > 360) p.rotation = std::fmod(p.rotation, 360.f);
    return p.age >= p.lifetime;
  });
}

// Emits what is due between two moments, counted from the end of the delay; less at lower levels of quality.
void ParticleSystem::EmitDue(double before, double now) {
  const double end = loop ? now : std::min(now, double(duration));
  if (before >= end) return;
  const float part = CurrentQuality().particles;
  due_ += rate * part * (end - before);
  double count = std::trunc(due_);
  due_ = std::isfinite(due_) ? due_ - count : 0;
  for (const ParticleBurst& burst : bursts) {
    double at = burst.time;
    if (loop && duration > 0) at += std::max(0., std::ceil((before - at) / duration)) * duration;
    if (at >= before && at < end) count += std::ceil(float(burst.count) * part);
  }
  const double room = std::ceil(float(maxParticles) * part) - float(Count());
  if (count > 0) Emit(int(std::min(count, room)));
}

// ---- birth ----

float ParticleSystem::Random(FloatRange range) {
  random_ ^= random_ << 13;
  random_ ^= random_ >> 17;
  random_ ^= random_ << 5;
  return range.min + (range.max - range.min) * float(random_ >> 8) / float(1 << 24);
}

Vec3 ParticleSystem::RandomDirection() {
  const float z = Random({-1, 1}), turn = Random({0, 2 * std::numbers::pi_v<float>});
  const float across = std::sqrt(1 - z * z);
  return {across * std::cos(turn), across * std::sin(turn), z};
}

ParticleSystem::Particle ParticleSystem::Born() {
  Vec3 place, way = RandomDirection();
  switch (from) {
    case EmitFrom::Point:
      break;
    case EmitFrom::Sphere:
      place = way * (radius * std::cbrt(Random({0, 1})));
      break;
    case EmitFrom::Box:
      place = {Random({-.5f, .5f}) * box.x, Random({-.5f, .5f}) * box.y, Random({-.5f, .5f}) * box.z};
      way = {0, 0, 1};
      break;
    case EmitFrom::Cone: {
      const float out = std::sqrt(Random({0, 1})), turn = Random({0, 2 * std::numbers::pi_v<float>});
      const float slope = std::tan(std::min(angle, 89.f) * out * kRadians);
      const Vec3 side{std::cos(turn), std::sin(turn), 0};
      place = side * (radius * out);
      way = side * slope + Vec3{0, 0, 1};
      way = way * (1 / Length(way));
    }
  }
  Particle particle{place,        way * Random(speed), 0,           Random(lifetime),
                    Random(size), Random(rotation),    Random(spin)};
  particle.color = startColor + (otherStartColor - startColor) * Random({0, 1});
  if (worldSpace) {
    particle.place = object->World() * particle.place;
    particle.velocity = object->World().Direction(particle.velocity);
  }
  return particle;
}

void ParticleSystem::Emit(int count) {
  for (; count > 0 && Count() < maxParticles; --count) particles_.push_back(Born());
}

// ---- pictures ----

void ParticleSystem::Fill(std::vector<Place>& places, std::vector<Look>& looks) const {
  const Matrix ground = worldSpace ? Matrix() : object->World();
  const float scale = worldSpace ? 1 : Length(ground.Direction({1, 0, 0}));
  const Ref<Camera> camera = Camera::Main();
  const bool watched = camera && HasLayer(camera->cullingMask, object->layer);
  const Quat facing = !faceCamera ? object->Rotation() : watched ? camera->object->Rotation() : Quat();
  const Vec3 right = facing * Vec3{1, 0, 0}, up = facing * Vec3{0, 1, 0}, away = facing * Vec3{0, 0, 1};
  const Area uv = sprite ? sprite->OuterUv() : Area{0, 0, 1, 1};
  const int across = std::max(columns, 1), down = std::max(rows, 1), pictures = across * down;
  const Vec2 frame{uv.width / float(across), uv.height / float(down)};
  for (const Particle& p : particles_) {
    const float life = float(p.age) / p.lifetime;
    const float width = p.size * scale * (sizeOverLife.keys.empty() ? 1 : sizeOverLife.Evaluate(life));
    float length = width, turn = p.rotation * kRadians;
    if (stretch > 0) {
      const Vec3 way = ground.Direction(p.velocity);
      const Vec2 seen{Dot(way, right), Dot(way, up)};
      length += std::hypot(seen.x, seen.y) * stretch;
      turn = std::atan2(seen.y, seen.x);
    }
    const float c = std::cos(turn), s = std::sin(turn);
    const Vec3 x = (right * c + up * s) * length, y = (up * c - right * s) * width, at = ground * p.place;
    places.push_back(
        Matrix{{x.x, x.y, x.z, 0}, {y.x, y.y, y.z, 0}, {away.x, away.y, away.z, 0}, {at.x, at.y, at.z, 1}});

    const float shown = std::fmod(life * cycles * float(pictures), float(pictures));
    const int index = shown > 0 ? int(shown) : 0;
    looks.push_back({{frame.x, frame.y, uv.x + frame.x * float(index % across),
                      uv.y + frame.y * float(down - 1 - index / across)},
                     ToColor32(p.color * colorOverLife.Evaluate(life))});
  }
}

void ParticleSystem::Draw(DrawList& draws) {
  static std::vector<Place> places;
  static std::vector<Look> looks;
  places.clear();
  looks.clear();
  Fill(places, looks);
  draws.Add({.mesh = UnitQuad(),
             .material = FirstMaterial(),
             .texture = sprite ? sprite->texture : nullptr,
             .block = block},
            places, looks, Shown());
}

void ParticleSystem::Record(CommandList& list, const Shared<Material>& material, int) const {
  std::vector<Place> places;
  std::vector<Look> looks;
  Fill(places, looks);
  list.Add({.mesh = UnitQuad(),
            .material = material,
            .texture = sprite ? sprite->texture : nullptr,
            .block = block,
            .pose = Pose()},
           places, looks);
}

Box ParticleSystem::Bounds() const {
  Box box;
  for (const Particle& particle : particles_)
    box.Add(worldSpace ? particle.place : object->World() * particle.place);
  return box;
}

DESCRIBE(FloatRange) {
  FIELDS(min, max);
  CONSTRUCTORS((), (float, float));
}
DESCRIBE(ParticleBurst) { FIELDS(time, count); }
DESCRIBE_ENUM(EmitFrom, Point, Cone, Sphere, Box)
DESCRIBE(ParticleSystem, Renderer) {
  FIELDS(startDelay, duration, loop, playOnAwake, unscaledTime, rate, bursts, maxParticles, seed, from,
         radius, angle, box, lifetime, speed, size, rotation, spin, startColor, otherStartColor, worldSpace,
         gravity, drag, drift, sizeOverLife, colorOverLife, sprite, columns, rows, cycles, faceCamera,
         stretch);
  RANGE(maxParticles, 0, kMostParticles);
  RANGE(columns, 0, 1024);
  RANGE(rows, 0, 1024);
  METHODS(Play, Pause, Stop, Clear, Simulate, Emit, IsAlive, IsPlaying, Count);
  METHOD("Play", [](ParticleSystem& self) { self.Play(); });
  METHOD("Stop", [](ParticleSystem& self) { self.Stop(); });
}

}  // namespace platform
