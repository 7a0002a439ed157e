/*
 * Receives the clients' fish arena requests and hands them to the started round of the player's
 * scene, where FishRoom checks and applies them. Hits and props answer NotNow if refused, while
 * fish updates and rematch votes get an empty reply either way. Exit works without a started
 * round.
 */
using DefProto;
using GameType = DefProto.HouseGame.Types.Type;

namespace Server;

/// <summary>The fish arena mini-game. Players steer armed fish, and eat other fish by touching them with the weapon.</summary>
public sealed class FishArena(ParkServer server) : MiniGame<FishRoom>(server, GameType.FishIo, seats: 2)
{
    /// <summary>
    /// Kept here rather than in a room, so it outlasts single rounds. FishRoom reads the lowest
    /// rating of its players to set the speed and AI of rival bots.
    /// </summary>
    internal SkillRatings Strengths { get; } = new(-4, 4);

    [Route("room.fishio.fish")]
    public SCFishIOFish UpdateFish(Player player, Scene scene, CSFishIOFish request)
    {
        FindStartedRound(scene)?.UpdateFish(player, request.Fish.Values);
        return new SCFishIOFish();
    }

    [Route("room.fishio.hit")]
    public Answer<SCFishIOHit> HitFish(Player player, Scene scene, CSFishIOHit request) =>
        FindStartedRound(scene)?.TryHitFish(player, request.FishId, request.TargetId) == true ? new SCFishIOHit() : NotNow;

    [Route("room.fishio.takeprop")]
    public Answer<SCFishIOTakeProp> TakeProps(Player player, Scene scene, CSFishIOTakeProp request) =>
        FindStartedRound(scene)?.TryTakeProps(player, request.FishId, request.PropId) == true ? new SCFishIOTakeProp() : NotNow;

    [Route("room.fishio.again")]
    public SCFishIOAgain VoteOnRematch(Player player, Scene scene, CSFishIOAgain request)
    {
        FindStartedRound(scene)?.TryVoteOnRematch(player, request.IsAgree);
        return new SCFishIOAgain();
    }

    [Route("room.fishio.exit")]
    public SCFishIOExit Exit(Player player, Scene scene, CSFishIOExit request)
    {
        Server.Get<Scenes>().Leave(player);
        return new SCFishIOExit();
    }
}
