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
    private const long Foot = 11;
    private const long SecondFoot = 21;

    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Two_collect_bricks_lay_stairs_and_stand_on_the_podium_with_the_residents()
    {
        var (anna, ben) = Begin();
        Assert.Equal(anna.Do(() => Game(anna).GetSelfTeamID()), ben.Do(() => Game(ben).GetSelfTeamID()));

        Walk(anna, new Vector2(-8, 0));
        Walk(anna, new Vector2(-10.5f, 6));
        var carried = anna.Do(() => Self(anna).GetBrickCount());
        Assert.True(carried > 3, $"{carried} bricks on the way");
        // The carried bricks lie on top of each other.
        var heights = anna.Do(() => Self(anna).Object.GetAllBelow<BridgeRaceBrick>().Select(brick => brick.Transform.Position.Y).ToList());
        Assert.Distinct(heights);
        Steer(anna, Vector2.UnitY, 6);
        var laid = anna.Do(() => Game(anna).GetBridgeByID(Foot)!.GetBrickCount());
        Assert.True(laid >= carried);
        Assert.Equal(laid, ben.Do(() => Game(ben).GetBridgeByID(Foot)!.GetBrickCount()));
        // Anna can climb only as far as there are bricks.
        Assert.InRange(anna.Do(() => Self(anna).Transform.Position.Y), laid * 0.19f - 0.3f, laid * 0.19f + 0.1f);
        Assert.InRange(
            ben.Do(() => Vector3.Distance(Game(ben).GetPlayer(anna.Uid)!.Transform.Position, anna.Do(() => Self(anna).Transform.Position))),
            0, 0.5f);

        // The ranking highlights each player's own team.
        foreach (var player in new[] { anna, ben })
        {
            var own = Assert.Single(player.World.FindAll<UIBridgeRaceMainUIRankItem>(), team => team.bg2.IsActive);
            Assert.Equal(["anna", "ben"], new[] { own.textName1.Value, own.textName2.Value }.Order());
        }

        for (var i = 0; i < 40 && anna.Do(() => Game(anna).Phase) != Phase.Settle; i++) park.Run(4);
        Assert.Equal(4, anna.Do(() => Game(anna).rankList!.Count));
        Assert.Equal(1000, anna.Do(() => Game(anna).rankList![0].Point));
        park.Run(7);
        var (result, other) = (Assert.IsType<UIBridgeRaceResultPop>(anna.Window), Assert.IsType<UIBridgeRaceResultPop>(ben.Window));
        anna.Do(() => World.Current.FindAll<UIBridgeRaceGiftPop>().ToList().ForEach(offer => offer.Close()));
        park.Run(1);
        anna.Press(result.OnClickReturn);
        park.Run(1);
        Assert.True(anna.Do(() => Game(anna).mainUI!.againWaiting.IsActive));
        // Ben is still reading the result, but after 20 seconds, both players return to the lobby anyway.
        Assert.False(other.m_IsClose);
        park.Run(20);
        park.FindLobby(anna);
        park.FindLobby(ben);
        park.Run(0.5);
        // The players keep their seats, so they are a team in the next race, too.
        Assert.Equal(
            [(0, anna.Uid), (1, ben.Uid)],
            anna.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.Players
                .Take(2).Select(player => (player.SlotId, player.User.Uid))));
    }

    [Fact]
    public void Who_is_still_below_sees_the_way_that_the_mate_has_finished_and_reads_why_others_are_closed()
    {
        var (anna, ben) = Begin();
        Assert.Empty(Arrows());
        // Anna's team has finished one bridge, so she can't use another one, although it is still free.
        var team = anna.Do(() => Game(anna).GetSelfTeamID());
        anna.Do(() =>
        {
            foreach (var id in new[] { Foot, Foot + 1 }) Game(anna).GetBridgeByID(id)!.SetTeamID(id == Foot ? team : 0);
            Game(anna).GetBridgeByID(Foot)!.SetBrickCount(30);
        });
        park.Run(0.2);
        Assert.Equal([Foot], Arrows());
        var closed = anna.Do(() => Game(anna).GetBridgeByID(Foot + 1)!.Transform.Position);
        Walk(anna, new Vector2(closed.X, closed.Z - 1.5f));
        for (var times = 0; times < 2; times++)
        {
            for (var i = 0; i < 60 && Read() == 0; i++) Steer(anna, Vector2.UnitY, 0.05);
            Steer(anna, Vector2.UnitY, 0.6);
            Assert.Equal(1, Read());
            park.Run(2.6);
        }

        int Read() => anna.World.FindAll<HintText>().Count(hint => hint.m_Text!.Value == "您的队伍已经占领其他楼梯");

        IEnumerable<long> Arrows() => anna.Do(
            () => World.Current.FindAll<BridgeRaceBridge>().Where(bridge => bridge.nodeGuide!.IsActive)
                .Select(bridge => bridge.bridgeId)
                .ToList());
    }

    [Fact]
    public void All_begin_side_by_side()
    {
        var (anna, ben) = (park.Join("anna", delay: 0), park.Join("ben"));
        park.Play(SubGameType.BridgeRace, anna, ben);
        park.Run(1);
        Assert.False(Game(anna).GameActing);
        foreach (var player in new[] { anna, ben })
        {
            var places = player.Do(() => Game(player).Players.Select(racer => racer.Transform.Position).ToList());
            Assert.All(places, place => Assert.Equal(-11, place.Z, 0.1f));
            Assert.Equal(8, places.Select(place => MathF.Round(place.X)).Distinct().Count());
        }
    }

    [Fact]
    public void Stairs_are_laid_as_fast_over_a_slow_line()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.15));
        park.Play(SubGameType.BridgeRace, anna, ben);
        park.RunUntil(() => Game(ben).GameActing);
        ben.Do(() =>
        {
            foreach (var brick in Game(ben).GroundBrickList.Take(30)) GameService.Instance.BridgeRacePickUp(brick.brickId, ben.Uid);
        });
        park.Run(1);
        var foot = Game(ben).GetBridgeByID(Foot)!;
        ben.Do(() => Self(ben).ForceSetPosition(foot.nodeFront.Transform.Position - Vector3.UnitZ));
        Steer(ben, Vector2.UnitY, 4);
        Assert.InRange(foot.GetBrickCount(), 20, 30);
    }

    [Fact]
    public void A_resident_leaves_most_of_the_stairs_to_their_mate()
    {
        // The third player's teammate is a resident, and the first player's client moves the residents.
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        park.Play(SubGameType.BridgeRace, anna, ben, cleo);
        for (var i = 0; i < 150 && !IsCalled(); i++) park.Run(1);
        Assert.True(IsCalled());
        // The message that asks the player to help is shown again, in case they missed it.
        park.RunUntil(() => !IsCalled());
        park.RunUntil(IsCalled);
        Assert.Equal(12, cleo.Do(() => Game(cleo).GetMaxBridgeByTeamID(Game(cleo).GetSelfTeamID())!.GetBrickCount()));

        bool IsCalled() => cleo.Do(() => cleo.World.FindAll<HintText>().Any(hint => hint.m_Text!.Value == "队友在楼梯上等你一起铺"));
    }

    [Fact]
    public void Residents_who_run_for_the_same_bricks_do_not_run_inside_each_other()
    {
        var (anna, _) = Begin();
        var (all, inside) = (0, 0);
        for (var i = 0; i < 100; i++)
        {
            park.Run(0.2);
            var places = anna.Do(
                () => Game(anna).Players.Where(racer => racer.isAI == 1).Select(racer => racer.Transform.Position).ToArray());
            all += places.Length;
            inside += places.Count(place => places.Count(other => Vector3.Distance(place, other) < 0.3f) > 1);
        }
        Assert.InRange(inside, 0, all / 10);
    }

    [Fact]
    public void A_gift_for_the_mate_plays_and_lets_the_giver_go()
    {
        var (anna, ben) = Begin();
        anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceEndPush, new SCBridgeRaceEnd
        {
            Ranks = { Game(anna).rankList },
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
        Assert.False(offer.button.IsInteractable);
        park.RunUntil(() => !offer.IsAlive);
        park.RunUntil(() => ben.Window is UIBridgeRaceGiftMask);
        park.RunUntil(() => ben.Window is null);
    }

    [Fact]
    public void What_lies_below_does_not_flash_up_between_two_gifts()
    {
        var (anna, ben) = Begin();
        var gift = new Event
        {
            TypeId = Event.Types.EventType.FennikGift,
            Item = new() { TypeId = 100060 },
            FromUid = ben.Uid,
            TargetUid = anna.Uid,
        };
        for (var i = 0; i < 2; i++) anna.Do(() => EventDispatcher.Instance.DispatchEvent(EventType.OnFennikGiftEvent, gift));
        park.RunUntil(() => anna.Window is UIBridgeRaceGiftMask);
        for (var mask = anna.Window; Game(anna).Gifts!.HasPlayingGift; park.Run()) Assert.Same(mask, anna.Window);
        park.RunUntil(() => anna.Window is null);
    }

    [Fact]
    public void Who_comes_too_late_watches_one_after_the_other()
    {
        var (anna, ben) = Begin("room 7");
        var carl = park.Join("carl");
        carl.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        carl.Do(() => SubGameNavigation.GoTo(SubGameType.BridgeRace));
        park.RunUntil(
            () =>
                carl.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>() is { GameActing: true }));
        park.Run(1);
        Assert.True(Game(carl).IsSpectator());
        Assert.Equal(8, Game(carl).Players.Count);
        Assert.Null(Game(anna).GetPlayer(carl.Uid));
        Assert.Equal(Game(carl).GetPlayer(anna.Uid)!.Transform, Followed());
        carl.Press(Game(carl).mainUI!.OnClickChangeFollower);
        Assert.Equal(Game(carl).GetPlayer(ben.Uid)!.Transform, Followed());
        carl.Press(Game(carl).mainUI!.OnClickChangeFollower);
        Assert.Equal(Game(carl).GetPlayer(anna.Uid)!.Transform, Followed());
        // A spectator has no rank, so their result window has a neutral title.
        carl.Do(() => EventDispatcher.Instance.DispatchEvent(
            EventType.BridgeRaceEndPush, new SCBridgeRaceEnd { Ranks = { Game(carl).rankList } }));
        park.Run(5.5);
        Assert.Equal("比赛结束", Assert.IsType<UIBridgeRaceResultPop>(carl.Window).title.Value);

        Engine.Transform? Followed() => carl.Do(() => World.Current.FindFirst<PositionFollower>())!.reference;
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_residents_run_on_when_their_host_leaves_or_is_cut_off(bool isCut)
    {
        var (anna, ben) = Begin();
        Assert.Equal(anna.Uid, ben.Do(() => Game(ben).hostPlayerUID));
        if (isCut) anna.Road!.Cut(60);
        else anna.Do(App.ForceQuitSubGame);
        park.Wait(isCut ? 21 : 1);
        Assert.Equal(ben.Uid, ben.Do(() => Game(ben).hostPlayerUID));
        var before = Places();
        park.Run(3);
        Assert.True(Places().Zip(before, Vector3.Distance).Count(way => way > 0.5f) >= 5);

        List<Vector3> Places() =>
            ben.Do(() => Game(ben).Players.Where(player => player.isAI == 1).Select(player => player.Transform.Position).ToList());
    }

    [Fact]
    public void Whose_mate_has_left_holds_the_cup_on_the_podium()
    {
        var (anna, ben) = Begin();
        anna.Do(App.ForceQuitSubGame);
        park.Run(1);
        ben.Do(() =>
        {
            var ranks = Game(ben).rankList!;
            ranks.Insert(0, ranks.Find(rank => rank.TeamId == Game(ben).GetSelfTeamID())!);
            World.Current.FindFirst<BridgeRaceRewardStage>()!.ShowResultDisplay();
        });
        Assert.NotNull(ben.Do(() => Self(ben).Object.FindBelow("RewardCup1")));
    }

    /// <summary>The player's own racer moves in physics steps, but a resident's racer moves in frames.</summary>
    /// <param name="isAI">1 for a resident's racer, 0 for the player's own.</param>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Whom_a_bomb_throws_back_glides(int isAI)
    {
        var (anna, _) = Begin();
        var thrown = isAI == 0 ? Self(anna) : anna.Do(() => Game(anna).Players.First(racer => racer.isAI == 1));
        anna.Do(() => thrown.PlayFallWithDirection(0, Vector3.UnitZ));
        park.Run(0.05);
        for (var i = 0; i < 12; i++)
        {
            var before = thrown.Transform.Position;
            park.Run();
            Assert.InRange(Vector3.Distance(before, thrown.Transform.Position), 0.12f, 0.15f);
        }
    }

    [Fact]
    public void The_wheel_sweeps_away_whoever_stands_in_its_way()
    {
        var (anna, _) = Begin();
        var place = anna.World.FindAll<BridgeRaceMachineWheel>().First().Transform.Position + new Vector3(0, 0.05f, -1.5f);
        anna.Do(() => Self(anna).ForceSetPosition(place));
        park.RunUntil(() => Vector3.Distance(place, Self(anna).Transform.Position) > 1.5f);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void A_door_gives_what_stands_on_it(int kind)
    {
        var tables = park.Server.Tables;
        // Make sure that racers can't get anything else there.
        var rules = tables.Get<Tables.TableBridgeRace_Config>()!.Rows[0];
        (rules.BuffDoorRefreshTime, rules.InitialSceneBrickInitialAmount) = (1, 0);
        foreach (var row in tables.Get<Tables.TableBridgeRace_Props>()!.Rows) row.Weight = row.ID == kind ? 1 : 0;
        var (anna, _) = Begin();
        park.RunUntil(() => FindDoor() is not null);
        var door = FindDoor()!;
        var sign = Assert.Single(door.Object.GetAllBelow<TextInWorld>(), text => text.Object.IsActiveInTree).Text;
        var bricks = anna.Do(() => Self(anna).GetBrickCount());
        anna.Do(() => Self(anna).ForceSetPosition(door.Transform.Position));
        park.RunUntil(() => door.inCollecting);
        park.Run(0.2);
        var self = anna.Do(() => Game(anna).GetSelfGameData()!);
        var given = self.Buffs.Any(buff => buff.SpeedUp > 0) ? "加速"
            : self.Buffs.Any(buff => buff.MultiplePickup > 0) ? "双倍"
            : $"+{self.Bricks - bricks}";
        Assert.Equal(sign, given);

        BridgeRaceDoor? FindDoor() => anna.World.FindAll<BridgeRaceDoor>().FirstOrDefault(door => door.levelID == 1);
    }

    [Fact]
    public void Nobody_acts_for_others_or_wins_without_stairs()
    {
        var (anna, ben) = Begin();
        var refused = 0;
        var brick = ben.Do(() => Game(ben).GroundBrickList[0].brickId);
        var resident = ben.Do(() => Game(ben).Players.First(player => player.isAI == 1).playerData.uid);
        ben.Do(() =>
        {
            GameService.Instance.BridgeRacePickUp(brick, anna.Uid, action_error: (_, _) => refused++);
            GameService.Instance.BridgeRacePickUp(brick, resident, action_error: (_, _) => refused++);
            GameService.Instance.BridgeRaceBuild(SecondFoot, ben.Uid, action_error: (_, _) => refused++);
            GameService.Instance.BridgeRaceFinish(ben.Uid, action_error: (_, _) => refused++);
            GameService.Instance.BridgeRaceMachineHit(1, anna.Uid, default, action_error: (_, _) => refused++);
        });
        park.Run(0.2);
        Assert.Equal(5, refused);
    }

    [Fact]
    public void Buffs_multiply_a_marsh_slows_and_spikes_come_and_go_with_the_clock()
    {
        var (anna, _) = Begin();
        // Wait, because there may be a brick at Anna's feet, which she then picks up.
        park.Run(1);
        var now = anna.Do(TimeUtil.GetServerTimeStampToMilliseconds);
        var game = Game(anna);
        anna.Do(() =>
        {
            var update = new SCBridgeRaceUpdate
            {
                Phase = Phase.Running,
                HostPlayerUid = game.hostPlayerUID,
                BeginDeadline = game.beginDeadlineTime
            };
            var self = new Record(game.GetSelfGameData()!) { Nickname = "somebody else", Bricks = 7 };
            self.Buffs.Add([new Buff { SpeedUp = 1.5f, Deadline = now + 1000 }, new Buff { SpeedUp = 2, Deadline = now + 1000 }]);
            update.Players.Add(self);
            var place = Self(anna).Transform.Position;
            update.Machines.Add(
                new Machine
                {
                    Id = 9001,
                    Type = MachineType.Mtmarsh,
                    MarshType = 1,
                    Deadline = now + 600,
                    Position = new() { X = place.X, Z = place.Z }
                });
            update.Machines.Add(
                new Machine { Id = 9002, Type = MachineType.Mtspikes, Deadline = -1, StartTimestamp = now, Position = new() { Y = -9 } });
            update.Machines.Add(new Machine { Id = 9003, Type = MachineType.Mtspikes, Deadline = 0 });
            EventDispatcher.Instance.DispatchEvent(EventType.BridgeRaceUpdatePush, update);
        });
        Assert.Null(game.GetMachine(9003));
        Assert.Equal("anna", anna.Do(() => game.GetSelfGameData()!.Nickname));
        Assert.Equal(7, anna.Do(() => Self(anna).GetBrickCount()));
        park.Run(0.2);
        Assert.Equal(4 * 3 * 0.4f, anna.Do(() => Self(anna).MaxMoveSpeed), 0.001f);
        park.Run(0.6);
        Assert.Equal(12, anna.Do(() => Self(anna).MaxMoveSpeed));
        park.Run(0.4);
        Assert.Equal(4, anna.Do(() => Self(anna).MaxMoveSpeed));

        var spikes = (BridgeRaceMachineSpikes)game.GetMachine(9002)!;
        Assert.False(spikes.isUp);
        park.Run(1);
        Assert.True(spikes.isUp);
        park.Run(2);
        Assert.False(spikes.isUp);
    }

    private static SubGameBridgeRace Game(ParkPlayer player) =>
        player.Do(() => SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>())!;

    private static BridgeRacePlayer Self(ParkPlayer player) => Game(player).GetPlayer(player.Uid)!;

    private (ParkPlayer Anna, ParkPlayer Ben) Begin(string room = "")
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        foreach (var player in new[] { anna, ben }) player.Do(() => HostAppInfo.Instance.GameRoomId = room);
        park.Play(SubGameType.BridgeRace, anna, ben);
        park.RunUntil(() => Game(anna).GameActing);
        return (anna, ben);
    }

    private void Walk(ParkPlayer player, Vector2 goal)
    {
        for (var i = 0; i < 80; i++)
        {
            var way = player.Do(() => goal - new Vector2(Self(player).Transform.Position.X, Self(player).Transform.Position.Z));
            if (way.Length() < 0.4f) break;
            Steer(player, way, 0.1);
        }
    }

    private void Steer(ParkPlayer player, Vector2 way, double seconds)
    {
        player.Do(() => Game(player).mainUI!.MoveInput(way));
        park.Run(seconds);
        player.Do(() => Game(player).mainUI!.MoveInput(default));
    }
}
