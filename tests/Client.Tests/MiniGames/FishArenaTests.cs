/*
 * Plays fish matches with several simulated clients in one test park and checks what players,
 * spectators and the server make of them. StartMatch sets the match length and the number of big
 * fish in the server's tables, joins Anna and Ben as a team and waits until both clients are
 * playing. Tests then move fish directly or through input, let time pass with park.Run and compare
 * the clients' separate copies of the same fish. A copy is found through FindFish by its id, and
 * hits go through TryReportHit when the server's answer matters. Anna joins first, so her client
 * is the host and reports hits for the residents' fish.
 */
using Owner = DefProto.FishIO.Types.OwnerType;
using Phase = DefProto.FishIO.Types.Phase;

namespace Client.Tests.MiniGames;

public sealed class FishArenaTests : IDisposable
{
    /// <summary>
    /// Each test case gets its own park, so the table values that a test changes end with it.
    /// </summary>
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Player_gets_a_new_fish_after_being_eaten_and_can_play_another_match()
    {
        var (anna, ben) = StartMatch(matchSeconds: 40);
        Assert.True(GetGame(anna).IsHost);
        Assert.False(GetGame(ben).IsHost);
        Assert.Equal(ben.Uid, anna.Do(() => GetGame(anna).GetPartnerData()!.Uid));
        // Residents fill the places that Anna and Ben leave free, and their fish count as players'
        // fish too.
        Assert.Equal(8, GetGame(ben).FishDict.Values.Count(fish => fish.fishData.PlayerType == Owner.Pplayer));

        // Let Ben's fish chase small fish until it hits one.
        var own = GetGame(ben).SelfFish!;
        park.RunUntil(() =>
        {
            // Ben's fish may be eaten during the chase, so the current one is read again in each
            // round.
            own = GetGame(ben).SelfFish!;
            ben.Do(() => own.HandleInput(GetDirection(own, FindNearestFish(own, GetGame(ben), Owner.Pnpc))));
            // A caught fish sticks to the weapon, so an id in this list proves a hit. The fish
            // must also still exist, because the next checks use it.
            return own.fishData.HeadOnWeaponFishIds.Count > 0 && own.IsExist;
        });
        Assert.True(own.fishData.FishScale > 1);
        // Anna's client has its own copy of the fish, which grows only when the server's update
        // arrives.
        park.RunUntil(() => FindFish(anna, own.fishData.Id)!.fishData.FishScale == own.fishData.FishScale);
        var place = own.Transform.Position;
        park.RunUntil(() => Vector3.Distance(place, FindFish(anna, own.fishData.Id)!.Transform.Position) < 5);
        park.Run(0.2);
        // A rank of 0 means that the player has no rank yet, so the hit must have given Ben one.
        Assert.NotEqual(0, GetGame(anna).GetPlayerRank(ben.Uid));
        foreach (var player in new[] { anna, ben })
        {
            // Only the names of the player's own fish and their teammate's fish have special colours.
            var colours = player.World.FindAll<UIFishTip>(inactiveToo: true).Where(tip => tip.HostFish is not null)
                .Select(tip => tip.NameText).GroupBy(name => name.Color);
            Assert.Equal(["anna", "ben"], colours.Where(same => same.Count() == 1).Select(same => same.Single().Value).Order());
            // Only the arrow that points to the teammate's fish must have a special colour.
            var arrows = player.World.FindAll<UIFishIndicator>(inactiveToo: true).Where(arrow => arrow.HostFish is not null).ToList();
            var toMate = Assert.Single(arrows, arrow => arrow.IndicatorImage.Color == arrow.TeamMateColor);
            // The mark has to stay upright, whatever direction its arrow points in.
            Assert.Equal(1, toMate.mateMark.Transform.Up.Y, 0.01f);
            var mate = toMate.HostFish!;
            Assert.Equal((player == anna ? ben : anna).Uid, mate.fishData.PlayerId);
            // The rows must already be in descending order of score, so sorting them again may not
            // change anything.
            var scores = player.World.FindAll<UIFishIORankItem>().Select(team => int.Parse(team.ScoreText.Value)).ToList();
            Assert.Equal(scores.OrderDescending(), scores);
            var team = Assert.Single(player.World.FindAll<UIFishIORankItem>(), team => team.SelfBgGo!.IsActive);
            Assert.Equal(["anna", "ben"], new[] { team.Player1Name.Value, team.Player2Name.Value }.Order());
        }

        // The next lines let an enemy fish eat the player's fish.
        park.Run(3);
        park.RunUntil(() =>
        {
            if (!own.IsExist) return true;
            // If all enemy fish have just been eaten, try again later.
            if (GetGame(anna).FishDict.Values.FirstOrDefault(fish => fish is FishAIPlayer) is not { } foe) return false;
            // Places Ben's fish 4 units in front of the enemy, where its weapon reaches. The short
            // run afterwards lets the server learn the position before the hit is reported.
            ben.Do(() => own.Transform.Position = foe.Transform.Position + foe.Facing * 4);
            park.Run(0.2);
            // Anna's client reports the hit, because the host acts for the residents' fish.
            // Refused hits are simply tried again in the next round.
            anna.Do(() => GameService.Instance.FishIOHit(foe.fishData.Id, own.fishData.Id, null));
            return false;
        });
        Assert.True(GetScreen(ben).PlayerDeathCountdown!.Object.IsActive);
        // The key is held while Ben has no fish, so the new one must start sprinting without a
        // fresh key press.
        ben.World.Input.Frame.HeldKeys.Add(Key.Space);
        park.RunUntil(() => GetGame(ben).SelfFish is { IsExist: true } back && back != own);
        Assert.True(GetGame(ben).SelfFish!.HasShieldBuff);
        Assert.True(GetGame(ben).SelfFish!.turboIsOn);
        ben.World.Input.Frame.HeldKeys.Remove(Key.Space);

        // Allows up to 50 seconds for the rest of the 40-second match.
        for (var i = 0; i < 50 && GetGame(anna).IsGaming; i++) park.Run(1);
        Assert.Equal(Phase.Settle, GetGame(anna).GameData!.Phase);
        park.Run(3);
        var result = Assert.IsType<UIFishIOSettle>(ben.Window);
        park.RunUntil(() => ben.World.FindAll<UIFishIOGift>().Any());
        var gift = ben.World.FindAll<UIFishIOGift>().Single();
        // A click soon after the gift appears must not send it.
        park.Run(0.4);
        var send = gift.button.Get<UIRect>()!;
        // Clicks the middle of the button like a real pointer. A corner at (100, 50) and a size of
        // 80 by 40 would give (140, 70) before the conversion to surface coordinates.
        ben.Hand.Press(send.ToSurface(send.Corner + send.Actual / 2));
        park.Run(1);
        Assert.True(gift.IsAlive);
        ben.Press(gift.OnSendClick);
        park.Run(12);
        ben.Press(result.OnClickAgain);
        // Both players have to agree to another match before it starts.
        anna.Do(() => GameService.Instance.FishIOAgain(true));
        park.Run(1);
        Assert.True(GetGame(ben).IsGaming);
        // Score and rank of the previous match must be gone.
        Assert.Equal((0, 0), (GetGame(ben).GetPlayerDataByUid(ben.Uid)!.Score, GetGame(ben).GetPlayerRank(ben.Uid)));
    }

