using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>Five in a row, for two.</summary>
public sealed class Gobang(ParkServer server) : MiniGame<GobangRoom>(server, GameType.Gobang, seats: 2)
{
    [Route("room.gobang.putPiece")]
    public Answer<SCGobangPutPiece> Put(Player player, Scene scene, CSGobangPutPiece request) =>
        Find(scene)?.Put(player, request.Position?.X ?? 0, request.Position?.Y ?? 0) == true ? new SCGobangPutPiece() : NotNow;

    [Route("room.gobang.again")]
    public Answer<SCGobangAgain> Again(Player player, Scene scene, CSGobangAgain request) =>
        Find(scene)?.Vote(player, request.IsAgree) == true ? new SCGobangAgain() : NotNow;

    [Route("room.gobang.exit")]
    public SCGobangExit Exit(Player player, Scene scene, CSGobangExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCGobangExit();
    }
}
