#pragma once
#include <string>

#include "engine/content/Action.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// What a scene needs to know of the player before it shows him anything.
class PlayerStart {
 public:
  // His settings, language and records. Throws when they can't be read.
  static void Load();
  static void Begin();  // the same, as the program does
  // Loads them and gives the scene to begin with: the one given, or the one that tells what went wrong.
  static std::string SceneAfterLoad(const std::string& scene);
};

// Tells why the player's records are not there. Nothing is given up unless he says so, and even then it is put aside.
class BrokenStart final : public engine::Component {
 public:
  std::string unusableSave, gameIsOpen, failed;  // keys of what is said; the last for all other reasons
  engine::Ref<engine::SceneObject> message, again, anew;

  void Start() override;
  void TryAgain();
  void BeginAnew();
  RECORD(BrokenStart, unusableSave, gameIsOpen, failed, message, again, anew)
  ACTIONS(BrokenStart, TryAgain, BeginAnew)
};
