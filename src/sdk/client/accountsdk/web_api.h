// The base of the older account SDK: the addresses of its service, requests to it, checks of what players
// type, and the login that is kept between runs. Main thread only.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "sdk/client/config.h"
#include "sdk/client/dictionary.h"
#include "sdk/client/net/exchange.h"
#include "sdk/client/ui/forms.h"
#include "sdk/client/utils.h"

namespace QNSDKSpace {

using VandSpace::Dictionary;

struct QNConstants {
  std::string BaseUrl = VandSpace::SdkSettings::Get().accountUrl;  // ends in "/index.php/QvAccount"
  std::string key = VandSpace::SdkSettings::Get().accountKey;
  std::string payUrl = VandSpace::SdkSettings::Get().payUrl;
  static constexpr std::int16_t gid = 88;
  static constexpr std::string_view pay_envoriment = "online";

  static QNConstants& Get() { return VandSpace::Lasting<QNConstants>(); }
  std::string registerUrl() const { return BaseUrl + "/regbyacc"; }
  std::string loginUrl() const { return BaseUrl + "/login"; }
  std::string codeUrl() const { return BaseUrl + "/code"; }
  std::string changePwdUrl() const { return BaseUrl + "/getpwdbyphone"; }
  std::string getBalanceUrl() const { return BaseUrl + "/getmoney"; }
  std::string loginServerUrl() const { return BaseUrl + "/loginserver"; }
  std::string hasGardUrl() const { return BaseUrl + "/hasCard"; }
  std::string bindCardUrl() const { return BaseUrl + "/bindCard"; }
  std::string createOrderUrl() const;
};

struct QNUser {  // empty until a login
  std::string phone, uid, token;
  static QNUser& Get() { return VandSpace::Lasting<QNUser>(); }
};

// A reply: {"s": 1 for success, "m": "for the player", "d": {...}}
struct AccountReply {
  enum class Outcome { NoJson, NoStatus, Refused, Accepted };
  static constexpr std::string_view kMalformed = "服务器返回格式不正确";

  explicit AccountReply(std::string_view text);
  std::string Data(std::string_view key) const;  // empty when "d" lacks it

  Outcome outcome = Outcome::NoJson;
  std::string message;  // empty if "m" is missing or no string

 private:
  std::shared_ptr<const Dictionary> data_;  // null if the reply is no JSON
};

class QNNetUtils : public platform::Component {
 public:
  using OnNetSuccess = VandSpace::TextCallback;
  using OnNetError = VandSpace::TextCallback;

  static platform::Ref<QNNetUtils> Instance();
  void doGET(std::string url, OnNetSuccess onNetSuccess, OnNetError onNetError);  // doesn't log the query
};

namespace QNUtils {

std::string GetRequestURL(std::string_view url, const Dictionary& param);  // escapes the values

inline bool checkPhone(std::string_view phone) { return VandSpace::VandUtils::IsDigits(phone, 11); }
inline bool checkCaptcha(std::string_view captcha) { return VandSpace::VandUtils::IsDigits(captcha, 4); }
bool checkPwd(std::string_view pwd);  // 6 to 12 letters, digits or underscores

// Saved as "phone,password", encrypted in the preferences; getUser returns "" if it can't be read.
void saveUser(std::string_view phone, std::string_view pwd);
std::string getUser();

std::string getText(const platform::SceneObject& obj);  // of its input field
using VandSpace::VandUtils::checkIdCard, VandSpace::VandUtils::ClearInputFeilds,
    VandSpace::VandUtils::FindAllInputField, VandSpace::VandUtils::GetFocusInput,
    VandSpace::VandUtils::GetPathChar, VandSpace::VandUtils::SwitchFocus;

}  // namespace QNUtils

namespace QNEncrypts {

// DES in Base64; `sKey`, of 8 characters, is also the initialisation vector. Both throw for invalid input.
std::string DESEncrypt(std::string_view str, std::string_view sKey);
std::string DESDecrypt(std::string_view pToDecrypt, std::string_view sKey);
std::string md5(std::string_view str);

}  // namespace QNEncrypts
}  // namespace QNSDKSpace
