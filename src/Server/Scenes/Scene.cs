using DefProto;
using Engine;
using Google.Protobuf;
using Tables;

namespace Server;

/// <summary>A scene that is currently open, such as the park or a mini-game, with everyone who is in it.</summary>
public sealed class Scene
{
    /// <summary>How far below the ground players and dogs can be, because its height isn't known exactly.</summary>
    private const float MaxDepth = 0.2f;

    /// <summary>How high above the ground a player can be in a jump.</summary>
    private const float MaxHeight = 1.7f;

    private const float MaxSpeed = 8;
    private const float MaxJumpSpeed = 6.5f;

    /// <summary>How far a player on the jumping course can be from the middle of the nearest block, apart from the height.</summary>
    private const float MaxBlockDistance = 2;

    /// <summary>How often a moving player's state is sent again if it hasn't changed.</summary>
    private static readonly TimeSpan StateRepeatInterval = TimeSpan.FromSeconds(10);

    /// <summary>Limits how often changes to a player's state are sent, because a state with many effects is a large message.</summary>
    private readonly RateLimit<Player> stateChangeLimit;

    private readonly ParkServer server;
    private readonly List<Player> players = [];
    private readonly HashSet<Player> movedPlayers = [];
    private readonly HashSet<Player> changedPlayers = [];
    private readonly List<Event> events = [];
    private readonly Dictionary<System.Type, object> states = [];
    private bool mustUpdate;

    internal Scene(ParkServer server, long uid, string type, bool isPublic)
    {
        this.server = server;
        stateChangeLimit = new RateLimit<Player>(server.Clock, TimeSpan.FromSeconds(1), atOnce: 3);
        Type = type;
        IsPublic = isPublic;
        EmptySince = server.Clock.Now;
        Info = new SceneInfo { SceneUid = uid, Name = type, CreateTimestamp = server.Clock.Milliseconds };
    }

    public long Uid => Info.SceneUid;

    /// <summary>The type of the scene, such as "park". There can be several scenes of the same type.</summary>
    public string Type { get; }

    /// <summary>The objects in the scene, and the ground on which players can walk.</summary>
    public SceneMap Map => field ??= SceneMap.Load(
        server.Tables.Get<TableSceneInfo>()?.Rows.Find(row => row.ServerType == Type)?.Name ?? "");

    /// <summary>The positions of the blocks that players climb on the jumping course. They aren't part of the ground.</summary>
    private Vector3[] JumpBlocks =>
        field ??= [.. Map.Objects.Where(thing => thing.Name == "Block").Select(thing => thing.Transform.Position)];

    public IReadOnlyList<Player> Players => players;

    /// <summary>The information that players get about the scene when they enter it.</summary>
    public SceneInfo Info { get; }

    /// <summary>Whether the scene's stage is open. Changes are sent to all players in the scene.</summary>
    public Stage.Types.State StageState
    {
        get;
        set
        {
            mustUpdate |= field != value;
            field = value;
        }
    } = Stage.Types.State.Close;

    /// <summary>Whether the contest host is holding a singing contest in the scene. Changes are sent to all players there.</summary>
    public bool HasSinging
    {
        get;
        set
        {
            mustUpdate |= field != value;
            field = value;
        }
    }

    /// <summary>Whether everyone can enter the scene. Private scenes can only be entered by players who know the scene's uid.</summary>
    internal bool IsPublic { get; }

    public bool HasHumanPlayers => HumanPlayerCount > 0;

    internal int HumanPlayerCount { get; private set; }

    internal DateTimeOffset EmptySince { get; private set; }

    public Player? Find(long uid) => players.Find(player => player.Uid == uid);

    /// <summary>Returns the places that others have taken or are walking to, so that a player can find a free one.</summary>
    internal List<StandingPerson> GetStandingPoses(Player? except) =>
        [.. players.Where(player => player != except).Select(player => player.StandingPose)];

    /// <summary>Returns the given place, or the nearest free one if someone is already standing there.</summary>
    internal Vector3 FindStandingPlace(Vector3 place, Player? player) =>
        StandingPlaces.FindFreePlace(Map.Ground, place, Vector3.UnitZ, GetStandingPoses(player));

    /// <summary>Corrects the position and speeds that a client has sent for a player or a dog if they are impossible here.</summary>
    internal void CorrectTransform(PlayerTransform transform)
    {
        if (!IsPublic) return;
        var place = KeepNearGround(transform.Position);
        if (place.Y != transform.Position.Y) transform.Position = place;
        // Clients go on moving others at these speeds until the next message.
        transform.Speed = Math.Clamp(transform.Speed, -MaxSpeed, MaxSpeed);
        transform.SpeedV = Math.Min(transform.SpeedV, MaxJumpSpeed);
    }

