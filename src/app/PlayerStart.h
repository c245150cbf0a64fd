#pragma once
#include <set>
#include <string>

#include "engine/core/Task.h"

// What a scene needs to know of the player before it shows him anything. Throws when it can't be read.
class PlayerStart {
 public:
  static void MakeServices();           // services for content and adverts; the framework makes the publisher's
  static engine::Task<> LoadRecords();  // what the player owns and has done
  // Settings, language and records at once, for scenes that are opened without the start.
  static void Load();
  // As Load, with the settings as they are, and returns what no feature understands in its text, such as a misspelled
  // name. A player's game ignores that: what the publisher sends may be meant for another version.
  static std::set<std::string> LoadStrictly();
  static void Begin();              // as Load, for a player who has had all lessons
  static void LetPartnersAnswer();  // what runs need of the publisher's services, without a login
};
