#pragma once
#include <string>
#include <thread>
#include <vector>

// A desktop that notes what it is told, in place of the one of whoever runs the tests: a session's bus and the service
// for notifications in one.
class Desktop {
 public:
  Desktop();
  ~Desktop();
  Desktop(const Desktop&) = delete;
  Desktop& operator=(const Desktop&) = delete;

  std::vector<std::string> Told();  // "Notify 0 title: text", "CloseNotification 1"; notices count from 1

 private:
  struct State;
  State* state;
  std::thread thread;
};
