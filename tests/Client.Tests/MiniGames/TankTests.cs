using DefProto;
using FaceTo = DefProto.TankBattle.Types.FaceTo;
using ItemType = DefProto.TankBattle.Types.MapItemType;
using Phase = DefProto.TankBattle.Types.Phase;
using PlayerType = DefProto.TankBattle.Types.PlayerType;
using Result = DefProto.TankBattle.Types.Result;
using Vector2 = System.Numerics.Vector2;

namespace Client.Tests.MiniGames;

public sealed class TankTests : IDisposable
{
    private static readonly Vector2 Up = new(0, 1);
    private static readonly Vector2 Right = new(1, 0);

    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Two_drive_and_shoot_and_see_the_same()
    {
        var (anna, ben) = Begin();
        Assert.NotEqual(anna.Do(() => Game.IsHost), ben.Do(() => Game.IsHost));
        var id = anna.Do(() => Game.SelfTankID);

        // A wall stops the tank. A bullet then breaks a row of pieces off this wall, for both players.
        Steer(anna, Up, 2);
        var there = anna.Do(() => Game.SelfTank!.Transform.Position);
        Assert.InRange(there.Y, 4, 12);
        Assert.Equal(5, there.X);
        Assert.InRange(ben.Do(() => (Game.GetTankById(id)!.Transform.Position - there).Length()), 0, 0.1f);
        var standing = Chunks(anna);
        anna.Do(() => Game.uITankMain!.OnFireBtnClick());
        park.Run(2);
        Assert.True(Chunks(anna) < standing);
        Assert.Equal(Chunks(anna), Chunks(ben));

        // A tank that was hit by the teammate can't move for a while.
        park.Run(3);
        var other = ben.Do(() => Game.SelfTankID);
        Strike(anna, other);
        park.Run(0.3);
        var before = ben.Do(() => Game.SelfTank!.Transform.Position);
        Steer(ben, Right, 1);
        Assert.Equal(before, ben.Do(() => Game.SelfTank!.Transform.Position));
        ben.Do(() => Game.uITankMain!.OnMoveInput(Right));
        park.RunUntil(() => ben.Do(() => Game.SelfTank!.Transform.Position) != before);
        ben.Do(() => Game.uITankMain!.OnMoveInput(default));

        // When Ben's tank is destroyed, both players see that he has lost a life.
        var (host, guest) = anna.Do(() => Game.IsHost) ? (anna, ben) : (ben, anna);
        var lives = Info(anna).Players.ToDictionary(player => player.Key, player => player.Value.Lives);
        var bullet = 0L;
        park.RunUntil(() => (bullet = FindBullet(host, isEnemys: true)) != 0);
        host.Do(() => GameService.Instance.TankHitTank(bullet, other, default));
        park.RunUntil(() => Info(anna).Players[ben.Uid].Lives < lives[ben.Uid]);
        park.Run(0.5);
        foreach (var player in new[] { anna, ben })
        {
            var enemies = player.Do(() => Game.uITankMain!._TankResidueImage!.Object.Parent!.Children.Count(enemy => enemy.IsActive));
            Assert.Equal(Info(player).LeftEnemyType.Count, enemies);
            Assert.Equal(
                [$"X{lives[anna.Uid]}", $"X{lives[ben.Uid] - 1}"],
                player.Do(() => Game.uITankMain!._PlayerArray.Select(seat => seat._LifeTxt!.Value)));
        }

        park.RunUntil(() => ben.Do(() => Game.SelfTank is { IsAlive: true }));

        // When the player whose client moves the enemies leaves, the other player's client does this.
        host.Do(App.ForceQuitSubGame);
        park.RunUntil(() => guest.Do(() => Game.IsHost));
        Assert.Equal(Phase.Running, Info(guest).Phase);
        Assert.Single(guest.Do(() => World.Current.FindAll<SubGamePlayerTank>()));
    }

