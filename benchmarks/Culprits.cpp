#include "Culprits.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "engine/content/Assets.h"
#include "player/config/StageData.h"
#include "run/combat/EnemyHitSystem.h"
#include "run/state/EnemyDataSO.h"

using engine::Vec2;
using M = GameMatcher;

namespace {

constexpr float kLatest = 2;  // seconds

bool Sends(const EnemyData& kind) {
  return kind.type == EnemyType::BOSS || (kind.type >= EnemyType::MELEE1 && kind.type <= EnemyType::ONDEATH3);
}

// The name of an attack, by what it looks like.
std::string WordFor(std::string_view look) {
  constexpr std::pair<const char*, const char*> kWords[] = {{"Bomb", "bomb"},    {"Zone", "puddle"}, {"Laser", "beam"},
                                                            {"Aura", "aura"},    {"Orbs", "orb"},    {"Smash", "smash"},
                                                            {"Charge", "charge"}};
  const auto* const found =
      std::ranges::find_if(kWords, [look](const auto& each) { return look.find(each.first) != look.npos; });
  return found == std::end(kWords) ? "shot" : found->second;
}

}  // namespace

Culprits::Culprits()
    : enemies(game.GetGroup(M::AllOf({M::Enemy, M::EnemyData, M::Position}))),
      sent(game.GetGroup(M::AllOf({M::Damage, M::Position, M::Prefab}).NoneOf({M::EnemyData, M::Player}))) {
  EnemyHitSystem::OnHurt->Add({}, [this](const GameEntity& by, double amount) { Note(by, amount); });
}

Culprits::~Culprits() { EnemyHitSystem::OnHurt->Clear(); }

void Culprits::Look() {
  for (const GameEntity* each : sent.All()) {
    const auto [place, isNew] = sendersOf.try_emplace(each->creationIndex(), nullptr);
    if (!isNew || senders.empty()) continue;
    const Vec2 from(each->position().value);
    place->second = std::ranges::min_element(senders, {}, [from](const Sender& sender) {
                      return glm::distance(sender.place, from);
                    })->kind;
  }
  senders.clear();
  for (const GameEntity* each : enemies.All()) {
    const Kind& kind = each->enemyData().value;
    if (Sends(*kind)) senders.push_back({kind, Vec2(each->position().value)});
  }
}

void Culprits::Note(const GameEntity& attacker, double amount) {
  std::string name;
  if (attacker.hasEnemyData()) {
    name = attacker.enemyData().value->nameStr;
  } else {
    const auto sender = sendersOf.find(attacker.creationIndex());
    const std::string what = WordFor(attacker.hasPrefab() ? attacker.prefab().name.Get() : "");
    name = sender != sendersOf.end() && sender->second ? sender->second->nameStr + "'s " + what : what;
  }
  damage[name] += amount;
  const float now = Contexts::sharedInstance().gameState.time().value;
  blows.push_back({now, name, amount});
  while (blows.front().time < now - kLatest) blows.pop_front();
}

std::string Culprits::Latest() const {
  std::map<std::string, double> sums;
  for (const Blow& each : blows) sums[each.by] += each.damage;
  std::vector<std::pair<std::string, double>> sorted(sums.begin(), sums.end());
  std::ranges::sort(sorted, std::greater(), &std::pair<std::string, double>::second);
  std::string names;
  for (const auto& [name, amount] : sorted) names += (names.empty() ? " " : ", ") + name;
  return names;
}

std::map<std::string, std::string> Culprits::CallersOn(int stage) {
  std::map<std::string, std::string> callers;
  std::vector<std::string> sent;
  const auto data = engine::Assets::Load<StageData>(fmt::format("stages/{:02}", stage + 1));
  for (const auto& [from, shares] : data->cast) {
    for (const auto& [name, share] : shares) {
      const auto kind = engine::Assets::Load<EnemyDataSO>("enemies/kinds/" + name);
      sent.push_back(kind->nameStr);
      if (!kind->minionSo.IsValid()) continue;
      callers[engine::Assets::Load<EnemyDataSO>(kind->minionSo)->nameStr] = kind->nameStr;
    }
  }
  for (const std::string& name : sent) callers.erase(name);
  return callers;
}
