// Textures and meshes on the graphics device. Used in this folder only, as is program.h.
#pragma once

#include "platform/gpu/mesh.h"
#include "platform/gpu/texture.h"

namespace platform {

struct Driver {
  // Number of the device in use, 0 without one. What was made on an earlier device is made anew.
  static unsigned device;
  static int largestTexture;  // the longest side; a careful guess until there is a device
  static void Open();  // called when the window's device is ready
  static void Close();

  static void Fill(Texture& fresh,
                   std::vector<std::uint8_t> pixels);  // the whole picture, sent at the first draw
  static void Bind(Texture& texture, int unit);
  static void Target(Texture* texture);  // null: the window
  static std::vector<Color32> Read(Texture* texture, int width, int height);  // null: the window
  static void Free(Texture& texture);
  // Called once a frame: sends off what was drawn, and frees temporary textures that no frame has used
  // lately.
  static void EndFrame();

  static bool Bind(const Mesh& mesh);  // false when it cannot be drawn, which is logged once
  static void Free(Mesh& mesh);

  static std::size_t Bytes(const Texture& texture);  // see footprint.h
  static std::size_t Bytes(const Mesh& mesh);

 private:
  static void Make(Texture& texture);
  static void MakeFrame(Texture& texture);
  static void Resolve(const Texture& texture);
  static void Send(Texture& texture);
  static void Send(const Mesh& mesh);
  static std::size_t SendVertices(const Mesh& mesh);
};

}  // namespace platform
