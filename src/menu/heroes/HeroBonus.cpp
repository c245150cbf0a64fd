#include "menu/heroes/HeroBonus.h"

#include "base/texts/LanguageManager.h"
#include "player/heroes/UltiStars.h"

using engine::EnumName;
using engine::FillIn;

COMPONENT(HeroBonus);

namespace {

constexpr float kLater = 0.7f;

std::string UltiName(const Hero& hero) {
  return LanguageManager::GetString("ulti_name_" + EnumName(hero.GetUltiType()));
}

// `rule`: the key of a bonus that is one of the game's rules.
std::string Words(const Hero& hero, const StatData& bonus, const std::string& rule) {
  if (bonus.type == StatType::Ulti) return UltiName(hero);
  if (bonus.type == StatType::Custom) return LanguageManager::GetString(rule);
  return FillIn(LanguageManager::GetString("stat_" + EnumName(bonus.type)), bonus.value);
}

std::string OfUlti(const Hero& hero, int star) {
  if (star == 0) return LanguageManager::GetString("ulti_description_" + EnumName(hero.GetUltiType()));
  const UltiStar& added = kUltiStars[static_cast<size_t>(star)];
  if (added.harder > 0) return FillIn(LanguageManager::GetString("ui_bonusUltiDamage"), added.harder, UltiName(hero));
  if (added.sooner > 0) return FillIn(LanguageManager::GetString("ui_bonusUltiCdr"), added.sooner, UltiName(hero));
  return "";
}

}  // namespace

void HeroBonus::ShowStar(const Hero& hero, int index, bool inFull) {
  star->SetActive(true);
  number->SetText(std::to_string(index + 1));
  const std::string rule = "stat_customStar_" + EnumName(hero.GetType()) + "_" + std::to_string(index + 1);
  const StatData& bonus = hero.GetStarBonusStats()[index];
  std::string words = Words(hero, bonus, rule);
  if (bonus.ShowValue()) words = FillIn(LanguageManager::GetString("ui_heroStarBonus"), words);
  Show(words, inFull ? OfUlti(hero, index) : "", index, hero.GetStars());
}

void HeroBonus::ShowLevels(const Hero& hero, int index) {
  star->SetActive(false);
  number->Show("ui_lv.x", LevelOf(index));
  const std::string rule = "stat_customUpgrade_" + EnumName(hero.GetType()) + "_" + std::to_string(index);
  const StatData& bonus = hero.GetLevelBonusStats()[index];
  Show(Words(hero, bonus, rule), bonus.ShowValue() ? LanguageManager::GetString("ui_heroLevelBonus") : "", index,
       hero.GetLevel() / LevelOf(0));
}

void HeroBonus::Show(const std::string& words, const std::string& more, int index, int reached) {
  row->Show(more.empty() ? words : words + "\n<color=quiet>" + more + "</color>",
            index < reached    ? BonusRow::State::Open
            : index == reached ? BonusRow::State::Next
                               : BonusRow::State::Locked);
  if (index > reached) row->cg->alpha = kLater;  // dim, but readable: one looks forward to it
  Gild(false);
}

void HeroBonus::Gild(bool on) {
  rim->SetActive(on);
  if (on) row->next->SetActive(true);
  row->next->Need<engine::Graphic>()->color = on ? golden : coming;
}
