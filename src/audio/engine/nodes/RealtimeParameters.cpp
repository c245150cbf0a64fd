#include "audio/engine/nodes/RealtimeParameters.h"

#include <map>

#include "audio/engine/diagnostics/Logger.h"
#include "audio/engine/nodes/AudioNode.h"

namespace quellon::audio {
namespace {

using Listener = RealtimeParameters::Listener;
engine::Static<std::map<std::string, std::vector<Listener>, std::less<>>> triggersForModifiers;
engine::Static<std::vector<engine::Ref<AudioNode>>> changingNodes;

// Goes by index, since a change may add or remove others.
template <class Function>
bool ForEach(std::string_view name, Function&& function) {
  const auto found = triggersForModifiers->find(name);
  if (found == triggersForModifiers->end()) return false;
  for (size_t i = 0; i < found->second.size(); i++) {
    const Listener listener = found->second[i];
    if (listener.node && listener.modifier->TriggerName() == name) function(*listener.node, *listener.modifier);
  }
  return true;
}

template <class... Target>
void SetInput(std::string_view name, float inputValue, const Target&... targetAndSeconds) {
  const bool isKnown = ForEach(name, [&](AudioNode& node, ParameterModifier& modifier) {
    modifier.SetInputValue(node, inputValue, targetAndSeconds...);
  });
  if (!isKnown) Logger::LogError(fmt::format("Realtime Parameter not found for trigger name \"{}\"", name));
}

}  // namespace

void RealtimeParameters::Set(std::string_view name, float inputValue, float transitionSeconds) {
  SetInput(name, inputValue, transitionSeconds);
}
void RealtimeParameters::Set(std::string_view name, float inputValue, const engine::SceneObject& followed,
                             float transitionSeconds) {
  SetInput(name, inputValue, followed, transitionSeconds);
}
void RealtimeParameters::Set(std::string_view name, float inputValue, const PlaybackInstance& target,
                             float transitionSeconds) {
  SetInput(name, inputValue, target, transitionSeconds);
}
void RealtimeParameters::SetState(std::string_view stateName, std::string_view state, float transitionSeconds) {
  ForEach(stateName,
          [&](AudioNode& node, ParameterModifier& modifier) { modifier.SetState(node, state, transitionSeconds); });
}

void RealtimeParameters::AddTrigger(AudioNode& node, const std::shared_ptr<ParameterModifier>& modifier) {
  if (!modifier->TriggerName().empty()) (*triggersForModifiers)[modifier->TriggerName()].push_back({&node, modifier});
}
void RealtimeParameters::RemoveTrigger(AudioNode& node, const std::shared_ptr<ParameterModifier>& modifier) {
  const auto found = triggersForModifiers->find(modifier->TriggerName());
  if (found == triggersForModifiers->end()) return;
  std::erase_if(found->second, [&](const Listener& each) { return each.modifier == modifier; });
}
const std::vector<Listener>* RealtimeParameters::GetModifiersWithTriggerName(std::string_view triggerName) {
  const auto found = triggersForModifiers->find(triggerName);
  return found == triggersForModifiers->end() ? nullptr : &found->second;
}
void RealtimeParameters::ClearTriggersForModifiers() { triggersForModifiers->clear(); }

std::shared_ptr<ParameterModifier> RealtimeParameters::AddParameterModifier(AudioNode& node, FloatParameter parameter,
                                                                            ParameterModifier::Origin origin) {
  auto modifier = std::make_shared<ParameterModifier>(parameter, origin);
  AddAndStart(node, modifier);
  return modifier;
}
std::shared_ptr<ParameterModifier> RealtimeParameters::AddParameterModifierCopy(AudioNode& node,
                                                                                const ParameterModifier& source) {
  auto modifier = source.Clone();
  AddAndStart(node, modifier);
  return modifier;
}
void RealtimeParameters::AddAndStart(AudioNode& node, const std::shared_ptr<ParameterModifier>& modifier) {
  node.GetParameterModifiers().Add(modifier);
  AddTrigger(node, modifier);
  modifier->SetInitialInputValue(node, ParameterDefaults::Of(modifier->ParameterToModify()).DefaultValue);
}

void RealtimeParameters::RemoveParameterModifier(AudioNode& node, std::shared_ptr<ParameterModifier> modifier) {
  RemoveTrigger(node, modifier);
  node.GetParameterModifiers().Remove(modifier);
  if (!modifier->TargetOnlyInstances()) node.ApplyNodeModifiersTo(modifier->ParameterToModify());
}

void RealtimeParameters::AddNodeWithChangingParameterModifier(AudioNode& node) {
  if (std::find(changingNodes->begin(), changingNodes->end(), &node) == changingNodes->end()) {
    changingNodes->emplace_back(&node);
  }
}
void RealtimeParameters::UpdateChangingModifiers(double clockNow) {
  std::erase_if(*changingNodes, [](AudioNode* node) { return !node || !node->HasChangingModifiers(); });
  for (size_t i = 0; i < changingNodes->size(); i++) (*changingNodes)[i]->UpdateNodeModifiers(clockNow);
}

}  // namespace quellon::audio
