#include "sdk/client/ticket.h"

#include <algorithm>
#include <array>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "sdk/client/android_channel.h"
#include "sdk/client/lasting.h"
#include "sdk/client/result_codes.h"
#include "sdk/client/sdk_impl.h"
#include "sdk/client/ui/text_codes.h"

namespace VandSpace {
namespace {

using Code = VandSDKCode;
using namespace VandTextCode;

enum class AtRestart { Stays, StaysInChannel, Ends };

struct Kind {
  int success = 0, failure = 0;
  std::string_view dropped;  // the failure's text when a request is dropped
  AtRestart atRestart = AtRestart::Stays;
};

// The requests to the channel and the phone.
constexpr Kind kChannelKinds[] = {
    // A channel reports its start only once: an old request must not take that report.
    {Code::Init_Suc, Code::Init_Fail, INIT_FAIL, AtRestart::Ends},
    {Code::Login_Suc, Code::Login_Fail, LOGIN_FAIL, AtRestart::Ends},
    {Code::Pay_Suc, Code::Pay_Fail, PAY_CANCEL},
    {Code::Extend_Fuc_Suc, Code::Extend_Fuc_Fail, "", AtRestart::Ends},
    {Code::Logout_Suc, Code::Logout_Fail, LOGOUT_FAIL, AtRestart::Ends},
    {Code::Report_Game_Role_Info_Suc, Code::Report_Game_Role_Info_Fail, ""},
    {ToolCode::BATTERY_INFO_SUC, ToolCode::BATTERY_INFO_SUC, ""},
    {ToolCode::NOTCH_SUC, ToolCode::NOTCH_SUC, ""},
    {ToolCode::OPEN_NOTCH_SUC, ToolCode::OPEN_NOTCH_SUC, ""},
};

// Also has the queries to the SDK's server. The channel finally answers some, hence StaysInChannel.
constexpr auto kKinds = [] {
  constexpr auto kQueries = std::ranges::count(kResultCodes, true, &ResultCode::ofQuery);
  std::array<Kind, std::size(kChannelKinds) + std::size_t(kQueries)> all{};
  auto next = std::ranges::copy(kChannelKinds, all.begin()).out;
  for (const ResultCode& result : kResultCodes)
    if (result.ofQuery) *next++ = {result.code, result.code + 1, NET_ERROR, AtRestart::StaysInChannel};
  return all;
}();

const Kind* KindOf(int code) {
  const auto* kind = std::ranges::find_if(
      kKinds, [code](const Kind& kind) { return kind.success == code || kind.failure == code; });
  return kind == kKinds.end() ? nullptr : kind;
}

std::weak_ptr<const void> caller;  // of the requests that are being made

}  // namespace

struct Ticket::Request {
  const Kind& kind;
  const std::weak_ptr<const void> caller;
  struct Answer {
    int code;
    std::string text;
  };
  std::optional<Answer> answer;  // that waits for its turn
  bool open = true;
  bool isLeftToChannel = false;
  bool isOvertaken = false;  // a later request of this kind has brought its reply

  // Only for payments. All else keeps its order, or old prices could pass for new ones.
  bool isFromBeforeRestart = false;  // no answer waits for it
  bool mayStaySilent = false;  // the channel had it before a restart: results go to later ones first

  void Close(int code, std::string_view text) {
    open = false;
    answer = {code, std::string(text)};
  }
};

// Shared by the copies of a ticket. The last copy may go at any moment, so its end only notes the failure.
struct Ticket::Hold {
  ~Hold() {
    if (request->open) request->Close(request->kind.failure, request->kind.dropped);
  }
  const std::shared_ptr<Request> request;
};

struct Ticket::Desk {
  ~Desk() {  // a ticket may outlive the SDK
    for (const auto& request : requests) request->open = false;
  }

  std::vector<std::shared_ptr<Request>> requests;  // in the order in which they came
  std::vector<Ticket> inChannel;  // left to the channel, oldest first

