#pragma once
#include <array>
#include <cstdint>
#include <string_view>

namespace engine {

// Random numbers from a seed. The algorithm must never change: stored seeds have to give the same numbers for ever.
class RandomGenerator {
 public:
  using State = std::array<uint32_t, 4>;

  explicit RandomGenerator(int seed = 0);
  uint32_t Next();
  int Range(int from, int below);     // `from` when the range is empty; always draws one number
  float Range(float from, float to);  // both ends included
  float Value() { return Range(0.0f, 1.0f); }
  State state;
};

// The game's one generator. Number and order of draws matter: reproducible rolls depend on them.
class Random {
 public:
  static int Range(int from, int below) { return Get().Range(from, below); }
  static float Range(float from, float to) { return Get().Range(from, to); }
  static float Value() { return Get().Value(); }
  static void Seed(int seed) { Get() = RandomGenerator(seed); }
  static RandomGenerator::State State() { return Get().state; }
  static void SetState(const RandomGenerator::State& value) { Get().state = value; }

  // Draws from a seed of its own until it ends; then the game's state is as it was.
  class Scope {
   public:
    explicit Scope(int seed) : before(State()) { Seed(seed); }
    ~Scope() { SetState(before); }
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

   private:
    RandomGenerator::State before;
  };

 private:
  static RandomGenerator& Get();
};

// A hash that is the same in every run of the program.
uint32_t HashText(std::string_view text);

}  // namespace engine
