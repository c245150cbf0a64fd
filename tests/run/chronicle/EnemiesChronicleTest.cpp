#include "run/bosses/BossFight.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/flow/Perks.h"

using engine::List;

namespace {

// The attacks of each kind of enemy on a hero who keeps moving.
class EnemiesChronicleTest : public ChronicleRun {
 protected:
  EnemiesChronicleTest() : ChronicleRun("enemies") { Begin(); }

  static std::shared_ptr<EnemyData> Kind(EnemyType type) {
    const auto kind = ChronicleRun::Kind("Enemy");
    kind->type = type;
    kind->cooldown = 1, kind->range = 7, kind->projectileSpeed = 6, kind->projectileCount = 3;
    kind->prediction = true;
    if (type == EnemyType::RANGE2) kind->guid = "enemies/scorpion";  // this look has a line to aim along
    kind->minionData = ChronicleRun::Kind("Minion");
    return kind;
  }

  void Fight(EnemyType type) {
    const auto kind = Kind(type);
    Tell(engine::EnumName(type), type == EnemyType::WEAK1 ? "" : "WEAK1", 3, [&] {
      GameEntity& first = Send(kind, {3, 6, 0});
      Send(kind, {-5, 3, 0});
      Send(kind, {0, 4, 0});  // an enemy that the boss runs into
      GoOn(3);
      first.gettingDestroyed(true);
    });
  }

  // Fights a boss who can only do this.
  void Fight(const std::string& name, BasicAttack attack, List<EnemySkill> skills, float age = 0) {
    const auto kind = ChronicleRun::Kind("Boss");
    kind->type = EnemyType::BOSS;
    kind->guid = "enemies/boss-demon";
    kind->baseHealth = 1000, kind->radius = 2, kind->mass = 20;
    kind->attacks = EveryAttack();
    kind->basicAttack = attack;
    kind->skills = std::move(skills);
    Tell(name, attack == BasicAttack::SHOTGUN ? "" : "SHOTGUN", 2, [&] {
      GameEntity& boss = Send(kind, {0, 6, 0});
      GoOn(0.1f);
      boss.ReplaceLastActiveTime(state.time().value - age);
      GoOn(13);
      boss.gettingDestroyed(true);
    });
  }
};

TEST_F(EnemiesChronicleTest, GoesOnAsBefore) {
  for (int i = static_cast<int>(EnemyType::WEAK1); i <= static_cast<int>(EnemyType::RUNNER3); i++) {
    Fight(static_cast<EnemyType>(i));
  }
  Tell("a hero who dodges", "", 2, [this] {
    hero().ReplaceDodge(1);
    SendCrowd();
  });
  hero().ReplaceDodge(0);
  Perks::Find("HexSetBonus")(game, 2);
  for (const EnemyType type : {EnemyType::RANGE1, EnemyType::RANGE3}) {
    Tell(engine::EnumName(type) + " and the enchanted set", "", 3, [&] { Send(Kind(type), {3, 6, 0}); });
  }
  Perks::Find("HexSetBonus")(game, 0);
  state.waveEntity()->isSecondMilestone(true);  // bosses have skills from then on
  for (const auto attack : {BasicAttack::SHOTGUN, BasicAttack::MINIGUN, BasicAttack::BOUNCER, BasicAttack::CHASER}) {
    Fight(engine::EnumName(attack), attack, List<EnemySkill>::New());
  }
  for (int i = 0; i <= static_cast<int>(EnemySkill::SWARM); i++) {
    const auto skill = static_cast<EnemySkill>(i);
    Fight(engine::EnumName(skill), BasicAttack::NONE, {skill});
  }
  Fight("a long fight", BasicAttack::MINIGUN, {EnemySkill::SMASH}, 200);  // a long fight makes the boss angry
  chronicle.ExpectAsBefore();
}

}  // namespace
