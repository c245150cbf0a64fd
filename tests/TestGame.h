#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <optional>
#include <string>

#include "engine/core/Log.h"
#include "engine/core/Math.h"

// The engine without a window, a display or a sound device, in a temporary folder, with the game's own assets. Frames
// are stepped by hand, clock and random numbers start the same, and background work is waited for. Everything is reset
// in the end. What it logs is told only when the test fails: many provoke errors.
class TestGame : public testing::Test {
 public:
  static void TellLog();  // of the test that runs, when it ends the program

 protected:
  TestGame();
  ~TestGame() override;

  void Restart();  // like the program: only files are left

  static void Step(int frames = 1, double delta = 0.02);
  static void StepSeconds(double seconds, double delta = 0.02);
  static void Press(engine::Vec2 place, int64_t finger = 0);  // each call takes a frame
  static void Move(engine::Vec2 place, int64_t finger = 0);
  static void Release(engine::Vec2 place, int64_t finger = 0);
  static void Tap(engine::Vec2 place);

  // Makes the folder's files the only assets there are.
  void WriteAsset(const std::string& path, const std::string& text);
  void CopyAssets();  // copies the game's assets, so that a test can add some
  // Changes a text in an asset that CopyAssets has copied.
  void ChangeAsset(const std::string& path, const std::string& from, const std::string& to);
  std::string Folder() const { return folder.string(); }

 private:
  void Begin();

  std::optional<engine::Log::Capture> log{std::in_place};
  std::filesystem::path folder;
  bool hasOwnAssets = false;
};