    [Fact]
    public void On_a_slow_line_enemies_never_leap()
    {
        var (anna, ben) = (park.Join("anna", delay: 0.15), park.Join("ben", delay: 0.15));
        park.Play(SubGameType.Tank, anna, ben);
        var guest = anna.Do(() => Game.IsHost) ? ben : anna;
        var seen = new Dictionary<Animator, Vector3>();
        var farthest = 0f;
        for (var frame = 0; frame < 600; frame++)
        {
            park.Run();
            foreach (var picture in guest.World.FindAll<SubGameEnemyTank>()
                .Select(tank => tank.Object.GetBelow<Animator>()).OfType<Animator>())
            {
                var place = picture.Transform.Position;
                if (seen.TryGetValue(picture, out var before)) farthest = MathF.Max(farthest, Vector3.Distance(place, before));
                seen[picture] = place;
            }
        }
        Assert.InRange(farthest, 0.03f, 0.1f);
    }

    /// <summary>When a bullet hits something, the server's first message about this bullet may still be on its way.</summary>
    [Fact]
    public void On_a_slow_line_a_bullet_flies_once()
    {
        var anna = park.Join("anna", delay: 0.06);
        park.Play(SubGameType.Tank, anna);
        park.Run(1);
        var seen = new HashSet<SubGameTankBullet>();
        for (var i = 0; i < 400; i++)
        {
            if (i % 10 == 0) anna.Do(() => Game.uITankMain!.OnFireBtnClick());
            park.Run();
            seen.UnionWith(anna.World.FindAll<SubGameTankBullet>());
        }
        var bullets = seen.GroupBy(bullet => bullet.bulletData.Id).ToList();
        Assert.InRange(bullets.Count, 5, 400);
        Assert.All(bullets, bullet => Assert.Single(bullet));
    }

