// Short names for the packages of the schema files: Common::UserInfo, Xito::RoomInfoReply.
#pragma once

namespace com::korvex::plazio::protocol {
namespace common {}
namespace aiocommon {}
namespace tienlen {}
namespace xito {}
namespace kimbo {}
namespace overunder {}
}  // namespace com::korvex::plazio::protocol

namespace plazio {

namespace Common = com::korvex::plazio::protocol::common;        // also has the messages of Mau binh's table
namespace Aiocommon = com::korvex::plazio::protocol::aiocommon;  // for the tables of all games
namespace Tienlen = com::korvex::plazio::protocol::tienlen;
namespace Xito = com::korvex::plazio::protocol::xito;
namespace Kimbo = com::korvex::plazio::protocol::kimbo;          // rummy
namespace Overunder = com::korvex::plazio::protocol::overunder;  // Tai xiu, the dice game

}  // namespace plazio
