#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "ecs/Entity.h"
#include "ecs/Listener.h"
#include "engine/content/AssetRef.h"
#include "engine/core/List.h"
#include "engine/core/Map.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/core/Tween.h"

// Only declared here: components hold handles, pointers and numbers, no whole objects.
namespace engine {
class Animator;
class AudioSource;
class Body;
class Collider;
class LineRenderer;
class Material;
class ParticleSystem;
class Renderer;
class SceneObject;
}  // namespace engine

class Again;
class VisualReferences;
struct EnemyData;
struct EnemyDataSO;
struct EventData;
struct GameConfigData;
struct Impact;
struct SkillPattern;
struct StageData;
enum class BlessingType : int;
enum class EncounterType : int;
enum class Exit : int;
enum class GameplayBuff : int;
enum class GameplayDebuff : int;
enum class SkillType : int;

using ImpactRule = bool (*)(Impact& impact);
