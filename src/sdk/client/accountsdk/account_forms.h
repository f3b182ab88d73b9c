// The older account SDK's forms for login, registration and password reset. The last two lead back to a login
// form filled with the saved login. Passwords are sent as their MD5.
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