  static Desk& Get() { return Lasting<Desk>(); }

  auto FirstOf(const Kind& kind) {  // whose turn it is
    return std::ranges::find_if(requests, [&](const auto& request) {
      return &request->kind == &kind && (request->answer || !request->isFromBeforeRestart);
    });
  }
  static void Tell(const Request& request, int code, std::string_view text) {
    VandSDKImpl::GetInstance().CallbackToGame(code, text, !request.caller.expired());
  }
  // Delivers the answers whose turn has come. The game may do anything meanwhile, so no iterator outlives a
  // call.
  static void TellWaiting(const Kind& kind) {
    for (;;) {
      const auto first = Get().FirstOf(kind);
      if (first == Get().requests.end() || !(*first)->answer) return;
      const std::shared_ptr<Request> request = *first;
      Get().requests.erase(first);
      Tell(*request, request->answer->code, request->answer->text);
    }
  }
};

Ticket::Ticket(int code) {
  const Kind* kind = KindOf(code);
  if (!kind) throw std::logic_error("no request ends in the result " + std::to_string(code));
  VandSDKBridge::GetInstance();  // its OnFrame reports dropped requests
  const auto request = std::make_shared<Request>(*kind, caller);
  hold_ = std::make_shared<const Hold>(request);
  Desk::Get().requests.push_back(request);
}

bool Ticket::IsOpen() const { return hold_ && hold_->request->open; }

void Ticket::Answer(int code, std::string_view text) const {
  if (!IsOpen()) return;
  hold_->request->Close(code, text);
  Desk::TellWaiting(hold_->request->kind);
}

bool Ticket::Overtake() const {
  if (!IsOpen()) return !hold_;
  for (const auto& earlier : Desk::Get().requests) {
    if (earlier == hold_->request) break;
    if (&earlier->kind == &hold_->request->kind) earlier->isOvertaken = true;
  }
  return !hold_->request->isOvertaken;
}

void Ticket::LeaveToChannel() const {
  if (!hold_) return;
  hold_->request->isLeftToChannel = true;
  Desk::Get().inChannel.push_back(*this);
}

Ticket Ticket::TakeFromChannel(int code) {
  std::vector<Ticket>& tickets = Desk::Get().inChannel;
  std::erase_if(tickets, [](const Ticket& ticket) { return !ticket.IsOpen(); });  // answered or forgotten
  const Kind* kind = KindOf(code);
  for (const bool last : {false, true}) {
    const auto oldest = std::ranges::find_if(tickets, [&](const Ticket& ticket) {
      const Request& request = *ticket.hold_->request;
      return &request.kind == kind && request.mayStaySilent == last;
    });
    if (oldest == tickets.end()) continue;
    const Ticket ticket = *oldest;
    tickets.erase(oldest);
    return ticket;
  }
  return {};
}

bool Ticket::IsNeededFor(int code) { return KindOf(code); }

void Ticket::ForgetAtRestart() {
  std::erase_if(Desk::Get().requests, [](const std::shared_ptr<Request>& request) {
    const AtRestart fate = request->kind.atRestart;
    request->isFromBeforeRestart = request->kind.success == Code::Pay_Suc;
    request->mayStaySilent = request->isFromBeforeRestart && request->isLeftToChannel;
    if (fate == AtRestart::Stays || (fate == AtRestart::StaysInChannel && request->isLeftToChannel))
      return false;
    request->open = false;
    return true;
  });
}

void Ticket::TellDropped() {
  for (const Kind& kind : kKinds) Desk::TellWaiting(kind);
}

Ticket::Caller::Caller(std::weak_ptr<const void> theirs) : outer_(std::exchange(caller, std::move(theirs))) {}
Ticket::Caller::~Caller() { caller = std::move(outer_); }
bool Ticket::Caller::Waits() { return !caller.expired(); }

}  // namespace VandSpace
