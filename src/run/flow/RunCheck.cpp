#include "run/flow/RunCheck.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "audio/game/SfxData.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Template.h"
#include "engine/core/SceneObject.h"
#include "player/config/GameSettings.h"
#include "player/config/RemoteFeatures.h"
#include "player/config/StageData.h"
#include "player/skills/EntityUtils.h"
#include "run/spells/AllSkills.h"
#include "run/state/EnemyDataSO.h"
#include "run/state/GameConfigData.h"
#include "run/world/GroundSystems.h"
#include "run/world/HeroController.h"

using engine::Assets;

namespace {

constexpr const char* kSettings = "settings/game";
constexpr int kHolders = 6;  // one for each archetype, and one for a hero without a weapon

// Null if the asset has another type or is faulty: the check of single files reports that.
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
      const AllSkills::Names names = AllSkills::OfDefinitions();
      CheckSkills<ActiveSkillData>("SkillDataRefs", settings->SkillDataRefs, names.active);
      CheckSkills<EvolveSkillData>("EvolveSkillDataRefs", settings->EvolveSkillDataRefs, names.evolved);
      CheckSkills<PassiveSkillData>("PassiveSkillDataRefs", settings->PassiveSkillDataRefs, names.passive);
      CheckIcons(*settings);
      CheckSounds(names.active);
      CheckSounds(names.evolved);
      CheckNamed("skills", {settings->SkillDataRefs, settings->EvolveSkillDataRefs, settings->PassiveSkillDataRefs});
      CheckNamed("stages", {settings->stageDataRefs, {settings->tutorialStageDataRef}});
      CheckLooks(settings->ingameAssetRefs.visualRefs);
      CheckArenas(settings->stageDataRefs);
    }
    for (const std::string& path : Assets::Below("enemies/kinds")) {
      if (const auto kind = Find<EnemyDataSO>(path)) CheckRemains(path, *kind);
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
      if (!skill) return;  // a faulty skill has no id to compare
      ids.push_back(skill->id);
      if (skill->GetName().empty()) Tell(each.Path(), fmt::format("there is no text 'skillName_{}'", skill->id));
      if (skill->GetDesc(0).empty()) Tell(each.Path(), fmt::format("there is no text 'skillDesc_{}'", skill->id));
    }
    for (const std::string& name : names) {
      const auto count = std::count(ids.begin(), ids.end(), name);
      if (count != 1) Tell(kSettings, fmt::format("{}: {} of its skills have the id '{}', not one", list, count, name));
    }
  }

  // Menus find a spell's icon by its type.
  void CheckIcons(const GameSettings& settings) {
    for (const auto& spells : {settings.SkillDataRefs, settings.EvolveSkillDataRefs}) {
      for (const engine::AssetRef& each : spells) {
        const auto& icons = settings.skillSettings.skillsDictionary;
        if (std::none_of(icons.begin(), icons.end(), [&](const auto& icon) { return icon.second == each; }))
          Tell(kSettings, fmt::format("skillsDictionary: '{}' is missing", each.Path()));
      }
    }
  }

  // A spell or weapon that no file gives sounds is silent in runs.
  void CheckSounds(const std::vector<std::string>& spells) {
    const std::string folder = fmt::format("{}/Skills", SfxManager::SfxPath);
    std::vector<SkillType> heard;
    for (const std::string& path : Assets::Below(folder)) {
      if (const auto sounds = Find<SfxData>(path)) heard.push_back(sounds->skillType);
    }
    for (const std::string& name : spells) {
      const SkillType spell = EntityUtils::StringToSkillType(name);
      if (std::ranges::find(heard, spell) == heard.end())
        Tell(fmt::format("{}/{}", folder, engine::EnumName(spell)), "it is missing: nothing says what is heard of it");
    }
  }

  // What stands in the folder, but in no list of the settings, is never loaded.
  void CheckNamed(const std::string& folder, const std::vector<engine::List<engine::AssetRef>>& lists) {
    for (const std::string& path : Assets::Below(folder)) {
      const bool isPart = path.find('/', folder.size() + 1) != std::string::npos;
      const auto names = [&path](const auto& list) { return list.Contains(path); };
      if (!isPart && std::none_of(lists.begin(), lists.end(), names)) Tell(path, "settings/game doesn't name it");
    }
  }

  // Checks that each spell of a stage has a look. Looks of evolved spells begin with the spell's name and "_".
  void CheckLooks(const engine::Map<std::string, engine::AssetRef>& looks) {
    const auto framework = Find<orvell::OrvellFrameworkSettings>("settings/framework");
    if (!framework) return;
    const auto config = orvell::ReadConfig<RemoteSpellConfigData>(framework->spellConfig);
    for (const auto& stages : {config.spells, config.evolves}) {
      for (const auto& [stage, spells] : stages) {
        for (const SkillType spell : spells) CheckLook(looks, spell);
      }
    }
  }

  void CheckLook(const engine::Map<std::string, engine::AssetRef>& looks, SkillType spell) {
    const std::string name = EntityUtils::SkillTypeToString(spell) + (EntityUtils::IsEvolved(spell) ? "_" : "");
    const bool isShown =
        EntityUtils::IsEvolved(spell)
            ? std::any_of(looks.begin(), looks.end(), [&](const auto& look) { return look.first.starts_with(name); })
            : looks.Find(name) != nullptr;
    if (!isShown) Tell(kSettings, fmt::format("visualRefs: {} has no look, a '{}'", engine::EnumName(spell), name));
  }

  void CheckArenas(const engine::List<engine::AssetRef>& stages) {
    constexpr const char* kFramework = "settings/framework";
    if (const auto framework = Find<orvell::OrvellFrameworkSettings>(kFramework)) {
      const auto config = orvell::ReadConfig<RemoteWallConfigData>(framework->wallConfig);
      for (const WallInfo& arena : config.WallInfos) CheckArena(kFramework, arena);
    }
    for (const engine::AssetRef& each : stages) {
      const auto stage = Find<StageData>(each);
      if (stage && stage->arena) CheckArena(each.Path(), *stage->arena);
    }
  }

  void CheckArena(const std::string& path, const WallInfo& arena) {
    if (arena.StageWallType != StageWallType::CLOSED) return;
    for (const float half : {arena.HalfWidth, arena.HalfHeight}) {
      if (std::fmod(2 * half, kPieceOfClosedWall) != 0)
        Tell(path,
             fmt::format("a closed arena with a half size of {} has gaps in its corners: its walls are pieces of {}",
                         half, kPieceOfClosedWall));
    }
  }

  // If the remains of a MELEE1 could walk, they would rise again at once, and for ever.
  void CheckRemains(const std::string& path, const EnemyDataSO& kind) {
    if (kind.type != EnemyType::MELEE1 || kind.baseMovementSpeed == 0) return;  // remains have no remains themselves
    const auto remains = Find<EnemyDataSO>(kind.minionSo);
    if (remains && (remains->type != EnemyType::MELEE1 || remains->baseMovementSpeed > 0)) {
      Tell(path, fmt::format("minionSo: '{}' must be a MELEE1 with a baseMovementSpeed of 0: it lies there until this "
                             "kind rises again",
                             kind.minionSo.Path()));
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
