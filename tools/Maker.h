// What the programs share that make pictures and sounds: each makes in a folder of its own what the project's files ask
// for, and only what changed since the last time.
#pragma once
#include <fcntl.h>
#include <sys/file.h>

#include <algorithm>
#include <atomic>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iostream>
#include <iterator>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

namespace fs = std::filesystem;
using Json = nlohmann::ordered_json;

inline std::string ReadFile(const fs::path& path) {
  std::ifstream stream(path, std::ios::binary);
  if (!stream) throw std::runtime_error(path.string() + " can't be read");
  return {std::istreambuf_iterator<char>(stream), {}};
}

// Designers write them, with comments.
inline Json ReadJson(const fs::path& path) {
  try {
    return Json::parse(ReadFile(path), nullptr, true, true);
  } catch (const Json::exception& e) {
    throw std::runtime_error(path.string() + ": " + e.what());
  }
}

// Writes a file under another name first: the game may have the old one open, and a full disk must not leave a broken
// one that the next run takes for a good one.
inline void Replace(const fs::path& path, const std::function<bool(const fs::path& unfinished)>& write) {
  fs::path unfinished = path;
  unfinished += ".new";
  if (!write(unfinished)) throw std::runtime_error(path.string() + " can't be written");
  fs::rename(unfinished, path);
}

inline void WriteFile(const fs::path& path, std::string_view text) {
  Replace(path, [text](const fs::path& unfinished) {
    std::ofstream stream(unfinished, std::ios::binary);
    stream.write(text.data(), static_cast<std::streamsize>(text.size()));
    stream.close();
    return !stream.fail();
  });
}

// A hash of the maker's own code.
inline size_t makerStamp = 0;

// A hash of all sources. It includes the maker's own code, so that its changes renew everything.
inline std::string StampOf(const std::string& sources) {
  return std::to_string(std::hash<std::string>()(std::to_string(makerStamp) + sources));
}

inline void InParallel(size_t count, const std::function<void(size_t)>& job) {
  std::atomic<size_t> next = 0;
  std::vector<std::thread> threads;
  for (size_t i = 0; i < std::min<size_t>(count, std::max(1u, std::thread::hardware_concurrency())); i++) {
    threads.emplace_back([&] {
      for (size_t index; (index = next++) < count;) job(index);
    });
  }
  for (std::thread& thread : threads) thread.join();
}

// The content of all files, one behind the other.
inline std::string ReadFolder(const fs::path& folder) {
  const std::set<fs::path> files(fs::directory_iterator(folder), {});
  std::string all;
  for (const fs::path& file : files) all += ReadFile(file);
  return all;
}

// The program: `make` tells how many faults there were. `code` is the folder of its own code. All builds of a project
// share what is made, so the second one waits until the first has made it.
inline int RunMaker(int count, char** arguments, const char* code,
                    int (*make)(const fs::path& project, const fs::path& out)) {
  const std::string name = fs::path(arguments[0]).filename().string();
  if (count != 3) return std::cerr << name << " PROJECT OUT\n", 2;
  try {
    const fs::path out = arguments[2];
    fs::create_directories(out);
    if (flock(open((out / "lock").c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0666), LOCK_EX) != 0) {
      throw std::runtime_error(out.string() + " can't be locked");
    }
    makerStamp = std::hash<std::string>()(ReadFile(GAME_FOLDER "/tools/Maker.h") + ReadFolder(code));
    return make(arguments[1], out) > 0 ? 1 : 0;
  } catch (const std::exception& e) {
    std::cerr << name << ": " << e.what() << "\n";
    return 1;
  }
}
