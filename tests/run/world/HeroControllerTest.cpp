/*
 * Checks how the hero looks: the materials of his shadow, the weapon in his hand with its picture
 * and animator, and where his hands rest. Most tests equip a weapon, start a run and read the
 * controller found in the hero's view; others copy a hero's template and need no equipment. The
 * last test records which objects are visible on him at several moments of a run and compares the
 * changes with a golden file.
 */
#include <algorithm>
#include <set>

#include "Golden.h"
#include "engine/content/Template.h"
#include "engine/world/Animator.h"
#include "engine/world/Particles.h"
#include "engine/world/Picture.h"
#include "player/config/GameSettings.h"
#include "run/RunGame.h"
#include "run/combat/TimedBuffs.h"
#include "run/flow/Revival.h"
#include "run/screens/OfferedSkills.h"
#include "run/world/HeroController.h"

using namespace engine;

namespace {

class HeroControllerTest : public RunGame {};

TEST_F(HeroControllerTest, AShadowOfHimselfGetsHisOwnLooksBack) {
  Wear(ItemSlot::Weapon, 0, ItemRarity::Common);
  Play();
  auto* looks = hero().view().gameObject->GetInChildren<HeroController>(true);
  ASSERT_TRUE(looks);
  // Whole lists of materials are kept, since a renderer can have several and all of them must come
  // back.
  std::vector<Materials> before;
  for (Renderer* each : looks->renderers) before.push_back(each->SharedMaterials());
  // The weapon worn above guarantees that one is active; the result is used without a check.
  const auto weapon = std::ranges::find_if(looks->weapons, [](Weapon* each) { return each->Object().IsActive(); });
  const auto isWeaponShadow = [&] {
    const Materials& its = (*weapon)->Need<Renderer>()->SharedMaterials();
    return !its.empty() && its[0] == looks->shadowMaterial;
  };
  ASSERT_FALSE(before.empty());
  looks->ToggleShadowEffect(true);
  for (Renderer* each : looks->renderers) {
    ASSERT_FALSE(each->SharedMaterials().empty());
    EXPECT_EQ(each->SharedMaterials()[0], looks->shadowMaterial);
  }
  EXPECT_TRUE(isWeaponShadow());
  // Turning the shadow off has to restore what each renderer had before, not some common material.
  looks->ToggleShadowEffect(false);
  for (int i = 0; i < looks->renderers.Count(); i++) {
    EXPECT_EQ(looks->renderers[i]->SharedMaterials(), before[static_cast<size_t>(i)]);
  }
  EXPECT_FALSE(isWeaponShadow());
}

TEST_F(HeroControllerTest, EachHeroHasAHandForEachWeapon) {
  const HeroSettings& heroes = SaveLoadManager::Refs().heroSettings;
  // Goes through the enumeration, so a newly added hero is tested without any change here.
  for (int i = 0; i < static_cast<int>(HeroType::count); i++) {
    const auto type = static_cast<HeroType>(i);
    SCOPED_TRACE(EnumName(type));
    const Task<std::shared_ptr<const HeroData>> data = heroes.GetHeroData(type);
    // The data arrive through a task; these steps give it time to finish before its result is
    // taken.
    Step(5);
    SceneObject* looks = Assets::Load<Template>(data.Result()->ingamePrefabRef)->Copy();
    const auto& weapons = looks->Need<HeroController>()->weapons;
    EXPECT_EQ(weapons.Count(), 6);  // one for each weapon, and one for empty hands
    for (const Ref<Weapon>& each : weapons) {
      ASSERT_TRUE(each && each->spellSource);
      EXPECT_TRUE(each->animatorController.IsValid()) << each->Object().Name();
    }
  }
}

TEST_F(HeroControllerTest, HeHoldsNothingButHisWeapon) {
  for (const int archetype : {0, 3}) {
    Wear(ItemSlot::Weapon, archetype, ItemRarity::Common);
    Play();
    const auto& weapons = hero().view().gameObject->GetInChildren<HeroController>(true)->weapons;
    // The weapons are shifted by one against the archetypes: archetype 0 shows weapon 1 and
    // archetype 3 shows weapon 4, while all others stay hidden, the one at 0 included.
    for (int i = 0; i < weapons.Count(); i++)
      EXPECT_EQ(weapons[i]->Object().IsActive(), i == archetype + 1) << archetype << " " << i;
    CloseAndStartAgain();
    // Without this the saved run of the first archetype could be carried into the second.
    Saved<GameStateSaveData>().Abort();
  }
}

TEST_F(HeroControllerTest, TheWeaponInHisHandHasItsQuality) {
  Wear(ItemSlot::Weapon, 2, ItemRarity::Rare);
  Play();
  EXPECT_EQ(hero().view().gameObject->FindDescendant("BlazingEdgeHolder")->Get<Picture>()->picture.Path(),
            "people/blade silver");
}

TEST_F(HeroControllerTest, HeMovesAsOneDoesWithHisWeapon) {
  Play();
  SceneObject* other = Assets::Load<Template>("heroes/run/hero")->Copy();
  auto& looks = *other->GetInChildren<HeroController>(true);
  const int last = looks.weapons.Count() - 1;
  // An animator that no hero's weapon would have by itself, so finding it on the entity proves
  // that it was taken from the chosen weapon.
  looks.weapons[last]->animatorController = "animators/boss";
  GameEntity& he = *game.CreateEntity();
  looks.Initialize(last, he);
  EXPECT_EQ(he.animator().value->controller.Path(), "animators/boss");
}

// Effects around the hero don't belong to his body.
TEST_F(HeroControllerTest, HisHandsRestAtHisSides) {
  Play();
  const SceneObject& looks = *hero().view().gameObject;
  // Measured against the body's own picture. With a size of 2 a hand may be 0.6 to 1 away from the
  // middle, on either side.
  const float size = looks.FindDescendant("body")->Get<Picture>()->size;
  for (const Vec2 hand : looks.FindDescendant("hands")->Get<Picture>()->pose.hands) {
    EXPECT_NEAR(std::abs(hand.x), 0.4f * size, 0.1f * size);
  }
}

// What appears on the hero at each moment of a run, and what vanishes again.
class HeroMomentsTest : public RunGame {
 protected:
  // Writes only what changed since the last call: "+" for what has appeared and "-" for what has
  // gone. The first call has nothing to compare with, so it lists everything.
  void See(const std::string& moment) {
    std::set<std::string> now;
    Look(*hero().view().gameObject, now);
    told += moment + "\n";
    for (const std::string& each : now) told += seen.contains(each) ? "" : "  + " + each + "\n";
    for (const std::string& each : seen) told += now.contains(each) ? "" : "  - " + each + "\n";
    seen = now;
  }
  // Collects a description of the object and of its active descendants; a hidden child hides all
  // below it. Flying particles, the picture and a lean are part of the description, so an object
  // that merely changes shows up as one line gone and one new. Two objects with equal descriptions
  // count as one.
  static void Look(const SceneObject& object, std::set<std::string>& all) {
    const auto* particles = object.Get<ParticleSystem>();
    const auto* picture = object.Get<Picture>();
    const float lean = object.LocalEuler().x;
    // Leans up to 1 are left out, so that a slight sway doesn't alter the golden file.
    all.insert(object.Name() + (particles && particles->IsAlive() ? " flies" : "") +
               (picture ? " " + picture->picture.Path() : "") +
               (std::abs(lean) > 1 ? fmt::format(" leans {:.0f}", lean) : ""));
    for (const SceneObject* each : object.Children()) {
      if (each->IsActive()) Look(*each, all);
    }
  }

  std::set<std::string> seen;
  std::string told;
};

TEST_F(HeroMomentsTest, GoOnAsBefore) {
  Wear(ItemSlot::Weapon, 2, ItemRarity::Rare);
  PlayStage(2);
  Disarm();
  StepSeconds(1);
  See("he stands");
  hero().ReplaceXpAmount(100);
  StepSeconds(0.5);
  See("he reaches a level");
  (*OfferedSkills::instance)->lastPlayerLevel = 1000;  // so that no cards are offered
  StartBuff(TimedBuff::Overcharged, 2);
  // Looked at in the middle of the buff, and again two seconds later, when it has run out.
  StepSeconds(1);
  See("he is overcharged");
  StepSeconds(2);
  See("no longer");
  hero().ReplaceHealth(0);
  StepSeconds(2);
  See("he falls");
  state.ReplaceRevive(false);
  ReviveHero(true, RevivedBy::Token);
  // Only a moment, as the effects of getting up may be short.
  StepSeconds(0.1);
  See("he gets up");
  ExpectGolden("hero-moments", told);
}

}  // namespace
