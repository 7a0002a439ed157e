using DefProto;
using Tables;
using Box = DefProto.AirdropState.Types.Box;
using Plane = DefProto.AirdropState.Types.Plane;
using Vector2 = System.Numerics.Vector2;

namespace Server;

/// <summary>From time to time a plane crosses the park and drops treasure boxes, each for whoever opens it first.</summary>
public sealed class Airdrop : Ride
{
    private const int Id = 17001;
    private const int Boxes = 3;
    private const float Height = 38;
    private const float Speed = 26;

    /// <summary>From where the plane comes into the world to where its first box drops.</summary>
    private const float Approach = 260;

    /// <summary>Clients let their player open what is three steps away; by the time the server hears of it they may have run on.</summary>
    private const float Reach = 6;

    private const int FallTime = 12000;
    private const int WaitTime = 90000;

    private static readonly TimeSpan FirstPause = TimeSpan.FromSeconds(75);
    private static readonly TimeSpan Pause = TimeSpan.FromMinutes(4);

    /// <summary>Residents leave a box to the players for so long.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(45);

    private long lastId;

    public Airdrop(ParkServer server) : base(server, FacilityType.Tairdrop) =>
        server.Clock.Every(TimeSpan.FromSeconds(5), () => server.Get<Scenes>().All, SendDue);

    public override bool Has(Scene scene, int id) => id == Id;

    /// <summary>Nobody is kept by a box.</summary>
    public override bool Holds(Scene scene, Player player) => false;

    public override Refusal? Refuse(Scene scene, int riders, CSFacilityStart request) =>
        Find(scene, request.AirdropBoxId) is { } box && IsOpen(box) ? null : Full;

    public override bool IsInReach(Scene scene, Player player, CSFacilityStart request) =>
        Find(scene, request.AirdropBoxId) is not { } box
            || Vector2.Distance(new(player.Position.X, player.Position.Z), new(box.DropFallPos.X, box.DropFallPos.Z)) < Reach;

    public override SCFacilityStart Board(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string channel)
    {
        var (box, finder) = (Find(scene, request.AirdropBoxId)!, riders[0]);
        (box.Claimed, box.ClaimUid) = (true, finder.Uid);
        Server.Get<Rewards>().Give(finder, box.Reward);
        Push(scene);
        return new SCFacilityStart();
    }

    public override void Leave(Scene scene, Player player) { }

    public override void Describe(Scene scene, SCFacilityStatePush states)
    {
        var sky = scene.Get<Sky>();
        sky.Planes.RemoveAll(plane => plane.Boxes.All(box => box.DisappearTimestamp <= Server.Clock.Milliseconds));
        if (sky.Planes.Count > 0) states.Airdrop = new AirdropState { Id = Id, Planes = { sky.Planes } };
    }

    /// <summary>When there is something to find, in words.</summary>
    internal string? News(Scene scene)
    {
        var sky = scene.Get<Sky>();
        if (sky.Planes.Exists(plane => plane.Boxes.Any(box => !box.Claimed && box.DisappearTimestamp > Server.Clock.Milliseconds)))
            return "✈️ 空投宝箱：飞机刚来过，快去找找，先到先得！";
        return sky.Next is { } next ? $"✈️ 空投宝箱：飞机大约{Math.Max(1, Math.Ceiling((next - Server.Clock.Now).TotalMinutes))}分钟后飞来，先到先得。" : null;
    }

    /// <summary>Sends a plane now.</summary>
    public void Send(Scene scene)
    {
        if (PickLine() is not var (first, last)) return;
        var way = Vector3.Normalize(last - first);
        var entry = first - way * Approach;
        var enters = Server.Clock.Milliseconds + 1000;
        var plane = new Plane { Id = ++lastId, EnterTimestamp = enters, EnterPos = entry with { Y = Height }, Speed = Speed };
        for (var i = 0; i < Boxes; i++) plane.Boxes.Add(Drop(FindFree(scene, Vector3.Lerp(first, last, i / (Boxes - 1f))), entry, enters));
        scene.Get<Sky>().Planes.Add(plane);
        Push(scene);
        foreach (var box in plane.Boxes)
            Server.Clock.After(
                TimeSpan.FromMilliseconds(box.FallTimestamp - Server.Clock.Milliseconds) + Patience, () => SendResident(scene, box));
    }

    private static Box? Find(Scene scene, long id) =>
        scene.Get<Sky>().Planes.SelectMany(plane => plane.Boxes).FirstOrDefault(box => box.Id == id);

    private bool IsOpen(Box box) =>
        !box.Claimed && Server.Clock.Milliseconds is var now && now >= box.FallTimestamp - 500 && now < box.DisappearTimestamp;

    private void SendDue(Scene scene)
    {
        if (scene is not { Type: "park", HasHumanPlayers: true }) return;
        var sky = scene.Get<Sky>();
        sky.Next ??= Server.Clock.Now + FirstPause;
        if (Server.Clock.Now < sky.Next) return;
        sky.Next = Server.Clock.Now + Pause;
        Send(scene);
    }

    /// <summary>Nobody gets at a box on top of a lamp.</summary>
    private static Vector3 FindFree(Scene scene, Vector3 place) => scene.Map.Ground.FindNearest(place, 3, out var free) ? free : place;

    private Box Drop(Vector3 place, Vector3 entry, long enters)
    {
        var drops = enters + (long)(Vector3.Distance(place, entry) / Speed * 1000);
        var reward = Server.Get<Rewards>().Draw(Server.Tables.Get<TableParkAirdropDrop>()?.Rows ?? [], row => row.Weight);
        return new Box
        {
            Id = ++lastId,
            DropTimestamp = drops,
            DropFallPos = place,
            FallTimestamp = drops + FallTime,
            DisappearTimestamp = drops + FallTime + WaitTime,
            Reward = new Item { ItemConfigId = reward?.ID ?? 0, Amount = reward?.Amount ?? 0 },
        };
    }

    /// <summary>Where the first and the last box drop: in two of the areas that are kept free for them.</summary>
    private (Vector3 First, Vector3 Last)? PickLine()
    {
        var areas = (Server.Tables.Get<TableParkAirdropArea>()?.Rows ?? []).Where(area => area.Rect is { Length: 2 }).ToArray();
        if (areas.Length < 2) return null;
        Server.Random.Shuffle(areas);
        return (PickPlace(areas[0].Rect!), PickPlace(areas[1].Rect!));
    }

    private Vector3 PickPlace(float[][] corners)
    {
        var (from, to) = (corners[0], corners[1]);
        return new(from[0] + (to[0] - from[0]) * Server.Random.NextSingle(), 0, from[1] + (to[1] - from[1]) * Server.Random.NextSingle());
    }

    private void SendResident(Scene scene, Box box)
    {
        if (!IsOpen(box)) return;
        Server.Get<Residents>().SendNearest(scene, new Vector3(box.DropFallPos.X, 0, box.DropFallPos.Z - 1), 40, resident =>
            Server.Get<Facilities>().Start(resident, scene, new CSFacilityStart { Type = Kind, Id = Id, AirdropBoxId = box.Id }));
    }

    private sealed class Sky
    {
        public List<Plane> Planes { get; } = [];

        public DateTimeOffset? Next { get; set; }
    }
}
