// Each case acts on a fresh application and compares what was seen, in order.
#include <gtest/gtest.h>

#include <cmath>

#include "base/type.h"
#include "platform/scene/app.h"
#include "platform/scene/routine.h"
#include "platform/scene/templates.h"
#include "platform/scene/time.h"
#include "support/caught_log.h"

namespace platform {
namespace {

// The record shared by the hooks and routines below. Life clears it before a case and compares it
// with the expected text afterwards, so words must be written in the order things happen.
std::string seen;
void See(const std::string& s) { seen += (seen.empty() ? "" : " ") + s; }
// Its destructor writes to the record, which shows the moment a routine's locals are released,
// whether the routine ran to its end or was stopped.
struct Leaves {
  std::string what;
  ~Leaves() { See("~" + what); }
};  // a local whose clean-up must run

struct Named {
  virtual ~Named() = default;
  virtual std::string Say() = 0;
};
struct Probe : Component, Named {
  // Goes through object, so a call on a component that has been destroyed fails with NullReference
  // instead of reading a stale name.
  std::string Tag() { return object->name; }
  std::string Say() override { return "I am " + object->name; }
  void OnCreate() override { See(Tag() + ".create"); }
  void OnEnable() override { See(Tag() + ".enable"); }
  void OnStart() override { See(Tag() + ".start"); }
  void OnDisable() override { See(Tag() + ".disable"); }
  void OnDestroy() override { See(Tag() + ".destroy"); }
};
struct Stepping : Probe {
  void OnFixedStep() override { See("fixed"); }
  void OnLateFrame() override { See("late"); }

