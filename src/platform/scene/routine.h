// Routines: functions that wait.
//   Routine Fade() {
//     co_await Seconds(1);
//     co_await Until([&] { return loaded; });
//   }
// A component starts them and owns them; they are resumed in the frame loop and end with the component, with
// the object whose member function they are, or with StopRoutine. Their locals are always cleaned up.
#pragma once

#include <coroutine>
#include <exception>
#include <memory>
#include <string_view>

#include "base/object.h"

namespace platform {

class Component;
struct RoutinePromise;

enum class Moment : std::uint8_t { Frame, FrameEnd, FixedStep };

// What a routine waits for: the given moment, not before game time `at`, once `ready` returns true.
struct Wait {
  Moment moment = Moment::Frame;
  double at = 0;
  bool (*ready)(void* wait) = nullptr;

  bool await_ready() const { return false; }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> routine) {
    Suspend(routine.promise());
  }
  void await_resume() const {}
  void Suspend(RoutinePromise& promise);
};
inline Wait NextFrame() { return {}; }
inline Wait FrameEnd() { return {Moment::FrameEnd}; }  // after the picture
inline Wait FixedStep() { return {Moment::FixedStep}; }
Wait Seconds(double gameTime);

// Waits until the condition holds: checks it at once, then once a frame.
template <class F>
struct [[nodiscard]] Until : Wait {
  explicit Until(F condition) : holds(std::move(condition)) {
    ready = [](void* wait) { return bool(static_cast<Until*>(static_cast<Wait*>(wait))->holds()); };
  }
  bool await_ready() { return bool(holds()); }
  F holds;
};

// What a routine function returns. It begins when a component starts it or another routine awaits it.
class [[nodiscard]] Routine {
 public:
  explicit Routine(RoutinePromise& promise) : promise_(&promise) {}
  Routine(Routine&& other) noexcept : promise_(std::exchange(other.promise_, nullptr)) {}
  ~Routine();

  struct Child {
    RoutinePromise& promise;
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<RoutinePromise> parent);
    void await_resume();  // throws what the child threw
  };
  Child operator co_await() && { return {*promise_}; }

 private:
  friend class Running;
  RoutinePromise* promise_;
};

struct RoutinePromise {
  RoutinePromise() = default;
  template <class First, class... A>
  explicit RoutinePromise(First&& first, A&&...) {
    if constexpr (std::is_base_of_v<Object, std::remove_cvref_t<First>>) {
      self = const_cast<Object*>(static_cast<const Object*>(std::addressof(first)));
      hasSelf = true;
    }
  }
  Routine get_return_object() { return Routine(*this); }
  std::suspend_always initial_suspend() noexcept { return {}; }
  std::suspend_always final_suspend() noexcept { return {}; }
  void return_void() {}
  void unhandled_exception() { error = std::current_exception(); }
  auto Handle() { return std::coroutine_handle<RoutinePromise>::from_promise(*this); }

  class Running* running = nullptr;  // the started routine this one belongs to
  RoutinePromise* parent = nullptr;  // the routine awaiting this one
  std::exception_ptr error;
  Ref<Object> self;  // the object whose member function this is: never resumed after its end
  bool hasSelf = false;
};
inline Routine::~Routine() {
  if (promise_) promise_->Handle().destroy();
}

// A started routine. `Ref<Running>` reads as none once it has ended.
class Running final : public Object {
 public:
  Running(Routine routine, Component* owner);
  ~Running() override;
  Component* const owner;

 private:
  friend struct World;
  friend struct Wait;
  friend struct Routine::Child;
  friend class Component;
  bool Ready();
  void Resume();

  Routine root_;
  RoutinePromise* leaf_;  // the innermost routine, which waits
  Wait* wait_ = nullptr;
  std::uint32_t index_ = 0;  // place in World::sleepers
  bool stepping_ = false, stopped_ = false, whileInactive_ = false;
};

// `co_await running;` waits for a started routine; `co_await request;` for anything that has IsDone().
inline auto operator co_await(Ref<Running> running) {
  return Until([running] { return !running; });
}
template <class T>
  requires requires(T& t) { t.IsDone(); }
auto operator co_await(const Shared<T>& request) {
  return Until([request] { return request->IsDone(); });
}

namespace detail {

// Whether a parameter stays valid across a wait. The compiler refuses references and raw pointers.
template <class A>
constexpr bool survives =
    !std::is_reference_v<A> && (!std::is_pointer_v<A> || std::is_same_v<A, const char*>) &&
    !std::is_same_v<A, std::string_view>;

// The first parameter may also be the routine's own object, or a lambda without captures. Checked at the end
// of the file, since a lambda's type is incomplete in its own body.
template <class First>
void CheckFirst() {
  using Self = std::remove_cvref_t<First>;
  static_assert(
      survives<First> || std::is_base_of_v<Object, Self> || std::is_empty_v<Self>,
      "a routine takes values and Refs; its lambda must not capture; its class must derive from Object");
}
template <class T, auto>
struct Second {
  using Type = T;
};

}  // namespace detail
}  // namespace platform

template <>
struct std::coroutine_traits<platform::Routine> {
  using promise_type = platform::RoutinePromise;
};
template <class First, class... A>
struct std::coroutine_traits<platform::Routine, First, A...> {
  static_assert((platform::detail::survives<A> && ...),
                "a routine takes values and Refs: a reference or pointer may be dead after a wait");
  using promise_type =
      platform::detail::Second<platform::RoutinePromise, &platform::detail::CheckFirst<First>>::Type;
};
