#include "engine/core/Random.h"

#include "engine/core/Static.h"

namespace engine {

RandomGenerator::RandomGenerator(int seed) {
  uint32_t mixed = static_cast<uint32_t>(seed);
  for (uint32_t& each : state) {
    mixed += 0x9E3779B9u;
    uint32_t value = mixed;
    value = (value ^ (value >> 16)) * 0x85EBCA6Bu;
    value = (value ^ (value >> 13)) * 0xC2B2AE35u;
    each = value ^ (value >> 16);
  }
  if (state == State{}) state[0] = 1;
}

uint32_t RandomGenerator::Next() {
  uint32_t value = state[3];
  value ^= value << 11;
  value ^= value >> 8;
  state = {value ^ state[0] ^ (state[0] >> 19), state[0], state[1], state[2]};
  return state[0];
}

int RandomGenerator::Range(int from, int below) {
  const uint32_t draw = Next();
  if (below <= from) return from;
  const uint64_t width = static_cast<uint64_t>(static_cast<int64_t>(below) - from);
  return static_cast<int>(from + static_cast<int64_t>(draw * width >> 32));
}

float RandomGenerator::Range(float from, float to) {
  constexpr uint32_t kMost = (1u << 23) - 1;
  const float part = static_cast<float>(Next() >> 9) / static_cast<float>(kMost);
  return part == 1 ? to : from + (to - from) * part;
}

RandomGenerator& Random::Get() {
  static Static<RandomGenerator> generator;
  return *generator;
}

uint32_t HashText(std::string_view text) {
  uint32_t hash = 2166136261u;
  for (const char c : text) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619u;
  return hash;
}

}  // namespace engine
