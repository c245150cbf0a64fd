#include "partners/brennet/Application.h"

#include <algorithm>
#include <limits>
#include <list>
#include <map>

#include "engine/core/Static.h"

using namespace engine;

namespace brennet {

namespace {

struct Waiting {
  const Service* asked;
  Completion<std::optional<int>> answer;
  std::optional<int> error;
  int64_t frame;  // the frame in which it was asked
  double due;

  bool IsDue() const { return Time::Frame() > frame && Time::UnscaledNow() >= due; }
};

struct State {
  std::list<Waiting> waiting;
  std::map<std::string, std::list<Application::Answer>> planned;
  bool isSuspended = false;
};
Static<State> state;

}  // namespace

// One answer at a time, since its handler may dispose of the next one's service.
void Application::Update() {
  while (!state->isSuspended) {
    const auto next =
        std::find_if(state->waiting.begin(), state->waiting.end(), [](auto& each) { return each.IsDue(); });
    if (next == state->waiting.end()) return;
    Waiting waiting = std::move(*next);
    state->waiting.erase(next);
    waiting.answer.Set(waiting.error);
  }
}

void Application::Suspend() { state->isSuspended = true; }
void Application::Activate() { state->isSuspended = false; }
void Application::AnswerNext(const std::string& operation, Answer answer) {
  state->planned[operation].push_back(answer);
}

Application::Answer Application::TakePlanned(const std::string& operation) {
  std::list<Answer>& planned = state->planned[operation];
  if (planned.empty()) return {};
  const Answer answer = planned.front();
  planned.pop_front();
  return answer;
}

Task<std::optional<int>> Application::Answered(const Service* asked, const std::string& operation, float seconds) {
  const Answer planned = TakePlanned(operation);
  Waiting waiting{.asked = asked, .answer = {}, .error = planned.error, .frame = Time::Frame()};
  waiting.due = planned.isLost ? std::numeric_limits<double>::infinity()
                               : Time::UnscaledNow() + std::max(seconds, planned.after) - kAlmost;
  const Task<std::optional<int>> answer = waiting.answer;
  if (!asked || asked->IsAlive()) state->waiting.push_back(std::move(waiting));
  return answer;
}

void Service::Dispose() {
  isAlive = false;
  state->waiting.remove_if([this](const Waiting& each) { return each.asked == this; });
}

}  // namespace brennet