 private:
  void OnFrame() override { See("frame"); }  // private: still found
};
struct Follower : Component {
  void OnParentChanged() override { See(object->Path()); }
};
DESCRIBE(Follower, Component) {}
struct Thrower : Component {
  void OnFrame() override { throw std::runtime_error("bad"); }
};
DESCRIBE(Thrower, Component) {}
// Reads its own field and its object's name after destroying that object. Both must stay readable
// until the hook returns, and the hook must not run again in the next frame.
struct Suicide : Component {
  int left = 7;
  void OnFrame() override {
    DestroyNow(object);
    See(std::to_string(left));
    See(object->name);
  }
};
struct Spawner : Component {
  void OnFrame() override {
    // Runs in the frame step, so a child made here has missed the fixed and frame steps of this
    // frame but still gets its start and its late step.
    if (object->ChildCount() < 3) SceneObject::Create("c", object)->Add<Stepping>();
  }
};
struct Clock : Component {
  // Writes the step kind and the length in whole milliseconds. Rounding comes before the cast,
  // which would otherwise cut 49.999 to 49.
  void Say(char c) { See(c + std::to_string(int(std::round(Time::Delta() * 1000)))); }
  void OnFixedStep() override { Say('s'); }
  void OnFrame() override { Say('f'); }
};
// The mask covers the step hooks alone: the five overrides of Probe add nothing, while the fixed,
// frame and late hooks of Stepping set three bits. An override that goes undetected here would
// leave its hook uncalled.
static_assert(detail::HooksOf<Probe>() == 0 && detail::HooksOf<Stepping>() == 7 &&
              detail::HooksOf<Thrower>() == kFrame);

// A routine can await it through IsDone(), and the destructor shows when the last holder let go.
struct Request : SharedObject {
  bool done = false;
  bool IsDone() const { return done; }
  ~Request() { See("~request"); }
};
// A Ref does not keep the request alive. The Shared returned by Fetch does, so this can steer the
// request from outside and later show that it is gone.
Ref<Request> latest;
Shared<Request> Fetch() {
  auto r = Make<Request>();
  latest = r;
  return r;
}

struct Worker : Component {
  Routine Two() {
    Leaves l{"two"};
    See("a");
    co_await NextFrame();
    See("b");
    co_await NextFrame();
    See("c");
  }
  Routine Nested() {
    Leaves l{"outer"};
    co_await Two();
    See("after");
  }
  Routine Timed() {
    co_await Seconds(0.05);
    See("t" + std::to_string(Time::Frame()));
  }
  Routine Moments() {
    co_await FixedStep();
    See("fixed");
    co_await FrameEnd();
    See("end");
    // A second wait for the end of a frame must not be met by the same frame, hence end2 in the
    // record.
    co_await FrameEnd();
    See("end" + std::to_string(Time::Frame()));
  }
  Routine Bad() {
    co_await NextFrame();
    throw std::runtime_error("oops");
  }
  Routine Catches() {
    try {
      co_await Bad();
    } catch (const std::exception& e) {
      See(e.what());
    }
    // Stands after the handler because C++ does not allow co_await inside a catch block.
    co_await NextFrame();
    See("on");
  }
  Routine Watch(bool* /*never*/) = delete;
  Routine UntilSet() {
    co_await Until([&] { return ready; });
    See("ready");
  }
  Routine KillsOwner() {
    Leaves l{"l"};
    co_await NextFrame();
    DestroyNow(object);
    // The routine goes on after its owner is destroyed and may still read members until it next
    // suspends. Its locals are released at that point, so the last See is not reached.
    See("alive" + std::to_string(ready));
    co_await NextFrame();
    See("never");
  }
  Routine StopsItself() {
    // The first part runs inside StartRoutine, before its result has been stored in job. Without
    // this wait StopRoutine would be given an empty reference.
    co_await NextFrame();
    StopRoutine(job);
    See("still");
    co_await NextFrame();
    See("never");
  }
  Routine Deep(int n) {
    if (n) co_await Deep(n - 1);
  }
  Routine Loop() {
    // Deep(0) ends without suspending, so all 200000 rounds run within one StartRoutine call. If
    // finishing a nested routine resumed its caller through an ordinary call, the stack would grow
    // with the rounds.
    for (int i = 0; i < 200000; ++i) co_await Deep(0);
    See("no stack used");
  }
  Routine WaitFor(Ref<Running> other) {
    co_await other;
    See("joined");
  }
  Routine UseOther(Ref<Worker> other) {
    try {
      // If other is destroyed during the wait, its routine cannot finish, and the wait ends with
      // NullReference here rather than hanging.
      co_await other->Two();
    } catch (const NullReference&) {
      See("lost");
    }
    co_await NextFrame();
    See("on");
  }
  Routine Download() {
    co_await Fetch();
    See("done");
  }
  Ref<Running> job;
  bool ready = false;
};
DESCRIBE(Worker, Component) {}
Ref<Worker> NewWorker(const char* name = "w") { return SceneObject::Create(name)->Add<Worker>(); }

std::string Text(Vec3 v) {
  char b[64];
  // Rounds to three decimals to hide float noise. Adding 0.f turns a negative zero into a plain
  // one, which %g would otherwise print as -0.
  snprintf(b, sizeof b, "%g,%g,%g", std::round(v.x * 1000) / 1000 + 0.f, std::round(v.y * 1000) / 1000 + 0.f,
           std::round(v.z * 1000) / 1000 + 0.f);
  return b;
}
struct Fader : Component {
  float seconds = 1;
  std::string label;
  Ref<SceneObject> icon;
  Ref<Fader> next;
  Ref<SceneObject> outside;
  void OnCreate() override {
    // Writes the fields as they are at creation, so the text shows whether a template or a copy
    // had filled them in before the hook ran.
    See(object->name + " " + std::to_string(int(seconds)) + label + (icon ? ">" + icon->Path() : "") +
        (next ? ">" + next->object->Path() : "") + (outside ? ">" + outside->Path() : ""));
  }
};
DESCRIBE(Fader, Component) { FIELDS(seconds, label, icon, next, outside); }
// References are written as paths from the template's root. Icon names an object, while next names
// an object whose Fader is meant, because that field refers to a component. The inactive Icon
// delays the creation of its own Fader.
const char* kPanel =
    R"({"name": "Panel", "position": [1, 2, 3], "components": [{"class": "Fader", "seconds": 5, "icon": "Row/Icon", "next": "Row"}],
  "children": [{"name": "Row", "components": [{"class": "Fader", "label": "x"}], "children": [{"name": "Icon", "active": false, "components": [{"class": "Fader"}]}]}]})";

