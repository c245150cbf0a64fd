#pragma once
#include <string>

namespace engine {

// Keeps a folder for this program. The system gives it back however the program ends.
class FolderLock {
 public:
  FolderLock() = default;
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;
  FolderLock& operator=(const FolderLock&) = delete;

  // Locks the folder by a file in it. False while another program has it; true where nothing can be written.
  bool Take(const std::string& path);

 private:
  int file = -1;
};

}  // namespace engine
