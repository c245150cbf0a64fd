#pragma once
#include "engine/data/Enum.h"

// What log lines are of. A filter lets those up to it through, and exceptions always.
ENUM(LogType, Error, Assert, Warning, Log, Exception);

// The program as a whole: what it does when memory runs short, and how much it tells.
class ApplicationManager {
 public:
  static void Install();  // hears of low memory
  static void CollectGarbage(bool enableUnloadUnusedAssetOverride, bool enableGarbageCollectionOverride);

  // As last chosen. A start begins with errors only, whatever that was.
  static LogType ActiveLogType();
  static void SetActiveLogType(LogType value);
};
