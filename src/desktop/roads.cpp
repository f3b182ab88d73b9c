// The steps stand in the tables at the end; before them is what takes more than a line.
#include "desktop/roads.h"

#include <algorithm>
#include <random>
#include <stdexcept>
#include <utility>

#include "application/script/lumo_manager.h"
#include "battleview/runtime/battle_manager.h"
#include "platform/gpu/camera.h"
#include "platform/script/script_table.h"
#include "ui/components/red_point_view.h"
#include "worldmap/lerp_move.h"

using namespace platform;

namespace {

bool Shows(std::string_view path) { return bool(Finger::Find(path)); }
bool Reads(std::string_view part) { return Finger::Reads(part); }

// ---- the way in ----

void WatchTheFilm(Tour& tour) {
  tour.finger.Await("the film", [] { return Shows("KavrinCG"); });
  tour.finger.Hurry("the crest", [] { return Shows("Splash/splash2"); });
}

// Either caption will do, 'downloading the update' or 'installing the update', so a download that
// ends between two looks does not matter.
bool SeesUpdate(Tour&) { return Reads("正在下载更新") || Reads("正在安装更新"); }
bool SeesLogin(Tour& tour) { return tour.session->game.IsRunning() && Reads("登录账号"); }

void GiveRealName(Tour& tour) {
  tour.finger.Type("Panel/NameInput", "Zed");
  tour.finger.Type("Panel/CardInput", "11010119900101123X");
  tour.finger.Tap("Panel/SubmitBtn");
}

// ---- the older account SDK ----

void RegisterAccount(Tour& tour) {
  // The server may know the numbers of earlier tours. It sends the last four digits as the code.
  const std::string number = std::to_string(13900000000 + std::random_device()() % 100000000);
  // Eleven digits whatever is drawn: the remainder is below 100000000, so it fills at most the
  // eight places after 139. A draw of 42 gives 13900000042, and its code is 0042.
  tour.finger.Type("QN_Regist_PhoneItem/Input", number);
  tour.finger.Tap("QN_Regist_PhoneItem/CaptchaBT");
  tour.finger.Await("the code to be sent", [] { return Reads("验证码发送成功"); });
  tour.finger.Hurry("the message to go", [] { return !Shows("QN_Tips_Content"); });
  tour.finger.Type("QN_Regist_CaptchaItem/Input", number.substr(7));
  tour.finger.Type("QN_Regist_PwdItem/Input", "demo123");
  tour.finger.Tap("QN_Regist_ProtocolCheck");
  tour.finger.Tap("QN_Regist_RegistBt");
  tour.finger.Await("the account", [] { return Reads("注册成功"); });
  tour.finger.Hurry("the message to go", [] { return !Shows("QN_Tips_Content"); });
}

// Types nothing itself, so it has to follow RegisterAccount, where the number and the password
// were entered.
void LogInWithAccount(Tour& tour) {
  tour.finger.Tap("QN_Login_LoginBt");
  tour.finger.Await("the login", [] { return Reads("登录成功"); });
  tour.finger.Hurry("the message to go", [] { return !Shows("QN_Tips_Content"); });
}

void ConfirmPurchase(Tour& tour) {
  constexpr const char *kYes = "VandSecondConfirmView(Clone)/Confirm", *kYesWithDebug = "PayPanel/PayBt";
  tour.finger.TapCaption("¥");
  // Either of two dialogs may ask. The wait ends with the first that shows, and the same test then
  // chooses its button.
  tour.finger.Await("the question", [=] { return Shows(kYes) || Shows(kYesWithDebug); });
  tour.finger.Tap(Shows(kYes) ? kYes : kYesWithDebug);
}

void LogOut(Tour& tour) {
  tour.finger.TapCaption("退出登录");
  tour.finger.TapCaption("去意已决");
}

// ---- the servers ----

void ChooseServer(Tour& tour) { tour.finger.TapCaption("S1 "); }

bool HasEntered(Tour& tour) {
  return tour.session->game.IsRunning() && !Shows("Entrance(Clone)") && tour.Logged("Ann (");
}

// The text says 'updated to 1.0.1', so this also shows that the update has reached the game.
bool SeesFestival(Tour& tour) { return HasEntered(tour) && Reads("已更新到 1.0.1"); }

// ---- the town and its land ----

void CloseWindow(Tour& tour) {
  // With no window open the wait below is met at once, so PanTheMap and ComeBack need not know
  // whether there is one.
  if (Shows("@_qirbtn_Close")) {
    tour.finger.Pass(.5);  // a window that has just opened ignores clicks
    tour.finger.Tap("@_qirbtn_Close");
  }
  tour.finger.Await("the window to close", [] { return !Shows("@_qirbtn_Close"); });
}

bool HasDot(const std::string& button) {
  const Finger::Thing dot = Finger::Find("@_qirbtn_" + button + "/Dot");
  return dot && dot->Get<RedPointPref>()->prefabData;
}

bool SeesTown(Tour& tour) {
  return HasEntered(tour) && HasDot("Heroes") && HasDot("Draft") && Shows("@_qirtext_Strength") &&
         !Finger::TextOf("@_extendText_News").empty();
}

// The order matters: && keeps TakeRequests from being called until the town is seen. It must then
// give at least one request, or the step is not fulfilled.
bool SeesFetchedTown(Tour& tour) { return SeesTown(tour) && !tour.session->site.TakeRequests().empty(); }

bool SeesBoughtGold(Tour&) { return Finger::TextOf("@_qirtext_Gold") == "134,400"; }
bool SeesPurchase(Tour& tour) { return Reads("已购买：") && SeesBoughtGold(tour); }

void SayHello(Tour& tour) {
  tour.finger.Tap("@_qirbtn_Chat");
  tour.finger.Type("@_input_Say", "Hello, kingdom!");
  tour.finger.Strike(Key::Return);
}

bool SeesOwnLine(Tour&) { return Shows("@_listview_Lines") && Reads("#10002") && Reads("Hello, kingdom!"); }

void OpenShop(Tour& tour) {
  tour.finger.Tap("@_qirbtn_Chat");
  tour.finger.Tap("@_qirbtn_Shop");
}

void PanTheMap(Tour& tour) {
  CloseWindow(tour);
  const Finger::Thing eye = Finger::Find("Eye");
  const Vec3 before = eye->Position();
  tour.finger.Stroke({{800, 330}, {700, 380}}, 12);
  // LerpMove can go on after the finger has lifted. Until it rests, the distance below would be
  // measured too soon, and TapStonefield would aim through a camera that still moves.
  tour.finger.Hurry("the map to rest", [&] { return !eye->Get<LerpMove>()->MoveState(); });
  if (Length(eye->Position() - before) < 1) throw std::runtime_error("the map has not followed the finger");
}

void TapStonefield(Tour& tour) {
  constexpr Vec3 kPlace{5.12f, -3.84f, 0};
  // The pan has shifted the map, so the fixed place in the world is turned into the screen point
  // that the camera shows it at now.
  const Vec3 place = Finger::Find("Eye/Lens")->Get<Camera>()->WorldToScreen(kPlace);
  tour.finger.TapAt({place.x, place.y});
}

void WatchTheMarch(Tour& tour) {
  tour.finger.Hurry("the army to arrive", [] { return !Shows("Order(Clone)"); });
}

// ---- the battle ----

BattleNew::BattleManager& ShownBattle() {
  // The manager is held by a Lua module, so a global hands it over and is then cleared to hold no
  // reference to it. Flow must have a current battle. The returned reference lasts as long as
  // somebody else owns the manager, since the Shared here ends with the function.
  LumoManager::Instance()->GetLuaEnv()->DoString("shownBattle = require('Demo.Battle.Flow').current.manager");
  const auto manager = ScriptTable::Globals().Get<Shared<BattleNew::BattleManager>>("shownBattle");
  LumoManager::Instance()->GetLuaEnv()->DoString("shownBattle = nil");
  return *manager;
}

bool SeesField(Tour&) { return Shows("@_trans_Controls") && !Shows("@_trans_Loading"); }
bool SeesVictory(Tour&) { return Shows("@_trans_Won"); }

void WatchToTheEnd(Tour& tour) {
  tour.finger.Hurry("the result", [] { return Shows("@_trans_Result"); });
}

void MarchToBattle(Tour& tour) {
  tour.finger.Tap("@_qirbtn_March");
  // ShownBattle runs just when the field is seen, as before that Flow may have no current battle.
  // The referee needs the Battle, so it is made after this wait and before the horn, and
  // FightToTheEnd takes it over.
  tour.finger.Await("the field", [&] { return SeesField(tour) && ShownBattle().Battle; });
  if (tour.refereed) tour.referee = Make<BattleReferee>(*ShownBattle().Battle);
  tour.finger.Hurry("the horn", [] { return Shows("@_qirbtn_Auto"); });
}

void SpeedUp(Tour& tour) {
  for (int i = 0; i < 2; ++i) tour.finger.Tap("@_qirbtn_Speed");
}

// False once the battle is over.
bool CastWhenReady(Tour& tour) {
  // The battle is looked up once and captured by reference, so the Lua code does not run again at
  // every look.
  const auto isOver = [&battle = *ShownBattle().Battle] { return battle.IsEnd; };
  // The end of the battle must also stop this wait, since no hero would become ready any more.
  // Past the next line the mark is known to show, so Find has something to return.
  tour.finger.Hurry("a hero's rage", [&] { return Shows("@_trans_Ready") || isOver(); });
  if (isOver()) return false;
  tour.finger.TapAt(Finger::PlaceOf(*Finger::Find("@_trans_Ready")->Parent()));
  return true;
}

void CastByHand(Tour& tour) {
  // Auto is switched off first; otherwise the heroes might cast without the finger. The step then
  // looks for the caption that says 'auto: off'.
  tour.finger.Tap("@_qirbtn_Auto");
  if (!CastWhenReady(tour)) throw std::runtime_error("no hero has become ready");
  tour.finger.Hurry("the hero's painting", [] { return Shows("@_qirtext_Skill"); });
}

// The battle that was shown must be the one that its inputs give with nobody watching.
void CompareWithHeadless(const BattleReferee& referee) {
  // Takes the packaged record and replaces its orders with those that the shown battle has
  // collected, then runs it to the end without a view. The two reports must agree as text.
  const auto record = WatchCommand::Read(WatchCommand::Packaged("shown.json"));
  const std::vector<Shared<ActionInfo>> orders = ShownBattle().GetResultActionInfos();
  // Equal reports would say little about the finger if no order had got through, so this is tested
  // first.
  if (orders.size() < 2) throw std::runtime_error("the finger's orders have not reached the battle");
  std::ranges::copy(orders, record->orders.Resize(int(orders.size())));
  BattleSystem::HeadlessBattle headless(*TolvekCore::ConfigManager2::Impl, *record);
  headless.Finish();
  if (headless.Report() != referee.Report())
    throw std::runtime_error("the shown battle\n" + referee.Report() + "is not the headless one\n" +
                             headless.Report());
  LogInfo(std::to_string(orders.size()) + " inputs give, shown and headless:\n" + referee.Report());
}

void FightToTheEnd(Tour& tour) {
  SpeedUp(tour);
  while (CastWhenReady(tour)) tour.finger.Pass(.2);
  WatchToTheEnd(tour);
  // exchange takes the referee out of the tour, so the comparison runs once; without a referee it
  // is left out. The orders come from ShownBattle, so this must happen while the battle is still
  // current.
  if (const auto referee = std::exchange(tour.referee, nullptr)) CompareWithHeadless(*referee);
}

void OpenReplay(Tour& tour) {
  tour.finger.Tap("@_qirbtn_Replay");
  tour.finger.Await("the stored battle", [&] { return SeesField(tour); });
  SpeedUp(tour);
  // Compared as text, which follows the clock while the seconds have two digits: an empty text and
  // 0:09 come before 0:12, while 0:13 and 1:00 do not.
  tour.finger.Hurry("the clash", [] { return Finger::TextOf("@_qirtext_Time") >= "0:12"; });
}

// ---- the console, and another language ----

void OpenConsole(Tour& tour) {
  // A large Z: y grows upwards, so the bar at 520 is the upper one and that at 220 the lower. The
  // tap below lands 15 under the top edge.
  tour.finger.Stroke({{560, 520}, {900, 520}, {560, 220}, {900, 220}});
  tour.finger.Await("the frame rate", [] { return Shows("Gesture/Debugger"); });
  tour.finger.TapAt({30, Session::kHeight - 15});
}

bool SeesConsole(Tour&) { return Finger::FindInWindows("Console") && Finger::FindInWindows("Clear All"); }

void ChangeLanguage(Tour& tour) {
  tour.finger.TapAt(Finger::FindInWindows("Close").value());
  tour.finger.Tap("@_qirbtn_Language");
}

void ComeBack(Tour& tour) {
  tour.finger.Await("the town", [&] { return SeesFestival(tour); });
  CloseWindow(tour);
}

// ---- the roads: a step's name, what the finger does, what is then seen, and for how long ----

// clang-format off
using Step = Tour::Step;
constexpr Step kSplash
  {"splash",    WatchTheFilm,                                      [](Tour&) { return Shows("Splash/splash2"); }, 1};
constexpr Step kLogin
  {"login",     nullptr,                                           SeesLogin};
constexpr Step kRealName
  {"real-name", [](Tour& t) { t.finger.TapCaption("登录账号"); },  [](Tour&) { return Shows("Panel/SubmitBtn"); }};
constexpr Step kServers
  {"servers",   GiveRealName,                                      [](Tour&) { return Reads("选择服务器"); }};
// Must come last: checks such as SeesLogin and HasEntered use the session without asking whether
// it exists.
constexpr Step kQuit
  {"quit",      [](Tour& t) { t.session.reset(); },                [](Tour& t) { return !t.session; }};

// Steps rely on earlier ones: shop on the chat left open, map on the shop window to be closed,
// orders on the map at rest, victory on the referee made in battle, and english on the gold from
// purchase.
constexpr Step kLongRoad[] = {
  kSplash,
  {"update",    nullptr,                                           SeesUpdate, 0},
  kLogin,
  kRealName,
  kServers,
  {"festival",  ChooseServer,                                      SeesFestival},
  {"town",      CloseWindow,                                       SeesTown},
  {"chat",      SayHello,                                          SeesOwnLine},
  {"shop",      OpenShop,                                          [](Tour&) { return Reads("¥"); }},
  {"purchase",  [](Tour& t) { t.finger.TapCaption("¥"); },         SeesPurchase},
  {"map",       PanTheMap,                                         SeesTown},
  {"orders",    TapStonefield,                                     [](Tour&) { return Shows("@_qirbtn_Send"); }},
  {"march",     [](Tour& t) { t.finger.Tap("@_qirbtn_Send"); },    [](Tour&) { return Shows("Order(Clone)"); }, 2},
  {"arrival",   WatchTheMarch,                                     [](Tour&) { return Reads("部队已抵达"); }},
  {"battle",    MarchToBattle,                                     SeesField},
  {"cast",      CastByHand,                                        [](Tour&) { return Reads("自动：关"); }, .4},
  {"victory",   FightToTheEnd,                                     SeesVictory, 1},
  {"replay",    OpenReplay,                                        SeesField, 0},
  {"replayed",  WatchToTheEnd,                                     SeesVictory, 1},
  {"home",      [](Tour& t) { t.finger.Tap("@_qirbtn_Back"); },    SeesTown},
  {"console",   OpenConsole,                                       SeesConsole},
  {"restart",   ChangeLanguage,                                    [](Tour&) { return Reads("Loading"); }, 0},
  {"english",   ComeBack,                                          [](Tour& t) { return SeesTown(t) && Reads("Vanguard") && SeesBoughtGold(t); }},
  {"heroes",    [](Tour& t) { t.finger.Tap("@_qirbtn_Heroes"); },  [](Tour&) { return Shows("Hero/Figure"); }, 1},
  kQuit,
};

constexpr Step kShortRoad[] = {
  kSplash,
  kLogin,
  kRealName,
  kServers,
  {"town",      ChooseServer,                                      SeesFetchedTown},
  kQuit,
};

constexpr Step kStandAloneRoad[] = {
  kSplash,
  kLogin,
  {"account",   [](Tour& t) { t.finger.TapCaption("登录账号"); },  [](Tour&) { return Shows("QN_Login_LoginBt"); }},
  {"form",      [](Tour& t) { t.finger.Tap("QN_Login_RegistBt"); }, [](Tour&) { return Shows("QN_Regist_RegistBt"); }},
  {"registered", RegisterAccount,                                  [](Tour&) { return Shows("QN_Login_LoginBt"); }},
  {"real-name", LogInWithAccount,                                  [](Tour&) { return Shows("Panel/SubmitBtn"); }},
  kServers,
  {"town",      ChooseServer,                                      SeesTown},
  {"shop",      [](Tour& t) { t.finger.Tap("@_qirbtn_Shop"); },    [](Tour&) { return Reads("¥"); }},
  {"purchase",  ConfirmPurchase,                                   SeesPurchase},
  {"profile",   [](Tour& t) { CloseWindow(t), t.finger.Tap("@_qirbtn_Profile"); }, [](Tour&) { return Reads("退出登录"); }},
  {"log-out",   LogOut,                                            SeesLogin},
  kQuit,
};
// clang-format on

}  // namespace

Tour::Road LongRoad() {
  // The update and festival steps need update, and the console step needs debug.
  return {[](Options& options) { options.update = options.debug = true; }, kLongRoad};
}

Tour::Road StandAloneRoad() {
  return {[](Options& options) { options.standAlone = true; }, kStandAloneRoad,
          "no Java class com.vand.mixsdk.VandMixSDK"};
}

Tour::Road ShortRoad() {
  const auto prepare = [](Options& options) {
    // A version given with --remote stays; otherwise it is 1.0.0, as for the bare flag.
    if (options.remote.empty()) options.remote = "1.0.0";
  };
  return {prepare, kShortRoad};
}
