#pragma once
#include <string>
#include <string_view>

#include "audio/engine/nodes/AudioParameter.h"

namespace quellon::audio {

class AudioNode;
class PlaybackInstance;

// Moves one parameter of a node while the game runs. The game sets a named input ("core_rush") or state ("Meta_Core");
// the modifier turns it into the output that the node combines with its own value.
//   { "ParameterToModify": "Volume", "TriggerName": "Meta_Core", "InitialInputValue": 1,
//     "Modification": "StateSwitch", "SwitchStates": { "Core": 0, "Meta": 1 } }
class ParameterModifier {
 public:
  MEMBER_ENUM(ModificationType, DirectModifier, ResponseCurve, StateSwitch)
  MEMBER_ENUM(Origin, Editor, NodeMixerUserMute, NodeMixerSoloMute, NodeMixerSoloedNode, NodeMixerMixLevel)
  static std::string GetOriginDisplayName(Origin origin);

  struct SwitchState {
    std::string StateString;
    float StateValue = 0;
    RECORD(SwitchState, StateString, StateValue)
  };

  ParameterModifier() = default;
  ParameterModifier(FloatParameter parameterToModify, Origin origin)
      : parameterToModify(parameterToModify), origin(origin) {}
  std::shared_ptr<ParameterModifier> Clone() const;
  void CopyValuesFrom(const ParameterModifier& other);
  // How likely two modifiers are the same one in two versions of a tree; 0: they are not.
  int GetMatchScore(const ParameterModifier& other) const;

  // The input of the whole node, reached after so many seconds. One that targets only instances gives it to those that
  // play below the node.
  void SetInputValue(AudioNode& node, float value, float transitionSeconds);
  // Sets the input for one playback, or for all that follow an object; only if the modifier targets single sounds.
  void SetInputValue(AudioNode& node, float value, const PlaybackInstance& playback, float transitionSeconds);
  void SetInputValue(AudioNode& node, float value, const engine::SceneObject& followed, float transitionSeconds);
  void SetInitialInputValue(AudioNode& node, float value);
  void UpdateChangingValues(AudioNode& node, double clockNow);

  const SwitchState* GetSwitchStateOrNull(std::string_view stateString) const;
  bool HasStateSwitchValue(std::string_view stateString) const { return GetSwitchStateOrNull(stateString); }
  float GetStateSwitchValue(std::string_view stateString) const;  // the parameter's default when there is none
  void AddSwitchState(const std::string& stateString);
  void SetStateSwitchValue(const std::string& stateString, float value);
  void RemoveSwitchState(std::string_view stateString);
  bool SetStateString(std::string_view stateString, const std::string& newStateString);  // false: the name stays
  void SetState(AudioNode& node, std::string_view state, float transitionSeconds);

  void SetModificationType(AudioNode& node, ModificationType value);
  void SetResponseCurve(AudioNode& node, const engine::Curve& curve);
  void SetTargetOnlyInstances(bool value) { targetOnlyInstances = value; }
  void SetTriggerName(AudioNode& node, const std::string& name);

  Origin GetOrigin() const { return origin; }
  FloatParameter ParameterToModify() const { return parameterToModify; }
  ModificationType Modification() const { return modification; }
  float InitialInputValue() const { return initialInputValue; }
  bool TargetOnlyInstances() const { return targetOnlyInstances; }
  const engine::Curve& ResponseCurve() const { return responseCurve; }
  const std::string& TriggerName() const { return triggerName; }
  const engine::List<SwitchState>& SwitchStates() const { return switchStates; }
  bool IsChanging() const { return currentInput != targetInput; }
  float DirectModifier() const { return currentOutput; }

 private:
  void UpdateOutputValue(AudioNode& node);

  FloatParameter parameterToModify = FloatParameter::Volume;
  Origin origin = Origin::Editor;
  float initialInputValue = 0;
  ModificationType modification = ModificationType::DirectModifier;
  bool targetOnlyInstances = false;
  engine::Curve responseCurve;
  std::string triggerName;
  engine::List<SwitchState> switchStates;

  float currentOutput = 0, currentInput = 0, startInput = 0, targetInput = 0;
  double transitionSeconds = 0, transitionStart = 0;

  RECORD(ParameterModifier, (parameterToModify, Key("ParameterToModify")), (origin, Key("Origin")),
         (initialInputValue, Key("InitialInputValue")), (modification, Key("Modification")),
         (targetOnlyInstances, Key("TargetOnlyInstances")), (responseCurve, Key("ResponseCurve")),
         (triggerName, Key("TriggerName")), (switchStates, Key("SwitchStates")))
};

void ReadJson(const engine::Json& from, engine::List<ParameterModifier::SwitchState>& states);

}  // namespace quellon::audio
