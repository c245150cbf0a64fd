#include "run/combat/Layers.h"

#include "engine/physics/Physics.h"

using engine::Meeting;
using engine::Physics;

namespace {

struct Row {
  int layer;
  std::initializer_list<int> reported, pushed;
};

}  // namespace

void Layers::Arrange() {
  for (int a = 0; a < 32; a++) {
    for (int b = a; b < 32; b++) Physics::SetMeeting(a, b, Meeting::None);
  }
  const Row rows[] = {
      {Arena, {Enemies}, {Hero}},
      {Hero, {Enemies, MeteorAttacks, EnemyAttacks, Pickups, Cage, Spellbook}, {}},
      {Enemies, {HeroAttacks, MeteorAttacks, BuffAuras, Cage}, {Enemies}},
      {BossFlocks, {Hero, HeroAttacks, MeteorAttacks}, {}},
      {Bouncers, {Hero, BossShields, Cage}, {}},
      {Boxes, {HeroAttacks, MeteorAttacks}, {}},
      {Cage, {EnemyAttacks}, {}},
  };
  for (const Row& row : rows) {
    for (const int other : row.reported) Physics::SetMeeting(row.layer, other, Meeting::Report);
    for (const int other : row.pushed) Physics::SetMeeting(row.layer, other, Meeting::Push);
  }
}
