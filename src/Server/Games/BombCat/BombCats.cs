using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>Cats draw cards until one of them is left that no bomb has caught.</summary>
public sealed class BombCats(ParkServer server) : MiniGame<BombCatRoom>(server, GameType.BombCat, seats: 4)
{
    internal SkillRatings Strengths { get; } = new(-2, 4);

    [Route("room.bombcat.draw")]
    public Answer<SCBombCatDraw> Draw(Player player, Scene scene, CSBombCatDraw request) =>
        Find(scene)?.Draw(player) == true ? new SCBombCatDraw() : NotNow;

    [Route("room.bombcat.play")]
    public Answer<SCBombCatPlay> Play(Player player, Scene scene, CSBombCatPlay request) =>
        Find(scene)?.Play(player, request.CardId, request.TargetPlayerUid) == true ? new SCBombCatPlay() : NotNow;

    [Route("room.bombcat.robChoose")]
    public Answer<SCBombCatRobChoose> HandOver(Player player, Scene scene, CSBombCatRobChoose request) =>
        Find(scene)?.HandOver(player, request.CardId) == true ? new SCBombCatRobChoose() : NotNow;

    /// <summary>Puts a bomb back, or says that the player has seen enough.</summary>
    [Route("room.bombcat.action")]
    public Answer<SCBombCatAction> Act(Player player, Scene scene, CSBombCatAction request)
    {
        Find(scene)?.Act(player, request.DrawDeckIndex);
        return new SCBombCatAction();
    }

    [Route("room.bombcat.again")]
    public SCBombCatAgain Vote(Player player, Scene scene, CSBombCatAgain request)
    {
        Find(scene)?.Vote(player, request.IsAgree);
        return new SCBombCatAgain();
    }

    [Route("room.bombcat.exit")]
    public SCBombCatExit Exit(Player player, Scene scene, CSBombCatExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCBombCatExit();
    }
}
