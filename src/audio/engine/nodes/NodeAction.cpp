/*
 * Tells which actions start playback, scores how well two actions of two trees match, and reads a
 * node's actions from JSON, given as a list or as an object keyed by event name.
 */
#include "audio/engine/nodes/NodeAction.h"

#include "audio/engine/nodes/AudioNode.h"
#include "engine/data/Json.h"

namespace quellon::audio {

bool NodeAction::IsPlayAction(ActionType type) {
  using enum ActionType;
  return type == Play || type == PlayRandom || type == PlayRandomAvoidRepeat || type == PlayNext ||
         type == PlayAllSequentially;
}

int NodeAction::GetMatchScore(const NodeAction& first, const NodeAction& second) {
  if (!first.AudioNode || !second.AudioNode || first.EventName != second.EventName ||
      first.ExecutedAction != second.ExecutedAction) {
    return 0;
  }
  // Searches by address, so twins with equal content keep separate places. Place 2 in both lists
  // scores 3, place 2 against place 0 scores 1.
  const auto placeOf = [](const NodeAction& action) {
    const NodeActionList& all = action.AudioNode->GetNodeActions();
    return std::find_if(all.begin(), all.end(), [&](const auto& each) { return each.get() == &action; }) - all.begin();
  };
  return placeOf(first) == placeOf(second) ? 3 : 1;
}

void ReadJson(const engine::Json& from, NodeActionList& actions) {
  if (from.IsList()) return engine::ReadJson<std::shared_ptr<NodeAction>>(from, actions);  // several answer one event
  actions = NodeActionList::New();
  for (const auto& [eventName, what] : from.AsObject()) {
    engine::json::At(eventName, [&, &eventName = eventName, &what = what] {
      const auto action = std::make_shared<NodeAction>();
      if (what.IsText()) {
        engine::ReadJson(what, action->ExecutedAction);
      } else {
        engine::ReadJson(what, *action);
      }
      // Set after reading, so the key wins over an EventName inside the object.
      action->EventName = eventName;
      actions.Add(action);
    });
  }
}

}  // namespace quellon::audio
