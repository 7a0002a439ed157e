/*
 * Plays tank battles with one or more simulated clients in a TestPark and checks what each client
 * knows and shows. Time passes only in park.Run and RunUntil, and a client's state is read inside
 * player.Do, where the static Game property stands for that player's battle. The client whose
 * Game.IsHost is true moves the enemies, so hits by enemy bullets are reported through it. Most
 * hits aren't aimed: the helpers find the id of a bullet in a client's world and report to
 * GameService that it has hit a given tank or tile.
 */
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

    /// <summary>
    /// xUnit creates a new instance of the class for each test case, so no battle shares its park
    /// with another, and Dispose ends it.
    /// </summary>
    private readonly TestPark park = new();

    public void Dispose() => park.Dispose();

    [Fact]
    public void Players_see_the_same_tanks_walls_and_lives()
    {
        var (anna, ben) = StartBattle();
        // Just one of the two clients may be the host, because only one may move the enemies.
        Assert.NotEqual(anna.Do(() => Game.IsHost), ben.Do(() => Game.IsHost));
        var id = anna.Do(() => Game.SelfTankID);

        // Drive up to a wall and shoot at it. Both players must see the damage.
        Steer(anna, Up, 2);
        var stopPosition = anna.Do(() => Game.SelfTank!.Transform.Position);
        // Driving up must change nothing but the height, so X is compared exactly, while Y only
        // has to lie where a wall can have stopped the tank.
        Assert.InRange(stopPosition.Y, 4, 12);
        Assert.Equal(5, stopPosition.X);
        // Ben's client has its own object for Anna's tank, found by the tank's id. It may be off
        // by a tenth of a unit at most.
        Assert.InRange(ben.Do(() => (Game.GetTankById(id)!.Transform.Position - stopPosition).Length()), 0, 0.1f);
        // Count before the shot. Comparing only the two players afterwards would also succeed if
        // the shot had destroyed nothing.
        var standing = CountWallPieces(anna);
        anna.Do(() => Game.uITankMain!.OnFireBtnClick());
        park.Run(2);
        Assert.True(CountWallPieces(anna) < standing);
        Assert.Equal(CountWallPieces(anna), CountWallPieces(ben));

        // The next lines check that a tank can't move for a moment after its teammate has hit it.
        park.Run(3);
        var other = ben.Do(() => Game.SelfTankID);
        HitTank(anna, other);
        // Give the hit time to reach Ben's client before his position is recorded.
        park.Run(0.3);
        var before = ben.Do(() => Game.SelfTank!.Transform.Position);
        Steer(ben, Right, 1);
        // Steer has held the joystick for a whole second, and still the position must be exactly
        // the same.
        Assert.Equal(before, ben.Do(() => Game.SelfTank!.Transform.Position));
        // Now hold the joystick until the tank moves, which shows that the block ends by itself.
        ben.Do(() => Game.uITankMain!.OnMoveInput(Right));
        park.RunUntil(() => ben.Do(() => Game.SelfTank!.Transform.Position) != before);
        ben.Do(() => Game.uITankMain!.OnMoveInput(default));

        // The next lines destroy Ben's tank. Both players must see that he has lost a life.
        var (simulator, teammate) = anna.Do(() => Game.IsHost) ? (anna, ben) : (ben, anna);
        // Copy the numbers before the hit, to compare them with the later ones.
        var lives = GetGameInfo(anna).Players.ToDictionary(player => player.Key, player => player.Value.Lives);
        var bullet = 0L;
        // The id stays 0 while no enemy bullet is in the simulator's world, so the condition both
        // waits for a bullet and stores its id.
        park.RunUntil(() => (bullet = FindBulletId(simulator, isFromEnemy: true)) != 0);
        simulator.Do(() => GameService.Instance.TankHitTank(bullet, other, default));
        park.RunUntil(() => GetGameInfo(anna).Players[ben.Uid].Lives < lives[ben.Uid]);
        park.Run(0.5);
        foreach (var player in new[] { anna, ben })
        {
            // The panel has one active icon for each enemy that is still to come, so the icons are
            // counted among all children of the image's parent.
            var enemies = player.Do(() => Game.uITankMain!._TankResidueImage!.Object.Parent!.Children.Count(enemy => enemy.IsActive));
            Assert.Equal(GetGameInfo(player).LeftEnemyType.Count, enemies);
            // Only Ben's number goes down. If both had 2 lives, the texts would be X2 for Anna and
            // X1 for Ben.
            Assert.Equal(
                [$"X{lives[anna.Uid]}", $"X{lives[ben.Uid] - 1}"],
                player.Do(() => Game.uITankMain!._PlayerArray.Select(seat => seat._LifeTxt!.Value)));
        }

        // If Ben is the one who stays, his tank must be back by now, or the count of player tanks
        // at the end would be zero.
        park.RunUntil(() => ben.Do(() => Game.SelfTank is { IsAlive: true }));

        // The player whose client moves the enemies leaves, so the other client must take over.
        simulator.Do(App.ForceQuitSubGame);
        park.RunUntil(() => teammate.Do(() => Game.IsHost));
        Assert.Equal(Phase.Running, GetGameInfo(teammate).Phase);
        // The tank of the player who left must be gone, which leaves the teammate's own.
        Assert.Single(teammate.Do(() => World.Current.FindAll<SubGamePlayerTank>()));
    }

    [Fact]
    public void Enemy_tanks_move_smoothly_on_a_slow_connection()
    {
        var (anna, ben) = (park.Join("anna", delay: 0.15), park.Join("ben", delay: 0.15));
        park.Play(SubGameType.Tank, anna, ben);
        // Watch on the client that isn't the host, because it learns of the enemies' moves over
        // the slow connection.
        var viewer = anna.Do(() => Game.IsHost) ? ben : anna;
        // Holds the last place of each enemy's animated picture, which is what the player sees,
        // rather than that of the tank object above it.
        var seen = new Dictionary<Animator, Vector3>();
        var farthest = 0f;
        for (var frame = 0; frame < 600; frame++)
        {
            park.Run();
            foreach (var picture in viewer.World.FindAll<SubGameEnemyTank>()
                .Select(tank => tank.Object.GetBelow<Animator>()).OfType<Animator>())
            {
                var place = picture.Transform.Position;
                // The first sight of a picture only records its place, so that a new enemy's
                // appearance doesn't count as a jump.
                if (seen.TryGetValue(picture, out var before)) farthest = MathF.Max(farthest, Vector3.Distance(place, before));
                seen[picture] = place;
            }
        }
        // This is the longest way that a picture moved in one frame. The lower limit proves that
        // enemies moved at all, the upper one that none of them jumped.
        Assert.InRange(farthest, 0.03f, 0.1f);
    }

    /// <summary>A late message from the server must not make a bullet reappear after it has hit something.</summary>
    [Fact]
    public void Bullet_is_shown_only_once_on_a_slow_connection()
    {
        var anna = park.Join("anna", delay: 0.06);
        park.Play(SubGameType.Tank, anna);
        park.Run(1);
        // Collects the bullet objects, not their ids. A bullet that disappears and comes back as a
        // new object then gives two objects with the same id.
        var seen = new HashSet<SubGameTankBullet>();
        for (var i = 0; i < 400; i++)
        {
            // Ask for a shot at every tenth frame, 40 times in all. Not every request has to
            // produce a bullet.
            if (i % 10 == 0) anna.Do(() => Game.uITankMain!.OnFireBtnClick());
            park.Run();
            seen.UnionWith(anna.World.FindAll<SubGameTankBullet>());
        }
        var bullets = seen.GroupBy(bullet => bullet.bulletData.Id).ToList();
        // Without a minimum, the next check would also pass if no bullet had been seen.
        Assert.InRange(bullets.Count, 5, 400);
        Assert.All(bullets, bullet => Assert.Single(bullet));
    }

    [Fact]
    public void Teammates_bullets_stop_at_the_wall_on_a_slow_connection()
    {
        // Only Ben's connection is slow. Anna watches his bullets, whose reports reach her late.
        var (anna, ben) = (park.Join("anna"), park.Join("ben", delay: 0.2));
        park.Play(SubGameType.Tank, anna, ben);
        park.Run(1.5);
        // Maps a bullet's id to its last height on Anna's screen. Because heights may not fall,
        // that is also its greatest height.
        var seen = new Dictionary<long, float>();
        var (highest, own) = (0f, 0f);
        for (var i = 0; i < 300; i++)
        {
            // Ben fires at frames 0, 10 and so on up to 130. The remaining frames let the last
            // bullets finish their flight.
            if (i < 140 && i % 10 == 0) ben.Do(() => Game.uITankMain!.OnFireBtnClick());
            park.Run();
            // DefaultIfEmpty supplies a 0 when Ben has no bullet in the air, because Max throws on
            // an empty sequence of floats.
            own = Math.Max(own, GetBulletHeights(ben).Select(bullet => bullet.Y).DefaultIfEmpty().Max());
            foreach (var (id, height) in GetBulletHeights(anna))
            {
                // A bullet seen for the first time is compared with 0.
                Assert.True(height >= seen.GetValueOrDefault(id), "It went back.");
                seen[id] = height;
                highest = Math.Max(highest, height);
            }
        }
        Assert.InRange(seen.Count, 3, 200);
        // Ben's own screen shows how high his bullets really get before the wall stops them. On
        // Anna's screen they may go at most half a unit farther, and must reach 4 to prove that
        // they flew.
        Assert.InRange(highest, 4, own + 0.5f);

        // The inner Do is needed because Game belongs to the client whose Do is running. Without
        // it, a search of Anna's world would look for bullets of Anna's tank.
        List<(long Id, float Y)> GetBulletHeights(ParkPlayer player) => player.Do(() =>
            World.Current.FindAll<SubGameTankBullet>()
                .Where(bullet => bullet.bulletData.HostTankId == ben.Do(() => Game.SelfTankID))
                .Select(bullet => (bullet.bulletData.Id, bullet.Transform.Position.Y))
                .ToList());
    }

    [Fact]
    public void Enemy_tanks_do_not_jump_when_a_player_is_briefly_disconnected()
    {
        var (anna, ben) = StartBattle();
        park.Run(4);
        var (simulator, viewer) = anna.Do(() => Game.IsHost) ? (anna, ben) : (ben, anna);
        // Interrupt the client that moves the enemies, so that the viewer has to do without its
        // reports.
        simulator.Connection!.Interrupt(3);
        // Wait until the last messages from before the interruption have arrived.
        park.Run(1.3);
        // Use the same list for all frames, so that Zip pairs each tank with its own earlier
        // position.
        var enemies = viewer.World.FindAll<SubGameEnemyTank>();
        for (var i = 0; i < 90; i++)
        {
            // ToList reads the positions now. A lazy query would read them after the frame, and
            // each distance would be 0.
            var before = enemies.Select(tank => tank.Transform.Position).ToList();
            park.Run();
            Assert.All(enemies.Zip(before), pair => Assert.InRange(Vector3.Distance(pair.First.Transform.Position, pair.Second), 0, 0.5f));
        }
    }

    [Fact]
    public void Short_press_of_the_fire_key_fires_only_one_bullet()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Tank, anna);
        park.Run(2);
        // Start recording only now, so that sounds from the start of the battle don't count.
        var heard = anna.RecordSounds();
        anna.World.Input.Frame.HeldKeys.Add(Key.Space);
        park.Run(0.1);
        anna.World.Input.Frame.HeldKeys.Clear();
        // Keep running after the key is released, so that a second shot would still be heard.
        park.Run(2);
        Assert.Single(heard, sound => sound.Contains("Fire", StringComparison.Ordinal));
    }

    /// <summary>When the report of the hit arrives, the server thinks that the bullet has already left the field.</summary>
    [Fact]
    public void Hit_at_the_edge_of_the_field_counts_on_a_slow_connection()
    {
        var anna = park.Join("anna", delay: 0.4);
        park.Play(SubGameType.Tank, anna);
        park.Run(2);
        var shots = 0;
        // Subscribe before the shot, and count only sounds whose clip has "Fire" in its name.
        anna.World.Sounds.SoundStarted += source => shots += source.Clip!.Name.Contains("Fire", StringComparison.Ordinal) ? 1 : 0;
        var enemy = anna.Do(() => World.Current.FindAll<SubGameEnemyTank>()[0].tankData.Id);
        // Fire from a height of 12.5 instead of the tank's real position, so that the bullet has
        // hardly any way to go before it leaves the field.
        anna.Do(() => GameService.Instance.TankFire(Game.SelfTankID, FaceTo.Ftup, new Vector3(5, 12.5f, 0)));
        var bullet = 0L;
        // The hit can only be reported once the client has a bullet with an id.
        park.RunUntil(() => (bullet = FindBulletId(anna, isFromEnemy: false)) != 0);
        anna.Do(() => GameService.Instance.TankHitTank(bullet, enemy, default));
        park.Run(1);
        // A destroyed tank can no longer be found by its id, so null means that the late report
        // was accepted.
        Assert.Null(anna.Do(() => Game.GetTankById(enemy)));
        Assert.Equal(1, shots);
    }

    [Fact]
    public void Players_can_win_a_level_and_lose_the_next_one()
    {
        var (anna, ben) = StartBattle();
        DestroyAllEnemies(anna);
        Assert.Equal(Result.Rwin, GetGameInfo(ben).Result);
        // The result is already known, but its window opens only a little later.
        Assert.Null(ben.Window);
        park.Run(2);
        var won = Assert.IsType<UITankSettle>(anna.Window);
        Assert.Equal("关卡1胜利", won.title.Value);
        SkipAnimations(anna, won);
        var own = GetGameInfo(anna).Players[anna.Uid];
        // The tank on the field counts as one more unless it was destroyed at the end: 2 lives and
        // a standing tank make 3.
        var left = own.Lives + (own.PlayerTankWhenSettle.IsDestroyed ? 0 : 1);
        Assert.Equal(
            ["x16", "x4", $"x{left}"],
            anna.Do(() => won.tankItem1.Object.Parent!.GetAllBelow<UITankSettleTankItem>().Select(item => item.tnum.Value)));
        // The enemies give 16 * 100 + 4 * 200 = 2400 points. With 3 tanks left, the total is 2400
        // + 900 = 3300.
        Assert.Equal($"{16 * 100 + 4 * 200 + left * 300}分", won.tankTotal1.score.Value);
        park.Run(4);

        // The gift offer must not hide the button for the next level.
        var offer = Assert.IsType<UITankEndGiftB>(Assert.Single(won.GetSubWinows()));
        Assert.True(won.btnNext.Object.IsActiveInTree);
        anna.Press(offer.OnSendClick);
        park.RunUntil(() => !offer.IsAlive);
        // Once closed, the offer must not show again on the result window, so keep watching for
        // 480 frames.
        for (var i = 0; i < 480; i++)
        {
            park.Run();
            Assert.False(offer.IsAlive && offer.Object.IsActiveInTree && anna.Window == won);
        }
        anna.Press(won.OnClickNext);
        park.Run(1);
        // Anna's click alone isn't enough. The battle stays in this phase until Ben has clicked as
        // well.
        Assert.Equal(Phase.Settle, GetGameInfo(anna).Phase);
        // Ben has a window on top of the result. Close it first, or the cast in the next line
        // would fail.
        ben.Press("close");
        ben.Press(((UITankSettle)ben.Window!).OnClickNext);
        park.Run(2);
        Assert.Equal((Phase.Running, 2), (GetGameInfo(anna).Phase, GetGameInfo(anna).LevelId));

        // Players must not be able to destroy their own base.
        var home = GetBaseUid(anna);
        ReportBaseHit(anna, FireBullet(anna));
        park.Run(0.5);
        Assert.Equal(Phase.Running, GetGameInfo(anna).Phase);
        // This time the bullet is an enemy's, and the host reports it.
        DestroyBase(anna.Do(() => Game.IsHost) ? anna : ben);
        park.Run(2);
        Assert.Equal(ItemType.DestroyBastion, ben.Do(() => Game.GetMapItem(home)!.ItemData!.ItemType));
        var lost = Assert.IsType<UITankLose>(ben.Window);
        Assert.Matches(@"^还剩\d\d辆坦克$", lost.left.Value);
        ben.Press(lost.OnClickBack);
        // The level was lost, so the lobby offers level 2 again. Ben's click has also brought Anna
        // back, who pressed nothing.
        Assert.Equal(2, GetNextLevel(park.WaitForLobby(anna), anna));
        park.WaitForLobby(ben);
    }

    [Fact]
    public void Battle_continues_while_a_player_waits_for_their_last_tank()
    {
        var (anna, ben) = StartBattle();
        // Anna loses three tanks and Ben two, so Ben still has one to come when the loop ends.
        foreach (var player in new[] { ben, anna, anna, ben, anna })
        {
            if (player == ben) park.Run(6);
            // DestroyTank does nothing for a player without a living tank, so wait for the next
            // tank or the loss wouldn't happen.
            park.RunUntil(() => player.Do(() => Game.SelfTank is { IsAlive: true }));
            DestroyTank(player);
        }
        park.RunUntil(() => ben.Do(() => Game.SelfTank is { IsAlive: true }));
        Assert.Equal(Phase.Running, GetGameInfo(ben).Phase);

        // Lose all tanks quickly. If an enemy destroyed the base first, the message would be different.
        while (GetGameInfo(ben).Phase == Phase.Running)
        {
            DestroyTank(anna);
            DestroyTank(ben);
            park.Run(0.5);
        }
        park.RunUntil(() => ben.Window is UITankLose { note.Value: "坦克都打光了……再来一次，一定能行！" });

        void DestroyTank(ParkPlayer player)
        {
            var simulator = anna.Do(() => Game.IsHost) ? anna : ben;
            var tank = player.Do(() => Game.SelfTankID);
            while (player.Do(() => Game.SelfTank is { IsAlive: true }))
            {
                // FindBulletId returns 0 when no enemy bullet is in the air. In that case only a
                // frame passes, and the search starts again. Hits are reported until the player's
                // client shows the tank as destroyed.
                if (FindBulletId(simulator, isFromEnemy: true) is > 0 and var bullet)
                    simulator.Do(() => GameService.Instance.TankHitTank(bullet, tank, default));
                park.Run();
            }
        }
    }

    [Fact]
    public void Player_can_win_alone_after_their_teammate_has_left()
    {
        var (anna, ben) = StartBattle();
        ben.Do(App.ForceQuitSubGame);
        DestroyAllEnemies(anna);
        park.Run(2);
        var won = Assert.IsType<UITankSettle>(anna.Window);
        SkipAnimations(anna, won);
        park.Run(4);
        // Without a teammate there is nobody to offer a gift to, so no window lies over the
        // result.
        Assert.Empty(won.GetSubWinows());
        anna.Press(won.OnClickNext);
        park.Run(1);
        // Here a single click starts the next level, because there is no second player to wait
        // for.
        Assert.Equal((Phase.Running, 2), (GetGameInfo(anna).Phase, GetGameInfo(anna).LevelId));
        Assert.Single(anna.Do(() => Game.uITankMain!._PlayerArray), player => player.Object.IsActive);
    }

    [Fact]
    public void Spectator_sees_the_battle_and_its_result()
    {
        var (anna, carl) = StartBattleWithSpectator();
        Assert.Equal(CountWallPieces(anna), CountWallPieces(carl));
        Assert.NotEmpty(carl.Do(() => World.Current.FindAll<SubGameEnemyTank>()));
        Assert.False(carl.Do(() => Game.uITankMain!.fireBtn.Object.IsActive));

        // Anna is the only player, so her client is the one that moves the enemies.
        DestroyBase(anna);
        park.RunUntil(() => carl.Window is UITankLose);
        Assert.False(((UITankLose)carl.Window!).nextBtn.Object.IsActive);
        park.RunUntil(() => anna.Window is UITankLose);
        anna.Press(((UITankLose)anna.Window!).OnClickNext);
        // Carl presses nothing. His result window must close when Anna starts the battle again.
        park.RunUntil(() => carl.Window is null);
        Assert.Equal(Phase.Running, GetGameInfo(carl).Phase);

        // End the battle, so that the spectator can close the result before the player.
        DestroyBase(anna);
        park.RunUntil(() => carl.Window is UITankLose);
        park.Run(1);
        carl.Press(((UITankLose)carl.Window!).BtnClose!);
        park.Run(1);
        Assert.Null(carl.Window);
        // When the last player leaves, the spectator must be taken back to the lobby too.
        anna.Do(App.ForceQuitSubGame);
        park.WaitForLobby(carl);
    }

    [Fact]
    public void Spectator_sees_no_button_for_the_next_level()
    {
        var (anna, carl) = StartBattleWithSpectator();
        DestroyAllEnemies(anna);
        park.RunUntil(() => carl.Window is UITankSettle);
        park.Run(1);
        // Search all texts for the label "next level". It may exist in the window as long as it
        // isn't visible.
        Assert.DoesNotContain(carl.World.FindAll<Text>(), text => text.Value == "下一关" && text.Object.IsActiveInTree);
    }

    [Fact]
    public void Resident_helps_to_defend_the_base_when_a_player_has_no_teammate()
    {
        var anna = park.Join("anna");
        park.Play(SubGameType.Tank, anna);
        // Wait up to 60 seconds, one at a time, and stop as soon as somebody has destroyed a tank.
        // Anna never fires, so that has to be the resident.
        for (var i = 0; i < 60 && GetGameInfo(anna).Players.Values.All(player => player.DestroyTanks.Count == 0); i++) park.Run(1);
        Assert.Contains(GetGameInfo(anna).Players.Values, player => player.Uid != anna.Uid && player.DestroyTanks.Count > 0);
    }

    /// <summary>
    /// Looks the battle up at each use, for the client whose Do is running. Read it inside
    /// player.Do, or it may belong to another client.
    /// </summary>
    private static SubGameTankBattle Game => SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>()!;

    /// <summary>
    /// Returns the battle as this client knows it, so a change can show for one player before the
    /// other.
    /// </summary>
    private static SCTankBattleInfoPush GetGameInfo(ParkPlayer player) => player.Do(() => Game.GameData!);

    private static int GetNextLevel(UIFormTeam lobby, ParkPlayer player) =>
        player.Do(() => FormTeamDataManager.Instance.GetHouseGameData()!.GameData.TankBattleParam.LevelId);

    /// <summary>
    /// Single throws unless there is exactly one standing base, so call this before the base is
    /// destroyed.
    /// </summary>
    private static long GetBaseUid(ParkPlayer player) =>
        player.Do(
            () => World.Current.FindAll<SubGameTankMapItem>().Single(tile => tile.ItemData?.ItemType == ItemType.Bastion).ItemData!.Uid);

    /// <summary>
    /// Adds up the active pieces of all tiles that consist of pieces. HasChunks must be checked
    /// first, because other tiles may have no Chunks to count.
    /// </summary>
    private static int CountWallPieces(ParkPlayer player) =>
        player.Do(
            () =>
                World.Current.FindAll<SubGameTankMapItem>()
                    .Where(tile => tile.HasChunks)
                    .Sum(tile => tile.Chunks!.Count(chunk => chunk.IsActive)));

    private (ParkPlayer Anna, ParkPlayer Ben) StartBattle()
    {
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        park.Play(SubGameType.Tank, anna, ben);
        park.Run(1.5);
        return (anna, ben);
    }

    /// <summary>Starts a tank battle with one player and one spectator.</summary>
    private (ParkPlayer Anna, ParkPlayer Carl) StartBattleWithSpectator()
    {
        var (anna, carl) = (park.Join("anna"), park.Join("carl"));
        foreach (var player in new[] { anna, carl }) player.Do(() => HostAppInfo.Instance.GameRoomId = "room 7");
        park.Play(SubGameType.Tank, anna);
        // Carl enters only after Anna's battle has started, so he watches instead of getting a
        // seat.
        carl.Do(() => SubGameNavigation.GoToLobby(SubGameType.Tank));
        // The condition is also checked before Carl's client has a battle, so CheckNull comes
        // before any use of Instance.
        park.RunUntil(
            () =>
                carl.Do(
                    () =>
                        !SubGameManager.CheckNull()
                            && SubGameManager.Instance.GetCurrentSubGame<SubGameTankBattle>() is { GameData: not null, IsSpector: true }));
        park.Run(1.5);
        return (anna, carl);
    }

    /// <summary>
    /// The joystick keeps its direction until it is set to default. The half second afterwards lets
    /// the tank stop and the other client catch up.
    /// </summary>
    private void Steer(ParkPlayer player, Vector2 direction, double seconds)
    {
        player.Do(() => Game.uITankMain!.OnMoveInput(direction));
        park.Run(seconds);
        player.Do(() => Game.uITankMain!.OnMoveInput(default));
        park.Run(0.5);
    }

    private void DestroyAllEnemies(ParkPlayer player)
    {
        // More enemies can appear after the first ones are gone, so repeat until the battle leaves
        // the running phase. That also happens when it is lost, so callers check the result
        // themselves.
        while (GetGameInfo(player).Phase == Phase.Running)
        {
            // ToList copies the ids first, because time passes in HitTank and the set of tanks
            // changes meanwhile.
            foreach (var enemy in player.Do(() => World.Current.FindAll<SubGameEnemyTank>().Select(tank => tank.tankData.Id).ToList()))
                HitTank(player, enemy);
            park.Run(0.5);
        }
    }

    private void SkipAnimations(ParkPlayer player, UITankSettle resultWindow)
    {
        for (var i = 0; i < 6; i++)
        {
            player.Press(resultWindow.OnClickPass);
            park.Run(0.1);
        }
    }

    /// <summary>Fires a bullet, and reports that it has hit a tank.</summary>
    private void HitTank(ParkPlayer shooter, long tankId)
    {
        // The report needs only the bullet's id. The bullet doesn't have to come near the tank.
        var bullet = FireBullet(shooter);
        shooter.Do(() => GameService.Instance.TankHitTank(bullet, tankId, default));
    }

    /// <summary>Reports that an enemy's bullet has hit the base.</summary>
    /// <param name="simulator">The player whose client moves the enemies.</param>
    private void DestroyBase(ParkPlayer simulator)
    {
        // It has to be an enemy's bullet, because a player's own bullet doesn't destroy the base.
        var bullet = 0L;
        park.RunUntil(() => (bullet = FindBulletId(simulator, isFromEnemy: true)) != 0);
        ReportBaseHit(simulator, bullet);
    }

    private static void ReportBaseHit(ParkPlayer player, long bulletId)
    {
        var home = GetBaseUid(player);
        player.Do(() => GameService.Instance.TankHitMap(bulletId, [new() { TargetMapItemId = home }], default));
    }

    /// <summary>
    /// The comparison reads as (type == Penemy) == isFromEnemy, so false finds a bullet of any
    /// player. The result is 0 when there is no such bullet, which callers use as "not yet".
    /// </summary>
    private static long FindBulletId(ParkPlayer player, bool isFromEnemy) => player.Do(() =>
        World.Current.FindAll<SubGameTankBullet>()
            .FirstOrDefault(bullet => bullet.bulletData.HostPlayerType == PlayerType.Penemy == isFromEnemy)?.bulletData.Id
            ?? 0);

    private long FireBullet(ParkPlayer player)
    {
        // A destroyed tank can't fire, so wait until the player has a living one.
        park.RunUntil(() => player.Do(() => Game.SelfTank is { IsAlive: true }));
        player.Do(() => GameService.Instance.TankFire(Game.SelfTankID, FaceTo.Ftup, Game.SelfTank!.Transform.Position));
        var bullet = 0L;
        park.RunUntil(() => (bullet = FindBulletId(player, isFromEnemy: false)) != 0);
        return bullet;
    }
}
