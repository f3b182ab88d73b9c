// Sparks, smoke, leaves: many small pictures that live for a moment. Where a value is a range, each particle
// takes one between its ends. All fields may change while it plays.
#pragma once

#include "platform/gpu/renderer.h"
#include "platform/motion/curve.h"

namespace platform {

struct FloatRange {
  float min = 0, max = 0;
};

struct ParticleBurst {
  float time = 0;  // seconds after `startDelay`, in every loop
  int count = 10;
};

enum class EmitFrom : std::uint8_t {
  Point,  // in all directions
  Cone,  // along z, up to `angle` away from it, from a disc of `radius`
  Sphere,  // outward, from within `radius`
  Box  // along z, from within `box`
};

class ParticleSystem : public Renderer {
 public:
  // When and how many.
  float startDelay = 0, duration = 5;  // seconds
  bool loop = true, playOnAwake = true, unscaledTime = false;
  float rate = 10;  // particles a second
  std::vector<ParticleBurst> bursts;
  int maxParticles = 1000;
  int seed = 0;  // the same seed gives the same play; 0: another one each time

  // Where they begin and how.
  EmitFrom from = EmitFrom::Cone;
  float radius = 1, angle = 25;  // degrees
  Vec3 box{1, 1, 1};
  FloatRange lifetime{5, 5}, speed{5, 5}, size{1, 1};
  FloatRange rotation, spin;  // degrees, and degrees a second
  Color startColor, otherStartColor;  // a random one between the two

  // What becomes of them. Life goes from 0 to 1; the curve and the gradient are factors.
  bool worldSpace = false;  // else they move with the object
  float gravity = 0;  // units a second, every second
  float drag = 0;  // speed is multiplied by exp(-drag) each second
  float drift = 0;  // speed of a wind that keeps turning as they age
  AnimationCurve sizeOverLife;  // without keys 1
  ColorGradient colorOverLife;

  // What they look like. Without materials they take "Sprites/Default".
  Shared<Sprite> sprite;
  int columns = 1, rows = 1;  // pictures in the sprite, shown one after another
  float cycles = 1;  // rounds through those pictures in a life
  bool faceCamera = true;  // else they lie in the object's x and y: rings on the ground
  float stretch = 0;  // lengthens them by the distance they cover in so many seconds

  void Play(bool withChildren = true);
  void Pause(bool withChildren = true);
  void Stop(bool withChildren = true);  // emits no more; what is there lives on
  void Clear(bool withChildren = true);
  // Plays `seconds` at once, with `restart` from the beginning, and pauses.
  void Simulate(float seconds, bool withChildren = true, bool restart = true);
  void Emit(int count);  // at once, and as many at any level of quality
  bool IsAlive(bool withChildren = true) const;  // particles live, or more will come
  bool IsPlaying() const { return state_ == State::Playing; }
  int Count() const { return int(particles_.size()); }
  std::size_t Bytes() const { return particles_.capacity() * sizeof(Particle); }

  void OnEnable() override;
  void OnDisable() override;
  void OnFrame() override;
  void Draw(DrawList& draws) override;
  void Record(CommandList& list, const Shared<Material>& material, int submesh = 0) const override;
  Box Bounds() const override;

 private:
  enum class State : std::uint8_t { Stopped, Playing, Paused };
  struct Particle {
    Vec3 place, velocity;
    double age;
    float lifetime, size, rotation, spin;
    Color color;
  };
  template <class F>
  void Each(bool withChildren, F act) const;
  void Rewind();
  bool Emits() const { return state_ != State::Stopped && (loop || time_ < startDelay + duration); }
  void Advance(float seconds);
  void Move(float step);
  void EmitDue(double before, double now);
  Particle Born();
  float Random(FloatRange range);
  Vec3 RandomDirection();
  void Fill(std::vector<Place>& places, std::vector<Look>& looks) const;

  std::vector<Particle> particles_;
  State state_ = State::Stopped;
  double time_ = 0, due_ = 0;  // `due_`: fraction of the next particle
  std::uint32_t random_ = 1;
};

}  // namespace platform
