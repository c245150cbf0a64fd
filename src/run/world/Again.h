#pragma once
#include <utility>

#include "ecs/Entities.h"
#include "ecs/Matchers.h"

// Whom an attack has hit is immune to all of its kind: until the spell is cast again, or for some seconds.
struct Immunity {
  ecs::Component<GameEntity> component;
  void (*begin)(GameEntity& enemy, float now) = nullptr;
  void (*end)(GameEntity& enemy, float now) = nullptr;
  bool isTimed = false;  // it ends by itself: `Cleanups` calls `end` in each frame, which asks for its time

  static bool IsOver(float hit, float seconds, float now);
};
// By the names of its component, which is a flag or has a `removeTime`.
#define ONCE_A_CAST(Name)                                                      \
  Immunity {                                                                   \
    GameMatcher::Name, [](GameEntity& enemy, float) { enemy.is##Name(true); }, \
        [](GameEntity& enemy, float) { enemy.is##Name(false); }                \
  }
#define ONCE_IN(seconds, name, Name)                                                         \
  Immunity {                                                                                 \
    GameMatcher::Name, [](GameEntity& enemy, float now) { enemy.Replace##Name(now); },       \
        [](GameEntity& enemy, float now) {                                                   \
          if (Immunity::IsOver(enemy.name().removeTime, seconds, now)) enemy.Remove##Name(); \
        },                                                                                   \
        true                                                                                 \
  }

// What a touch of an attack does.
struct Touching {
  double part = 1;       // of the attack's damage
  bool isHeeded = true;  // who is immune isn't hit
  bool isMarked = true;  // who was hit is immune
};

// When an attack may hurt an enemy again whom it has hit, and how hard. An attack that has none hits at each touch.
// Each stands in the file of its spell, outside of functions: `Cleanups` must know all when a run begins.
class Again {
 public:
  static constexpr Touching kFreely{1, false, false};
  static constexpr Touching Always(double part = 1) {
    return {part, false, true};
  }  // it hits who is immune, and marks him for other touches

  explicit Again(Immunity immunity, Touching first = {}, Touching lasting = {})
      : immunity(immunity), first(first), lasting(lasting), next(std::exchange(all, this)) {}
  Again(const Again&) = delete;
  Again& operator=(const Again&) = delete;

  bool Spares(const GameEntity& enemy, const Touching& touch) const {
    return touch.isHeeded && enemy.HasComponent(immunity.component.index);
  }

  const Immunity immunity;
  const Touching first, lasting;  // when an attack has just met an enemy, and as long as it touches him

  static inline const Again* all = nullptr;
  const Again* const next;
};
