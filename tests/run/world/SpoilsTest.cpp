#include "engine/content/Template.h"
#include "run/RunGame.h"
#include "run/display/HeroBars.h"
#include "run/screens/InGameUIManager.h"
#include "run/world/Spoils.h"

using namespace engine;

namespace {

class SpoilsTest : public RunGame {};

// All spoils of a boss: they fly out, lie on the ground, and rush to the hero.
TEST_F(SpoilsTest, FlyOutLieThereAndRushIntoTheHero) {
  Play();
  const Vec3 boss = hero().position().value + Vec3(0, 6, 0);
  SceneObject* effect = Assets::Load<Template>("run/visuals/boss-death")->Copy();
  auto* spoils = effect->GetInChildren<Spoils>(true);
  SceneObject& object = spoils->Object();
  object.SetParent(nullptr);  // the effect would only delay them
  effect->Destroy();
  object.SetPosition(boss);
  object.SetActive(true);
  const auto look = [&](Vec3 from) {
    float farthest = 0;
    int seen = 0;
    for (const SceneObject* piece : object.ChildrenInPlace()) {
      if (!piece->IsActive()) continue;
      seen++;
      farthest = std::max(farthest, glm::distance(piece->Position(), from));
    }
    return std::pair(seen, farthest);
  };
  EXPECT_EQ(look(boss), std::pair(spoils->count, 0.0f));
  StepSeconds(spoils->flight / 2);
  const float height = object.ChildrenInPlace()[0]->Position().z;
  EXPECT_LT(height, -2) << "they fly in an arch";
  StepSeconds(spoils->flight / 2);
  for (const double seconds : {spoils->rest - 0.1, spoils->rush + 0.35}) {
    const auto [seen, farthest] = look(boss);
    EXPECT_EQ(seen, spoils->count);
    EXPECT_NEAR(farthest, spoils->reach, 0.1f);
    StepSeconds(seconds);
  }
  const SceneObject& gleam =
      *(*InGameUIManager::instance)->Object().GetInChildren<XPBar>(true)->Object().FindDescendant("gleam");
  EXPECT_TRUE(gleam.IsActive()) << "they are greeted";
  const auto [left, farthest] = look(hero().position().value);
  EXPECT_TRUE(left > 0 && left < spoils->count / 2) << left << ": they come one after the other";
  EXPECT_LT(farthest, 4);
  StepSeconds(1);
  EXPECT_EQ(look(boss).first, 0);
  EXPECT_FALSE(gleam.IsActive());
  object.SetActive(false);
  object.SetActive(true);
  EXPECT_EQ(look(boss), std::pair(spoils->count, 0.0f)) << "the next boss leaves as many";
}

}  // namespace
