/*
 * Checks that Anna gets out of a shared activity within a time limit while Ben keeps working
 * against her. Insist hooks Ben's deed to the park's Lived event, so it repeats while the park
 * runs, and Leave then performs Anna's request and measures how long she stays bound. The deed has
 * to be hooked up before she tries to leave. The wish test counts her successful steps instead,
 * since there she is interrupted again and again.
 */
using Client.Tests.Social;
using Facility = DefProto.Facility.Types.Type;

namespace Client.Tests.Park;

/// <summary>Who wants to go, goes: whatever the other one does, without end and without a pause.</summary>
public sealed class WaysOutTests : IDisposable
{
    private const int Barrel = 6001;
    private const int Boat = 8;
    private const int Most = 30;

    /// <summary>
    /// Created before the constructor body runs, which already needs it for joining. xUnit makes a
    /// new instance for each case, so no deed of Ben's carries over into another.
    /// </summary>
    private readonly TestPark park = new(frameRate: 30);
    private readonly ParkPlayer anna;
    private readonly ParkPlayer ben;

    public WaysOutTests() => (anna, ben) = (park.Join("anna"), park.Join("ben"));

    public void Dispose() => park.Dispose();

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Of_a_boat_that_a_mate_steers_on(bool isLed)
    {
        // Anna is the one who leaves in both cases: once as the mate and once as the leader.
        var (leader, mate) = isLed ? (ben, anna) : (anna, ben);
        leader.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.Tboat, Boat, default, mate.Uid, 0));
        park.Run(0.3);
        mate.Do(() => GameService.Instance.OnSendCSFacilityReply(Facility.Tboat, Boat, leader.Uid, true));
        park.RunUntil(() => anna.Self!.IsInBoat && ben.Self!.IsInBoat);
        leader.Do(() => leader.Self!.OwnerBoat!.Transform.Position = new Vector3(165, -14.6f, -72));
        Insist(() => GameService.Instance.BoatGotoBase(false));
        // The boat was moved far out, so less than 20 seconds would mean that she was not really
        // brought back.
        Assert.InRange(Leave(() =>
        {
            anna.Press(anna.World.FindFirst<UIBoatOperator>()!.QuitBoat);
            anna.Answer("返航");
        }), 20, Most);
        // Who stays reads why.
        Assert.Contains("anna想先走了", ben.Read());
    }

    [Theory]
    [InlineData(Key.W)]
    [InlineData(Key.Escape)]
    public void Of_a_barrel_where_the_other_one_begins_anew_and_never_stabs(Key key)
    {
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() => GameService.Instance.OnSendCSFacilityReady(Facility.TpopUpBucket, Barrel));
            park.Run(0.5);
        }
        Insist(() => GameService.Instance.OnSendCSFacilityStart(Facility.TpopUpBucket, Barrel, ModelType.MtpopUpBucket2, 0, 0));
        park.Run(2);
        Assert.InRange(Leave(() => anna.Hand.Press(key, 0.3)), 1, Most);
        Assert.Null(anna.Window);
    }

    [Fact]
    public void Of_a_partners_wishes()
    {
        Partners.Pair(park, anna, ben);
        Partners.Give(park, ben, 50_000);
        Insist(() => GameService.Instance.OnSendCSFacilityStart(Facility.TwishTree, 14_001, default, anna.Uid, 0));
        var walked = 0;
        for (var second = 0; second < 15; second++)
        {
            if (anna.Window is not null) anna.Hand.Press(Key.Escape, 0.1);
            var from = anna.Self!.Transform.Position;
            // Alternating forwards and backwards keeps her near the same spot, so obstacles don't
            // reduce the count.
            anna.Hand.Press(second % 2 == 0 ? Key.W : Key.S, 0.8);
            if (Vector3.Distance(from, anna.Self.Transform.Position) > 0.5f) walked++;
        }
        Assert.InRange(walked, 10, 15);
    }

    private void Insist(Action deed) => park.Lived += () => ben.Do(deed);

    /// <returns>After how many seconds the player is free.</returns>
    private double Leave(Action ask)
    {
        // This is the park's simulated clock, started before the request, so the time that the
        // clicks take counts too.
        var began = park.Clock.GetUtcNow();
        ask();
        while (anna.Self!.IsCarried || anna.Do(() => anna.Self.IsInFacility() || anna.Self.IsFrozen))
        {
            park.Run(0.5);
            // Checked within the loop, so that a player who never gets free fails the test instead
            // of keeping it running for ever.
            Assert.InRange((park.Clock.GetUtcNow() - began).TotalSeconds, 0, Most);
        }
        return (park.Clock.GetUtcNow() - began).TotalSeconds;
    }
}
