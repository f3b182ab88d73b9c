// For makers of units: a model is bones with plain shapes on them, and clips that pose the bones. Bake turns
// it into the assets that GPUAnimation and the shader "Units/Baked" need. A model stands on its origin and
// looks along z; everything is given where it lies at rest.
//   Model model;
//   const int arm = model.AddBone(Model::kRoot, shoulder);
//   model.Box(arm, middle, size, 0x3366aa);
//   model.AddClip("wave", 1, Wrap::Loop,
//                 [=](Pose& pose, float part) { pose[arm].angles.x = Wave(part) * 40; });
//   Bake(model, "demo/assets", "Units/waver");  // the template of that path
#pragma once

#include <fmt/core.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <functional>
#include <map>
#include <numbers>

#include "base/codec.h"
#include "base/files.h"
#include "base/rotation.h"
#include "platform/gpu/image_file.h"
#include "platform/gpu/mesh_file.h"

namespace baking {

using platform::Quat, platform::Vec3;

inline float Wave(float turns) { return std::sin(turns * 2 * std::numbers::pi_v<float>); }
inline float Ease(float part, float from, float to) {  // 0 before `from`, 1 after `to`
  const float t = std::clamp((part - from) / (to - from), 0.f, 1.f);
  return t * t * (3 - 2 * t);
}

inline platform::Color32 ColorOf(unsigned rgb) {
  return {std::uint8_t(rgb >> 16), std::uint8_t(rgb >> 8), std::uint8_t(rgb), 255};
}

struct Joint {  // turned and shifted from rest, in its parent's space
  Vec3 angles, shift;
};
using Pose = std::vector<Joint>;
enum class Wrap { Loop, Once };  // the last frame of a clip played once is its very end

struct Move {  // takes a point from rest to its pose
  Quat turn;
  Vec3 shift;
  Vec3 operator()(Vec3 point) const { return turn * point + shift; }
};

struct Model {
  static constexpr int kRoot = 0;
  struct Bone {
    int parent;
    Vec3 pivot;
  };
  struct Vertex {
    Vec3 position, normal;
    int bone;
    std::size_t color;
  };
  struct Clip {
    std::string name;
    float seconds;
    Wrap wrap;
    std::function<void(Pose&, float part)> pose;  // `part` goes from 0 to 1
  };
  std::vector<Bone> bones{{kRoot, {}}};
  std::vector<Vertex> vertices;
  std::vector<std::uint32_t> triangles;
  std::vector<platform::Color32> colors;
  std::vector<Clip> clips;

  int AddBone(int parent, Vec3 pivot) {
    bones.push_back({parent, pivot});
    return int(bones.size()) - 1;
  }
  void AddClip(std::string name, float seconds, Wrap wrap, std::function<void(Pose&, float)> pose) {
    clips.push_back({std::move(name), seconds, wrap, std::move(pose)});
  }

