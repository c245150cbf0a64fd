/*
 * Starts the built game as a process of its own and measures the time until its log says that it
 * takes touches. Launch forks and runs the game with its output in a pipe; Start reads that pipe,
 * stops the clock at the awaited line and ends the game. Both benches share one save folder: one
 * empties it for a new player, the other marks the tutorial as completed.
 */
#include <fcntl.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstring>
#include <filesystem>

#include "Bench.h"
#include "base/save/SavePrefix.h"
#include "engine/core/Error.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"

namespace {

const std::string kFolder = std::filesystem::temp_directory_path() / "game-start";

// The game itself, off screen, with its log in a pipe and a window of the usual size.
pid_t Launch(int log) {
  const pid_t game = fork();
  if (game != 0) return game;
  dup2(log, STDOUT_FILENO);
  dup2(log, STDERR_FILENO);
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  setenv("SDL_AUDIODRIVER", "dummy", 1);
  // `--frames` ends the game even if its start fails.
  execl(GAME_FOLDER "/build/release/game", "game", "--log", "--frames", "600", "--save", kFolder.c_str(), nullptr);
  // Reached only if execl fails. Unlike exit, it leaves out the exit handlers and buffers copied
  // from the parent.
  _exit(1);
}

double Now() {
  timespec time;
  clock_gettime(CLOCK_MONOTONIC, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Seconds until the player can touch something.
double Start() {
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) throw engine::Error("no pipe");
  const double begin = Now();
  const pid_t game = Launch(ends[1]);
  // While the parent held this end open, reading would never come to an end if the game died
  // early.
  close(ends[1]);
  FILE* log = fdopen(ends[0], "r");
  char line[4096];
  bool isReady = false;
  while (!isReady && std::fgets(line, sizeof(line), log)) isReady = std::strstr(line, "takes touches");
  const double seconds = Now() - begin;
  kill(game, SIGTERM);
  std::fclose(log);
  // Once this returns the process is gone, so the caller can change the save folder.
  waitpid(game, nullptr, 0);
  if (!isReady) throw engine::Error("the game doesn't start");
  return seconds;
}

const Bench known("start", "s, from the program's start to a home that takes touches", 1.5, [] {
  // This start isn't timed: it leaves the preferences that are then edited.
  Start();
  engine::Json preferences = engine::Json::Parse(*engine::Files::Read(kFolder + "/preferences.json"));
  preferences.Set(SavePrefix::tutorialCompleted, 1);
  engine::Files::Write(kFolder + "/preferences.json", preferences.ToText());
  return Start();
});
const Bench unknown("start-new", "s, the same for a new player, to his first run", 2, [] {
  std::filesystem::remove_all(kFolder);
  return Start();
});

}  // namespace
