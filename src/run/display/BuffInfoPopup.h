#pragma once
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "run/display/BuffManager.h"
#include "run/display/RunPopup.h"

// Explains a buff or debuff: what it does, and what the hero has it from.
class BuffInfo final : public engine::Component {
 public:
  engine::Ref<engine::Image> icon, bg, textIcon, back;  // `back` lies behind the icon, here and beside the run
  engine::Ref<engine::Text> nameText, descText;
  engine::AssetRef defBg, buffBg, debuffBg, gExc, redExc;
  engine::Color goodColor, badColor;  // colours of the name

  void Initialize(BuffType type, const std::vector<std::string>& sources);
  void Initialize(GameplayBuff type, const std::vector<std::string>& sources);
  void Initialize(GameplayDebuff type, const std::vector<std::string>& sources);
  RECORD(BuffInfo, icon, bg, textIcon, back, nameText, descText, defBg, buffBg, debuffBg, gExc, redExc, goodColor,
         badColor)

 private:
  void Show(const engine::AssetRef& picture, const engine::AssetRef& back, const engine::AssetRef& sign, bool isGood);
  static std::string WordsFor(const std::string& what, const std::vector<std::string>& sources);
  void Tell(const std::string& name, const std::string& what, const std::vector<std::string>& sources);
};

// A list of everything that helps or hinders the hero now.
class BuffInfoPopup final : public RunPopup {
 public:
  engine::Ref<engine::ScrollView> list;

  void Open(const std::vector<const Buff*>& buffs, const GameplayBuffDebuff& buff, const GameplayBuffDebuff& debuff);
  RECORD_OF(BuffInfoPopup, RunPopup, list)

 private:
  using RunPopup::Open;
};
