using DefProto;
using Couple = DefProto.Player.Types.Couple;
using State = DefProto.WishTree.Types.State;

namespace Server.Tests;

public sealed class WishTests : IDisposable
{
    private const int Tree = 14001;

    private readonly string folder = Directory.CreateTempSubdirectory("park-").FullName;

    public void Dispose() => Directory.Delete(folder, true);

    [Fact]
    public void Wishes_outlast_the_server_and_only_the_first_is_free()
    {
        using (var test = new TestServer(folder))
        {
            var (first, second, state) = Bring(test);
            Assert.Equal("OBE-019", first.Refused<SCFacilityAction>("room.facility.action", Write("去死")));
            first.Ask<SCFacilityAction>("room.facility.action", Write("一"));
            second.Ask<SCFacilityAction>("room.facility.action", Write("二"));
            test.Run(0.1);
            Assert.Equal([State.WtsWrite, State.WtsFinish], state.Select(push => push.WishTree.State));
        }
        using (var test = new TestServer(folder))
        {
            var (first, second, _) = Bring(test);
            var wish = Assert.Single(first.Ask<SCWishTreeList>("game.wishtree.list", new CSWishTreeList()).SimpleEntries);
            Assert.All(wish.PlayerData, one => Assert.Equal("", one.Content));
            var words = first.Ask<SCWishTreeContent>(
                "game.wishtree.content", new CSWishTreeContent { Id = wish.Id }).Entry.PlayerData.Select(one => one.Content);
            Assert.Equal(["一", "二"], words);

            var account = test.Park.Players.Single(player => player.Account.Name == "阿星").Account;
            var gold = account.Gold;
            second.Ask<SCFacilityAction>("room.facility.action", Write("三"));
            first.Ask<SCFacilityAction>("room.facility.action", Write("四"));
            Assert.Equal(gold - 52, account.Gold);
        }
    }

    [Fact]
    public void Wish_of_a_quiet_couple_stays_when_busy_couples_fill_the_tree()
    {
        using var test = new TestServer(folder);
        var all = new SCWishTreeList();
        for (var id = 1; id <= 1500; id++)
        {
            // The first wish belongs to the quiet couple, and all others to 16 busy couples.
            var uid = id == 1 ? 1 : 10 + id % 16;
            all.SimpleEntries.Add(new WishTree.Types.Entry
            {
                Id = id, PlayerData = { new WishTree.Types.PlayerData { Id = uid }, new WishTree.Types.PlayerData { Id = uid + 100 } }
            });
        }
        test.Park.Invoke(() => test.Park.Accounts.Save(AccountStore.Park, "wishes", all));
        var (first, second, _) = Bring(test);
        first.Ask<SCFacilityAction>("room.facility.action", Write("一"));
        second.Ask<SCFacilityAction>("room.facility.action", Write("二"));

        var shown = first.Ask<SCWishTreeList>("game.wishtree.list", new CSWishTreeList()).SimpleEntries.Select(wish => wish.Id).ToList();
        Assert.Equal((300, 1501, 1500, 1), (shown.Count, shown[0], shown[1], shown[^1]));
        var kept = test.Park.Accounts.Load<SCWishTreeList>(AccountStore.Park, "wishes")!.SimpleEntries.Select(wish => wish.Id).ToList();
        Assert.Equal((1000, 1, 1501), (kept.Count, kept[0], kept[^1]));
    }

    [Fact]
    public void Whoever_leaves_ends_the_wish_for_both()
    {
        using var test = new TestServer(folder);
        var (first, second, state) = Bring(test);
        Assert.Equal(
            "OBE-311",
            second.Refused<SCFacilityStart>(
                "room.facility.start", new CSFacilityStart { Type = FacilityType.Tbench, Id = 7001, MaxSlotsCount = 2 }));
        second.Ask<SCFacilityExit>("room.facility.exit", new CSFacilityExit { Type = FacilityType.TwishTree, Id = Tree });
        test.Run(0.1);
        Assert.Equal(State.WtsExit, state[^1].WishTree.State);
        Assert.NotEqual("", first.Refused<SCFacilityAction>("room.facility.action", Write("一")));
        Assert.Empty(first.Ask<SCWishTreeList>("game.wishtree.list", new CSWishTreeList()).SimpleEntries);
    }

    [Fact]
    public void Nobody_is_taken_along_but_the_partner()
    {
        using var test = new TestServer(folder);
        var (first, second) = (test.Connect(), test.Connect());
        first.Enter("阿星");
        var other = second.Enter("小屿").User.Uid;
        first.Join();
        second.Join();
        Assert.Equal("OBE-501", first.Refused<SCFacilityStart>("room.facility.start", Start(other)));
    }

    /// <summary>Connects a couple who have just started to write a wish together.</summary>
    private static (TestPlayer First, TestPlayer Second, List<SCFacilityStatePush> State) Bring(TestServer test)
    {
        var (first, second) = (test.Connect(), test.Connect());
        var (uid, other) = (first.Enter("阿星").User.Uid, second.Enter("小屿").User.Uid);
        test.Park.Invoke(() =>
        {
            test.Park.Accounts.Save(uid, "couple", new Couple { Uid = other });
            test.Park.Accounts.Save(other, "couple", new Couple { Uid = uid });
        });
        first.Join();
        second.Join();
        test.Run(0.1);
        var state = second.Hear<SCFacilityStatePush>("room.facility.state_push");
        first.Ask<SCFacilityStart>("room.facility.start", Start(other));
        test.Run(0.1);
        return (first, second, state);
    }

    private static CSFacilityStart Start(long partner) => new() { Type = FacilityType.TwishTree, Id = Tree, InviteUid = partner };

    private static CSFacilityAction Write(string words) =>
        new() { Type = FacilityType.TwishTree, Id = Tree, WishTree = new CSFacilityAction.Types.WishTreeAction { Content = words } };
}
