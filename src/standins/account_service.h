// Plays the older account SDK's service and its payment back end on the loopback HTTP server, while it lives.
// It begins with the accounts of the packaged server/sdk.json. No text message is sent: once asked for, a
// phone's verification code is the last four digits of its number.
#pragma once

#include <map>
#include <set>
#include <string>

#include "standins/http_server.h"

class AccountService {
 public:
  explicit AccountService(HttpServer& server);
  ~AccountService();

 private:
  using Request = HttpServer::Request;
  using Reply = HttpServer::Reply;

  Reply Answer(const Request& request);
  Reply Login(const Request& request);
  Reply SetPassword(const Request& request, const std::string& phone, bool isNew);
  Reply CreateOrder(const Request& request);
  Reply PreparePayment(const Request& request) const;
  std::string PasswordOf(const std::string& phone) const;  // as MD5; empty without such an account

  HttpServer& server_;
  std::map<std::string, std::string> passwords_;  // set since the start
  std::set<std::string> codesSent_;  // to these phones
  std::map<std::string, std::string> orders_;  // amounts by order
};
