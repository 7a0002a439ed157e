using Owner = DefProto.FishIO.Types.OwnerType;
using Phase = DefProto.FishIO.Types.Phase;

namespace Client.Tests.MiniGames;

public sealed class FishArenaTests : IDisposable
{
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Two_eat_are_eaten_come_back_and_play_on()
    {
        var (anna, ben) = Begin(matchTime: 40);
        Assert.True(Game(anna).IsHost);
        Assert.False(Game(ben).IsHost);
        Assert.Equal(ben.Uid, anna.Do(() => Game(anna).GetPartnerData()!.Uid));
        Assert.Equal(8, Game(ben).FishDict.Values.Count(fish => fish.fishData.PlayerType == Owner.Pplayer));

        // Ben's fish chases the nearest small fish until it hits one. If it is eaten on the way, Ben continues with his next fish.
        var own = Game(ben).SelfFish!;
        park.RunUntil(() =>
        {
            own = Game(ben).SelfFish!;
            ben.Do(() => own.HandleInput(WayTo(own, Nearest(own, Game(ben), Owner.Pnpc))));
            return own.fishData.HeadOnWeaponFishIds.Count > 0 && own.IsExist;
        });
        Assert.True(own.fishData.FishScale > 1);
        park.RunUntil(() => Find(anna, own.fishData.Id)!.fishData.FishScale == own.fishData.FishScale);
        var place = own.Transform.Position;
        park.RunUntil(() => Vector3.Distance(place, Find(anna, own.fishData.Id)!.Transform.Position) < 5);
        park.Run(0.2);
        Assert.NotEqual(0, Game(anna).GetPlayerRank(ben.Uid));
        foreach (var player in new[] { anna, ben })
        {
            // Only the names of the player's own fish and their teammate's fish have special colours.
            var colours = player.World.FindAll<UIFishTip>(inactiveToo: true).Where(tip => tip.HostFish is not null)
                .Select(tip => tip.NameText).GroupBy(name => name.Color);
            Assert.Equal(["anna", "ben"], colours.Where(same => same.Count() == 1).Select(same => same.Single().Value).Order());
            // Of all arrows that point to fish outside the screen, only the teammate's has a special colour.
            var arrows = player.World.FindAll<UIFishIndicator>(inactiveToo: true).Where(arrow => arrow.HostFish is not null).ToList();
            var toMate = Assert.Single(arrows, arrow => arrow.IndicatorImage.Color == arrow.TeamMateColor);
            Assert.Equal(1, toMate.mateMark.Transform.Up.Y, 0.01f);
            var mate = toMate.HostFish!;
            Assert.Equal((player == anna ? ben : anna).Uid, mate.fishData.PlayerId);
            var scores = player.World.FindAll<UIFishIORankItem>().Select(team => int.Parse(team.ScoreText.Value)).ToList();
            Assert.Equal(scores.OrderDescending(), scores);
            var team = Assert.Single(player.World.FindAll<UIFishIORankItem>(), team => team.SelfBgGo!.IsActive);
            Assert.Equal(["anna", "ben"], new[] { team.Player1Name.Value, team.Player2Name.Value }.Order());
        }

        // Put Ben's fish in front of another team's fish until it has been eaten.
        park.Run(3);
        park.RunUntil(() =>
        {
            if (!own.IsExist) return true;
            // There may be no fish of another team at the moment, if they have all just been eaten.
            if (Game(anna).FishDict.Values.FirstOrDefault(fish => fish is FishAIPlayer) is not { } foe) return false;
            ben.Do(() => own.Transform.Position = foe.Transform.Position + foe.Facing * 4);
            park.Run(0.2);
            anna.Do(() => GameService.Instance.FishIOHit(foe.fishData.Id, own.fishData.Id, null));
            return false;
        });
        Assert.True(Screen(ben).PlayerDeathCountdown!.Object.IsActive);
        ben.World.Input.Frame.Keys.Add(Key.Space);
        park.RunUntil(() => Game(ben).SelfFish is { IsExist: true } back && back != own);
        Assert.True(Game(ben).SelfFish!.HasShieldBuff);
        Assert.True(Game(ben).SelfFish!.turboIsOn);
        ben.World.Input.Frame.Keys.Remove(Key.Space);

        for (var i = 0; i < 50 && Game(anna).IsGaming; i++) park.Run(1);
        Assert.Equal(Phase.Settle, Game(anna).GameData!.Phase);
        park.Run(3);
        var result = Assert.IsType<UIFishIOSettle>(ben.Window);
        park.RunUntil(() => ben.World.FindAll<UIFishIOGift>().Any());
        var gift = ben.World.FindAll<UIFishIOGift>().Single();
        // The button "再来一局" was in this place before the gift was offered. A click meant for that button must not send the gift.
        park.Run(0.4);
        var send = gift.button.Get<UIRect>()!;
        ben.Hand.Press(send.ToSurface(send.Corner + send.Actual / 2));
        park.Run(1);
        Assert.True(gift.IsAlive);
        ben.Press(gift.OnSendClick);
        park.Run(12);
        ben.Press(result.OnClickAgain);
        anna.Do(() => GameService.Instance.FishIOAgain(true));
        park.Run(1);
        Assert.True(Game(ben).IsGaming);
        Assert.Equal((0, 0), (Game(ben).GetPlayerDataByUid(ben.Uid)!.Score, Game(ben).GetPlayerRank(ben.Uid)));
    }

