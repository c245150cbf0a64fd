#include "base/save/SaveLoadManager.h"
#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "engine/world/Renderer.h"
#include "player/config/GameSettings.h"
#include "run/RunGame.h"
#include "run/world/Warnings.h"

namespace {

class WarningsTest : public RunGame {};

TEST_F(WarningsTest, OneGoesWithWhoFallsBeforeHeStrikes) {
  Play();
  GameEntity& enemy = AddCreature({5, 0, 0});
  Step(3);
  Warnings::Show(enemy, SaveLoadManager::Refs().smashTargetRef, {0, 0, 0});
  Step();
  const engine::Ref<engine::SceneObject> shape = enemy.skillTargetObject().value;
  EXPECT_TRUE(shape->IsActive());
  enemy.gettingDestroyed(true);
  Step(2);
  EXPECT_FALSE(shape && shape->IsActive());
}

TEST_F(WarningsTest, EachBeginsEmptyHoweverTheLastOneEnded) {
  Play();
  for (int i = 0; i < 3; i++) {
    GameEntity& enemy = AddCreature({5, 0, 0});
    Step(3);
    Warnings::Show(enemy, SaveLoadManager::Refs().smashTargetRef, {0, 0, 0});
    Step();
    EXPECT_EQ(Warnings::PartOf(*enemy.skillTargetObject().value, "fill").LocalScale(), engine::Vec3(0)) << i;
    Warnings::Fill(enemy, 1);
    Warnings::Hide(enemy);
    enemy.gettingDestroyed(true);
    Step(2);
  }
}

constexpr int kSpells = 3128;  // the last draw queue of the hero's spells

// What hurts is seen through the hero's own fire, and what helps him isn't lost among gems.
TEST_F(WarningsTest, NothingThatComesInHundredsHidesWhatMatters) {
  constexpr int kGems = 3060;  // the last draw queue of gems
  const struct {
    const char *look, *part;
    int above;
  } rows[] = {{"bomb", "warning", kSpells},      {"bomb", "fill", kSpells},        {"poison", "rim", kSpells},
              {"freeze-aura", "rim", kSpells},   {"moving-zone", "edge", kSpells}, {"smash-target", "edge", kSpells},
              {"smash-target", "heat", kSpells}, {"laser", "edge", kSpells},       {"swarm", nullptr, kSpells},
              {"health", nullptr, kGems},        {"magnet", nullptr, kGems},       {"chest", nullptr, kGems},
              {"gold", nullptr, kGems},          {"event-clover", nullptr, kGems}};
  for (const auto& row : rows) {
    const auto look = engine::Assets::Load<engine::Template>(std::string("run/visuals/") + row.look);
    engine::SceneObject* whole = look->Copy();
    const engine::SceneObject* part = row.part ? whole->FindDescendant(row.part) : whole;
    EXPECT_GT(part->Get<engine::Renderer>()->queue, row.above) << row.look;
    whole->Destroy();
  }
}

// Bosses and elites are seen amid the hero's fire, too, and hide none of what they aim at him.
TEST_F(WarningsTest, WhoIsLargeStandsBetweenSpellsAndWhatWillStrike) {
  constexpr int kMarks = 3130;  // the first draw queue of marks on the ground
  for (const char* each : {"boss-sun", "boss-kraken", "mega-boss", "elite-skull"}) {
    const auto look = engine::Assets::Load<engine::Template>(std::string("enemies/") + each);
    const int queue = look->Prototype().Get<engine::Renderer>()->queue;
    EXPECT_GT(queue, kSpells) << each;
    EXPECT_LT(queue, kMarks) << each;
  }
}

// His light is wide and golden: over the red rim of a bomb at his feet it would make it look like his own.
TEST_F(WarningsTest, AnOverchargedHeroSeesWhatWillHurtHim) {
  const auto look = engine::Assets::Load<engine::Template>("heroes/run/hero");
  EXPECT_LE(look->Prototype().FindDescendant("gloom")->Get<engine::Renderer>()->queue, kSpells);
}

}  // namespace
