/*
 * Reads, maps and replaces files so that an interrupted write leaves the old content in place. New
 * bytes go to a second file, are flushed, and take over the name by a rename. WriteKeeping also
 * keeps the former file under the name from PreviousOf, and ReadKept and ReadDownloaded fall back
 * on it when the caller's function throws an Error for the first one. Failed system calls mostly
 * end in Fail, which separates a shortage in the process from trouble with the file.
 */
#include "engine/data/Files.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <system_error>

#include "engine/core/Error.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Static.h"

namespace engine {
namespace {

Static<std::string> folder;

[[noreturn]] void Fail(const char* what, const std::string& path) {
  // Copied first, as building the text may change errno.
  const int error = errno;
  const std::string text = std::string("can't ") + what + " " + path;
  // The program lacks something just now, which tells nothing of the file: never taken for damage.
  if (error == EMFILE || error == ENFILE || error == ENOMEM)
    throw std::system_error(error, std::system_category(), text);
  throw Error(text + ": " + std::strerror(error));
}

// Owns the descriptor and closes it once, hence no copies. Opening may fail without a throw: ask
// IsOpen before anything else. The path serves the messages.
class OpenFile {
 public:
  OpenFile(const std::string& path, int flags) : path(path), file(open(path.c_str(), flags | O_CLOEXEC, 0644)) {}
  ~OpenFile() {
    if (file >= 0) close(file);
  }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;

  bool IsOpen() const { return file >= 0; }
  void WriteAll(std::string_view bytes) {
    while (!bytes.empty()) {
      // One call may take only a part of the bytes, or be interrupted by a signal before any; the
      // loop goes on with what is left.
      const ssize_t count = write(file, bytes.data(), bytes.size());
      if (count < 0 && errno == EINTR) continue;
      if (count <= 0) Fail("write", path);
      bytes.remove_prefix(static_cast<size_t>(count));
    }
  }
  std::string ReadAll() {
    std::string bytes;
    struct stat info{};
    if (fstat(file, &info) == 0) bytes.reserve(static_cast<size_t>(info.st_size));  // in one piece: a file may be large
    char buffer[65536];
    for (;;) {
      // The size above is merely a hint for the memory. Reading goes on until a count of 0, so a
      // file that has grown meanwhile is read to its end.
      const ssize_t count = read(file, buffer, sizeof(buffer));
      if (count < 0 && errno == EINTR) continue;
      if (count < 0) Fail("read", path);
      if (count == 0) return bytes;
      bytes.append(buffer, static_cast<size_t>(count));
    }
  }
  void Flush() {
    if (!TryFlush()) Fail("store", path);
  }
  bool TryFlush() { return fsync(file) == 0; }

 private:
  std::string path;
  int file;
};

std::string FolderOf(const std::string& path) {
  const size_t end = path.rfind('/');
  // The slash is kept, so that "/a" gives "/" and not an empty path.
  return end == std::string::npos ? "." : path.substr(0, end + 1);
}

void WriteNew(const std::string& path, std::string_view bytes) {
  if (!Files::Exists(FolderOf(path))) Files::MakeFolder(FolderOf(path));
  // Truncates what an interrupted write may have left under this name.
  OpenFile file(path, O_WRONLY | O_CREAT | O_TRUNC);
  if (!file.IsOpen()) Fail("write", path);
  file.WriteAll(bytes);
  // Must happen before the caller renames the file; otherwise the new name could survive a power
  // cut without its bytes.
  file.Flush();
}

void Rename(const std::string& from, const std::string& to) {
  if (rename(from.c_str(), to.c_str()) != 0) Fail("replace", to);
}

// The names in a folder are written later than its files, unless asked for. Some file systems can't: no harm.
void FlushNames(const std::string& path) {
  OpenFile folder(FolderOf(path), O_RDONLY | O_DIRECTORY);
  if (folder.IsOpen()) folder.TryFlush();
}

// The file if it is sound, otherwise the previous one. Faults are added to `faults`.
Files::Found TakeSound(const std::string& path, const std::function<void(const std::string&)>& take,
                       std::string& faults) {
  // A missing file is no fault and is just skipped. The function may run twice, so what it took
  // from a damaged file must not disturb the second run. Only Error is caught: the
  // std::system_error that Fail throws for a shortage goes on to the caller.
  for (const std::string& file : {path, Files::PreviousOf(path)}) {
    try {
      const std::optional<std::string> bytes = Files::Read(file);
      if (!bytes) continue;
      take(*bytes);
      return file == path ? Files::Found::File : Files::Found::Previous;
    } catch (const Error& e) {
      faults += (faults.empty() ? "" : "; ") + file + " is damaged: " + e.what();
    }
  }
  return Files::Found::Nothing;
}

}  // namespace

void Files::SetPersistentFolder(std::string value) {
  Guarded("the persistent folder", [&value] { MakeFolder(value); });  // without it the game can't save, but be played
  folder = std::move(value);
}
const std::string& Files::PersistentFolder() {
  if (folder->empty()) throw Error("the persistent folder is not set yet");
  return *folder;
}

std::optional<std::string> Files::Read(const std::string& path) {
  OpenFile file(path, O_RDONLY);
  if (file.IsOpen()) return file.ReadAll();
  // errno is still that of open. A missing file, or a path that leads through something that is no
  // folder, gives an empty result; other failures throw.
  if (errno != ENOENT && errno != ENOTDIR) Fail("read", path);
  return {};
}

Files::Mapped Files::Map(const std::string& path) {
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  struct stat status{};
  // An empty file counts as unreadable, since mmap refuses a length of 0.
  const bool isReadable = file >= 0 && fstat(file, &status) == 0 && status.st_size > 0;
  const size_t size = isReadable ? static_cast<size_t>(status.st_size) : 0;
  void* const start = isReadable ? mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0) : MAP_FAILED;
  // The mapping stays valid without the descriptor.
  if (file >= 0) close(file);
  if (start == MAP_FAILED) throw Error(path + " can't be read");
  madvise(start, size, MADV_WILLNEED);  // so that no frame waits for the disk later
  // The size goes along because munmap needs it. The view is good only while the mapping is held.
  return {{start, [size](const void* memory) { munmap(const_cast<void*>(memory), size); }},
          {static_cast<const char*>(start), size}};
}

