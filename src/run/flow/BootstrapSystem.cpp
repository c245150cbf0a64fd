/*
 * Fills the contexts with what a run needs at its start, in one pass through Initialize. The saved
 * data and the current RunKind decide what is made: where the ground lies, which buffs hold, and
 * which skills can be had. Ground and corridor walls are placed from the shared start, so it must
 * be settled before either is created. Stage data must already be in the state context, and the
 * state entity comes last because others take it as the sign of success.
 */
#include "run/flow/BootstrapSystem.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "engine/audio/AudioSource.h"
#include "engine/content/Assets.h"
#include "engine/core/SceneObject.h"
#include "engine/world/Ground.h"
#include "player/config/GameSettings.h"
#include "player/config/RemoteConfigData.h"
#include "player/heroes/HeroesData.h"
#include "player/progress/BossRushData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/TrackingEventData.h"
#include "run/flow/Trial.h"
#include "run/pickups/Boxes.h"
#include "run/spells/AllSkills.h"
#include "run/state/Counters.h"
#include "run/state/GameStateSaveData.h"
#include "run/state/RunKind.h"
#include "run/ultimates/Ultimate.h"
#include "run/world/GroundSystems.h"
#include "run/world/Walls.h"

using engine::AssetRef;
using engine::Vec2;
using engine::Vec3;

void BootstrapSystem::Initialize() {
  const GameStateSaveData& save = Saved<GameStateSaveData>();
  const RunKind& kind = RunKind::Current();
  // Ground lies on a grid: so a continued run has the same trees where the hero stands.
  if (kind.isContinued) start = Vec3(glm::round(Vec2(save.playerPos()) / kChunkSize) * kChunkSize, 0);
  const StageData& data = *state.stageData().value;
  FindSoundSources();
  CreateUlti();
  SetBuffs();
  auto& tries = Saved<TrackingEventData>();
  const int counted = tries.GetStageAttempts(kind.stage) + tries.GetReplayStageAttempts(kind.stage);
  // If two runs were counted before, a new run gets 2. When that run is continued it has been
  // counted itself, and 3 - 1 gives 2 again, so both see the same number.
  engine::Ground::visits = std::max(counted - (kind.isContinued ? 1 : 0), 0);  // a run counts once it has begun
  CreateGround(data);
  // A stage without an arena gives null here and stays open: no wall entities, flags or sizes are
  // set.
  if (const WallInfo* wall = WallUtils::ArenaOf(data)) HandleWall(*wall, data);
  const bool hasAll = kind.IsBossRush() || !Trial::wanted->empty();
  AllSkills::Create(contexts,
                    hasAll ? ConvertedPlayerData::GetAllSkills() : Saved<ConvertedPlayerData>().GetUnlockedSkills());
  CreateState(kind.stage);  // last: GameController takes a run without it as failed
}

void BootstrapSystem::CreateState(int stage) {
  // The flag comes first, since stateEntity() in the next lines is the entity that carries it.
  state.isState(true);
  state.stateEntity()->ReplaceLevel(stage);
  state.stateEntity()->ReplaceLastActiveTime(0);
  state.ReplaceWaveDuration(SaveLoadManager::remoteConfigData().GetStageWaveDuration(stage));
  state.ReplaceTime(0);
  // Lies ten seconds before the start, so whatever measures the time since a boss died finds at
  // least 10 from the first frame on.
  state.ReplaceBossKillTime(-10);
  state.ReplaceLastTimeCheck(0);
  state.ReplaceLastDamaged(0);
  state.ReplaceLastMoved(0);
  Counters::Begin(state);
  // How many boxes came without a potion, magnet or buff, and from which wave on each of these may come.
  state.ReplaceHealPowerupBLPCount(0);
  state.ReplaceMagnetPowerupBLPCount(0);
  state.ReplaceBuffPowerupBLPCount(0);
  Boxes::LetKindsRest(state);
  state.ReplaceContainerSpawnData({{0, 0}});
}

// Both values are set in every run, as None where they don't apply, so that they can be read
// without a check. A boss rush has the day's buff at any difficulty, but the day's debuff only at
// difficulty 1.
void BootstrapSystem::SetBuffs() {
  const auto& day = Saved<BossRushData>();
  const bool isRush = RunKind::Current().IsBossRush(), isExtreme = *BossRushData::difficulty == 1;
  game.ReplaceGameplayBuff(isRush ? day.buff : GameplayBuff::None);
  game.ReplaceGameplayDebuff(isRush && isExtreme ? day.debuff : GameplayDebuff::None);
}

void BootstrapSystem::FindSoundSources() {
  // The result of Find is used unchecked, so the scene must hold all three named objects before
  // Initialize runs.
  const auto find = [](const char* name) { return engine::SceneObject::Find(name)->Get<engine::AudioSource>(); };
  game.ReplaceAudioSource(find("Game_SoundAudioSource"));
  game.ReplaceXPAudioSource(find("Game_XPAudioSource"));
  game.ReplaceHitAudioSource(find("Game_HitAudioSource"));
}

