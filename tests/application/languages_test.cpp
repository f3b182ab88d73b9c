#include "application/fixture.h"
#include "application/input_text_control.h"
#include "application/localization.h"
#include "platform/canvas/input_field.h"
#include "platform/scene/templates.h"

using platform::Make, platform::Preferences, platform::Ref, platform::SceneObject, platform::SystemLanguage;
using enum eLanguageEnum;
constexpr auto kChina = eLocalizationCountryEnum::Chinese, kAbroad = eLocalizationCountryEnum::JR;

static LocalizationUtility::Configs Offer(eLocalizationCountryEnum country, std::vector<eLanguageEnum> all) {
  const auto row = Make<QNMultiLanguageConfig>();
  row->AreaCountry = country;
  row->Languages = std::move(all);
  return {row};
}

TEST_F(ApplicationTest, ChoosingTheLanguages) {
  const struct {
    eLocalizationCountryEnum country;
    SystemLanguage device;
    int saved;
    eLanguageEnum text, voice;
    bool complains = false;
  } cases[] = {
      {kChina, SystemLanguage::English, -1, En, En},
      {kChina, SystemLanguage::German, -1, Cn, Cn},
      {kAbroad, SystemLanguage::German, -1, En, Cn},
      {kAbroad, SystemLanguage::Chinese, -1, Cn, Cn},
      {kAbroad, SystemLanguage::English, int(Ko), Ko, Ko},
      {kChina, SystemLanguage::English, int(Th), En, En, true},  // Thai is no longer offered
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    const std::string country = c.country == kChina ? "Chinese" : "JR";
    for (const char* key : {".SettingLanguageKey", ".SettingCVKey"})
      Preferences::SetInt(country + key, c.saved);
    platform::Device().language = c.device;
    log.entries.clear();
    const auto offer = Offer(c.country, {Cn, En, Ko});
    EXPECT_EQ(LocalizationUtility::GetCurrectLanguageEnum(c.country, offer), c.text);
    EXPECT_EQ(LocalizationUtility::GetCurrectCvEnum(c.country, offer), c.voice);
    EXPECT_EQ(Preferences::GetInt(country + ".SettingLanguageKey"), int(c.text));
    EXPECT_EQ(Preferences::GetInt(country + ".SettingCVKey"), int(c.voice));
    EXPECT_EQ(Logged("无法检测到QNMultiLanguageConfig对应语言配置: Th"), c.complains);
  }
  EXPECT_EQ(GameUtility::GetLocationLanguageSetting(), "return {40,10,23,}");

  Preferences::DeleteAll();
  EXPECT_EQ(LocalizationUtility::GetCurrectLanguageEnum(kAbroad, Offer(kChina, {Cn})), En);  // unchanged
  EXPECT_EQ(LocalizationUtility::GetPrefsLanguage(), -1);
  EXPECT_EQ(GameUtility::GetLocationLanguageSetting(), "return {}");
}

TEST_F(ApplicationTest, NamesAndPathsOfALanguage) {
  Lua(R"(local L, Cn, En = CS.LocalizationUtility, CS.eLanguageEnum.Cn, CS.eLanguageEnum.En
         local China, JR = CS.eLocalizationCountryEnum.Chinese, CS.eLocalizationCountryEnum.JR
         assert(L.GetCurrLanguageString(JR, Cn) == "Cn_JR" and L.GetCurrLanguageString(JR, En) == "En")
         assert(L.GetCurrLanguageString(China, Cn) == "Cn" and L.GetCountryResExtend(China) == "")
         local path = "UI/#L/Localization/Common/#L"
         assert(L.AssetPathReplace(path, L.GetCommonCountryString(JR), "En") == "UI/En/Localization/Common_JR/En")
         assert(L.AssetPathReplace(path, L.GetCommonCountryString(China), "En") == "UI/En/Localization/Common/En"))");
}

TEST_F(ApplicationTest, ATextIsLookedUpOnlyWhileItShowsNothing) {
  Lua(R"(CS.LocalizationText.TextChangeEvent = function(key, label) label.text = key:upper() end)");
  const auto text = platform::Instantiate(platform::LoadTemplate(R"({"components": [{"class": "Label"},
      {"class": "LocalizationText", "target": "", "key": "gold"}]})"))
                        ->Get<LocalizationText>();
  text->SetKey("wood");
  EXPECT_EQ(text->target->text, "GOLD");
  EXPECT_TRUE(text->ClearDisplay());
  EXPECT_FALSE(text->ClearDisplay());
  text->Refresh();
  EXPECT_EQ(text->target->text, "WOOD");
}

namespace {

struct PathImage : platform::Image, SpriteByPath {
  std::string asked;
  void LoadImage(std::string_view path, std::string_view name) override { (asked += path) += name; }
  bool WasAskedToLoad() const override { return !asked.empty(); }
};

struct Taker : platform::Component, LocalizationAsset::ILoadAction {
  std::string taken;
  Ref<Object> held;
  Ref<Object> asset() const override { return held; }
  void SetAsset(Ref<Object> value) override { taken += platform::NameOfAsset(held = value) + ";"; }
};

}  // namespace

TEST_F(ApplicationTest, AnImageLoadsAtItsStartUnlessAnotherWasChosen) {
  for (const std::string chosen : {"", "other"}) {
    const auto object = SceneObject::Create("flag");
    const auto image = object->Add<PathImage>();
    const auto localized = object->Add<LocalizationImage>();
    localized->target = image;
    localized->SetPath("Flags/#L:");
    localized->SetSpriteName("small");
    image->asked = chosen;
    app->Run(1);
    EXPECT_EQ(image->asked, chosen.empty() ? "Flags/#L:small" : chosen);
  }
}

TEST_F(ApplicationTest, AnAssetGoesToTheActionBesideIt) {
  Assets({{"En/rules.txt", "Be kind"}});
  Engine::Ambrel::Asseter::AssetReplace = [](std::string_view path) {
    return LocalizationUtility::AssetPathReplace(path, "", "En");
  };
  const auto taker = SceneObject::Create("book")->Add<Taker>();
  const auto localized = taker->object->Add<LocalizationAsset>();
  for (int i = 0; i < 2; ++i) {
    localized->LoadAsset("#L/rules");
    app->Run(2);
  }
  EXPECT_TRUE(localized->ClearDisplay());
  EXPECT_FALSE(localized->ClearDisplay());
  localized->Refresh();
  app->Run(2);
  EXPECT_EQ(taker->taken, "rules;;rules;");

  const auto alone = SceneObject::Create("page", taker->object)->Add<LocalizationAsset>();
  alone->LoadAsset("#L/rules");
  app->Run(2);
  EXPECT_FALSE(alone);
  EXPECT_TRUE(Logged("book/page,下必须挂载实现了接口ILoadAction的组件"));

  const auto font = SceneObject::Create("title")->Add<platform::Label>()->object->Add<LocalizationFont>();
  font->Reset();
  EXPECT_THROW(font->object->Get<LocalizationAsset>()->SetTargetAsset(taker->held),
               Engine::Ambrel::InvalidCast);
  Engine::Ambrel::Asseter::AssetReplace = nullptr;
}

TEST_F(ApplicationTest, TheInputFilterRefusesEmoji) {
  const auto field = SceneObject::Create("field")->Add<platform::InputField>();
  field->object->Add<InputTextControl>();
  std::u16string kept;
  for (const char16_t unit : std::u16string(u"a\U0001F600中\u2701\u2702\u27B0\uE000\u0378é"))
    if (const char16_t written = field->onValidateInput("", 0, unit)) kept += written;
  EXPECT_EQ(kept, u"a中\u2701é");
}
