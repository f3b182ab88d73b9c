// A small file that is saved again and again while the game goes on: a worker writes and flushes it. A save
// that the next one overtakes before it has begun is left out.
//   flags.Save(path, bytes);
//   flags.Await();  // before anything that a late save would undo
#pragma once

#include <memory>
#include <string>

namespace platform {

class BackgroundFile {
 public:
  BackgroundFile();
  ~BackgroundFile() { Await(); }
  BackgroundFile(const BackgroundFile&) = delete;
  BackgroundFile& operator=(const BackgroundFile&) = delete;

  void Save(std::string path, std::string bytes) const;  // always of the same file; a failure is logged
  void Await() const;  // until nothing is left to be saved

 private:
  struct Saves;
  const std::shared_ptr<Saves> saves_;
};

}  // namespace platform
