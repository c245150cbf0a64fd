#include "run/chronicle/ChronicleRun.h"
#include "run/encounters/Places.h"
#include "run/pickups/Boxes.h"
#include "run/pickups/Chests.h"
#include "run/pickups/Gems.h"
#include "run/pickups/Pickups.h"

using engine::EnumName;
using engine::Vec3;

namespace {

// What lies on the hero's way, and what it does to him.
class PickupsChronicleTest : public ChronicleRun {
 protected:
  PickupsChronicleTest() : ChronicleRun("pickups") { Begin(); }

  const Vec3 ahead{0, 4, 0}, aside{4, 4, 0};
};

TEST_F(PickupsChronicleTest, GoesOnAsBefore) {
  const auto take = [this](PowerupKind kind) {
    SendCrowd();
    for (const float away : {12.0f, 50.0f}) MakeGem(Add({0, -away, 0}), "XP", 1);  // too far for him, unless they fly
    Pickups::Make(Add(ahead), kind, 3);
  };
  using enum PowerupKind;
  Tell(EnumName(Gold), "", 9, [&] { take(Gold); });
  for (const PowerupKind kind : {MainSkill, Health, Magnet, Freeze, Berserk, DoubleDamage, DoubleXP}) {
    Tell(EnumName(kind), EnumName(Gold), 9, [&] { take(kind); });
  }
  Tell("a box", "", 2, [&] {
    GameEntity& box = Add(aside);
    Boxes::Make(box, 20, 20);
    GoOn(0.5f);
    box.gettingDestroyed(true);
  });
  Tell("a chest", "", 2, [&] { SkillChests::Make(Add({-9, 4, 0}), true); });
  Tell("a map", "", 1, [&] { Places::MakeMap(Add(aside)); });
  using enum BlessingType;
  const auto bless = [this](BlessingType blessing) { Places::MakeShrine(game, Add(ahead), blessing, true); };
  Tell("a shrine of SPEED", "", 2.5f, [&] { bless(SPEED); });
  for (const BlessingType blessing : {LEVEL, HEALTH, DAMAGE}) {
    Tell("a shrine of " + EnumName(blessing), "a shrine of SPEED", 2.5f, [&] { bless(blessing); });
  }
  state.ReplaceGuardianData(Definition("Guard", EnemyType::WEAK1));
  state.ReplaceMegaBossData(Definition("Boss", EnemyType::BOSS));
  Tell("a guarded chest", "", 4, [&] {
    Places::Make(Add({0, 12, 0}), EncounterType::GUARDIAN);
    GoOn(2);
    for (GameEntity* each : game.GetGroup(GameMatcher::Guardian).All()) each->gettingDestroyed(true);
  });
  Tell("an altar", "", 8, [&] {
    Places::Make(Add({0, 0, 0}), EncounterType::BOSS);
    stands = true;
  });
  chronicle.ExpectAsBefore();
}

}  // namespace