struct Case {
  const char* name;
  void (*act)(App&);
  const char* expect;
};
const Case cases[] = {
    // life cycle
    {"hooks in order",
     [](App& app) {
       auto o = SceneObject::Create("o");
       o->Add<Stepping>();
       See("|");
       // Start waits for the first step and then comes ahead of the fixed one. A step of 0.02
       // holds exactly one fixed step.
       app.Step(0.02);
       See("|");
       DestroyNow(o);
     },
     "o.create o.enable | o.start fixed frame late | o.disable o.destroy"},
    {"inactive objects delay creation",
     [](App& app) {
       auto o = SceneObject::Create("o");
       o->SetActive(false);
       o->Add<Probe>();
       app.Step(0.02);
       See("|");
       o->SetActive(true);
       app.Step(0.02);
     },
     "| o.create o.enable o.start"},
    {"never created, never destroyed",
     [](App&) {
       auto o = SceneObject::Create("o");
       o->SetActive(false);
       o->Add<Probe>();
       DestroyNow(o);
     },
     ""},
    {"active in hierarchy",
     [](App&) {
       auto p = SceneObject::Create("p"), c = SceneObject::Create("c", p);
       c->Add<Probe>();
       p->SetActive(false);
       See(c->ActiveSelf() && !c->IsActive() ? "|" : "?");
       auto q = SceneObject::Create("q");
       // Leaving an inactive parent for an active one enables c again, without a second create.
       c->SetParent(q);
     },
     "c.create c.enable c.disable | c.enable"},
    {"another parent, also above; a copy had none before",
     [](App&) {
       auto p = SceneObject::Create("p"), c = SceneObject::Create("c", p);
       c->Add<Follower>();
       Instantiate(c, SceneObject::Create("q"));
       See("|");
       // Being inactive does not keep the hook from running: the move of p above it is still
       // reported as q/p/c.
       c->SetActive(false);
       p->SetParent(SceneObject::Find("q"));
       // p is already the parent, so this adds nothing to the record.
       c->SetParent(p);
       c->SetParent(nullptr);
     },
     "| q/p/c c"},
    {"components by the name of their class, beside one without description",
     [](App&) {
       auto o = SceneObject::Create("o");
       o->Add<Clock>();
       See(GetComponent(o, "Follower") ? "?" : "none");
       o->Add<Follower>();
       See(GetComponent(o, "Follower") == o->Get<Follower>() ? "found" : "?");
     },
     "none found"},
    {"a tree: parent first; all disabled, then all destroyed",
     [](App&) {
       auto p = SceneObject::Create("p"), c = SceneObject::Create("c", p);
       p->SetActive(false);
       p->Add<Probe>();
       c->Add<Probe>();
       p->SetActive(true);
       See("|");
       DestroyNow(p);
     },
     "p.create p.enable c.create c.enable | p.disable c.disable p.destroy c.destroy"},
    {"disabled component is created, not enabled",
     [](App& app) {
       auto p = SceneObject::Create("o")->Add<Stepping>();
       // Disabled before the first step, so start is held back until the component is enabled
       // again and a step follows.
       p->SetEnabled(false);
       app.Step(0.02);
       See("|");
       p->SetEnabled(true);
       app.Step(0.02);
     },
     "o.create o.enable o.disable | o.enable o.start fixed frame late"},
    {"an exception stops only its own step",
     [](App& app) {
       auto o = SceneObject::Create("o");
       o->Add<Thrower>();
       o->Add<Stepping>();
       // Two frames of 0.01 add up to one fixed step of 0.02, so fixed appears in the second frame
       // only. Thrower fails in both, while Stepping beside it goes on.
       app.Run(2, 0.01);
     },
     "o.create o.enable o.start frame late fixed frame late LOG o:Thrower: bad LOG o:Thrower: bad"},
    {"destroying itself in a step leaves it usable until it returns",
     [](App& app) {
       SceneObject::Create("o")->Add<Suicide>();
       app.Run(2);
     },
     "7 o"},
    {"objects made in a step are started before the picture",
     [](App& app) {
       SceneObject::Create("s")->Add<Spawner>();
       app.Step(0.01);
     },
     "c.create c.enable c.start late"},
    {"frame time, scaled, and the step inside fixed steps",
     [](App& app) {
       SceneObject::Create("o")->Add<Clock>();
       // 50 ms hold two fixed steps of 20 and leave 10 over. The next frame adds 10 at scale 2,
       // making 30, which gives one step and again leaves 10.
       app.Step(0.05);
       Time::SetScale(2);
       app.Step(0.01);
       Time::SetScale(0);
       app.Step(1);
     },
     "s20 s20 f50 s20 f20 f0"},
    {"a long frame is cut for all but the real time",
     [](App& app) {
       SceneObject::Create("o")->Add<Clock>();
       // The cut comes before the scale: 8 seconds become 10 ms unscaled and 5 ms of game time,
       // while the real time keeps the full 8000.
       Time::SetLongestDelta(.01);
       Time::SetScale(.5f);
       app.Step(8);
       for (const double time : {double(Time::UnscaledDelta()), Time::Now(), Time::Real()})
         See(std::to_string(std::lround(time * 1000)));
     },
     "f5 10 5 8000"},
    {"late destruction",
     [](App& app) {
       auto o = SceneObject::Create("o");
       o->Add<Probe>();
       // Destroy waits until the steps of the frame are over, so the object still starts, but it
       // must be gone by the time the picture is drawn.
       app.render = [&] { See(o ? "seen" : "unseen"); };
       Destroy(o);
       See(o ? "there" : "gone");
       app.Step(0.01);
     },
     "o.create o.enable there o.start o.disable o.destroy unseen"},
    {"using none is an error, not a crash",
     [](App&) {
       auto p = SceneObject::Create("o")->Add<Probe>();
       DestroyNow(p->object);
       try {
         p->Tag();
       } catch (const NullReference&) {
         See("caught");
       }
     },
     "o.create o.enable o.disable o.destroy caught"},
    {"find by interface",
     [](App&) {
       auto o = SceneObject::Create("o");
       SceneObject::Create("x", o)->Add<Probe>();
       See(o->GetInChildren<Named>()[0]->Say());
       See(o->Get<Named>() ? "?" : "none");
     },
     "x.create x.enable I am x none"},
    {"template: fields before creation, references into the copy",
     [](App&) {
       auto t = LoadTemplate(kPanel);
       See("|");
       // Loading alone creates nothing. The copy is created parent first with its references
       // already pointing into itself, and Icon follows when it is made active.
       auto o = Instantiate(t);
       See(Text(o->Position()));
       o->Child("Row/Icon")->SetActive(true);
     },
     "| Panel(Clone) 5>Panel(Clone)/Row/Icon>Panel(Clone)/Row Row 1x 1,2,3 Icon 1"},
    {"copy of a live object keeps references to others",
     [](App&) {
       auto o = SceneObject::Create("o");
       auto f = o->Add<Fader>();
       // A reference to the copied object itself is moved to the copy, while outside points to
       // another object and stays with far.
       f->icon = o;
       f->outside = SceneObject::Create("far");
       Instantiate(o);
     },
     "o 1 o(Clone) 1>o(Clone)>far"},
    {"changing scenes",
     [](App& app) {
       auto old = SceneObject::Create("old");
       old->Add<Probe>();
       auto kept = SceneObject::Create("kept");
       kept->KeepAcrossLoads();
       // Taken before the second scene opens, since this is the scene that holds old. After it
       // closes, kept survives because it was told to, and new because it was made in the second
       // scene.
       auto first = LoadedScenes()[1];
       OpenScene("second");
       SceneObject::Create("new");
       app.Step(0.01);
       CloseScene(first);
       See(SceneObject::Find("old") ? "?" : "-");
       See(SceneObject::Find("kept") && SceneObject::Find("new") ? "+" : "?");
     },
     "old.create old.enable old.start old.disable old.destroy - +"},
    // routines
    {"first part runs at once",
     [](App& app) {
       auto w = NewWorker();
       w->StartRoutine(w->Two());
       See("|");
       app.Step(0.01);
       See("|");
       app.Run(3);
     },
     "a | b | c ~two"},
    {"nested",
     [](App& app) {
       auto w = NewWorker();
       w->StartRoutine(w->Nested());
       app.Run(5);
     },
     "a b c ~two after ~outer"},
    {"stopped with its object: inner locals first",
     [](App& app) {
       auto w = NewWorker();
       w->StartRoutine(w->Nested());
       app.Step(0.01);
       // Two is suspended inside Nested when the object goes inactive. The inner routine is
       // released first, like nested scopes, so its local goes before the outer one.
       w->object->SetActive(false);
       app.Run(3);
     },
     "a b ~two ~outer"},
    {"stopped singly",
     [](App& app) {
       auto w = NewWorker();
       auto job = w->StartRoutine(w->Two());
       w->StartRoutine(w->Timed());
       Component::StopRoutine(job);
       See(job ? "?" : "ended");
       // 0.05 seconds are reached in the third frame of 0.02, hence t3.
       app.Run(5, 0.02);
     },
     "a ~two ended t3"},
    {"game time stands still at scale 0",
     [](App& app) {
       auto w = NewWorker();
       w->StartRoutine(w->Timed());
       Time::SetScale(0);
       // Fifty frames pass without any game time. The wait then needs three more, which makes
       // frame 53.
       app.Run(50, 0.02);
       Time::SetScale(1);
       app.Run(5, 0.02);
     },
     "t53"},
    {"moments of the frame",
     [](App& app) {
       auto w = NewWorker();
       w->StartRoutine(w->Moments());
       app.Run(3, 0.02);
     },
     "fixed end end2"},
    {"exception of a nested routine reaches the caller",
     [](App& app) {
       auto w = NewWorker();
       w->StartRoutine(w->Catches());
       app.Run(5);
     },
     "oops on"},
    {"uncaught exception is logged",
     [](App& app) {
       auto w = NewWorker();
       w->StartRoutine(w->Bad());
       app.Run(5);
     },
     "LOG w:Worker: oops"},
    {"until",
     [](App& app) {
       auto w = NewWorker();
       w->StartRoutine(w->UntilSet());
       app.Run(3);
       See("|");
       w->ready = true;
       app.Step(0.01);
     },
     "| ready"},
    {"destroys its own object",
     [](App& app) {
       auto w = NewWorker();
       w->StartRoutine(w->KillsOwner());
       app.Run(4);
     },
     "alive0 ~l"},
    {"stops itself",
     [](App& app) {
       auto w = NewWorker();
       w->job = w->StartRoutine(w->StopsItself());
       app.Run(4);
     },
     "still"},
    {"on another's component, ends with its own object",
     [](App& app) {
       auto a = NewWorker("a"), b = NewWorker("b");
       // Runs on a, but the body belongs to b. Destroying b therefore ends it, although a lives
       // on.
       a->StartRoutine(b->Two());
       DestroyNow(b);
       app.Run(4);
     },
     "a ~two"},
    {"awaiting a routine whose object ends",
     [](App& app) {
       auto a = NewWorker("a"), b = NewWorker("b");
       a->StartRoutine(a->UseOther(b));
       DestroyNow(b);
       app.Run(4);
     },
     "a ~two lost on"},
    {"awaiting a request",
     [](App& app) {
       auto w = NewWorker();
       w->StartRoutine(w->Download());
       app.Run(3);
       See("|");
       latest->done = true;
       app.Run(2);
       See(latest ? "?" : "none");
     },
     "| done ~request none"},
    {"shared objects end with their last holder, or when told",
     [](App& app) {
       auto a = Make<Request>(), b = a;
       Ref<Request> r = a;
       a = nullptr;
       // b still holds it after a lets go.
       See(r ? "held" : "?");
       b->Destroy();
       // Once told to end, it reads as none through the counted holder b too. Its destructor has
       // to wait until b lets go, so the step that follows adds nothing.
       See(r || b ? "?" : "none");
       app.Step(0);
       See("|");
       b = nullptr;
       app.Step(0);
     },
     "held none | ~request"},
    {"awaits a started routine",
     [](App& app) {
       auto w = NewWorker();
       // The inner call starts Two and writes a first. WaitFor then waits for a routine that is
       // already running and is told of its end.
       w->StartRoutine(w->WaitFor(w->StartRoutine(w->Two())));
       app.Run(5);
     },
     "a b c ~two joined"},
    {"many nested calls use no stack",
     [](App&) {
       auto w = NewWorker();
       w->StartRoutine(w->Loop());
     },
     "no stack used"},
    {"a delayed call outlives inactivity, not its object",
     [](App& app) {
       auto w = NewWorker();
       // With this setting an inactive object does not stop the routine, so b still appears.
       // Destroying the component does.
       w->StartRoutine(w->Two(), Component::Ends::Destroyed);
       w->object->SetActive(false);
       app.Step(0.01);
       DestroyNow(w);
       app.Run(3);
     },
     "a b ~two"},
    {"cannot start on an inactive object",
     [](App&) {
       auto w = NewWorker();
       w->object->SetActive(false);
       // The body is not entered, so neither a nor the ~two of its local appears, just the log
       // entry.
       w->StartRoutine(w->Two());
     },
     "LOG w: a routine cannot start on an inactive object"},
};

