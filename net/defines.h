// Error codes, kinds of requests and results that the library passes to callbacks.
#pragma once
#include <boost/describe/enum.hpp>

namespace plazio {

// Why a request failed.
enum class ErrorCode {
  TIMEOUT = -1,               // no reply in time, or an unreadable one
  UNKNOWN = 0,                // the server gave no reason, or one that has no name here
  LOGINED_OTHER_SERVICE = 1,  // sent only as a simulated fault
  ROOM_DOES_NOT_EXIST = 2,
  ALEADY_JOINED_ROOM = 3,  // the user has a seat in some room
};
BOOST_DESCRIBE_ENUM(ErrorCode, TIMEOUT, UNKNOWN, LOGINED_OTHER_SERVICE, ROOM_DOES_NOT_EXIST, ALEADY_JOINED_ROOM)

// Tells the session's onErrorCommandListeners which request failed. CONNECT is unused, because onConnectListeners
// report a failed connect. The app sends only the request for AUTHENTICATE.
enum class SessionCommands { CONNECT, AUTHENTICATE, CHANNEL_LIST, CHANNEL_INFO };
BOOST_DESCRIBE_ENUM(SessionCommands, CONNECT, AUTHENTICATE, CHANNEL_LIST, CHANNEL_INFO)

// Tells a user's onErrorCommandListeners which request failed. LOGIN stands for a LoginReq, and so on. The app
// sends only the first four requests.
enum class UserCommands {
  LOGIN,
  CREATE_ROOM,
  JOIN_ROOM,
  AUTOJOIN_ROOM,
  NAMED_AUTOJOIN_ROOM,
  LEAVE_ROOM,
  MOVE_CHANNEL,
  SNAPSHOT,
  LOGOUT,
};
BOOST_DESCRIBE_ENUM(UserCommands, LOGIN, CREATE_ROOM, JOIN_ROOM, AUTOJOIN_ROOM, NAMED_AUTOJOIN_ROOM, LEAVE_ROOM,
                    MOVE_CHANNEL, SNAPSHOT, LOGOUT)

// Same values as in Base.ResultCodeLogin. A value without a name here is passed on unchanged. The server sends only
// the values that have a comment.
enum class LoginResultType {
  LOGIN_SUCCESS,       // the request is valid, but the reply's payload may still refuse the player
  LOGIN_FAIL_CONTENT,  // an id, the game or the token of the login is not valid
  LOGIN_FAIL_LOGINED_OTHER_SERVICE,
  LOGIN_FAIL_LOGINED_SAME_SERVICE,
  LOGIN_FAIL_INVALID_SERVICEID,  // the service id is unknown
  LOGIN_FAIL_INVALID_USERTYPE,
  LOGIN_FAIL_LOGINED_OTHER_CHANNEL,
};

// Whether the server chose a new room (CREATE), an existing one (JOIN) or none (NOT_FOUND). The user is in the room
// only if the reply's room id is not empty.
//
// Same values as in Base.AutoJoinResultType. A value without a name here is passed on unchanged.
enum class AutoJoinRoomResultType { CREATE, JOIN, NOT_FOUND };

}  // namespace plazio
