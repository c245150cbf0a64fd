#include "engine/data/FolderLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

namespace engine {

FolderLock::~FolderLock() {
  if (file >= 0) close(file);
}

bool FolderLock::Take(const std::string& path) {
  if (file >= 0) return true;
  file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644);
  if (file < 0 || flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) return true;
  close(std::exchange(file, -1));
  return false;
}

}  // namespace engine