struct Placing {
  const char* name;
  std::string (*act)(Ref<SceneObject> parent, Ref<SceneObject> child);
  const char* expect;
};
const Placing placings[] = {
    // the parent stands at (10, 0, 0) turned 90 degrees about y, scale 2; the child at local (0, 0, 1)
    {"forward of a quarter turn is right", [](auto, auto c) { return Text(c->Position()); }, "12,0,0"},
    {"scale multiplies", [](auto, auto c) { return Text(c->Scale()); }, "2,2,2"},
    {"setting the world position",
     [](auto, auto c) {
       // The offset from the parent is (0, 2, 0), and dividing by its scale of 2 leaves (0, 1, 0).
       // The turn about y does not affect it.
       c->SetPosition({10, 2, 0});
       return Text(c->LocalPosition());
     },
     "0,1,0"},
    {"moving a parent moves the child",
     [](auto p, auto c) {
       // Read once before the parent moves, so that a remembered world placement would be out of
       // date if moving the parent failed to renew it.
       c->Position();
       p->SetLocalPosition({0, 0, 0});
       return Text(c->Position());
     },
     "2,0,0"},
    {"new parent, local placement kept",
     [](auto, auto c) {
       c->SetParent(nullptr);
       return Text(c->Position());
     },
     "0,0,1"},
    {"new parent, world placement kept",
     [](auto, auto c) {
       c->SetParentInPlace(nullptr);
       return Text(c->LocalPosition()) + " " + Text(c->LocalScale()) + " " +
              Text(ToEuler(c->LocalRotation()));
     },
     "12,0,0 2,2,2 0,90,0"},
    {"z, then x, then y", [](auto, auto) { return Text(FromEuler({90, 0, 90}) * Vec3{1, 0, 0}); }, "0,0,1"},
    {"angles read back in 0 to 360", [](auto, auto) { return Text(ToEuler(FromEuler({-30, 200, 350}))); },
     "330,200,350"},
    {"stretched rectangle",
     [](auto p, auto c) {
       p->SetRect({{}, {}, {0, 0}, {0, 0}, {200, 100}});
       Rect r;
       r.anchorMin = {0, 0};
       r.anchorMax = {1, 1};
       // The parent measures 200 by 100. Insets of 10 and 20 on both sides leave 180 by 60, whose
       // middle lies at 100, 50. The child's z of 1 is kept.
       r.SetOffsets({10, 20}, {-10, -20});
       c->SetRect(r);
       return Text({c->Size().x, c->Size().y, 0}) + " " + Text(c->LocalPosition());
     },
     "180,60,0 100,50,1"},
};

