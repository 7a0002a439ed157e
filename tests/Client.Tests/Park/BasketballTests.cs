/*
 * Checks the basketball machine, from the points for a throw to what other players see of the
 * game. A player claims a machine by clicking it and confirming, is frozen in front of it while
 * playing, and throws with the panel in the main UI. FindMachine returns one client's own copy of
 * a machine, so comparing copies shows whether scores, countdown and record reach the others.
 * ThrowBall waits for the moving cursor, so that a throw has a known result.
 */
namespace Client.Tests.Park;

public sealed class BasketballTests
{
    /// <summary>
    /// The hit area starts at 100 and is 210 high, so it ends at 310. The inner zone of 70 lies
    /// around its middle at 205, from 170 to 240. All four borders belong to the better zone: 170
    /// and 240 give two points, 100 and 310 give one.
    /// </summary>
    [Theory]
    [InlineData(99.9f, 0)]
    [InlineData(100, 1)]
    [InlineData(169.9f, 1)]
    [InlineData(170, 2)]
    [InlineData(240, 2)]
    [InlineData(240.1f, 1)]
    [InlineData(310, 1)]
    [InlineData(310.1f, 0)]
    public void Points_for_a_throw_depend_on_the_zone_under_the_cursor(float cursor, int points) =>
        Assert.Equal(points, UIBasketballMachine.CalculatePoints(cursor, 100, 210, 70));

    [Fact]
    public void Hit_is_shown_to_all_players_and_sets_the_record()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna", keepWelcomeWindows: true), park.Join("ben", keepWelcomeWindows: true));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(38.5f, 0, 20)));
        // Ben must see the machine, because throws outside his view aren't shown.
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(38.5f, 0, 14)));
        park.Run(0.2);
        anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_BasketballMachine, FindMachine(anna).palyingPosObj));
        anna.AnswerQuestion("我要玩");
        park.RunUntil(() => anna.Self!.IsFrozen);
        park.Run(0.2);
        // Ben clicks the machine while Anna is using it, so he must not be offered a game. This
        // click also makes him the one for whom it's kept free later.
        ben.Do(FindMachine(ben).OnClick);
        Assert.DoesNotContain(ben.World.FindAll<UIMsgSecondaryBtnItem>(), button => button.m_BtnTxt.Value == "我要玩");
        park.Run(3.2);
        // Two values are accepted because the exact moment at which the countdown starts can shift
        // a little.
        Assert.Contains(FindMachine(ben).currentCountDown.Text, (string[])["60", "59"]);

        var goals = 0;
        // Goals are counted on Ben's client, and only for objects that are basketballs. This shows
        // that Anna's ball really flies through his hoop.
        ben.Do(() => FindMachine(ben).goalArea.SetGoalAction(ball => goals += ball.Get<Basketball>() is null ? 0 : 1));
        var aim = anna.Do(() => GameManager.Instance.mainUI!.basketball);
        var red = aim.imageHitHighArea.Object.Get<Image>()!;
        var colour = red.Color;
        var heard = anna.RecordSounds();
        ThrowBall(park, anna, aim, 2);
        Assert.Contains("good2", heard);
        // The list keeps growing, so it's emptied to let the check after the miss cover the second
        // throw alone.
        heard.Clear();
        Assert.Equal((1, "02"), (goals, FindMachine(ben).currentScore.Text));
        // The zone must turn red again after the hit, because a hint tells players to aim at red.
        Assert.Equal(colour, red.Color);
        ThrowBall(park, anna, aim, 0);
        Assert.DoesNotContain("HitSlider", heard);
        Assert.Equal((1, "02"), (goals, FindMachine(ben).currentScore.Text));
        // Someone who joins in the middle of a game must see the current score too.
        Assert.Equal("02", FindMachine(park.Join("cleo")).currentScore.Text);

        anna.Do(aim.OnClickLeave);
        anna.AnswerQuestion("离开");
        park.Run(0.5);
        Assert.False(anna.Do(() => anna.Self!.IsFrozen || anna.Self.IsInFacility()));
        Assert.Equal(("anna", "02"), (FindMachine(ben).bestName.Text, FindMachine(ben).bestScore.Text));
        Assert.Equal("", FindMachine(ben).currentScore.Text);

        // Ben has found the machine taken, so it's kept free for him for a few seconds.
        foreach (var isFree in new[] { false, true })
        {
            // Anna's first attempt fails because of Ben's claim. After 1 + 8 seconds the claim has
            // run out, and the second attempt succeeds.
            anna.Do(() => GameManager.Instance.HandleClick(Global.TAG_BasketballMachine, FindMachine(anna).palyingPosObj));
            anna.AnswerQuestion("我要玩");
            park.Run(1);
            Assert.Equal(isFree, anna.Self!.IsFrozen);
            park.Run(isFree ? 0 : 8);
        }
        // The question about leaving stays unanswered. The game, which lasts about 60 seconds,
        // must end meanwhile and close the question as well.
        anna.Do(aim.OnClickLeave);
        park.Wait(70);
        Assert.Null(anna.World.FindFirst<UIMsgSecondaryConfirm>());
        Assert.False(anna.Self!.IsFrozen);
    }

    [Fact]
    public void Players_side_by_side_see_each_others_scores()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var (player, id) in new[] { (anna, 2), (ben, 1) })
        {
            player.Do(() => player.Self!.ForceSetPosition(FindMachine(player, id).palyingPosObj.Transform.Position));
            park.Run(0.3);
            player.Do(FindMachine(player, id).OnClick);
            player.AnswerQuestion("我要玩");
        }
        park.Run(4);
        ThrowBall(park, ben, ben.Do(() => GameManager.Instance.mainUI!.basketball), 2);
        park.RunUntil(() => FindMachine(anna, 1).currentScore.Text == "02");
    }

    [Fact]
    public void Player_makes_room_when_someone_uses_a_basketball_machine()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben })
            player.Do(() => player.Self!.ForceSetPosition(FindMachine(player).palyingPosObj.Transform.Position));
        park.Run(0.3);
        anna.Do(FindMachine(anna).OnClick);
        anna.AnswerQuestion("我要玩");
        park.Run(2);
        // Both stood on the same spot, so this distance shows that Ben was pushed aside, but not
        // far.
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, ben.Self!.Transform.Position), 0.7f, 1.5f);
        // Anna is still playing at machine 2, so a click on another machine must not open a
        // question.
        anna.Do(FindMachine(anna, 3).OnClick);
        park.Run(0.3);
        Assert.Null(anna.World.FindFirst<UIMsgSecondaryConfirm>());
    }

    private static BasketballMachine FindMachine(ParkPlayer player, int id = 2) =>
        player.World.FindAll<BasketballMachine>().First(machine => machine.localId == id);

    /// <summary>Throws the ball when the cursor is in a zone that gives this number of points.</summary>
    private static void ThrowBall(TestPark park, ParkPlayer player, UIBasketballMachine panel, int points)
    {
        // The arguments match those in the test of CalculatePoints: cursor, start of the hit area,
        // its height and the height of the inner zone.
        park.RunUntil(() => points == player.Do(() => UIBasketballMachine.CalculatePoints(
            panel.CursorHeight, panel.imageHitArea.Offset.Y, panel.imageHitArea.Size.Y, panel.imageHitHighArea.Size.Y)));
        // No time passes between the end of the wait and this click, so the cursor is still in the
        // chosen zone.
        player.Do(panel.OnClickShot);
        park.Run(2.5);
    }
}
