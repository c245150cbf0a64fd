#pragma once
#include "engine/data/Enum.h"

// What log lines are of. A filter lets those up to it through, and exceptions always.
ENUM(LogType, Error, Assert, Warning, Log, Exception);

// The program as a whole: what it does when memory runs short, and how much it tells.
class ApplicationManager {
 public:
  static void Install();  // hears of low memory
  static void CollectGarbage(bool enableUnloadUnusedAssetOverride, bool enableGarbageCollectionOverride);

  // The level chosen last. Each start of the program goes back to errors only.
  static LogType ActiveLogType();
  static void SetActiveLogType(LogType value);
};
