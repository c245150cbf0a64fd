#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

// The folder that outlives the program: saved games, preferences, downloads.
class Files {
 public:
  static void SetPersistentFolder(std::string folder);  // made when it is missing
  static const std::string& PersistentFolder();

  // Nothing when there is no such file; throws when it can't be read.
  static std::optional<std::string> Read(const std::string& path);
  // Its bytes, which are read when they are looked at: that costs nothing for a large file of which little is needed.
  // Throws when it can't be read. The file may be replaced by another one meanwhile, not written into.
  struct Mapped {
    std::shared_ptr<const void> memory;
    std::string_view bytes;
  };
  static Mapped Map(const std::string& path);
  static void Release(std::string_view mapped);  // frees the memory of a mapped file; later accesses read it anew
  // As a whole or not at all: a temporary file, flushed, takes the old one's place. Makes a missing folder. Throws when
  // it fails.
  static void Write(const std::string& path, std::string_view bytes);
  // Writes a file and keeps the previous one beside it, under PreviousOf(path).
  static void WriteKeeping(const std::string& path, std::string_view bytes);
  static std::string PreviousOf(const std::string& path) { return path + ".previous"; }
  enum class Found { Nothing, Previous, File };
  // What WriteKeeping stored: `take` gets the file's bytes and throws when they are damaged. Then, or when the file
  // can't be read or is gone, it gets those of the previous one, and a damaged file is put aside. Tells which one it
  // was; throws and leaves all as it is when none is sound.
  static Found ReadKept(const std::string& path, const std::function<void(const std::string& bytes)>& take);
  static bool ExistsKept(const std::string& path) { return Exists(path) || Exists(PreviousOf(path)); }
  // The same for a file that others write, such as a download: the text that `take` last accepted is kept as the
  // previous one. Never throws: what it can't read is told in the log.
  static Found ReadDownloaded(const std::string& path, const std::function<void(const std::string& bytes)>& take);
  // Whatever has this name is called PATH.damaged from now on, or PATH.damaged2 … : nothing is lost.
  static void PutAside(const std::string& path);
  // Tells whether a file is still the one that was read or written: whatever takes its place has another stamp.
  struct Stamp {
    uint64_t place;  // on the disk
    int64_t size, written;
    bool operator==(const Stamp&) const = default;
  };
  static std::optional<Stamp> StampOf(const std::string& path);  // nothing when there is no such file
  static bool Exists(const std::string& path);
  static void Delete(const std::string& path);  // harmless when there is none
  static void MakeFolder(const std::string& path);

  // A name from outside may become part of a path only when it is a single plain part of one.
  static bool IsPlainName(std::string_view name);
};

}  // namespace engine
