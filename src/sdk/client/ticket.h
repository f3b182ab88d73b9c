// The game finds the caller of an answer by the order of the requests alone. So each request takes a ticket,
// and whoever works for it holds on to that: a callback, a dialog, a call that waits its turn. A ticket gets
// exactly one answer, after those of its kind that were taken before it. One that nobody holds any more has
// failed, whatever went wrong, and is answered so in the next frame. Main thread only.
//   const Ticket ticket(VandSDKCode::Login_Suc);
//   ask([ticket](std::string_view why) { ReportResult(ticket, VandSDKCode::Login_Fail, why); });
#pragma once

#include <memory>
#include <string_view>

namespace VandSpace {

class Ticket {
 public:
  Ticket() = default;  // for a result that nobody has asked for
  explicit Ticket(int code);  // the success that it hopes for; throws when no request ends in that

  explicit operator bool() const { return bool(hold_); }
  bool IsOpen() const;  // until its answer is given, or it is forgotten
  // Itself, or none once it is forgotten: a result without a ticket is news.
  Ticket IfOpen() const { return IsOpen() ? *this : Ticket(); }

  // Its answer, which the game hears when its turn has come. ReportResult does this at the end of a result's
  // road.
  void Answer(int code, std::string_view text) const;

  // The channel's next result of this kind will be for it; a channel has no other sign than the order in
  // which it was asked. No time limit: a player may think about a payment for as long as he likes.
  void LeaveToChannel() const;
  static Ticket TakeFromChannel(int code);  // none when nobody waits for such a result
  static bool IsNeededFor(int code);  // whether such a result answers requests that take tickets

  // Whoever makes requests says so by the life of one of these: the game hears an answer as OnResult while
  // `caller` lives, and as news when it has gone, or when there is none.
  class Caller {
   public:
    explicit Caller(std::weak_ptr<const void> caller);
    ~Caller();
    static bool Waits();  // whether there is one, for the request that is being made
    Caller(const Caller&) = delete;
    Caller& operator=(const Caller&) = delete;

   private:
    std::weak_ptr<const void> outer_;
  };

  // Queries to the SDK's server have no answer then, and hold up none; nor have a login and a log-out, whose
  // windows may have closed without a result. Whatever else the channel was left stays: payments above all.
  static void ForgetAtRestart();
  static void TellDropped();  // once a frame

 private:
  struct Request;
  struct Hold;
  struct Desk;
  std::shared_ptr<const Hold> hold_;
};

}  // namespace VandSpace
