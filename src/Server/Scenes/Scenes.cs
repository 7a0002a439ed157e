using System.Security.Cryptography;
using DefProto;
using Tables;

namespace Server;

/// <summary>The scenes of the park: who stands in which, and the frames that show them to each other.</summary>
public sealed class Scenes : Feature
{
    /// <summary>In a full scene there is still room for some who are expected there.</summary>
    private const int FriendPlaces = 10;
    private static readonly TimeSpan FrameTime = TimeSpan.FromMilliseconds(100);
    private static readonly TimeSpan EmojiTime = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan LongestEmpty = TimeSpan.FromMinutes(1);
    private static readonly Refusal NoScene = new("OBE-100", "there is no scene of that kind");
    private static readonly Refusal TooOften = new("OBE-104", "the player has just come in");

    private readonly Dictionary<long, Scene> scenes = [];

    /// <summary>All who are there have to make and dress whoever comes in.</summary>
    private readonly RateLimit<long> arrivals;
    private long lastUid = 1000;

    public Scenes(ParkServer server) : base(server)
    {
        arrivals = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(1), atOnce: 20);
        server.Clock.Every(FrameTime, () => scenes.Values, PushFrame);
    }

    public IEnumerable<Scene> All => scenes.Values;

    [Route("game.scene.join")]
    public Answer<SCRoomSceneJoin> Join(Player player, CSRoomSceneJoin request)
    {
        if (!arrivals.TryTake(player.Uid)) return TooOften;
        // A dog's home is open to its owners only.
        var scene = request.SceneType == DogHomes.SceneType
            ? Server.Get<DogHomes>().Open(player)
            : Find(request.SceneUid, request.SceneType);
        if (scene is null) return NoScene;
        Enter(scene, player);
        var reply = new SCRoomSceneJoin { SceneDetail = scene.Info, Players = { scene.Players.Select(Describe) } };
        Server.NotifyFeatures(feature => feature.Describe(scene, reply));
        return reply;
    }

    [Route("room.scene.exit")]
    public SCRoomSceneExit Exit(Player player, CSRoomSceneExit request)
    {
        Leave(player);
        return new SCRoomSceneExit();
    }

    [Route("game.scene.list")]
    public SCSceneList List(Player player, CSSceneList request) =>
        new() { List = { scenes.Values.Where(scene => scene.IsPublic).Select(scene => scene.Info) } };

    [Route("room.player.update")]
    public void Update(Player player, Scene scene, CSPlayerUpdate request)
    {
        // A client moves its own player, and the bots that a game has given it.
        var moved = request.AiPlayerId == 0 ? player : scene.Find(request.AiPlayerId);
        if (moved is null || (moved != player && moved.Keeper != player)) return;
        if (request.Transform is { Position: not null } transform && IsSound(transform)) moved.Transform = transform;
        if (request.State is { } state)
        {
            moved.State.Emoji = state.Emoji;
            moved.State.EmojiDeadLine = Server.Clock.Milliseconds + (long)EmojiTime.TotalMilliseconds;
            if (state.Emoji > 0) Server.Get<Contests>().Amuse(moved);
        }
        scene.Move(moved);
    }

    public override void OnLogout(Player player) => Leave(player);

    /// <summary>Puts a player, or a resident, into a scene.</summary>
    public void Enter(Scene scene, Player player)
    {
        Leave(player);
        // Residents are put where they belong by whoever sends them.
        if (player is not Resident && player.Ground != scene.Type)
        {
            // Only at the beginning there is room for all: beside any other place may be a rail, or the sea.
            player.Transform = player.LastPlaces.GetValueOrDefault(scene.Type)?.Transform
                ?? new PlayerTransform { Position = scene.FindStandingPlace(default, player) };
        }
        player.Ground = scene.Type;
        player.Scene = scene;
        Remember(scene, player);
        scene.Add(player);
        scene.Push("room.player.join", new SCPlayerJoin { Players = { Describe(player) } }, except: player);
        Server.NotifyFeatures(feature => feature.OnJoined(scene, player));
    }

    /// <summary>Takes a player out of the scene that they stand in, if any.</summary>
    public void Leave(Player player)
    {
        if (player.Scene is not { } scene) return;
        Remember(scene, player);
        Server.NotifyFeatures(feature => feature.OnLeaving(scene, player));
        scene.Remove(player);
        player.Scene = null;
        scene.Push("room.player.exit", new SCPlayerExit { Players = { new DefProto.Player { Uid = player.Uid } } });
    }

    /// <summary>The scene asked for; for none or an unknown one the first public one of its kind with room for one more.</summary>
    public Scene? Find(long uid, string type)
    {
        if (scenes.GetValueOrDefault(uid) is { } known
            && known.Type == type
            && (!known.IsPublic || known.Guests < Server.Options.SceneSize + FriendPlaces))
            return known;
        if (!IsKind(type)) return null;
        return scenes.Values.FirstOrDefault(scene => scene.IsPublic && scene.Type == type && scene.Guests < Server.Options.SceneSize)
            ?? Open(type, isPublic: true);
    }

    /// <summary>Begins a scene. One that stays empty for a minute ends.</summary>
    public Scene Open(string type, bool isPublic = false)
    {
        // Into others' games comes only who was told the number.
        var uid = isPublic
            ? ++lastUid
            : ((long)RandomNumberGenerator.GetInt32(1, 1 << 20) << 31) + RandomNumberGenerator.GetInt32(int.MaxValue);
        var scene = new Scene(Server, uid, type, isPublic);
        scenes.Add(scene.Uid, scene);
        Server.NotifyFeatures(feature => feature.OnOpened(scene));
        return scene;
    }

    internal bool IsOpen(Scene scene) => scenes.GetValueOrDefault(scene.Uid) == scene;

    internal bool IsKind(string type) =>
        type.Length > 0 && Server.Tables.Get<TableSceneInfo>()?.Rows.Exists(row => row.ServerType == type) == true;

    /// <summary>Numbers that are none would spread to everybody's screen.</summary>
    private static bool IsSound(PlayerTransform transform) =>
        float.IsFinite(
            transform.Position.X + transform.Position.Y + transform.Position.Z + transform.Rotation + transform.Speed + transform.SpeedV);

    /// <summary>When they come as well: a park that is killed tells nobody to leave.</summary>
    private void Remember(Scene scene, Player player)
    {
        if (scene.IsPublic && player.Connection is not null) Server.Get<Sessions>().Remember(scene, player);
    }

    private DefProto.Player Describe(Player player)
    {
        var record = player.Describe();
        Server.NotifyFeatures(feature => feature.Describe(player, record));
        return record;
    }

    private void PushFrame(Scene scene)
    {
        if (scene.HasHumanPlayers)
        {
            scene.PushFrame();
        }
        else if (Server.Clock.Now - scene.EmptySince > LongestEmpty)
        {
            scenes.Remove(scene.Uid);
            Server.NotifyFeatures(feature => feature.OnClosed(scene));
        }
    }
}
