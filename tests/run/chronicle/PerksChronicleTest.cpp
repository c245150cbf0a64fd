#include "engine/data/Text.h"
#include "player/skills/EntityUtils.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/flow/Perks.h"
#include "run/pickups/Pickups.h"
#include "run/spells/SpellTrial.h"

namespace {

// What a fight is like with each of the things that gear, heroes and talents bring beside numbers.
class PerksChronicleTest : public ChronicleRun {
 protected:
  PerksChronicleTest() : ChronicleRun("perks") {
    KnowEverySpell();
    Begin();
    stands = true;  // the hero stands, as after each fight
    GoOn(0.1f);
  }

  void GiveAll(float value) {
    for (const char* name : GameComponentsLookup::componentNames) {
      if (const Perks::Give give = Perks::Find(name)) give(game, value);
    }
  }

  // He walks through a crowd, finds something, and is badly hurt at last.
  void Fight(const std::string& perk) {
    const Perks::Give give = Perks::Find(perk);
    Tell(give ? perk : kNone, give ? kNone : "", 1, [&] {
      if (give) give(game, kPercent);
      SpellTrial::Arm(SkillType::FROSTBOLT, 5);
      SendCrowd();
      Pickups::Make(Add({0, 4, 0}), PowerupKind::Health);
      GoOn(1.5f);
      stands = true;
      hero().ReplaceHealth(0.15 * hero().maxHealth().value);
    });
    // The state of a wounded hero must end before the perk is removed: otherwise its bonus would stay.
    hero().ReplaceHealth(0.6 * hero().maxHealth().value);
    GoOn(0.1f);
    if (give) give(game, 0);
    EntityUtils::AddPermaDamage(hero(), 1 - hero().permaDamage().value);
    if (game.hasZadaNoHitBuff()) game.RemoveZadaNoHitBuff();
    if (game.hasZadaNoDamageBuff()) game.RemoveZadaNoDamageBuff();
    Disarm();
  }

  static constexpr float kPercent = 20;
  static constexpr const char* kNone = "none of them";
};

TEST_F(PerksChronicleTest, GoesOnAsBefore) {
  Fight("");
  for (const char* name : GameComponentsLookup::componentNames) {
    if (Perks::Find(name)) Fight(name);
  }
  Tell("all of them, while he rests and then walks on", "", 2, [this] {
    GiveAll(kPercent);
    stands = true;
    GoOn(6);
    SendCrowd();
    stands = false;
  });
  chronicle.ExpectAsBefore();
}

}  // namespace
