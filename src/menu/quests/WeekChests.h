#pragma once
#include <optional>
#include <vector>

#include "base/save/SaveLoadManager.h"
#include "engine/ui/Image.h"
#include "menu/quests/QuestPoints.h"
#include "menu/rewards/MiniChest.h"

// The points that a week's quests have brought, and the chests on their way. While it is seen points fly here; the bar
// grows as they land. popups/week-chests:
//   chestBar->Show<WeeklyQuestsData>();
class WeekChests final : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> counter;
  engine::Ref<engine::Text> xpAmountTmp, mainTmp;  // the number, and a sentence that names it
  engine::List<engine::Ref<MiniChest>> chests;
  engine::List<engine::Ref<engine::Image>> fills;  // the bar's pieces: each leads to a chest

  engine::Event<> onClaimed;

  template <class Record>
  void Show() {
    Show([]() -> QuestPoints& { return Saved<Record>(); });
  }

  void Start() override;
  void OnEnable() override;
  void OnDisable() override;
  RECORD(WeekChests, counter, xpAmountTmp, (mainTmp, Optional()), chests, fills)

 private:
  using Points = QuestPoints& (*)();                // a record may be replaced
  enum class State { Closed, Ready, Next, Taken };  // next: of all that are ready it calls the player
  void Show(Points shown);
  void Refresh();
  State StateOf(int index, int landed) const;
  void ShowChest(int index, State state);
  int Landed() const;  // points that aren't in the air any more
  void Land(ProgressXpType type, double amount);
  void Claim();
  engine::Task<> Greet(int index);

  Points points = nullptr;
  std::vector<std::optional<State>> states;
};
