// The game matches answers with requests by their order alone; tickets keep that order. Each request takes
// one, and whatever works on it holds a copy: a callback, a dialog, a queued call. A ticket gets exactly one
// answer, after those of its kind that were taken before it; only payments from before a restart of the
// scripts hold up none. When the last copy goes without an answer, the game hears of a failure in the next
// frame. Main thread only.
//   const Ticket ticket(VandSDKCode::Login_Suc);
//   ask([ticket](std::string_view why) { ReportResult(ticket, VandSDKCode::Login_Fail, why); });
#pragma once

#include <memory>
#include <string_view>

namespace VandSpace {

class Ticket {
 public:
  Ticket() = default;  // for a result that nobody has asked for
  explicit Ticket(int code);  // `code`: the result of a success; throws when no request ends in it

  explicit operator bool() const { return bool(hold_); }
  bool IsOpen() const;  // until its answer is given, or it is forgotten
  // This ticket, or an empty one once it is closed: a late result then goes to OnNews.
  Ticket IfOpen() const { return IsOpen() ? *this : Ticket(); }

  // Gives the answer, in its turn. Call ReportResult instead, which ends here.
  void Answer(int code, std::string_view text) const;

  // Replies may overtake each other. Whoever keeps one asks this first: false if a later request of the same
  // kind has asked before, or if this ticket is closed. What comes without a ticket is kept.
  bool Overtake() const;

  // Lets the channel answer. Its results carry no id: each answers the oldest ticket of its kind left to it.
  // There is no time limit: a player may think about a payment for as long as he likes. Payments that it
  // had before a restart come last.
  void LeaveToChannel() const;
  static Ticket TakeFromChannel(int code);  // empty if no request waits for such a result
  static bool IsNeededFor(int code);  // whether such a result answers requests that take tickets

  // Names the caller of requests made while this object exists. Their answers go to OnResult while `caller`
  // lives, else to OnNews.
  class Caller {
   public:
    explicit Caller(std::weak_ptr<const void> caller);
    ~Caller();
    static bool Waits();  // whether the request being made has a living caller
    Caller(const Caller&) = delete;
    Caller& operator=(const Caller&) = delete;

   private:
    std::weak_ptr<const void> outer_;
  };

  // Forgets, without an answer, the queries still at the SDK's server, and start, login, log-out and
  // extension functions, whose windows may have closed without a result. All else goes on, but no
  // answer waits for the payments from before.
  static void ForgetAtRestart();
  static void TellDropped();  // answers the dropped tickets; called once a frame

 private:
  struct Request;
  struct Hold;
  struct Desk;
  std::shared_ptr<const Hold> hold_;
};

}  // namespace VandSpace
