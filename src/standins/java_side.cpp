/*
 * Plays the Java half of an Android app for native code that calls into it. Classes are looked up
 * by name through the function given to ProvideJava, and each class or object is a Played with a
 * table of methods and fields. A call is noted if wanted, fails if told to, and otherwise runs its
 * table entry; what Java would report later goes back through SendMessage as JSON. The public
 * settings of JavaSide, such as atLogin, atPayment or failing, are read at the time of the call
 * and so can be changed while the game runs.
 */
#include "standins/java_side.h"

#include <fmt/format.h>
#include <unistd.h>

#include "base/clock.h"
#include "base/files.h"
#include "base/json.h"
#include "base/json_tree.h"
#include "base/log.h"
#include "core/text.h"
#include "platform/device/device.h"
#include "platform/device/http.h"
#include "platform/device/signature.h"
#include "platform/scene/messages.h"
#include "standins/sdk_common.h"

using namespace platform;

namespace {

using Arguments = std::span<const JavaValue>;
using JavaMethod = std::function<JavaValue(Arguments)>;

std::string_view TextAt(Arguments arguments, std::size_t index) {
  // A missing argument and one of another type are treated alike: both throw. The view refers to
  // the argument and is good only as long as that is.
  const Text* text = index < arguments.size() ? std::get_if<Text>(&arguments[index]) : nullptr;
  if (!text) throw JavaError(fmt::format("argument {} is no text", index));
  return *text;
}

// Gives the text as a JSON string with its quotation marks, ready to be put into a format without
// any around it.
std::string Quoted(std::string_view text) {
  std::string quoted;
  WriteJsonString(quoted, text);
  return quoted;
}

std::string Shown(const JavaValue& value) {
  return std::visit(
      []<class T>(const T& held) -> std::string {
        // A bool is arithmetic too and shows as true or false.
        if constexpr (std::is_arithmetic_v<T>) return fmt::to_string(held);
        if constexpr (std::is_same_v<T, Text>) return std::string(held.View());
        if constexpr (std::is_same_v<T, std::vector<std::string>>)
          return fmt::format("[{}]", fmt::join(held, ", "));
        return std::is_same_v<T, JavaObject> ? "object" : "null";
      },
      value);
}

JavaMethod Gives(JavaValue value = {}) {
  // Every call returns the value that was given when the method was made. Without one it is the
  // empty value, as from a void method.
  return [value](Arguments) { return value; };
}
JavaMethod Does(std::function<void(Arguments)> action) {
  // Runs the action first and then returns the empty value; the comma keeps that order.
  return [action](Arguments arguments) { return action(arguments), JavaValue(); };
}
JavaMethod Reports(int code, std::string text) {
  return Does([=](Arguments) { JavaSide::Report(code, text); });
}
JavaMethod Tells(const std::string& text) {
  // Keeps a reference, not a copy, so the method follows later changes to the string. The string
  // must outlive the method, so don't pass a temporary.
  return [&text](Arguments) { return Text(text); };
}
JavaMethod LooksUp(const std::map<std::string, std::string>& texts) {
  // Also holds a reference: entries added later are found. An unknown name gives an empty Text and
  // not an error.
  return [&texts](Arguments arguments) {
    const auto found = texts.find(std::string(TextAt(arguments, 0)));
    return found == texts.end() ? Text() : Text(found->second);
  };
}
JavaMethod AnswersManager(std::string code, std::string (*json)()) {
  // Takes a function and not its result, so that the JSON is made anew at each call. It travels as
  // a quoted string inside the outer JSON, and the receiver has to parse twice.
  return Does([=](Arguments) {
    SendMessage("AndroidSDKManager", "OnNativeMessage",
                fmt::format(R"({{"code":"{}","json":{}}})", code, Quoted(json())));
  });
}

// What the phone reports about itself follows Device().
constexpr std::string_view kCarrier = "loopback";
std::string_view NetworkType() {
  // Indexed by the value of NetworkReach(), so the order here must stay that of its enumerators.
  constexpr std::string_view kTypes[] = {"none", "4g", "wifi"};
  return kTypes[int(NetworkReach())];
}
std::string PhoneInfo() {
  return fmt::format(
      R"({{"phoneName":{},"memoryTotal":"{}","osVersion":{},"carrierType":"{}","networkType":"{}"}})",
      Quoted(Device().model), Device().memoryMegabytes, Quoted(Device().operatingSystem), kCarrier,
      NetworkType());
}
std::string AppInfo() {
  return fmt::format(R"({{"appName":{},"platform":"android","appId":{},"deviceId":{},"version":{}}})",
                     Quoted(Device().productName), Quoted(Device().appIdentifier), Quoted(Device().uniqueId),
                     Quoted(Device().appVersion));
}
std::string Notch() {
  const Insets& cut = Device().cutouts;
  // If there are several cutouts, left goes before right and right before top, while the width
  // below is the largest of the three. A top of 80.6 alone gives "top" and 80; without any, the
  // side is empty and the width 0.
  const std::string_view side = cut.left > 0 ? "left" : cut.right > 0 ? "right" : cut.top > 0 ? "top" : "";
  return fmt::format(R"({{"hasNotchScreen":"{}","notchWight":{},"notchLocation":"{}"}})", !side.empty(),
                     int(std::max({cut.left, cut.right, cut.top})), side);
}

JavaValue AskPlugin(Arguments arguments) {
  // The name of the method is the second argument; the first is not looked at.
  const std::string_view method = TextAt(arguments, 1);
  if (method == "getNetworkType") return Text(NetworkType());
  if (method == "getCarrierType") return Text(kCarrier);
  if (method == "getOSVersion") return Text(Device().operatingSystem);
  if (method == "getUSS") return Text("0");
  // From here on only getMemory is left; anything else throws, because the caller waits for a
  // value that nobody could give.
  if (method != "getMemory") throw JavaError(fmt::format("no plug-in has {}", method));
  // Turns megabytes into bytes: 2048 becomes 2147483648. That no longer fits 32 bits, hence the
  // cast before the shift.
  return Text(fmt::format(R"({{"freeMemory":"{0}","maxMemory":"{0}"}})",
                          std::int64_t(Device().memoryMegabytes) << 20));
}

// Answers by a Report with the code that belongs to the method, before the call returns. Names
// that are not listed here are passed over silently, unlike in AskPlugin.
void TellPlugin(std::string_view method) {  // most methods answer nothing
  if (method == "getNotchScreen") JavaSide::Report(700, Notch());
  if (method == "getDeviceInfo") JavaSide::Report(701, PhoneInfo());
  if (method == "openNotchScreen") JavaSide::Report(702, R"({"content":"opened"})");
  if (method == "getBatteryInfo") {
    const Battery battery = ReadBattery();
    // A negative level is taken as a device without a battery, which is shown as full and
    // charging.
    const bool onMains = battery.level < 0;
    // Rounds to whole percent: a level of 0.426 gives 43. The format writes the bool as 0 or 1.
    JavaSide::Report(800, fmt::format(R"({{"level":{},"scale":100,"isCharging":{:d}}})",
                                      onMains ? 100 : int(battery.level * 100 + .5f),
                                      onMains || battery.status == BatteryStatus::Charging));
  }
}

}  // namespace