  // `taper` is the top's size divided by the bottom's.
  void Box(int bone, Vec3 middle, Vec3 size, unsigned rgb, float taper = 1) {
    const auto corner = [&](int i, float y, float wide) {
      const float x = i < 2 ? -wide : wide, z = i == 0 || i == 3 ? -wide : wide;
      return middle + Vec3{size.x * x, size.y * y, size.z * z} * .5f;
    };
    std::vector<Vec3> bottom, top;
    for (int i = 0; i < 4; ++i) bottom.push_back(corner(i, -1, 1)), top.push_back(corner(i, 1, taper));
    Hull(bone, bottom, top, rgb);
  }
  // A rod, a disc or, with a radius of 0, a cone.
  void Round(int bone, Vec3 from, Vec3 to, float fromRadius, float toRadius, unsigned rgb, int sides = 6) {
    const Quat along = platform::FromToRotation(platform::kWorldUp, to - from);
    std::vector<Vec3> bottom, top;
    for (int i = 0; i < sides; ++i) {
      const float turns = float(i) / float(sides);
      const Vec3 out = along * Vec3{Wave(turns), 0, Wave(turns + .25f)};
      bottom.push_back(from + out * fromRadius), top.push_back(to + out * toRadius);
    }
    Hull(bone, bottom, top, rgb);
  }
  // Round about an upright axis. `outline` goes upward, each entry a radius and a height above `foot`.
  void Lathe(int bone, Vec3 foot, const std::vector<platform::Vec2>& outline, unsigned rgb, int sides = 6) {
    const auto corner = [&](std::size_t ring, int side) {
      const float turns = (float(side % sides) + .5f) / float(sides), radius = outline[ring].x;
      return foot + Vec3{Wave(turns) * radius, outline[ring].y, Wave(turns + .25f) * radius};
    };
    for (std::size_t ring = 0; ring + 1 < outline.size(); ++ring)
      for (int i = 0; i < sides; ++i)
        Face(bone, {corner(ring, i), corner(ring, i + 1), corner(ring + 1, i + 1), corner(ring + 1, i)}, rgb);
  }
  void Ball(int bone, Vec3 middle, float radius, float halfHeight, unsigned rgb, int sides = 6) {
    const float r = radius, h = halfHeight;
    Lathe(bone, middle, {{0, -h}, {r * .8f, -h * .6f}, {r, h * .05f}, {r * .7f, h * .7f}, {0, h}}, rgb,
          sides);
  }
  void Sheet(int bone, std::vector<Vec3> corners, unsigned rgb) {  // flat, and seen from both sides
    Face(bone, corners, rgb);
    std::ranges::reverse(corners);
    Face(bone, corners, rgb);
  }
  // A solid between two rings of corners, clockwise as seen from above.
  void Hull(int bone, std::vector<Vec3> bottom, const std::vector<Vec3>& top, unsigned rgb) {
    for (std::size_t i = 0; i < top.size(); ++i) {
      const std::size_t next = (i + 1) % top.size();
      Face(bone, {bottom[i], bottom[next], top[next], top[i]}, rgb);
    }
    Face(bone, top, rgb);
    std::ranges::reverse(bottom);
    Face(bone, bottom, rgb);
  }
  void Face(int bone, std::vector<Vec3> corners, unsigned rgb) {  // flat, clockwise as seen from outside
    corners.erase(std::ranges::unique(corners).begin(), corners.end());
    if (corners.size() < 3) return;
    const Vec3 normal = platform::Normalized(Cross(corners[1] - corners[0], corners[2] - corners[0]) * 1e4f);
    const platform::Color32 color = ColorOf(rgb);
    const auto slot = std::size_t(std::ranges::find(colors, color) - colors.begin());
    if (slot == colors.size()) colors.push_back(color);
    const auto first = std::uint32_t(vertices.size());
    for (const Vec3 corner : corners) vertices.push_back({corner, normal, bone, slot});
    for (std::uint32_t i = 2; i < corners.size(); ++i)
      triangles.insert(triangles.end(), {first, first + i - 1, first + i});
  }