    [Fact]
    public void Countdown_is_hidden_when_a_reconnected_player_already_has_a_new_fish()
    {
        var (anna, ben) = StartMatch(matchSeconds: 60);
        // Wait, because new fish can't be hit for the first few seconds.
        park.Run(3);
        var own = GetGame(ben).SelfFish!;
        var foe = FindFishOfResident(anna);
        ben.Do(() => own.Transform.Position = foe.Transform.Position + foe.Facing * 4);
        park.Run(0.2);
        // Ben's connection is cut before the hit, so he learns of the death only after he is back,
        // when his new fish may already exist.
        ben.Connection!.Interrupt(7);
        // Repeats the report until the fish is gone from Anna's client, because a single hit may
        // be refused.
        park.RunUntil(() =>
        {
            anna.Do(() => GameService.Instance.FishIOHit(foe.fishData.Id, own.fishData.Id, null));
            park.Run(0.1);
            return FindFish(anna, own.fishData.Id) is null;
        });
        // Comparing with the old object makes sure that this is the new fish and not the one that
        // Ben still saw while he was offline.
        park.RunUntil(() => GetGame(ben).SelfFish is { IsExist: true } now && now != own);
        park.Run(0.1);
        Assert.False(GetScreen(ben).PlayerDeathCountdown!.Object.IsActive);
    }

