#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "audio/engine/nodes/ParameterModifier.h"
#include "engine/core/Ref.h"

namespace quellon::audio {

// Which modifiers listen to which name. The game sets inputs and states through Core.
class RealtimeParameters {
 public:
  struct Listener {
    engine::Ref<AudioNode> node;
    std::shared_ptr<ParameterModifier> modifier;
  };

  static void Set(std::string_view realTimeParameterName, float inputValue, float transitionSeconds);
  static void Set(std::string_view realTimeParameterName, float inputValue, const engine::SceneObject& followed,
                  float transitionSeconds);
  static void Set(std::string_view realTimeParameterName, float inputValue, const PlaybackInstance& target,
                  float transitionSeconds);
  static void SetState(std::string_view stateName, std::string_view state, float transitionSeconds);

  static void AddTrigger(AudioNode& node, const std::shared_ptr<ParameterModifier>& modifier);
  static void RemoveTrigger(AudioNode& node, const std::shared_ptr<ParameterModifier>& modifier);
  static void RenameParameterModifierTrigger(AudioNode& node, ParameterModifier& modifier, const std::string& newName) {
    modifier.SetTriggerName(node, newName);
  }
  static const std::vector<Listener>* GetModifiersWithTriggerName(std::string_view triggerName);  // null: unknown
  static void ClearTriggersForModifiers();

  // Modifiers that are made while the game runs, such as those of the NodeMixer.
  static std::shared_ptr<ParameterModifier> AddParameterModifier(AudioNode& node, FloatParameter parameter,
                                                                 ParameterModifier::Origin origin);
  static std::shared_ptr<ParameterModifier> AddParameterModifierCopy(AudioNode& node, const ParameterModifier& source);
  static void RemoveParameterModifier(AudioNode& node, std::shared_ptr<ParameterModifier> modifier);

  // Nodes whose modifiers glide to a new input; only these are looked at in each frame.
  static void AddNodeWithChangingParameterModifier(AudioNode& node);
  static void UpdateChangingModifiers(double clockNow);

 private:
  static void AddAndStart(AudioNode& node, const std::shared_ptr<ParameterModifier>& modifier);
};

}  // namespace quellon::audio
