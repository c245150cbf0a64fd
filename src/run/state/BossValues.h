#pragma once
#include <string>

#include "engine/core/Math.h"
#include "engine/data/Enum.h"
#include "engine/data/Record.h"

// The numbers of each attack and skill of a boss, as its file in assets/enemies/kinds has them. All of them grow with
// the boss's anger.
//
// Of two numbers the first is the least, the second the most. `damage` is a part of the boss's own, `speed` is in units
// a second, times are in seconds. Values whose comments explain a 0 may be left out (`BossCheck`).

// Shots that fly in all directions.
struct RingValues {
  int shots = 0;
  float size = 0;
  engine::Vec2 speed{0};
  float lifetime = 0;    // seconds until the shots end; 0: they fly on
  float opening = 0;     // degrees of the ring without shots, elsewhere in each ring; 0: no gap
  float around = 0;      // shots begin so far around the hero and close in on him; 0: they come from the boss
  bool bounces = false;  // shots come back from the walls of the cage
  double damage = 0;
  RECORD(RingValues, shots, size, speed, lifetime, opening, around, bounces, damage)
};

// ---- Basic attacks

struct MinigunValues {
  float cooldown = 0, size = 0, speed = 0;
  float jitter = 0;  // how far shots miss: 1 is up to 45 degrees to either side
  double damage = 0;
  RECORD(MinigunValues, cooldown, size, speed, jitter, damage)
};

struct ShotgunValues {
  float cooldown = 0;
  engine::IVec2 shots{0};
  engine::Vec2 size{0}, speed{0};
  float aimedSpeed = 0;  // the boss aims ahead of a walking hero as if its shots flew at this speed
  float jitter = 0;
  float lifetime = 0;  // seconds until the shots end; 0: they fly on
  double damage = 0;
  RECORD(ShotgunValues, cooldown, shots, size, speed, aimedSpeed, jitter, lifetime, damage)
};

struct BouncerValues {
  int shots = 0;  // how many shots are in the cage at any time
  float size = 0;
  engine::Vec2 speed{0};
  double damage = 0;
  RECORD(BouncerValues, shots, size, speed, damage)
};

struct ChaserValues {
  float cooldown = 0;
  int shots = 0;
  float gap = 0;  // seconds from one shot to the next
  float size = 0, firstSpeed = 0, speed = 0;
  float slowing = 0;              // how fast shots go from `firstSpeed` to `speed`: units a second, each second
  engine::Vec2 followSeconds{0};  // how long shots follow the hero before they fly straight on
  double damage = 0;
  RECORD(ChaserValues, cooldown, shots, gap, size, firstSpeed, speed, slowing, followSeconds, damage)
};

// ---- Skills

// `pace` is how fast the boss walks meanwhile, as a part of its `baseMovementSpeed`: 0.018 when it does nothing
// special.

struct SkillValues {
  std::string sound;  // the event that is heard when the player is warned
  int times = 0;      // how often the boss uses the skill in a row; 0: once
  RECORD(SkillValues, sound, times)
};

struct LaserValues : SkillValues {
  float pace = 0;
  float warning = 0, seconds = 0;
  float turn = 0;   // degrees a second that the beams turn
  int beams = 0;    // how many, like the spokes of a wheel; 0: one
  float swing = 0;  // seconds until the beams turn back; they begin towards the hero. 0: they always turn one way
  double damage = 0;
  RECORD_OF(LaserValues, SkillValues, pace, warning, seconds, turn, beams, swing, damage)
};

ENUM(BombsAround, CAGE, BOSS, HERO);

struct BombsValues : SkillValues {
  float pace = 0;
  float warning = 0, size = 0;
  double damage = 0;
  BombsAround around = BombsAround::CAGE;  // what the rings of bombs surround; CAGE also scatters them
  engine::List<engine::IVec2> rings;       // for each ring: how many bombs, and how far from the middle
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
  float seconds = 0;  // seconds until the boss uses its next skill
  int flocks = 0;
  float speed = 0;
  double damage = 0;
  RECORD_OF(SwarmValues, SkillValues, pace, seconds, flocks, speed, damage)
};

// A skill that strikes several times.
struct VolleyValues : SkillValues {
  int volleys = 0;
  float gap = 0;  // seconds before each volley; more than 0.33, in which the boss leans back and is heard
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
  int pieces = 0;       // how many a shot splits into; they share its damage
  float angle = 0;      // degrees from one piece to the next
  float pieceSize = 0;  // as a part of the whole shot's size
  float pieceSeconds = 0;
  RECORD_OF(SplittingProjectilesValues, VolleyValues, pace, shots, size, speed, damage, pieces, angle, pieceSize,
            pieceSeconds)
};

// Bombs that a charging boss drops on its way.
struct TrailValues {
  float size = 0;  // of a bomb, and the distance from one to the next; 0: no bombs
  double damage = 0;
  RECORD(TrailValues, size, damage)
};

struct ChargeValues : SkillValues {
  float aim = 0, hold = 0;  // seconds that the boss turns with the hero, and then holds its direction
  float speed = 0;
  TrailValues trail;
  RingValues ring;  // the shots that fly from where the boss crashes
  RECORD_OF(ChargeValues, SkillValues, aim, hold, speed, trail, ring)
};

struct SmashValues : SkillValues {
  float hang = 0;   // seconds that the boss stays in the air
  RingValues ring;  // the shots that fly from where the boss lands
  RECORD_OF(SmashValues, SkillValues, hang, ring)
};

// Each field is called like its `BasicAttack` or `EnemySkill`. What a boss can't do stays empty.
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
