using DefProto;
using Hint = DefProto.PopUpBucketState.Types.MessageType;
using Result = DefProto.PopUpBucketState.Types.Result;

namespace Server;

/// <summary>
/// The barrels with a trap in one of their twelve holes. Against each other, two take turns until one hits it. Together,
/// one stabs and the other sits inside, and is saved when enough swords are in.
/// </summary>
public sealed class PopUpBuckets(ParkServer server) : Ride(server, FacilityType.TpopUpBucket)
{
    private const int Seats = 2;
    private const int Holes = 12;
    private const int SwordsToSave = 8;

    /// <summary>The clients choose for a player who doesn't. This is for one that is gone.</summary>
    private static readonly TimeSpan TurnTime = TimeSpan.FromSeconds(14);

    /// <summary>The seats are free for another game before whoever flies is down again.</summary>
    private static readonly TimeSpan ShowTime = TimeSpan.FromSeconds(1.6);

    /// <summary>Who gets up sooner after the other one has begun didn't know of it, and ends nobody's game.</summary>
    private static readonly TimeSpan LongestNews = TimeSpan.FromSeconds(2);

    public override bool StartsFromSeats => true;

    public override bool Has(Scene scene, int id) => FindAll(scene).ContainsKey(id);

    public override bool Holds(Scene scene, Player player) => Find(scene, player) is not null;

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        Get(scene, request.Id) is { IsRunning: false, State.PlayerId.Count: Seats }
            && request.ModelType is ModelType.MtpopUpBucket1 or ModelType.MtpopUpBucket2
            ? null
            : Full;

    /// <summary>Only who sits there begins a game.</summary>
    public override bool IsInReach(Scene scene, Player player, CSFacilityStart request) => Find(scene, player)?.State.Id == request.Id;

    /// <summary>Somebody sits down.</summary>
    public override Refusal? Ready(Scene scene, Player player, int id)
    {
        if (Server.Get<Facilities>().FindRide(scene, player) is not null) return Facilities.PlayerBusy;
        var bucket = Get(scene, id);
        if (bucket.IsRunning || Server.Get<PlayerInteractions>().BlockedWith(player).Overlaps(bucket.State.PlayerId.Values)) return Full;
        if (bucket.State.PlayerId.Count >= Seats)
        {
            // A resident was company only until a friend came.
            if (player is Resident
                || bucket.State.PlayerId.Values.Select(scene.Find).OfType<Resident>().FirstOrDefault() is not { } company)
                return Full;
            Leave(scene, company);
        }
        bucket.State.PlayerId.Add(bucket.State.PlayerId.ContainsKey(0) ? 1 : 0, player.Uid);
        if (player is Resident resident) resident.Occupation = this;
        else FindCompany(scene, bucket);
        Push(scene, bucket);
        return null;
    }

