#include "run/flow/RunCheck.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "player/config/GameSettings.h"
#include "run/flow/BootstrapSystem.h"
#include "run/flow/GameConfigData.h"
#include "run/world/HeroController.h"

using engine::Assets;

namespace {

constexpr const char* kSettings = "settings/game";
constexpr int kHolders = 6;  // one is for who has no weapon

// Null when it is of another kind or faulty, which the check of single files tells.
template <class Type>
std::shared_ptr<const Type> Find(const engine::AssetRef& ref) {
  try {
    return Assets::Load<Type>(ref);
  } catch (const engine::Error&) {
    return nullptr;
  }
}

class RunCheck {
 public:
  std::vector<std::string> Faults() {
    if (const auto settings = Find<GameSettings>(kSettings)) {
      const BootstrapSystem::SkillNames names = BootstrapSystem::AllSkills();
      CheckSkills<ActiveSkillData>("SkillDataRefs", settings->SkillDataRefs, names.active);
      CheckSkills<EvolveSkillData>("EvolveSkillDataRefs", settings->EvolveSkillDataRefs, names.evolved);
      CheckSkills<PassiveSkillData>("PassiveSkillDataRefs", settings->PassiveSkillDataRefs, names.passive);
    }
    for (const std::string& path : Assets::Below("heroes/run")) {
      if (const auto looks = Find<engine::Template>(path)) CheckHero(path, *looks);
    }
    return std::move(faults);
  }

 private:
  void Tell(const std::string& asset, const std::string& fault) {
    faults.push_back(fmt::format("{}/{}.json: {}", Assets::Folder(), asset, fault));
  }

  template <class Data>
  void CheckSkills(const char* list, const engine::List<engine::AssetRef>& refs,
                   const std::vector<std::string>& names) {
    std::vector<std::string> ids;
    for (const engine::AssetRef& each : refs) {
      const auto skill = Find<Data>(each);
      if (!skill) return;  // its id isn't known
      ids.push_back(skill->id);
    }
    for (const std::string& name : names) {
      const auto count = std::count(ids.begin(), ids.end(), name);
      if (count != 1) Tell(kSettings, fmt::format("{}: {} of its skills have the id '{}', not one", list, count, name));
    }
  }

  void CheckHero(const std::string& path, const engine::Template& looks) {
    engine::SceneObject* object = looks.Copy();
    const auto* hero = object->Get<HeroController>();
    if (hero && hero->weapons.Count() != kHolders) {
      Tell(path, fmt::format("HeroController.weapons: there are {} holders, not {}", hero->weapons.Count(), kHolders));
    }
    object->Destroy();
  }

  std::vector<std::string> faults;
};

}  // namespace

std::vector<std::string> CheckRuns() { return RunCheck().Faults(); }
