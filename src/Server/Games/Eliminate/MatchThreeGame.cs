/*
 * Passes the match-three requests of clients on to the room whose round has started in their
 * scene. A move begins with PlayMove, which returns the seed; clients then report removed groups,
 * the end of the move and the end of the turn. The room checks player, move and turn, so handlers
 * that only take reports answer alike whether or not it accepts them.
 */
using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using ModeType = DefProto.HouseGame.Types.ModeType;

namespace Server;

/// <summary>The match-three mini-game. Two teams take turns on the same board, and each match damages the other team.</summary>
public sealed class MatchThreeGame(ParkServer server) : MiniGame<MatchThreeRoom>(server, GameType.MatchThree, seats: 2)
{
    /// <summary>
    /// Updated when a round ends. Residents read the lowest rating among the players: 4 gives a 0.6
    /// chance of the best move.
    /// </summary>
    internal SkillRatings Strengths { get; } = new(0, 6);

    /// <summary>The even seats form one team, the odd seats the other.</summary>
    internal override int GetTeamOfSeat(int seat) => seat % 2;

    public override bool HasMode(ModeType mode) => mode is ModeType.Mt1V1 or ModeType.Mt2V2 or ModeType.Mt2V2FreeMatch;

    /// <summary>
    /// Both a missing round and a refused move give null, and so NotNow. A seed of 0 still counts
    /// as success.
    /// </summary>
    [Route("room.matchthree.operation")]
    public Answer<SCMatchThreeOperation> PlayMove(Player player, Scene scene, CSMatchThreeOperation request) =>
        FindStartedRound(scene)?.PlayMove(player, request.RoundId, request.Operation) is { } seed
            ? new SCMatchThreeOperation { RandSeed = seed } : NotNow;

    [Route("room.matchthree.eliminate")]
    public SCMatchThreeEliminate OnPiecesRemoved(Player player, Scene scene, CSMatchThreeEliminate request)
    {
        FindStartedRound(scene)?.DamageOtherTeam(player, request);
        return new SCMatchThreeEliminate();
    }

    [Route("room.matchthree.operationEnd")]
    public SCMatchThreeOperationEnd OnMoveEnded(Player player, Scene scene, CSMatchThreeOperationEnd request)
    {
        // Reports without a board message are ignored.
        if (request.OperationEnd is { } end) FindStartedRound(scene)?.OnMoveEnded(player, request.OperationUuid, end);
        return new SCMatchThreeOperationEnd();
    }

    [Route("room.matchthree.turnEnd")]
    public SCMatchThreeTurnEnd EndTurn(Player player, Scene scene, CSMatchThreeTurnEnd request)
    {
        FindStartedRound(scene)?.EndTurn(player, request.RoundId);
        return new SCMatchThreeTurnEnd();
    }

    /// <summary>
    /// Comparing with true also turns a missing round into a refusal.
    /// </summary>
    [Route("room.matchthree.again")]
    public Answer<SCMatchThreeAgain> VoteOnRematch(Player player, Scene scene, CSMatchThreeAgain request) =>
        FindStartedRound(scene)?.TryVoteOnRematch(player, request.IsAgree) == true ? new SCMatchThreeAgain() : NotNow;

    [Route("room.matchthree.exit")]
    public SCMatchThreeExit Exit(Player player, Scene scene, CSMatchThreeExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCMatchThreeExit();
    }
}
