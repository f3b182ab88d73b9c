// Every request has exactly one answer, and answers leave in the order in which their requests came.
#include "sdk/client/ticket.h"

#include "base/error_of.h"
#include "support/sdk_client.h"

using namespace VandSpace;

namespace {

using Code = VandSDKCode;

struct AttentiveGame : HearingGame {
  void OnNews(int code, std::string_view data) override {
    heard += "news ";
    OnResult(code, data);
  }
};

class Tickets : public SdkClient {
 protected:
  Tickets() { VandSDK::SetListener(attentive); }
  std::string Heard() { return std::exchange(attentive->heard, {}); }
  std::string NextFrame() {
    app.Run(1);
    return Heard();
  }

  const std::shared_ptr<AttentiveGame> attentive = std::make_shared<AttentiveGame>();
  const std::shared_ptr<int> caller = std::make_shared<int>();
  const Ticket::Caller asking{caller};
};

TEST_F(Tickets, AreAnsweredOnceAndInTheirOrder) {
  const Ticket first(Code::Pay_Suc), second(Code::Pay_Suc), login(Code::Login_Suc);
  Ticket dropped(Code::Pay_Suc);
  ReportResult(second, Code::Pay_Fail, "b");
  dropped = {};
  EXPECT_EQ(NextFrame(), "") << "the first is still open";
  ReportResult(login, Code::Login_Fail, "l");
  EXPECT_EQ(Heard(), "112 l;") << "which concerns only its own kind";
  ReportResult(first, Code::Pay_Suc, "a");
  ReportResult(first, Code::Pay_Suc, "again");
  EXPECT_EQ(Heard(), "121 a;122 b;122 PAY_CANCEL;");
  EXPECT_TRUE(ErrorOf([] { Ticket{Code::Net_Type_Change}; }));
}

TEST_F(Tickets, TheChannelsResultsBelongToThoseThatWereLeftToIt) {
  const Ticket working(Code::Pay_Suc), left(Code::Pay_Suc), refused(Code::Pay_Suc);
  refused.LeaveToChannel();
  ReportResult(refused, Code::Pay_Fail, "not asked");
  left.LeaveToChannel();
  ReportResult(Code::Pay_Suc, "l");
  ReportResult(Code::Pay_Suc, "late");
  EXPECT_EQ(Heard(), "news 121 late;") << "nobody is left who waits for the channel";
  ReportResult(working, Code::Pay_Fail, "w");
  EXPECT_EQ(Heard(), "122 w;121 l;122 not asked;");
}

TEST_F(Tickets, TheGameMayDoAnythingWhileItHears) {
  Ticket tickets[] = {Ticket(Code::Pay_Suc), Ticket(Code::Pay_Suc), Ticket(Code::Pay_Suc)};
  std::string more = "bc";
  attentive->then = [&](int) {
    if (more.empty()) return;
    const std::size_t next = 3 - more.size();
    ReportResult(tickets[next], Code::Pay_Suc, std::exchange(more, more.substr(1)).substr(0, 1));
    tickets[next] = Ticket(Code::Pay_Suc);
    throw std::runtime_error("oops");
  };
  ReportResult(tickets[0], Code::Pay_Suc, "a");
  EXPECT_EQ(Heard(), "121 a;121 b;121 c;");
  for (Ticket& ticket : tickets) ticket = {};
  EXPECT_EQ(NextFrame(), "122 PAY_CANCEL;122 PAY_CANCEL;");
}

TEST_F(Tickets, ARestartForgetsWhatTheServerWasAskedButNotTheChannel) {
  const Ticket notices(Code::Get_Game_Notices_Suc), products(Code::Get_Product_List_Suc),
      newer(Code::Get_Product_List_Suc), pay(Code::Pay_Suc);
  for (const Ticket& priced : {newer, products}) priced.LeaveToChannel();
  Ticket::ForgetAtRestart();
  EXPECT_TRUE(products.IsOpen() && !notices.IfOpen());
  const Ticket next(Code::Get_Game_Notices_Suc);
  ReportResult(next, Code::Get_Game_Notices_Suc, "new");
  ReportResult(notices, Code::Get_Game_Notices_Suc, "old");
  for (const char* prices : {"newer", "p"}) ReportResult(Code::Get_Product_List_Suc, prices);
  ReportResult(pay, Code::Pay_Suc, "paid");
  EXPECT_EQ(Heard(), "1301 new;1501 p;1501 newer;121 paid;");
}

TEST_F(Tickets, FromBeforeARestartTakeNoAnswerAndHoldNoneBack) {
  const auto ask = [](int code, const std::shared_ptr<int>& who) {
    const Ticket::Caller asking(who);
    const Ticket ticket(code);
    ticket.LeaveToChannel();
    return ticket;
  };
  auto scripts = std::make_shared<int>();
  const Ticket silent = ask(Code::Pay_Suc, scripts), function = ask(Code::Extend_Fuc_Suc, scripts);
  Ticket slow(Code::Pay_Suc), ordered(Code::Pay_Suc);
  scripts = nullptr;
  Ticket::ForgetAtRestart();

  ordered.LeaveToChannel();
  const Ticket first = ask(Code::Pay_Suc, caller), unheard = ask(Code::Pay_Suc, nullptr),
               last = ask(Code::Pay_Suc, caller), next = ask(Code::Extend_Fuc_Suc, caller);
  slow = {};
  for (const char* text : {"ordered", "first", "unheard", "last", "silent", "nobody's"})
    ReportResult(Code::Pay_Suc, text);
  ReportResult(Code::Extend_Fuc_Suc, "next");
  EXPECT_EQ(
      Heard(),
      "122 PAY_CANCEL;121 ordered;121 first;news 121 unheard;121 last;news 121 silent;news 121 nobody's;"
      "151 next;");
}

TEST_F(Tickets, EndWithTheSdk) {
  const Ticket kept(Code::Pay_Suc);
  EndSdk();
  ReportResult(kept, Code::Pay_Suc, "late");
  EXPECT_FALSE(kept.IsOpen());
}

}  // namespace
