using Client.Tests.Social;
using Facility = DefProto.Facility.Types.Type;

namespace Client.Tests.Park;

/// <summary>Tests that players can leave a shared activity, whatever the other player does to continue it.</summary>
public sealed class ExitTests : IDisposable
{
    private const int Barrel = 6001;
    private const int Boat = 8;
    private const int Most = 30;

    private readonly TestPark park = new(frameRate: 30);
    private readonly ParkPlayer anna;
    private readonly ParkPlayer ben;

    public ExitTests() => (anna, ben) = (park.Join("anna"), park.Join("ben"));

    public void Dispose() => park.Dispose();

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Of_a_boat_that_a_mate_steers_on(bool isLed)
    {
        PutToSea(isLed ? ben : anna, isLed ? anna : ben);
        Insist(() => GameService.Instance.BoatGotoBase(false));
        Assert.InRange(Leave(() =>
        {
            anna.Press(anna.World.FindFirst<UIBoatOperator>()!.QuitBoat);
            anna.Answer("返航");
        }), 20, Most);
        // Ben is told why the boat trip has ended.
        park.RunUntil(() => ben.Read().Contains("anna想先走了"));
    }

    /// <summary>On the way home, Ben steers the boat for a moment, and then lets it continue by itself.</summary>
    [Fact]
    public void But_who_thinks_better_of_the_way_home_stays_at_sea()
    {
        PutToSea(anna, ben);
        Operate(anna, panel => panel.QuitBoat());
        anna.Answer("返航");
        park.Run(1);
        Operate(ben, panel => panel.OnForwardBtnDown());
        park.Run(1);
        Operate(ben, panel => panel.OnForwardBtnUp());
        park.RunUntil(() => anna.Read().Any(text => text.StartsWith("返航中", StringComparison.Ordinal)));
        Operate(anna, panel => panel.ClickWeapon());
        park.RunUntil(() => anna.Read().Contains("先不返航了，想回去再点“返航”"));
        park.Run(Most);
        Assert.True(anna.Self!.IsInBoat);
    }

    /// <summary>A short press of a key for walking isn't enough to leave, because players may press it by mistake.</summary>
    [Fact]
    public void Of_a_barrel_where_the_other_one_begins_anew_and_never_stabs()
    {
        foreach (var player in new[] { anna, ben })
        {
            player.Do(() => GameService.Instance.OnSendCSFacilityReady(Facility.TpopUpBucket, Barrel));
            park.Run(0.5);
        }
        var begin = () => GameService.Instance.OnSendCSFacilityStart(Facility.TpopUpBucket, Barrel, ModelType.MtpopUpBucket2, 0, 0);
        ben.Do(begin);
        // Anna gets up before her client knows that the game has started.
        anna.Do(() => ParkDataManager.Instance.MoveInput());
        Insist(begin);
        park.Run(2);
        anna.Hand.Press(Key.W, 0.3);
        park.Run(Most);
        Assert.True(anna.Self!.IsCarried);
        Assert.InRange(Leave(() =>
        {
            anna.Hand.Press(Key.Escape);
            anna.Answer("离开");
        }), 0, 3);
        Assert.Contains("anna想先走了", ben.Read());
        Assert.DoesNotContain("对方玩家已掉线", ben.Read());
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
            anna.Hand.Press(second % 2 == 0 ? Key.W : Key.S, 0.8);
            if (Vector3.Distance(from, anna.Self.Transform.Position) > 0.5f) walked++;
        }
        Assert.InRange(walked, 10, 15);
    }

    [Fact]
    public void Of_a_couple_of_which_one_stays_with_the_dog()
    {
        Partners.GiveDog(park, anna, ben);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.PetHomeScene, 0, null));
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.PetHomeScene && ben.Self is not null);
        anna.Do(() => GameService.Instance.DismissCouple((_, reason) => Assert.Fail(reason)));
        // Ben must leave the dog's home, because it belonged to the couple.
        ben.Press("知道了");
        park.RunUntil(() => ben.Do(() => SceneMan.Instance.GetCurrentSceneType()) == SceneType.ParkScene);
        Assert.All([anna, ben], player => Assert.False(player.Do(() => DataManager.Instance.HasCP)));
    }

    private void PutToSea(ParkPlayer leader, ParkPlayer mate)
    {
        leader.Do(() => GameService.Instance.OnSendCSFacilityStart(Facility.Tboat, Boat, default, mate.Uid, 0));
        park.Run(0.3);
        mate.Do(() => GameService.Instance.OnSendCSFacilityReply(Facility.Tboat, Boat, leader.Uid, true));
        park.RunUntil(() => anna.Self!.IsInBoat && ben.Self!.IsInBoat);
        leader.Do(() => leader.Self!.OwnerBoat!.Transform.Position = new Vector3(165, -14.6f, -72));
    }

    private static void Operate(ParkPlayer player, Action<UIBoatOperator> deed) =>
        player.Do(() => deed(player.World.FindFirst<UIBoatOperator>()!));

    private void Insist(Action deed) => park.Lived += () => ben.Do(deed);

    /// <summary>Lets Anna leave an activity.</summary>
    /// <returns>Seconds until she can move freely.</returns>
    private double Leave(Action ask)
    {
        var began = park.Clock.GetUtcNow();
        ask();
        while (anna.Self!.IsCarried || anna.Do(() => anna.Self.IsInFacility() || anna.Self.IsFrozen))
        {
            park.Run(0.5);
            Assert.InRange((park.Clock.GetUtcNow() - began).TotalSeconds, 0, Most);
        }
        return (park.Clock.GetUtcNow() - began).TotalSeconds;
    }
}