    [Fact]
    public void Who_hears_late_that_they_were_eaten_need_not_wait_once_more()
    {
        var (anna, ben) = Begin(matchTime: 60);
        // New fish can't be hit for the first few seconds.
        park.Run(3);
        var own = Game(ben).SelfFish!;
        var foe = Foe(anna);
        ben.Do(() => own.Transform.Position = foe.Transform.Position + foe.Facing * 4);
        park.Run(0.2);
        ben.Road!.Cut(7);
        park.RunUntil(() =>
        {
            anna.Do(() => GameService.Instance.FishIOHit(foe.fishData.Id, own.fishData.Id, null));
            park.Run(0.1);
            return Find(anna, own.fishData.Id) is null;
        });
        park.RunUntil(() => Game(ben).SelfFish is { IsExist: true } now && now != own);
        park.Run(0.1);
        Assert.False(Screen(ben).PlayerDeathCountdown!.Object.IsActive);
    }

    [Fact]
    public void When_the_line_of_who_moves_all_fish_is_cut_the_other_client_soon_does()
    {
        var (anna, ben) = Begin(matchTime: 60);
        park.Run(2);
        anna.Road!.Cut(7);
        park.Run(1.5);
        var before = Places();
        park.Run(0.5);
        var after = Places();
        Assert.Contains(before, one => after.TryGetValue(one.Key, out var now) && Vector3.Distance(one.Value, now) > 1);

        Dictionary<long, Vector3> Places() => Game(ben).FishDict.Values
            .Where(fish => fish.fishData.PlayerType == Owner.Pnpc).ToDictionary(fish => fish.fishData.Id, fish => fish.Transform.Position);
    }

    [Fact]
    public void A_resident_swims_on_for_who_leaves_and_the_other_client_moves_the_rest()
    {
        var (anna, ben) = Begin(matchTime: 60);
        anna.Do(App.ForceQuitSubGame);
        park.RunUntil(() => Game(ben).IsHost);
        park.Run(0.5);
        var game = Game(ben);
        Assert.Equal(8, game.FishDict.Values.Count(fish => fish.fishData.PlayerType == Owner.Pplayer));
        var partner = ben.Do(game.GetPartnerData)!;
        Assert.NotEqual(anna.Uid, partner.Uid);
        var fish = game.FishDict.Values.Single(one => one.fishData.PlayerId == partner.Uid);
        var before = fish.Transform.Position;
        park.Run(2);
        Assert.True(!fish.IsExist || Vector3.Distance(before, fish.Transform.Position) > 3);

        // After the match, Ben can return to the lobby without waiting for anyone, because no other player is left.
        for (var i = 0; i < 70 && game.IsGaming; i++) park.Run(1);
        park.Run(6);
        var places = Assert.IsType<UIFishIOSettle>(ben.Window);
        // If Ben is offered a gift for his teammate, he has to close the offer first.
        if (ben.Do(() => game.HasGiftOffer)) ben.Press("close");
        park.Run(1);
        ben.Press(places.OnClickBack);
        park.FindLobby(ben);
    }

