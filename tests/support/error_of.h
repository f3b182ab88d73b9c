// What a call throws, as text: EXPECT_EQ(ErrorOf([&] { list.at(9); }), "no such place");
#pragma once

#include <exception>
#include <string>

template <class F>
std::string ErrorOf(F&& call) {
  try {
    call();
    return "none";
  } catch (const std::exception& error) {
    return error.what();
  }
}
