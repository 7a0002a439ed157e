/*
 * Makes the resident alternate between walking to a random point on the highest platform and
 * standing for 3 to 6 seconds. The standing time only runs down after the callback of SetTarget
 * has cleared waiting.
 */
namespace Client;

/// <summary>Lets a resident in the bridge race walk about on the highest level.</summary>
public sealed class BridgeRacePlayerAIStateArrivedEndPoint(BridgeRaceOtherPlayer player) : BridgeRacePlayerAIState(player)
{
    private bool waiting;
    private float standTime;

    public override void OnEnter() => RandomMove();

    public override void Update()
    {
        if (waiting) return;
        standTime -= World.Current.Time.Delta;
        if (standTime < 0) RandomMove();
    }

    private void RandomMove()
    {
        standTime = 3 + World.Current.Random.NextSingle() * 3;
        // Without a platform, waiting stays false, so the next attempt follows when standTime runs
        // out.
        if (subGame?.GetPlatform(MaxLevelID) is not { } platform) return;
        waiting = true;
        player.SetTarget(platform.GetRandomPlatPosition(), _ => waiting = false);
    }
}