    [Fact]
    public void Small_fish_keep_swimming_when_a_player_disconnects()
    {
        var (anna, ben) = StartMatch(matchSeconds: 60);
        park.Run(2);
        // Anna's client is the host. The small fish on Ben's screen must not depend on messages
        // from her.
        anna.Connection!.Interrupt(7);
        park.Run(1.5);
        var before = GetPositions();
        park.Run(0.5);
        var after = GetPositions();
        // One small fish that moved more than 1 unit in half a second is enough. Fish that
        // vanished in the meantime are skipped by TryGetValue.
        Assert.Contains(
            before, fishBefore => after.TryGetValue(fishBefore.Key, out var now) && Vector3.Distance(fishBefore.Value, now) > 1);

        Dictionary<long, Vector3> GetPositions() => GetGame(ben).FishDict.Values
            .Where(fish => fish.fishData.PlayerType == Owner.Pnpc).ToDictionary(fish => fish.fishData.Id, fish => fish.Transform.Position);
    }

    [Fact]
    public void Resident_replaces_a_player_who_leaves_during_a_match()
    {
        var (anna, ben) = StartMatch(matchSeconds: 60);
        anna.Do(App.ForceQuitSubGame);
        // Ben's client has to become the host, because the residents' fish need somebody who
        // controls them.
        park.RunUntil(() => GetGame(ben).IsHost);
        park.Run(0.5);
        var game = GetGame(ben);
        // The resident must take over the free place, so the number of big fish stays at 8.
        Assert.Equal(8, game.FishDict.Values.Count(fish => fish.fishData.PlayerType == Owner.Pplayer));
        var partner = ben.Do(game.GetPartnerData)!;
        Assert.NotEqual(anna.Uid, partner.Uid);
        var fish = game.FishDict.Values.Single(one => one.fishData.PlayerId == partner.Uid);
        var before = fish.Transform.Position;
        park.Run(2);
        // The replacement must really swim. If it has been eaten meanwhile, it was in play as
        // well, so that also counts.
        Assert.True(!fish.IsExist || Vector3.Distance(before, fish.Transform.Position) > 3);

        for (var i = 0; i < 70 && game.IsGaming; i++) park.Run(1);
        park.Run(6);
        var places = Assert.IsType<UIFishIOSettle>(ben.Window);
        // If Ben is offered a gift for his teammate, he has to close the offer first.
        if (ben.Do(() => game.HasGiftOffer)) ben.Press("close");
        park.Run(1);
        ben.Press(places.OnClickBack);
        park.WaitForLobby(ben);
    }

    [Fact]
    public void Resident_replaces_a_player_who_leaves_between_two_matches()
    {
        var (anna, ben) = StartMatch(matchSeconds: 3);
        park.RunUntil(() => !GetGame(ben).IsGaming);
        // Anna leaves while the results are shown, so the resident has to be added when the next
        // match is prepared.
        anna.Do(App.ForceQuitSubGame);
        park.Run(1);
        ben.Do(() => GameService.Instance.FishIOAgain(true));
        park.RunUntil(() => GetGame(ben).IsGaming);
        park.Run(0.5);
        var fishes = GetGame(ben).FishDict.Values.Where(fish => fish.fishData.PlayerType == Owner.Pplayer).ToList();
        Assert.Equal(8, fishes.Count);
        // Only Ben's own fish may be controlled by his input. A second FishPlayer would mean that
        // the place Anna left was filled with the wrong kind of fish.
        Assert.Same(GetGame(ben).SelfFish, Assert.Single(fishes, fish => fish is FishPlayer));
    }

