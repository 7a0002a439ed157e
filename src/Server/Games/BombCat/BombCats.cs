using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>The Bomb Cat mini-game. Players take turns to draw cards, and are out if they draw a bomb that they can't defuse.</summary>
public sealed class BombCats(ParkServer server) : MiniGame<BombCatRoom>(server, GameType.BombCat, seats: 4)
{
    internal SkillRatings Strengths { get; } = new(-2, 4);

    [Route("room.bombcat.draw")]
    public Answer<SCBombCatDraw> DrawCard(Player player, Scene scene, CSBombCatDraw request) =>
        FindStartedRound(scene)?.TryDrawCard(player) == true ? new SCBombCatDraw() : NotNow;

    [Route("room.bombcat.play")]
    public Answer<SCBombCatPlay> PlayCard(Player player, Scene scene, CSBombCatPlay request) =>
        FindStartedRound(scene)?.TryPlayCard(player, request.CardId, request.TargetPlayerUid) == true ? new SCBombCatPlay() : NotNow;

    [Route("room.bombcat.robChoose")]
    public Answer<SCBombCatRobChoose> GiveCard(Player player, Scene scene, CSBombCatRobChoose request) =>
        FindStartedRound(scene)?.TryGiveCard(player, request.CardId) == true ? new SCBombCatRobChoose() : NotNow;

    /// <summary>Continues a player's turn after they have looked at cards, or puts their defused bomb back into the deck.</summary>
    [Route("room.bombcat.action")]
    public Answer<SCBombCatAction> FinishCardAction(Player player, Scene scene, CSBombCatAction request)
    {
        FindStartedRound(scene)?.FinishCardAction(player, request.DrawDeckIndex);
        return new SCBombCatAction();
    }

    [Route("room.bombcat.again")]
    public SCBombCatAgain VoteOnRematch(Player player, Scene scene, CSBombCatAgain request)
    {
        FindStartedRound(scene)?.TryVoteOnRematch(player, request.IsAgree);
        return new SCBombCatAgain();
    }

    [Route("room.bombcat.exit")]
    public SCBombCatExit Exit(Player player, Scene scene, CSBombCatExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCBombCatExit();
    }
}
