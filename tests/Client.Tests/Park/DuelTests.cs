/*
 * Lets players and residents of a simulated park fight duels, and checks the invitation, the
 * rounds, the result and the loser's punishment on the clients of fighters and onlookers. A duel
 * begins with InvitePlayerDuel on one client, which opens an invitation window on the other, and
 * starts after Agree. In each round both fighters choose a skill, and the duel ends with a
 * settlement window. Time passes only when a test asks for it, so each step is followed by a run
 * before its effect is checked. One test plays the flying shots alone on a stage, without a park.
 */
using System.Numerics;
using Client.Tests.Social;

namespace Client.Tests.Park;

public sealed class DuelTests
{
    /// <summary>
    /// The skill IDs count from 1, while allSkillItems counts from 0, so the tests subtract 1 to
    /// find the item of a skill.
    /// </summary>
    private const int Coin = 1;
    private const int Shield = 2;
    private const int Clown = 3;
    private const int Hat = 4;

    [Fact]
    public void Resident_accepts_a_duel_and_fights_until_it_is_decided()
    {
        using var park = new TestPark(residents: 3);
        var anna = JoinPark(park, "anna");
        var rival = anna.Do(() => GameManager.Instance.OtherPlayers.Values.First());
        UIDuelPanel? panel = null;
        // One attempt may not lead to a duel, and the resident may have walked on in the meantime.
        // Each attempt therefore moves Anna next to them again before she clicks.
        for (var tries = 0; tries < 10 && panel is null; tries++)
        {
            anna.Do(() =>
            {
                anna.Self!.ForceSetPosition(rival.Transform.Position + new Vector3(2, 0, 0));
                GameManager.Instance.HandleClick(Global.TAG_PLAYER, rival.Object);
                anna.World.FindFirst<UIPlayerInteractivePanel>()!.OnClickDuel();
            });
            park.Run(6);
            panel = anna.World.FindFirst<UIDuelPanel>();
        }
        Assert.True(anna.Self!.IsInDuel && rival.IsInDuel && anna.Self.IsFrozen);
        // The duel places the fighters 10 apart, although Anna stood only 2 away when she invited
        // the resident.
        Assert.Equal(10, Vector3.Distance(anna.Self.Transform.Position, rival.Transform.Position), 0.2f);

        UIDuelSettlement? end = null;
        // Up to 200 seconds are played. Anna never defends, and the resident must make their own
        // choices, or no settlement would appear.
        for (var i = 0; i < 200 && end is null; i++)
        {
            park.Run(1);
            end = anna.World.FindFirst<UIDuelSettlement>();
            // Attack whenever the player has coins, and never defend.
            var item = panel!.IsAlive && panel.SkillPanelGo.IsActive
                ? panel.allSkillItems[GetDuelData(anna).SelfCoin > 0 ? Clown - 1 : Coin - 1]
                : null;
            if (item is null) continue;
            anna.Do(() =>
            {
                item.Toggle.IsOn = true;
                panel.OnConfirmSkill();
            });
        }
        Assert.NotNull(end);
        Assert.False(panel!.IsAlive);
        var hasWon = end.WinGo.IsActive;
        // Exactly one side may be true: either the sign for winning is shown, or one of the signs
        // for losing and for a draw.
        Assert.NotEqual(hasWon, end.FailureGo.IsActive || end.DrawGo.IsActive);
        park.Run(4.5);
        Assert.False(anna.Self.IsInDuel || rival.IsInDuel || anna.Self.IsFrozen);
        // Only a loser is punished, so there is nothing to check after a draw.
        if (!end.DrawGo.IsActive) Assert.True(hasWon ? rival.IsInDuelPunish : anna.Self.IsInDuelPunish);
        // The resident must walk around again after the duel instead of staying where it ended.
        var position = rival.Transform.Position;
        park.Run(20);
        Assert.NotEqual(position, rival.Transform.Position);
    }

