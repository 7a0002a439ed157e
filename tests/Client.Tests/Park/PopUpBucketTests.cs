namespace Client.Tests.Park;

public sealed class PopUpBucketTests
{
    [Fact]
    public void Two_stab_in_turns_until_the_head_flies_and_may_play_again()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) Sit(park, player);
        park.Run(0.2);
        Assert.Equal(("sit1", "sit2"), (ben.See(anna)!.Transform.Parent!.Object.Name, anna.See(ben)!.Transform.Parent!.Object.Name));

        ParkPlayer? late = null;
        Play();
        // From the second game on in the same seats, too.
        Play();
        foreach (var player in new[] { anna, ben })
        {
            Assert.True(player.Self!.IsCarried);
            player.Do(() => ParkDataManager.Instance.MoveInput());
            park.Run(0.3);
            Assert.False(player.Do(() => player.Self.IsCarried || player.Self.IsInFacility()));
        }

        static float Seen(ParkPlayer player, Component thing) => player.World.Visuals.Main!.ToScreen(thing.Transform.Position).X;

        void Play()
        {
            foreach (var player in new[] { anna, ben }) player.Do(() => ParkDataManager.Instance.PopUpBucketConfrontPatternClick());
            anna.Answer("开始！");
            park.RunUntil(() => Panel(anna) is not null && Panel(ben) is not null);
            // Nobody is asked any more whether to begin.
            Assert.Null(ben.World.FindFirst<UIMsgSecondaryConfirm>());
            Assert.True(anna.Self!.IsFrozen && ben.Self!.IsFrozen);
            // The holes to choose from cover the right of the screen.
            foreach (var player in new[] { anna, ben })
                Assert.True(Seen(player, Bucket(player)) < Seen(player, player.Self!));
            var next = anna;
            for (var hole = 0; hole < 12 && anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].Result) is null; hole++)
            {
                var other = next == anna ? ben : anna;
                // Only whose turn it is stabs.
                other.Do(() => Click(other, hole));
                park.Run(0.2);
                Assert.Equal(hole, anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].KnifeInHole.Count));
                next.Do(() => Click(next, hole));
                park.Run(0.2);
                next = other;
                late ??= park.Join("carl");
            }
            // Who would have been next has won.
            foreach (var player in new[] { anna, ben })
                Assert.Contains(player.World.FindAll<HintText>(), hint => hint.m_Text!.Value == (next == anna ? "anna赢啦！" : "ben赢啦！"));
            // Nothing hides who flies, and a click that was still on its way doesn't let it fly anew.
            Assert.All([anna, ben], player => Assert.Null(Panel(player)));
            var swords = anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].KnifeInHole.Count);
            foreach (var player in new[] { anna, ben }) player.Do(() => GameService.Instance.OnSendCSFAcilityPopUpBucket(6001, 11));
            park.Run(0.2);
            Assert.Equal(swords, anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].KnifeInHole.Count));
            Assert.True(anna.Self!.IsFrozen && ben.Self!.IsFrozen);
            park.Run(1);
            foreach (var player in new[] { ben, late! }) Assert.InRange(Bucket(player).m_HeadParentTrans.Transform.LocalPosition.Y, 3, 8);
            park.Run(2);
            foreach (var player in new[] { anna, ben })
            {
                Assert.Null(Panel(player));
                Assert.False(player.Self!.IsFrozen || player.Do(() => ParkDataManager.Instance.PopUpBucketIsAnimation));
            }
        }
    }

    [Fact]
    public void A_resident_comes_along_and_sits_in_the_barrel_until_they_are_saved_or_fly()
    {
        using var park = new TestPark(residents: 3);
        var anna = park.Join("anna");
        Sit(park, anna);
        for (var i = 0; i < 6 && anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].PlayerId.Count) < 2; i++) park.Run(5);
        anna.Do(() => ParkDataManager.Instance.PopUpBucketCooperationPatternClick());
        anna.Answer("开始！");
        park.RunUntil(() => Panel(anna) is not null);
        var guest = anna.Do(
            () =>
                GameManager.Instance.GetPlayer(
                    ParkDataManager.Instance.PopUpBucketStates[6001].PlayerId.Values.Single(uid => uid != anna.Uid))!);
        Assert.Same(Bucket(anna).m_HeadParentTrans, guest.Transform.Parent!.Object);
        // The barrel doesn't make way for the view of whom it carries, who would hang in the air.
        Assert.NotNull(guest.Carrier!.Get<Model>());
        for (var hole = 0; hole < 12 && Panel(anna) is not null; hole++)
        {
            anna.Do(() => Click(anna, hole));
            park.Run(2);
        }
        park.Run(11);
        Assert.Equal("sit2", guest.Transform.Parent!.Object.Name);
        Assert.False(anna.Self!.IsFrozen);
    }

    [Theory]
    [InlineData(-38, 12)]
    // Who comes later takes the place of the resident who sits there by then.
    [InlineData(38, 60)]
    public void A_friend_sits_down_before_any_resident(float far, double late)
    {
        using var park = new TestPark(residents: 12);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(28, 0, far)));
        Sit(park, anna);
        park.Run(late);
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(28, 0, -44)));
        Sit(park, ben);
        park.Run(0.3);
        Assert.All([anna, ben], player =>
            Assert.Contains(player.Uid, anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].PlayerId.Values)));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void When_one_drops_out_the_other_goes_free(bool isOver)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) Sit(park, player);
        anna.Do(
            () =>
                GameService.Instance.OnSendCSFacilityStart(
                    FacilityType.TpopUpBucket, 6001, DefProto.Facility.Types.ModelType.MtpopUpBucket2, 0, 0));
        park.RunUntil(() => Panel(ben) is not null);
        park.RunUntil(() => Room(ben) is not null);
        for (var hole = 0; isOver && anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].Result) is null; hole++)
        {
            anna.Do(() => Click(anna, hole));
            park.Run(0.2);
        }
        anna.Do(() => GameService.Instance.TearDown());
        park.RunUntil(() => Panel(ben) is null && ben.World.FindAll<Text>().Any(text => text.Value == "对方玩家已掉线"));
        park.Run(0.5);
        Assert.False(ben.Do(() => ben.Self!.IsFrozen || ben.Self.IsCarried || ben.Self.IsInFacility()));
        park.RunUntil(() => Room(ben) is null);
    }

    [Fact]
    public void Who_chooses_a_hole_in_the_last_moment_stabs_once()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (park.Join("anna", delay: 0.3), park.Join("ben"), park.Join("carl"));
        foreach (var player in new[] { anna, ben }) Sit(park, player);
        park.Run(1);
        anna.Press("协力");
        anna.Answer("开始！");
        park.RunUntil(() => Panel(anna) is not null);
        // Nobody sits down in the middle of it.
        var refusal = "";
        carl.Do(() => GameService.Instance.OnSendCSFacilityReady(FacilityType.TpopUpBucket, 6001, err: (code, _) => refusal = code));
        park.RunUntil(() => refusal != "");
        park.RunUntil(() => Panel(anna)!.m_TimeText.Value == "0");
        park.Run(0.7);
        anna.Do(() => Click(anna, 3));
        park.Run(2);
        Assert.Equal([3], anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].KnifeInHole));
    }

    [Fact]
    public void Whose_friend_leaves_high_up_is_back_on_the_ground_at_once()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) Sit(park, player);
        park.Run(0.5);
        anna.Press("协力");
        anna.Answer("开始！");
        park.RunUntil(() => Panel(anna) is not null);
        for (var hole = 0; anna.Do(() => ParkDataManager.Instance.PopUpBucketStates[6001].Result) is null; hole++)
        {
            anna.Do(() => Click(anna, hole));
            park.Run(0.3);
        }
        park.Run(2);
        Assert.True(Height() > 30);
        park.Leave(ben);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "玩家已掉线"));
        Assert.InRange(Height(), 0, 8);

        float Height() => anna.World.Visuals.Main!.Transform.Position.Y;
    }

    private static string? Room(ParkPlayer player) => player.Do(() => VoiceRoomManager.Instance.CurrentVoiceMainRoomId);

    private static PopUpBucketItem Bucket(ParkPlayer player) =>
        player.World.FindAll<PopUpBucketItem>().First(bucket => bucket.m_BuildingId == 6001);

    private static ParkOnVergePanel? Panel(ParkPlayer player) =>
        player.World.FindAll<ParkOnVergePanel>().FirstOrDefault(panel => !panel.m_IsClose);

    private static void Click(ParkPlayer player, int hole) => player.World.FindAll<ParkOnVergeNumItem>()[hole].OnClick();

    private static void Sit(TestPark park, ParkPlayer player)
    {
        player.Do(() => UIManager.Instance.ClearPopUpWindows());
        player.Do(() => GameManager.Instance.Tap(Global.TAG_PopUpBucket, Bucket(player).m_MiddleTransform));
        park.RunUntil(() => player.Self!.IsCarried);
    }
}
