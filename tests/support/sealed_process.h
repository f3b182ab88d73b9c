// Runs a body that may crash, hang or try anything, in a process of its own that can do the machine no harm:
// it works in a temporary folder, has no network, and can remove no file. Linux only; not for programs with
// other threads.
#pragma once

#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/fsuid.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <sys/time.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "base/files.h"
#include "base/temporary_folder.h"

class SealedProcess {
 public:
  SealedProcess()
      : diary_(static_cast<Diary*>(
            mmap(nullptr, sizeof(Diary), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))) {}
  ~SealedProcess() { munmap(diary_, sizeof(Diary)); }
  SealedProcess(const SealedProcess&) = delete;

  void Start(const std::function<void()>& body) {
    folder_.emplace();
    Begin("A sealed process");
    diary_->ended = false;
    std::fflush(nullptr);
    child_ = fork();
    if (!child_) RunSealed(folder_->Path(), body);
  }

  // Waits for the process. Returns "" when none was started or its body returned, else how it ended and its
  // last steps.
  std::string Finish() {
    if (!child_) return "";
    int status = 0;
    waitpid(std::exchange(child_, 0), &status, 0);
    folder_.reset();
    return diary_->ended
               ? ""
               : diary_->subject + (" " + Fate(status)) + " in the last of these steps:\n" + LastSteps();
  }

  // Returns an idle process; if all are busy, waits for one to end.
  static SealedProcess& FirstIdle(std::span<SealedProcess> all) {
    for (SealedProcess& process : all)
      if (!process.child_) return process;
    siginfo_t ended{};
    waitid(P_ALL, 0, &ended, WEXITED | WNOWAIT);
    for (SealedProcess& process : all)
      if (process.child_ == ended.si_pid) return process;
    return all.front();
  }

  // Called by the body: names the subject of the next steps, for the report.
  void Begin(std::string_view subject) {
    std::snprintf(diary_->subject, sizeof diary_->subject, "%.*s", int(subject.size()), subject.data());
    diary_->count = 0;
  }
  // Called by the body before each step, which gets its own time limit.
  void Step(std::string_view what) {
    std::snprintf(diary_->steps[diary_->count++ % kKeptSteps], sizeof *diary_->steps, "%.*s",
                  int(what.size()), what.data());
    const itimerval work{.it_value = {.tv_sec = kSanitized ? 30 : 5}};
    setitimer(ITIMER_PROF, &work, nullptr);
    alarm(120);
  }
  void CountSuccess() { ++diary_->successes; }
  int Successes() const { return diary_->successes; }  // in all runs

 private:
  static constexpr bool kSanitized = __has_feature(address_sanitizer);
  static constexpr int kKeptSteps = 12;
  struct Diary {
    char subject[200], steps[kKeptSteps][1000];
    int count, successes;
    bool ended;
  };

  [[noreturn]] void RunSealed(const std::string& folder, const std::function<void()>& body) noexcept {
    Step("(sealing)");
    platform::Folders& folders = platform::GetFolders();
    folders = {std::filesystem::absolute(folders.packaged), folder + "/persistent", folder + "/data",
               folder + "/temporary"};
    std::filesystem::current_path(folder);
    std::filesystem::permissions(folder, std::filesystem::perms::all);
    if (geteuid() == 0) setfsuid(65534);  // nobody
    const rlimit noDump{0, 0}, memory{2u << 30, 2u << 30};
    setrlimit(RLIMIT_CORE, &noDump);
    if (!kSanitized) setrlimit(RLIMIT_DATA, &memory);
    if (!RefuseHarmfulCalls()) _exit(1);
    body();
    diary_->ended = true;
    _exit(0);
  }

  static bool RefuseHarmfulCalls() {
    constexpr unsigned kRefused[] = {SYS_socket, SYS_kill,  SYS_unlinkat, SYS_renameat, SYS_renameat2,
#ifdef SYS_unlink
                                     SYS_unlink, SYS_rmdir, SYS_rename
#endif
    };
    std::vector<sock_filter> filter{BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr))};
    for (const unsigned call : kRefused) {
      filter.push_back(BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, call, 0, 1));
      filter.push_back(BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EACCES));
    }
    filter.push_back(BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW));
    const sock_fprog program{static_cast<unsigned short>(filter.size()), filter.data()};
    return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 &&
           prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) == 0;
  }

  static std::string Fate(int status) {
    if (!WIFSIGNALED(status)) return "ended with code " + std::to_string(WEXITSTATUS(status));
    const int signal = WTERMSIG(status);
    return signal == SIGPROF || signal == SIGALRM ? "hung"
                                                  : std::string("crashed (") + strsignal(signal) + ")";
  }
  std::string LastSteps() const {
    std::string text;
    for (int i = std::max(diary_->count - kKeptSteps, 0); i < diary_->count; ++i)
      text += std::string("  ") + diary_->steps[i % kKeptSteps] + "\n";
    return text;
  }

  Diary* const diary_;
  std::optional<TemporaryFolder> folder_;
  pid_t child_ = 0;
};
