// The descriptions of the program's classes are complete, and usable from scripts and templates.
#include <gtest/gtest.h>

#include "base/script_forms.h"
#include "base/script_words.h"
#include "devtools/window/debugger_panel.h"
#include "platform/scene/app.h"
#include "platform/scene/templates.h"

TEST(Descriptions, ForgetNoMember) {
  for (const platform::Type* type = platform::Type::First(); type; type = type->next) {
    // A panel is described only so that the window finds it. Like a component's, its state needs no listing.
    if (type->Is(platform::TypeOf<Engine::Ambrel::DebugGUI::DebuggerPanel>())) continue;
    EXPECT_EQ(CheckFields(*type), "");
  }
}

TEST(Descriptions, OfferScriptsNothingThatCannotWork) {
  for (const platform::Type* type = platform::Type::First(); type; type = type->next)
    EXPECT_EQ(CheckScriptForms(*type), "");
}

TEST(Descriptions, NameEachComponentAsTemplatesAndScriptsMay) {
  const platform::App app;
  const auto object = platform::SceneObject::Create("object");
  for (const platform::Type* type = platform::Type::First(); type; type = type->next) {
    const std::string name = platform::ScriptName(*type);
    if (type->add && name.find('(') == name.npos)
      EXPECT_NO_THROW(platform::GetComponent(object, name)) << name;
  }
}
