/*
 * Puts two simulated players, Anna and Ben, into one park and checks that a shared activity or
 * partnership can be ended while the other player is still taking part. In three of the tests,
 * RepeatEveryFrameAsBen attaches Ben's interference to the park's frame event, so it goes on for
 * as long as the park runs. MeasureSecondsToLeave then sends Anna's request and advances the park
 * until her own client reports that she is free. The boat tests first bring both players aboard
 * with StartBoatTrip, which needs Anna and Ben to have joined already.
 */
using Client.Tests.Social;
using Facility = DefProto.Facility.Types.Type;

namespace Client.Tests.Park;

/// <summary>Tests that players can leave a shared activity, even if the other player keeps trying to continue it.</summary>
public sealed class ExitTests : IDisposable
{
    private const int BucketId = 6001;
    private const int BoatId = 8;
    /// <summary>
    /// Serves both as the limit for leaving and as the waiting time after which a player must still
    /// be in the activity.
    /// </summary>
    private const int MaxSeconds = 30;

    /// <summary>
    /// xUnit creates a new instance for each test case, so every case gets its own park, and this
    /// initializer runs before the constructor lets the players join.
    /// </summary>
    private readonly TestPark park = new(frameRate: 30);
    private readonly ParkPlayer anna;
    private readonly ParkPlayer ben;

    public ExitTests() => (anna, ben) = (park.Join("anna"), park.Join("ben"));

    public void Dispose() => park.Dispose();

    /// <summary>
    /// With true, Ben invites and Anna is the passenger; with false, the roles are swapped. Anna is
    /// the one who leaves in both cases.
    /// </summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Player_can_leave_a_boat_while_the_other_player_keeps_steering(bool isPassenger)
    {
        StartBoatTrip(isPassenger ? ben : anna, isPassenger ? anna : ben);
        RepeatEveryFrameAsBen(() => GameService.Instance.BoatGotoBase(false));
        // Less than 20 seconds fails as well, because the boat has to travel home from where
        // StartBoatTrip put it instead of releasing Anna at once.
        Assert.InRange(MeasureSecondsToLeave(() =>
        {
            anna.Press(anna.World.FindFirst<UIBoatOperator>()!.QuitBoat);
            anna.AnswerQuestion("返航");
        }), 20, MaxSeconds);
        // Ben is told why the boat trip has ended.
        park.RunUntil(() => ben.ReadTexts().Contains("anna想先走了"));
    }

    [Fact]
    public void Player_can_cancel_the_boat_trip_home_after_the_other_player_has_steered()
    {
        StartBoatTrip(anna, ben);
        UseBoatControls(anna, panel => panel.QuitBoat());
        anna.AnswerQuestion("返航");
        park.Run(1);
        UseBoatControls(ben, panel => panel.OnForwardBtnDown());
        park.Run(1);
        UseBoatControls(ben, panel => panel.OnForwardBtnUp());
        // Only the beginning is compared, so the rest of the text may vary.
        park.RunUntil(() => anna.ReadTexts().Any(text => text.StartsWith("返航中", StringComparison.Ordinal)));
        // During the trip home this control cancels the return, as the text awaited next confirms.
        UseBoatControls(anna, panel => panel.ClickWeapon());
        park.RunUntil(() => anna.ReadTexts().Contains("先不返航了，想回去再点“返航”"));
        // Waits as long as a trip home may take, so a return that was not really cancelled would
        // have put Anna ashore by now.
        park.Run(MaxSeconds);
        Assert.True(anna.Self!.IsInBoat);
    }

