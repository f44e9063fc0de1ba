// The HTTP part of SocketServer. It is a separate file because it takes as long to compile as the rest of SocketServer.
#pragma once
#include "portal/server_loop.h"
#include "portal/socket_server.h"

namespace plazio {

// Accepts HTTP connections and passes their requests to socketServer.onHttpRequest, for as long as the loop runs.
boost::asio::awaitable<void> ServeHttp(ServerLoop& loop, ServerLoop::Acceptor& acceptor, SocketServer& socketServer);

}  // namespace plazio
