// Shapes that the player draws, known by where their ink lies: the order, direction and number of the strokes
// do not count, nor do place and size. How a shape is turned does.
#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "base/vector.h"
#include "platform/scene/component.h"

namespace platform {

using Stroke = std::vector<Vec2>;

class PointCloud {
 public:
  explicit PointCloud(std::span<const Stroke> strokes);
  // How far the points lie apart on average, as a fraction of the shapes' size. Infinite when one has no
  // length.
  float DistanceTo(const PointCloud& other) const;

 private:
  std::vector<Vec2> points_;  // evenly spread, round the origin, one unit large
};

class PointCloudGestureTemplate : public Component {
 public:
  std::string name;
  std::vector<Stroke> strokes;  // y grows up
};

// Marks the object that shows a template.
class PointCloudGestureRenderer : public Component {
 public:
  Ref<PointCloudGestureTemplate> GestureTemplate;
};

// Follows the fingers and the left mouse button, and takes nothing away from others. When the last one is
// lifted and the drawing is like a template on or below its object, the object gets the message
// "OnCustomGesture" with that template's name. Each stroke begins with the message "OnFingerDown".
class PointCloudRecognizer : public Component {
 public:
  float MinDistanceBetweenSamples = 5, MinSize = 120;  // pixels
  float MaxMatchDistance = .08f;

  void OnFrame() override;

 private:
  void Begin(int pointer, Vec2 position);
  void Follow(int pointer, Vec2 position);
  void End(int pointer, Vec2 position);
  bool IsLargeEnough(std::span<const Stroke> drawing) const;

  std::vector<Stroke> strokes_;
  std::map<int, std::size_t> down_;  // the stroke of each pointer that is down
};

}  // namespace platform