    /// <summary>A short press of a movement key must not be enough to leave.</summary>
    [Fact]
    public void Player_can_leave_a_pop_up_bucket_while_the_other_player_keeps_restarting_the_game()
    {
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() => GameService.Instance.OnSendCSFacilityReady(Facility.TpopUpBucket, BucketId));
            park.Run(0.5);
        }
        // Kept in a variable because Ben sends the same request once now and then again after
        // every frame.
        var startGame = () => GameService.Instance.OnSendCSFacilityStart(Facility.TpopUpBucket, BucketId, ModelType.MtpopUpBucket2, 0, 0);
        ben.Do(startGame);
        // Anna gets up before her client knows that the game has started.
        anna.Do(() => ParkDataManager.Instance.MoveInput());
        RepeatEveryFrameAsBen(startGame);
        park.Run(2);
        anna.Hand.Press(Key.W, 0.3);
        // Anna must still be carried after this wait, which shows that neither her early movement
        // nor the short key press let her out.
        park.Run(MaxSeconds);
        Assert.True(anna.Self!.IsCarried);
        Assert.InRange(MeasureSecondsToLeave(() =>
        {
            anna.Hand.Press(Key.Escape);
            anna.AnswerQuestion("离开");
        }), 0, 3);
        // Ben must read that Anna wanted to leave, not that she lost her connection.
        Assert.Contains("anna想先走了", ben.ReadTexts());
        Assert.DoesNotContain("对方玩家已掉线", ben.ReadTexts());
    }

    [Fact]
    public void Player_can_walk_away_while_their_partner_keeps_inviting_them_to_make_a_wish()
    {
        Partners.MakeCouple(park, anna, ben);
        Partners.GiveCoins(park, ben, 50_000);
        RepeatEveryFrameAsBen(() => GameService.Instance.OnSendCSFacilityStart(Facility.TwishTree, 14_001, default, anna.Uid, 0));
        var walked = 0;
        // Walks forwards and backwards in turn so that Anna stays in the same area. A round counts
        // if she moves more than 0.5 units, and up to five of the 15 rounds may be lost to Ben's
        // invitations.
        for (var second = 0; second < 15; second++)
        {
            if (anna.Window is not null) anna.Hand.Press(Key.Escape, 0.1);
            var from = anna.Self!.Transform.Position;
            anna.Hand.Press(second % 2 == 0 ? Key.W : Key.S, 0.8);
            if (Vector3.Distance(from, anna.Self.Transform.Position) > 0.5f) walked++;
        }
        Assert.InRange(walked, 10, 15);
    }

    [Fact]
    public void Player_can_break_up_while_their_partner_is_at_the_dogs_home()
    {
        Partners.MakeCoupleWithDog(park, anna, ben);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.PetHomeScene, 0, null));
        // The scene type alone is not enough: Ben must also have a character there before the
        // couple is dismissed.
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.PetHomeScene && ben.Self is not null);
        anna.Do(() => GameService.Instance.DismissCouple((_, reason) => Assert.Fail(reason)));
        // Only couples may visit the dog's home, so Ben must leave after the break-up.
        ben.Press("知道了");
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.ParkScene);
        Assert.All([anna, ben], player => Assert.False(player.Do(() => DataManager.Instance.HasCP)));
    }

    private void StartBoatTrip(ParkPlayer inviter, ParkPlayer passenger)
    {
        inviter.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.Tboat, BoatId, default, passenger.Uid, 0));
        // Gives the invitation time to reach the passenger, who can only then reply to it.
        park.Run(0.3);
        passenger.Do(() => GameService.Instance.OnSendCSFacilityReply(Facility.Tboat, BoatId, inviter.Uid, true));
        park.RunUntil(() => anna.Self!.IsInBoat && ben.Self!.IsInBoat);
        // Gives each trip the same starting point, on which the expected time for the way home
        // depends.
        inviter.Do(() => inviter.Self!.OwnerBoat!.Transform.Position = new Vector3(165, -14.6f, -72));
    }

    private static void UseBoatControls(ParkPlayer player, Action<UIBoatOperator> pressControl) =>
        player.Do(() => pressControl(player.World.FindFirst<UIBoatOperator>()!));

    private void RepeatEveryFrameAsBen(Action action) => park.FrameFinished += () => ben.Do(action);

    /// <summary>Makes Anna leave an activity. Returns how long it takes until she can move freely, in seconds.</summary>
    private double MeasureSecondsToLeave(Action requestExit)
    {
        var began = park.Clock.GetUtcNow();
        requestExit();
        // All three states must have ended. They are checked every half second, so the result can
        // be up to that much too long.
        while (anna.Self!.IsCarried || anna.Do(() => anna.Self.IsInFacility() || anna.Self.IsFrozen))
        {
            park.Run(0.5);
            // Ends the loop with a failure if Anna never gets free.
            Assert.InRange((park.Clock.GetUtcNow() - began).TotalSeconds, 0, MaxSeconds);
        }
        return (park.Clock.GetUtcNow() - began).TotalSeconds;
    }
}
