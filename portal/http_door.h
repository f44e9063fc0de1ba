// The HTTP side of Doors. It stands apart because it takes as long to compile as all the rest of them.
#pragma once
#include "portal/doors.h"
#include "portal/entrance.h"

namespace plazio {

// Answers what is asked at this port, as doors.asked says, for as long as the loop runs.
boost::asio::awaitable<void> AnswerHttp(Entrance& entrance, Entrance::Port& port, Doors& doors);

}  // namespace plazio
