#include "engine/web/Received.h"

// The system's own header has the counter, the library's has not, and no file can include both.
#include <linux/tcp.h>
#include <netinet/in.h>
#include <sys/socket.h>

namespace engine {

uint64_t BytesReceived(int socket) {
  tcp_info info{};
  socklen_t size = sizeof info;
  return getsockopt(socket, IPPROTO_TCP, TCP_INFO, &info, &size) == 0 ? info.tcpi_bytes_received : 0;
}

}  // namespace engine
