#include "sdk/client/accountsdk/web_api.h"

#include <algorithm>
#include <stdexcept>

#include "base/base64.h"
#include "base/json.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "base/secrets.h"
#include "core/text.h"
#include "platform/canvas/input_field.h"
#include "platform/device/ciphers.h"
#include "platform/device/http.h"
#include "platform/device/preferences.h"
#include "sdk/client/lasting_object.h"
#include "sdk/client/net/signing.h"

using namespace platform;
using namespace VandSpace;

namespace QNSDKSpace {

constexpr std::string_view kSavedLogin = "UserInfo";

std::string QNConstants::createOrderUrl() const {
  return TolvekCore::Replace(BaseUrl, "/QvAccount", "") + "/pay/createOrder";
}

AccountReply::AccountReply(std::string_view text) {
  try {
    const Dictionary reply = ParseObject(text);
    outcome = !reply.contains("s")        ? Outcome::NoStatus
              : TextOf(reply["s"]) == "1" ? Outcome::Accepted
                                          : Outcome::Refused;
    if (reply.contains("m") && reply["m"].is_string()) message = TextOf(reply["m"]);
    data_ = std::make_shared<Dictionary>(reply.value("d", Dictionary()));
  } catch (const JsonError&) {
    outcome = Outcome::NoJson;
  }
}

std::string AccountReply::Data(std::string_view key) const {
  return data_ ? TextOf(VandUtils::SafetyGetDictValue(*data_, key)) : "";
}

Ref<QNNetUtils> QNNetUtils::Instance() {
  static Ref<QNNetUtils> instance;
  return FindOrMake(instance, "(qnsdk_net_utils)");
}

void QNNetUtils::doGET(std::string url, OnNetSuccess onNetSuccess, OnNetError onNetError) {
  constexpr double kTimeout = 10;
  LogInfo("QN request: " + url.substr(0, url.find('?')));
  Shared<HttpCall> call;
  try {
    call = SendToWeb({.url = std::move(url), .timeout = kTimeout});
  } catch (const std::exception& error) {
    return TellException(onNetError, error);
  }
  StartRoutine(AwaitAnswer(call, std::move(onNetSuccess), [onNetError](std::string_view error) {
    LogMasked(error);
    Tell(onNetError, error);
  }));
}

std::string QNUtils::GetRequestURL(std::string_view url, const Dictionary& param) {
  return std::string(url) + (param.empty() ? "" : "?") + QueryOf(param, AsItIs, EscapeUrl);
}

bool QNUtils::checkPwd(std::string_view pwd) {
  const auto allowed = [](char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
  };
  return pwd.size() >= 6 && pwd.size() <= 12 && std::ranges::all_of(pwd, allowed);
}

void QNUtils::saveUser(std::string_view phone, std::string_view pwd) {
  Guarded([&] {  // a login that can't be saved is still valid
    const std::string login = std::string(phone).append(",").append(pwd);
    Preferences::SetString(kSavedLogin, QNEncrypts::DESEncrypt(login, SdkSettings::Get().savedLoginKey));
    Preferences::Save();
  });
}

std::string QNUtils::getUser() {
  const std::string saved = Preferences::GetString(kSavedLogin);
  try {
    return saved.empty() ? "" : QNEncrypts::DESDecrypt(saved, SdkSettings::Get().savedLoginKey);
  } catch (const std::invalid_argument&) {
    return "";
  }
}

std::string QNUtils::getText(const SceneObject& obj) { return obj.Get<InputField>()->text; }

std::string QNEncrypts::DESEncrypt(std::string_view str, std::string_view sKey) {
  return ToBase64(EncryptDes(str, sKey, sKey));
}

std::string QNEncrypts::DESDecrypt(std::string_view pToDecrypt, std::string_view sKey) {
  const std::optional<std::string> cipher = FromBase64(pToDecrypt);
  const std::optional<std::string> plain = cipher ? DecryptDes(*cipher, sKey, sKey) : std::nullopt;
  if (!plain) throw std::invalid_argument("not encrypted with this key");
  return *plain;
}

std::string QNEncrypts::md5(std::string_view str) { return VandUtils::MD5(str); }

}  // namespace QNSDKSpace
