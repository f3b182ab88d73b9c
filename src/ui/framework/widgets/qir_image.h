// Shows a sprite on the game's screens, loaded by path. The latest request wins, in whichever order the
// answers come. Unlike Image it draws nothing without a sprite, and ignores the pixels-per-unit multiplier.
#pragma once

#include "application/localization.h"
#include "base/delegate.h"
#include "platform/canvas/image.h"
#include "ui/framework/widgets/qir_graphic.h"

class QirImage : public QirGraphic<platform::Image>, public SpriteByPath {
 public:
  using Done = platform::Delegate<void(platform::Ref<QirImage> image)>;

  // Set by LoadRegister; requests made before that load nothing.
  static inline platform::Delegate<void(std::string_view path, std::string_view spriteName,
                                        platform::Ref<QirImage> image, Done done)>
      LoadQirImage;
  static inline platform::Delegate<void(std::string_view path, platform::Ref<QirImage> image,
                                        platform::Delegate<void()> done)>
      LoadQirImageMat;

  bool CanRaycast = true;
  std::int64_t SpriteBindId = -1, MatBindId = -1;  // bindings of the loaded assets; -1: none
  std::uint32_t loadId = 0;  // number of the latest request; 0: none
  bool _autoNativeSize = false;  // takes the size of each sprite that arrives

  // Repeating the latest request does nothing, even when it failed.
  void LoadImage(std::string_view path, std::string_view spName) override;
  bool WasAskedToLoad() const override { return loadId != 0; }
  // For callers that blank the image: a load under way is dropped, and the same sprite can be requested
  // again.
  void ForgetRequest();

  bool IsGray();
  void SetGray(bool isGray);
  float Alpha() const { return color.a; }
  void SetAlpha(float value) { SetColor(QirMesh::WithAlpha(color, value)); }

  void RefreshNativeSize();
  void SetNativeSize() override;  // takes the sprite's pivot too
  bool IsRaycastLocationValid(platform::Vec2 screenPoint,
                              platform::Ref<platform::Camera> eventCamera) override;

 protected:
  void Populate(platform::UiMesh& mesh) override;

 private:
  static inline std::uint32_t loadIdCache = 0;
  platform::Text _lastPath, _spName;
};
