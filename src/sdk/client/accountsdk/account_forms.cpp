#include "sdk/client/accountsdk/account_forms.h"

#include "base/json_tree.h"
#include "base/secrets.h"
#include "core/text.h"
#include "platform/canvas/buttons.h"
#include "platform/canvas/input_field.h"
#include "platform/canvas/scroll_rect.h"
#include "sdk/client/accountsdk/account_sdk.h"
#include "sdk/client/accountsdk/web_api.h"

using namespace platform;
using namespace VandSpace;

// A form may be gone when its answer comes: callbacks hold what was typed, and only a Ref to the form.
namespace QNSDKSpace {
namespace {

constexpr std::string_view kNetworkError = "网络请求出错！", kBadPhone = "手机号码非法";
constexpr std::string_view kLoginPhone = "QN_Login_AccountItem/Input", kLoginPwd = "QN_Login_PwdItem/Input";
constexpr std::string_view kRegistPhone = "QN_Regist_PhoneItem/Input", kAgreement = "QN_Regist_ProtocolRoot";
constexpr std::string_view kResetPhone = "QN_Reset_PhoneItem/Input";

enum class Replies { Logged, NotLogged };
using OnAccepted = Delegate<void(const AccountReply&)>;

void Tip(std::string_view tips, Click callback = {}) {
  QNTips::GetInstance()->showTips(tips, std::move(callback));
}

std::string Typed(const SceneObject& form, std::string_view input) {
  return QNUtils::getText(ChildOf(form, input));
}

template <class Next>
Click GoesTo(Ref<SceneObject> form) {
  return [form] {
    Next::GetInstance();
    DestroyNow(form);
  };
}

void ShowReply(const AccountReply& reply, const OnAccepted& onAccepted) {
  switch (reply.outcome) {
    case AccountReply::Outcome::NoJson:
      return Tip(kNetworkError);
    case AccountReply::Outcome::NoStatus:
      return Tip(AccountReply::kMalformed);
    case AccountReply::Outcome::Refused:
      return reply.message.empty() ? void() : Tip(reply.message);
    case AccountReply::Outcome::Accepted:
      return onAccepted(reply);
  }
}

// Shows the spinner until the answer comes, and errors to the player.
void Ask(const std::string& url, const Dictionary& param, Replies replies, OnAccepted onAccepted) {
  const auto onSuccess = [replies, onAccepted](std::string_view text) {
    QNLoading::GetInstance()->hide();
    if (replies == Replies::Logged) LogMasked("QN Respond Suc: " + std::string(text));
    ShowReply(AccountReply(text), onAccepted);
  };
  const auto onError = [](std::string_view error) {
    QNLoading::GetInstance()->hide();
    LogMasked("QN Respond Err: " + std::string(error));
    Tip(kNetworkError);
  };
  QNUI::GetInstance().ShowLoading();
  QNNetUtils::Instance()->doGET(QNUtils::GetRequestURL(url, param), onSuccess, onError);
}

void AskForCode(const std::string& phone, std::string_view type, Replies replies) {
  if (!QNUtils::checkPhone(phone)) return Tip(kBadPhone);
  Ask(QNConstants::Get().codeUrl(), {{"type", type}, {"phone", phone}}, replies,
      [](const AccountReply&) { Tip("验证码发送成功"); });
}

OnAccepted SavesAndGoesToLogin(Ref<SceneObject> form, std::string phone, std::string pwd, const char* tips) {
  return [=](const AccountReply&) {
    QNUtils::saveUser(phone, pwd);
    Tip(tips, GoesTo<QNLoginView>(form));
  };
}

}  // namespace

void QNLoginView::OnCreate() {
  AddClick(*object, "QN_Login_LoginBt", {this, &QNLoginView::LogIn});
  AddClick(*object, "QN_Login_RegistBt", GoesTo<QNRegistView>(object));
  AddClick(*object, "QN_Login_ResetBt", GoesTo<QNResetView>(object));
  AddClick(*object, "QN_Cancel", {this, &QNLoginView::Cancel});
  const std::string saved = QNUtils::getUser();
  const std::vector<std::string_view> parts = TolvekCore::Split(saved, ",");
  if (parts.size() < 2) return;
  PartOf<InputField>(*object, kLoginPhone)->SetText(parts[0]);
  PartOf<InputField>(*object, kLoginPwd)->SetText(parts[1]);
}

void QNLoginView::LogIn() {
  const std::string phone = Typed(*object, kLoginPhone), pwd = Typed(*object, kLoginPwd);
  // If the form is gone, the player has cancelled, which was reported, or is logged in already.
  const auto onAccepted = [phone, pwd, form = Ref<SceneObject>(object)](const AccountReply& reply) {
    if (!form) return;
    const QNUser user{phone, reply.Data("user_id"), reply.Data("token")};
    if (user.uid.empty() || user.token.empty()) return Tip(AccountReply::kMalformed);
    QNUtils::saveUser(phone, pwd);
    QNUser::Get() = user;
    Tip("登录成功", [user, form] {
      if (!form) return;
      DestroyNow(form);
      QNSDK::Notify(&QNSDKCallback::onLoginSuc, user.phone, user.uid, user.token);
    });
  };
  Ask(QNConstants::Get().loginUrl(), {{"acc", phone}, {"type", "account"}, {"pwd", QNEncrypts::md5(pwd)}},
      Replies::Logged, onAccepted);
}

void QNLoginView::Cancel() {
  remove();  // first, so that the callback may open a new form
  QNSDK::Notify(&QNSDKCallback::onLoginFail, "登录取消");
}

void QNRegistView::OnCreate() {
  const auto hideAgreement = [this] { ChildOf(*object, kAgreement).SetActive(false); };
  hideAgreement();
  AddClick(*object, "QN_Regist_ProtocolCheck/Button", {this, &QNRegistView::ShowAgreement});
  AddClick(*object, "QN_Regist_ProtocolRoot/CloseBt", hideAgreement);
  AddClick(*object, "QN_Regist_PhoneItem/CaptchaBT",
           [this] { AskForCode(Typed(*object, kRegistPhone), "reg", Replies::Logged); });
  AddClick(*object, "QN_Regist_RegistBt", {this, &QNRegistView::Register});
  AddClick(*object, "QN_Regist_CloseBt", GoesTo<QNLoginView>(object));
}

void QNRegistView::ShowAgreement() {
  SceneObject& agreement = ChildOf(*object, kAgreement);
  agreement.SetActive(true);
  PartOf<ScrollRect>(agreement, "ContentPanel")->SetNormalizedPosition(Vec2{1, 1});
}

void QNRegistView::Register() {
  if (!PartOf<Toggle>(*object, "QN_Regist_ProtocolCheck")->isOn) return Tip("请勾选同意用户协议");
  const std::string phone = Typed(*object, kRegistPhone), pwd = Typed(*object, "QN_Regist_PwdItem/Input");
  Ask(QNConstants::Get().registerUrl(),
      {{"account", phone},
       {"pwd", QNEncrypts::md5(pwd)},
       {"code", Typed(*object, "QN_Regist_CaptchaItem/Input")}},
      Replies::Logged, SavesAndGoesToLogin(object, phone, pwd, "注册成功"));
}

void QNResetView::OnCreate() {
  AddClick(*object, "QN_Reset_PhoneItem/CaptchaBT",
           [this] { AskForCode(Typed(*object, kResetPhone), "pwdcode", Replies::NotLogged); });
  AddClick(*object, "QN_Reset_ResetBt", {this, &QNResetView::Reset});
  AddClick(*object, "QN_Reset_CloseBt", GoesTo<QNLoginView>(object));
}

void QNResetView::Reset() {
  const std::string phone = Typed(*object, kResetPhone), code = Typed(*object, "QN_Reset_CaptchaItem/Input"),
                    pwd = Typed(*object, "QN_Reset_PwdItem/Input");
  if (!QNUtils::checkPhone(phone)) return Tip(kBadPhone);
  if (!QNUtils::checkCaptcha(code)) return Tip("验证码格式有误");
  if (!QNUtils::checkPwd(pwd)) return Tip("密码不符合要求，请使用6-12位数字或字母");
  Ask(QNConstants::Get().changePwdUrl(), {{"phone", phone}, {"pwd", QNEncrypts::md5(pwd)}, {"code", code}},
      Replies::NotLogged, SavesAndGoesToLogin(object, phone, pwd, "重置密码成功"));
}

}  // namespace QNSDKSpace
