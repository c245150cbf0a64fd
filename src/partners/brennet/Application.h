#pragma once
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Task.h"

namespace brennet {

// The publisher's services as a whole. Whatever they are asked, the answer comes in a later frame, within Update.
class Application {
 public:
  static void Initialize() { Activate(); }
  static void Update();   // call it once a frame
  static void Suspend();  // the program is in the background: no answers until Activate
  static void Activate();

  // How the next call of an operation is answered, such as "Session.Restore". Tests say so, several in a row, to see
  // what the game makes of it.
  struct Answer {
    std::optional<int> error = {};  // the code to fail with; nothing: as usual
    float after = 0;                // seconds, also while a run is paused
    bool isLost = false;            // the answer never comes
  };
  static void AnswerNext(const std::string& operation, Answer answer);
  static Answer TakePlanned(const std::string& operation);  // for calls that can't wait: the planned answer, if any

  // Ends when the answer to an operation is due, with the error that it is to be. Cancelled when `asked` is disposed.
  static engine::Task<std::optional<int>> Answered(const class Service* asked, const std::string& operation,
                                                   float seconds = 0);
};

// Base of the objects that the services are asked through.
class Service : public std::enable_shared_from_this<Service> {
 public:
  virtual ~Service() { Dispose(); }
  void Dispose();  // nothing is answered any more: who waits is cancelled
  bool IsAlive() const { return isAlive; }

 protected:
  engine::Task<std::optional<int>> Answered(const std::string& operation, float seconds = 0) const {
    return Application::Answered(this, operation, seconds);
  }

 private:
  bool isAlive = true;
};

}  // namespace brennet
