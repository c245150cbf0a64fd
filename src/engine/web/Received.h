#pragma once
#include <cstdint>

namespace engine {

// How many bytes have arrived on a connection.
uint64_t BytesReceived(int socket);

}  // namespace engine
