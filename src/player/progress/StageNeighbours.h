#pragma once

// What the way through the stages and the end of each run move elsewhere in the menu. The records there provide these
// as services; where there is none, nothing happens.

class IMetaChest {
 public:
  virtual ~IMetaChest() = default;
  virtual bool IsUnlocked() const = 0;
  virtual void Unlock() = 0;
  virtual void GainProgress(int amount) = 0;
  virtual void ResetProgress() = 0;  // must mark the record for saving, too
};

class IIdleEarnings {
 public:
  virtual ~IIdleEarnings() = default;
  virtual void SaveStage() = 0;       // what was earned so far belongs to the stage before
  virtual void CheckLastStage() = 0;  // the player is at home: the same, if a new stage wasn't noticed
};

class IPiggyBank {
 public:
  virtual ~IPiggyBank() = default;
  virtual void GainGems(bool success) = 0;  // for a run that was won or lost
};