// Hooks and routines that do random things to random objects. Whatever happens, enable and disable alternate,
// nothing runs on a destroyed component, and no memory is misused (run with sanitizers).
uint32_t seed = 1;
uint32_t Random(uint32_t n) {
  seed = seed * 1664525u + 1013904223u;
  // The low bits of such a generator repeat after short periods, so they are dropped before the
  // remainder is taken.
  return (seed >> 8) % n;
}
// Entries turn empty by themselves when their objects end, and Act fills such slots again.
std::vector<Ref<SceneObject>> crowd;
long acts;
struct Chaos : Component {
  bool on = false, created = false, ended = false;
  static void Act(int depth);
  // The default argument is evaluated at the call, so the printed line is that of the hook that
  // failed.
  void Check(bool ok, int line = __builtin_LINE()) {
    if (!ok) {
      printf("line %d: hooks out of order\n", line);
      exit(1);
    }
  }
  void OnCreate() override {
    Check(!created);
    created = true;
    Act(1);
  }
  void OnEnable() override {
    Check(created && !on && !ended);
    // Set before Act, which may disable or destroy this very component. OnDisable would then run
    // inside this hook and must already find on set.
    on = true;
    Act(1);
  }
  void OnStart() override {
    Check(on);
    Act(1);
  }
  void OnFrame() override {
    Check(on && IsRunning());
    Act(0);
  }
  void OnParentChanged() override {
    Check(created && !ended);
    Act(1);
  }
  void OnDisable() override {
    Check(on);
    on = false;
    Act(1);
  }
  void OnDestroy() override {
    Check(created && !on && !ended);
    ended = true;
    Act(1);
  }
  Routine Wander(int n) {
    struct Local {
      // Acts even when the routine is being stopped, so objects may be destroyed while locals are
      // being released.
      ~Local() { Act(2); }
    } local;
    while (n--) {
      Check(!ended);
      Act(1);
      // Wander(4), for example, first awaits Wander(1), then waits two frames, then awaits
      // Wander(0), which ends at once. Halving n bounds the nesting.
      if (n % 3)
        co_await NextFrame();
      else
        co_await Wander(n / 2);
    }
  }
};
void Chaos::Act(int depth) {
  static int nested;
  struct Level {
    Level() { ++nested; }
    ~Level() { --nested; }
  } level;
  // Acts set off hooks that act again, so nesting stops at six levels. Below that the odds are 1
  // in 2 from a frame, 1 in 6 from other hooks and 1 in 10 from a routine's clean-up.
  if (nested > 6 || Random(uint32_t(2 + 4 * depth))) return;
  ++acts;
  // a is a copy and keeps its value if the slot changes. b refers to the slot itself, so that a
  // new object can be stored there, and stays valid because crowd is not resized during a storm.
  Ref<SceneObject> a = crowd[Random(uint32_t(crowd.size()))], &b = crowd[Random(uint32_t(crowd.size()))];
  auto c = a ? a->Get<Chaos>() : nullptr;
  if (!a && !b) (b = SceneObject::Create("n", crowd[Random(uint32_t(crowd.size()))]))->Add<Chaos>();
  if (a) switch (Random(10)) {
      case 0:
        DestroyNow(a);
        break;
      case 1:
        Destroy(a);
        break;
      case 2:
      case 3:
        a->SetActive(!a->ActiveSelf());
        break;
      case 4:
        try {
          // a and b are drawn independently and may even be the same object, so a refused parent
          // is an expected outcome and the storm goes on.
          a->SetParent(b);
        } catch (const std::invalid_argument&) {
        }
        break;
      case 5:
        if (c) c->SetEnabled(!c->Enabled());
        break;
      case 6:
        if (c)
          DestroyNow(c);
        else
          a->Add<Chaos>();
        break;
      case 7:
        if (c) c->StopRoutines();
        break;
      default:
        // Starting on an inactive object would just be logged, so that draw is skipped. The last
        // argument picks between ending with inactivity and ending with destruction.
        if (c && a->IsActive()) c->StartRoutine(c->Wander(int(Random(9))), Component::Ends(Random(2)));
    }
}
void Storm(int frames) {
  CaughtLog quiet;
  // Declared after quiet and so destroyed before it, which means messages from the final clean-up
  // are caught too.
  App app;
  crowd.assign(60, nullptr);
  for (int i = 0; i < frames; ++i) {
    // One act from outside in every frame. While no object exists there are no hooks, and this is
    // what creates the first ones.
    Chaos::Act(0);
    app.Step(0.01);
  }
}

