#include "sdk/client/default_channel.h"

#include <fmt/core.h>

#include "base/each.h"
#include "base/json_tree.h"
#include "base/secrets.h"
#include "core/text.h"
#include "platform/canvas/input_field.h"
#include "platform/canvas/scroll_rect.h"
#include "platform/device/device.h"
#include "platform/device/preferences.h"
#include "sdk/client/accountsdk/account_sdk.h"
#include "sdk/client/accountsdk/web_api.h"
#include "sdk/client/android_channel.h"
#include "sdk/client/config.h"
#include "sdk/client/log.h"
#include "sdk/client/net/addresses.h"
#include "sdk/client/net/network.h"
#include "sdk/client/net/signing.h"
#include "sdk/client/sdk.h"
#include "sdk/client/ui/dialogs.h"
#include "sdk/client/ui/notices.h"
#include "sdk/client/ui/text_codes.h"
#include "sdk/client/utils.h"

using namespace platform;
using namespace VandSpace::VandTextCode;

namespace VandSpace {
namespace {

constexpr std::string_view kReported = "提交游戏数据成功！", kLeave = "去意已决", kStay = "留下看看";

Text NotHere(const std::string& operation) {
  Log::e("此接口不应该被调用到，请检查代码。" + operation);
  throw std::logic_error(operation + " is not implemented");
}

// Lists the fields as "RoleId=7", each followed by `end`.
#define FIELD_LINE(field) text += fmt::format(#field "={}{}", TolvekCore::ToText(record.field), end);
std::string FieldsOf(const VandRoleInfo& record, char end) {
  std::string text;
  PX_EACH(FIELD_LINE, RoleId, RoleLevel, RoleName, ServerId, ServerName, VipLevel, Power, CreateRoleTime,
          Extra, MoneyNum);
  return text;
}
std::string FieldsOf(const VandPayInfo& record, char end) {
  std::string text;
  PX_EACH(FIELD_LINE, CpOrderId, CpExtra, BuyNum, CoinNum, OrderId, Price, ProductId, ProductName,
          ProductDesc);
  return text;
}
#undef FIELD_LINE

void ConfirmToServer(const VandPayInfo& payInfo) {
  const auto log = [](std::string_view text) { LogMasked(text); };
  VandNetwork::Instance()->DoPost(VandSDKUrls::Get().Pay_Callback_Url,
                                  {{"order_id", ValueOf(payInfo.OrderId)}, {"money", payInfo.Price}}, log,
                                  log, true, true);
}

// The panel that asks the player to confirm a payment. It closes when he answers or the account logs out. It
// alone holds the payment's ticket, so closing it unanswered cancels the payment.
struct OpenQuestion {
  Ref<SceneObject> panel;
  std::weak_ptr<const Account> payer;

