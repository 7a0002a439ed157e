using System.Security.Cryptography;
using DefProto;
using Tables;

namespace Server;

/// <summary>Opens and closes the park's scenes, and lets players enter and leave them.</summary>
public sealed class Scenes : Feature
{
    /// <summary>Number of players who can still join their friends in a full scene.</summary>
    private const int ExtraPlaces = 10;
    private static readonly TimeSpan FrameTime = TimeSpan.FromMilliseconds(100);
    private static readonly TimeSpan EmojiTime = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan MaxEmptyTime = TimeSpan.FromMinutes(1);
    private static readonly Refusal NoScene = new("OBE-100", "there is no scene of that kind");
    private static readonly Refusal TooOften = new("OBE-104", "the player has just come in");

    private readonly Dictionary<long, Scene> scenes = [];

    /// <summary>Limits how often a player can enter scenes, because every client there has to create their character.</summary>
    private readonly RateLimit<long> entryLimit;
    private long lastUid = 1000;

    public Scenes(ParkServer server) : base(server)
    {
        entryLimit = new RateLimit<long>(server.Clock, TimeSpan.FromSeconds(1), atOnce: 20);
        server.Clock.RunEvery(FrameTime, () => scenes.Values, UpdateOrCloseScene);
    }

    public IEnumerable<Scene> All => scenes.Values;

    [Route("game.scene.join")]
    public Answer<SCRoomSceneJoin> JoinScene(Player player, CSRoomSceneJoin request)
    {
        if (!entryLimit.TryUse(player.Uid)) return TooOften;
        // Players can only enter the home of their own dog.
        var scene = request.SceneType == DogHomes.SceneType
            ? Server.Get<DogHomes>().GetOrOpenRoom(player)
            : FindOrOpenScene(request.SceneUid, request.SceneType, player.IsTrusted);
        if (scene is null || scene.Get<SceneRound>().Room?.LetsEnter(player) == false) return NoScene;
        // Races between teams from the park can't be watched.
        if (scene.Get<SceneRace>().Race is { IsFromLobby: false } race && race.FindRunner(player) is null) return NoScene;
        Enter(scene, player);
        var reply = new SCRoomSceneJoin { SceneDetail = scene.Info, Players = { scene.Players.Select(CreatePlayerRecord) } };
        Server.NotifyFeatures(feature => feature.AddDetails(scene, reply));
        return reply;
    }

    [Route("room.scene.exit")]
    public SCRoomSceneExit ExitScene(Player player, CSRoomSceneExit request)
    {
        Leave(player);
        return new SCRoomSceneExit();
    }

    [Route("game.scene.list")]
    public SCSceneList ListPublicScenes(Player player, CSSceneList request) =>
        new() { List = { scenes.Values.Where(scene => scene.IsPublic).Select(scene => scene.Info) } };

    [Route("room.player.update")]
    public void UpdatePlayer(Player player, Scene scene, CSPlayerUpdate request)
    {
        // A client can move its own player, and residents that it controls in a mini-game.
        var moved = request.AiPlayerId == 0 ? player : scene.Find(request.AiPlayerId);
        if (moved is null || (moved != player && moved.Simulator != player)) return;
        if (request.Transform is { Position: not null } transform)
        {
            scene.CorrectTransform(transform);
            moved.Transform = transform;
        }
        if (request.State is { } state)
        {
            moved.State.Emoji = state.Emoji;
            moved.State.EmojiDeadLine = Server.Clock.Milliseconds + (long)EmojiTime.TotalMilliseconds;
            if (state.Emoji > 0) Server.Get<Contests>().OnSpeechOrEmoji(moved);
        }
        scene.MarkMoved(moved);
    }

    public override void OnLogout(Player player) => Leave(player);

