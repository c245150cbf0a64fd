/*
 * Puts the hero through a fight with spells, gear and an ultimate at once, and checks that
 * whatever the fight starts also ends. The fixture equips him and keeps a crowd around him; the
 * one test lets him fight, die, revive, lose his buffs, continue the stored run and leave. Two
 * things are compared between these stages: the set of loops that sound, worked out from the
 * record of sounds, and the statistics taken before the first fight.
 */
#include <algorithm>
#include <set>

#include "audio/engine/diagnostics/Information.h"
#include "engine/world/Pointer.h"
#include "run/RunGame.h"
#include "run/pickups/Pickups.h"
#include "run/screens/OfferedSkills.h"
#include "run/spells/SpellTrial.h"
#include "run/ultimates/UltiTrial.h"

using engine::Vec2;
using M = GameMatcher;

namespace {

// Every spell in a crowd, with a weapon, an ultimate and all buffs that pickups and gear bring. At so many frames a
// second.
class AllAtWorkTest : public RunGame, public testing::WithParamInterface<std::tuple<int, int>> {
 protected:
  using Names = std::set<std::string>;

  // Begins a new run, or continues the stored one.
  void Begin() {
    KnowEverySpell();
    for (const ItemSlot slot : {ItemSlot::Chest, ItemSlot::Glove, ItemSlot::Boot, ItemSlot::Ring, ItemSlot::Amulet}) {
      Wear(slot, 4, ItemRarity::Artifact);  // with this gear whoever is hit is overcharged
    }
    // Number() runs from 0 to 5, so number 5 wears archetype 0 again, though with another ultimate
    // than number 0.
    Wear(ItemSlot::Weapon, Number() % 5, ItemRarity::Artifact);
    LetSound();
    Play();
    (*OfferedSkills::instance)->lastPlayerLevel = 1000;  // so that no cards are offered
    Step(5);
  }
  void LearnAll() {
    for (GameEntity* skill : game.GetGroup(M::Active.AnyOf({M::Skill, M::InitialSkill})).Copy()) {
      if (skill->isSkill() || skill->hasLevel()) skill->ReplaceLevel(5);
    }
  }
  // The loops heard during a fight, at the end of which he fires his ultimate.
  Names Fight(float seconds) {
    Names heard;
    const auto fight = [&](float until) {
      for (float time = 0; time < until; time += Frame()) {
        // Full health before each frame keeps the crowd from wearing him down; the test itself
        // decides when he dies.
        hero().ReplaceHealth(hero().maxHealth().value);
        SpellTrial::KeepCrowd(3, false, 1000);
        const Vec2 way(std::cos(time), std::sin(time));
        // The pointer circles the pressed point at a distance of 80, one radian per second, so his
        // direction keeps changing.
        engine::Pointer::Feed({engine::Pointer::Change::Move, 0, Vec2(400, 500) + 80.0f * way});
        StepFrame();
        // Collected after each frame, so a loop that sounds only briefly counts too.
        heard.merge(Loops());
      }
    };
    Press({400, 500});
    for (const PowerupKind kind : {PowerupKind::Gold, PowerupKind::Health, PowerupKind::Magnet, PowerupKind::Freeze,
                                   PowerupKind::Berserk, PowerupKind::DoubleDamage, PowerupKind::DoubleXP}) {
      GameEntity& pickup = *game.CreateEntity();
      pickup.AddPosition(hero().position().value);
      Pickups::Make(pickup, kind);
    }
    fight(seconds);
    UltiTrial::Charge();
    fight(0.2f);
    // An aura that is still at work is left alone; otherwise the button is pressed.
    const bool isAtWork = game.ultiEntity()->isUltiFrostAura();  // false until the ultimate is fired
    if (!isAtWork) Contexts::sharedInstance().input.isUltiButtonPressed(true);
    fight(0.4f);
    Release({400, 500});
    return heard;
  }
  void Wait(float seconds) {
    for (float time = 0; time < seconds; time += Frame()) StepFrame();
  }
  void StepFrame() { Step(1, static_cast<double>(Frame())); }

