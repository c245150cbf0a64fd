#pragma once
#include <memory>

#include "engine/core/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "menu/hall/HeroFigure.h"
#include "menu/tower/TowerOfFortuneEventConfig.h"

// A floor of the tower, with its number on a medallion.
class FortuneRound final : public engine::Component {
 public:
  engine::Ref<engine::Image> bgImage, lit, circleImage;  // the wall, its windows by night, the medallion
  engine::Ref<engine::Text> roundText;

  void Play(const char* state) const;  // "ahead", "now", "claim", "claimed"
  RECORD(FortuneRound, bgImage, lit, circleImage, roundText)
};

// The tower on the board. It comes down as the hero climbs; only the last floors stay, and he climbs up to the top.
class FortuneRoundHandler final : public engine::Component {
 public:
  engine::List<engine::AssetRef> circleSprites;  // one deck after the other
  engine::AssetRef standardBg, standardLit, jackpotBg, jackpotLit, jackpotCircle;
  engine::Ref<FortuneRound> round0, round1, round2, round3, round4, lastRound;  // from below
  engine::Ref<engine::Rect> roundPointerTransform;                              // the hero, and what marks his floor
  engine::Ref<HeroFigure> hero;

  void Initialize(std::shared_ptr<const TowerOfFortuneEventConfig::ConfigData> of) { tower = std::move(of); }
  void InitializeRounds(int currentRoundIndex);
  void Claim(int floor) const;                               // its card was won
  engine::Sequence AnimateNextRound(int currentRoundIndex);  // from the floor below
  RECORD(FortuneRoundHandler, circleSprites, standardBg, standardLit, jackpotBg, jackpotLit, jackpotCircle, round0,
         round1, round2, round3, round4, lastRound, roundPointerTransform, hero)

 private:
  static constexpr int kVisible = 5;  // floors from his first place up to the top
  int FirstOf(int current) const;     // the lowest floor of those
  int SlotOf(int floor, int first) const;
  FortuneRound* RoundOf(int floor, int first) const;  // null: behind the clouds
  void Show(FortuneRound& round, int floor, int current) const;

  std::shared_ptr<const TowerOfFortuneEventConfig::ConfigData> tower;
  int first = 0;
  bool haveCloudsGone = false;
};
