// What the floors above do when the game starts and starts again. Each adds its row from its own file, and
// the shell, which knows none of them, runs the rows of an occasion by rank:
//   static const Duty end(Occasion::ManagersEnd, 2, DestroyManager<AudioManager>);
// What drops script functions at a restart is a list of the platform: RestartStep in script/scripts.h.
#pragma once

// The ranks that are given out stand behind each occasion.
enum class Occasion {
  LauncherWakes,  // 1: the factories of the bundle database, 5: log files, 6: the start-up object
  LauncherFrame,  // the remote debugger's pump
  LauncherEnds,  // the remote debugger closes
  MonitorsStart,  // with the debugger's switch; 1: network, 2: SDK, 3: console
  RemoteDebugStarts,  // with the switch of that name: the remote log viewer
  ApplicationStarts,  // before QNApplication::IsInited; 3: the UI's logger, 5: server link, 6: audio
  // At a soft restart. 1: flip books, 2: audio, 3: graphics, 4: QNApplication, 5: Main, 6 and 7: GPU
  // animation, 8: lights, 9 to 11: server link, 12: ResourcesManager, 13: red dots, 14: SDK, 15: marching
  // armies, 16: map tiles, 17: template pools, 18: tweens, 19: map renderer, 20: UI tweeners, 21: garbage,
  // 22: the time scale
  ManagersEnd
};

class Duty {  // a static object: it stays on its list for good
 public:
  Duty(Occasion occasion, int rank, void (*run)());
  Duty(const Duty&) = delete;
  Duty& operator=(const Duty&) = delete;

  static void RunAll(Occasion occasion);  // an exception is logged and ends only its own row

 private:
  const Occasion occasion_;
  const int rank_;
  void (*const run_)();
  mutable const Duty* next_;
};

// Ends a manager that is a component, without making one just for that.
template <class Manager>
void DestroyManager() {
  if (Manager::Exists()) Manager::Instance()->DestroySelf();
}
