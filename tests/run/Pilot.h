#pragma once
#include <optional>
#include <string>

#include "ecs/Contexts.h"

// Plays a run in somebody's place: sees what is on the screen, and moves the joystick a fifth of a second later.
class Pilot {
 public:
  enum class Manner {
    Stands,   // still
    Flees,    // from whoever is nearest
    Gathers,  // gems, and keeps his distance; with a boss he duels
    Duels,    // with a boss: dodges what he throws and where he strikes, and stays where spells reach him
  };
  static Manner Named(const std::string& name);  // "gathers"; throws for another
  explicit Pilot(Manner manner) : manner(manner) {}
  void Steer();         // before each frame
  void Release();       // the joystick
  static void Learn();  // Steer does it, too: takes any card for a new level, in no time

  ecs::GroupOf<GameEntity> enemies = Game().GetGroup(GameMatcher::AllOf({GameMatcher::Enemy, GameMatcher::Position}));
  std::optional<engine::Vec2> goal;  // he walks there straight, whoever stands in his way
  int InSight() const { return static_cast<int>(Seen(enemies).size()); }

 private:
  static GameContext& Game() { return Contexts::sharedInstance().game; }
  static engine::Vec2 Place() { return engine::Vec2(Game().playerEntity()->position().value); }
  static std::vector<engine::Vec2> Seen(const ecs::GroupOf<GameEntity>& group);  // as ways from the hero

  engine::Vec2 Choose() const;
  engine::Vec2 Flee() const;
  engine::Vec2 Gather() const;
  engine::Vec2 Duel() const;
  static float Threat(engine::Vec2 way, bool seeksBoss);

  const Manner manner;
  ecs::GroupOf<GameEntity> gems = Game().GetGroup(GameMatcher::AllOf({GameMatcher::Xp, GameMatcher::Position}));
  engine::Vec2 way{0};
  float nextLook = 0;
  bool isHolding = false;
};
