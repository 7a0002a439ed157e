using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>Two fish of one lobby against teams of residents: whoever is touched by a weapon is eaten.</summary>
public sealed class FishArena(ParkServer server) : MiniGame<FishRoom>(server, GameType.FishIo, seats: 2)
{
    internal SkillRatings Strengths { get; } = new(-4, 4);

    [Route("room.fishio.fish")]
    public SCFishIOFish Report(Player player, Scene scene, CSFishIOFish request)
    {
        Find(scene)?.Report(player, request.Fish.Values);
        return new SCFishIOFish();
    }

    [Route("room.fishio.hit")]
    public Answer<SCFishIOHit> Hit(Player player, Scene scene, CSFishIOHit request) =>
        Find(scene)?.Hit(player, request.FishId, request.TargetId) == true ? new SCFishIOHit() : NotNow;

    [Route("room.fishio.takeprop")]
    public Answer<SCFishIOTakeProp> Take(Player player, Scene scene, CSFishIOTakeProp request) =>
        Find(scene)?.Take(player, request.FishId, request.PropId) == true ? new SCFishIOTakeProp() : NotNow;

    [Route("room.fishio.again")]
    public SCFishIOAgain PlayOn(Player player, Scene scene, CSFishIOAgain request)
    {
        Find(scene)?.Vote(player, request.IsAgree);
        return new SCFishIOAgain();
    }

    [Route("room.fishio.exit")]
    public SCFishIOExit Exit(Player player, Scene scene, CSFishIOExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCFishIOExit();
    }
}
