#include "platform/input/text_entry.h"

#include <SDL2/SDL.h>

#include "platform/input/input.h"

namespace platform {
namespace {

int keyboardHeight = -1;
std::string ownClipboard;  // when the system has none
bool HasSystem() {
  return SDL_GetCurrentVideoDriver() && SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
}

}  // namespace

void BeginTextEntry(Vec2 low, Vec2 high) {
  if (!HasSystem()) return;
  int width = 0, height = 0;
  if (SDL_Window* window = SDL_GetKeyboardFocus()) SDL_GetWindowSize(window, &width, &height);
  const SDL_Rect place{int(low.x), height - int(high.y), int(high.x - low.x), int(high.y - low.y)};
  SDL_SetTextInputRect(&place);
  if (!SDL_IsTextInputActive()) SDL_StartTextInput();
}

void EndTextEntry() {
  Input::Feed({.kind = InputEvent::Composition});  // or half composed text would stay for ever
  if (HasSystem()) SDL_StopTextInput();
}

int KeyboardHeight() { return keyboardHeight; }
void SetKeyboardHeight(int pixels) { keyboardHeight = pixels; }

std::string ClipboardText() {
  if (!HasSystem()) return ownClipboard;
  char* text = SDL_GetClipboardText();
  std::string copy = text ? text : "";
  SDL_free(text);
  return copy;
}

void SetClipboardText(std::string_view text) {
  ownClipboard = text;
  if (HasSystem()) SDL_SetClipboardText(ownClipboard.c_str());
}

}  // namespace platform