TEST(Scene, Life) {
  for (const Case& c : cases) {
    seen.clear();
    CaughtLog log;
    {
      App app;
      c.act(app);
      // Log entries are added after the case has run, so LOG stands last in the expected text
      // whenever the message was written.
      for (const LogEntry& entry : log.entries) See("LOG " + entry.message);
      // Compared while app still exists, so hooks run by its destruction stay out of the record.
      EXPECT_EQ(seen, c.expect) << c.name;
    }
  }
}

TEST(Scene, Placement) {
  for (const Placing& p : placings) {
    App app;
    auto parent = SceneObject::Create("p"), child = SceneObject::Create("c", parent);
    parent->SetLocalPosition({10, 0, 0});
    parent->SetLocalRotation(FromEuler({0, 90, 0}));
    parent->SetLocalScale({2, 2, 2});
    child->SetLocalPosition({0, 0, 1});
    EXPECT_EQ(p.act(parent, child), p.expect) << p.name;
  }
}

TEST(Scene, Storm) {
  for (uint32_t start = 1; start < 40; ++start) {
    // A fixed start makes a failing storm repeatable.
    seed = start;
    Storm(500);
  }
  // The 39 storms of 500 frames make at most 19500 outside acts. More than 100000 therefore proves
  // that hooks and routines did most of them.
  EXPECT_GT(acts, 100000);
}