// A Java object or class with the members that it is given.
class JavaSide::Played : public JavaPeer {
 public:
  using Methods = std::map<std::string_view, JavaMethod>;
  using Fields = std::map<std::string, JavaValue, std::less<>>;

  // Shares the side's self_, a pointer to the pointer, rather than the side itself. The game may
  // keep Java objects longer than the JavaSide lives, and they must be able to notice that it has
  // gone.
  Played(JavaSide& side, Methods methods, Fields fields)
      : methods(std::move(methods)), fields_(std::move(fields)), side_(side.self_) {}
  static JavaObject Make(JavaSide& side, Methods methods, Fields fields = {}) {
    return JavaObject(std::make_shared<Played>(side, std::move(methods), std::move(fields)));
  }

  JavaValue Call(std::string_view method, Arguments arguments) override {
    // Null once the JavaSide has been destroyed; a call then throws a JavaError, the same as for
    // an unknown method.
    JavaSide* side = *side_;
    const auto found = methods.find(method);
    if (!side || found == methods.end()) throw JavaError(fmt::format("no Java method {}", method));
    // Noted before the failure, so `calls` also shows those that were told to fail. Calls of
    // unknown methods are not noted.
    if (side->keepsCalls) side->Note(method, arguments);
    if (side->failing.contains(method)) throw JavaError(fmt::format("{} was told to fail", method));
    return found->second(arguments);
  }
  JavaValue Get(std::string_view field) override { return Field(field); }
  // Sets only fields that the object was made with; an unknown name throws and is not added.
  void Set(std::string_view field, const JavaValue& value) override { Field(field) = value; }

