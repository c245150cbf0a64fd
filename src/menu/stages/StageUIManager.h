#pragma once
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/core/Tween.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "menu/stages/StageObjectContainer.h"

// What lies behind home's buttons: the island of a stage with its name, in a sea and under a sky of its colours. All
// islands stand in one strip, side by side; at home only the one in the middle is there.
class StageUIManager final : public engine::Component {
 public:
  static constexpr int UpdateOrder = 1;                                // after the strip has moved
  static inline engine::Static<engine::Ref<StageUIManager>> instance;  // of the present menu

  engine::Ref<engine::RecyclingList> scroller;
  engine::Ref<engine::Text> stageTitleText, sentence;     // the stage's name, and what is to be learned there
  engine::List<engine::Ref<engine::Image>> ribbonImages;  // images of the cloth behind the name
  engine::List<engine::Ref<engine::Image>> lights, seas;  // colours over each sky and each sea
  engine::Ref<engine::Timelines> splash;                  // plays as an island leaves or enters the sea

  engine::Event<int> onPressed;  // the island of a stage was tapped
  engine::Event<bool> onAlone;   // raised when what surrounds the island leaves, or comes back

  // Puts the island of that stage into the middle, at once. Sky and sea follow if wanted, within so many seconds.
  void UpdateChapter(int stageId, bool updateSea, float seconds = 0);
  int GetCurrentStage() const { return currentStage; }
  StageObjectContainer* GetContainer(int stageId) const;  // null: out of view
  StageObject* GetCurrentObject() const;                  // null: it still loads
  void Refresh();                                         // the player got farther
  void BlendSea(int from, int to, float part);            // the colours of two stages

  float Middle() const;                    // the stage in the middle, with parts between two
  void ShowAlone(bool value);              // all that stands around the island leaves: timelines of the menu's canvas
  engine::Tween ShowIsland(bool isShown);  // false: only sea and sky are shown
  void Spread(float to, float seconds);    // the islands beside the middle come in, with 1, or go, with 0
  void Rise();                             // lifts the middle island out of the sea; a hero on it leaves
  engine::Task<> Sink();                   // the island drops back, and whoever is on it comes

  void Awake() override;
  void LateUpdate() override;
  RECORD(StageUIManager, scroller, stageTitleText, sentence, ribbonImages, lights, seas, splash)

 private:
  struct Colours {
    engine::Color light{0, 0, 0, 0}, sea{0, 0, 0, 0};
  };
  struct Standing {
    float middle = 0, lifted = 0, apart = 0;
    bool operator==(const Standing&) const = default;
  };
  void Fill();
  void ShowName(int stageId);
  engine::Task<> Arrive(bool updateSea, float seconds);
  Colours ColoursOf(int stageId) const;  // while its island loads, the present ones
  void Paint(const Colours& from, const Colours& to, float part);
  void Paint(const Colours& to, float seconds);
  void Lift(float to);

  int currentStage = -1;
  float lifted = 0, apart = 0;
  bool isRisen = false, isAlone = false;
  engine::Task<> arriving;
  engine::Tween lifting, spreading, painting, fading;
  Colours painted;
  Standing standing;  // the positions applied last
  bool isPlaced = false;
};