    [Fact]
    public void A_resident_takes_the_place_of_who_leaves_between_two_rounds()
    {
        var (anna, ben) = Begin(matchTime: 3);
        park.RunUntil(() => !Game(ben).IsGaming);
        anna.Do(App.ForceQuitSubGame);
        park.Run(1);
        ben.Do(() => GameService.Instance.FishIOAgain(true));
        park.RunUntil(() => Game(ben).IsGaming);
        park.Run(0.5);
        var fishes = Game(ben).FishDict.Values.Where(fish => fish.fishData.PlayerType == Owner.Pplayer).ToList();
        Assert.Equal(8, fishes.Count);
        Assert.Same(Game(ben).SelfFish, Assert.Single(fishes, fish => fish is FishPlayer));
    }

    /// <summary>The player is then offered a gift for their teammate, and can leave after closing the offer.</summary>
    [Fact]
    public void Whose_partner_comes_back_as_the_result_opens_can_go()
    {
        foreach (var row in park.Server.Tables.Get<TableFishIO_gift>()!.Rows) (row.ConditionInt32, row.ConditionTime) = (0, 0);
        var (anna, ben) = Begin(matchTime: 3);
        var mate = new DefProto.Player { Uid = ben.Uid };
        Tell("room.player.exit", new DefProto.SCPlayerExit { Players = { mate } });
        park.RunUntil(() => !Game(anna).IsGaming);
        Tell("room.player.join", new DefProto.SCPlayerJoin { Players = { mate } });
        park.RunUntil(() => anna.World.FindAll<UIFishIOGift>().Count > 0);
        anna.Press("close");
        anna.Press(((UIFishIOSettle)anna.Window!).OnClickBack);
        park.FindLobby(anna);

        void Tell(string route, Google.Protobuf.IMessage news) =>
            park.Server.Invoke(() => park.Server.Find(anna.Uid)!.Push(route, news));
    }

    [Fact]
    public void Weapons_harm_only_whom_they_may()
    {
        // Play without other teams, which could disturb the test.
        var (anna, ben) = Begin(matchTime: 60, players: 2);
        var (own, mate) = (Game(anna).SelfFish!, Game(ben).SelfFish!);
        park.Run(3.2);
        anna.Do(() => own.Transform.Position = Nearest(own, Game(anna), Owner.Pnpc).Transform.Position);
        park.Run(0.3);
        var small = Nearest(own, Game(anna), Owner.Pnpc);
        Assert.False(Hits(ben, own, small), "the fish of somebody else");
        Assert.False(Hits(anna, small, own), "a fish without a weapon");
        var far = Game(anna).FishDict.Values.MaxBy(fish => Vector3.Distance(fish.Transform.Position, own.Transform.Position))!;
        Assert.False(Hits(anna, own, far), "out of reach");
        ben.Do(() => mate.Transform.Position = own.Transform.Position);
        park.Run(0.3);
        Assert.False(Hits(anna, own, mate), "the own team");
        Assert.True(Hits(anna, own, Nearest(own, Game(anna), Owner.Pnpc)));
    }

    [Fact]
    public void Who_has_no_seat_watches_one_fish_after_the_other()
    {
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        foreach (var player in new[] { anna, ben, cleo }) player.Do(() => HostAppInfo.Instance.GameRoomId = "den");
        park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0].GameTime = 8;
        cleo.Do(() => SubGameNavigation.GoTo(SubGameType.FishIO));
        cleo.Press(park.FindLobby(cleo).OnClickExitGame);
        park.Run(0.5);
        park.Play(SubGameType.FishIO, anna, ben);
        park.RunUntil(() => Game(cleo)?.IsGaming == true);
        park.Run(1);