  // Public because AddChannel and AddWebPayment add to the activity after it is made. The keys are
  // views, so the names must be literals or live as long.
  Methods methods;

 private:
  JavaValue& Field(std::string_view name) {
    const auto found = fields_.find(name);
    if (found == fields_.end()) throw JavaError(fmt::format("no Java field {}", name));
    return found->second;
  }
  Fields fields_;
  const std::shared_ptr<JavaSide*> side_;
};

JavaSide::JavaSide(std::string sdkServer) : domain(std::move(sdkServer)) {
  const JavaObject sdk = Played::Make(*this, {{"getVandSDKVersion", Gives("stand-in")}});
  // getInstance gives the same object each time, as a Java singleton does.
  classes_["com.vand.mixsdk.VandMixSDK"] = Played::Make(*this, {{"getInstance", Gives(sdk)}});
  classes_[std::string(kJavaPlayerClass)] = Played::Make(*this, {}, {{"currentActivity", Activity()}});
  AddSystemClasses();
  // Installed last, when the classes are there. It looks into the map at each request, so later
  // changes to classes_ count for classes that are asked for afterwards. Putting a class name into
  // `failing` makes the class look absent.
  ProvideJava([this](std::string_view name) {
    const auto found = classes_.find(name);
    return found == classes_.end() || failing.contains(name) ? JavaObject() : found->second;
  });
}

JavaSide::~JavaSide() {
  // Withdraws the lookup first, since it uses this object; clearing self_ then cuts off the Java
  // objects that are still held elsewhere.
  ProvideJava({});
  *self_ = nullptr;
}

void JavaSide::Report(int code, std::string_view text) {
  // The text is always sent as a JSON string, also when it is JSON itself: the Notch() of code 700
  // arrives as a string that has to be parsed once more.
  SendMessage("(vandsdk_callback)", "OnAndroidResult",
              fmt::format(R"({{"code":{},"msg":{}}})", code, Quoted(text)));
}

JavaObject JavaSide::Activity() {
  // The objects given here are made once, with the activity, and are returned again at each call.
  const JavaObject activity = Played::Make(
      *this,
      {{"getIntent", Gives(Played::Make(*this, {{"getStringExtra", LooksUp(intentExtras)}}))},
       {"getPackageName", Tells(Device().appIdentifier)},
       {"getPackageManager", Gives(Packages())},
       {"getSystemService", Gives(Played::Make(*this, {{"set", Gives()}}))},
       {"startActivity", Gives()},
       {"intallApk", Does([](Arguments arguments) {
          LogInfo(fmt::format("The installer is handed {}", TextAt(arguments, 0)));
        })},
       {"finish", Does([](Arguments) { RequestQuit(); })},

       {"getAppInfo_pxo2", AnswersManager("get_app_info_pxo2", PhoneInfo)},
       {"getAppInfo", AnswersManager("get_app_info", AppInfo)},
       {"removeView", Gives()},

       {"callPluginFunc", Does([](Arguments arguments) { TellPlugin(TextAt(arguments, 1)); })},
       {"callPluginFuncWithReturn", AskPlugin},
       {"checkPermission",
        [this](Arguments arguments) { return !deniedPermissions.contains(TextAt(arguments, 0)); }},
       {"requestPermissions", Does([this](Arguments arguments) { AnswerPermissions(TextAt(arguments, 0)); })},
       {"setWebViewConfig", Gives()},
       {"createWebView", Gives()}});
  // The cast holds because Make puts a Played into the object. Both functions use insert, which
  // leaves a method alone that is already in the table.
  AddChannel(static_cast<Played&>(activity.Peer()));
  AddWebPayment(static_cast<Played&>(activity.Peer()));
  return activity;
}