  std::vector<Move> Posed(const Clip& clip, float part) const {  // by bone
    Pose pose(bones.size());
    clip.pose(pose, part);
    std::vector<Move> moves(bones.size());
    for (std::size_t i = 0; i < bones.size(); ++i) {
      const Move parent = moves[std::size_t(bones[i].parent)];
      const Quat turn = parent.turn * platform::FromEuler(pose[i].angles);
      moves[i] = {turn, parent(bones[i].pivot + pose[i].shift) - turn * bones[i].pivot};
    }
    return moves;
  }
};

inline platform::MeshFile MeshOf(const Model& model) {
  platform::MeshFile mesh;
  for (const auto& [at, normal, bone, color] : model.vertices) {
    mesh.positions.insert(mesh.positions.end(), {at.x, at.y, at.z});
    mesh.normals.insert(mesh.normals.end(), {normal.x, normal.y, normal.z});
    mesh.uv0.insert(mesh.uv0.end(), {(float(color) + .5f) / float(model.colors.size()), .5f});
    mesh.bones.insert(mesh.bones.end(), {bone, 0, 0, 0});
    mesh.weights.insert(mesh.weights.end(), {1, 0, 0, 0});
  }
  mesh.triangles = {model.triangles};
  return mesh;
}

// Four numbers from -1 to 1 as two texels: their high bytes, then their low ones.
inline void AddNumbers(platform::Bitmap& bitmap, platform::Vec4 numbers) {
  for (const int bits : {8, 0}) {
    const auto byte = [&](float number) {
      return std::uint8_t(std::lround((std::clamp(number, -1.f, 1.f) + 1) * 32767.5f) >> bits);
    };
    bitmap.pixels.push_back({byte(numbers.x), byte(numbers.y), byte(numbers.z), byte(numbers.w)});
  }
}

// Writes PATH_bones and PATH_clips.
inline void BakeMotion(const Model& model, const std::filesystem::path& assets, const std::string& path) {
  constexpr float kFrameRate = 30, kFarthestShift = 8;  // the shader has kFarthestShift, too
  platform::Bitmap bones{int(model.bones.size()) * 4, 0, {}};
  std::string table;
  for (const Model::Clip& clip : model.clips) {
    const int frames = std::max(2, int(std::lround(clip.seconds * kFrameRate)));
    table += fmt::format(R"({}  {{"clipName": "{}", "animLength": {}, "startFrame": {}, "frameCount": {}}})",
                         table.empty() ? "\n" : ",\n", clip.name, clip.seconds, bones.height, frames);
    for (int frame = 0; frame < frames; ++frame, ++bones.height) {
      for (const auto& [turn, shift] :
           model.Posed(clip, float(frame) / float(frames - (clip.wrap == Wrap::Once)))) {
        const Vec3 scaled = shift * (1 / kFarthestShift);
        AddNumbers(bones, {turn.x, turn.y, turn.z, turn.w});
        AddNumbers(bones, {scaled.x, scaled.y, scaled.z, 0});
      }
    }
  }
  platform::ReplaceFile(assets / (path + "_bones.png"), platform::EncodePng(bones));
  platform::ReplaceFile(assets / (path + "_clips.data.json"),
                        R"({"class": "GPUAnim::GPUAnimCfg", "AnimClips": [)" + table + "]}\n");
}

inline void Bake(const Model& model, const std::filesystem::path& assets, const std::string& path) {
  BakeMotion(model, assets, path);
  const auto write = [&](std::string_view ending, const std::string& bytes) {
    platform::ReplaceFile(assets / (path + std::string(ending)), bytes);
  };
  write("_mesh.mesh", platform::ToBytes(MeshOf(model)));
  write("_colors.png", platform::EncodePng({int(model.colors.size()), 1, model.colors}));
  write("_look.material.json",
        fmt::format(
            R"({{"shader": "Units/Baked", "values": {{"_MainTex": "{0}_colors", "_Bones": "{0}_bones"}}}})"
            "\n",
            path));
  write(".template.json", fmt::format(R"({{"name": "{1}", "components": [
  {{"class": "MeshFilter", "mesh": "{0}_mesh"}},
  {{"class": "MeshRenderer", "materials": ["{0}_look"]}},
  {{"class": "GPUAnim::GPUAnimation", "animCfg": "{0}_clips", "_gameObject": ""}}]}}
)",
                                      path, std::filesystem::path(path).filename().string()));
}

// One strip of colours for many models, so that they can share a material.
class Palette {
 public:
  platform::MeshFile Mesh(const Model& model) {
    platform::MeshFile mesh = MeshOf(model);
    for (std::size_t i = 0; i < model.vertices.size(); ++i) {
      const platform::Color32 color = model.colors[model.vertices[i].color];
      const auto slot = std::ranges::find(colors_, color) - colors_.begin();
      if (slot == kWidth) throw std::length_error("the palette is full");
      if (slot == std::ssize(colors_)) colors_.push_back(color);
      mesh.uv0[i * 2] = (float(slot) + .5f) / kWidth;
    }
    if (model.bones.size() == 1) mesh.bones.clear(), mesh.weights.clear();
    return mesh;
  }

  std::string Png(const std::map<unsigned, unsigned>& dyes = {}) const {  // with some colours replaced
    platform::Bitmap strip{kWidth, 1, colors_};
    strip.pixels.resize(kWidth);
    for (platform::Color32& color : strip.pixels) {
      const auto dye = dyes.find(unsigned(color.r << 16 | color.g << 8 | color.b));
      if (dye != dyes.end()) color = ColorOf(dye->second);
    }
    return platform::EncodePng(strip);
  }

 private:
  static constexpr int kWidth = 64;
  std::vector<platform::Color32> colors_;
};

inline std::string Json(Vec3 v) {  // to a thousandth
  const auto round = [](float x) { return std::round(x * 1000) / 1000 + 0.f; };
  return fmt::format("[{:g}, {:g}, {:g}]", round(v.x), round(v.y), round(v.z));
}

}  // namespace baking
