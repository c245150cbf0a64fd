#pragma once
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/data/Record.h"

// The templates of everything in a run.
struct IngameAssetRefs {
  // Looks by the name in an entity's `Prefab`.
  engine::Map<std::string, engine::AssetRef> visualRefs = engine::Map<std::string, engine::AssetRef>::New();
  // Templates of bodies in the physics world.
  engine::AssetRef powerupPhysicsObjectRef, chestPhysicsObjectRef, keyPhysicsObjectRef,
      reflectedProjectilePhysicsObjectRef, tornadoPhysicsObjectRef, blessingPhysicsObjectRef, containerPhysicsObjectRef,
      enemyBuffAuraPhysicsObjectRef, enemyAuraPhysicsObjectRef, enemyOrbsPhysicsObjectRef, enemyBombsPhysicsObjectRef,
      enemyPoisonZonePhysicsObjectRef, enemyProjectilePhysicsObjectRef, enemyRangeLaserPhysicsObjectRef,
      divinePalmPhysicsObjectRef, infernoRushPhysicsObjectRef, infernoRushTrailPhysicsObjectRef,
      sonicLancePhysicsObjectRef, frostAuraExplosionPhysicsObjectRef, frostAuraPhysicsObjectRef,
      unstableSurgePhysicsObjectRef, unstableSurgeExplosionPhysicsObjectRef, wallPhysicsObjectRef,
      bossAndElitePhysicsObjectRef, enemyPhysicsObjectRef, fireballExplosionPhysicsObjectRef,
      spellbookPulsePhysicsObjectRef, staffExplosionPhysicsObjectRef, bouncerPhysicsObjectRef,
      swarmBossPhysicsObjectRef, enemySplittingProjectilePhysicsObjectRef, beamOrbsBeamPhysicsObjectRef,
      burningBlastMeteorPhysicsObjectRef, xpPhysicsObjectRef, blessingShrinePhysicsObjectRef,
      bossEncounterPhysicsObjectRef, guardianEncounterPhysicsObjectRef, guardianChestPhysicsObjectRef,
      enemyBossLaserPhysicsObjectRef, enemyMovingZonesPhysicsObjectRef, discnadoTornadoPhysicsObjectRef,
      frostBeamBeamPhysicsObjectRef;

  RECORD(IngameAssetRefs, visualRefs, powerupPhysicsObjectRef, chestPhysicsObjectRef, keyPhysicsObjectRef,
         reflectedProjectilePhysicsObjectRef, tornadoPhysicsObjectRef, blessingPhysicsObjectRef,
         containerPhysicsObjectRef, enemyBuffAuraPhysicsObjectRef, enemyAuraPhysicsObjectRef, enemyOrbsPhysicsObjectRef,
         enemyBombsPhysicsObjectRef, enemyPoisonZonePhysicsObjectRef, enemyProjectilePhysicsObjectRef,
         enemyRangeLaserPhysicsObjectRef, divinePalmPhysicsObjectRef, infernoRushPhysicsObjectRef,
         infernoRushTrailPhysicsObjectRef, sonicLancePhysicsObjectRef, frostAuraExplosionPhysicsObjectRef,
         frostAuraPhysicsObjectRef, unstableSurgePhysicsObjectRef, unstableSurgeExplosionPhysicsObjectRef,
         wallPhysicsObjectRef, bossAndElitePhysicsObjectRef, enemyPhysicsObjectRef, fireballExplosionPhysicsObjectRef,
         spellbookPulsePhysicsObjectRef, staffExplosionPhysicsObjectRef, bouncerPhysicsObjectRef,
         swarmBossPhysicsObjectRef, enemySplittingProjectilePhysicsObjectRef, beamOrbsBeamPhysicsObjectRef,
         burningBlastMeteorPhysicsObjectRef, xpPhysicsObjectRef, blessingShrinePhysicsObjectRef,
         bossEncounterPhysicsObjectRef, guardianEncounterPhysicsObjectRef, guardianChestPhysicsObjectRef,
         enemyBossLaserPhysicsObjectRef, enemyMovingZonesPhysicsObjectRef, discnadoTornadoPhysicsObjectRef,
         frostBeamBeamPhysicsObjectRef)
};
