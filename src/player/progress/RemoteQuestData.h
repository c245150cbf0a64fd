#pragma once
#include <utility>

#include "player/progress/CustomEventTracker.h"
#include "player/rewards/RemoteRewardData.h"

struct RemoteQuestStepData {
  int targetProgress = 0;  // all that the quest has counted by then, with the steps before
  RemoteRewardData rewards;
  RECORD(RemoteQuestStepData, targetProgress, rewards)
};

// A quest in steps, as configuration writes it.
struct RemoteQuestData {
  CustomEventType type = CustomEventType::ReachStageX;
  engine::List<RemoteQuestStepData> steps;
  int infiniteIncrement = 0;       // above 0 the steps never end: behind those listed each is so much further
  int minStage = 0, maxStage = 0;  // a weekly quest is drawn for who has opened so many stages
  bool disabled = false;

  bool IsAgainstTime() const;  // it counts seconds, and fewer are better: one step, done by at most its target
  void CheckConfig() const;    // throws when nobody can play it, or it gives something for nothing
  RECORD(RemoteQuestData, type, steps, infiniteIncrement, minStage, maxStage, disabled)
};

// The quests that a configuration offers. Reading leaves out those that are disabled. One that can't be played is left
// out, too, with a line in the log: the others don't suffer from it.
class RemoteQuestList : public engine::List<RemoteQuestData> {
 public:
  using engine::List<RemoteQuestData>::List;
  RemoteQuestList() = default;
  RemoteQuestList(engine::List<RemoteQuestData> quests) : engine::List<RemoteQuestData>(std::move(quests)) {}
};
void ReadJson(const engine::Json& from, RemoteQuestList& value);
void CopyValue(const RemoteQuestList& from, RemoteQuestList& to);
