#include "sdk/client/ui/real_name.h"

#include <optional>

#include "platform/canvas/buttons.h"
#include "platform/canvas/input_field.h"
#include "platform/device/http.h"
#include "sdk/client/cache.h"
#include "sdk/client/config.h"
#include "sdk/client/log.h"
#include "sdk/client/net/addresses.h"
#include "sdk/client/net/envelope.h"
#include "sdk/client/net/network.h"
#include "sdk/client/net/signing.h"
#include "sdk/client/ui/dialogs.h"
#include "sdk/client/ui/notices.h"
#include "sdk/client/ui/text_codes.h"
#include "sdk/client/utils.h"

using namespace platform;
using namespace VandSpace::VandTextCode;

namespace VandSpace {

// The server's answer to a submission or a status query; an unreadable one is a refusal.
struct VandRealName::Verdict {
  bool accepted = false;
  std::string msg, crc;
  std::optional<int> flag;

  explicit Verdict(std::string_view result) {
    try {
      const Dictionary answer = ParseObject(result);
      const Dictionary data = VandUtils::SafetyGetDictValue(answer, "data");
      msg = TextOf(VandUtils::SafetyGetDictValue(answer, "msg"));
      crc = TextOf(VandUtils::SafetyGetDictValue(data, "crc"));
      if (data.contains("flag")) flag = IntegerOf(data["flag"]);
      accepted = IntegerOf(answer.at("status")) == 1;
    } catch (const std::exception& error) {
      Log::e(error);
      msg = VandNetworkBean::kUnreadable;
    }
  }
  bool IsRegistered() const { return accepted && flag >= 1; }
};

static std::string SignedUrl(const std::string& address, Dictionary param) {
  param["time"] = std::to_string(VandUtils::GetTimestamp());
  const Text sign = VandUtils::GetSign(param, SdkSettings::Get().realNameKey);
  param["sign"] = sign.View();
  return VandUtils::GetRequestURL(address, param);
}

void VandRealName::OnCreate() {
  nameInput = PartOf<InputField>(*object, "Panel/NameInput");
  cardInput = PartOf<InputField>(*object, "Panel/CardInput");
  confirmBtn = PartOf<Button>(*object, "Panel/SubmitBtn");
}

void VandRealName::OnStart() {
  inputs = VandUtils::FindAllInputField(*this);
  ChangeImageAtPath(ChildOf(*object, "Panel").Get<Image>(), kCustomPanel);
  ChangeImageAtPath(confirmBtn->object->Get<Image>(), kCustomRight);
}

void VandRealName::show(OnSuccess realNameSuc, OnFailure realNameFail) {
  using VandUtils::SetTextWithLocal;
  SetTextWithLocal(*PartOf<Label>(*object, "Panel/Text"), REAL_NAME_TITLE);
  SetTextWithLocal(*PartOf<Label>(*object, "Panel/Content"), REAL_NAME_TIPS);
  SetTextWithLocal(*CaptionOf(*nameInput->object), REAL_NAME_NAME_HINT);
  SetTextWithLocal(*CaptionOf(*cardInput->object), REAL_NAME_ID_HINT);
  SetTextWithLocal(*CaptionOf(*confirmBtn->object), REAL_NAME_SUBMIT);
  onRealNameSuc = std::move(realNameSuc);
  onRealNameFail = std::move(realNameFail);
  confirmBtn->onClick += Click(this, &VandRealName::Submit);
  object->SetActive(true);
}

void VandRealName::Submit() {
  Log::i("on real name confirm btn click");
  if (!VandUtils::checkIdCard(cardInput->text)) {
    Log::i("请输入正确的身份证号码！");
    return VandTips::Instance()->ShowTips(INPUT_CORRECT_ID);
  }
  const VandSDKCache& cache = VandSDKCache::Get();
  const std::string url = SignedUrl(VandSDKUrls::Get().Real_Name_URL, {{"card_id", cardInput->text},
                                                                       {"name", EscapeUrl(nameInput->text)},
                                                                       {"gid", cache.gid},
                                                                       {"pid", cache.channel_id},
                                                                       {"open_id", cache.channel_uid}});
  VandNetwork::Instance()->DoGet(url, {this, &VandRealName::OnSubmitted},
                                 {this, &VandRealName::OnSubmitError}, true, false);
}

void VandRealName::OnSubmitted(std::string_view result) {
  const Verdict verdict(result);
  if (verdict.IsRegistered()) return Succeed(verdict);
  if (!verdict.accepted) {
    VandTips::Instance()->ShowTips(REAL_NAME_FAIL, {verdict.msg});
    Fail(verdict.msg);
  } else if (verdict.flag) {
    VandTips::Instance()->ShowTips(REAL_NAME_ING);
    startQueryRealNameStatus();
  }
}

void VandRealName::OnSubmitError(std::string_view) {
  VandTips::Instance()->ShowTips(NET_ERROR);
  Fail(NET_ERROR);
}

void VandRealName::startQueryRealNameStatus() {
  StopRoutine(polling_);
  confirmBtn->SetInteractable(false);
  polling_ = StartRoutine(Poll());
}

Routine VandRealName::Poll() {
  for (int totalTime = kPollingTime - 1; totalTime >= 0; --totalTime) {
    co_await Seconds(1);
    if (totalTime == 25 || totalTime == 15 || totalTime == 0) QueryStatus(totalTime == 0);
  }
}

// The answer may come long after Poll has ended, so each query keeps whether it is the last.
void VandRealName::QueryStatus(bool last) {
  const VandSDKCache& cache = VandSDKCache::Get();
  const std::string url =
      SignedUrl(VandSDKUrls::Get().Query_Real_Name_Status_URL,
                {{"gid", cache.gid}, {"open_id", cache.channel_uid}, {"pid", cache.channel_id}});
  const Ref<VandRealName> form = this;
  const auto onSuc = [form, last](std::string_view result) {
    if (form) form->OnStatus(Verdict(result), last);
  };
  const auto onError = [form, last](std::string_view error) {
    if (!form || !last) return;
    form->ClearStatus();
    form->Fail(error);
  };
  VandNetwork::Instance()->DoGet(url, onSuc, onError, true, true);
}

void VandRealName::OnStatus(const Verdict& verdict, bool last) {
  if (verdict.IsRegistered()) {
    ClearStatus();
    return Succeed(verdict);
  }
  if (!verdict.accepted) VandTips::Instance()->ShowTips(REAL_NAME_ING);
  if (!last) return;
  VandTips::Instance()->ShowTips(REAL_NAME_FAIL_CHECK);  // also when it is still pending: nobody asks again
  ClearStatus();
  Fail(verdict.msg);
}

void VandRealName::ClearStatus() {
  StopRoutine(polling_);
  confirmBtn->SetInteractable(true);
}

void VandRealName::Succeed(const Verdict& verdict) {
  VandTips::Instance()->ShowTips(REAL_NAME_SUC);
  const OnSuccess callback = onRealNameSuc;
  if (!callback) return;
  remove();
  callback(*verdict.flag, verdict.crc);
}

void VandRealName::Fail(std::string_view msg) {
  if (const OnFailure callback = onRealNameFail) callback(msg);
}

}  // namespace VandSpace
