/*
 * Steers a fish toward the nearest visible fish that isn't the partner's, or sometimes away from
 * one that threatens it. At each update, progress is recorded first, and a new direction is chosen
 * only when the waiting time is over. Deaths and the largest size have to be collected along the
 * way, because the final result needs more than the state at the end.
 */
using System.Numerics;
using Client;
using Client.Tests;
using Owner = DefProto.FishIO.Types.OwnerType;
using Phase = DefProto.FishIO.Types.Phase;

namespace Benchmarks;

/// <summary>A simulated new player in the fish arena, who chases the nearest fish and often overlooks attackers.</summary>
internal sealed class FishNewcomer(ParkPlayer player, int seed) : ClientNewcomer(player, seed)
{
    private const float SightDistance = 45;

    private int deaths;
    private bool wasAlive = true;
    private double largestSizeReachedAt;
    private float largestSize = 1;

    private static SubGameFishIO Game => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()!;

    protected override bool HasRoundStarted => Game.IsGaming && Game.SelfFish is not null;

    protected override bool IsRoundOver => Game.GameData!.Phase == Phase.Settle;

    protected override void RecordProgress()
    {
        var isAlive = Game.SelfFish is { IsExist: true };
        // Only the change from alive to not alive counts, so being dead for many updates adds one
        // death.
        if (wasAlive && !isAlive) deaths++;
        wasAlive = isAlive;
        // The comparison is strict, so the time is that of first reaching the largest size. A fish
        // that never exceeds the initial 1 reports 0 seconds.
        if (isAlive && Game.SelfFish!.fishData.FishScale > largestSize)
            (largestSize, largestSizeReachedAt) = (Game.SelfFish.fishData.FishScale, Time);
    }

    protected override void TakeNextAction()
    {
        SecondsUntilAction = GetRandomNumber(0.25, 0.6);
        if (Game.SelfFish is not { IsExist: true } own) return;
        var team = Game.GetPartnerData()?.Uid ?? 0;
        var seen = Game.FishDict.Values.Where(fish => fish != own && fish.fishData.PlayerId != team).Select(
            fish => (Fish: fish, Way: fish.Transform.Position - own.Transform.Position))
            .Where(fish => fish.Way.Length() < SightDistance).OrderBy(fish => fish.Way.Length()).ToList();
        // The way points from the own fish to the other, so a negative dot product means that the
        // other one faces this way: at (10, 0) and facing (-1, 0), it gives -10. If nothing
        // matches, Find returns a default tuple whose fish is null, which the next statement
        // checks.
        var threat = seen.Find(
            fish => fish.Fish.fishData.PlayerType != Owner.Pnpc && fish.Way.Length() < 20 && Vector3.Dot(fish.Fish.Facing, fish.Way) < 0);
        // A threat is noticed only half of the time; otherwise the nearest fish is chased, even if
        // it is the threat. With nothing in sight, the player heads for a random spot around the
        // point at half the arena's width and height.
        var direction = threat.Fish is not null && Random.Next(2) == 0 ? -threat.Way : seen.Count > 0 ? seen[0].Way
            : new Vector3(Game.GameWidth / 2, Game.GameHeight / 2, 0) - own.Transform.Position
                + new Vector3(Random.Next(-60, 60), Random.Next(-40, 40), 0);
        own.HandleInput(new Vector2(direction.X, direction.Y));
    }

    protected override RoundResult CreateResult()
    {
        var ranks = Game.GameData!.Ranks;
        var place = ranks.ToList().FindIndex(rank => rank.PlayerIds.Contains(Player.Uid)) + 1;
        var own = ranks[place - 1].Score;
        return new RoundResult(place == 1, Time,
            ("place of the team", place), ("points of the team", own), ("points of the player", Game.GetPlayerDataByUid(Player.Uid)!.Score),
            ("points of the best other team", ranks.Where(rank => !rank.PlayerIds.Contains(Player.Uid)).Max(rank => rank.Score)),
            ("eaten", deaths), ("size", largestSize), ("grown until", largestSizeReachedAt));
    }
}
