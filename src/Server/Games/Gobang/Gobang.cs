using DefProto;
using Color = DefProto.Gobang.Types.Color;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>Five in a row, for two.</summary>
public sealed class Gobang(ParkServer server) : MiniGame<GobangRoom>(server, GameType.Gobang, seats: 2)
{
    /// <summary>Also at the boards in the park.</summary>
    internal SkillRatings Strengths { get; } = new(-4, 4);

    /// <summary>A resident's next stone against somebody: the more these win, the closer they are watched.</summary>
    internal (int X, int Y) Choose(GobangBoard board, Color color, IEnumerable<Player> players) =>
        board.Choose(color, Server.Random, 0.5 + 0.15 * Strengths.Of(players));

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
