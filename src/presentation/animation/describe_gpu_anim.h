// Describes the members that scripts see on every IGPUAnim.
#pragma once

#include "base/methods.h"
#include "presentation/animation/gpu_animation.h"

template <class T>
void DescribeGpuAnim(platform::Describer<T> d) {
  INTERFACES(IGPUAnim);
  PROPERTY(position, position, SetPosition);
  PROPERTY(rotation, rotation, SetRotation);
  PROPERTY(scale, scale, SetScale);
  PROPERTY(speed, speed, SetSpeed);
  PROPERTY(color, color, SetColor);
  PROPERTY(_index, Index);  // read-only: instanced batches rely on it
  PROPERTY(isActive, IsActive, SetActive);
  METHOD("Play", static_cast<void (T::*)(std::string_view, int, float, float)>(&T::Play));
  METHODS(Stop, Destory, HideSelf, ShowSelf, IsPlaying, GetAllAnimClipNmae);
}