    /// <summary>
    /// Other players learn late what a bullet has hit. Until then, they must not see it fly through the wall, or backwards.
    /// </summary>
    [Fact]
    public void A_friends_bullets_fly_up_to_the_wall_on_a_slow_line()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.2));
        park.Play(SubGameType.Tank, anna, ben);
        park.Run(1.5);
        var seen = new Dictionary<long, float>();
        var (highest, own) = (0f, 0f);
        for (var i = 0; i < 300; i++)
        {
            if (i < 140 && i % 10 == 0) ben.Do(() => Game.uITankMain!.OnFireBtnClick());
            park.Run();
            own = Math.Max(own, Heights(ben).Select(bullet => bullet.Y).DefaultIfEmpty().Max());
            foreach (var (id, height) in Heights(anna))
            {
                Assert.True(height >= seen.GetValueOrDefault(id), "It went back.");
                seen[id] = height;
                highest = Math.Max(highest, height);
            }
        }
        Assert.InRange(seen.Count, 3, 200);
        Assert.InRange(highest, 4, own + 0.5f);

        List<(long Id, float Y)> Heights(ParkPlayer player) => player.Do(() =>
            World.Current.FindAll<SubGameTankBullet>()
                .Where(bullet => bullet.bulletData.HostTankId == ben.Do(() => Game.SelfTankID))
                .Select(bullet => (bullet.bulletData.Id, bullet.Transform.Position.Y))
                .ToList());
    }

    [Fact]
    public void Enemies_wait_for_a_host_whose_line_is_cut_for_a_moment()
    {
        var (anna, ben) = Begin();
        park.Run(4);
        var (host, guest) = anna.Do(() => Game.IsHost) ? (anna, ben) : (ben, anna);
        host.Road!.Cut(3);
        // Wait until the last messages from before the interruption have arrived.
        park.Run(1.3);
        var enemies = guest.World.FindAll<SubGameEnemyTank>();
        for (var i = 0; i < 90; i++)
        {
            var before = enemies.Select(tank => tank.Transform.Position).ToList();
            park.Run();
            Assert.All(enemies.Zip(before), pair => Assert.InRange(Vector3.Distance(pair.First.Transform.Position, pair.Second), 0, 0.5f));
        }
    }

    [Fact]
    public void A_short_press_fires_once()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Tank, anna);
        park.Run(2);
        var heard = anna.Listen();
        anna.World.Input.Frame.Keys.Add(Key.Space);
        park.Run(0.1);
        anna.World.Input.Frame.Keys.Clear();
        park.Run(2);
        Assert.Single(heard, sound => sound.Contains("Fire", StringComparison.Ordinal));
    }

    /// <summary>When the server learns about the hit, the bullet would already be far outside the field.</summary>
    [Fact]
    public void What_a_bullet_strikes_at_the_border_counts_on_a_slow_line_and_the_shot_is_heard()
    {
        var anna = park.Join("anna", delay: 0.4);
        park.Play(SubGameType.Tank, anna);
        park.Run(2);
        var shots = 0;
        anna.World.Sounds.Began += source => shots += source.Clip!.Name.Contains("Fire", StringComparison.Ordinal) ? 1 : 0;
        var enemy = anna.Do(() => World.Current.FindAll<SubGameEnemyTank>()[0].tankData.Id);
        anna.Do(() => GameService.Instance.TankFire(Game.SelfTankID, FaceTo.Ftup, new Vector3(5, 12.5f, 0)));
        var bullet = 0L;
        park.RunUntil(() => (bullet = FindBullet(anna, isEnemys: false)) != 0);
        anna.Do(() => GameService.Instance.TankHitTank(bullet, enemy, default));
        park.Run(1);
        Assert.Null(anna.Do(() => Game.GetTankById(enemy)));
        Assert.Equal(1, shots);
    }

    [Fact]
    public void A_level_is_won_and_the_next_one_lost()
    {
        var (anna, ben) = Begin();
        StrikeAll(anna);
        Assert.Equal(Result.Rwin, Info(ben).Result);
        Assert.Null(ben.Window);
        park.Run(2);
        var won = Assert.IsType<UITankSettle>(anna.Window);
        Assert.Equal("关卡1胜利", won.title.Value);
        PassAll(anna, won);
        var own = Info(anna).Players[anna.Uid];
        var left = own.Lives + (own.PlayerTankWhenSettle.IsDestroyed ? 0 : 1);
        Assert.Equal(
            ["x16", "x4", $"x{left}"],
            anna.Do(() => won.tankItem1.Object.Parent!.GetAllBelow<UITankSettleTankItem>().Select(item => item.tnum.Value)));
        Assert.Equal($"{16 * 100 + 4 * 200 + left * 300}分", won.tankTotal1.score.Value);
        park.Run(4);

        // The gift offer must not hide the button for the next level.
        var offer = Assert.IsType<UITankEndGiftB>(Assert.Single(won.GetSubWinows()));
        Assert.True(won.btnNext.Object.IsActiveInTree);
        anna.Press(offer.OnSendClick);
        park.RunUntil(() => !offer.IsAlive);
        for (var i = 0; i < 480; i++)
        {
            park.Run();
            Assert.False(offer.IsAlive && offer.Object.IsActiveInTree && anna.Window == won);
        }
        anna.Press(won.OnClickNext);
        park.Run(1);
        Assert.Equal(Phase.Settle, Info(anna).Phase);
        ben.Press("close");
        ben.Press(((UITankSettle)ben.Window!).OnClickNext);
        park.Run(2);
        Assert.Equal((Phase.Running, 2), (Info(anna).Phase, Info(anna).LevelId));

        // The players can't destroy their own base.
        var home = Home(anna);
        StrikeBase(anna, Shoot(anna));
        park.Run(0.5);
        Assert.Equal(Phase.Running, Info(anna).Phase);
        LoseBase(anna.Do(() => Game.IsHost) ? anna : ben);
        park.Run(2);
        Assert.Equal(ItemType.DestroyBastion, ben.Do(() => Game.GetMapItem(home)!.ItemData!.ItemType));
        var lost = Assert.IsType<UITankLose>(ben.Window);
        Assert.Matches(@"^还剩\d\d辆坦克$", lost.left.Value);
        ben.Press(lost.OnClickBack);
        Assert.Equal(2, Next(park.FindLobby(anna), anna));
        park.FindLobby(ben);
    }

    [Fact]
    public void Nobody_has_lost_who_waits_for_their_last_tank()
    {
        var (anna, ben) = Begin();
        foreach (var player in new[] { ben, anna, anna, ben, anna })
        {
            if (player == ben) park.Run(6);
            park.RunUntil(() => player.Do(() => Game.SelfTank is { IsAlive: true }));
            Lose(player);
        }
        park.RunUntil(() => ben.Do(() => Game.SelfTank is { IsAlive: true }));
        Assert.Equal(Phase.Running, Info(ben).Phase);

        // The base hasn't been destroyed, so the message must say that all tanks are lost.
        while (Info(ben).Phase == Phase.Running)
        {
            Lose(anna);
            Lose(ben);
            park.Run(0.5);
        }
        park.RunUntil(() => ben.Window is UITankLose { note.Value: "坦克都打光了……再来一次，一定能行！" });

        void Lose(ParkPlayer player)
        {
            var host = anna.Do(() => Game.IsHost) ? anna : ben;
            var tank = player.Do(() => Game.SelfTankID);
            while (player.Do(() => Game.SelfTank is { IsAlive: true }))
            {
                if (FindBullet(host, isEnemys: true) is > 0 and var bullet)
                    host.Do(() => GameService.Instance.TankHitTank(bullet, tank, default));
                park.Run();
            }
        }
    }

    [Fact]
    public void Whose_friend_has_left_wins_alone_and_thanks_nobody()
    {
        var (anna, ben) = Begin();
        ben.Do(App.ForceQuitSubGame);
        StrikeAll(anna);
        park.Run(2);
        var won = Assert.IsType<UITankSettle>(anna.Window);
        PassAll(anna, won);
        park.Run(4);
        Assert.Empty(won.GetSubWinows());
        anna.Press(won.OnClickNext);
        park.Run(1);
        Assert.Equal((Phase.Running, 2), (Info(anna).Phase, Info(anna).LevelId));
        Assert.Single(anna.Do(() => Game.uITankMain!._PlayerArray), player => player.Object.IsActive);
    }

    [Fact]
    public void Who_watches_sees_the_battle_and_its_end()
    {
        var (anna, carl) = BeginWatched();
        Assert.Equal(Chunks(anna), Chunks(carl));
        Assert.NotEmpty(carl.Do(() => World.Current.FindAll<SubGameEnemyTank>()));
        Assert.False(carl.Do(() => Game.uITankMain!.fireBtn.Object.IsActive));

        LoseBase(anna);
        park.RunUntil(() => carl.Window is UITankLose);
        Assert.False(((UITankLose)carl.Window!).nextBtn.Object.IsActive);
        park.RunUntil(() => anna.Window is UITankLose);
        anna.Press(((UITankLose)anna.Window!).OnClickNext);
        park.RunUntil(() => carl.Window is null);
        Assert.Equal(Phase.Running, Info(carl).Phase);

        // While the players decide how to continue, a spectator can close the result.
        LoseBase(anna);
        park.RunUntil(() => carl.Window is UITankLose);
        park.Run(1);
        carl.Press(((UITankLose)carl.Window!).BtnClose!);
        park.Run(1);
        Assert.Null(carl.Window);
        anna.Do(App.ForceQuitSubGame);
        park.FindLobby(carl);
    }

    [Fact]
    public void Who_watches_a_won_level_is_asked_nothing()
    {
        var (anna, carl) = BeginWatched();
        StrikeAll(anna);
        park.RunUntil(() => carl.Window is UITankSettle);
        park.Run(1);
        Assert.DoesNotContain(carl.World.FindAll<Text>(), text => text.Value == "下一关" && text.Object.IsActiveInTree);
    }

    [Fact]
    public void A_resident_guards_the_base_when_somebody_plays_alone()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Tank, anna);
        for (var i = 0; i < 60 && Info(anna).Players.Values.All(player => player.DestroyTanks.Count == 0); i++) park.Run(1);
        Assert.Contains(Info(anna).Players.Values, player => player.Uid != anna.Uid && player.DestroyTanks.Count > 0);
    }

    private static SubGameTankBattle Game => SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>()!;

    private static SCTankBattleInfoPush Info(ParkPlayer player) => player.Do(() => Game.GameData!);

    private static int Next(UIFormTeam lobby, ParkPlayer player) =>
        player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.GameData.TankBattleParam.LevelId);

    private static long Home(ParkPlayer player) =>
        player.Do(
            () => World.Current.FindAll<SubGameTankMapItem>().Single(tile => tile.ItemData?.ItemType == ItemType.Bastion).ItemData!.Uid);

    private static int Chunks(ParkPlayer player) =>
        player.Do(
            () =>
                World.Current.FindAll<SubGameTankMapItem>()
                    .Where(tile => tile.HasChunks)
                    .Sum(tile => tile.Chunks!.Count(chunk => chunk.IsActive)));

    private (ParkPlayer Anna, ParkPlayer Ben) Begin()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Tank, anna, ben);
        park.Run(1.5);
        return (anna, ben);
    }

    /// <summary>Starts a tank battle of one player, which another one watches.</summary>
    private (ParkPlayer Anna, ParkPlayer Carl) BeginWatched()
    {
        var (anna, carl) = (park.Join("anna"), park.Join("carl"));
        foreach (var player in new[] { anna, carl }) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        park.Play(SubGameType.Tank, anna);
        carl.Do(() => SubGameNavigation.GoTo(SubGameType.Tank));
        park.RunUntil(
            () =>
                carl.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>() is { GameData: not null, IsSpector: true }));
        park.Run(1.5);
        return (anna, carl);
    }

    private void Steer(ParkPlayer player, Vector2 way, double seconds)
    {
        player.Do(() => Game.uITankMain!.OnMoveInput(way));
        park.Run(seconds);
        player.Do(() => Game.uITankMain!.OnMoveInput(default));
        park.Run(0.5);
    }

    private void StrikeAll(ParkPlayer player)
    {
        while (Info(player).Phase == Phase.Running)
        {
            foreach (var enemy in player.Do(() => World.Current.FindAll<SubGameEnemyTank>().Select(tank => tank.tankData.Id).ToList()))
                Strike(player, enemy);
            park.Run(0.5);
        }
    }

    private void PassAll(ParkPlayer player, UITankSettle won)
    {
        for (var i = 0; i < 6; i++)
        {
            player.Press(won.OnClickPass);
            park.Run(0.1);
        }
    }

    /// <summary>Fires a bullet, and reports that it has hit a tank.</summary>
    private void Strike(ParkPlayer player, long tank)
    {
        var bullet = Shoot(player);
        player.Do(() => GameService.Instance.TankHitTank(bullet, tank, default));
    }

    /// <summary>Reports that an enemy's bullet has hit the base.</summary>
    /// <param name="host">The player whose client moves the enemies.</param>
    private void LoseBase(ParkPlayer host)
    {
        var bullet = 0L;
        park.RunUntil(() => (bullet = FindBullet(host, isEnemys: true)) != 0);
        StrikeBase(host, bullet);
    }

    private static void StrikeBase(ParkPlayer player, long bullet)
    {
        var home = Home(player);
        player.Do(() => GameService.Instance.TankHitMap(bullet, [new() { TargetMapItemId = home }], default));
    }

    private static long FindBullet(ParkPlayer player, bool isEnemys) => player.Do(() =>
        World.Current.FindAll<SubGameTankBullet>()
            .FirstOrDefault(one => one.bulletData.HostPlayerType == PlayerType.Penemy == isEnemys)?.bulletData.Id
            ?? 0);

    private long Shoot(ParkPlayer player)
    {
        park.RunUntil(() => player.Do(() => Game.SelfTank is { IsAlive: true }));
        player.Do(() => GameService.Instance.TankFire(Game.SelfTankID, FaceTo.Ftup, Game.SelfTank!.Transform.Position));
        var bullet = 0L;
        park.RunUntil(() => (bullet = FindBullet(player, isEnemys: false)) != 0);
        return bullet;
    }
}
