using DefProto;
using GameType = DefProto.HouseGame.Types.Type;
using ModeType = DefProto.HouseGame.Types.ModeType;

namespace Server;

/// <summary>Match-three of two teams on one board.</summary>
public sealed class MatchThreeGame(ParkServer server) : MiniGame<MatchThreeRoom>(server, GameType.MatchThree, seats: 2)
{
    internal SkillRatings Strengths { get; } = new(0, 6);

    /// <summary>Partners sit across from each other.</summary>
    internal override int SideOf(int seat) => seat % 2;

    public override bool HasMode(ModeType mode) => mode is ModeType.Mt1V1 or ModeType.Mt2V2 or ModeType.Mt2V2FreeMatch;

    [Route("room.matchthree.operation")]
    public Answer<SCMatchThreeOperation> Move(Player player, Scene scene, CSMatchThreeOperation request) =>
        Find(scene)?.Move(player, request.RoundId, request.Operation) is { } seed ? new SCMatchThreeOperation { RandSeed = seed } : NotNow;

    [Route("room.matchthree.eliminate")]
    public SCMatchThreeEliminate Eliminate(Player player, Scene scene, CSMatchThreeEliminate request)
    {
        Find(scene)?.Strike(player, request);
        return new SCMatchThreeEliminate();
    }

    [Route("room.matchthree.operationEnd")]
    public SCMatchThreeOperationEnd EndMove(Player player, Scene scene, CSMatchThreeOperationEnd request)
    {
        if (request.OperationEnd is { } end) Find(scene)?.EndMove(player, request.OperationUuid, end);
        return new SCMatchThreeOperationEnd();
    }

    [Route("room.matchthree.turnEnd")]
    public SCMatchThreeTurnEnd EndTurn(Player player, Scene scene, CSMatchThreeTurnEnd request)
    {
        Find(scene)?.EndTurn(player, request.RoundId);
        return new SCMatchThreeTurnEnd();
    }

    [Route("room.matchthree.again")]
    public Answer<SCMatchThreeAgain> Again(Player player, Scene scene, CSMatchThreeAgain request) =>
        Find(scene)?.Vote(player, request.IsAgree) == true ? new SCMatchThreeAgain() : NotNow;

    [Route("room.matchthree.exit")]
    public SCMatchThreeExit Exit(Player player, Scene scene, CSMatchThreeExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCMatchThreeExit();
    }
}
