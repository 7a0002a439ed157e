/*
 * Plays bridge races with several simulated clients in one test park and checks the state, windows
 * and server answers that they end up with. Most tests begin with StartRace, which seats Anna and
 * Ben as a team and returns once Anna's race is running. WalkTo and Steer then feed joystick
 * input, and park.Run lets game time pass; without it, neither movement nor messages get anywhere.
 * Client singletons such as SubGameManager.Instance depend on whose client is running, so the
 * tests read them inside Do of the player concerned. Some tests skip long stretches of play by
 * moving racers directly or by dispatching a server push themselves.
 */
using System.Numerics;
using DefProto;
using Buff = DefProto.BridgeRace.Types.Buff;
using Machine = DefProto.BridgeRace.Types.Machine;
using MachineType = DefProto.BridgeRace.Types.MachineType;
using Phase = DefProto.BridgeRace.Types.Phase;
using Record = DefProto.BridgeRace.Types.Player;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.MiniGames;

public sealed class BridgeRaceTests : IDisposable
{
    /// <summary>
    /// The bridge that the tests walk to. The next number, 12, belongs to a neighbouring bridge,
    /// which the guidance test closes to Anna's team.
    /// </summary>
    private const long BridgeId = 11;
    /// <summary>
    /// A bridge that a racer who has just started can't build on yet, so the server has to refuse
    /// it.
    /// </summary>
    private const long SecondLevelBridgeId = 21;

    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so each case gets its own
    /// park, and changes to tables or rooms don't reach the next one.
    /// </summary>
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Players_build_a_bridge_see_the_result_and_return_to_the_lobby()
    {
        var (anna, ben) = StartRace();
        Assert.Equal(anna.Do(() => GetGame(anna).GetSelfTeamID()), ben.Do(() => GetGame(ben).GetSelfTeamID()));

        // Targets hold X and Z. Anna first goes sideways and then forward to the foot of the
        // bridge, and she picks up bricks simply by running over them.
        WalkTo(anna, new Vector2(-8, 0));
        WalkTo(anna, new Vector2(-10.5f, 6));
        var carried = anna.Do(() => GetOwnRacer(anna).GetBrickCount());
        Assert.True(carried > 3, $"{carried} bricks on the way");
        // The bricks that Anna carries must be stacked on top of each other.
        var heights = anna.Do(
            () => GetOwnRacer(anna).Object.GetAllBelow<BridgeRaceBrick>().Select(brick => brick.Transform.Position.Y).ToList());
        Assert.Distinct(heights);
        // UnitY on the stick means forward along Z. Six seconds are enough to lay the carried
        // bricks and then push against the end of the unfinished bridge.
        Steer(anna, Vector2.UnitY, 6);
        var laid = anna.Do(() => GetGame(anna).GetBridgeByID(BridgeId)!.GetBrickCount());
        // Not an exact comparison, because Anna may gain more bricks after they were counted.
        Assert.True(laid >= carried);
        Assert.Equal(laid, ben.Do(() => GetGame(ben).GetBridgeByID(BridgeId)!.GetBrickCount()));
        // Anna can climb only as high as the bricks that have been laid.
        Assert.InRange(anna.Do(() => GetOwnRacer(anna).Transform.Position.Y), laid * 0.19f - 0.3f, laid * 0.19f + 0.1f);
        // Compares Anna's racer as Ben's client shows it with the one on her own client. Half a
        // unit is allowed, because her position reaches Ben with a delay.
        Assert.InRange(
            ben.Do(() => Vector3.Distance(
                GetGame(ben).GetPlayer(anna.Uid)!.Transform.Position, anna.Do(() => GetOwnRacer(anna).Transform.Position))),
            0, 0.5f);

        // The ranking highlights each player's own team.
        foreach (var player in new[] { anna, ben })
        {
            // An active bg2 marks the own team, and exactly one row may have it. The names are
            // sorted, because either teammate may come first in the row.
            var own = Assert.Single(player.World.FindAll<UIBridgeRaceMainUIRankItem>(), team => team.bg2.IsActive);
            Assert.Equal(["anna", "ben"], new[] { own.textName1.Value, own.textName2.Value }.Order());
        }

        // Waits at most 160 seconds, in steps of 4, until the race is settled.
        for (var i = 0; i < 40 && anna.Do(() => GetGame(anna).Phase) != Phase.Settle; i++) park.Run(4);
        // Eight racers in pairs make four ranked teams.
        Assert.Equal(4, anna.Do(() => GetGame(anna).rankList!.Count));
        Assert.Equal(1000, anna.Do(() => GetGame(anna).rankList![0].Point));
        park.Run(7);
        var (result, other) = (Assert.IsType<UIBridgeRaceResultPop>(anna.Window), Assert.IsType<UIBridgeRaceResultPop>(ben.Window));
        // Gift offers can lie in front of the result window, so they are closed before the return
        // button is pressed.
        anna.Do(() => World.Current.FindAll<UIBridgeRaceGiftPop>().ToList().ForEach(offer => offer.Close()));
        park.Run(1);
        anna.Press(result.OnClickReturn);
        park.Run(1);
        // Only Anna has asked to return. Her screen must show that she is waiting, while Ben's
        // result window stays open.
        Assert.True(anna.Do(() => GetGame(anna).mainUI!.againWaiting.IsActive));
        Assert.False(other.m_IsClose);
        // Ben presses nothing, yet after this time both players must be back in the lobby.
        park.Run(20);
        park.WaitForLobby(anna);
        park.WaitForLobby(ben);
        park.Run(0.5);
        // The players keep their seats, so they are also a team in the next race.
        Assert.Equal(
            [(0, anna.Uid), (1, ben.Uid)],
            anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players
                .Take(2).Select(player => (player.SlotId, player.User.Uid))));
    }

    [Fact]
    public void Player_is_guided_to_their_teams_bridge()
    {
        var (anna, ben) = StartRace();
        Assert.Empty(GetBridgesWithArrows());
        // Give Anna's team a bridge, so that she can't use any other one.
        var team = anna.Do(() => GetGame(anna).GetSelfTeamID());
        anna.Do(() =>
        {
            // Bridge 11 goes to Anna's team and bridge 12 gets team 0. Both are set, so that the
            // outcome doesn't depend on what the racers have built so far.
            foreach (var id in new[] { BridgeId, BridgeId + 1 }) GetGame(anna).GetBridgeByID(id)!.SetTeamID(id == BridgeId ? team : 0);
            GetGame(anna).GetBridgeByID(BridgeId)!.SetBrickCount(30);
        });
        // The arrows follow the new owners only after the game has run for a moment.
        park.Run(0.2);
        Assert.Equal([BridgeId], GetBridgesWithArrows());
        var closed = anna.Do(() => GetGame(anna).GetBridgeByID(BridgeId + 1)!.Transform.Position);
        // Stops 1.5 units in front of the closed bridge. The Y of the target carries the Z of the
        // place.
        WalkTo(anna, new Vector2(closed.X, closed.Z - 1.5f));
        // The second round proves that the hint comes back after it has disappeared once.
        for (var times = 0; times < 2; times++)
        {
            // Pushes against the closed bridge in short steps, for at most 3 seconds, until the
            // hint shows up.
            for (var i = 0; i < 60 && CountMessages() == 0; i++) Steer(anna, Vector2.UnitY, 0.05);
            // Keeps pushing while the hint is visible. The count must stay at one, so continued
            // contact must not stack up further hints.
            Steer(anna, Vector2.UnitY, 0.6);
            Assert.Equal(1, CountMessages());
            // Gives the hint time to disappear before the next attempt.
            park.Run(2.6);
        }

        // The text says that the player's team has already taken another staircase.
        int CountMessages() => anna.World.FindAll<HintText>().Count(hint => hint.m_Text!.Value == "您的队伍已经占领其他楼梯");

        // ToList runs the whole query inside Do. A lazy query would be evaluated only after Do has
        // returned, outside Anna's client.
        IEnumerable<long> GetBridgesWithArrows() => anna.Do(
            () => World.Current.FindAll<BridgeRaceBridge>().Where(bridge => bridge.nodeGuide!.IsActive)
                .Select(bridge => bridge.bridgeId)
                .ToList());
    }

    [Fact]
    public void Racers_start_side_by_side()
    {
        // StartRace can't be used here, because it returns only when the race is already running
        // and the racers may have left their places.
        var (anna, ben) = (park.Join("anna", delay: 0), park.Join("ben"));
        park.Play(SubGameType.BridgeRace, anna, ben);
        park.Run(1);
        Assert.False(GetGame(anna).GameActing);
        foreach (var player in new[] { anna, ben })
        {
            var places = player.Do(() => GetGame(player).Players.Select(racer => racer.Transform.Position).ToList());
            Assert.All(places, place => Assert.Equal(-11, place.Z, 0.1f));
            // Rounding puts racers who stand almost in the same place into one group: 1.2 and 1.4
            // both become 1. Eight different values therefore mean eight separate places, and both
            // clients must agree on that.
            Assert.Equal(8, places.Select(place => MathF.Round(place.X)).Distinct().Count());
        }
    }

    [Fact]
    public void Bridge_is_built_at_normal_speed_on_a_slow_connection()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.15));
        park.Play(SubGameType.BridgeRace, anna, ben);
        // Waits for Ben's client and not for Anna's, because his slow connection may let him start
        // later.
        park.RunUntil(() => GetGame(ben).GameActing);
        ben.Do(() =>
        {
            // Requests 30 bricks directly, so that the test measures the building and not the time
            // spent gathering.
            foreach (var brick in GetGame(ben).GroundBrickList.Take(30)) GameService.Instance.BridgeRacePickUp(brick.brickId, ben.Uid);
        });
        park.Run(1);
        var foot = GetGame(ben).GetBridgeByID(BridgeId)!;
        // Puts Ben one unit in front of the bridge, so that nearly all of the 4 seconds go into
        // building.
        ben.Do(() => GetOwnRacer(ben).ForceSetPosition(foot.nodeFront.Transform.Position - Vector3.UnitZ));
        Steer(ben, Vector2.UnitY, 4);
        // At least 20 bricks in 4 seconds means 5 per second. If each brick had to wait for the
        // server's answer before the next, the delay would push the count down.
        Assert.InRange(foot.GetBrickCount(), 20, 30);
    }

    [Fact]
    public void Resident_builds_part_of_a_bridge_and_asks_their_teammate_for_help()
    {
        // With three players, Cleo's teammate is a resident controlled by Anna's client.
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        park.Play(SubGameType.BridgeRace, anna, ben, cleo);
        // Allows the resident up to 150 seconds to gather bricks, build and ask.
        for (var i = 0; i < 150 && !IsAskedForHelp(); i++) park.Run(1);
        Assert.True(IsAskedForHelp());
        // The first request must end and a second one must begin, so the resident is known to
        // repeat its request and not to show one hint for good.
        park.RunUntil(() => !IsAskedForHelp());
        park.RunUntil(IsAskedForHelp);
        // The resident must stop at 12 bricks and leave the rest of the bridge to its teammate.
        Assert.Equal(12, cleo.Do(() => GetGame(cleo).GetMaxBridgeByTeamID(GetGame(cleo).GetSelfTeamID())!.GetBrickCount()));

        // The hint says that the teammate is waiting on the stairs to build together.
        bool IsAskedForHelp() => cleo.Do(() => cleo.World.FindAll<HintText>().Any(hint => hint.m_Text!.Value == "队友在楼梯上等你一起铺"));
    }

    [Fact]
    public void Residents_avoid_each_other_when_they_run_to_the_same_bricks()
    {
        var (anna, _) = StartRace();
        var (total, overlapping) = (0, 0);
        // Takes 100 samples over 20 seconds, because residents may touch briefly and a single
        // moment would prove little.
        for (var i = 0; i < 100; i++)
        {
            park.Run(0.2);
            var places = anna.Do(
                () => GetGame(anna).Players.Where(racer => racer.isAI == 1).Select(racer => racer.Transform.Position).ToArray());
            total += places.Length;
            // Each place also finds itself at distance 0, so more than one match is needed for an
            // overlap. Two residents in the same place count as two.
            overlapping += places.Count(place => places.Count(other => Vector3.Distance(place, other) < 0.3f) > 1);
        }
        // With six residents the total is 600, so up to 60 overlapping places are accepted.
        Assert.InRange(overlapping, 0, total / 10);
    }

    [Fact]
    public void Gift_for_a_teammate_is_shown_and_then_disappears()
    {
        var (anna, ben) = StartRace();
        // Dispatches the end message on Anna's client instead of finishing the race. Gifts are
        // keyed by the player who gets the offer, and a discount of 90 must appear as 9折, which is
        // 90 percent of the price.
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceEndPush, new SCBridgeRaceEnd
        {
            Ranks = { GetGame(anna).rankList },
            Gifts =
            {
                [anna.Uid] = new()
                {
                    List = { new BridgeRace.Types.Gift { GiftId = 100060, OriginPrice = 66, DiscountPrice = 59, Discount = 90 } }
                }
            },
        }));
        park.Run(6.5);
        var result = Assert.IsType<UIBridgeRaceResultPop>(anna.Window);
        var offer = anna.Do(() => World.Current.FindFirst<UIBridgeRaceGiftPop>())!;
        Assert.Equal(("ben", "9折"), (offer.PlayerName.Value, offer.DiscountText.Value));
        anna.Press(offer.OnSendClick);
        // The button must lock at once, so that a second click can't send the gift again.
        Assert.False(offer.button.IsInteractable);
        // The offer closes first, then the gift is shown to Ben, and his window must close without
        // any action from him.
        park.RunUntil(() => !offer.IsAlive);
        park.RunUntil(() => ben.Window is UIBridgeRaceGiftMask);
        park.RunUntil(() => ben.Window is null);
    }

    [Fact]
    public void Gift_window_stays_open_between_two_gifts()
    {
        var (anna, ben) = StartRace();
        var gift = new Event
        {
            TypeId = Event.Types.EventType.FennikGift,
            Item = new() { TypeId = 100060 },
            FromUid = ben.Uid,
            TargetUid = anna.Uid,
        };
        // Both events arrive before the first gift has been shown, so the second has to wait its
        // turn.
        for (var i = 0; i < 2; i++) anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.OnFennikGiftEvent, gift));
        park.RunUntil(() => anna.Window is UIBridgeRaceGiftMask);
        // Checks after every step that the window is still the same object. Closing and reopening
        // it between the gifts would fail here, even if a gift window were visible each time.
        for (var mask = anna.Window; GetGame(anna).Gifts!.HasPlayingGift; park.Run()) Assert.Same(mask, anna.Window);
        park.RunUntil(() => anna.Window is null);
    }

    [Fact]
    public void Spectator_can_switch_between_the_players_of_their_lobby()
    {
        var (anna, ben) = StartRace("room 7");
        var carl = park.Join("carl");
        // Carl must have the same room as the players before he enters the lobby, because the room
        // links him to the running race.
        carl.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        carl.Do(() => SubGameNavigation.GoToLobby(SubGameType.BridgeRace));
        park.RunUntil(
            () =>
                carl.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>() is { GameActing: true }));
        park.Run(1);
        Assert.True(GetGame(carl).IsSpectator());
        Assert.Equal(8, GetGame(carl).Players.Count);
        Assert.Null(GetGame(anna).GetPlayer(carl.Uid));
        // Carl starts with Anna, and each press moves on to the next player. The second press
        // returns to Anna, so the six residents are skipped.
        Assert.Equal(GetGame(carl).GetPlayer(anna.Uid)!.Transform, GetFollowedRacer());
        carl.Press(GetGame(carl).mainUI!.OnClickChangeFollower);
        Assert.Equal(GetGame(carl).GetPlayer(ben.Uid)!.Transform, GetFollowedRacer());
        carl.Press(GetGame(carl).mainUI!.OnClickChangeFollower);
        Assert.Equal(GetGame(carl).GetPlayer(anna.Uid)!.Transform, GetFollowedRacer());
        // Show Carl the result. Spectators have no rank, so he must see a neutral title.
        carl.Do(() => EventDispatcher.Instance.DispatchEvent(
            EventType.BridgeRaceEndPush, new SCBridgeRaceEnd { Ranks = { GetGame(carl).rankList } }));
        park.Run(5.5);
        Assert.Equal("比赛结束", Assert.IsType<UIBridgeRaceResultPop>(carl.Window).title.Value);

        Engine.Transform? GetFollowedRacer() => carl.Do(() => World.Current.FindFirst<PositionFollower>())!.reference;
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Residents_keep_running_when_a_player_leaves(bool losesConnection)
    {
        var (anna, ben) = StartRace();
        // Anna's client is the host and controls the residents. When she goes, Ben's client has to
        // take over.
        Assert.Equal(anna.Uid, ben.Do(() => GetGame(ben).hostPlayerUID));
        if (losesConnection) anna.Connection!.Interrupt(60);
        else anna.Do(App.ForceQuitSubGame);
        // A player who quits is gone at once, but a lost connection is given time to come back.
        // The longer wait covers that time, and Anna's interruption of 60 seconds outlasts it.
        park.Wait(losesConnection ? 21 : 1);
        Assert.Equal(ben.Uid, ben.Do(() => GetGame(ben).hostPlayerUID));
        var before = GetResidentPositions();
        park.Run(3);
        // Zip pairs the positions by their index in the list. Five moving residents are enough,
        // because others may be standing still, for example after a fall.
        Assert.True(GetResidentPositions().Zip(before, Vector3.Distance).Count(distance => distance > 0.5f) >= 5);

        List<Vector3> GetResidentPositions() =>
            ben.Do(() => GetGame(ben).Players.Where(player => player.isAI == 1).Select(player => player.Transform.Position).ToList());
    }

    [Fact]
    public void Player_holds_the_cup_on_the_podium_when_their_teammate_has_left()
    {
        var (anna, ben) = StartRace();
        anna.Do(App.ForceQuitSubGame);
        park.Run(1);
        ben.Do(() =>
        {
            var ranks = GetGame(ben).rankList!;
            // Puts the entry of Ben's team in first place without removing it from its old one, so
            // that the podium shows his team as the winner.
            ranks.Insert(0, ranks.Find(rank => rank.TeamId == GetGame(ben).GetSelfTeamID())!);
            World.Current.FindFirst<BridgeRaceRewardStage>()!.ShowResultDisplay();
        });
        // The cup must hang below Ben's own racer, although the teammate who would share the
        // podium is gone.
        Assert.NotNull(ben.Do(() => GetOwnRacer(ben).Object.FindBelow("RewardCup1")));
    }

    /// <summary>The player's own racer moves in physics steps, but a resident's racer moves once per frame.</summary>
    /// <param name="isAI">1 for a resident's racer, 0 for the player's own.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Racer_moves_smoothly_when_a_bomb_knocks_them_back(int isAI)
    {
        var (anna, _) = StartRace();
        var thrown = isAI == 0 ? GetOwnRacer(anna) : anna.Do(() => GetGame(anna).Players.First(racer => racer.isAI == 1));
        anna.Do(() => thrown.PlayFallWithDirection(0, Vector3.UnitZ));
        // Lets the fall begin, so that the first measured step already has its normal length.
        park.Run(0.05);
        for (var i = 0; i < 12; i++)
        {
            var before = thrown.Transform.Position;
            park.Run();
            // Each step must cover nearly the same distance. A racer who stands still for one step
            // and moves twice as far in the next would fail twice.
            Assert.InRange(Vector3.Distance(before, thrown.Transform.Position), 0.12f, 0.15f);
        }
    }

    [Fact]
    public void Rotating_wheel_knocks_racers_away()
    {
        var (anna, _) = StartRace();
        // A place just in front of the wheel, within its reach. Anna gives no input, so she can't
        // walk away herself.
        var place = anna.World.FindAll<BridgeRaceMachineWheel>().First().Transform.Position + new Vector3(0, 0.05f, -1.5f);
        anna.Do(() => GetOwnRacer(anna).ForceSetPosition(place));
        park.RunUntil(() => Vector3.Distance(place, GetOwnRacer(anna).Transform.Position) > 1.5f);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Door_gives_the_bonus_that_its_sign_shows(int propId)
    {
        var tables = park.Server.Tables;
        // Let only the tested bonus appear, and no bricks, because they would change the result.
        var rules = tables.Get<Tables.TableBridgeRace_Config>()!.Rows[0];
        (rules.BuffDoorRefreshTime, rules.InitialSceneBrickInitialAmount) = (1, 0);
        // Only the tested row keeps a weight above 0, so the random choice can return nothing
        // else. The tables are changed before the race starts, because its doors are drawn from
        // them.
        foreach (var row in tables.Get<Tables.TableBridgeRace_Props>()!.Rows) row.Weight = row.ID == propId ? 1 : 0;
        var (anna, _) = StartRace();
        park.RunUntil(() => FindDoor() is not null);
        var door = FindDoor()!;
        // Reads the sign before the racer enters, because the door may change once it has been
        // used.
        var sign = Assert.Single(door.Object.GetAllBelow<TextInWorld>(), text => text.Object.IsActiveInTree).Text;
        var bricks = anna.Do(() => GetOwnRacer(anna).GetBrickCount());
        anna.Do(() => GetOwnRacer(anna).ForceSetPosition(door.Transform.Position));
        park.RunUntil(() => door.inCollecting);
        park.Run(0.2);
        var self = anna.Do(() => GetGame(anna).GetSelfGameData()!);
        // Works out the bonus from what Ana's data really contains: a speed buff gives 加速
        // (faster), a pickup buff gives 双倍 (double), and otherwise the gain in bricks counts.
        // Going from 0 to 5 bricks gives +5.
        var bonus = self.Buffs.Any(buff => buff.SpeedUp > 0) ? "加速"
            : self.Buffs.Any(buff => buff.MultiplePickup > 0) ? "双倍"
            : $"+{self.Bricks - bricks}";
        Assert.Equal(sign, bonus);

        BridgeRaceDoor? FindDoor() => anna.World.FindAll<BridgeRaceDoor>().FirstOrDefault(door => door.levelID == 1);
    }

    [Fact]
    public void Server_rejects_impossible_actions_and_actions_for_other_racers()
    {
        var (anna, ben) = StartRace();
        var refused = 0;
        var brick = ben.Do(() => GetGame(ben).GroundBrickList[0].brickId);
        // Anna's client is the host, so Ben may not act for residents either.
        var resident = ben.Do(() => GetGame(ben).Players.First(player => player.isAI == 1).playerData.uid);
        ben.Do(() =>
        {
            // Five requests that must fail: two pickups for other racers, building on the second
            // level too early, finishing without having climbed, and a machine hit for Anna's
            // racer.
            GameService.Instance.BridgeRacePickUp(brick, anna.Uid, action_error: (_, _) => refused++);
            GameService.Instance.BridgeRacePickUp(brick, resident, action_error: (_, _) => refused++);
            GameService.Instance.BridgeRaceBuild(SecondLevelBridgeId, ben.Uid, action_error: (_, _) => refused++);
            GameService.Instance.BridgeRaceFinish(ben.Uid, action_error: (_, _) => refused++);
            GameService.Instance.BridgeRaceMachineHit(1, anna.Uid, default, action_error: (_, _) => refused++);
        });
        park.Run(0.2);
        Assert.Equal(5, refused);
    }

    [Fact]
    public void Speed_changes_and_spikes_start_and_end_at_the_right_time()
    {
        var (anna, _) = StartRace();
        // Wait, because the racer may pick up a brick at the start.
        park.Run(1);
        // Deadlines are in milliseconds of server time, so the later checks count from this
        // moment.
        var now = anna.Do(TimeUtil.GetServerTimeStampToMilliseconds);
        var game = GetGame(anna);
        anna.Do(() =>
        {
            var update = new SCBridgeRaceUpdate
            {
                Phase = Phase.Running,
                HostPlayerUid = game.hostPlayerUID,
                BeginDeadline = game.beginDeadlineTime
            };
            // The changed nickname must be ignored, while the new brick count must be taken over.
            var self = new Record(game.GetSelfGameData()!) { Nickname = "somebody else", Bricks = 7 };
            // Speed factors multiply: 1.5 times 2 is 3, which raises the basic speed from 4 to 12
            // for one second.
            self.Buffs.Add([new Buff { SpeedUp = 1.5f, Deadline = now + 1000 }, new Buff { SpeedUp = 2, Deadline = now + 1000 }]);
            update.Players.Add(self);
            var place = GetOwnRacer(anna).Transform.Position;
            // The marsh lies under the racer and ends after 0.6 seconds, before the two buffs, so
            // that each change of speed can be seen separately.
            update.Machines.Add(
                new Machine
                {
                    Id = 9001,
                    Type = MachineType.Mtmarsh,
                    MarshType = 1,
                    Deadline = now + 600,
                    Position = new() { X = place.X, Z = place.Z }
                });
            // A deadline of -1 keeps the spikes for the whole test, and StartTimestamp sets the
            // beginning of their cycle. They lie far below the ground, so they can't hit anybody.
            update.Machines.Add(
                new Machine { Id = 9002, Type = MachineType.Mtspikes, Deadline = -1, StartTimestamp = now, Position = new() { Y = -9 } });
            // A deadline of 0 means that the machine is gone, so it must not appear at all.
            update.Machines.Add(new Machine { Id = 9003, Type = MachineType.Mtspikes, Deadline = 0 });
            EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceUpdatePush, update);
        });
        Assert.Null(game.GetMachine(9003));
        Assert.Equal("anna", anna.Do(() => game.GetSelfGameData()!.Nickname));
        Assert.Equal(7, anna.Do(() => GetOwnRacer(anna).GetBrickCount()));
        park.Run(0.2);
        // After 0.2 seconds the marsh and both buffs are active: 4 * 3 * 0.4 = 4.8.
        Assert.Equal(4 * 3 * 0.4f, anna.Do(() => GetOwnRacer(anna).MaxMoveSpeed), 0.001f);
        park.Run(0.6);
        // After 0.8 seconds the marsh has ended and only the buffs count.
        Assert.Equal(12, anna.Do(() => GetOwnRacer(anna).MaxMoveSpeed));
        park.Run(0.4);
        // After 1.2 seconds the buffs have ended too.
        Assert.Equal(4, anna.Do(() => GetOwnRacer(anna).MaxMoveSpeed));

        var spikes = (BridgeRaceMachineSpikes)game.GetMachine(9002)!;
        // The spikes are down 1.2 seconds after their start, up at 2.2 and down again at 4.2.
        Assert.False(spikes.isUp);
        park.Run(1);
        Assert.True(spikes.isUp);
        park.Run(2);
        Assert.False(spikes.isUp);
    }

    /// <summary>
    /// Looks the game up anew on each call, inside the player's own client. The result is null
    /// while the player is in no bridge race, despite the exclamation mark, so call it only after
    /// the race has been entered.
    /// </summary>
    private static SubGameBridgeRace GetGame(ParkPlayer player) =>
        player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>())!;

    private static BridgeRacePlayer GetOwnRacer(ParkPlayer player) => GetGame(player).GetPlayer(player.Uid)!;

    /// <summary>
    /// Joins Anna before Ben, which makes her client the host. The room has to be set before the
    /// race starts, and only Anna's client is known to be running it on return.
    /// </summary>
    private (ParkPlayer Anna, ParkPlayer Ben) StartRace(string room = "")
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) player.Do(() => HostAppInfo.Instance.GameRoomId = room);
        park.Play(SubGameType.BridgeRace, anna, ben);
        park.RunUntil(() => GetGame(anna).GameActing);
        return (anna, ben);
    }

    /// <summary>
    /// Steers towards a point given as X and Z and corrects the direction every 0.1 seconds. It
    /// stops within 0.4 units, or after 8 seconds without reporting a failure, so an obstacle shows
    /// up only in later checks.
    /// </summary>
    private void WalkTo(ParkPlayer player, Vector2 target)
    {
        for (var i = 0; i < 80; i++)
        {
            var direction = player.Do(
                () => target - new Vector2(GetOwnRacer(player).Transform.Position.X, GetOwnRacer(player).Transform.Position.Z));
            if (direction.Length() < 0.4f) break;
            Steer(player, direction, 0.1);
        }
    }

    /// <summary>
    /// Holds the stick for the given time and then releases it. Without the release the racer would
    /// keep running during later waits.
    /// </summary>
    private void Steer(ParkPlayer player, Vector2 direction, double seconds)
    {
        player.Do(() => GetGame(player).mainUI!.MoveInput(direction));
        park.Run(seconds);
        player.Do(() => GetGame(player).mainUI!.MoveInput(default));
    }
}
