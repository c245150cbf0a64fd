#pragma once
#include <string>

#include "engine/core/Log.h"

// The program without a window, for whoever plays whole runs.
namespace Program {

void Start(const std::string& folder);  // at home, with what is saved there
void Boot(const std::string& folder);   // by the loading screen, with all services: a new player fights at once
void End();                             // saves nothing: only files are left

// Throws if faults were logged since the last call.
void ExpectNoFaults(engine::Log::Capture& log);

}  // namespace Program
