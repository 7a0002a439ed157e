/*
 * Drives several game clients in one simulated park through the life of a couple: invitation,
 * vows, ceremony, wishes and separation. Each test creates its own TestPark, joins players by
 * name, acts on a client through Do, Press or WalkInto, and then advances the park with Run,
 * RunUntil or Wait before it checks what the clients show. The Partners helpers and
 * InviteToCeremony bring players to the state a test starts from, so coins and conversation come
 * before an invitation. Some tests instead call the scene controller on a single client, which
 * stages a ceremony on that screen with a chosen pair and duration.
 */
using DefProto;

namespace Client.Tests.Social;

public sealed class CoupleTests
{
    /// <summary>
    /// Must cover the 1314 that the ceremony window shows as the inviter's cost.
    /// </summary>
    private const int EnoughCoins = 5000;

    [Fact]
    public void Players_become_a_couple_in_a_ceremony_that_everyone_sees()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        Partners.WaitUntilTalking(park, anna, ben);
        Partners.GiveCoins(park, anna, EnoughCoins);
        // Taken before the ceremony moves Anna, so that the end of the test can check that she is
        // put back within 0.1 of it.
        var place = anna.Self!.Transform.Position;
        InviteToCeremony(park, anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        ben.Press(ben.Window!.Object.GetBelow<ParkFacilityInviteeItemController>()!.OnClickJoin);
        park.RunUntil(() => anna.Window is UICpConfirm && ben.Window is UICpConfirm);
        // The costs are in the order Anna, Ben: the one who invites pays, and the invited partner
        // sees zero.
        Assert.Equal(["X1314", "X0"], new[] { anna, ben }.Select(player => ((UICpConfirm)player.Window!).CostText.Value));

        foreach (var player in new[] { anna, ben })
        {
            var vow = (UICpConfirm)player.Window!;
            for (var i = 0; i < 8; i++)
            {
                // Each press must replace the vow with a different one. If the same text came
                // twice in a row, the wait below would not be satisfied; eight rounds make such a
                // repeat likely to show up.
                var last = vow.ContentInput.Value;
                player.Press(vow.OnClickRandomSwear);
                park.RunUntil(() => vow.ContentInput.Value != last);
            }
            player.Press(vow.OnConfirmClick);
        }
        // The ceremony starts only after both vows are confirmed, so this wait comes after the
        // loop and not inside it.
        park.RunUntil(() => anna.Do(() => anna.Self!.IsInCpFlow));
        park.Run(0.5);
        // The expected ids are crossed: Anna's client must hold Ben's id, and Ben's client must
        // hold Anna's.
        Assert.Equal([ben.Uid, anna.Uid], new[] { anna, ben }.Select(player => player.Do(() => DataManager.Instance.CPId)));
        // Checks the couple both on Cleo's client and on their own, because each client places the
        // characters itself. The tolerance of 0.8 lets the two stand side by side around the
        // centre.
        foreach (var seen in new[] { cleo.See(anna)!, cleo.See(ben)!, anna.Self!, ben.Self! })
            Assert.InRange(Vector3.Distance(seen.Transform.Position, new Vector3(0, 0, -45.5f)), 0, 0.8f);
        Assert.True(anna.Do(() => GameManager.Instance.HasTask));
        // A player who only watches must not be asked to make a wish.
        cleo.Do(() =>
        {
            // Puts Cleo 7.5 from the centre of the ceremony (-38 against -45.5). The later check
            // for a distance of at most 2 from Anna can therefore pass only if following has
            // really moved her.
            cleo.Self!.ForceSetPosition(new Vector3(0, 0, -38));
            GameManager.Instance.FollowPlayer(anna.Uid);
        });
        park.Run(4);
        Assert.InRange(Vector3.Distance(cleo.Self!.Transform.Position, anna.Self!.Transform.Position), 0, 2);
        Assert.Null(cleo.Window);

        // Lets the ceremony run out. The checks below cover what it changed and must give back:
        // Anna's position, her task and her freedom to move.
        park.Wait(35);
        Assert.InRange(Vector3.Distance(anna.Self!.Transform.Position, place), 0, 0.1f);
        Assert.False(anna.Do(() => GameManager.Instance.HasTask));
        Assert.False(anna.Self.IsFrozen);
        Assert.Equal("anna", ((UICpSuccess)ben.Window!).Name1.Value);
        Assert.IsType<UICpSuccess>(anna.Window);

        // A partner's name is also held on the other client, so a change made by Ben has to reach
        // Anna's copy without her joining again.
        ben.Do(() => GameManager.Instance.ChangeName("小本"));
        park.RunUntil(() => anna.Do(() => DataManager.Instance.CPName) == "小本");
        Assert.Equal("小本", ben.Do(() => DataManager.Instance.nickName));

        park.CloseClient(ben);
        // The variable must be replaced because the old client is closed. The new one starts
        // without local state, so the partner's id and name it holds must have come to it on
        // joining.
        ben = park.Join("ben");
        Assert.Equal(
            (anna.Uid, "anna", true), ben.Do(() => (DataManager.Instance.CPId, DataManager.Instance.CPName, DataManager.Instance.HasCP)));

        // Each partner can end the relationship without the other's consent.
        ben.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIParkourBox));
        park.RunUntil(() => ben.Window is UIParkourSendBox);
        ben.Press(((UIParkourSendBox)ben.Window!).OnPartClick);
        ben.AnswerQuestion("分开");
        // Only Ben answered the question, yet both clients must drop the relationship.
        park.RunUntil(() => new[] { anna, ben }.All(player => !player.Do(() => DataManager.Instance.HasCP)));
        // A second request to end the relationship must not cause an error.
        anna.Do(() => GameService.Instance.DismissCouple((_, reason) => Assert.Fail(reason)));
        // Set when the callback runs, whatever its argument. Running the park until then also
        // gives the second request above time to report a failure, which would reach Assert.Fail.
        var isFree = false;
        anna.Do(() => GameService.Instance.GetCoupleDetailInfo(cleo.Uid, 0, _ => isFree = true));
        park.RunUntil(() => isFree);
    }

    [Fact]
    public void Ceremony_is_cancelled_when_the_player_leaves_instead_of_writing_a_vow()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        var resident = Partners.MeetResident(park, anna);
        Partners.GiveCoins(park, anna, EnoughCoins);
        // Calls the service directly, which skips the selection windows that InviteToCeremony goes
        // through. The resident takes the partner's role, so no second client is needed.
        anna.Do(() => GameService.Instance.InviteBecomeCouple(resident.playerData.uid, anna.Uid));
        park.RunUntil(() => anna.Window is UICpConfirm);
        // These keys must not cancel a ceremony to which both players have agreed.
        foreach (var key in (Key[])[Key.Escape, Key.Escape, Key.Enter])
        {
            // Time passes before each key so that the client can handle one before the next
            // arrives.
            park.Run(0.5);
            anna.Hand.Press(key);
        }
        park.Run(1);
        Assert.IsType<UICpConfirm>(anna.Window);
        // The flag has to agree with the window: true while the vow is being written, and false
        // again once Anna has left.
        Assert.True(anna.Do(() => ParkDataManager.Instance.CurrentInBecomeCouple));
        // Closing the window only raises a question; the ceremony is cancelled by the answer that
        // follows.
        anna.Press("close");
        anna.AnswerQuestion("离开");
        park.RunUntil(() => anna.Window is not UICpConfirm);
        Assert.False(anna.Do(() => ParkDataManager.Instance.CurrentInBecomeCouple));
        Assert.False(anna.Do(() => DataManager.Instance.HasCP));
    }

    [Theory]
    [InlineData("WishingTreeCollider")]
    [InlineData("DoubleParkourEntrance")]
    public void Friends_at_the_wishing_tree_or_the_tent_do_not_overlap(string entrance)
    {
        using var park = new TestPark();
        var friends = new[] { park.Join("anna"), park.Join("ben"), park.Join("carl") };
        foreach (var friend in friends)
        {
            // The friends enter one after another, each settled before the next arrives, so a
            // later one has to find a place beside those already there.
            friend.WalkInto(entrance);
            park.RunUntil(() => friend.Window is not null);
            park.Run(0.5);
        }
        // Covers the three possible pairs. At least 0.7 apart means that the characters do not
        // overlap, and at most 3 means that they are still gathered at the same place.
        foreach (var (first, second) in new[] { (0, 1), (0, 2), (1, 2) })
            Assert.InRange(Vector3.Distance(friends[first].Self!.Transform.Position, friends[second].Self!.Transform.Position), 0.7f, 3);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Player_is_told_when_their_future_partner_leaves_before_the_ceremony(bool disconnects)
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.WaitUntilTalking(park, anna, ben);
        Partners.GiveCoins(park, anna, EnoughCoins);
        // Ben must see the invitation even while he is reading the wishes at the tree.
        ben.WalkInto("WishingTreeCollider");
        park.RunUntil(() => ben.Window is UIWishingTree);
        InviteToCeremony(park, anna, ben);
        park.RunUntil(() => ben.Window is ParkFacilityInviteeController);
        ben.Press(ben.Window!.Object.GetBelow<ParkFacilityInviteeItemController>()!.OnClickJoin);
        park.RunUntil(() => anna.Window is UICpConfirm && ben.Window is UICpConfirm);
        // Losing the client and leaving through the window are different paths, but both must give
        // Anna the same message and close her window.
        if (disconnects) ben.Do(() => GameService.Instance.TearDown());
        else
        {
            ben.Press("close");
            ben.AnswerQuestion("离开");
        }
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben离开了"));
        // The message is for the partner left behind, so it must not appear on Ben's own screen.
        Assert.DoesNotContain(ben.World.FindAll<Text>(), text => text.Value == "ben离开了");
        park.RunUntil(() => anna.Window is null);
    }

    [Fact]
    public void Second_ceremony_lasts_its_full_time_when_the_first_was_interrupted()
    {
        using var park = new TestPark();
        var (anna, ben, cleo, dora) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"), park.Join("dora"));
        // Read from Anna's client, since the ceremonies below are started on that client alone.
        var place = anna.See(cleo)!.Transform.Position;
        // Starts a ceremony on Anna's screen only, without invitation or payment, so that the test
        // can overlap pairs and choose each duration.
        void StartCeremony(ParkPlayer one, ParkPlayer other, int milliseconds) => anna.Do(() =>
            SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.BecomeCoupleFlow(
                anna.See(one), anna.See(other), milliseconds));

        StartCeremony(cleo, ben, 3000);
        Assert.True(anna.See(cleo)!.IsInCpFlow);
        // Ben is in both pairs, so this ceremony must interrupt the first. Cleo is then no longer
        // part of one, and has to be released and returned to her place at once.
        StartCeremony(anna, ben, 6000);
        Assert.False(anna.See(cleo)!.IsInCpFlow);
        Assert.InRange(Vector3.Distance(anna.See(cleo)!.Transform.Position, place), 0, 0.5f);
        // Anna is in a ceremony of her own now, so one between two other players must not start on
        // her screen or replace hers.
        StartCeremony(cleo, dora, 1000);
        Assert.False(anna.See(cleo)!.IsInCpFlow);
        // After 4 seconds the durations of the other two ceremonies, 3000 and 1000 ms, have
        // passed. If either still had a timer that ended the current ceremony, Anna would already
        // be free here.
        park.Run(4);
        Assert.True(anna.Self!.IsInCpFlow && anna.Self.IsFrozen && anna.See(ben)!.IsInCpFlow);
        // Brings the total to 6.5 seconds, just past the 6000 ms of the second ceremony, so it
        // must now have ended for both partners.
        park.Run(2.5);
        Assert.False(anna.Self.IsInCpFlow || anna.Self.IsFrozen || anna.See(ben)!.IsInCpFlow);
    }

    [Fact]
    public void Player_who_becomes_part_of_one_couple_after_another_is_announced_only_once()
    {
        using var park = new TestPark();
        var (anna, ben, cleo, dora) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"), park.Join("dora"));
        // The second and third pairs each contain someone from an earlier pair and are not
        // expected on screen. The last pair repeats Ben too, but it includes Anna, whose client
        // receives these events, and it is expected.
        foreach (var (one, other) in new[] { (ben, cleo), (cleo, dora), (ben, dora), (ben, anna) })
        {
            anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.OnBecomeCoupleEvent(
                new() { CpUids = { one.Uid, other.Uid } }));
        }
        park.Run(0.3);
        // Keeps the names in front of " 完成" and sorts them, so the order of the announcements does
        // not matter. A repeated announcement would make the list longer and fail the test.
        Assert.Equal(
            ["ben 和 anna", "ben 和 cleo"],
            anna.ReadTexts().Where(text => text.Contains("完成CP晋级")).Select(text => text.Split(" 完成")[0]).Order());
    }

    [Fact]
    public void Ceremonies_of_two_couples_do_not_overlap_on_a_friends_screen()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        var middle = new Vector3(0, 0, -45.5f);
        // Starts Anna exactly at the centre, so the check at the end fails if she is simply left
        // where she stood.
        anna.Do(() => anna.Self!.ForceSetPosition(middle));
        park.Run(1);
        // Other players may see another ceremony here, so Anna must appear beside it.
        anna.Do(() => SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.BecomeCoupleFlow(anna.Self, anna.See(ben), 3000));
        park.Run(2);
        // Measured on Cleo's client, where no ceremony was started. The lower limit keeps Anna
        // clear of a couple in the middle, and the upper one keeps her near it.
        Assert.InRange(Vector3.Distance(cleo.See(anna)!.Transform.Position, middle), 1.6f, 4);
    }

    [Fact]
    public void Park_music_stops_while_the_player_can_hear_the_song_of_a_new_couple()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        // Without this check, the later ones could pass merely because the music had not started.
        Assert.True(IsParkMusicPlaying());
        anna.Do(() =>
        {
            anna.Self!.ForceSetPosition(new Vector3(3, 0, -38));
            SceneMan.Instance.GetCurrentSceneController<SceneParkController>()!.BecomeCoupleFlow(anna.See(cleo), anna.See(ben), 3000);
        });
        park.Run(1);
        Assert.False(IsParkMusicPlaying());
        // Minimising and restoring the window must not restart the park's music.
        foreach (var isAway in new[] { true, false }) anna.Do(() => anna.World.NotifyPause(isAway));
        Assert.False(IsParkMusicPlaying());
        // Moves Anna far from the ceremony while it is still on: about 2 of its 3 seconds have
        // passed at the next check. The music must therefore return because of the distance, not
        // because the ceremony ended.
        anna.Do(() => anna.Self!.ForceSetPosition(new Vector3(0, 0, 20)));
        park.Run(1);
        Assert.True(IsParkMusicPlaying());

        bool IsParkMusicPlaying() => anna.Do(() => GameManager.Instance.music!.IsPlaying);
    }

    [Fact]
    public void Couple_makes_a_wish_that_everyone_can_read()
    {
        using var park = new TestPark(residents: 1);
        var (anna, cleo) = (park.Join("anna"), park.Join("cleo"));
        var resident = Partners.MeetResident(park, anna);
        Partners.MarryResident(park, anna, resident);
        // Read after the marriage, so that its cost does not disturb the later check that the
        // first wish took no gold.
        var gold = anna.Do(() => DataManager.Instance.goldCoin);

        // The player's partner, a resident, follows them to the wishing tree.
        anna.Do(() => anna.Self!.GoToPosition(new Vector3(0, 0, -38), null));
        park.Run(20);
        anna.WalkInto("WishingTreeCollider");
        park.RunUntil(() => anna.Window is UIWishingTree);
        var tree = (UIWishingTree)anna.Window!;
        Assert.Equal("免费", tree.CostText.Value);
        Assert.True(anna.Self!.IsFrozen);
        // The resident walks there separately, so the wish has to wait until both partners are in
        // the group at the tree.
        park.RunUntil(() => anna.Do(() => ParkDataManager.Instance.GetVoiceRoomPlayersId().Contains(resident.playerData.uid)));
        anna.Press(tree.OnClickWishing);
        park.RunUntil(() => anna.Window is UITakeWishing);
        var wish = (UITakeWishing)anna.Window!;
        // Confirms before the test has entered a wish. The button must stay active, which shows
        // that nothing was submitted and that Anna can try again.
        anna.Press(wish.OnConfirmClick);
        park.Run(0.5);
        Assert.True(wish.BtnGo.Object.IsActive);
        anna.Do(() => wish.ContentInput.Value = "看海");
        anna.Press(wish.OnConfirmClick);
        park.RunUntil(() => anna.Window is not UITakeWishing);
        // One wish shows two effects, and they must appear on the client of a player who only
        // watches. They have to be gone after the 2.5 and 0.7 seconds that follow.
        park.RunUntil(() => cleo.Do(() => cleo.World.FindAll<WishingEffect>().Count) == 2);
        park.Run(2.5);
        // The camera must follow the wish as it flies up.
        var (wishPlace, height) = anna.Do(() => (
            anna.World.Visuals.MainCamera!.ToScreen(anna.World.FindAll<WishingEffect>()[0].Transform.Position),
            anna.World.Surface.Height));
        // Dividing by the height makes the limits independent of the window's size: on a surface
        // 1000 high, the wish must be between 500 and 950.
        Assert.InRange(wishPlace.Y / height, 0.5f, 0.95f);
        park.Run(0.7);
        Assert.Empty(cleo.Do(() => cleo.World.FindAll<WishingEffect>()));
        Assert.Equal(gold, anna.Do(() => DataManager.Instance.goldCoin));
        // The free wish is used up, so the next one has a price although the couple is the same.
        Assert.Equal(52, anna.Do(() => ParkDataManager.Instance.GetCurrentTakeWishingPrice()));

        cleo.WalkInto("WishingTreeCollider");
        // The wish was made by two partners but must be listed once.
        park.RunUntil(() => cleo.Window is UIWishingTree list && cleo.Do(list.GetItemCount) == 1);
        anna.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UIWishingTree));
        park.RunUntil(() => anna.Window?.Object.GetBelow<UIWishingTreeItem>() is not null);
        // Both clients list the same wish, but only the one that belongs to the couple may mark it
        // as its own.
        Assert.Equal(
            (true, false), (anna.Window!.Object.GetBelow<UIWishingTreeItem>()!.SlefItemBgGo.IsActive,
                cleo.Window!.Object.GetBelow<UIWishingTreeItem>()!.SlefItemBgGo.IsActive));
        cleo.Press(cleo.Window!.Object.GetBelow<UIWishingTreeItem>()!.OnClick);
        park.RunUntil(() => cleo.Do(() => cleo.World.FindFirst<UIWishingTreeItemDetail>()?.Content1.Value) == "看海");
        cleo.Press(cleo.World.FindFirst<UIWishingTreeItemDetail>()!.OnClickFirst);
        park.RunUntil(() => cleo.Window is UIPlayerInfo && cleo.ReadTexts().Contains("拉黑"));
        cleo.Press("拉黑");
        cleo.AnswerQuestion("拉黑");
        // Blocking a player reached through the wish must also close its details and remove it
        // from the list that is already open.
        park.RunUntil(() => cleo.World.FindFirst<UIWishingTreeItemDetail>() is null
            && cleo.Window is UIWishingTree list && cleo.Do(list.GetItemCount) == 0);
    }

    [Fact]
    public void First_wish_of_every_couple_is_free()
    {
        using var park = new TestPark(residents: 1);
        var anna = park.Join("anna");
        // The second round shows that the free wish belongs to the relationship and not to the
        // player: after a separation the price must start at 0 again.
        for (var couple = 0; couple < 2; couple++)
        {
            var resident = Partners.MeetResident(park, anna);
            Partners.MarryResident(park, anna, resident);
            // Two wishes for each couple, the first free and the second for 52. The price is
            // checked before the wish and the gold actually taken after it.
            foreach (var price in (int[])[0, 52])
            {
                Assert.Equal(price, anna.Do(() => ParkDataManager.Instance.GetCurrentTakeWishingPrice()));
                var gold = anna.Do(() => DataManager.Instance.goldCoin);
                anna.Do(() => GameService.Instance.InviteCpTakeWishing(resident.playerData.uid));
                park.RunUntil(() => anna.Window is UITakeWishing);
                var wish = (UITakeWishing)anna.Window!;
                anna.Do(() => wish.ContentInput.Value = "看海");
                anna.Press(wish.OnConfirmClick);
                park.RunUntil(() => anna.Window is null);
                park.Run(1);
                // Gold is unsigned, so the price is cast before the subtraction; C# does not
                // subtract an int variable from a ulong.
                Assert.Equal(gold - (ulong)price, anna.Do(() => DataManager.Instance.goldCoin));
            }
            anna.Do(() => GameService.Instance.DismissCouple((_, _) => { }));
            // The next round must not begin until the separation has reached the client, or Anna
            // would still count as having a partner.
            park.RunUntil(() => !anna.Do(() => DataManager.Instance.HasCP));
        }
    }

    [Fact]
    public void Player_is_told_when_their_partner_loses_the_connection_while_making_a_wish()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeCouple(park, anna, ben);
        anna.Do(() => GameService.Instance.InviteCpTakeWishing(ben.Uid));
        park.RunUntil(() => anna.Window is UITakeWishing && ben.Window is UITakeWishing);
        var (annasWindow, bensWindow) = ((UITakeWishing)anna.Window!, (UITakeWishing)ben.Window!);
        anna.Do(() => annasWindow.ContentInput.Value = "看海");
        anna.Press(annasWindow.OnConfirmClick);
        park.Run(0.5);
        // Only the partner who has confirmed is shown as waiting; Ben is still writing.
        Assert.Equal((true, false), (annasWindow.WaitTextGo.IsActive, bensWindow.WaitTextGo.IsActive));
        // The interruption is longer than the wait after it, 25 against 12, so the message is
        // looked for while Ben is still away.
        ben.Connection!.Interrupt(25);
        park.Wait(12);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "ben的网络断了，等TA回来……"));
    }

    [Fact]
    public void No_cancellation_is_shown_when_two_players_accept_each_others_invitations()
    {
        using var park = new TestPark();
        var players = new[] { park.Join("anna"), park.Join("ben") };
        Partners.WaitUntilTalking(park, players[0], players[1]);
        // Each player also sends an invitation, so both need the coins and not just one.
        foreach (var player in players) Partners.GiveCoins(park, player, EnoughCoins);
        InviteToCeremony(park, players[0], players[1]);
        InviteToCeremony(park, players[1], players[0]);
        // Both invitations must be open before either is accepted, otherwise they would not cross.
        park.RunUntil(() => players.All(player => player.Window is ParkFacilityInviteeController));
        foreach (var player in players) player.Do(player.Window!.Object.GetBelow<ParkFacilityInviteeItemController>()!.OnClickJoin);
        park.RunUntil(() => players.All(player => player.Window is UICpConfirm));
        // Leaves time for a late message about the invitation that is no longer needed, which must
        // not be shown as cancelled.
        park.Run(0.5);
        Assert.DoesNotContain(players.SelectMany(player => player.World.FindAll<Text>()), text => text.Value == "对方已取消邀请");
    }

    [Fact]
    public void Player_who_has_just_found_another_partner_is_not_invited_to_a_ceremony()
    {
        using var park = new TestPark();
        var (anna, ben, cleo) = (park.Join("anna"), park.Join("ben"), park.Join("cleo"));
        Partners.WaitUntilTalking(park, anna, ben);
        Partners.GiveCoins(park, anna, EnoughCoins);
        // Leaves the window open and the invitation unsent, so that Ben can find a partner between
        // Anna's choice and her pressing send.
        InviteToCeremony(park, anna, ben, sendInvitation: false);
        Partners.MakeCouple(park, ben, cleo);
        anna.Press(((UICpInvite)anna.Window!).OnClickSend);
        park.RunUntil(() => anna.World.FindAll<Text>().Any(text => text.Value == "你们当中有人已经有CP啦"));
        // The refusal must come before anything reaches Ben, who would otherwise have an
        // invitation window open.
        Assert.Null(ben.Window);
    }

    [Fact]
    public void Player_is_told_after_a_game_that_their_partner_has_ended_the_relationship()
    {
        using var park = new TestPark();
        var (anna, ben) = (park.Join("anna"), park.Join("ben"));
        Partners.MakeCouple(park, anna, ben);
        park.Play(SubGameType.BridgeRace, ben);
        anna.Do(() => GameService.Instance.DismissCouple((_, reason) => Assert.Fail(reason)));
        park.Run(1);
        // The news must not interrupt the game. It is held back until Ben returns to the park,
        // where the next wait expects it.
        Assert.Null(ben.Window);
        ben.Do(SubGameNavigation.ReturnToPark);
        park.RunUntil(() => ben.Window is UIPushMsgBox box && box.msg.Value.StartsWith("anna和你分开了", StringComparison.Ordinal));
    }

    /// <summary>Makes a player choose a partner, and invite them to a ceremony.</summary>
    /// <param name="sendInvitation">Whether to send the invitation instead of leaving its window open.</param>
    private static void InviteToCeremony(TestPark park, ParkPlayer inviter, ParkPlayer invitee, bool sendInvitation = true)
    {
        inviter.Do(() => UIManager.Instance.OpenPopWindow(UIDef.UICpSelect));
        park.RunUntil(() => inviter.Window is UICpSelect);
        inviter.Press(((UICpSelect)inviter.Window!).OnClickSelect);
        park.RunUntil(() => inviter.Window is UIFriendListController);
        var list = (UIFriendListController)inviter.Window!;
        // Finds the friend by the start of the displayed text, with the nickname read from the
        // invitee's own client. Names used in one test must not begin with one another: "ben"
        // would also match "benny". First throws if no friend matches.
        inviter.Do(
            () =>
                list.Object.GetAllBelow<UIFriendItem>().First(
                    item => item.nameText.Value.StartsWith(
                        invitee.Do(() => DataManager.Instance.nickName), StringComparison.Ordinal)).toggle.IsOn = true);
        inviter.Press(list.OnClickEnsure);
        park.RunUntil(() => inviter.Window is UICpInvite);
        if (sendInvitation) inviter.Press(((UICpInvite)inviter.Window!).OnClickSend);
    }
}
