// Tells whether the answer to an earlier request is still wanted. Each request carries a ticket, which is
// true until CallOff or the end of the Wish. So a request may hold a plain pointer to the Wish's owner.
#pragma once

#include "base/delegate.h"

namespace BattleNew::Views {

class Wish {
 public:
  class Ticket {
   public:
    explicit operator bool() const { return !state_->released; }

   private:
    friend class Wish;
    platform::Kept<platform::Counted> state_;
  };

  Wish() = default;
  Wish(const Wish&) = delete;
  Wish& operator=(const Wish&) = delete;
  ~Wish() { CallOff(); }

  Ticket Take() {
    if (!current_.state_) current_.state_ = new platform::Counted;
    return current_;
  }
  void CallOff() {
    if (current_.state_) std::exchange(current_.state_, nullptr)->released = true;
  }

 private:
  Ticket current_;
};

}  // namespace BattleNew::Views