// Changes to a Java side without the SDK's class: asking for that one now finds nothing, and a
// separate Notch class answers the queries about the device instead. An SDK object that was
// fetched before keeps working.
void JavaSide::RemoveNativeHalf() {
  classes_.erase("com.vand.mixsdk.VandMixSDK");
  // Searching the JSON is enough, because "true" can only come from hasNotchScreen; the other
  // values are a number and the name of a side.
  Played::Methods methods{{"hasNotch", [](Arguments) { return Notch().find("true") != std::string::npos; }},
                          {"setCenterURl", Gives()}};
  // These go through TellPlugin, so the reports and their codes are the same as with the SDK.
  for (const char* query : {"getNotchScreen", "openNotchScreen", "getDeviceInfo"})
    methods[query] = Does([query](Arguments) { TellPlugin(query); });
  // The field is empty but has to exist, since Set refuses names that it doesn't know.
  const JavaObject notch = Played::Make(*this, std::move(methods), {{"activity", {}}});
  classes_["com.vand.defaultnotch.Notch"] = Played::Make(*this, {{"getInstance", Gives(notch)}});
}

void JavaSide::AnswerPermissions(std::string_view request) const {
  // Both lists must be in the request, even if empty, as at() throws for a missing one. Every
  // permission that is asked for ends up in exactly one of the two answers.
  const JsonTree asked = ParseJsonTree(request);
  std::vector<std::string> granted, denied;
  for (const char* list : {"otherPermissions", "mustPermissions"})
    for (const std::string permission : asked.at(list))
      (deniedPermissions.contains(permission) ? denied : granted).push_back(permission);
  // With nothing denied, and so also with nothing asked for, allGranted is true.
  Report(801,
         JsonTree{{"allGranted", denied.empty()}, {"grantedList", granted}, {"deniedList", denied}}.dump());
}

// The caller passes the codes, as a login and a change of account report under different ones: 111
// or 112, and 171 or 172.
void JavaSide::LogIn(int success, int failure) const {
  // The player has not decided, so no report comes and the game is left waiting.
  if (atLogin == Answer::StillThinks) return;
  if (atLogin != Answer::Agrees) return Report(failure, "LOGIN_FAIL");
  Report(success, JsonTree{{"uid", uid}, {"token", SdkCommon::ChannelToken(uid)}}.dump());
}

void JavaSide::AddWebPayment(Played& activity) {
  const JavaMethod pay = Does([this](Arguments arguments) {
    // Indexed by atPayment, so Answer must begin with agreeing, cancelling and failing in this
    // order. StillThinks has no entry and has to return before the table is used.
    constexpr const char* kMessages[] = {"paySuc", "payCancel", "payFail"};
    if (atPayment == Answer::StillThinks) return;
    // The order id goes back just as it came, whether it is a string or a number. Unlike the
    // channel's payment, this one is not confirmed with the SDK's server.
    const JsonTree answer{
        {"orderId", ParseJsonTree(TextAt(arguments, 0)).at("orderId")}, {"extras", ""}, {"msg", ""}};
    SendMessage("qn_pay_game_object", kMessages[int(atPayment)], answer.dump());
  });
  activity.methods.insert({{"aliPay", pay}, {"ybPay", pay}});
}