  void Open(Component& panelOf) {
    panel = panelOf.object;
    payer = VandSDKImpl::GetInstance().CurrentAccount();
    panelOf.StartRoutine(CloseWith(payer, panel));
  }
  void Close() {
    if (panel) DestroyNow(panel);
  }
  static Routine CloseWith(std::weak_ptr<const Account> payer, Ref<SceneObject> panel) {
    co_await Until([payer] { return payer.expired(); });
    DestroyNow(panel);
  }
};
OpenQuestion& Question() { return Lasting<OpenQuestion>(); }

// The ticket of the login whose panel is open.
struct OpenLogin {
  Ticket ticket;
  Ticket End() { return std::exchange(ticket, {}).IfOpen(); }
};
OpenLogin& LoginPanel() { return Lasting<OpenLogin>(); }

}  // namespace

// ---- the channel ----

Text VandSDKDefault::GetInitUrl() {
  const VandConfig& config = VandConfig::Get();
  return fmt::format("{}/api/p{}/init/o_system/{}", config.domain, config.channelId,
                     VandGlobal::GetSysTemTag());
}

Text VandSDKDefault::GetVandCenterDomain() { return NotHere("GetVandCenterDomain"); }
Text VandSDKDefault::GetVandRoleDomain() { return NotHere("GetVandRoleDomain"); }
Dictionary VandSDKDefault::GetSDKExtension() { return Dictionary::object(); }
Text VandSDKDefault::GetChannelId() { return VandConfig::Get().channelId; }
void VandSDKDefault::InitSDK() { DefaultSDKImp::Init(); }
void VandSDKDefault::Login() { DefaultSDKImp::Login(); }
void VandSDKDefault::DealProductList(std::string_view data) {
  ReportResult(VandSDKCode::Get_Product_List_Suc, data);
}

void VandSDKDefault::Pay(const VandPayInfo& payInfo, const Dictionary& productDic) {
  Question().Close();
  DefaultSDKImp::Instance()->Pay(payInfo, productDic);
}

void VandSDKDefault::ReportRoleInfoToChannel(const VandRoleInfo& roleInfo) {
  LogMasked("您正在进行数据提交，数据内容：" + FieldsOf(roleInfo, ' '));
  ReportResult(VandSDKCode::Report_Game_Role_Info_Suc, kReported);
}

bool VandSDKDefault::Logout() {
  const Ticket ticket = Ticket::TakeFromChannel(VandSDKCode::Logout_Suc);
  VandDialog::Ask(
      EXIT_TITTLE, "确定要登出当前账号吗？", kLeave, kStay,
      [ticket] { ReportResult(ticket.IfOpen(), VandSDKCode::Logout_Suc, "登出成功！"); },
      [ticket] { ReportResult(ticket.IfOpen(), VandSDKCode::Logout_Fail, EXIT_CANCEL); });
  return true;
}

bool VandSDKDefault::Exit() {
  VandDialog::Ask("退出", "主公，游戏很好玩，为什么要走呢？", kLeave, kStay, RequestQuit, {});
  return true;
}

Text VandSDKDefault::ExtendFunc(std::string_view funcName, const Dictionary& dictionary) {
  return VandSDKDefaultExtend::ExtendFunc(funcName, dictionary);
}

Text VandSDKDefaultExtend::ExtendFunc(std::string_view funcName, const Dictionary& dictionary) {
  ReportResult(VandSDKCode::Extend_Fuc_Suc,
               funcName == "此处是扩展方法名"
                   ? "此处是该扩展方法的模拟返回值"
                   : fmt::format("调用扩展方法【{}】成功，参数列表：{}", funcName, JsonOf(dictionary)));
  return {};
}

// ---- the channel's screen ----

void DefaultSDKImp::Init() {
  const auto onInitSuc = [] { ReportResult(VandSDKCode::Init_Suc, INIT_SUC); };
  const auto onLoginSuc = [](std::string_view phone, std::string_view uid, std::string_view token) {
    ReportResult(LoginPanel().End(), VandSDKCode::Login_Suc,
                 JsonOf({{"username", phone}, {"uid", uid}, {"token", token}}));
  };
  const bool again = QNSDKSpace::QNSDK::GetInstance().isInited;
  QNSDKSpace::QNSDKInterface::Instance().init(
      "1128", "",
      {.onInitSuc = onInitSuc,
       .onInitFail = [] { ReportResult(VandSDKCode::Init_Fail, INIT_FAIL); },
       .onLoginSuc = onLoginSuc,
       .onLoginFail =
           [](std::string_view msg) { ReportResult(LoginPanel().End(), VandSDKCode::Login_Fail, msg); }});
  if (again) onInitSuc();  // the account SDK answers only once, but a game may try again after a failure
}

void DefaultSDKImp::Login() {
  LoginPanel().ticket = Ticket::TakeFromChannel(VandSDKCode::Login_Suc);  // one panel; the former login fails
  const std::string& told = VandSDKUrls::Get().SY_Login_Url;
  if (!told.empty()) QNSDKSpace::QNConstants::Get().BaseUrl = told;
  QNSDKSpace::QNSDKInterface::Instance().login();
}

void DefaultSDKImp::OnStart() {
  AddClick(*object, "LoginPanel/Button", {this, &DefaultSDKImp::OnClickLogin});
  AddClick(*object, "PayPanel/PayBt", {this, &DefaultSDKImp::OnClickPay});
  AddClick(*object, "PayPanel/CancelBt", {this, &DefaultSDKImp::OnClickCancelPay});
  AddClick(*object, "ReportPanel/Button", {this, &DefaultSDKImp::OnClickReport});
}

void DefaultSDKImp::Pay(const VandPayInfo& payInfo, const Dictionary& productDic) {
  const Ticket ticket = Ticket::TakeFromChannel(VandSDKCode::Pay_Suc);
  if (VandSDK::IsDebug) {
    payTicket = ticket;
    return ShowPay(payInfo, productDic);
  }
  const std::string question =
      fmt::format("确定花费{}元购买{}？", VandUtils::DecimalOfCents(IntegerOf(productDic.at("price"))),
                  TextOf(productDic.at("name")));
  VandConfirmDialog::Instance()->SetTips(
      question, [ticket] { OnSecondPayCancel(ticket); },
      [ticket, payInfo] { OnSecondPayConfirm(ticket, payInfo); });
  Question().Open(*VandConfirmDialog::Instance());
  Hide();
}

void DefaultSDKImp::OnSecondPayConfirm(const Ticket& ticket, const VandPayInfo& payInfo) {
  if (Question().payer.expired()) return OnSecondPayCancel(ticket);
  ConfirmToServer(payInfo);
  ReportResult(ticket, VandSDKCode::Pay_Suc, PAY_SUC);
  VandTips::Instance()->ShowTips(PAY_SUC);
}

void DefaultSDKImp::OnSecondPayCancel(const Ticket& ticket) {
  ReportResult(ticket, VandSDKCode::Pay_Fail, PAY_CANCEL);
  VandTips::Instance()->ShowTips(PAY_CANCEL);
}

void DefaultSDKImp::ShowPay(const VandPayInfo& payInfo, const Dictionary&) {
  cachePayInfo = payInfo;
  Question().Open(*this);
  ShowText("PayPanel", fmt::format("您正在进行购买操作，购买商品信息如下：\n{}\n角色信息如下：\n{}",
                                   FieldsOf(payInfo, '\n'), FieldsOf(payInfo.RoleInfo.value(), '\n')));
}

void DefaultSDKImp::ShowReport(const VandRoleInfo& roleInfo) {
  ShowText("ReportPanel", "您正在进行数据提交，数据内容如下：：\n" + FieldsOf(roleInfo, '\n'));
}

void DefaultSDKImp::OnClickPay() {
  if (Question().payer.expired()) return OnClickCancelPay();
  ConfirmToServer(cachePayInfo);
  EndWith(payTicket, VandSDKCode::Pay_Suc, PAY_SUC);
}

void DefaultSDKImp::OnClickCancelPay() { EndWith(payTicket, VandSDKCode::Pay_Fail, PAY_CANCEL); }
void DefaultSDKImp::OnClickReport() { EndWith({}, VandSDKCode::Report_Game_Role_Info_Suc, kReported); }

void DefaultSDKImp::OnClickLogin() {
  const std::string phone = PartOf<InputField>(*object, "LoginPanel/PhoneLine/PhoneInput")->text;
  const std::string pwd = PartOf<InputField>(*object, "LoginPanel/PwdLine/PwdInput")->text;
  if (VandUtils::IsBlank(phone) || VandUtils::IsBlank(pwd))
    return VandDialog::Ask("提示", "账号或密码不能为空！", "取消", "确定", {}, {});
  Preferences::SetString("DefaultPhone", phone);
  EndWith({}, VandSDKCode::Login_Suc,
          JsonOf({{"uid", VandUtils::MD5(phone)}, {"token", VandUtils::MD5(pwd)}}));
}

void DefaultSDKImp::EndWith(Ticket ticket, int code, std::string_view result) {
  const Ref<DefaultSDKImp> screen = this;
  ReportResult(ticket, code, result);
  if (screen) Hide();
}

void DefaultSDKImp::Hide() {
  ShowOnly({});
  DestroySelf();
}

void DefaultSDKImp::ShowOnly(std::string_view panel) {
  for (const std::string_view name : {"LoginPanel", "PayPanel", "ReportPanel"})
    ChildOf(*object, name).SetActive(name == panel);
}

void DefaultSDKImp::ShowText(const std::string& panel, std::string_view text) {
  ShowOnly(panel);
  PartOf<Label>(*object, panel + "/TextPanel/Text")->SetText(text);
  PartOf<ScrollRect>(*object, panel + "/TextPanel")->SetNormalizedPosition(1, 1);
}

}  // namespace VandSpace