    /// <summary>The teammate's return opens a gift offer in front of the result window.</summary>
    [Fact]
    public void Player_can_leave_the_result_window_when_their_teammate_has_just_returned()
    {
        // Sets the conditions for gift offers to 0, so that even a match of 3 seconds can lead to
        // one.
        foreach (var row in park.Server.Tables.Get<TableFishIO_gift>()!.Rows) (row.ConditionInt32, row.ConditionTime) = (0, 0);
        var (anna, ben) = StartMatch(matchSeconds: 3);
        var mate = new DefProto.Player { Uid = ben.Uid };
        // Ben stays connected. Only Anna's client is told that he has left and, after the match,
        // that he is back, which gives the test exact control over the moment of his return.
        PushToAnna("room.player.exit", new DefProto.SCPlayerExit { Players = { mate } });
        park.RunUntil(() => !GetGame(anna).IsGaming);
        PushToAnna("room.player.join", new DefProto.SCPlayerJoin { Players = { mate } });
        park.RunUntil(() => anna.World.FindAll<UIFishIOGift>().Count > 0);
        anna.Press("close");
        anna.Press(((UIFishIOSettle)anna.Window!).OnClickBack);
        park.WaitForLobby(anna);

        // Sends a message from the server to Anna alone. Invoke runs the push in the server's own
        // context, not in that of a client.
        void PushToAnna(string route, Google.Protobuf.IMessage message) =>
            park.Server.Invoke(() => park.Server.Find(anna.Uid)!.Push(route, message));
    }

    [Fact]
    public void Server_accepts_only_valid_hits()
    {
        // Leave out the other teams, because they could disturb the test.
        var (anna, ben) = StartMatch(matchSeconds: 60, playerCount: 2);
        var (own, mate) = (GetGame(anna).SelfFish!, GetGame(ben).SelfFish!);
        // The protection of new fish must be over, or it would be the reason for each refusal
        // below.
        park.Run(3.2);
        // Moves Anna's fish next to a small one, so that distance can't be what makes the next two
        // hits fail.
        anna.Do(() => own.Transform.Position = FindNearestFish(own, GetGame(anna), Owner.Pnpc).Transform.Position);
        park.Run(0.3);
        // Searches again, because the small fish have moved on during the last 0.3 seconds.
        var small = FindNearestFish(own, GetGame(anna), Owner.Pnpc);
        Assert.False(TryReportHit(ben, own, small), "the fish of somebody else");
        Assert.False(TryReportHit(anna, small, own), "a fish without a weapon");
        var far = GetGame(anna).FishDict.Values.MaxBy(fish => Vector3.Distance(fish.Transform.Position, own.Transform.Position))!;
        Assert.False(TryReportHit(anna, own, far), "out of reach");
        // Brings the teammate within reach, so that only the team rule is left as a reason to
        // refuse.
        ben.Do(() => mate.Transform.Position = own.Transform.Position);
        park.Run(0.3);
        Assert.False(TryReportHit(anna, own, mate), "the own team");
        // The same attacker succeeds with a valid target. This shows that the refusals above were
        // not caused by the attacker or its position.
        Assert.True(TryReportHit(anna, own, FindNearestFish(own, GetGame(anna), Owner.Pnpc)));
    }

    [Fact]
    public void Spectator_can_switch_between_the_players_of_their_lobby()
    {
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        foreach (var player in new[] { anna, ben, cleo }) player.Do(() => HostAppInfo.Instance.GameRoomId = "den");
        park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0].GameTime = 8;
        // Cleo visits the lobby and leaves it before the match, so she is not one of its players
        // but still belongs to the room.
        cleo.Do(() => SubGameNavigation.GoToLobby(SubGameType.FishIO));
        cleo.Press(park.WaitForLobby(cleo).OnClickExitGame);
        park.Run(0.5);
        park.Play(SubGameType.FishIO, anna, ben);
        // Cleo has no game until the match draws her in, hence the null check.
        park.RunUntil(() => GetGame(cleo)?.IsGaming == true);
        park.Run(1);