    /// <summary>
    /// Moves a place to the ground if it's far below or above it. Otherwise, guests could disturb others from where nobody can see who it
    /// is.
    /// </summary>
    internal Vector3 KeepNearGround(Vector3 place)
    {
        if (!IsPublic || Map.Ground.FindHeights(place) is not var (lowest, highest)) return place;
        if (place.Y < lowest - MaxDepth) return place with { Y = lowest };
        return place.Y <= highest + MaxHeight || IsOnJumpCourse(place) ? place : place with { Y = highest };
    }

    private bool IsOnJumpCourse(Vector3 place) => Array.Exists(
        JumpBlocks, block => place.Y <= block.Y + MaxHeight && Vector3.Distance(block with { Y = place.Y }, place) < MaxBlockDistance);

    /// <summary>
    /// Returns the data that a feature keeps about this scene. It's created when it's first needed, and lost when the scene closes.
    /// </summary>
    public T Get<T>() where T : class, new()
    {
        if (!states.TryGetValue(typeof(T), out var state)) states[typeof(T)] = state = new T();
        return (T)state;
    }

    /// <summary>Includes a player's position and state in the next scene update.</summary>
    public void MarkMoved(Player player) => movedPlayers.Add(player);

    /// <summary>Includes a player's name and avatar in the next scene update.</summary>
    public void MarkProfileChanged(Player player) => changedPlayers.Add(player);

    /// <summary>Adds an event to the next scene update.</summary>
    public void AddEvent(Event newEvent) => events.Add(newEvent);

    /// <summary>Sends a message to everyone in the scene.</summary>
    public void Push(string route, IMessage message, Player? except = null) =>
        server.Push(players.Where(player => player != except), route, message);

    internal void AddPlayer(Player player)
    {
        players.Add(player);
        if (player.Connection is not null) HumanPlayerCount++;
        // Send a scene update soon, because it tells the new player whether the stage is open.
        mustUpdate = true;
    }

    internal void RemovePlayer(Player player)
    {
        // Send what the player has just done first, because clients only know the names of players who are in the scene.
        if (events.Count > 0) PushUpdate();
        players.Remove(player);
        if (player.Connection is not null) HumanPlayerCount--;
        movedPlayers.Remove(player);
        changedPlayers.Remove(player);
        EmptySince = server.Clock.Now;
    }

    /// <summary>Sends all players in the scene what has changed since the last update.</summary>
    internal void PushUpdate()
    {
        if (!mustUpdate && movedPlayers.Count == 0 && changedPlayers.Count == 0 && events.Count == 0) return;
        var frame = new SceneFrame();
        var delayedPlayers = new List<Player>();
        var now = server.Clock.Now;
        foreach (var player in movedPlayers)
        {
            var state = TakeStateToSend(player, now, out var isDelayed);
            if (isDelayed) delayedPlayers.Add(player);
            frame.Players.Add(new SyncPlayer { Uid = player.Uid, Transform = player.Transform, State = state, Item = player.Item });
        }
        foreach (var player in changedPlayers) frame.ChangePlayers.Add(player.CreatePlayerMessage());
        frame.Events.AddRange(events);
        mustUpdate = false;
        movedPlayers.Clear();
        movedPlayers.UnionWith(delayedPlayers);
        changedPlayers.Clear();
        events.Clear();
        PushFrame(frame);
    }

    internal void PushFrame(SceneFrame frame) =>
        Push("room.scene.update", new SCSceneUpdate { Frame = frame, StageState = StageState, Singing = HasSinging });

    /// <summary>
    /// Returns a player's state, or null if others have just received it. Otherwise, every step of a player with many effects would be a
    /// large message.
    /// </summary>
    /// <param name="isDelayed">Whether the state has changed too often, and must be sent later.</param>
    private PlayerState? TakeStateToSend(Player player, DateTimeOffset now, out bool isDelayed)
    {
        var hasChanged = !player.State.Equals(player.SentState.State);
        isDelayed = hasChanged && !stateChangeLimit.TryUse(player);
        if (isDelayed || (!hasChanged && now - player.SentState.Time < StateRepeatInterval)) return null;
        player.SentState = (player.State.Clone(), now);
        return player.State;
    }
}
