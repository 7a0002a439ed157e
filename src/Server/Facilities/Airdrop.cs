using DefProto;
using Tables;
using Box = DefProto.AirdropState.Types.Box;
using Plane = DefProto.AirdropState.Types.Plane;
using Vector2 = System.Numerics.Vector2;

namespace Server;

/// <summary>
/// Sends a plane over the park every few minutes. It drops treasure boxes, and each one belongs to the first player who opens it.
/// </summary>
public sealed class Airdrop : Ride
{
    private const int Id = 17001;
    private const int BoxCount = 3;
    private const float Height = 38;
    private const float Speed = 26;

    /// <summary>Distance that the plane flies before it drops its first box, in units.</summary>
    private const float ApproachDistance = 260;

    /// <summary>
    /// Largest distance from which a player can open a box, in units. It's larger than on the clients, because players may still be moving.
    /// </summary>
    private const float MaxOpeningDistance = 6;

    /// <summary>How much shorter than the distance between two boxes the way between them is, because players stop beside them.</summary>
    private const float SavedDistance = 6;

    /// <summary>Maximum running speed of players, in units per second. It's a little higher than on the clients.</summary>
    private const float MaxRunningSpeed = 4.2f;

    /// <summary>Time that players need to close the window with their reward, in seconds. They can't run before that.</summary>
    private const double ClosingTime = 1.3;

    private const int FallTime = 12000;
    private const int WaitTime = 90000;

    private static readonly TimeSpan FirstPlaneDelay = TimeSpan.FromSeconds(75);
    private static readonly TimeSpan PlaneInterval = TimeSpan.FromMinutes(4);

    /// <summary>How long players have to open a box before a resident goes to open it.</summary>
    private static readonly TimeSpan ResidentDelay = TimeSpan.FromSeconds(45);

    private long lastId;

    public Airdrop(ParkServer server) : base(server, FacilityType.Tairdrop) =>
        server.Clock.RunEvery(TimeSpan.FromSeconds(5), () => server.Get<Scenes>().All, SendPlaneIfDue);

    public override bool Exists(Scene scene, int id) => id == Id;

    /// <summary>Always false, because opening a box takes no time.</summary>
    public override bool IsUsedBy(Scene scene, Player player) => false;

    public override Refusal? CheckStart(Scene scene, int riderCount, CSFacilityStart request) =>
        FindBox(scene, request.AirdropBoxId) is { } box && CanBeOpened(box) ? null : Full;

    public override bool CanUse(Scene scene, Player player, CSFacilityStart request) =>
        FindBox(scene, request.AirdropBoxId) is not { } box
            || (GetDistance(player.Position, box.DropFallPos) < MaxOpeningDistance && CanHaveRunTo(scene, player, box));

    public override SCFacilityStart StartRide(Scene scene, IReadOnlyList<Player> riders, CSFacilityStart request, string voiceRoomUid)
    {
        var (box, finder) = (FindBox(scene, request.AirdropBoxId)!, riders[0]);
        (box.Claimed, box.ClaimUid) = (true, finder.Uid);
        scene.Get<Sky>().LastFinds[finder.Uid] = (box.DropFallPos, Server.Clock.Now);
        Server.Get<Rewards>().GiveItem(finder, box.Reward);
        PushState(scene);
        return new SCFacilityStart();
    }

    public override void RemovePlayer(Scene scene, Player player) { }

    public override void AddStates(Scene scene, SCFacilityStatePush states)
    {
        var sky = scene.Get<Sky>();
        sky.Planes.RemoveAll(plane => plane.Boxes.All(box => box.DisappearTimestamp <= Server.Clock.Milliseconds));
        if (sky.Planes.Count > 0) states.Airdrop = new AirdropState { Id = Id, Planes = { sky.Planes } };
    }

    /// <summary>Returns a text about treasure boxes for the notice board, or null if no plane is planned.</summary>
    internal string? DescribeNextAirdrop(Scene scene)
    {
        var sky = scene.Get<Sky>();
        if (sky.Planes.Exists(plane => plane.Boxes.Any(box => !box.Claimed && box.DisappearTimestamp > Server.Clock.Milliseconds)))
            return "✈️ 空投宝箱：飞机刚来过，快去找找，先到先得！";
        return sky.NextPlane is { } next
            ? $"✈️ 空投宝箱：飞机大约{Math.Max(1, Math.Ceiling((next - Server.Clock.Now).TotalMinutes))}分钟后飞来，先到先得。" : null;
    }

