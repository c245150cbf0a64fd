#pragma once
#include <functional>
#include <optional>
#include <string>

#include "ecs/Contexts.h"
#include "engine/core/Random.h"

namespace engine {
class Button;
}
class OfferedSkills;
class OfferedSkillUI;

// Plays in somebody's place, by touches alone: sees what is on the screen and does something about it a fifth of a
// second later. He steers with the joystick, fires his ultimate, takes cards, opens chests, gets up or gives up, and
// comes home. With the same seed he plays the same.
class Pilot {
 public:
  enum class Manner {
    Stands,   // doesn't move, and takes any card
    Flees,    // from whoever is nearest, and takes any card
    Gathers,  // collects everything and keeps his distance; duels with bosses, and plans his cards
    Duels,    // with a boss: dodges its attacks, and stays within reach of his own spells
  };
  static Manner Named(const std::string& name);  // "gathers"; throws for another
  explicit Pilot(Manner manner, int seed = 1) : manner(manner), random(seed) {}

  // Before each frame. Throws when the game stands still and nothing on the screen leads on, or when
  // a wave never ends.
  void Steer();
  void Release();  // lets go of the joystick
  // One run, from home to home; the call is made for each frame.
  void PlayRun(const std::function<void()>& step);
  void ComeHome(const std::function<void()>& step);  // ends whatever he does and returns to the menu

  bool getsUp = true;                   // whether he revives when he can
  bool quits = false;                   // whether he leaves the run as soon as he can
  std::vector<std::string> favourites;  // skills that he prefers, the best first
  std::optional<engine::Vec2> goal;     // a place to which he walks straight, whoever stands in his way

  ecs::GroupOf<GameEntity> enemies = Game().GetGroup(GameMatcher::AllOf({GameMatcher::Enemy, GameMatcher::Position}));
  int InSight() const { return static_cast<int>(Seen(enemies).size()); }

 private:
  static GameContext& Game() { return Contexts::sharedInstance().game; }
  static engine::Vec2 Place() { return engine::Vec2(Game().playerEntity()->position().value); }
  static std::vector<engine::Vec2> Ways(const ecs::GroupOf<GameEntity>& group);  // ways from the hero to each of them
  static std::vector<engine::Vec2> Seen(const ecs::GroupOf<GameEntity>& group);  // ways to those on the screen
  std::vector<engine::Vec2> Loot() const;
  static bool IsHurt(float part);

  static void TapAnywhere();
  bool IsTimeToLook();
  static bool IsHome();

  // Taps on screens.
  void ExpectAWayOn(bool hasTapped);
  engine::Button* ChooseButton();
  engine::Button* ChooseCard(const OfferedSkills& offer);
  float Worth(const OfferedSkillUI* card) const;
  bool IsInTheWay(const GameEntity& skill) const;
  bool HasPlan() const { return manner == Manner::Gathers || manner == Manner::Duels; }

  // Steering with the joystick.
  static bool IsThumbDown();
  void Drive();
  bool IsUltimateWorthIt() const;
  static void FireUltimate();
  engine::Vec2 Choose() const;
  engine::Vec2 Flee() const;
  engine::Vec2 Gather() const;
  engine::Vec2 Duel() const;
  static float Threat(engine::Vec2 from, engine::Vec2 way, bool seeksBoss);

  const Manner manner;
  engine::RandomGenerator random;  // the game's own numbers are not his: a replay has none of his draws
  ecs::GroupOf<GameEntity> gems = Game().GetGroup(GameMatcher::AllOf({GameMatcher::Xp, GameMatcher::Position})),
                           chests = Game().GetGroup(GameMatcher::AllOf(
                               {GameMatcher::Chest, GameMatcher::Tracked, GameMatcher::Prefab, GameMatcher::Position})),
                           potions = Game().GetGroup(GameMatcher::AllOf({GameMatcher::Heal, GameMatcher::Position})),
                           boxes = Game().GetGroup(GameMatcher::AllOf({GameMatcher::Container, GameMatcher::Position})),
                           others = Game().GetGroup(GameMatcher::AllOf({GameMatcher::Powerup, GameMatcher::Position})
                                                        .NoneOf({GameMatcher::Heal}));
  float nextLook = 0;                        // seconds until the next look around
  engine::Ref<engine::Button> wanted, last;  // the button that he will tap, and the one that he tapped last
  int repeats = 0;                           // how often he has tapped the last one again
  bool hasRead = false;                      // whether he has read the cards
  engine::Vec2 way{0};
  float idle = 0;      // seconds in which neither run nor menu went on
  float timeThen = 0;  // the run's clock at the last look
  int waveThen = 0;    // the wave at the last look
  float waveSince = 0;
};