// Rectangles that stretch or hang on an edge, under a parent that is scaled and turned.
TEST(Copies, LieWhereTheirOriginalsLie) {
  App app;
  const Ref<SceneObject> parent = SceneObject::Create("parent");
  parent->SetRect({.pivot = {.2f, 1}, .position = {7, 9}, .sizeDelta = {200, 100}});
  parent->SetLocalRotation(FromEuler({0, 0, 30}));
  parent->SetLocalScale({2, 3, 1});
  const Rect rects[] = {
      {.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {-10, -20}},
      {.anchorMin = {0, 1}, .anchorMax = {1, 1}, .pivot = {0, 1}, .position = {3, -4}, .sizeDelta = {0, 30}},
      {.anchorMin = {1, 0}, .anchorMax = {1, 0}, .pivot = {1, 0}, .position = {-5, 6}}};
  for (const Rect& rect : rects) {
    const Ref<SceneObject> original = SceneObject::Create("original", parent);
    original->SetLocalPosition({0, 0, 8});
    // Set after the local position, whose z of 8 must survive it. The comparison below covers z as
    // well.
    original->SetRect(rect);
    // A copy of a copy would show an error that adds up. late is made without the parent and must
    // take its size from it on joining: the first rectangle then gives 190 by 80 under 200 by 100.
    const Ref<SceneObject> first = Instantiate(original, parent), second = Instantiate(first, parent),
                           late = Instantiate(original);
    late->SetParent(parent);
    for (const Ref<SceneObject>& copy : {first, second, late}) {
      EXPECT_EQ(copy->LocalPosition(), original->LocalPosition());
      EXPECT_EQ(copy->Size(), original->Size());
    }
  }
}

}  // namespace
}  // namespace platform