    public void SendPlane(Scene scene)
    {
        if (PickFirstAndLastPlace() is not var (first, last)) return;
        var direction = Vector3.Normalize(last - first);
        var entry = first - direction * ApproachDistance;
        var enterTime = Server.Clock.Milliseconds + 1000;
        var plane = new Plane { Id = ++lastId, EnterTimestamp = enterTime, EnterPos = entry with { Y = Height }, Speed = Speed };
        for (var i = 0; i < BoxCount; i++)
            plane.Boxes.Add(CreateBox(FindReachablePlace(scene, Vector3.Lerp(first, last, i / (BoxCount - 1f))), entry, enterTime));
        scene.Get<Sky>().Planes.Add(plane);
        PushState(scene);
        foreach (var box in plane.Boxes)
            Server.Clock.RunAfter(
                TimeSpan.FromMilliseconds(box.FallTimestamp - Server.Clock.Milliseconds) + ResidentDelay, () =>
                    SendResidentToBox(scene, box));
    }

    private static Box? FindBox(Scene scene, long id) =>
        scene.Get<Sky>().Planes.SelectMany(plane => plane.Boxes).FirstOrDefault(box => box.Id == id);

    private static float GetDistance(Vector3 from, Vector3 to) => Vector2.Distance(new(from.X, from.Z), new(to.X, to.Z));

    /// <summary>
    /// Returns whether a player has had the time to run here from the last box that they opened. Otherwise, a client that reports false
    /// positions could open all boxes at once.
    /// </summary>
    private bool CanHaveRunTo(Scene scene, Player player, Box box) =>
        !scene.Get<Sky>().LastFinds.TryGetValue(player.Uid, out var last)
            || GetDistance(last.Place, box.DropFallPos)
                < SavedDistance + MaxRunningSpeed * ((Server.Clock.Now - last.Time).TotalSeconds - ClosingTime);

    private bool CanBeOpened(Box box) =>
        !box.Claimed && Server.Clock.Milliseconds is var now && now >= box.FallTimestamp - 500 && now < box.DisappearTimestamp;

    private void SendPlaneIfDue(Scene scene)
    {
        if (scene is not { Type: "park", HasHumanPlayers: true }) return;
        var sky = scene.Get<Sky>();
        sky.NextPlane ??= Server.Clock.Now + FirstPlaneDelay;
        if (Server.Clock.Now < sky.NextPlane) return;
        sky.NextPlane = Server.Clock.Now + PlaneInterval;
        SendPlane(scene);
    }

    /// <summary>Returns the nearest place that players can reach, so that no box lands on top of a lamp.</summary>
    private static Vector3 FindReachablePlace(Scene scene, Vector3 place) =>
        scene.Map.Ground.FindNearest(place, 3, out var free) ? free : place;

    private Box CreateBox(Vector3 landingPlace, Vector3 planeStart, long planeStartTime)
    {
        var dropTime = planeStartTime + (long)(Vector3.Distance(landingPlace, planeStart) / Speed * 1000);
        var reward = Server.Get<Rewards>().ChooseByWeight(Server.Tables.Get<TableParkAirdropDrop>()?.Rows ?? [], row => row.Weight);
        return new Box
        {
            Id = ++lastId,
            DropTimestamp = dropTime,
            DropFallPos = landingPlace,
            FallTimestamp = dropTime + FallTime,
            DisappearTimestamp = dropTime + FallTime + WaitTime,
            Reward = new Item { ItemConfigId = reward?.ID ?? 0, Amount = reward?.Amount ?? 0 },
        };
    }

    /// <summary>Returns random landing places for the first and the last box, or null if the park has too few areas for airdrops.</summary>
    private (Vector3 First, Vector3 Last)? PickFirstAndLastPlace()
    {
        var areas = (Server.Tables.Get<TableParkAirdropArea>()?.Rows ?? []).Where(area => area.Rect is { Length: 2 }).ToArray();
        if (areas.Length < 2) return null;
        Server.Random.Shuffle(areas);
        return (PickPlaceInArea(areas[0].Rect!), PickPlaceInArea(areas[1].Rect!));
    }

    private Vector3 PickPlaceInArea(float[][] areaCorners)
    {
        var (from, to) = (areaCorners[0], areaCorners[1]);
        return new(from[0] + (to[0] - from[0]) * Server.Random.NextSingle(), 0, from[1] + (to[1] - from[1]) * Server.Random.NextSingle());
    }

    private void SendResidentToBox(Scene scene, Box box)
    {
        if (!CanBeOpened(box)) return;
        Server.Get<Residents>().TrySendNearestResident(scene, new Vector3(box.DropFallPos.X, 0, box.DropFallPos.Z - 1), 40, resident =>
            Server.Get<Facilities>()
                .StartRideOrInvite(resident, scene, new CSFacilityStart { Type = Kind, Id = Id, AirdropBoxId = box.Id }));
    }

    private sealed class Sky
    {
        public List<Plane> Planes { get; } = [];

        public DateTimeOffset? NextPlane { get; set; }

        /// <summary>Where and when each player last opened a box. The keys are the players' uids.</summary>
        public Dictionary<long, (Vector3 Place, DateTimeOffset Time)> LastFinds { get; } = [];
    }
}