    [Fact]
    public void Resident_keeps_away_from_players_in_a_duel()
    {
        using var park = new TestPark(residents: 1);
        var (anna, ben) = (JoinPark(park, "anna"), JoinPark(park, "ben"));
        var resident = Partners.MeetResident(park, anna);
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 2)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -2)));
        park.Run(8);
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => ben.Window is DuelInviteeController);
        ben.Do(() => ((DuelInviteeController)ben.Window!).Agree());
        park.RunUntil(() => FindPanel(anna) is not null);
        park.Run(5);
        var middle = (anna.Self!.Transform.Position + ben.Self!.Transform.Position) / 2;
        // The resident must make room for the fighters, but stay close enough to be within 12 of
        // the point halfway between them.
        Assert.InRange(Vector3.Distance(middle, resident.Transform.Position), 8, 12);
    }

    [Fact]
    public void Duel_does_not_start_when_the_invitation_is_withdrawn_just_after_it_was_accepted()
    {
        using var park = new TestPark();
        var (anna, ben) = (JoinPark(park, "anna"), JoinPark(park, "ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 2)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -2)));
        park.Run(1);
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => ben.Window is DuelInviteeController && anna.Window is WaittingBoxWithCountdown);
        ben.Do(((DuelInviteeController)ben.Window!).Agree);
        // This asks the server itself, because Anna must withdraw at the moment when the server
        // has accepted the duel but her own waiting window is still open.
        park.RunUntil(() => park.Server.Get<Server.Duels>().IsInDuel(park.Server.Find(ben.Uid)!));
        anna.Do(((WaittingBoxWithCountdown)anna.Window!).OnBtnClick);
        park.RunUntil(() => ben.World.FindAll<Text>().Any(text => text.Value == "对方取消了邀请"));
        // The duel would have started within this time if the withdrawal had come too late to stop
        // it.
        park.Run(9);
        Assert.True(FindPanel(anna) is null && FindPanel(ben) is null);
        Assert.False(anna.Self!.IsInDuel || ben.Self!.IsInDuel);
    }

    /// <summary>
    /// Anna and Ben fight, Carl watches from the start, Dora joins during the duel, and Emil joins
    /// after it. Each change is thus checked for those who saw it happen and for those who only
    /// receive the current state.
    /// </summary>
    [Fact]
    public void Players_use_their_skills_in_a_duel_until_one_gives_up()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (JoinPark(park, "anna"), JoinPark(park, "ben"), JoinPark(park, "carl"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 2)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -2)));
        carl.Do(() => carl.Self!.ForceSetPosition(new Vector3(6, 0, 3)));
        park.Run(1);
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => ben.Window is DuelInviteeController && anna.Window is WaittingBoxWithCountdown);
        ben.Do(() => ((DuelInviteeController)ben.Window!).Agree());
        park.RunUntil(() => FindPanel(anna) is not null && FindPanel(ben) is not null);
        park.Run(0.3);
        Assert.Null(anna.Window);
        // Both vectors have length 1, so a dot product of 1 means that Anna looks straight at Ben.
        Assert.Equal(
            1, Vector3.Dot(anna.Self!.Transform.Forward, Vector3.Normalize(ben.Self!.Transform.Position - anna.Self.Transform.Position)),
            0.01f);
        Assert.Equal(0, Vector3.Distance(anna.Self.Transform.Position, ben.See(anna)!.Transform.Position), 0.1f);
        // Both players and their balloons must stay visible when the window becomes narrower.
        anna.Do(() => anna.World.Surface.Resize(960, 1080));
        park.Run(0.1);
        foreach (var (
            player, counts) in new[] { (anna.Self, FindPanel(anna)!.SelfDataRoot), (anna.See(ben)!, FindPanel(anna)!.OtherDataRoot) })
        {
            var seen = anna.World.Visuals.MainCamera!.ToScreen(player.Transform.Position).X;
            Assert.InRange(seen, 0, anna.World.Surface.Width);
            // The offset of the balloon display is measured from the middle of the screen. At a
            // width of 960 and an offset of -200 it is at 280, so the player must be seen between
            // 180 and 380.
            Assert.InRange(anna.World.Surface.Width / 2 + counts.Offset.X, seen - 100, seen + 100);
        }
        Assert.Null(FindPanel(carl));
        // Players in a duel don't see the icons of the objects around them.
        Assert.Equal(
            [false, false, true],
            new[] { anna, ben, carl }.Select(player => player.Do(() =>
                player.World.FindAll<InteractiveTip>(inactiveToo: true).Any(mark => mark.NeedShow()))));
        // Carl's view of the tag above Anna is kept, because it is read again after the rounds and
        // after the duel. A duel starts with 10 balloons and 2 coins.
        var tag = carl.See(anna)!.playerTip!;
        Assert.Equal(("x10", "x2"), (tag.DuelStateHpText!.Value, tag.DuelStateCoinText!.Value));
        // A player who joins the park during the duel must see it.
        var dora = JoinPark(park, "dora");
        Assert.True(dora.See(anna)!.IsInDuel && dora.See(ben)!.IsInDuel);
        Assert.Equal("x10", dora.See(ben)!.playerTip!.DuelStateHpText!.Value);

        // Players shoot clowns at each other. A shield stops a clown, and a hat throws it back.
        foreach (var (annasSkill, bensSkill, annasBalloons, bensBalloons) in ((int, int, int, int)[])
            [(Clown, Shield, 10, 10), (Clown, Hat, 9, 10), (Coin, Coin, 9, 10), (Clown, Coin, 9, 9)])
        {
            ChooseSkill(anna, annasSkill);
            park.Run(0.5);
            // Anna's choice closes her skill panel while Ben is still choosing. It opens again
            // only when the round has been played.
            Assert.False(FindPanel(anna)!.SkillPanelGo.IsActive);
            ChooseSkill(ben, bensSkill);
            // A player can't change their skill after choosing one.
            ChooseSkill(ben, Coin);
            park.Run(1);
            Assert.False(FindPanel(ben)!.TipText.Object.IsActive);
            park.Run(6);
            Assert.True(FindPanel(anna)!.SkillPanelGo.IsActive);
            Assert.Equal((annasBalloons, bensBalloons), (FindPanel(anna)!.CurrentSelfHp, FindPanel(anna)!.CurrentOtherHp));
            // Ben's client must show the same numbers with the sides swapped.
            Assert.Equal((bensBalloons, annasBalloons), (FindPanel(ben)!.CurrentSelfHp, FindPanel(ben)!.CurrentOtherHp));
        }
        Assert.Equal("x9", tag.DuelStateHpText.Value);
        // Anna can't pay for this clown. She began with 2 coins, shot three clowns and collected
        // once, which gives 2 - 1 - 1 + 1 - 1 = 0. Her choice is refused, so the skill panel stays
        // open.
        ChooseSkill(anna, Clown);
        park.Run(0.5);
        Assert.True(FindPanel(anna)!.SkillPanelGo.IsActive);

        // Open the chat. Closing it must not open the prompt that asks whether to give up.
        anna.Hand.Press(Key.Enter);
        var chat = anna.World.FindFirst<MainWorldChat>()!;
        anna.Hand.ReplaceText(chat.input, "看招");
        anna.Hand.Press(Key.Enter);
        // The chat must not cover either player.
        foreach (var player in new[] { anna.Self, anna.See(ben)! })
        {
            var seen = anna.World.Visuals.MainCamera!.ToScreen(player.Transform.Position + Vector3.UnitY);
            Assert.False(chat.Object.Get<UIRect>()!.Contains(new Vector2(seen.X, seen.Y)));
        }
        anna.Hand.Press(Key.Escape);
        park.Run(0.3);
        Assert.False(chat.Object.IsActive);
        Assert.Null(anna.Window);

        // Both open the prompt, but only Ben answers it. Anna's prompt is left open on purpose for
        // the check below.
        anna.Press(FindPanel(anna)!.OnBackClick);
        ben.Press(FindPanel(ben)!.OnBackClick);
        ben.AnswerQuestion("投降");
        park.Run(3);
        // The prompt that asks Anna whether to give up must have closed, because she has won.
        Assert.Null(anna.World.FindFirst<UIMsgSecondaryConfirm>());
        Assert.True(
            anna.World.FindFirst<UIDuelSettlement>()!.WinGo.IsActive && ben.World.FindFirst<UIDuelSettlement>()!.FailureGo.IsActive);
        Assert.True(ben.Self.IsInDuelPunish && carl.See(ben)!.IsInDuelPunish);
        park.Run(3);
        Assert.False(anna.Self.IsFrozen || ben.Self.IsFrozen || tag.DuelStateGo!.IsActive);
        // A player who joins the park after the duel must also see that the loser looks different.
        var emil = JoinPark(park, "emil");
        // Carl saw the punishment begin and Emil did not, so equal colors show that Emil's client
        // applied it when he joined.
        Assert.Equal(GetAvatarColor(carl.See(ben)!), GetAvatarColor(emil.See(ben)!));
        Assert.True(emil.See(ben)!.IsInDuelPunish);
        // The loser's new avatar must not appear until their punishment is over.
        var punished = ben.Self.avatarObject;
        ben.Do(() => GameManager.Instance.ChangeAvatar(300003));
        park.Run(1);
        Assert.Same(punished, ben.Self.avatarObject);
        // With the 3 seconds and the 1 second that were run above, at least 121 seconds have
        // passed since the punishment was first seen.
        park.Wait(117);
        // The delayed change of avatar must reach Ben's own client and that of another player.
        foreach (var seen in new[] { ben.Self, emil.See(ben)! })
        {
            Assert.False(seen.IsInDuelPunish);
            Assert.Equal(300003, seen.avatarID);
        }
        Assert.NotSame(punished, ben.Self.avatarObject);
    }

    [Fact]
    public void Invitation_to_a_duel_closes_when_declined_withdrawn_or_expired()
    {
        using var park = new TestPark();
        var (anna, ben, carl) = (JoinPark(park, "anna"), JoinPark(park, "ben"), JoinPark(park, "carl"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 2)));
        carl.Do(() => carl.Self!.ForceSetPosition(new Vector3(2, 0, -2)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -2)));
        park.Run(1);
        // The three ways to close an invitation are that Ben declines, that Anna withdraws, and
        // that 20 seconds pass. The casts and windows are evaluated only when an action runs,
        // because the windows don't exist before InviteBen.
        foreach (var end in (Action<DuelInviteeController>[])
            [window => ben.Do(window.Reject), _ => anna.Do(() => ((WaittingBoxWithCountdown)anna.Window!).OnBtnClick()), _ => park.Run(20)])
        {
            var window = InviteBen(anna);
            end(window);
            park.Run(1);
            Assert.Null(anna.Window);
            Assert.Null(ben.Window);
        }

        // Invitations are shown one at a time, and accepting one declines the other.
        var first = InviteBen(anna);
        carl.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.Run(1);
        // Carl's invitation must wait and not replace the window that Ben is looking at. It
        // appears as soon as the first one is declined.
        Assert.Same(first, ben.Window);
        ben.Do(first.Reject);
        park.Run(1);
        var second = Assert.IsType<DuelInviteeController>(ben.Window);
        Assert.StartsWith("carl", second.ContentText.Value, StringComparison.Ordinal);
        // Anna invites Ben again while he looks at Carl's invitation. When he accepts Carl, her
        // waiting window must close without a duel.
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.Run(1);
        ben.Do(second.Agree);
        park.Run(3);
        Assert.Null(anna.Window);
        Assert.Null(ben.Window);
        Assert.True(ben.Self!.IsInDuel && carl.Self!.IsInDuel && !anna.Self!.IsInDuel);

        DuelInviteeController InviteBen(ParkPlayer player)
        {
            // Let Ben jump, because players must also receive invitations while jumping.
            ben.Do(() => GameManager.Instance.mainUI!.canvasInput.gameInputs!.JumpInput(true));
            // This waits until the inviter's own client shows Ben in the air, so the invitation is
            // really sent during the jump.
            park.RunUntil(() => player.See(ben)!.Transform.Position.Y > 0.5f);
            player.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
            park.Run(1);
            return Assert.IsType<DuelInviteeController>(ben.Window);
        }
    }

    [Fact]
    public void Duel_starts_without_a_message_when_players_invite_each_other()
    {
        using var park = new TestPark();
        ParkPlayer[] players = [JoinPark(park, "anna"), JoinPark(park, "ben")];
        // Messages that are still visible after joining would be mistaken for messages about the
        // duel in the loop below.
        park.RunUntil(() => players.All(player => player.World.FindFirst<HintText>() is null));
        // Both invite before any time passes, so neither client knows of the other invitation yet.
        // Both players then get a window, and both accept.
        foreach (var player in players)
            player.Do(() => DuelDataManager.Instance.InvitePlayerDuel(players.First(other => other != player).Uid));
        park.RunUntil(() => players.All(player => player.Window is DuelInviteeController));
        foreach (var player in players) player.Do(() => ((DuelInviteeController)player.Window!).Agree());
        // The screen is checked every 0.1 seconds for 3 seconds, so that a message that is shown
        // only briefly is noticed too.
        for (var i = 0; i < 30; i++)
        {
            park.Run(0.1);
            Assert.All(players, player => Assert.Empty(player.World.FindAll<HintText>()));
        }
        Assert.All(players, player => Assert.True(player.Self!.IsInDuel));
    }

    [Fact]
    public void Players_are_told_when_there_is_no_room_for_a_duel()
    {
        using var park = new TestPark();
        var (anna, ben) = (JoinPark(park, "anna"), JoinPark(park, "ben"));
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(18, 0, 29)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(18, 0, 31)));
        park.Run(1);
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        // The message is expected right after the call, with no run in between. Ben must not even
        // receive the invitation.
        Assert.True(IsToldWhy(anna));
        park.Run(3);
        Assert.Null(ben.Window);

        // Invite the other player at a place with enough room for a duel.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 2)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(0, 0, -2)));
        park.Run(1);
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => ben.Window is DuelInviteeController);
        // The players move to the narrow place after the invitation has been sent. The room must
        // therefore be checked again when Ben accepts, and this time both players are told.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(18, 0, 29)));
        ben.Do(() => ben.Self!.ForceSetPosition(new Vector3(18, 0, 31)));
        park.Run(1);
        ben.Do(() => ((DuelInviteeController)ben.Window!).Agree());
        park.RunUntil(() => IsToldWhy(anna) && IsToldWhy(ben));

        static bool IsToldWhy(ParkPlayer player) =>
            player.World.FindAll<HintText>().Any(hint => hint.m_Text!.Value == "请在水平开阔的地方进行决斗");
    }

    /// <summary>
    /// Ben leaves once right after the duel has begun and once a little later. Anna must win and be
    /// able to move again in both cases.
    /// </summary>
    [Theory]
    [InlineData(0.1)]
    [InlineData(3)]
    public void Player_wins_the_duel_when_the_opponent_goes_to_another_scene(double secondsUntilExit)
    {
        using var park = new TestPark();
        var (anna, ben) = (JoinPark(park, "anna"), JoinPark(park, "ben"));
        anna.Do(() => DuelDataManager.Instance.InvitePlayerDuel(ben.Uid));
        park.RunUntil(() => ben.Window is DuelInviteeController);
        ben.Do(() => ((DuelInviteeController)ben.Window!).Agree());
        park.RunUntil(() => anna.Self!.IsInDuel);
        park.Run(secondsUntilExit);
        ben.Do(() => GameManager.Instance.SwitchScene(SceneType.MainScene, 0, null));
        park.RunUntil(() => anna.World.FindFirst<UIDuelSettlement>() is { WinGo.IsActive: true });
        park.Run(5);
        Assert.Null(FindPanel(anna));
        Assert.False(anna.Self!.IsInDuel || anna.Self.IsFrozen);
    }

    /// <summary>
    /// The shot waits for 2 seconds and then flies for 0.5 seconds, so it is hidden at 1.9, in
    /// flight at 2.27 and 2.47, and has arrived at 2.57.
    /// </summary>
    [Fact]
    public void Shot_is_hidden_before_it_is_fired_and_hits_only_once()
    {
        using var stage = new Stage();
        var (arrivals, end) = (0, new Vector3(10, 0, 0));
        var shot = DuelEffectCommonBullet.Play(
            default, end, 0.5f, "Assets/Art_Demo/Environment/PK/Prefabs/Shell.prefab",
            "Assets/Art_Demo/Environment/PK/Effects/Prefabs/ExplosionRoundPink.Prefab",
            delay: 2, height: 3, callback: () => arrivals++)!;
        stage.Run(1.9);
        // The shot itself already exists during the delay, and only its visible child is switched
        // off.
        Assert.False(shot.Object.Children[0].IsActive);
        stage.Run(0.37);
        Assert.True(shot.Object.Children[0].IsActive);
        // At 2.27 seconds the shot has covered 0.27 / 0.5 = 0.54 of its way. On a quadratic curve
        // whose control point is at height 3 this gives 2 * 0.54 * 0.46 * 3 = 1.49, so the top of
        // the path is at half the given height.
        Assert.InRange(shot.Transform.Position.Y, 1.45f, 1.5f);
        stage.Run(0.2);
        Assert.Equal(0, arrivals);
        stage.Run(0.1);
        // The callback has run once and the shot is gone, so later frames can't report another
        // hit.
        Assert.Equal((1, false), (arrivals, shot.IsAlive));
        var burst = stage.World.FindAll<Particles>();
        Assert.NotEmpty(burst);
        stage.Run(2.1);
        Assert.Empty(stage.World.FindAll<Particles>());
        // Play returns null instead of throwing when the prefab can't be found.
        Assert.Null(DuelEffectCommonBullet.Play(default, end, 1, "Assets/nothing.prefab", callback: () => arrivals++));

        DuelEffectClownBullet.Play(default, end, 1);
        DuelEffectCollectCoin.Play(default, end, 1);
        stage.Run(0.5);
        // After half of their flight of 1 second, both effects must be near the middle of the way
        // from 0 to 10.
        Assert.All(stage.World.FindAll<DuelEffectShot>(), effect => Assert.InRange(effect.Transform.Position.X, 4.5f, 5.5f));
        stage.Run(0.6);
        Assert.Empty(stage.World.FindAll<DuelEffectShot>());
    }

    /// <summary>
    /// Punished players have another color, so comparing this value shows whether two clients draw
    /// the same state.
    /// </summary>
    private static Color GetAvatarColor(Player player) => player.avatarObject!.GetBelow<Model>()!.Color;

    private static UIDuelPanel? FindPanel(ParkPlayer player) => player.World.FindFirst<UIDuelPanel>();

    /// <summary>
    /// Turns on the toggle first, because confirming uses the skill that is selected at that
    /// moment. The duel panel must exist, but the choice may still be refused, which some tests
    /// rely on.
    /// </summary>
    private static void ChooseSkill(ParkPlayer player, int skillId) => player.Do(() =>
    {
        var panel = FindPanel(player)!;
        panel.allSkillItems[skillId - 1].Toggle.IsOn = true;
        panel.OnConfirmSkill();
    });

    /// <summary>
    /// Reads Instance inside Do, so that the result is the data of this player and not of another
    /// client.
    /// </summary>
    private static DuelDataManager GetDuelData(ParkPlayer player) => player.Do(() => DuelDataManager.Instance);

    /// <summary>
    /// Closes the windows that open on joining. The tests compare Window with null or with a duel
    /// window, and a leftover pop-up would spoil that.
    /// </summary>
    private static ParkPlayer JoinPark(TestPark park, string name)
    {
        var player = park.Join(name);
        player.Do(() => UIManager.Instance.ClearPopUpWindows());
        return player;
    }
}
