/*
 * Checks the wishes that couples write at a tree: their price, how they outlast a restart, which
 * of them are kept and shown when there are many, and who may start or read them. StartWish logs
 * two players in, stores each as the partner of the other and starts a wish; the tests then send
 * one action for each partner. The tests of the limits store a long list directly under the park's
 * own account instead of writing the wishes one by one. Every server works on the folder of its
 * test instance, and is disposed before Dispose deletes that folder.
 */
using DefProto;
using Couple = DefProto.Player.Types.Couple;
using State = DefProto.WishTree.Types.State;

namespace Server.Tests;

public sealed class WishTests : IDisposable
{
    private const int TreeId = 14001;

    /// <summary>
    /// xUnit creates a new instance for each test case, so no case finds the wishes of another one.
    /// </summary>
    private readonly string folder = Directory.CreateTempSubdirectory("park-").FullName;

    public void Dispose() => Directory.Delete(folder, true);

    [Fact]
    public void Wishes_survive_a_restart_and_only_the_first_one_is_free()
    {
        // The block ends the first server before the second one opens the same folder, so what the
        // second one knows has come from there.
        using (var test = new TestServer(folder))
        {
            var (first, second, state) = StartWish(test);
            // The refused text does not end the wish: the same player sends another one next, and
            // it is accepted.
            Assert.Equal("OBE-019", first.GetRequestError<SCFacilityAction>("room.facility.action", CreateWishRequest("去死")));
            first.SendRequest<SCFacilityAction>("room.facility.action", CreateWishRequest("一"));
            second.SendRequest<SCFacilityAction>("room.facility.action", CreateWishRequest("二"));
            test.Run(0.1);
            // Recording began before the wish was started, so these two are all the states pushed
            // to the second player, and the refused text has added none.
            Assert.Equal([State.WtsWrite, State.WtsFinish], state.Select(push => push.WishTree.State));
        }
        using (var test = new TestServer(folder))
        {
            var (first, second, _) = StartWish(test);
            var wish = Assert.Single(first.SendRequest<SCWishTreeList>("game.wishtree.list", new CSWishTreeList()).SimpleEntries);
            // The list leaves the texts empty; they have to be requested with the id of the wish,
            // as below.
            Assert.All(wish.PlayerData, one => Assert.Equal("", one.Content));
            var words = first.SendRequest<SCWishTreeContent>(
                "game.wishtree.content", new CSWishTreeContent { Id = wish.Id }).Entry.PlayerData.Select(one => one.Content);
            Assert.Equal(["一", "二"], words);

            var account = test.Park.Players.Single(player => player.Account.Name == "阿星").Account;
            // Read after StartWish, so the 52 must be taken while the partners write. The wish
            // from before the restart counts as the first one.
            var gold = account.Gold;
            second.SendRequest<SCFacilityAction>("room.facility.action", CreateWishRequest("三"));
            first.SendRequest<SCFacilityAction>("room.facility.action", CreateWishRequest("四"));
            Assert.Equal(gold - 52, account.Gold);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Couple_keeps_their_only_wish_when_other_couples_fill_the_tree(bool changePartners)
    {
        using var test = new TestServer(folder);
        var all = new SCWishTreeList();
        for (var id = 1; id <= 1500; id++)
        {
            // One couple has made only the first wish. All other wishes belong to 16 other players and their partners.
            var uid = id == 1 ? 1 : 10 + id % 16;
            // With the same partners, 16 couples have about 94 wishes each. With changing ones, id
            // 17 belongs to 11 and 217, and the 1499 wishes are spread over 720 couples with two
            // or three each, so a limit for each couple alone would hardly help wish 1.
            var partnerUid = changePartners && id > 1 ? 200 + id % 45 : uid + 100;
            all.SimpleEntries.Add(new WishTree.Types.Entry
            {
                Id = id, PlayerData = { new WishTree.Types.PlayerData { Id = uid }, new WishTree.Types.PlayerData { Id = partnerUid } }
            });
        }
        test.Park.Invoke(() => test.Park.Accounts.Save(AccountStore.ParkUid, "wishes", all));
        var (first, second, _) = StartWish(test);
        first.SendRequest<SCFacilityAction>("room.facility.action", CreateWishRequest("一"));
        second.SendRequest<SCFacilityAction>("room.facility.action", CreateWishRequest("二"));

        var shown = first.SendRequest<SCWishTreeList>("game.wishtree.list", new CSWishTreeList()).SimpleEntries.Select(wish => wish.Id)
            .ToList();
        // The newest wishes come first. Of 1501, only 300 are shown, and the last place goes to
        // wish 1 although 1201 others, all newer, are left out.
        Assert.Equal((300, 1501, 1500, 1), (shown.Count, shown[0], shown[1], shown[^1]));
        var kept = test.Park.Accounts.Load<SCWishTreeList>(AccountStore.ParkUid, "wishes")!.SimpleEntries.Select(wish => wish.Id).ToList();
        // The stored list runs from old to new and is cut to 1000 when the new wish is added: 501
        // wishes go, but not the oldest.
        Assert.Equal((1000, 1, 1501), (kept.Count, kept[0], kept[^1]));
    }

    /// <summary>Guests could use a new account for each wish.</summary>
    [Fact]
    public void Owner_keeps_their_wish_when_strangers_fill_the_tree()
    {
        using var test = new TestServer(folder);
        var owner = LogInAsOwner(test);
        var all = new SCWishTreeList();
        // Single works because only the owner has logged in so far. Wish 1 is theirs, and each of
        // the others has a different stranger as its only writer, from 10002 to 11500.
        for (var id = 1; id <= 1500; id++)
            all.SimpleEntries.Add(new WishTree.Types.Entry
            {
                Id = id, PlayerData = { new WishTree.Types.PlayerData { Id = id == 1 ? test.Park.Players.Single().Uid : 10_000 + id } }
            });
        test.Park.Invoke(() => test.Park.Accounts.Save(AccountStore.ParkUid, "wishes", all));
        var shown = ListWishIds();
        Assert.Equal((300, 1500, 1), (shown.Count, shown[0], shown[^1]));
        // The first round hides the wishes of strangers. The second one sets the value back to
        // false, and still only the wish of the owner is listed.
        foreach (var admitsOnlyFriends in new[] { true, false })
        {
            test.Park.Invoke(() => test.Park.Get<Admission>().AdmitsOnlyFriends = admitsOnlyFriends);
            Assert.Equal([1], ListWishIds());
        }

        List<long> ListWishIds() =>
            [.. owner.SendRequest<SCWishTreeList>("game.wishtree.list", new CSWishTreeList()).SimpleEntries.Select(wish => wish.Id)];
    }

    [Fact]
    public void Wishes_and_name_of_a_player_are_hidden_from_those_who_block_them_and_from_all_when_the_owner_does()
    {
        using var test = new TestServer(folder);
        var owner = LogInAsOwner(test);
        var (first, second, _) = StartWish(test);
        first.SendRequest<SCFacilityAction>("room.facility.action", CreateWishRequest("一"));
        second.SendRequest<SCFacilityAction>("room.facility.action", CreateWishRequest("二"));
        var uid = test.Park.Players.Single(player => player.Account.Name == "阿星").Uid;
        second.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
        // The second player no longer sees even the wish they wrote together with the blocked
        // partner, while the owner, who has blocked nobody yet, does.
        Assert.Equal((0, 1), (CountWishes(second), CountWishes(owner)));
        Assert.Equal("阿星", FindPartnerName());
        owner.SendRequest<SCBlockUser>("game.user.block", new CSBlockUser { PlayerUid = uid });
        // Once the owner blocks the player, the wish is gone from the owner's list too, and the
        // partner of 小屿 is shown under a substitute name.
        Assert.Equal((0, "秘密"), (CountWishes(owner), FindPartnerName()));

        // Asks for the partner of 小屿, who is the blocked player, so the answer holds that player's
        // name.
        string FindPartnerName() => owner.SendRequest<SCPlayerCoupleInfo>(
            "room.couple.info", new CSPlayerCoupleInfo { Uid = test.Park.Players.Single(player => player.Name == "小屿").Uid }).PlayerCouple.NickName;

        static int CountWishes(TestPlayer reader) =>
            reader.SendRequest<SCWishTreeList>("game.wishtree.list", new CSWishTreeList()).SimpleEntries.Count;
    }

    [Fact]
    public void Wish_ends_for_both_partners_when_one_of_them_leaves()
    {
        using var test = new TestServer(folder);
        var (first, second, state) = StartWish(test);
        // Shows that the second player is bound to the wish: until they leave it, they cannot
        // start anything at a bench.
        Assert.Equal(
            "OBE-311",
            second.GetRequestError<SCFacilityStart>(
                "room.facility.start", new CSFacilityStart { Type = FacilityType.Tbench, Id = 7001, MaxSlotsCount = 2 }));
        second.SendRequest<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = FacilityType.TwishTree, Id = TreeId });
        test.Run(0.1);
        // The list belongs to the second player, so even the one who leaves is told of the end.
        Assert.Equal(State.WtsExit, state[^1].WishTree.State);
        Assert.NotEqual("", first.GetRequestError<SCFacilityAction>("room.facility.action", CreateWishRequest("一")));
        // A wish that was started but not finished leaves no entry behind.
        Assert.Empty(first.SendRequest<SCWishTreeList>("game.wishtree.list", new CSWishTreeList()).SimpleEntries);
    }