void BootstrapSystem::CreateUlti() {
  const Hero& hero = *Saved<HeroesData>().GetCurrentHero();
  // A hero without an active ultimate gets no ultimate entity, and its asset isn't asked for.
  if (hero.GetActiveUltiType() == UltiType::none) return;
  Ultimate::Create(hero.GetActiveUltiType(), *engine::Assets::Load<UltiData>(hero.GetUltiRef()), hero.GetStars());
}

// ---- Ground and walls

void BootstrapSystem::CreateGround(const StageData& stage) {
  for (const bool isTop : {true, false}) {
    for (const bool isLeft : {true, false}) {
      GameEntity& chunk = *game.CreateEntity();
      chunk.isGroundChunk(true);
      chunk.AddAddressablePrefab(stage.groundChunkAssetReference);
      // The four chunks form a square whose top left one lies at start; the others lie one chunk
      // to the right, one down, or both. That is why the top left one is marked as current.
      chunk.AddPosition(start + Vec3(isLeft ? 0 : kChunkSize, isTop ? 0 : -kChunkSize, 0));
      chunk.isLeft(isLeft), chunk.isRight(!isLeft);
      chunk.isTop(isTop), chunk.isBottom(!isTop);
      if (isLeft && isTop) chunk.isCurrentChunk(true);
    }
  }
}

void BootstrapSystem::HandleWall(const WallInfo& wall, const StageData& stage) {
  const bool isVertical = wall.StageWallType == StageWallType::VERTICAL,
             isHorizontal = wall.StageWallType == StageWallType::HORIZONTAL;
  // A corridor follows the hero only along its length. Across it, the middle stays at 0: a
  // vertical one takes y from start and keeps x at 0. A closed arena lies around the origin
  // whatever start is.
  const Vec3 middle(isHorizontal ? start.x : 0, isVertical ? start.y : 0, 0);
  game.isVerticalWall(isVertical);
  game.isHorizontalWall(isHorizontal);
  game.isClosedWall(!isVertical && !isHorizontal);
  if (game.isClosedWall()) {
    CreateClosedWalls(wall, stage.closedWallAssetReference);
  } else {
    CreateCorridor(middle, isVertical ? Vec3(0, kChunkSize, 0) : Vec3(kChunkSize, 0, 0), stage.wallAssetReference);
  }
  // Only the directions that walls block get a size: a vertical corridor has a width, a horizontal
  // one a height, and a closed arena both.
  if (!isHorizontal) game.ReplaceWallWidth(wall.HalfWidth);
  if (!isVertical) game.ReplaceWallHeight(wall.HalfHeight);
  GameEntity& physics = *game.CreateEntity();
  physics.AddPhysicsPrefab(SaveLoadManager::Refs().ingameAssetRefs.wallPhysicsObjectRef);
  physics.AddPosition(middle);
  physics.isWall(true);
  game.isWallSpawn(true);
}

void BootstrapSystem::CreateCorridor(Vec3 middle, Vec3 step, const AssetRef& piece) {
  for (const int side : {0, 1, -1}) {
    GameEntity& part = *game.CreateEntity();
    part.isWall(true);
    part.AddAddressablePrefab(piece);
    part.AddPosition(middle + step * static_cast<float>(side));
    part.isMiddle(side == 0);
    // In a horizontal corridor the step goes along x, so there the "top" piece is the right one
    // and the "bottom" piece the left one.
    part.isTop(side == 1);
    part.isBottom(side == -1);
  }
}

void BootstrapSystem::CreateClosedWalls(const WallInfo& wall, const AssetRef& piece) {
  const auto create = [this, &piece](float half, Vec2 from, Vec2 way, void (GameEntity::*side)(bool)) {
    // The first piece stands one length ahead: a piece reaches back from its place.
    for (const Vec2 place :
         ClosedWallSpawner(kPieceOfClosedWall).GetSpawnPositions(2 * half, from + way * kPieceOfClosedWall, way)) {
      GameEntity& part = *game.CreateEntity();
      part.isWall(true);
      (part.*side)(true);
      part.AddAddressablePrefab(piece);
      part.AddPosition(Vec3(place, 0));
    }
  };
  // The side walls are laid from the bottom up at x = 0, and the upper and lower ones from the
  // right end to the left at y = 0. Both use the same prefab, so only the flag tells later which
  // kind a piece is.
  create(wall.HalfHeight, {0, -wall.HalfHeight}, {0, 1}, &GameEntity::isLeftRightWall);
  create(wall.HalfWidth, {wall.HalfWidth, 0}, {-1, 0}, &GameEntity::isUpDownWall);
}
