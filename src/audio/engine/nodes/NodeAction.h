#pragma once
#include <memory>
#include <string>

#include "audio/engine/nodes/AudioParameter.h"
#include "engine/core/Ref.h"

namespace quellon::audio {

class AudioNode;

// What posting an audio event does to a node. Data writes the event with the action's type, or with all that counts:
//   "NodeActions": { "gp_hit": "PlayRandom", "mus_boss": { "ExecutedAction": "Play", "FadeOverride": true } }
class NodeAction {
 public:
  MEMBER_ENUM(ActionType, Play, Stop, PlayRandom, PlayRandomAvoidRepeat, PlayNext, GetNodeReference, StopSpecific,
              PlayAllSequentially)
  using LimitMode = audio::LimitMode;

  std::string EventName;
  ActionType ExecutedAction = ActionType::Play;
  int Index = 0;              // for tools
  bool FadeOverride = false;  // FadeDuration instead of the fades of the nodes
  float FadeDuration = 0;
  float Delay = 0;                // for tools
  bool CooldownOverride = false;  // Cooldown counts, not that of the node
  Range Cooldown;
  LimitMode InstanceLimitMode = LimitMode::DiscardOldest;
  int MaxFadingInstancesForDiscard = 0;  // so many of the discarded sounds may fade out; the others stop at once
  int StoredDataVersion = 0;

  static bool IsPlayAction(ActionType type);
  // How likely two actions are the same one in two versions of a tree; 0: they are not.
  static int GetMatchScore(const NodeAction& first, const NodeAction& second);

  // Set while the game runs: the node that the action belongs to.
  engine::Ref<audio::AudioNode> AudioNode;
  std::optional<double> LastExecutionTime;  // none: never

  RECORD(NodeAction, EventName, ExecutedAction, Index, FadeOverride, FadeDuration, Delay, CooldownOverride, Cooldown,
         InstanceLimitMode, MaxFadingInstancesForDiscard, StoredDataVersion)
};

using NodeActionList = engine::List<std::shared_ptr<NodeAction>>;
void ReadJson(const engine::Json& from, NodeActionList& actions);

}  // namespace quellon::audio
