// Notes the events raised on units and scenes, a word for each, with its numbers.
//   heard.All<EActionEvent>(unit, "A.");  ...  EXPECT_EQ(heard.Take(), "A.Hurt(101) A.AtkBeHit(101) ");
// It must outlive what it listens to.
#pragma once

#include <string>
#include <utility>

#include "core/event.h"

class Heard {
 public:
  template <class E>
  void On(TolvekCore::QNEvent& source, E event, const std::string& prefix = "") {
    source.AddEvent(event,
                    [this, word = prefix + std::string(platform::NameOf(event))](TolvekCore::EventArgs args) {
                      std::string numbers;
                      for (const platform::Any& arg : args)
                        if (arg && arg.GetType()->kind <= platform::Kind::F64)
                          numbers += "," + arg.ToString();
                      text_ += word + (numbers.empty() ? " " : "(" + numbers.substr(1) + ") ");
                    });
  }
  template <class E>
  void All(TolvekCore::QNEvent& source, const std::string& prefix = "") {
    for (const platform::Constant& event : platform::TypeOf<E>().constants)
      On(source, E(event.value), prefix);
  }
  std::string Take() { return std::exchange(text_, {}); }

 private:
  std::string text_;
};
