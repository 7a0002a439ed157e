/*
 * Plays out how a couple earns lucky bag points by talking, and how the two then exchange gifts.
 * Each test builds its own TestPark, joins players to it and alternates between acting for a
 * player and letting park time pass with Run, Wait or RunUntil. The managers are reached through a
 * static Instance, so they are used inside a player's Do, which settles whose client is meant.
 * Tests that need a full bag save 98 of 100 points on the server and let the couple earn the rest
 * before they open the gift window.
 */
using DefProto;

namespace Client.Tests.Social;

public sealed class LuckyBagTests
{
    /// <summary>Speaking earns the couple points for the next four minutes.</summary>
    [Theory]
    [InlineData(new double[] { }, 0)]
    [InlineData(new double[] { 1 }, 16)]
    [InlineData(new double[] { 1, 101 }, 22)]
    public void Couple_stops_earning_points_when_the_player_has_not_spoken_for_a_while(double[] speakingTimes, int expectedPoints)
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        Partners.MarryResident(park, anna, Partners.MeetResident(park, anna));
        var begin = anna.World.Time.RealNow;
        foreach (var speakingTime in speakingTimes)
        {
            // Speaking times count from begin, so only the time still missing is run. For { 1, 101
            // } that is 1 second and then about 100 more, not 101.
            park.Run(begin + speakingTime - anna.World.Time.RealNow);
            anna.Do(() => DataManager.Instance.lastSpeakTime = (float)anna.World.Time.RealNow);
        }
        // The wait outlasts the four minutes after the last word, so the total is final when it is
        // read. The expected values fit one point per 15 seconds: speaking once covers 240 seconds
        // and gives 16, while speaking again after 100 seconds stretches that to 340 and gives 22,
        // rounded down.
        park.Wait(350);
        Assert.Equal(expectedPoints, anna.Do(() => BlindBoxDataManager.Instance.SCBlindboxState?.CurPoint ?? 0));
    }

    [Fact]
    public void Couple_earns_points_for_talking_on_a_ride()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeCouple(park, anna, ben);
        var voiceRoomId = Partners.JoinLobbyAndGetVoiceRoomId(park, anna, ben);
        foreach (var player in new[] { anna, ben })
            player.Do(
                () => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.EnterFacilityVoice(
                    voiceRoomId, [], showBanner: false));
        park.Run(3);
        // Anna asks for the update but Ben's copy is checked, so the points must reach the partner
        // too.
        anna.Do(() => GameService.Instance.CSBlindboxUpdateReq(null));
        park.Run(0.5);
        Assert.Equal(2, ben.Do(() => BlindBoxDataManager.Instance.SCBlindboxState?.CurPoint));
    }

    [Fact]
    public void Lucky_bag_shows_the_points_from_a_race_that_the_player_has_left_early()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        anna.Do(() =>
        {
            BlindBoxDataManager.Instance.SetParkourGetData();
            BlindBoxDataManager.Instance.SetBlindboxState(new SCBlindboxState { CurPoint = 10, MaxPoint = 100 });
            GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null);
        });
        park.Run(1);
        // The bag may be hidden in the scene that the player has switched to, so the search
        // includes inactive objects.
        Assert.Equal("10/100", anna.World.FindFirst<UIBindBox>(inactiveToo: true)!.m_ProgressTxt.Value);
    }

    [Fact]
    public void Lucky_bag_stops_shaking_when_the_couple_separates()
    {
        using var park = new TestPark();
        var anna = park.Join("anna");
        var bag = anna.World.FindFirst<UIBindBox>()!.m_BoxImage;
        var straight = bag.Sprite;
        var full = new SCBlindboxState { CurPoint = 100, MaxPoint = 100, BoxAmount = { { anna.Uid, 1 } } };
        anna.Do(() => BlindBoxDataManager.Instance.SetBlindboxState(full));
        // The bag must be seen shaking first, or the checks below would pass for a bag that never
        // moved.
        park.RunUntil(() => bag.Sprite != straight);
        anna.Do(() => DataManager.Instance.DismissCouple(new SCCoupleDismissPush()));
        park.Run(2);
        // A shaking bag can show its straight sprite for a moment, so a single look would prove
        // little. It must be straight 80 times in a row.
        for (var i = 0; i < 80; i++)
        {
            park.Run();
            Assert.Same(straight, bag.Sprite);
        }
    }

    [Fact]
    public void Lucky_bag_window_does_not_flicker_when_the_player_asks_for_other_gifts()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeCouple(park, anna, ben);
        Partners.WaitUntilTalking(park, anna, ben);
        anna.Do(() => DataManager.Instance.SetCPInfo(new SCCoupleLogin { CpUid = ben.Uid, CpAccount = ben.Uid.ToString() }));
        // The saved value is two points short of the maximum, so reaching 100 shows that the
        // server has loaded this state and added to it for the talking couple.
        park.Server.Invoke(() => park.Server.Accounts.Save(anna.Uid, "lucky bag", new SCBlindboxState { CurPoint = 98, MaxPoint = 100 }));
        anna.Do(() => GameService.Instance.CSBlindboxUpdateReq(null));
        park.RunUntil(() => Partners.GetLuckyBagPoints(anna) == 100);
        // Ben leaves Anna's scene but stays connected, so she must still be able to send the bag.
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => anna.See(ben) is null);
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIParkourBox));
        park.RunUntil(() => anna.Window is UIParkourSendBox { m_BoxStateEnum: UIParkourSendBox.BoxStateEnum.CanSendLuckyBox });
        var window = (UIParkourSendBox)anna.Window!;
        anna.Press(window.OnClickRefreshGiftItem);
        // A flicker could be over within a moment, so the state is checked after every short run
        // and not just at the end.
        for (var i = 0; i < 60; i++)
        {
            park.Run();
            Assert.Equal(UIParkourSendBox.BoxStateEnum.CanSendLuckyBox, window.m_BoxStateEnum);
        }
        Partners.GiveCoins(park, anna, 20_000);
        // Ben goes offline while the window still offers to send. The click must then end in the
        // hint that the partner isn't online.
        park.CloseClient(ben);
        anna.Press(window.OnClickSendGift);
        park.RunUntil(() => anna.World.FindAll<HintText>().Any(hint => hint.m_Text!.Value == "您的CP当前并未在线"));
    }

    [Fact]
    public void Partners_lucky_bag_opens_after_the_player_has_chosen_their_own_gift()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeCouple(park, anna, ben);
        Partners.WaitUntilTalking(park, anna, ben);
        foreach (var (player, partnerPlayer) in new[] { (anna, ben), (ben, anna) })
        {
            Partners.GiveCoins(park, player, 20_000);
            var partner = new SCCoupleLogin { CpUid = partnerPlayer.Uid, CpAccount = partnerPlayer.Uid.ToString() };
            player.Do(() => DataManager.Instance.SetCPInfo(partner));
        }
        // The points are saved under Anna's Uid only, yet the wait below needs 100 on both
        // clients, because the couple fills the bag together.
        park.Server.Invoke(() => park.Server.Accounts.Save(anna.Uid, "lucky bag", new SCBlindboxState { CurPoint = 98, MaxPoint = 100 }));
        anna.Do(() => GameService.Instance.CSBlindboxUpdateReq(null));
        park.RunUntil(() => Partners.GetLuckyBagPoints(ben) == 100 && Partners.GetLuckyBagPoints(anna) == 100);
        foreach (var player in new[] { anna, ben }) player.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIParkourBox));
        park.RunUntil(() => anna.Window is UIParkourSendBox && ben.Window is UIParkourSendBox);
        // Ben sends first and Anna a second later, so his gift is already on its way while she is
        // still choosing. Both must end up in the window that shows what they got.
        ben.Press(((UIParkourSendBox)ben.Window!).OnClickSendGift);
        park.Run(1);
        anna.Press(((UIParkourSendBox)anna.Window!).OnClickSendGift);
        park.RunUntil(() => anna.Window is UIParkourBoxGet && ben.Window is UIParkourBoxGet);
    }

    [Fact]
    public void Lucky_bag_is_empty_again_after_the_partners_have_sent_each_other_gifts()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        var resident = Partners.MeetResident(park, anna);
        Partners.MarryResident(park, anna, resident);
        Assert.Equal(0, GetState()!.CurPoint);
        Partners.GiveCoins(park, anna, 20_000);
        park.Server.Invoke(() => park.Server.Accounts.Save(anna.Uid, "lucky bag", new SCBlindboxState { CurPoint = 98, MaxPoint = 100 }));
        anna.Do(() => DataManager.Instance.lastSpeakTime = (float)anna.World.Time.RealNow);
        park.RunUntil(() => GetState()?.CurPoint == 100);

        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIParkourBox));
        park.RunUntil(() => anna.Window is UIParkourSendBox);
        var window = (UIParkourSendBox)anna.Window!;
        park.Run(0.5);
        Assert.Equal(UIParkourSendBox.BoxStateEnum.CanSendLuckyBox, window.m_BoxStateEnum);
        var before = GetOffer();
        anna.Press(window.OnClickRefreshGiftItem);
        // The new gifts haven't arrived yet, so this click must not send any of them.
        anna.Press(window.OnClickSendGift);
        park.Run(0.5);
        Assert.Equal(before.AvailableRefreshTimes - 1, GetOffer().AvailableRefreshTimes);
        // Choosing the second gift makes the price check below meaningful, as it compares the
        // coins spent with Groups[1] and not with a gift that was selected anyway.
        anna.Do(() => window.m_UIBlindBoxItemArray[1].m_Toggle.IsOn = true);
        var gold = anna.Do(() => DataManager.Instance.goldCoin);
        anna.Press(window.OnClickSendGift);
        park.RunUntil(() => anna.Window is not UIParkourSendBox);
        Assert.Equal((ulong)GetOffer().Groups[1].DiscountPrice, gold - anna.Do(() => DataManager.Instance.goldCoin));

        // When the partner's lucky bag arrives, the player must see what is in it.
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIParkourBox));
        park.RunUntil(() => anna.Window is UIParkourSendBox);
        // The resident sends a gift in their own time, so they get up to 30 more seconds before
        // the RunUntil below starts to wait. The loop ends early once the window changes.
        for (var i = 0; i < 30 && anna.Window is UIParkourSendBox; i++) park.Run(1);
        park.RunUntil(() => anna.Window is UIParkourBoxGet);
        // Nobody presses anything here, so the window with the gift has to close by itself.
        park.RunUntil(() => anna.Window is not UIParkourBoxGet);
        park.Run(0.5);
        Assert.Null(anna.Window);
        // The new bag may already have a few points, because the partners keep talking.
        park.RunUntil(() => GetState()!.CurPoint < 10);
        Assert.All(GetState()!.BoxAmount.Values, amount => Assert.Equal(0, amount));

        SCBlindboxState? GetState() => anna.Do(() => BlindBoxDataManager.Instance.SCBlindboxState);
        SCBlindboxDetail GetOffer() => GetState()!.BoxDetail[anna.Uid];
    }
}
