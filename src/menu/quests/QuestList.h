#pragma once
#include <functional>
#include <optional>
#include <set>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Task.h"
#include "engine/ui/RecyclingList.h"
#include "menu/quests/QuestMenuItem.h"
#include "ui/ThumbRests.h"

class QuestData;

// A quest of a list, and what the buttons of its row do.
struct ListedQuest {
  std::function<QuestLook()> look;
  std::function<ItemList()> claim;  // gives its reward, and returns it; absent: there is none to take
  std::function<void()> go;         // leads to where it is done
};

// Quests of any kind in a popup: on top those that bring something, at the end those that brought it. On a kit/list.
// Claiming one lets its reward fly; a moment later the rows run to their new places, and the next one lies under the
// same thumb. When that was the last, no "Go" that comes to lie there leads away before the thumb has rested.
class QuestList final : public engine::Component {
 public:
  using Needs = engine::RecyclingList;
  engine::Event<> onClaimed;  // its reward belongs to the player, and is flying

  void Show(std::vector<ListedQuest> shown);  // from the top
  // Quests in steps: what they give is given for `context`.
  void Show(const engine::List<std::shared_ptr<QuestData>>& shown, ContextCategory context);
  void Refresh();                       // shows how far the same quests are now
  void TrustThumb() { thumb.reset(); }  // it has chosen other quests: the next "Go" is meant, however soon it comes

  void Update() override;
  RECORD(QuestList)

 private:
  ListedQuest InSteps(const std::shared_ptr<QuestData>& quest, ContextCategory context);
  void Fill(QuestMenuItem& item, int row);
  void Claim(int row);
  void Go(int row);
  engine::Task<> Settle();

  struct Row {
    const ListedQuest* quest;
    QuestLook look;
  };
  std::vector<ListedQuest> quests;
  std::vector<Row> rows;
  engine::Task<> settling;
  std::optional<ThumbRests> thumb;  // that has claimed a quest, until it rests
  std::set<int> claimed;            // the rows on which it did, or two thumbs in turn
};