        var screen = Screen(cleo);
        Assert.True(screen.WatchingGo!.IsActive && screen.ChangeFollowFishBtnGo!.IsActive);
        Assert.False(screen.Joystick.Object.IsActive);
        Assert.Null(Game(cleo).SelfFish);
        var rig = cleo.World.FindFirst<FishIOCameraFollower>()!;
        Assert.Equal(anna.Uid, rig.reference!.Get<FishBase>()!.fishData.PlayerId);
        cleo.Press(screen.OnChangeFollowFishClick);
        Assert.Equal(ben.Uid, rig.reference!.Get<FishBase>()!.fishData.PlayerId);
        // Fish of other teams are skipped.
        cleo.Press(screen.OnChangeFollowFishClick);
        Assert.Equal(anna.Uid, rig.reference!.Get<FishBase>()!.fishData.PlayerId);
        cleo.Press(screen.OnChangeFollowFishClick);
        ben.Do(App.ForceQuitSubGame);
        park.RunUntil(() => rig.reference.IsAlive() && rig.reference.Get<FishBase>()!.fishData.PlayerId == anna.Uid);

        // The spectator's result window closes when the next match starts.
        park.RunUntil(() => !Game(cleo).IsGaming);
        park.RunUntil(() => cleo.Window is UIFishIOSettle && anna.Window is UIFishIOSettle);
        anna.Do(() => GameService.Instance.FishIOAgain(true));
        park.RunUntil(() => Game(cleo).IsGaming);
        park.Run(0.5);
        Assert.Null(cleo.Window);
    }

    [Fact]
    public void Whose_line_is_cut_for_a_moment_does_not_swim_the_same_way_again_and_again()
    {
        var (anna, ben) = Begin(matchTime: 60, players: 2);
        var own = Game(anna).SelfFish!;
        anna.Do(() => own.Transform.Position = new Vector3(30, 70, 0));
        anna.World.Input.Frame.Keys.Add(Key.D);
        park.Run(1);
        anna.Road!.Cut(3);
        var seen = Find(ben, own.fishData.Id)!;
        for (var (i, before) = (0, 0f); i < 150; i++, before = seen.Transform.Position.X)
        {
            park.Run();
            Assert.True(seen.Transform.Position.X > before - 1);
        }
    }

    [Fact]
    public void Who_has_found_lightning_is_as_quick_on_the_others_screens()
    {
        const int Lightning = 4;
        var rules = park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0];
        (rules.PropRefreshMaxCount, rules.PropBatchCount) = (40, 40);
        var (anna, ben) = Begin(matchTime: 60, players: 2);
        var own = Game(anna).SelfFish!;
        anna.Do(() => own.Transform.Position = anna.World.FindAll<Pickable>().First(prop => prop.PropType == Lightning).Transform.Position);
        park.RunUntil(() => own.HasSpeedUpBuff);
        anna.Do(() => own.Transform.Position = new Vector3(20, 70, 0));
        anna.World.Input.Frame.Keys.Add(Key.D);
        park.Run(1);
        var seen = Find(ben, own.fishData.Id)!;
        for (var (i, before) = (0, seen.Transform.Position); i < 240; i++, before = seen.Transform.Position)
        {
            park.Run();
            Assert.InRange(Vector3.Distance(before, seen.Transform.Position), 0, 3);
        }
    }

    [Fact]
    public void The_boss_is_announced_gets_smaller_with_each_hit_and_leaves_a_treasure()
    {
        var rules = park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0];
        rules.BossFirstRefreshInterval = 8;
        var (anna, ben) = Begin(matchTime: 60, players: 2);
        park.RunUntil(() => Screen(ben).IsBossComingEffectActive());
        park.RunUntil(() => Game(anna).FishDict.Values.Any(fish => fish is FishBoss));
        var boss = Game(anna).FishDict.Values.Single(fish => fish is FishBoss);
        var (own, scale, hits) = (Game(anna).SelfFish!, boss.fishData.FishScale, 0);
        for (var i = 0; i < 60 && boss.IsExist; i++)
        {
            // Stay behind the boss, where it can't hit the player's fish.
            anna.Do(() => own.Transform.Position = boss.Transform.Position - boss.Facing * 9);
            park.Run(0.2);
            if (!Hits(anna, own, boss)) continue;
            hits++;
            park.Run(0.05);
            Assert.True(!boss.IsExist || boss.fishData.FishScale < scale);
            scale = boss.fishData.FishScale;
        }
        Assert.False(boss.IsExist);
        Assert.InRange(hits, 2, 6);
        park.Run(0.1);
        Assert.Equal(1, Game(anna).GetPlayerRank(anna.Uid));
        Assert.Contains(ben.World.FindAll<Pickable>(), prop => prop.PropType == 6);
        Assert.Contains(ben.World.FindAll<UIFishKillNotice>(), notice => notice.DeathName.Value == "boss");
    }

    [Fact]
    public void A_fish_keeps_its_way_and_hurries_while_it_has_strength()
    {
        var (anna, _) = Begin(matchTime: 60, players: 2);
        var (own, stick) = (Game(anna).SelfFish!, Screen(anna).Joystick);
        var start = own.Transform.Position;
        park.Run(0.5);
        Assert.Equal(start, own.Transform.Position);

        anna.World.Input.Frame.Keys.Add(Key.W);
        park.Run(0.1);
        anna.World.Input.Frame.Keys.Clear();
        park.Run(0.5);
        Assert.Equal(Vector3.UnitY, own.fishData.Direction);
        Assert.True(own.Transform.Position.Y > start.Y + 5);

        anna.Do(() => own.fishData.Energy = 4);
        anna.Do(stick.doubleClickEvent.Invoke);
        park.Run(0.2);
        Assert.Equal(own.fishData.TurboSpeed, own.fishData.CurrentSpeed);
        // The fish may eat something on the way, which gives it energy to sprint for longer.
        park.RunUntil(() => own.fishData.Energy == 0 && own.fishData.CurrentSpeed == own.fishData.MaxSpeed);
        Assert.Equal(0, Screen(anna).EnergySlider!.Value);
        anna.Do(stick.releaseEvent.Invoke);
        Assert.False(own.turboIsOn);
    }

    [Fact]
    public void A_fish_at_the_edge_is_seen_in_a_window_of_any_shape()
    {
        var (anna, _) = Begin(matchTime: 60, players: 2);
        var fish = Game(anna).SelfFish!;
        anna.Do(() => fish.Transform.Position = new Vector3(Game(anna).GameWidth - 3, 70, 0));
        foreach (var width in new[] { 1280, 960 })
        {
            anna.World.Surface.Resize(width, 720);
            park.Run(0.5);
            Assert.InRange(anna.World.Visuals.Main!.ToScreen(fish.Transform.Position).X, 0, anna.World.Surface.Width);
        }
    }

    [Fact]
    public void Of_two_names_over_fish_that_meet_one_is_read()
    {
        var (anna, ben) = Begin(matchTime: 60, players: 2);
        var place = Game(anna).SelfFish!.Transform.Position;
        foreach (var (aside, count) in new[] { (1, 1), (15, 2) })
        {
            ben.Do(() => Game(ben).SelfFish!.Transform.Position = place + Vector3.UnitX * aside);
            park.Run(1);
            var tags = anna.World.FindAll<UIFishTip>().Select(tip => tip.Get<NameTag>()!);
            Assert.Equal(count, tags.Count(tag => tag is { content.IsActiveInTree: true, plate.Alpha: > 0 }));
        }
    }

    /// <summary>Otherwise, new players would always come last.</summary>
    [Fact]
    public void Rivals_swim_as_fast_as_players_are_up_to()
    {
        var (anna, ben) = Begin(matchTime: 1);
        var before = Foe(anna).fishData.MaxSpeed;
        park.RunUntil(() => !Game(anna).IsGaming && !Game(ben).IsGaming);
        foreach (var player in new[] { anna, ben }) player.Do(() => GameService.Instance.FishIOAgain(true));
        park.RunUntil(() => Game(anna).IsGaming);
        park.Run(0.2);
        Assert.NotEqual(before, Foe(anna).fishData.MaxSpeed);
    }

    [Fact]
    public void Newly_hatched_fish_are_safe()
    {
        var (anna, _) = Begin(matchTime: 60);
        var (own, foe) = (Game(anna).SelfFish!, Foe(anna));
        anna.Do(() => own.Transform.Position = foe.Transform.Position);
        park.Run(0.2);
        Assert.False(Hits(anna, own, foe) || Hits(anna, foe, own));
    }

    [Fact]
    public void What_a_fish_may_not_have_is_there_again()
    {
        var (anna, ben) = Begin(matchTime: 60);
        var prop = anna.World.FindAll<Pickable>().First(
            one => one.CanPickup && Vector3.Distance(one.Transform.Position, Game(anna).SelfFish!.Transform.Position) > 40);
        var refused = 0;
        anna.Do(() =>
        {
            GameService.Instance.FishIOTakeProp(Game(anna).SelfFish!.fishData.Id, prop.Id, null, (_, _) => refused++);
            Game(anna).DestroyProp(prop);
        });
        park.Run(0.2);
        Assert.Equal(1, refused);
        Assert.Single(anna.World.FindAll<Pickable>(), one => one.Id == prop.Id);
        Assert.Single(ben.World.FindAll<Pickable>(), one => one.Id == prop.Id);
    }

    [Theory]
    [InlineData(-1)]
    [InlineData(1)]
    public void Fish_at_the_edge_of_the_sea_is_seen_with_its_name_and_its_spear(int side)
    {
        // Play without other teams, which could disturb the test.
        var (anna, _) = Begin(matchTime: 60, players: 2);
        var fish = Game(anna).SelfFish!;
        anna.Do(() => fish.Transform.Position = new Vector3(side < 0 ? 0 : Game(anna).GameWidth, 75, 0));
        for (var i = 0; i < 30; i++)
        {
            anna.Do(() => fish.HandleInput(new(side, 0)));
            park.Run(0.1);
        }
        var name = anna.World.FindAll<UIFishTip>().Single(tip => tip.HostFish == fish).Get<NameTag>()!;
        Assert.Equal(1, name.plate.Alpha);
        var tip = anna.World.Visuals.Main!.ToScreen(fish.Transform.Position + Vector3.UnitX * (side * 7));
        Assert.InRange(tip.X, 0, anna.World.Surface.Width);
    }

    private static SubGameFishIO Game(ParkPlayer player) => player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()!);

    private static UIFishIOMain Screen(ParkPlayer player) => player.Do(() => Game(player).MainUI!);

    private static FishBase? Find(ParkPlayer player, long id) => Game(player).FishDict.GetValueOrDefault(id);

    private static FishBase Nearest(FishBase to, SubGameFishIO game, Owner kind) =>
        game.FishDict.Values.Where(fish => fish.fishData.PlayerType == kind).MinBy(
            fish => Vector3.Distance(fish.Transform.Position, to.Transform.Position))!;

    private static FishBase Foe(ParkPlayer player) => Game(player).FishDict.Values.First(fish => fish is FishAIPlayer);

    private static System.Numerics.Vector2 WayTo(FishBase from, FishBase to)
    {
        var way = to.Transform.Position - from.Transform.Position;
        return new(way.X, way.Y);
    }

    private bool Hits(ParkPlayer player, FishBase attacker, FishBase target)
    {
        bool? done = null;
        player.Do(() => GameService.Instance.FishIOHit(attacker.fishData.Id, target.fishData.Id, _ => done = true, (_, _) => done = false));
        park.RunUntil(() => done is not null);
        return done == true;
    }

    private (ParkPlayer Anna, ParkPlayer Ben) Begin(int matchTime, int players = 8)
    {
        var rules = park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0];
        (rules.GameTime, rules.ScenePlayerCount) = (matchTime, players);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FishIO, anna, ben);
        park.RunUntil(() => Game(anna).IsGaming && Game(ben).IsGaming);
        park.Run(0.2);
        return (anna, ben);
    }
}
