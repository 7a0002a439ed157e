using DefProto;

namespace Server;

/// <summary>The apple trees in the woods. Players shake them to get apples and worms, which they can give to each other.</summary>
public sealed class Orchard(ParkServer server) : Feature(server)
{
    private const string SceneType = "main";
    private const string SaveKind = "apples";
    private const int TreeCount = 14;
    private const int MaxApples = 3;
    private const int Apple = 1;
    private const int Worm = 2;
    private const double WormProbability = 0.25;

    /// <summary>Probability that a resident finds a worm instead of an apple.</summary>
    private const double ResidentWormProbability = 0.05;

    private static readonly TimeSpan GrowTime = TimeSpan.FromSeconds(20);

    /// <summary>Maximum distance at which a player can shake a tree, in units. It's generous, because of network delays.</summary>
    private const float Reach = 6;
    private static readonly Refusal NoTree = new("OBE-063", "there is no such tree");
    private static readonly Refusal NoApple = new("OBE-064", "the tree has no apple");
    private static readonly Refusal NoneLeft = new("OBE-033", "the player holds none of these");
    private static readonly Refusal HandsFull = new("OBE-119", "活动比赛中只能携带一个");
    private static readonly Refusal NotHere = new("OBE-103", "player is not in scene");
    private static readonly Refusal TooFar = new("OBE-313", "the player is too far away");

    /// <summary>Uids of players whose own apples and worms are stored in their account until the contest is over.</summary>
    private readonly HashSet<long> playersWithStoredItems = [];

    /// <summary>Limits how fast a player can pick apples, so that there are some left for others.</summary>
    private readonly RateLimit<long> pickLimit = new(server.Clock, TimeSpan.FromSeconds(3), atOnce: 10);

    /// <summary>Shakes a tree. An apple falls down, or sometimes a worm.</summary>
    [Route("room.player.action")]
    public Answer<SCScenePlayerAction> ShakeTree(Player player, Scene scene, CSScenePlayerAction request)
    {
        if (scene.Get<Grove>().Trees.Find(tree => tree.Id == request.TargetUid) is not { } tree) return NoTree;
        if (Vector3.Distance(player.Position, Woods.Trees[tree.Id - 1]) > Reach) return TooFar;
        if (tree.AppleCount == 0) return NoApple;
        if (Server.Get<Contests>().Playing is not null && !CanPickInContest(player)) return HandsFull;
        if (!pickLimit.TryUse(player.Uid)) return NoApple;
        tree.AppleCount--;
        if (tree.NextAppleTime == 0) GrowApple(scene, tree);
        var kind = Server.Random.NextDouble() < (player is Resident ? ResidentWormProbability : WormProbability) ? Worm : Apple;
        AddItems(player, kind, 1);
        PushTreeEvent(
            scene, tree,
            new Event { TypeId = Event.Types.EventType.Tree, FromUid = player.Uid, Item = new Item { TypeId = kind, Amount = 1 } });
        return new SCScenePlayerAction { State = player.State, Item = player.Item };
    }

    /// <summary>Gives apples to another player, or sends worms that eat the other player's apples.</summary>
    [Route("room.player.gift")]
    public Answer<SCScenePlayerGift> GiveItem(Player player, Scene scene, CSScenePlayerGift request)
    {
        if (Server.Get<AppleContest>().PutItemIntoBasket(player, scene, request) is { } answer) return answer;
        if (scene.Find(request.TargetUid) is not { } target || target == player) return NotHere;
        if (Server.Get<Goods>().CheckCanGive(player, target.Uid) is { } refusal) return refusal;
        if (Server.Get<Stages>().TryGiveFreeGift(player, scene, target, request.TypeId))
            return new SCScenePlayerGift { State = player.State, Item = player.Item };
        var held = request.TypeId switch { Apple => player.Item.AppleNum, Worm => player.Item.BugNum, _ => 0 };
        if (request.Amount < 1 || request.Amount > held) return NoneLeft;
        var eaten = request.TypeId == Worm ? Math.Min(request.Amount, target.Item.AppleNum) : 0;
        if (request.TypeId == Worm && eaten == 0) return NoApple;
        AddItems(player, request.TypeId, -request.Amount);
        AddItems(target, Apple, request.TypeId == Worm ? -eaten : request.Amount);
        scene.AddEvent(new Event
        {
            TypeId = Event.Types.EventType.Gift,
            FromUid = player.Uid,
            TargetUid = target.Uid,
            Item = new Item { TypeId = request.TypeId, Amount = request.Amount },
            Param1 = eaten,
        });
        return new SCScenePlayerGift { State = player.State, Item = player.Item };
    }