        var screen = GetScreen(cleo);
        Assert.True(screen.WatchingGo!.IsActive && screen.ChangeFollowFishBtnGo!.IsActive);
        Assert.False(screen.Joystick.Object.IsActive);
        Assert.Null(GetGame(cleo).SelfFish);
        var rig = cleo.World.FindFirst<FishIOCameraFollower>()!;
        Assert.Equal(anna.Uid, rig.reference!.Get<FishBase>()!.fishData.PlayerId);
        cleo.Press(screen.OnChangeFollowFishClick);
        Assert.Equal(ben.Uid, rig.reference!.Get<FishBase>()!.fishData.PlayerId);
        // The spectator's camera must skip the fish of the other teams.
        cleo.Press(screen.OnChangeFollowFishClick);
        Assert.Equal(anna.Uid, rig.reference!.Get<FishBase>()!.fishData.PlayerId);
        // The third press moves the camera back to Ben, whose departure must then send it on to
        // Anna.
        cleo.Press(screen.OnChangeFollowFishClick);
        ben.Do(App.ForceQuitSubGame);
        // The followed fish may be destroyed when Ben leaves, so the reference is checked before
        // its component is read.
        park.RunUntil(() => rig.reference.IsAlive() && rig.reference.Get<FishBase>()!.fishData.PlayerId == anna.Uid);

