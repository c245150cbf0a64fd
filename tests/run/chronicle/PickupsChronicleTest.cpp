#include "run/bosses/BossFight.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/encounters/Places.h"
#include "run/pickups/Boxes.h"
#include "run/pickups/Chests.h"
#include "run/pickups/Pickups.h"
#include "run/state/EnemyDataSO.h"

using engine::EnumName;
using engine::Vec3;

namespace {

// What lies on the hero's way, and what it does to him.
class PickupsChronicleTest : public ChronicleRun {
 protected:
  PickupsChronicleTest() : ChronicleRun("pickups") { Begin(); }

  GameEntity& Add(Vec3 place) {
    GameEntity& thing = *game.CreateEntity();
    thing.AddPosition(place);
    return thing;
  }
  const Vec3 ahead{0, 4, 0}, aside{4, 4, 0};
};

TEST_F(PickupsChronicleTest, GoesOnAsBefore) {
  const auto take = [this](PowerupKind kind) {
    SendCrowd();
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
  const auto asset = std::make_shared<EnemyDataSO>();
  asset->assetReference = "enemies/rat", asset->nameStr = "Guard", asset->baseHealth = 45,
  asset->baseMovementSpeed = 50;
  state.ReplaceGuardianData(asset);
  Tell("a guarded chest", "", 4, [&] {
    GameEntity& ring = Add({0, 12, 0});
    Places::MakeRing(ring, true);
    Places::AddGuardians(game, ring, 4, 0, 1);
    Places::AddChest(game, ring, true);
    GoOn(2);
    for (GameEntity* each : game.GetGroup(GameMatcher::Guardian).All()) each->gettingDestroyed(true);
  });
  asset->type = EnemyType::BOSS, asset->attacks = EveryAttack();
  state.ReplaceMegaBossData(asset);
  Tell("an altar", "", 8, [&] {
    Places::MakeAltar(game, Add({0, 0, 0}), true);
    stands = true;
  });
  chronicle.ExpectAsBefore();
}

}  // namespace
