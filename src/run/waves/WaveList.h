#pragma once
#include "player/config/StageData.h"

// What a wave is depends on its number alone, on every stage: where the crowds rise and fall, hordes, elites, bosses.
struct WaveRole {
  engine::List<int> at;  // numbers of waves, from 0
  ChapterWaveData wave;  // without its enemies, whom the stage names
  RECORD(WaveRole, at, wave)
};

// The enemies of the waves from one number on, up to the next band.
struct WaveBand {
  int from = 0;
  engine::Map<std::string, int> enemies;             // how many of each kind below enemies/kinds
  float healthMultiplier = 0, damageMultiplier = 0;  // also of hordes and elites
  std::string horde;                                 // how the usual ones come, as in ChapterWaveData
  RECORD(WaveBand, from, enemies, healthMultiplier, damageMultiplier, horde)
};

struct WaveRoles {
  engine::List<WaveRole> roles;
  engine::Map<std::string, HordeData> hordes;     // by their names
  engine::Map<std::string, engine::Json> events;  // events by their names: fields of ChapterWaveData
  RECORD(WaveRoles, roles, hordes, events)
};

// The enemies that come on a stage, or on several of them. For a stage with a cast of its own it is the measure: how
// many come, and what they bear and deal together.
struct WaveList {
  engine::AssetRef rolesRef;
  engine::List<WaveBand> bands;

  void OnLoaded();
  ChapterWaveData Make(int number, const StageData& stage) const;
  // Whether that one of a wave's kinds is a guest: no factor changes the number of these.
  static bool IsGuest(const StageData& stage, int wave, int kind);
  RECORD(WaveList, rolesRef, bands)

 private:
  const WaveBand& BandAt(int number) const;
  static void AddCrowd(ChapterWaveData& wave, const WaveBand& band, const engine::Map<std::string, float>* shares,
                       const StageData& stage);
  void AddHorde(ChapterWaveData& wave, const StageData& stage) const;
  static void MixHorde(ChapterWaveData& wave, const StageData& stage);
  void AddSpecial(ChapterWaveData& wave, int part, const StageData& stage) const;
  std::shared_ptr<const WaveRoles> roles;
};
