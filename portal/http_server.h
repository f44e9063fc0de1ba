// The HTTP side of Doors. It stands apart because it takes as long to compile as all the rest of them.
#pragma once
#include "portal/server_loop.h"
#include "portal/socket_server.h"

namespace plazio {

// Answers what is asked at this port, as doors.asked says, for as long as the loop runs.
boost::asio::awaitable<void> ServeHttp(ServerLoop& entrance, ServerLoop::Acceptor& port, SocketServer& doors);

}  // namespace plazio
