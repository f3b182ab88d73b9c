#include <gtest/gtest.h>

#include "platform/canvas/canvas.h"
#include "platform/canvas/label.h"
#include "platform/gpu/frame.h"
#include "platform/gpu/screen.h"
#include "sdk/client/accountsdk/screens.h"
#include "sdk/client/config.h"
#include "sdk/client/constants.h"
#include "sdk/client/ui/dialogs.h"
#include "sdk/client/ui/localization.h"
#include "sdk/client/ui/notices.h"
#include "support/caught_log.h"
#include "support/sdk_panels.h"
#include "support/sdk_world.h"

using namespace platform;
using namespace VandSpace;
using Texts = VandLocalizationManager;

namespace {

class Panels : public testing::Test, public SdkWorld {
 protected:
  CaughtLog log;
};

TEST_F(Panels, TextsFollowTheSystemsLanguageUntilOneIsChosen) {
  EXPECT_EQ(Texts::GetLocalText("PAY_SUC"), "PAY_SUC");
  Device().language = SystemLanguage::Thai;
  Texts::GetInstance();
  const struct {
    std::string_view set, stored, text;
  } cases[] = {
      {"klingon", "zh-CN", "支付成功"}, {"EN", "EN", "Payment complete"}, {"", "EN", "Payment complete"}};
  for (const auto& c : cases) {
    Texts::SetLanguage(c.set);
    Preferences::Reload();
    EXPECT_EQ(Texts::GetLanguage(), c.stored);
    EXPECT_EQ(Texts::GetLocalText("PAY_SUC"), c.text);
  }
  EXPECT_FALSE(VandLangCode::IsValid("EN", true));
  EXPECT_EQ(VandLangCode::GetLangCodeMap().at(VandLangEnum::de), "de");

  GetFolders().packaged = folder.Path();  // a game without the SDK's texts
  Texts::SetLanguage("en");
  EXPECT_EQ(Texts::GetLocalText("PAY_SUC"), "PAY_SUC");
  EXPECT_EQ(log.Count(LogKind::Exception), 1);
}

TEST_F(Panels, AToastEndsThreeSecondsAfterItsFirstText) {
  VandConfig::Get().isLandscape = false;
  Texts::GetInstance();
  const Ref<VandTips> tips = VandTips::Instance();
  EXPECT_EQ(tips->object->GetInParents<CanvasScaler>()->referenceResolution, (Vec2{720, 1280}));
  tips->ShowTips("");
  EXPECT_FALSE(tips->object->IsActive());
  tips->ShowTips("first");
  RunFor(2);
  VandTips::Instance()->ShowTips("PAY_FAIL", {": ", "PAY_SUC"});
  RunFor(.9);
  EXPECT_EQ(tips->object->GetInChildren<Label>().at(0)->text, "Payment failed: PAY_SUC");
  RunFor(.2);
  EXPECT_FALSE(tips);
  VandTips::Instance()->ShowTips("anew");
  RunFor(2.5);
  EXPECT_TRUE(VandTips::Instance()->object->IsActive());
}

TEST_F(Panels, GrowWithTheTextsThatServersSend) {
  SetScreenSize({1280, 720});
  std::string text;
  for (int i = 0; i < 20; ++i) text += "The gates stay closed until dawn. ";
  const auto expectWhole = [](std::string_view path) {
    CollectDraws();  // lays out the panels
    FrameDraws().Reset();
    Label& label = SdkPanels::Part<Label>(path);
    EXPECT_GE(label.object->Size().y, label.PreferredHeight()) << path;
    EXPECT_LT(label.object->Size().x, 1280) << path;
  };
  VandTips::Instance()->ShowTips(text);
  expectWhole("VandTipsView(Clone)/Tips/Text");
  VandConfirmDialog::Instance()->SetTips(text, {}, {});
  expectWhole("VandSecondConfirmView(Clone)/Tips");
  QNSDKSpace::QNUI::GetInstance().init();
  QNSDKSpace::QNTips::GetInstance()->showTips(text);
  expectWhole("QN_Tips(Clone)/QN_Tips_Content");

  VandDialog::Ask("news", text, "l", "r", {}, {});
  expectWhole("VandDialogView(Clone)/DialogPanel/Message");
  const auto rectOf = [](const std::string& part) {
    return *SdkPanels::Find("VandDialogView(Clone)/DialogPanel" + part)->GetRect();
  };
  EXPECT_GE(rectOf("/Title").OffsetMin().y, rectOf("/Message").OffsetMax().y);
  EXPECT_LE(rectOf("/LeftBtn").OffsetMax().y, rectOf("/Message").OffsetMin().y);
  EXPECT_LT(rectOf("").sizeDelta.y, 720);
}

TEST_F(Panels, TheSpinnerTurnsAndGivesUpAfter28Seconds) {
  VandTimmer::Instance()->StartTimmer();
  const Ref<VandLoading> spinner = VandLoading::Instance();
  spinner->show();
  RunFor(.5);
  EXPECT_NEAR(ToEuler(spinner->object->LocalRotation()).z, 260, .1);
  RunFor(20);
  spinner->show();
  RunFor(27.9);
  EXPECT_TRUE(spinner->object->IsActive());
  RunFor(.2);
  EXPECT_FALSE(spinner->object->IsActive());

  const Ref<SceneObject> second = SceneObject::Create("second");
  second->Add<VandLoading>();
  EXPECT_FALSE(second);
  EXPECT_EQ(VandLoading::Instance(), spinner);
}

struct Undeclared : VandSingleUI<Undeclared> {};

TEST_F(Panels, OneThatDeclaresNothingCannotBeMade) {
  EXPECT_THROW(Undeclared::Instance(), std::runtime_error);
  EXPECT_NE(log.Text().find("Undeclared this Class is not config res path"), std::string::npos);
}

}  // namespace