    /// <summary>Somebody who sits there starts a game.</summary>
    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var bucket = Get(scene, request.Id);
        var state = bucket.State;
        (state.ModelType, state.NextPlayerId, state.LastHoleMessage) = (request.ModelType, riders[0].Uid, Hint.Safe);
        state.ChannelUid = Guid.NewGuid().ToString("N");
        (bucket.Trap, bucket.Began) = (Server.Random.Next(Holes), Server.Clock.Now);
        Push(scene, bucket);
        AwaitTurn(scene, bucket);
        return new SCFacilityStart { ChannelUid = state.ChannelUid };
    }

    public override Refusal? Act(Scene scene, Player player, CSFacilityAction action)
    {
        // Who goes on stabbing when the head flies already is too late.
        if (Find(scene, player) is not { IsRunning: true, State.Result: null } bucket
            || bucket.State.Id != action.Id
            || action.KnifeStabbing is not { } stab)
            return Facilities.NoRide;
        if (bucket.State.NextPlayerId != player.Uid || stab.Hole is < 0 or >= Holes || bucket.State.KnifeInHole.Contains(stab.Hole))
            return Full;
        Stab(scene, bucket, stab.Hole);
        return null;
    }

    public override void Leave(Scene scene, Player player) => GetUp(scene, player, leaver: 0);

    /// <summary>Whoever stays reads that the other one has not lost their line.</summary>
    public override Refusal? Exit(Scene scene, Player player, int id)
    {
        if (Find(scene, player) is { IsRunning: true } bucket)
        {
            if (Server.Clock.Now - bucket.Began < LongestNews)
            {
                Notices.ShowToast(player, "新的一局刚刚开始");
                return null;
            }
            Notices.TellWhoLeft(player, MatesOf(player));
        }
        GetUp(scene, player, leaver: player.Uid);
        return null;
    }

    internal override IEnumerable<Player> MatesOf(Player player) =>
        player.Scene is { } scene ? Find(scene, player)?.State.PlayerId.Values.Select(scene.Find).OfType<Player>() ?? [] : [];

    public override void Describe(Scene scene, SCFacilityStatePush states)
    {
        foreach (var bucket in scene.Get<Barrels>().All.Values) states.PopUpBuckets.Add(bucket.State.Id, bucket.State);
    }

    internal override bool MayHear(Player player, string room) =>
        player.Scene is { } scene && Find(scene, player)?.State.ChannelUid == room;

    /// <summary>Who gets up in the middle of a game ends it.</summary>
    /// <param name="leaver">Who wanted to; 0 when they are simply gone.</param>
    private void GetUp(Scene scene, Player player, long leaver)
    {
        if (Find(scene, player) is not { } bucket) return;
        var players = bucket.State.PlayerId;
        if (bucket.IsRunning)
        {
            bucket.State.Result = new Result { Offline = true, TriggerPlayerId = leaver };
            Push(scene, bucket);
            foreach (var uid in players.Values) Free(scene, uid, bucket);
            players.Clear();
            Reset(bucket);
        }
        else
        {
            players.Remove(players.First(seat => seat.Value == player.Uid).Key);
            Free(scene, player.Uid, bucket);
            // Residents don't wait there for nobody.
            if (players.Values.All(uid => scene.Find(uid) is Resident))
            {
                foreach (var uid in players.Values) Free(scene, uid, bucket);
                players.Clear();
            }
        }
        Push(scene, bucket);
    }

    private static Barrel? Find(Scene scene, Player player) =>
        scene.Get<Barrels>().All.Values.FirstOrDefault(bucket => bucket.State.PlayerId.Values.Contains(player.Uid));

    private static Barrel Get(Scene scene, int id)
    {
        var all = scene.Get<Barrels>().All;
        if (!all.TryGetValue(id, out var bucket)) all.Add(id, bucket = new Barrel(id));
        return bucket;
    }

    private static void Push(Scene scene, Barrel bucket)
    {
        bucket.Turn++;
        Push(scene, new SCFacilityStatePush { PopUpBuckets = { { bucket.State.Id, bucket.State } } });
    }

    private static void Reset(Barrel bucket)
    {
        bucket.State.KnifeInHole.Clear();
        (bucket.State.ModelType, bucket.State.NextPlayerId, bucket.State.Result, bucket.State.ChannelUid) = (ModelType.Mtidle, 0, null, "");
    }

    /// <summary>How far a hole is from the trap, round the barrel.</summary>
    private static Hint Measure(int hole, int trap)
    {
        var way = Math.Abs(hole - trap);
        return Math.Min(way, Holes - way) switch
        {
            <= 1 => Hint.Dangerous,
            2 => Hint.NotSafe,
            _ => Hint.Safe,
        };
    }

    private void Free(Scene scene, long uid, Barrel bucket)
    {
        if (scene.Find(uid) is { } player) LetOff(player, ExitOf(scene, bucket));
    }

    private static IReadOnlyDictionary<int, SceneObject> FindAll(Scene scene) => scene.Map.FindAll("PopUpBucketItem", "m_BuildingId");

    private static Vector3 ExitOf(Scene scene, Barrel bucket) =>
        FindAll(scene)[bucket.State.Id].Find("Exit")!.Transform.Position;

    /// <summary>Whoever sits alone gets company.</summary>
    private void FindCompany(Scene scene, Barrel bucket) => Server.Get<Residents>().SendCompany(
        scene, ExitOf(scene, bucket),
        () => bucket is { IsRunning: false, State.PlayerId.Count: 1 }
            ? bucket.State.PlayerId.Values.Select(scene.Find).FirstOrDefault(player => player is not Resident)
            : null,
        resident => Ready(scene, resident, bucket.State.Id));

    private void AwaitTurn(Scene scene, Barrel bucket)
    {
        var turn = bucket.Turn;
        var isResident = scene.Find(bucket.State.NextPlayerId) is Resident;
        Server.Clock.After(isResident ? TimeSpan.FromSeconds(2 + Server.Random.NextDouble() * 2) : TurnTime, () =>
        {
            if (bucket.Turn != turn || !bucket.IsRunning) return;
            var free = Enumerable.Range(0, Holes).Except(bucket.State.KnifeInHole).ToList();
            Stab(scene, bucket, free[Server.Random.Next(free.Count)]);
        });
    }

    private void Stab(Scene scene, Barrel bucket, int hole)
    {
        var state = bucket.State;
        state.KnifeInHole.Add(hole);
        state.LastHoleMessage = Measure(hole, bucket.Trap);
        var isTogether = state.ModelType == ModelType.MtpopUpBucket2;
        if (hole == bucket.Trap) state.Result = new Result { TriggerPlayerId = state.NextPlayerId };
        else if (isTogether && state.KnifeInHole.Count >= SwordsToSave) state.Result = new Result();
        else if (!isTogether) state.NextPlayerId = state.PlayerId.Values.First(uid => uid != state.NextPlayerId);
        Push(scene, bucket);
        if (state.Result is null)
        {
            if (isTogether) Warn(scene, state);
            AwaitTurn(scene, bucket);
            return;
        }
        Server.Clock.After(ShowTime, () =>
        {
            if (state.Result is null) return;
            Reset(bucket);
            Push(scene, bucket);
        });
    }

    /// <summary>A resident in the barrel says aloud what they feel.</summary>
    private void Warn(Scene scene, PopUpBucketState state)
    {
        if (state.PlayerId.Values.Select(scene.Find).OfType<Resident>()
            .FirstOrDefault(resident => resident.Uid != state.NextPlayerId) is not { } inside)
            return;
        Server.Get<Chat>().Say(inside, state.LastHoleMessage switch
        {
            Hint.Dangerous => "哇！好险，就差一点点！",
            Hint.NotSafe => "嗯…危险好像有点近了",
            _ => "这边很安全，继续～",
        }, CSSceneChat.Types.Type.Scene);
    }

    private sealed class Barrels
    {
        public Dictionary<int, Barrel> All { get; } = [];
    }

    private sealed class Barrel(int id)
    {
        public PopUpBucketState State { get; } = new() { Id = id };

        public int Trap { get; set; }

        public DateTimeOffset Began { get; set; }

        /// <summary>Grows with everything that happens.</summary>
        public int Turn { get; set; }

        public bool IsRunning => State.ModelType != ModelType.Mtidle;
    }
}
