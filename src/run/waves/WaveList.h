#pragma once
#include "player/config/StageData.h"

// What a wave is depends on its number alone, on every stage: a small or large crowd, a horde, elites, a boss.
struct WaveRole {
  engine::List<int> at;  // numbers of the waves that have this role, from 0
  ChapterWaveData wave;  // without its enemies, which each stage names itself
  RECORD(WaveRole, at, wave)
};

// The enemies of all waves from one number on, up to the next band.
struct WaveBand {
  int from = 0;
  engine::Map<std::string, int> enemies;             // how many of each kind in assets/enemies/kinds
  float healthMultiplier = 0, damageMultiplier = 0;  // count for hordes and elites, too
  std::string horde;                                 // how common enemies come: a name in `hordes`
  float duration = 0;                                // seconds of its usual waves; 0: as their role says
  RECORD(WaveBand, from, enemies, healthMultiplier, damageMultiplier, horde, duration)
};

struct WaveRoles {
  engine::List<WaveRole> roles;
  engine::Map<std::string, HordeData> hordes;     // ways to come, by name
  engine::Map<std::string, engine::Json> events;  // fields of ChapterWaveData to change, by the event's name
  RECORD(WaveRoles, roles, hordes, events)
};

// The enemies that come on one or several stages. For a stage with a cast of its own the list is the measure: how many
// come, and how much health and damage they have together.
struct WaveList {
  engine::AssetRef rolesRef;
  engine::List<WaveBand> bands;

  void OnLoaded();
  ChapterWaveData Make(int number, const StageData& stage) const;
  // Whether a wave's enemies with this index are guests: no factor changes their number.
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
