#pragma once
#include <string>

#include "engine/core/Math.h"
#include "engine/data/Enum.h"
#include "engine/data/Record.h"

// How a boss does what it can, as its kind in assets/enemies/kinds says: the numbers of each attack and skill. All
// of it grows with the boss's anger.
//
// Two numbers are the least and the most. `damage` is a part of the boss's own, `speed` units a second, all times are
// seconds. What begins with 0 and says what that means may be left out (`BossCheck`).

// Shots in all directions.
struct RingValues {
  int shots = 0;
  float size = 0;
  engine::Vec2 speed{0};
  float lifetime = 0;    // until they end; 0: they fly on
  float opening = 0;     // degrees of it that stay free, others in each ring; 0: it has no gap
  float around = 0;      // so far around the hero they begin, and close in on him; 0: they come from the boss
  bool bounces = false;  // back from the walls of the cage
  double damage = 0;
  RECORD(RingValues, shots, size, speed, lifetime, opening, around, bounces, damage)
};

// ---- Basic attacks

struct MinigunValues {
  float cooldown = 0, size = 0, speed = 0;
  float jitter = 0;  // 1: up to 45 degrees to either side
  double damage = 0;
  RECORD(MinigunValues, cooldown, size, speed, jitter, damage)
};

struct ShotgunValues {
  float cooldown = 0;
  engine::IVec2 shots{0};
  engine::Vec2 size{0}, speed{0};
  float aimedSpeed = 0;  // shots of that speed would meet a hero who walks on
  float jitter = 0;
  float lifetime = 0;  // until they end; 0: they fly on
  double damage = 0;
  RECORD(ShotgunValues, cooldown, shots, size, speed, aimedSpeed, jitter, lifetime, damage)
};

struct BouncerValues {
  int shots = 0;  // that are there at any time
  float size = 0;
  engine::Vec2 speed{0};
  double damage = 0;
  RECORD(BouncerValues, shots, size, speed, damage)
};

struct ChaserValues {
  float cooldown = 0;
  int shots = 0;
  float gap = 0;  // from one to the next
  float size = 0, firstSpeed = 0, speed = 0;
  float slowing = 0;              // units a second, each second, from one speed to the other
  engine::Vec2 followSeconds{0};  // then they fly straight on
  double damage = 0;
  RECORD(ChaserValues, cooldown, shots, gap, size, firstSpeed, speed, slowing, followSeconds, damage)
};

// ---- Skills

// `pace` is how fast the boss walks meanwhile, as a part of its `baseMovementSpeed`: 0.018 when it does nothing
// special.

struct SkillValues {
  std::string sound;  // the event that is heard when the player is warned
  int times = 0;      // in a row, without a pause; 0: once
  RECORD(SkillValues, sound, times)
};

struct LaserValues : SkillValues {
  float pace = 0;
  float warning = 0, seconds = 0;
  float turn = 0;   // degrees a second
  int beams = 0;    // like the spokes of a wheel; 0: one
  float swing = 0;  // so long they go one way, and then as long back; the first towards the hero. 0: always on
  double damage = 0;
  RECORD_OF(LaserValues, SkillValues, pace, warning, seconds, turn, beams, swing, damage)
};

ENUM(BombsAround, CAGE, BOSS, HERO);

struct BombsValues : SkillValues {
  float pace = 0;
  float warning = 0, size = 0;
  double damage = 0;
  BombsAround around = BombsAround::CAGE;  // what is their middle. Around the cage's, as without it, they lie scattered
  engine::List<engine::IVec2> rings;       // how many lie in each, and how far from the middle
  RECORD_OF(BombsValues, SkillValues, pace, warning, size, damage, around, rings)
};

struct MovingZonesValues : SkillValues {
  float pace = 0;
  float seconds = 0;
  int zones = 0;
  float size = 0, speed = 0;
  double damage = 0;
  RECORD_OF(MovingZonesValues, SkillValues, pace, seconds, zones, size, speed, damage)
};

struct SwarmValues : SkillValues {
  float pace = 0;
  float seconds = 0;  // until the boss goes on
  int flocks = 0;
  float speed = 0;
  double damage = 0;
  RECORD_OF(SwarmValues, SkillValues, pace, seconds, flocks, speed, damage)
};

// One that strikes several times.
struct VolleyValues : SkillValues {
  int volleys = 0;
  float gap = 0;  // before each, more than a third of a second: in the last one the boss leans back and is heard
  RECORD_OF(VolleyValues, SkillValues, volleys, gap)
};

struct CircularProjectilesValues : VolleyValues {
  float pace = 0;
  RingValues ring;
  RECORD_OF(CircularProjectilesValues, VolleyValues, pace, ring)
};

struct SplittingProjectilesValues : VolleyValues {
  float pace = 0;
  int shots = 0;
  float size = 0, speed = 0;
  double damage = 0;
  int pieces = 0;       // of each shot; they share its damage
  float angle = 0;      // degrees between them
  float pieceSize = 0;  // a part of the shot's
  float pieceSeconds = 0;
  RECORD_OF(SplittingProjectilesValues, VolleyValues, pace, shots, size, speed, damage, pieces, angle, pieceSize,
            pieceSeconds)
};

// Bombs that a boss loses on its way.
struct TrailValues {
  float size = 0;  // also how far one lies from the next; 0: there are none
  double damage = 0;
  RECORD(TrailValues, size, damage)
};

struct ChargeValues : SkillValues {
  float aim = 0, hold = 0;  // the boss turns with the hero, then no longer
  float speed = 0;
  TrailValues trail;
  RingValues ring;  // where the boss crashes
  RECORD_OF(ChargeValues, SkillValues, aim, hold, speed, trail, ring)
};

struct SmashValues : SkillValues {
  float hang = 0;   // in the air
  RingValues ring;  // where the boss lands
  RECORD_OF(SmashValues, SkillValues, hang, ring)
};

// Each is called like its `BasicAttack` or `EnemySkill`. Those that a boss hasn't stay empty.
struct BossValues {
  MinigunValues minigun;
  ShotgunValues shotgun;
  BouncerValues bouncer;
  ChaserValues chaser;
  LaserValues laser;
  BombsValues bombs;
  ChargeValues charge;
  CircularProjectilesValues circularProjectiles;
  SplittingProjectilesValues splittingProjectiles;
  SmashValues smash;
  MovingZonesValues movingZones;
  SwarmValues swarm;
  RECORD(BossValues, minigun, shotgun, bouncer, chaser, laser, bombs, charge, circularProjectiles, splittingProjectiles,
         smash, movingZones, swarm)
};