    internal bool HasApple(Scene scene, int treeId) => scene.Get<Grove>().Trees.Exists(tree => tree.Id == treeId && tree.AppleCount > 0);

    public override void OnLogin(Player player)
    {
        if (!playersWithStoredItems.Contains(player.Uid)) LoadItems(player);
    }

    public override void OnLogout(Player player)
    {
        if (player is not Resident && !playersWithStoredItems.Contains(player.Uid)) Server.Accounts.Save(player.Uid, SaveKind, player.Item);
    }

    /// <summary>Stores the players' apples and worms in their accounts before a contest.</summary>
    internal void StoreItems(IEnumerable<Player> players)
    {
        // Skip players who return during a contest, because their own items are already stored.
        foreach (var player in players.Where(player => !playersWithStoredItems.Contains(player.Uid)))
        {
            OnLogout(player);
            playersWithStoredItems.Add(player.Uid);
            SetItems(player, new PlayerItem());
        }
    }

    /// <summary>
    /// Gives players back the apples and worms that they had before the contest. What they picked during the contest is lost.
    /// </summary>
    internal void ReturnStoredItems()
    {
        foreach (var uid in playersWithStoredItems)
            if (Server.Get<PlayerInteractions>().FindPlayerOrResident(uid) is { } player) LoadItems(player);
        playersWithStoredItems.Clear();
    }

    public override void OnOpened(Scene scene)
    {
        if (scene.Type == SceneType)
            scene.Get<Grove>().Trees.AddRange(Enumerable.Range(1, TreeCount).Select(id => new Tree(id, MaxApples)));
    }

    public override void AddDetails(Scene scene, SCRoomSceneJoin join)
    {
        var detail = join.SceneDetail.Clone();
        detail.Objs.Add(scene.Get<Grove>().Trees.Select(tree => new DefProto.SceneObject
        {
            Uid = tree.Id,
            Tree = new SceneTree { AppleNum = tree.AppleCount, ProductTime = tree.NextAppleTime, AppleMaxNum = MaxApples },
        }));
        join.SceneDetail = detail;
    }

    private void LoadItems(Player player) => SetItems(player, Server.Accounts.Load<PlayerItem>(player.Uid, SaveKind) ?? new PlayerItem());

    private static void SetItems(Player player, PlayerItem items)
    {
        (player.Item.AppleNum, player.Item.BugNum) = (items.AppleNum, items.BugNum);
        player.Scene?.MarkMoved(player);
    }

    private static void AddItems(Player player, int kind, int amount)
    {
        if (kind == Apple) player.Item.AppleNum += amount;
        else player.Item.BugNum += amount;
        player.Scene?.MarkMoved(player);
    }

    /// <summary>Returns whether a player may pick an apple during a contest. Only team members who aren't carrying anything may.</summary>
    private bool CanPickInContest(Player player) =>
        player.Item.AppleNum + player.Item.BugNum == 0 && Server.Get<Contests>().FindTeam(player) is not null;

    private static void PushTreeEvent(Scene scene, Tree tree, Event treeEvent)
    {
        (treeEvent.TargetUid, treeEvent.CurAppleNum, treeEvent.ProductAppleTime) = (tree.Id, tree.AppleCount, tree.NextAppleTime);
        scene.AddEvent(treeEvent);
    }

    private void GrowApple(Scene scene, Tree tree)
    {
        tree.NextAppleTime = Server.Clock.Milliseconds + (long)GrowTime.TotalMilliseconds;
        Server.Clock.RunAfter(GrowTime, () =>
        {
            tree.AppleCount++;
            tree.NextAppleTime = 0;
            if (tree.AppleCount < MaxApples) GrowApple(scene, tree);
            PushTreeEvent(scene, tree, new Event { TypeId = Event.Types.EventType.RefreshTree });
        });
    }

    private sealed class Grove
    {
        public List<Tree> Trees { get; } = [];
    }
}