// Reports a payment to the SDK's server, as the channel's own server does. When that fails, nothing is paid.
bool JavaSide::ConfirmPayment(const std::string& order) const {
  // Waits for the server's answer within the call, with a time limit. The payment counts as made
  // only if the transfer ends without an error.
  HttpTransfer transfer;
  const HttpAnswer answer = FetchHttp({.url = fmt::format("{}/partners/paid?order={}&token={}", domain,
                                                          EscapeForm(order), SdkCommon::ChannelToken(order)),
                                       .timeout = 5},
                                      transfer);
  return answer.Error().empty();
}

void JavaSide::AddChannel(Played& activity) {
  // A real channel reports its start unasked. This one does so when asked for the role domain, which only
  // Init does: a second report would count as an error.
  const auto lastOfInit = [this](Arguments) {
    failInit ? Report(102, "INIT_FAIL") : Report(101, "INIT_SUC");
    return Text(domain);
  };
  const auto extendFunc = [](Arguments arguments) {
    const std::string_view name = TextAt(arguments, 0);
    // These two events bring no report; any other name is sent back with code 151. The call itself
    // returns an empty text either way.
    if (name != "logEvent" && name != "pqnewUserEvent") Report(151, name);
    return Text("");
  };
  const auto pay = [this](Arguments arguments) {
    if (atPayment == Answer::StillThinks) return;
    if (atPayment == Answer::Agrees) {
      // An order id that is a string must be confirmed by the server before success is reported;
      // one of another type succeeds unconfirmed. If the confirmation fails, control goes on to
      // the report below, which then says PAY_FAIL.
      const JsonTree order = ParseJsonTree(TextAt(arguments, 0)).at("orderId");
      if (!order.is_string() || ConfirmPayment(order)) return Report(121, "PAY_SUC");
    }
    Report(122, atPayment == Answer::Cancels ? "PAY_CANCEL" : "PAY_FAIL");
  };
  // Settings such as the channel and the domain are read at each call, by reference or through
  // `this`, so a change shows at once. With channelId "7" the path of getInitUrl begins with
  // "/api/p7/".
  activity.methods.insert({
      {"getChannelId", Tells(channelId)},
      {"getSubChannelId", Gives("0")},
      {"getInitUrl",
       [this](Arguments) { return Text(domain + "/api/p" + channelId + "/init/o_system/android"); }},
      {"getVandCenterDomain", Tells(domain)},
      {"getVandRoleDomain", lastOfInit},
      {"getVandSDKParam", LooksUp(sdkParams)},
      {"getSDKExtension", Gives("{}")},
      {"setLoginExtension", Gives()},
      {"notifyNative", Gives("")},
      {"extendFunc", extendFunc},
      {"login", Does([this](Arguments) { LogIn(111, 112); })},
      {"pay", Does(pay)},
      {"submitExtraData", Reports(1601, "")},
      {"dealProductList", Does([](Arguments arguments) { Report(1501, TextAt(arguments, 0)); })},
      {"isSupportExit", Gives(true)},
      {"exit", Reports(141, "EXIT_SUC")},
      {"isSupportLogout", Gives(true)},
      {"logout", Reports(161, "LOGOUT_SUC")},
      {"isSupportSwitchLogin", Gives(true)},
      {"switchLogin", Does([this](Arguments) { LogIn(171, 172); })},
  });
}

// The installed app and a package file are described by the same kind of object, so the game can
// compare the two. The installed one is signed with kOwnSigningKey.
JavaObject JavaSide::Packages() {
  return Played::Make(
      *this,
      {{"getLaunchIntentForPackage", Gives(Played::Make(*this, {{"putExtra", Gives()}}))},
       {"getPackageInfo",
        [this](Arguments) { return PackageInfo(Device().appIdentifier, PublicKeyOf(kOwnSigningKey)); }},
       {"getPackageArchiveInfo",
        [this](Arguments arguments) { return ReadPackage(std::string(TextAt(arguments, 0))); }}});
}

