#include "base/secrets.h"

#include <gtest/gtest.h>

TEST(Secrets, AreMaskedInJsonQueriesAndForms) {
  const auto before = std::exchange(Secrets::IsSecret, [](std::string_view key) { return key == "token"; });
  const struct {
    std::string_view text, shown;
  } cases[] = {
      {R"({"token":"a\",b\\","uid":"token"})", R"({"token":"***","uid":"token"})"},
      {R"({"token" : {"a":["}"]}, "b":{"token":5}})", R"({"token" : "***", "b":{"token":"***"}})"},
      {R"({"json":"{\"token\":\"a\\\",b\\\\\",\"n\":1}"})", R"({"json":"{\"token\":\"***\",\"n\":1}"})"},
      {R"({"my_token":"a","token":"cut of)", R"({"my_token":"a","token":"***")"},
      {"GET http://h/p?token=a%20b&tokens=2 done", "GET http://h/p?token=***&tokens=2 done"},
      {R"({"url":"h?a=1\u0026token=x\/y\u0026b=2"})", R"({"url":"h?a=1\u0026token=***\u0026b=2"})"},
      {R"({"PostData":"next=h?token=x","n":1})", R"({"PostData":"next=h?token=***","n":1})"},
      {"data=%7B%22token%22%3A+1%7D&name=A%20B", "data=***&name=A%20B"},
      {"token", "token"},
      {"token=\\", "token=***"},
      {"", ""},
  };
  for (const auto& c : cases) EXPECT_EQ(Secrets::Mask(c.text), c.shown);
  Secrets::IsSecret = before;
}
