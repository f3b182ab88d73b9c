/*
 * Checks that a pooled row starts each use with its own localized caption and icon, unless the
 * user of the row has filled them first. Rows are spawned, perhaps filled, shown for a frame and
 * given back, under both ways in which a pool can put an instance aside. The static hooks of the
 * localization and image classes are replaced, so that a caption shows its key and an icon request
 * leaves its sprite name in the fixture.
 */
#include "ui/components/lists/reset_object.h"

#include "application/localization.h"
#include "assets/asseter.h"
#include "presentation/pool/pool_manager.h"
#include "support/slow_loader.h"
#include "ui/framework/widgets/qir_image.h"
#include "ui/framework/widgets/widget_stage.h"

using namespace platform;

namespace {

class PooledRow : public WidgetStage {
 protected:
  PooledRow() {
    Engine::Ambrel::Asseter::Initialize(loader);
    loader->files["row"] =
        LoadTemplate(R"({"name": "row", "components": [{"class": "UIResetObject"}], "children": [
      {"name": "caption", "components": [{"class": "Label"}, {"class": "LocalizationText", "target": "caption", "key": "Heroes"}]},
      {"name": "icon", "components": [{"class": "QirImage"},
        {"class": "LocalizationImage", "target": "icon", "path": "ui", "spriteName": "gold"}]}]})");
    LocalizationText::TextChangeEvent = [](std::string_view key, Ref<Label> label) { label->SetText(key); };
    QirImage::LoadQirImage = [this](std::string_view, std::string_view sprite, Ref<QirImage>,
                                    QirImage::Done) { asked = sprite; };
  }
  void TearDown() override {
    // Both hooks are static and the second holds this fixture, so they must not outlive it.
    LocalizationText::TextChangeEvent = nullptr;
    QirImage::LoadQirImage = nullptr;
    PoolManager::Instance().DestroySelf();
    Engine::Ambrel::Asseter::Release();
    WidgetStage::TearDown();
  }

  const Shared<SlowLoader> loader = Make<SlowLoader>();
  std::string asked;
};

// The pool's mode decides whether a waiting instance is switched off.
TEST_F(PooledRow, ShowsItsCaptionInEachUseUnlessSomebodyFillsIt) {
  for (const DespawnMode mode : {DespawnMode::Deactivate, DespawnMode::Scale}) {
    const Ref<SpawnPool> pool = PoolManager::Instance().Create("Static");
    const auto made = Make<PrefabPool>("row");
    made->mode = mode;
    pool->LoadPrefabPool(made, nullptr);
    // The loader holds requests back until it is told to answer, so without this the pool would
    // have no prefab to spawn from.
    loader->Answer();
    // Two plain uses in a row show that the caption comes back after a reset, and the plain one
    // after Mira that nothing of hers remains.
    for (const char* filled : {"", "", "Mira", ""}) {
      const Ref<SceneObject> row = pool->SpawnImmediate("row", canvas->object);
      const Ref<Label> caption = row->Child("caption")->Get<Label>();
      asked.clear();
      if (*filled) {
        caption->SetText(filled);
        row->Child("icon")->Get<QirImage>()->LoadImage("faces", filled);
      }
      // The row is filled before its first frame, and the localized defaults must not overwrite
      // that when the frame runs.
      Frame();
      EXPECT_EQ(caption->text, *filled ? filled : "Heroes");
      EXPECT_EQ(asked, *filled ? filled : "gold");
      row->Get<DisposablePoolItem>()->Despawn();
      Frame();
      EXPECT_EQ(caption->text, "") << "while it waits";
    }
    PoolManager::Instance().Destroy("Static");
  }
}

}  // namespace
