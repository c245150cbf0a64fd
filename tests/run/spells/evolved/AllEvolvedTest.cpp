#include <fmt/format.h>

#include <cmath>

#include "Golden.h"
#include "engine/core/Random.h"
#include "player/skills/EntityUtils.h"
#include "run/spells/evolved/Example.h"

using M = GameMatcher;
using E = GameEntity;

namespace {

// Whatever is on its way meets the first enemy, and all enemies burn and stand in a whirlwind.
void MeetAll(ExampleTest& test) {
  for (E* each : test.game.GetGroup(M::AllOf({M::Projectile, M::Prefab})).Copy()) {
    if (!each->gettingDestroyed()) each->ReplaceHitEntity(test.enemies[0]->id().value);
  }
  Touch()(test);
  Burn()(test);
}

// A moment with one evolved spell. All values of its two sources differ.
class Moment final : public ExampleTest {
 public:
  explicit Moment(SkillType spell) {
    engine::Random::Seed(1);  // a text is recorded, whatever luck other tests are given
    Watch(spell, {.first = {2.5f, 1.1f, 0.9f, 1.5f, 10, 2, 3},
                  .second = {4, 1.3f, 0.7f, 0.8f, 7, 5, 6},
                  .enemies = {{3, 0}, {0, 4}, {-5, 1}, {2, -6}, {-4, -5}, {7, 3}},
                  .given = [](ExampleTest& test) { test.sources[1]->ReplaceDamage(7); },
                  .seconds = 4,
                  .walks = 1,
                  .meanwhile = {{0.5f, MeetAll}, {2.8f, Fall()}}});
  }

  // A line for each kind of object that the spell has sent out.
  std::string Objects() {
    std::map<std::string, std::vector<const E*>> kinds;
    for (const E* each : game.GetGroup(M::AllOf({M::Projectile, M::Prefab})).All()) {
      if (seen.contains(each)) kinds[each->prefab().name.Get()].push_back(each);
    }
    std::string text;
    for (const auto& [kind, objects] : kinds) {
      text += fmt::format("  {}: {}", kind, objects.size());
      for (const auto& [name, value] : kValues) text += Values(name, value, objects);
      text += "\n";
    }
    return text + "  harm" + Harms() + "\n";
  }

 private:
  void TestBody() override {}

  static constexpr std::pair<const char*, float Seen::*> kValues[] = {
      {"at", &Seen::due},      {"until", &Seen::gone},     {"damage", &Seen::damage},   {"size", &Seen::size},
      {"speed", &Seen::speed}, {"lasts", &Seen::duration}, {"pierces", &Seen::pierces}, {"critical", &Seen::critChance},
      {"side", &Seen::side},   {"far", &Seen::far},        {"way", &Seen::way},         {"scale", &Seen::scale},
      {"turned", &Seen::turn}};

  // Values that equal those of the line before are left out.
  std::string Values(const char* name, float Seen::* value, const std::vector<const E*>& of) {
    std::string text;
    float last = 0;
    int told = 0;
    for (const E* each : of) {
      const float now = std::round(100 * (seen[each].*value)) / 100;
      if (now == last) continue;
      if (told++ == 8) return text + "...";
      if (text.empty()) text = std::string(", ") + name;
      text += fmt::format(" {:g}", last = now);
    }
    return text;
  }

  std::string Harms() {
    std::string text;
    for (const E* each : enemies) text += fmt::format(" {:.4g}", harm[each]);
    return text;
  }
};

// Which source each value of an evolved spell comes from, and that the spell ends with the hero.
TEST(EvolvedSpells, SendOutWhatTheyDid) {
  std::string text;
  for (int i = 0; i < static_cast<int>(SkillType::count); i++) {
    const auto spell = static_cast<SkillType>(i);
    if (!EntityUtils::IsEvolved(spell)) continue;
    text += std::string(engine::EnumName(spell)) + "\n" + Moment(spell).Objects();
  }
  ExpectGolden("evolved", text, 0.03);
}

}  // namespace
