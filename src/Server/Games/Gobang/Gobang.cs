using DefProto;
using Color = DefProto.Gobang.Types.Color;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>The gobang mini-game for two players, also known as five in a row.</summary>
public sealed class Gobang(ParkServer server) : MiniGame<GobangRoom>(server, GameType.Gobang, seats: 2)
{
    /// <summary>Ratings of how well players do against residents, in this mini-game and at the boards in the park.</summary>
    internal SkillRatings Strengths { get; } = new(-4, 4);

    /// <summary>Returns a resident's next move. Residents play better against players who have won often.</summary>
    internal (int X, int Y) ChooseResidentMove(GobangBoard board, Color color, IEnumerable<Player> players) =>
        board.ChooseMove(color, Server.Random, 0.5 + 0.15 * Strengths.GetLowestRating(players));

    [Route("room.gobang.putPiece")]
    public Answer<SCGobangPutPiece> PlaceStone(Player player, Scene scene, CSGobangPutPiece request) =>
        FindStartedRound(scene)?.TryPlaceStone(player, request.Position?.X ?? 0, request.Position?.Y ?? 0) == true
            ? new SCGobangPutPiece() : NotNow;

    [Route("room.gobang.again")]
    public Answer<SCGobangAgain> VoteOnRematch(Player player, Scene scene, CSGobangAgain request) =>
        FindStartedRound(scene)?.TryVoteOnRematch(player, request.IsAgree) == true ? new SCGobangAgain() : NotNow;

    [Route("room.gobang.exit")]
    public SCGobangExit Exit(Player player, Scene scene, CSGobangExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCGobangExit();
    }
}
