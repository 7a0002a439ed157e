using DefProto;
using Engine;
using Google.Protobuf;
using Tables;

namespace Server;

/// <summary>One instance of a scene, with the players who see each other in it.</summary>
public sealed class Scene
{
    private readonly ParkServer server;
    private readonly List<Player> players = [];
    private readonly HashSet<Player> moved = [];
    private readonly HashSet<Player> changed = [];
    private readonly List<Event> events = [];
    private readonly Dictionary<System.Type, object> states = [];
    private bool isNews;

    internal Scene(ParkServer server, long uid, string type, bool isPublic)
    {
        this.server = server;
        Type = type;
        IsPublic = isPublic;
        EmptySince = server.Clock.Now;
        Info = new SceneInfo { SceneUid = uid, Name = type, CreateTimestamp = server.Clock.Milliseconds };
    }

    public long Uid => Info.SceneUid;

    /// <summary>The scene's kind under its server name.</summary>
    public string Type { get; }

    /// <summary>What stands there, and where one can walk.</summary>
    public SceneMap Map => field ??= SceneMap.Of(
        server.Tables.Get<TableSceneInfo>()?.Rows.Find(row => row.ServerType == Type)?.Name ?? "");

    public IReadOnlyList<Player> Players => players;

    /// <summary>The scene's record for those who join.</summary>
    public SceneInfo Info { get; }

    /// <summary>Whether the scene's stage is open; every frame says so.</summary>
    public Stage.Types.State StageState
    {
        get;
        set
        {
            isNews |= field != value;
            field = value;
        }
    } = Stage.Types.State.Close;

    /// <summary>Whether the host holds a singing contest there; every frame says so, too.</summary>
    public bool HasSinging
    {
        get;
        set
        {
            isNews |= field != value;
            field = value;
        }
    }

    /// <summary>Anybody may come in who asks for a scene of this kind; into others only who knows the uid.</summary>
    internal bool IsPublic { get; }

    /// <summary>Somebody from outside is there, who sees what happens.</summary>
    public bool HasHumanPlayers => Guests > 0;

    internal int Guests { get; private set; }

    internal DateTimeOffset EmptySince { get; private set; }

    public Player? Find(long uid) => players.Find(player => player.Uid == uid);

    /// <summary>All but one, where they stand or are about to, for whoever looks for a place among them.</summary>
    internal List<StandingPerson> FindStanders(Player? except) =>
        [.. players.Where(player => player != except).Select(player => player.Stander)];

    /// <summary>A place to stand, or the nearest free one beside it.</summary>
    internal Vector3 FindStandingPlace(Vector3 place, Player? one) =>
        StandingPlaces.FindNear(Map.Ground, place, Vector3.UnitZ, FindStanders(one));

    /// <summary>What a feature keeps about this scene; it begins anew with each scene.</summary>
    public T Get<T>() where T : class, new()
    {
        if (!states.TryGetValue(typeof(T), out var state)) states[typeof(T)] = state = new T();
        return (T)state;
    }

    /// <summary>Has a player's pose or state go out with the next frame.</summary>
    public void Move(Player player) => moved.Add(player);

    /// <summary>Has a player's avatar go out with the next frame.</summary>
    public void Change(Player player) => changed.Add(player);

    /// <summary>Has something that happened go out with the next frame.</summary>
    public void Happen(Event what) => events.Add(what);

    /// <summary>Pushes a message to all in the scene.</summary>
    public void Push(string route, IMessage message, Player? except = null) =>
        server.Push(players.Where(player => player != except), route, message);

    internal void Add(Player player)
    {
        players.Add(player);
        if (player.Connection is not null) Guests++;
        // Whoever comes in learns of the stage from a frame only.
        isNews = true;
    }

    internal void Remove(Player player)
    {
        players.Remove(player);
        if (player.Connection is not null) Guests--;
        moved.Remove(player);
        changed.Remove(player);
        EmptySince = server.Clock.Now;
    }

    /// <summary>Tells everybody what is new since the last frame.</summary>
    internal void PushFrame()
    {
        if (!isNews && moved.Count == 0 && changed.Count == 0 && events.Count == 0) return;
        var frame = new SceneFrame();
        foreach (var player in moved)
            frame.Players.Add(new SyncPlayer { Uid = player.Uid, Transform = player.Transform, State = player.State, Item = player.Item });
        foreach (var player in changed) frame.ChangePlayers.Add(player.Describe());
        frame.Events.AddRange(events);
        isNews = false;
        moved.Clear();
        changed.Clear();
        events.Clear();
        Push(frame);
    }

    internal void Push(SceneFrame frame) =>
        Push("room.scene.update", new SCSceneUpdate { Frame = frame, StageState = StageState, Singing = HasSinging });
}
