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
  engine::Ref<engine::Text> stageTitleText, sentence;     // its name, and what is to be learned there
  engine::List<engine::Ref<engine::Image>> ribbonImages;  // of the cloth that it stands on
  engine::List<engine::Ref<engine::Image>> lights, seas;  // colours over each sky and each sea
  engine::Ref<engine::Timelines> splash;                  // the sea leaps up

  engine::Event<int> onPressed;  // the island of a stage was tapped
  engine::Event<bool> onAlone;   // what stands around the island leaves, or comes back

  // Puts the island of that stage into the middle, at once. Sky and sea follow if wanted, within so many seconds.
  void UpdateChapter(int stageId, bool updateSea, float seconds = 0);
  int GetCurrentStage() const { return currentStage; }
  StageObjectContainer* GetContainer(int stageId) const;  // null: out of view
  StageObject* GetCurrentObject() const;                  // null: it still loads
  void Refresh();                                         // the player got farther
  void BlendSea(int from, int to, float part);            // the colours of two stages

  float Middle() const;                    // the stage in the middle, with parts between two
  void ShowAlone(bool value);              // all that stands around the island leaves: timelines of the menu's canvas
  engine::Tween ShowIsland(bool isShown);  // or only sea and sky
  void Spread(float to, float seconds);    // the islands beside the middle come in, with 1, or go, with 0
  void Rise();                             // the one in the middle, out of the sea: who is on it leaves it
  engine::Task<> Sink();                   // it drops back, and who is on it comes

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
  Standing standing;  // how all islands stood when they were placed last
  bool isPlaced = false;
};
