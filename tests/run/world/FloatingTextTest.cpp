/*
 * Triggers hits and messages and writes down the texts that then hang over the field, to compare
 * the whole account with a golden file at the end. Each deed runs through Tell, which lets time
 * pass in four steps and lists the visible texts after each. Places are relative to the hero and
 * the random numbers are seeded, so the account comes out the same on every run. The order of the
 * deeds matters, since they share one run and one account.
 */
#include <functional>

#include "Golden.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "engine/world/WorldText.h"
#include "run/RunGame.h"
#include "run/combat/Hits.h"
#include "run/combat/TimedBuffs.h"
#include "run/world/FloatingText.h"

using engine::SceneObject;
using engine::Vec3;

namespace {

// What rises over the field: golden/numbers.txt has the words and numbers, how large and strong each is, and where it
// stands as seen from the hero, from its first moment to its last.
class FloatingTextTest : public RunGame {
 protected:
  FloatingTextTest() {
    Play();
    Disarm();
    // Off the origin, so that a text placed without regard to the hero stands out in the golden
    // file.
    hero().rigidbody().value->SetPosition({9, -5});
    StepSeconds(0.5);
  }

  // Looks at this one object and not at its children; what has no text or is hidden leaves no
  // line.
  static void Look(const SceneObject& object, std::vector<std::string>& seen, Vec3 hero) {
    const auto* text = object.Get<engine::WorldText>();
    if (!text || !object.IsActiveInTree()) return;
    const Vec3 place = object.Position() - hero;
    const engine::Color& color = text->color;
    seen.push_back(fmt::format("    \"{}\" at {:.1f} {:.1f}, size {:.1f}, colour {:.1f} {:.1f} {:.1f} {:.1f}\n",
                               text->text, place.x, place.y, object.LocalScale().x, color.r, color.g, color.b,
                               color.a));
  }

  void Tell(const char* name, const std::function<void()>& deed) {
    told += fmt::format("{}\n", name);
    deed();
    // Each line gives the length of the latest step, not the time since the deed: "after 0.4 s"
    // comes 0.5 s after it, and the last one a full second after it.
    for (const double seconds : {0.1, 0.4, 0.3, 0.2}) {
      // Seeded anew before every step, so that chance in one step doesn't depend on how many
      // numbers an earlier one used.
      engine::Random::Seed(1);
      StepSeconds(seconds);
      std::vector<std::string> seen;
      const Vec3 place = hero().position().value;
      // Texts are found as roots of the scene or directly below the hero's view; one nested deeper
      // would be missing from the account.
      for (const SceneObject* root : engine::Scene::Active()->Roots()) Look(*root, seen, place);
      for (const SceneObject* child : hero().view().gameObject->ChildrenInPlace()) Look(*child, seen, place);
      // The order of objects in the scene carries no meaning, so it must not decide whether the
      // golden file matches.
      std::ranges::sort(seen);
      if (!seen.empty()) told += fmt::format("  after {} s\n", seconds);
      for (const std::string& each : seen) told += each;
    }
    // Lets the last texts fade, or they would appear under the next deed.
    StepSeconds(1);
  }
  GameEntity& Stand(Vec3 way) {
    GameEntity& enemy = AddCreature(hero().position().value + way);
    // He neither turns nor walks, so a text's place depends on the text alone.
    enemy.isIgnoreDirection(true), enemy.ReplaceSpeed(0);
    Step(2);
    return enemy;
  }
  void Say(int type, const char* words) { state.CreateEntity()->AddProc(type, words); }

  std::string told;
};

TEST_F(FloatingTextTest, RisesAndFades) {
  GameEntity &near = Stand({2, 1, 0}), &other = Stand({3, 1.5f, 0}), &far = Stand({-3, -2, 0});
  // Returns the blow instead of dealing it, so it can be handed to Tell as it is; inside a longer
  // deed the second pair of brackets deals it.
  const auto hit = [](GameEntity& enemy, double damage, bool isCritical = false) {
    return [&enemy, damage, isCritical] { Hits::AddDamage(enemy, damage, isCritical); };
  };
  Tell("a weak hit", hit(near, 7));
  Tell("a strong one", hit(near, 140));
  Tell("a critical one", hit(near, 2800, true));
  Tell("one after the other", [&] { hit(near, 100)(), StepSeconds(0.2), hit(near, 120)(); });
  Tell("a much stronger one soon after", [&] { hit(near, 100)(), StepSeconds(0.2), hit(near, 300)(); });
  Tell("a weak one when it has risen", [&] { hit(near, 100)(), StepSeconds(0.5), hit(near, 20)(); });
  Tell("three, two of them side by side", [&] { hit(near, 50)(), hit(other, 50)(), hit(far, 50)(); });
  StartBuff(TimedBuff::DoubleDamage, 2);
  Tell("one of double damage", hit(far, 50));
  Tell("a loss", [&] { Say(ProcType::Lost, "ingame_floating_dodged"); });
  Tell("an end", [&] { Say(ProcType::Over, "ingame_floating_dodged"); });
  Tell("a gain", [&] { Say(ProcType::Gained, "ingame_floating_dodged"); });
  Tell("a number", [&] { Say(ProcType::AsItIs, "+12"); });
  Tell("six at once", [&] {
    for (const char* each : {"1", "2", "3", "4", "5", "6"}) Say(ProcType::AsItIs, each);
  });
  Tell("two within a moment", [&] { Say(ProcType::AsItIs, "1"), StepSeconds(0.3), Say(ProcType::AsItIs, "2"); });
  // The tolerance is just over one unit of the last printed decimal, so 1.2 against 1.3 passes,
  // but 1.2 against 1.4 doesn't.
  ExpectGolden("numbers", told, 0.11);
}

}  // namespace