    /// <summary>Puts a player or resident into a scene. If they are in another scene, they leave it first.</summary>
    public void Enter(Scene scene, Player player)
    {
        Leave(player);
        // Don't move residents, because their position has already been set.
        if (player is not Resident && player.PositionSceneType != scene.Type)
        {
            // Use a saved position as it is, because there may be obstacles or water around it.
            player.Transform = player.LastPlaces.GetValueOrDefault(scene.Type)?.Transform
                ?? new PlayerTransform { Position = scene.FindStandingPlace(default, player) };
        }
        scene.CorrectTransform(player.Transform);
        player.PositionSceneType = scene.Type;
        player.Scene = scene;
        SavePosition(scene, player);
        scene.AddPlayer(player);
        scene.Push("room.player.join", new SCPlayerJoin { Players = { CreatePlayerRecord(player) } }, except: player);
        Server.NotifyFeatures(feature => feature.OnJoined(scene, player));
    }

    /// <summary>Removes a player from the scene that they are in, if any.</summary>
    public void Leave(Player player)
    {
        if (player.Scene is not { } scene) return;
        SavePosition(scene, player);
        Server.NotifyFeatures(feature => feature.OnLeaving(scene, player));
        scene.RemovePlayer(player);
        player.Scene = null;
        // A resident who has left a mini-game isn't moved by a player's client any more.
        player.Simulator = null;
        scene.Push("room.player.exit", new SCPlayerExit { Players = { new DefProto.Player { Uid = player.Uid } } });
    }

    /// <summary>Returns the scene with this uid. If it's full or closed, returns another public scene of the same type instead.</summary>
    /// <param name="ignoresLimit">Whether to return the scene even if it's full. The owner's friends find each other that way after
    /// strangers have filled the park.</param>
    public Scene? FindOrOpenScene(long sceneUid, string sceneType, bool ignoresLimit = false)
    {
        if (scenes.GetValueOrDefault(sceneUid) is { } known
            && known.Type == sceneType
            && (ignoresLimit || !known.IsPublic || known.HumanPlayerCount < Server.Options.SceneSize + ExtraPlaces))
            return known;
        if (!IsSceneType(sceneType)) return null;
        // Bring newcomers to the owner, to most of the owner's friends, or else to the scene with the most players.
        return scenes.Values
            .Where(scene => scene.IsPublic && scene.Type == sceneType)
            .Where(scene => ignoresLimit || scene.HumanPlayerCount < Server.Options.SceneSize)
            .MaxBy(scene => (
                scene.Find(Server.Get<ParkOwner>().Uid) is not null,
                scene.Players.Count(player => player.IsTrusted),
                scene.HumanPlayerCount))
            ?? OpenScene(sceneType, isPublic: true);
    }

    /// <summary>Opens a new scene. It closes after a minute without human players.</summary>
    public Scene OpenScene(string type, bool isPublic = false)
    {
        // Private scenes get a random uid, so that other players can't guess it and enter.
        var uid = isPublic
            ? ++lastUid
            : ((long)RandomNumberGenerator.GetInt32(1, 1 << 20) << 31) + RandomNumberGenerator.GetInt32(int.MaxValue);
        var scene = new Scene(Server, uid, type, isPublic);
        scenes.Add(scene.Uid, scene);
        Server.NotifyFeatures(feature => feature.OnOpened(scene));
        return scene;
    }

    internal bool IsOpen(Scene scene) => scenes.GetValueOrDefault(scene.Uid) == scene;

    internal bool IsSceneType(string type) =>
        type.Length > 0 && Server.Tables.Get<TableSceneInfo>()?.Rows.Exists(row => row.ServerType == type) == true;

    /// <summary>
    /// Saves a player's position in a public scene. This also happens when they enter, in case the server crashes before they leave.
    /// </summary>
    private void SavePosition(Scene scene, Player player)
    {
        if (scene.IsPublic && player.Connection is not null) Server.Get<Sessions>().SavePosition(scene, player);
    }

    private DefProto.Player CreatePlayerRecord(Player player)
    {
        var record = player.CreatePlayerMessage();
        Server.NotifyFeatures(feature => feature.AddDetails(player, record));
        return record;
    }

    private void UpdateOrCloseScene(Scene scene)
    {
        if (scene.HasHumanPlayers)
        {
            scene.PushUpdate();
        }
        else if (Server.Clock.Now - scene.EmptySince > MaxEmptyTime)
        {
            scenes.Remove(scene.Uid);
            Server.NotifyFeatures(feature => feature.OnClosed(scene));
        }
    }
}
