#pragma once
#include <functional>
#include <memory>
#include <string>

// A record of what a player keeps. There is one of each type, found through SaveLoadManager, which loads them all at
// the start and writes those that changed. Nobody keeps a pointer to one: a record may be replaced.
class Savable : public std::enable_shared_from_this<Savable> {
 public:
  virtual ~Savable() = default;

  void SetDirty() { isDirty = true; }  // the next batch writes it
  bool IsDirty() const { return isDirty; }
  void Save(bool cached);  // into the copy in memory that a batch works on, or into the file at once
  void CallLoadAction();

  virtual void OnPreSave() {}
  virtual bool PreLoadCheck() { return true; }  // false: what is stored is not read
  virtual void OnFirstLoad() {}
  virtual void OnNonFirstLoad() {}
  virtual void OnEveryLoad() { LoadRemoteData(); }
  virtual void LoadRemoteData() {}
  virtual void OnSave() {}

 private:
  friend class SaveLoadManager;

  std::string prefix;
  std::function<void()> saveAction, saveToCacheAction, loadAction;
  bool isDirty = false;
};
