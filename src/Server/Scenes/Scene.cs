using DefProto;

namespace Server;

/// <summary>One instance of a scene, with the players who see each other in it.</summary>
public sealed class Scene(long uid, string type, long created)
{
    private readonly List<Player> players = [];
    private readonly HashSet<Player> moved = [];
    private readonly HashSet<Player> changed = [];
    private readonly List<Event> events = [];

    public long Uid => uid;

    /// <summary>The scene's kind under its server name.</summary>
    public string Type => type;

    public IReadOnlyList<Player> Players => players;

    public SceneInfo Info { get; } = new() { SceneUid = uid, Name = type, CreateTimestamp = created };

    /// <summary>Whether the scene's stage is open; every frame says so.</summary>
    public Stage.Types.State StageState { get; set; } = Stage.Types.State.Close;

    /// <summary>Has a player's pose or state go out with the next frame.</summary>
    public void Move(Player player) => moved.Add(player);

    /// <summary>Has a player's avatar go out with the next frame.</summary>
    public void Change(Player player) => changed.Add(player);

    /// <summary>Has something that happened go out with the next frame.</summary>
    public void Happen(Event what) => events.Add(what);

    /// <summary>Pushes a message to all in the scene, written once.</summary>
    public void Push(string route, Google.Protobuf.IMessage message, Player? except = null)
    {
        var frame = Connection.PushBytes(route, message);
        foreach (var player in players)
            if (player != except) player.Send(frame);
    }

    internal void Add(Player player) => players.Add(player);

    internal void Remove(Player player)
    {
        players.Remove(player);
        moved.Remove(player);
        changed.Remove(player);
    }

    /// <summary>Tells everybody what is new since the last frame.</summary>
    internal void PushFrame()
    {
        if (moved.Count == 0 && changed.Count == 0 && events.Count == 0) return;
        var frame = new SceneFrame();
        foreach (var player in moved)
            frame.Players.Add(new SyncPlayer { Uid = player.Uid, Transform = player.Transform, State = player.State, Item = player.Item });
        foreach (var player in changed) frame.ChangePlayers.Add(player.Describe());
        frame.Events.AddRange(events);
        moved.Clear();
        changed.Clear();
        events.Clear();
        Push("room.scene.update", new SCSceneUpdate { Frame = frame, StageState = StageState });
    }
}
