#pragma once
#include <gtest/gtest.h>
#include <stdlib.h>

#include <array>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>

// Runs a program of tools/ in a small project made for the test.
class MakerTest : public testing::Test {
 protected:
  explicit MakerTest(const char* program) : program(program) {
    char name[] = "/tmp/makerXXXXXX";
    folder = mkdtemp(name);
  }
  ~MakerTest() override { std::filesystem::remove_all(folder); }

  void Write(const std::string& file, const std::string& text) const {
    std::filesystem::create_directories((folder / file).parent_path());
    std::ofstream(folder / file) << text;
  }
  // Runs the program and returns its errors, which must match its exit code. `before` is put before the command.
  std::string Make(const std::string& before = "") const {
    const std::string command = before + program + " " + folder.string() + " " + Out().string() + " 2>&1";
    FILE* const output = popen(command.c_str(), "r");
    std::string text;
    for (std::array<char, 256> part; fgets(part.data(), part.size(), output);) text += part.data();
    EXPECT_EQ(pclose(output) != 0, !text.empty()) << text;
    return text;
  }
  std::filesystem::path Out() const { return folder / "out"; }

 private:
  std::string program;
  std::filesystem::path folder;
};