        // When the next match starts, the spectator's result window must close.
        park.RunUntil(() => !GetGame(cleo).IsGaming);
        park.RunUntil(() => cleo.Window is UIFishIOSettle && anna.Window is UIFishIOSettle);
        park.Run(1);
        // Only players can choose to play again. Spectators can close the window instead.
        foreach (var player in new[] { anna, cleo })
        {
            // The label means "another round".
            Assert.Equal(player == anna, player.Do(() => ButtonSearch.Find(player.World, "再来一局")!.IsActiveInTree));
            Assert.Equal(player == cleo, player.Window!.BtnClose!.Object.IsActiveInTree);
        }
        anna.Do(() => GameService.Instance.FishIOAgain(true));
        park.RunUntil(() => GetGame(cleo).IsGaming);
        park.Run(0.5);
        Assert.Null(cleo.Window);
    }

    [Fact]
    public void Fish_does_not_jump_back_when_its_players_connection_is_interrupted()
    {
        var (anna, ben) = StartMatch(matchSeconds: 60, playerCount: 2);
        var own = GetGame(anna).SelfFish!;
        // Starts in open water with room to the right, so that the edge doesn't stop the fish.
        anna.Do(() => own.Transform.Position = new Vector3(30, 70, 0));
        anna.World.Input.Frame.HeldKeys.Add(Key.D);
        park.Run(1);
        anna.Connection!.Interrupt(3);
        var seen = FindFish(ben, own.fishData.Id)!;
        // Follows Anna's fish on Ben's screen through 150 steps. It may slow down or drift back
        // slightly, but a jump back of 1 unit or more in a single step fails.
        for (var (i, before) = (0, 0f); i < 150; i++, before = seen.Transform.Position.X)
        {
            park.Run();
            Assert.True(seen.Transform.Position.X > before - 1);
        }
    }

    [Fact]
    public void Fish_with_a_speed_boost_moves_smoothly_on_other_players_screens()
    {
        // The type of the object that gives the speed boost.
        const int Lightning = 4;
        // Fills the arena with 40 objects, so that one with the speed boost can be expected among
        // them.
        var rules = park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0];
        (rules.PropRefreshMaxCount, rules.PropBatchCount) = (40, 40);
        var (anna, ben) = StartMatch(matchSeconds: 60, playerCount: 2);
        var own = GetGame(anna).SelfFish!;
        // Moves the fish onto the object, which it then collects by touch.
        anna.Do(() => own.Transform.Position = anna.World.FindAll<Pickable>().First(prop => prop.PropType == Lightning).Transform.Position);
        park.RunUntil(() => own.HasSpeedUpBuff);
        anna.Do(() => own.Transform.Position = new Vector3(20, 70, 0));
        anna.World.Input.Frame.HeldKeys.Add(Key.D);
        park.Run(1);
        var seen = FindFish(ben, own.fishData.Id)!;
        for (var (i, before) = (0, seen.Transform.Position); i < 240; i++, before = seen.Transform.Position)
        {
            park.Run();
            // Even with the boost, a step longer than 3 units would be visible as a jump. The 240
            // steps also cover the time when the boost may end.
            Assert.InRange(Vector3.Distance(before, seen.Transform.Position), 0, 3);
        }
    }

    [Fact]
    public void Boss_fish_shrinks_with_each_hit_and_leaves_a_treasure()
    {
        var rules = park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0];
        // Brings the boss after 8 seconds, well inside the match.
        rules.BossFirstRefreshInterval = 8;
        var (anna, ben) = StartMatch(matchSeconds: 60, playerCount: 2);
        park.RunUntil(() => GetScreen(ben).IsBossComingEffectActive());
        park.RunUntil(() => GetGame(anna).FishDict.Values.Any(fish => fish is FishBoss));
        var boss = GetGame(anna).FishDict.Values.Single(fish => fish is FishBoss);
        var (own, scale, hits) = (GetGame(anna).SelfFish!, boss.fishData.FishScale, 0);
        for (var i = 0; i < 60 && boss.IsExist; i++)
        {
            // Stay behind the boss, where it can't hit the player's fish.
            anna.Do(() => own.Transform.Position = boss.Transform.Position - boss.Facing * 9);
            park.Run(0.2);
            // A hit may be refused, for example because the boss has turned since the last move.
            // The next round takes a new position behind it.
            if (!TryReportHit(anna, own, boss)) continue;
            hits++;
            park.Run(0.05);
            // The last hit removes the boss, so the smaller size is required only while it exists.
            Assert.True(!boss.IsExist || boss.fishData.FishScale < scale);
            scale = boss.fishData.FishScale;
        }
        Assert.False(boss.IsExist);
        // One hit must not be enough, and more than six would make the boss too hard to beat.
        Assert.InRange(hits, 2, 6);
        park.Run(0.1);
        Assert.Equal(1, GetGame(anna).GetPlayerRank(anna.Uid));
        // The treasure is checked on Ben's client, so it must have been announced to players who
        // didn't hit the boss.
        Assert.Contains(ben.World.FindAll<Pickable>(), prop => prop.PropType == 6);
        Assert.Contains(ben.World.FindAll<UIFishKillNotice>(), notice => notice.DeathName.Value == "boss");
    }

    [Fact]
    public void Fish_keeps_its_direction_and_sprints_while_it_has_energy()
    {
        var (anna, _) = StartMatch(matchSeconds: 60, playerCount: 2);
        var (own, stick) = (GetGame(anna).SelfFish!, GetScreen(anna).Joystick);
        var start = own.Transform.Position;
        park.Run(0.5);
        // Without any input a new fish stays exactly where it is.
        Assert.Equal(start, own.Transform.Position);

        anna.World.Input.Frame.HeldKeys.Add(Key.W);
        park.Run(0.1);
        // The key is released after 0.1 seconds, yet the fish must go on swimming upwards.
        anna.World.Input.Frame.HeldKeys.Clear();
        park.Run(0.5);
        Assert.Equal(Vector3.UnitY, own.fishData.Direction);
        Assert.True(own.Transform.Position.Y > start.Y + 5);

        // Sets a small amount of energy, so that the sprint soon runs out.
        anna.Do(() => own.fishData.Energy = 4);
        anna.Do(stick.doubleClickEvent.Invoke);
        park.Run(0.2);
        Assert.Equal(own.fishData.TurboSpeed, own.fishData.CurrentSpeed);
        // The stick is still held here. Running out of energy alone must bring the speed back to
        // normal.
        park.RunUntil(() => own.fishData.Energy == 0 && own.fishData.CurrentSpeed == own.fishData.MaxSpeed);
        Assert.Equal(0, GetScreen(anna).EnergySlider!.Value);
        anna.Do(stick.releaseEvent.Invoke);
        Assert.False(own.turboIsOn);
    }

    [Fact]
    public void Fish_at_the_edge_of_the_arena_is_visible_in_any_window_size()
    {
        var (anna, _) = StartMatch(matchSeconds: 60, playerCount: 2);
        var fish = GetGame(anna).SelfFish!;
        anna.Do(() => fish.Transform.Position = new Vector3(GetGame(anna).GameWidth - 3, 70, 0));
        // Tests a wide and a narrow window. At the same height the narrow one shows less of the
        // arena, so the camera has to shift or zoom.
        foreach (var width in new[] { 1280, 960 })
        {
            anna.World.Surface.Resize(width, 720);
            park.Run(0.5);
            Assert.InRange(anna.World.Visuals.MainCamera!.ToScreen(fish.Transform.Position).X, 0, anna.World.Surface.Width);
        }
    }

    [Fact]
    public void Only_one_name_is_shown_when_two_fish_overlap()
    {
        var (anna, ben) = StartMatch(matchSeconds: 60, playerCount: 2);
        var place = GetGame(anna).SelfFish!.Transform.Position;
        // At a distance of 1 the names would cover each other and only one may remain; at 15 both
        // must be visible.
        foreach (var (distance, count) in new[] { (1, 1), (15, 2) })
        {
            ben.Do(() => GetGame(ben).SelfFish!.Transform.Position = place + Vector3.UnitX * distance);
            park.Run(1);
            var tags = anna.World.FindAll<UIFishTip>().Select(tip => tip.Get<NameTag>()!);
            // A name can be hidden by switching off its content or by fading its plate, so both
            // are checked.
            Assert.Equal(count, tags.Count(tag => tag is { content.IsActiveInTree: true, plate.Alpha: > 0 }));
        }
    }

    [Fact]
    public void Speed_of_residents_fish_adapts_to_the_players_results()
    {
        var (anna, ben) = StartMatch(matchSeconds: 1);
        // Keeps the number and not the fish, because the next match creates new ones.
        var before = FindFishOfResident(anna).fishData.MaxSpeed;
        park.RunUntil(() => !GetGame(anna).IsGaming && !GetGame(ben).IsGaming);
        foreach (var player in new[] { anna, ben }) player.Do(() => GameService.Instance.FishIOAgain(true));
        park.RunUntil(() => GetGame(anna).IsGaming);
        park.Run(0.2);
        // Only a change is required, not its direction.
        Assert.NotEqual(before, FindFishOfResident(anna).fishData.MaxSpeed);
    }

    [Fact]
    public void New_fish_can_neither_hit_nor_be_hit()
    {
        var (anna, _) = StartMatch(matchSeconds: 60);
        var (own, foe) = (GetGame(anna).SelfFish!, FindFishOfResident(anna));
        // Puts both fish in the same place, so that distance is no reason to refuse the hits.
        anna.Do(() => own.Transform.Position = foe.Transform.Position);
        park.Run(0.2);
        // Tries both directions, and neither hit may be accepted.
        Assert.False(TryReportHit(anna, own, foe) || TryReportHit(anna, foe, own));
    }

    [Fact]
    public void Collected_object_reappears_when_the_server_rejects_the_pickup()
    {
        var (anna, ben) = StartMatch(matchSeconds: 60);
        // Picks an object more than 40 units away, which the server has to refuse as out of reach.
        var prop = anna.World.FindAll<Pickable>().First(
            one => one.CanPickup && Vector3.Distance(one.Transform.Position, GetGame(anna).SelfFish!.Transform.Position) > 40);
        var refused = 0;
        // Removes the object right after sending the request, as a client does that doesn't wait
        // for the answer. The refusal arrives later and has to bring it back.
        anna.Do(() =>
        {
            GameService.Instance.FishIOTakeProp(GetGame(anna).SelfFish!.fishData.Id, prop.Id, null, (_, _) => refused++);
            GetGame(anna).DestroyProp(prop);
        });
        park.Run(0.2);
        Assert.Equal(1, refused);
        // Exactly one object may have this id. Restoring it must not leave a duplicate, and Ben's
        // client must still have its own copy.
        Assert.Single(anna.World.FindAll<Pickable>(), one => one.Id == prop.Id);
        Assert.Single(ben.World.FindAll<Pickable>(), one => one.Id == prop.Id);
    }

    [Theory]
    [InlineData(-1)]
    [InlineData(1)]
    public void Name_and_weapon_of_a_fish_at_the_edge_of_the_arena_are_visible(int side)
    {
        // Leave out the other teams, because they could disturb the test.
        var (anna, _) = StartMatch(matchSeconds: 60, playerCount: 2);
        var fish = GetGame(anna).SelfFish!;
        // Starts at the edge itself, at X = 0 or at the full width.
        anna.Do(() => fish.Transform.Position = new Vector3(side < 0 ? 0 : GetGame(anna).GameWidth, 75, 0));
        // Pushes outwards for 3 seconds, so that the fish faces the edge and the camera has
        // settled.
        for (var i = 0; i < 30; i++)
        {
            anna.Do(() => fish.HandleInput(new(side, 0)));
            park.Run(0.1);
        }
        var name = anna.World.FindAll<UIFishTip>().Single(tip => tip.HostFish == fish).Get<NameTag>()!;
        Assert.Equal(1, name.plate.Alpha);
        // A point 7 units ahead of the fish, where its weapon ends. On the left edge that is about
        // X = -7, outside the arena but still required to be on screen.
        var tip = anna.World.Visuals.MainCamera!.ToScreen(fish.Transform.Position + Vector3.UnitX * (side * 7));
        Assert.InRange(tip.X, 0, anna.World.Surface.Width);
    }

    /// <summary>
    /// Looks the game up in the player's own client. It can be null before a match is entered,
    /// although the type doesn't say so.
    /// </summary>
    private static SubGameFishIO GetGame(ParkPlayer player) => player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameFishIO>()!);

    private static UIFishIOMain GetScreen(ParkPlayer player) => player.Do(() => GetGame(player).MainUI!);

    /// <summary>
    /// Returns this client's own copy of a fish, or null when the client no longer has it, for
    /// instance after it was eaten.
    /// </summary>
    private static FishBase? FindFish(ParkPlayer player, long fishId) => GetGame(player).FishDict.GetValueOrDefault(fishId);

    /// <summary>
    /// Returns the closest fish of the given type. The origin is not excluded, so asking for its
    /// own type would return the origin itself, and with no fish of that type the result is null.
    /// </summary>
    private static FishBase FindNearestFish(FishBase origin, SubGameFishIO game, Owner ownerType) =>
        game.FishDict.Values.Where(fish => fish.fishData.PlayerType == ownerType).MinBy(
            fish => Vector3.Distance(fish.Transform.Position, origin.Transform.Position))!;

    /// <summary>
    /// Throws when no resident's fish exists at the moment, so use it early in a match, before any
    /// can have been eaten.
    /// </summary>
    private static FishBase FindFishOfResident(ParkPlayer player) => GetGame(player).FishDict.Values.First(fish => fish is FishAIPlayer);

    /// <summary>
    /// Fish move in the XY plane, so Z is dropped. The result keeps its full length and is not
    /// normalised.
    /// </summary>
    private static System.Numerics.Vector2 GetDirection(FishBase origin, FishBase target)
    {
        var direction = target.Transform.Position - origin.Transform.Position;
        return new(direction.X, direction.Y);
    }

    /// <summary>
    /// Reports a hit from one client and lets the game run until the server has answered. Game time
    /// passes meanwhile, so positions can differ afterwards.
    /// </summary>
    private bool TryReportHit(ParkPlayer reporter, FishBase attacker, FishBase target)
    {
        // Null means that no answer has arrived yet, which keeps a refusal apart from a reply that
        // is still on its way.
        bool? isAccepted = null;
        reporter.Do(() => GameService.Instance.FishIOHit(
            attacker.fishData.Id, target.fishData.Id, _ => isAccepted = true, (_, _) => isAccepted = false));
        park.RunUntil(() => isAccepted is not null);
        return isAccepted == true;
    }

    /// <summary>
    /// Changes the tables before anybody joins, so that the match uses the new values. A
    /// playerCount of 2 leaves Anna and Ben without opponents. Returns 0.2 seconds after both
    /// clients are playing, while new fish are still protected from hits.
    /// </summary>
    private (ParkPlayer Anna, ParkPlayer Ben) StartMatch(int matchSeconds, int playerCount = 8)
    {
        var rules = park.Server.Tables.Get<TableFishIO_Config>()!.Rows[0];
        (rules.GameTime, rules.ScenePlayerCount) = (matchSeconds, playerCount);
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.FishIO, anna, ben);
        park.RunUntil(() => GetGame(anna).IsGaming && GetGame(ben).IsGaming);
        park.Run(0.2);
        return (anna, ben);
    }
}
