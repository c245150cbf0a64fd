#pragma once
#include "engine/core/Task.h"

// What a scene needs to know of the player before it shows him anything. Throws when it can't be read.
class PlayerStart {
 public:
  static void MakeServices();           // services for content and adverts; the framework makes the publisher's
  static engine::Task<> LoadRecords();  // what the player owns and has done
  // Settings, language and records at once, for scenes that are opened without the start.
  static void Load();
  static void Begin();              // as Load, for a player who has had all lessons
  static void LetPartnersAnswer();  // what runs need of the publisher's services, without a login
};
