// Shows a whole texture on the game's screens, loaded by path or from the web. The latest request wins, in
// whichever order the answers come. Without a texture it draws nothing, and its alpha reads 0.
#pragma once

#include "application/localization.h"
#include "base/delegate.h"
#include "platform/canvas/image.h"
#include "ui/framework/widgets/qir_graphic.h"

class QirRawImage : public QirGraphic<platform::RawImage>, public TextureByPath {
 public:
  using Done = platform::Delegate<void(platform::Ref<QirRawImage> image)>;
  using Loader = platform::Delegate<void(std::string_view path, platform::Ref<QirRawImage> image, Done done)>;

  // Set by LoadRegister; requests made before that load nothing.
  static inline Loader LoadQirRawImage, LoadWebQirRawImage;
  static inline platform::Delegate<void(std::string_view path, platform::Ref<QirRawImage> image,
                                        platform::Delegate<void()> done)>
      LoadQirRawImageMat;

  std::int64_t SpriteBindId = -1, MatBindId = -1;  // bindings of the loaded assets; -1: none
  std::uint32_t loadId = 0;  // number of the latest request; 0: none
  bool IsWaitCombiner = false;  // its loads are reported to LoadRegister::LoadAsyncCombinerEvent
  bool _autoNativeSize = false;  // takes the size of each texture that arrives

  void LoadImage(std::string_view path) override;  // repeating the latest path does nothing
  bool WasAskedToLoad() const override { return loadId != 0; }
  void LoadWebImage(std::string_view url);  // loads every time
  // For callers that blank the image: a load under way is dropped, and the same path can be requested again.
  void ForgetRequest();
  void RefreshNativeSize();

  bool IsGray();
  void SetGray(bool isGray);
  platform::Color ShownColor() const;  // `color`, but transparent without a texture
  float Alpha() const { return ShownColor().a; }
  void SetAlpha(float value) { SetColor(QirMesh::WithAlpha(color, value)); }

 protected:
  void Populate(platform::UiMesh& mesh) override;

 private:
  static inline std::uint32_t loadIdCache = 0;
  platform::Text _lastPath;
};
