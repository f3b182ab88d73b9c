// The three forms of an account. Registration and reset both lead back to a new login form, filled with what
// they have saved. Passwords travel as their MD5.
#pragma once

#include "sdk/client/accountsdk/screens.h"

namespace QNSDKSpace {

class QNLoginView : public QNForm<QNLoginView> {
 public:
  static constexpr std::string_view kTemplate = "QNSDK/Prefabs/QNLoginView";
  void OnCreate() override;

 private:
  void LogIn();
  void Cancel();
};

class QNRegistView : public QNForm<QNRegistView> {
 public:
  static constexpr std::string_view kTemplate = "QNSDK/Prefabs/QNRegistView";
  void OnCreate() override;

 private:
  void ShowAgreement();
  void Register();
};

class QNResetView : public QNForm<QNResetView> {
 public:
  static constexpr std::string_view kTemplate = "QNSDK/Prefabs/QNResetView";
  void OnCreate() override;

 private:
  void Reset();
};

}  // namespace QNSDKSpace