  static Names Loops() {
    using namespace quellon::audio;
    Names sounding;
    const auto& heard = Information::Instance().GetRecord(InfoType::ExecutedAudioEvent).AffectedAudioEvents;
    for (const auto& [event, count] : heard) {
      // A loop sounds as long as it was started more often than stopped: 3 starts and 2 stops keep
      // it in the set, 3 and 3 don't.
      if (event.ends_with("_loop") && TimesHeard(event + "_STOP") < count) sounding.insert(event);
    }
    return sounding;
  }
  int CountBeams() {
    return game
        .GetGroup(M::Projectile.AnyOf({M::ArcaneBeam, M::FireBreath, M::ChannelLightning, M::ChainLightning, M::Bridge})
                      .AllOf({M::View})
                      .NoneOf({M::Destroyed}))
        .Count();
  }
  void ExpectUsual(const std::vector<double>& usual) {
    const std::vector<double> now = Stats();
    for (size_t i = 0; i < usual.size(); i++) EXPECT_NEAR(now[i], usual[i], 1e-4) << "of statistic " << i;
  }

  static int Number() { return std::get<0>(GetParam()); }
  static float Frame() { return 1 / static_cast<float>(std::get<1>(GetParam())); }
};

TEST_P(AllAtWorkTest, EndsWithTheHeroAndGoesOnWithHim) {
  Step(5);  // the heroes load
  UltiTrial::Choose(static_cast<UltiType>(Number()), 5);
  Begin();
  // Taken before the skills are raised and the fight begins, as the measure for both later
  // comparisons.
  const std::vector<double> usual = Stats();
  LearnAll();
  const Names heard = Fight(4);
  EXPECT_GE(heard.size(), 4u);
  EXPECT_GT(CountBeams(), 0);

  // Neither of these may hold off the death that zero health is to bring.
  if (hero().hasShield()) hero().RemoveShield();
  if (hero().hasInvulnerable()) hero().RemoveInvulnerable();
  hero().ReplaceHealth(0);
  // He must still be dead after 2.5 seconds and alive one second later, so the revive falls in
  // between.
  Wait(2.5f);
  EXPECT_TRUE(hero().isDead());
  EXPECT_EQ(Loops(), Names()) << "while he lies there";
  EXPECT_EQ(CountBeams(), 0) << "while he lies there";
  Wait(1);
  EXPECT_FALSE(hero().isDead());
  EXPECT_EQ(Fight(4), heard) << "after a revive";

  Disarm();
  // Whatever could still alter his statistics ends here: enemies, the ultimate and everything with
  // an end time. The half second afterwards lets the systems react.
  for (GameEntity* each : game.GetGroup(M::Enemy).Copy()) each->gettingDestroyed(true);
  game.ultiEntity()->isActive(false);
  for (GameEntity* buff : game.GetGroup(M::EndTime).Copy()) buff->ReplaceEndTime(0);
  Wait(0.5f);
  ExpectUsual(usual);

  for (GameEntity* skill : game.GetGroup(M::Active).Copy()) skill->isDead(false);
  // Brings temporary buffs back right before the run is stored. The next comparison thus shows
  // that none of them has become part of the continued hero.
  Fight(1);
  CloseAndStartAgain();
  Begin();
  ExpectUsual(usual);
  EXPECT_EQ(Fight(4), heard) << "in a run that goes on";
  run().LoadMainMenu();
  Step();
  EXPECT_EQ(Loops(), Names()) << "after he has left";
  EXPECT_EQ(game.GetGroup(M::Projectile).Count(), 0);
}
INSTANTIATE_TEST_SUITE_P(Of, AllAtWorkTest,
                         testing::Values(std::tuple(0, 20), std::tuple(1, 60), std::tuple(2, 20), std::tuple(3, 60),
                                         std::tuple(4, 20), std::tuple(5, 60)));

}  // namespace