    [Fact]
    public void Player_can_make_a_wish_only_with_their_partner()
    {
        using var test = new TestServer(folder);
        var (first, second) = (test.Connect(), test.Connect());
        first.LogIn("阿星");
        var other = second.LogIn("小屿").User.Uid;
        first.JoinScene();
        second.JoinScene();
        // Both players are logged in and have joined a scene as in StartWish; only the stored
        // couple is missing, so that is what the error is about.
        Assert.Equal("OBE-501", first.GetRequestError<SCFacilityStart>("room.facility.start", CreateStartWishRequest(other)));
    }

    /// <summary>Connects a couple who have just started to write a wish together.</summary>
    private static (TestPlayer First, TestPlayer Second, List<SCFacilityStatePush> State) StartWish(TestServer test)
    {
        var (first, second) = (test.Connect(), test.Connect());
        var (uid, other) = (first.LogIn("阿星").User.Uid, second.LogIn("小屿").User.Uid);
        // Stored in both directions, and before the start of the wish, which is refused for
        // players who are not a couple.
        test.Park.Invoke(() =>
        {
            test.Park.Accounts.Save(uid, "couple", new Couple { Uid = other });
            test.Park.Accounts.Save(other, "couple", new Couple { Uid = uid });
        });
        first.JoinScene();
        second.JoinScene();
        test.Run(0.1);
        // The second player, who is invited, records the states. This has to come before the
        // start, or the first pushes could be missed.
        var state = second.RecordPushes<SCFacilityStatePush>("room.facility.state_push");
        first.SendRequest<SCFacilityStart>("room.facility.start", CreateStartWishRequest(other));
        test.Run(0.1);
        return (first, second, state);
    }

    private static TestPlayer LogInAsOwner(TestServer test)
    {
        // The owner has to be identified first, since the login below takes its password from
        // ParkOwner.
        test.Park.Invoke(() => test.Park.Get<ParkOwner>().IdentifyOwner(new Login("主人", "secret"), new Login("1", "secret")));
        var owner = test.Connect();
        owner.LogIn("主人", test.Park.Get<ParkOwner>().OwnerPassword);
        return owner;
    }

    private static CSFacilityStart CreateStartWishRequest(long partnerUid) =>
        new() { Type = FacilityType.TwishTree, Id = TreeId, InviteUid = partnerUid };

    private static CSFacilityAction CreateWishRequest(string text) =>
        new() { Type = FacilityType.TwishTree, Id = TreeId, WishTree = new CSFacilityAction.Types.WishTreeAction { Content = text } };
}
