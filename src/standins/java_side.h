// Plays the phone's Java side while it lives: the activity with the SDK's native half, as a channel whose
// player agrees to everything unless told otherwise, its plug-ins, and the bits of Android that the game
// calls. Answers that a phone gives later arrive before the next frame. Main thread only.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "platform/device/java.h"

class JavaSide {
 public:
  // Both of the channel's domains are at `sdkServer`, where payments are confirmed, too.
  explicit JavaSide(std::string sdkServer);
  ~JavaSide();
  JavaSide(const JavaSide&) = delete;
  JavaSide& operator=(const JavaSide&) = delete;

  // What it answers.
  std::string domain, channelId = "1001";
  std::string uid = "1";  // of the player at the channel
  std::map<std::string, std::string> sdkParams{{"Dordor_AppId", "demo"},
                                               {"Dordor_ServerUrl", domain + "/analytics"}};
  std::map<std::string, std::string> intentExtras;

  std::string externalStorage;  // its folder; empty: not mounted

  // An application package holds its identifier and signer, `content`, and a signature. The installer only
  // logs what it is handed.
  static constexpr std::string_view kOwnSigningKey =  // that the installed application was signed with
      "0123456789abcdef0123456789abcdef0123456789abcdef0123456789abcdef";
  static std::string MakePackage(std::string_view appIdentifier, std::string_view content,
                                 std::string_view signingKey = kOwnSigningKey);

  // How it fails.
  bool failInit = false;  // the channel reports 102 where it would report 101
  std::set<std::string, std::less<>> failing;  // methods that throw, and classes that are missing

  enum class Answer { Agrees, Cancels, Fails, StillThinks };  // StillThinks: call Report later
  Answer atLogin = Answer::Agrees, atPayment = Answer::Agrees;  // what the player does; also at a web payment
  std::set<std::string, std::less<>> deniedPermissions;

  // Call it before the SDK starts. The game then runs the stand-alone channel and the default notch class.
  void RemoveNativeHalf();

  // The latest calls, as "getStringExtra(mode)", without the flood of "notifyNative".
  std::vector<std::string> calls;
  bool keepsCalls = true;

  static void Report(int code, std::string_view text);  // a result of the SDK's native half

 private:
  class Played;
  platform::JavaObject Activity();
  platform::JavaObject Packages();
  platform::JavaObject PackageInfo(std::string_view appIdentifier, std::string_view signer);
  platform::JavaObject ReadPackage(const std::string& path);  // null for what is no intact package
  void AddChannel(Played& activity);
  void AddWebPayment(Played& activity);
  bool ConfirmPayment(const std::string& order) const;
  void LogIn(int success, int failure) const;
  void AnswerPermissions(std::string_view request) const;
  void AddSystemClasses();
  void Note(std::string_view method, std::span<const platform::JavaValue> arguments);

  std::map<std::string, platform::JavaObject, std::less<>> classes_;
  std::shared_ptr<JavaSide*> self_ = std::make_shared<JavaSide*>(this);  // null for objects that outlive it
};
