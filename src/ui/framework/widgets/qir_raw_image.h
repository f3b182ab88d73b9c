// A whole texture on the game's screens, loaded by path or from the web. Of several requests the latest wins.
// Without a texture it draws nothing, and its alpha reads 0.
#pragma once

#include "application/localization.h"
#include "base/delegate.h"
#include "platform/canvas/image.h"
#include "ui/framework/widgets/qir_graphic.h"

class QirRawImage : public QirGraphic<platform::RawImage>, public TextureByPath {
 public:
  using Done = platform::Delegate<void(platform::Ref<QirRawImage> image)>;
  using Loader = platform::Delegate<void(std::string_view path, platform::Ref<QirRawImage> image, Done done)>;

  // Filled by LoadRegister; until then requests are only recorded.
  static inline Loader LoadQirRawImage, LoadWebQirRawImage;
  static inline platform::Delegate<void(std::string_view path, platform::Ref<QirRawImage> image,
                                        platform::Delegate<void()> done)>
      LoadQirRawImageMat;

  std::int64_t SpriteBindId = -1, MatBindId = -1;  // the hooks' bindings; -1: none
  std::uint32_t loadId = 0;  // number of the latest request; 0: none
  bool IsWaitCombiner = false;  // its loads are reported to LoadRegister::LoadAsyncCombinerEvent
  bool _autoNativeSize = false;  // takes the size of each texture that arrives

  void LoadImage(std::string_view path) override;  // the same path twice in a row is asked for once
  bool WasAskedToLoad() const override { return loadId != 0; }
  void LoadWebImage(std::string_view url);  // asks every time
  // For whoever blanks the image: an answer under way is dropped, and the same path can be asked for again.
  void ForgetRequest();
  void RefreshNativeSize();

  bool IsGray();
  void SetGray(bool isGray);
  platform::Color ShownColor() const;  // `color` for scripts
  float Alpha() const { return ShownColor().a; }
  void SetAlpha(float value) { SetColor(QirMesh::WithAlpha(color, value)); }

 protected:
  void Populate(platform::UiMesh& mesh) override;

 private:
  static inline std::uint32_t loadIdCache = 0;
  platform::Text _lastPath;
};
