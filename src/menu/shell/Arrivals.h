#pragma once
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/data/Record.h"

// The order in which the menu shows things by itself. Each has its row where it is built.
enum class ArrivalPlace {
  OutdatedRun,
  ContinueRun,
  Purchase,
  NewLevel,
  NewStage,
  FirstWeekEnds,
  NewFeature,
  Tutorial,
  BossRush,
  Rating
};

struct Arrival {
  ArrivalPlace place;
  // There is something to show, and all that showing it needs. While any row says so the menu takes no touches: what
  // can't be shown now isn't due.
  bool (*isDue)();
  engine::Task<> (*show)();  // shows it to its end; afterwards it is no longer due
};

// The player comes home: what his run brought flies in, his level catches up, then the rows are shown one after the
// other. The same begins whenever something becomes due later.
//
// Of all that would open by itself at a homecoming one thing does: what a victory opens, which is a new stage and
// perhaps a part of the menu, or else what is left of a week, a question, or the first popup of UIScenePopupManager.
// The others come another time. What belongs to the player's run, to what he has paid for or to a lesson doesn't count.
class Arrivals final : public engine::Component {
 public:
  static bool Add(const Arrival& row);  // see ARRIVAL

  engine::Ref<engine::SceneObject> flowTransform;  // where rewards fly from: the hero's heart

  bool AnyPopupsToShow();
  bool IsBusy();  // the menu takes no touches
  // What is being shown only has to arrive in its place: the menu takes touches again, unless more is due.
  void LetGo();
  // Taps during celebrations are meant for these, also between two and just after the last.
  bool IsCelebrating() const { return isCelebrating; }
  // For one run: a player who is always quick at Play must still hear what gold buys.
  void PutOff() { wasPutOff = AnyPopupsToShow(); }
  static bool CanWait() { return !*wasPutOff; }
  static bool MayOpen();  // nothing has opened by itself yet: what can wait for another homecoming asks

  void Start() override;
  void Update() override;
  RECORD(Arrivals, flowTransform)

 private:
  engine::Task<> ShowPopups();
  engine::Task<> Show(const Arrival* row);
  engine::Task<> Celebrate();
  const Arrival* Next();  // null: none is due
  void FindWhatIsDue();
  void EndGameFlow();
  void CheckFlow() const;
  void FlyMissingExperience() const;

  bool showingAllPopups = false, isShowing = false, isCelebrating = false;
  bool hasGained = false;              // whether the player has gained something since the last look for arrivals
  std::vector<const Arrival*> broken;  // arrivals that failed: none is tried again in this visit
  static inline engine::Static<bool> wasPutOff{false};
};

// In the .cpp of whoever has something to show: ARRIVAL(NewStage, &IsDue, &Show);
#define ARRIVAL(Place, isDue, show) \
  [[maybe_unused]] static const bool arrival##Place = Arrivals::Add({ArrivalPlace::Place, isDue, show})