void Files::Release(std::string_view mapped) {
  // Gives the memory back but keeps the mapping: the next access reads the pages from the file
  // again. The view must start at a page boundary, as that of Map does.
  madvise(const_cast<char*>(mapped.data()), mapped.size(), MADV_DONTNEED);
}

void Files::Write(const std::string& path, std::string_view bytes) {
  // In the same folder and so on the same file system, which rename requires.
  const std::string fresh = path + ".new";
  WriteNew(fresh, bytes);
  Rename(fresh, path);
  FlushNames(path);
}

void Files::WriteKeeping(const std::string& path, std::string_view bytes) {
  const std::string fresh = path + ".new", kept = path + ".kept";
  WriteNew(fresh, bytes);
  // A second name for the old file: at no moment there is none under `path`.
  unlink(kept.c_str());
  // link fails if the name exists, hence the unlink before. A leftover is possible: rename does
  // nothing when both names already belong to the same file.
  if (link(path.c_str(), kept.c_str()) == 0) {
    // Replaces the previous file in one step, so there is a whole one at any moment.
    Rename(kept, PreviousOf(path));
  } else if (errno != ENOENT) {  // a file system without links
    if (const std::optional<std::string> old = Read(path)) Write(PreviousOf(path), *old);
  }
  // Comes last: until here the old content is still under its own name, whatever fails above.
  Rename(fresh, path);
  FlushNames(path);
}

Files::Found Files::ReadKept(const std::string& path, const std::function<void(const std::string&)>& take) {
  std::string faults;
  const Found found = TakeSound(path, take, faults);
  if (found == Found::Previous) {
    Log::Error("{}; the previous one is used", faults.empty() ? path + " is gone" : faults);
    // Without this the next WriteKeeping would put the damaged file in the place of the good
    // previous one. With the name free, link finds nothing and the previous file stays.
    Guarded("putting a damaged file aside", [&path] { PutAside(path); });
  }
  // Two missing files are a normal result; a damaged one without a sound substitute is an error,
  // and the files stay where they are.
  if (found == Found::Nothing && !faults.empty()) throw Error(faults);
  return found;
}

void Files::PutAside(const std::string& path) {
  if (!Exists(path)) return;
  std::string aside = path + ".damaged";
  // Looks for a free name, .damaged, .damaged2, .damaged3, because rename would replace an earlier
  // one.
  for (int i = 2; Exists(aside); i++) aside = path + ".damaged" + std::to_string(i);
  Rename(path, aside);
}

Files::Found Files::ReadDownloaded(const std::string& path, const std::function<void(const std::string&)>& take) {
  std::string faults;
  std::string bytes;
  // The bytes are kept only after the function has accepted them, so the copy below is made from
  // sound content.
  const auto takeAndKeep = [&](const std::string& text) { take(text), bytes = text; };
  Found found = Found::Nothing;
  Guarded(path, [&] { found = TakeSound(path, takeAndKeep, faults); });
  if (!faults.empty()) Log::Error("{}", faults);
  if (found == Found::File) {
    Guarded("keeping a copy", [&] {
      // Compared first, so that an unchanged file costs no write.
      if (Read(PreviousOf(path)) != bytes) Write(PreviousOf(path), bytes);
    });
  }
  return found;
}

std::optional<Files::Stamp> Files::StampOf(const std::string& path) {
  struct stat info{};
  if (stat(path.c_str(), &info) != 0) return {};
  // Write puts a new file in place of the old one, so the inode helps to notice a change even when
  // size and time agree.
  return Stamp{info.st_ino, info.st_size, info.st_mtim.tv_sec * 1'000'000'000LL + info.st_mtim.tv_nsec};
}

// True for folders as well, on which WriteNew relies.
bool Files::Exists(const std::string& path) { return access(path.c_str(), F_OK) == 0; }

void Files::Delete(const std::string& path) {
  // A file that is already gone counts as deleted.
  if (unlink(path.c_str()) != 0 && errno != ENOENT) Fail("delete", path);
}

void Files::MakeFolder(const std::string& path) {
  std::error_code error;
  std::filesystem::create_directories(path, error);
  if (error) throw Error("can't make the folder " + path + ": " + error.message());
}

bool Files::IsPlainName(std::string_view name) {
  // The length of 3 is given because the last of the characters is a zero, at which the literal
  // would otherwise end.
  return !name.empty() && name != "." && name != ".." && name.find_first_of(std::string_view("/\\\0", 3)) == name.npos;
}

}  // namespace engine