JavaObject JavaSide::PackageInfo(std::string_view appIdentifier, std::string_view signer) {
  // The signatures are an object whose only content is the signer's public key; the "equals" of
  // java.util.Arrays below reads that field.
  const JavaObject signatures = Played::Make(*this, {}, {{"signer", Text(signer)}});
  return Played::Make(*this, {},
                      {{"versionCode", 1}, {"packageName", Text(appIdentifier)}, {"signatures", signatures}});
}

std::string JavaSide::MakePackage(std::string_view appIdentifier, std::string_view content,
                                  std::string_view signingKey) {
  // The first line is the identifier and the public key, divided by a space, and the signature
  // covers content and first line together. The identifier must hold no space or line break, or
  // ReadPackage won't find two parts.
  return Sign(fmt::format("{} {}\n{}", appIdentifier, PublicKeyOf(signingKey), content), signingKey);
}

JavaObject JavaSide::ReadPackage(const std::string& path) {
  // A file that cannot be read counts as empty. It then has no two-part first line and gives a
  // null object, like any other file that is no package.
  const std::string file = ReadFile(path).value_or("");
  const auto head = TolvekCore::Split(std::string_view(file).substr(0, file.find('\n')), " ");
  // Checks the file against the key that it names itself, which shows that it is unchanged.
  // Whether that key is the game's own is left to the comparison of the signers.
  return head.size() == 2 && VerifySigned(file, head[1]) ? PackageInfo(head[0], head[1]) : JavaObject();
}

void JavaSide::AddSystemClasses() {
  const auto add = [this](const char* name, Played::Methods methods, Played::Fields fields = {}) {
    classes_[name] = Played::Make(*this, std::move(methods), std::move(fields));
  };
  add("android.app.AlarmManager", {}, {{"RTC", 1}});
  add("android.app.PendingIntent", {{"getActivity", Gives(Played::Make(*this, {}))}});
  add("android.content.Context", {}, {{"ALARM_SERVICE", "alarm"}});
  add("android.content.Intent", {}, {{"FLAG_ACTIVITY_CLEAR_TOP", 0x04000000}});
  add("android.os.Environment",
      {{"getExternalStorageState",
        [this](Arguments) { return Text(externalStorage.empty() ? "removed" : "mounted"); }},
       {"getExternalStorageDirectory", Gives(Played::Make(*this, {{"getPath", Tells(externalStorage)}}))}});
  // Not a general comparison of arrays: both arguments must be "signatures" objects from
  // PackageInfo, and they are equal if their signers' keys are.
  add("java.util.Arrays", {{"equals", [](Arguments signatures) {
                              const auto signer = [&](std::size_t i) {
                                return std::get<JavaObject>(signatures[i]).Get<Text>("signer");
                              };
                              return signer(0).View() == signer(1).View();
                            }}});
  // The process id is fetched once, when the classes are made, and killProcess does nothing; the
  // clock below is read anew at each call.
  add("android.os.Process", {{"myPid", Gives(int(getpid()))}, {"killProcess", Gives()}});
  add("java.lang.System", {{"currentTimeMillis", [](Arguments) { return UnixMilliseconds(); }}});
}

void JavaSide::Note(std::string_view method, Arguments arguments) {
  constexpr std::ptrdiff_t kKept = 256;
  // Left out of the record, so these calls don't push others out of it.
  if (method == "notifyNative") return;
  // At 512 entries the older 256 go at once, so the latest 256 are always kept, and the rest need
  // not be moved at every call. Positions in `calls` change when this happens.
  if (std::ssize(calls) == 2 * kKept) calls.erase(calls.begin(), calls.begin() + kKept);
  std::vector<std::string> shown;
  for (const JavaValue& argument : arguments) shown.push_back(Shown(argument));
  // A call reads like code, for example "getStringExtra(channel)", with the arguments divided by
  // commas and texts without quotation marks.
  calls.push_back(fmt::format("{}({})", method, fmt::join(shown, ", ")));
}
