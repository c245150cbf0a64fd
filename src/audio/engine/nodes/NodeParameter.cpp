#include "audio/engine/nodes/NodeParameter.h"

#include "audio/engine/nodes/AudioNode.h"
#include "audio/engine/nodes/RealtimeParameters.h"

namespace quellon::audio {
namespace {

// All modifiers of the node for this parameter, in a list of their own: the caller removes them one by one.
std::vector<std::shared_ptr<ParameterModifier>> ModifiersOf(AudioNode& node, ParameterKind kind) {
  std::vector<std::shared_ptr<ParameterModifier>> found;
  for (const std::shared_ptr<ParameterModifier>& each : node.GetParameterModifiers()) {
    if (static_cast<ParameterKind>(each->ParameterToModify()) == kind) found.push_back(each);
  }
  return found;
}

}  // namespace

NodeParameter NodeParameter::CopyWithModifiers(AudioNode& sourceNode) const {
  NodeParameter copy(Kind, std::make_shared<AnyParameter>(ParameterDefaults::Fresh()[static_cast<size_t>(Kind)]));
  copy.ParameterModifiers = ModifiersOf(sourceNode, Kind);
  return copy;
}

NodeParameter NodeParameter::GetCopy(AudioNode& sourceNode) const {
  NodeParameter copy = CopyWithModifiers(sourceNode);
  std::visit(
      [&]<class T>(const AudioParameter<T>& own) {
        if (!own.IsEnabled()) return;
        auto& fresh = std::get<AudioParameter<T>>(*copy.ParameterInstance);
        fresh.SetEnabled(true, false);
        fresh.SetValue(own.Value(), false);
      },
      *ParameterInstance);
  return copy;
}

NodeParameter NodeParameter::GetCombinedCopy(AudioNode& sourceNode) const {
  NodeParameter copy = CopyWithModifiers(sourceNode);
  std::visit(
      [&]<class T>(AudioParameter<T>& fresh) {
        fresh.SetEnabled(true, false);
        fresh.SetValue(sourceNode.GetCombinedValueFor<T>(Kind), false);
      },
      *copy.ParameterInstance);
  return copy;
}

void NodeParameter::Paste(AudioNode& targetNode, const NodeParameter& pasted) {
  if (ParameterInstance->index() != pasted.ParameterInstance->index()) return;
  std::visit(
      [&]<class T>(AudioParameter<T>& own) {
        const auto& other = std::get<AudioParameter<T>>(*pasted.ParameterInstance);
        own.SetValue(other.Value(), false);
        own.SetEnabled(other.IsEnabled(), false);
      },
      *ParameterInstance);
  for (const std::shared_ptr<ParameterModifier>& each : ModifiersOf(targetNode, Kind)) {
    RealtimeParameters::RemoveParameterModifier(targetNode, each);
  }
  for (const std::shared_ptr<ParameterModifier>& each : pasted.ParameterModifiers) {
    RealtimeParameters::AddParameterModifierCopy(targetNode, *each);
  }
}

}  // namespace quellon::audio
