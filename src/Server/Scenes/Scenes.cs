using DefProto;
using Tables;

namespace Server;

/// <summary>The scenes of the park: who stands in which, and the frames that show them to each other.</summary>
public sealed class Scenes : Feature
{
    private static readonly TimeSpan FrameTime = TimeSpan.FromMilliseconds(100);
    private static readonly Refusal NoScene = new("OBE-100", "there is no scene of that kind");

    private readonly Dictionary<long, Scene> scenes = [];
    private long lastUid = 1000;

    public Scenes(ParkServer server) : base(server) => server.Clock.Every(FrameTime, PushFrames);

    [Route("game.scene.join")]
    public Answer<SCRoomSceneJoin> Join(Player player, CSRoomSceneJoin request)
    {
        if (Find(request.SceneUid, request.SceneType) is not { } scene) return NoScene;
        Leave(player);
        player.Scene = scene;
        scene.Add(player);
        scene.Push("room.player.join", new SCPlayerJoin { Players = { player.Describe() } }, except: player);
        Server.Tell(feature => feature.OnJoined(scene, player));
        return new SCRoomSceneJoin { SceneDetail = scene.Info, Players = { scene.Players.Select(other => other.Describe()) } };
    }

    [Route("room.scene.exit")]
    public SCRoomSceneExit Exit(Player player, CSRoomSceneExit request)
    {
        Leave(player);
        return new SCRoomSceneExit();
    }

    [Route("game.scene.list")]
    public SCSceneList List(Player player, CSSceneList request) => new() { List = { scenes.Values.Select(scene => scene.Info) } };

    [Route("room.scene.notice")]
    public SCRoomSceneNotice Notice(Player player, CSRoomSceneNotice request) =>
        new() { Content = "欢迎来到星屿游苑！\n请文明游玩，爱护花草，祝你玩得开心。" };

    [Route("room.player.update")]
    public void Update(Player player, CSPlayerUpdate request)
    {
        if (player.Scene is not { } scene) return;
        if (request.Transform is { Position: not null } transform && IsSound(transform)) player.Transform = transform;
        if (request.State is { } state) player.State = state;
        scene.Move(player);
    }

    public override void OnLogout(Player player) => Leave(player);

    /// <summary>Takes a player out of the scene that they stand in, if any.</summary>
    public void Leave(Player player)
    {
        if (player.Scene is not { } scene) return;
        Server.Tell(feature => feature.OnLeaving(scene, player));
        scene.Remove(player);
        player.Scene = null;
        scene.Push("room.player.exit", new SCPlayerExit { Players = { new DefProto.Player { Uid = player.Uid } } });
        if (scene.Players.Count == 0) scenes.Remove(scene.Uid);
    }

    /// <summary>The scene asked for; for none or an unknown one the first of its kind, made when there is none.</summary>
    public Scene? Find(long uid, string type)
    {
        if (scenes.GetValueOrDefault(uid) is { } known && known.Type == type) return known;
        if (scenes.Values.FirstOrDefault(scene => scene.Type == type) is { } first) return first;
        if (type.Length == 0 || Server.Tables.Get<TableSceneInfo>()?.Rows.Exists(row => row.ServerType == type) != true) return null;
        var scene = new Scene(++lastUid, type, Server.Clock.Milliseconds);
        scenes.Add(scene.Uid, scene);
        return scene;
    }

    /// <summary>Numbers that are none would spread to everybody's screen.</summary>
    private static bool IsSound(PlayerTransform transform) =>
        float.IsFinite(transform.Position.X + transform.Position.Y + transform.Position.Z + transform.Rotation + transform.Speed + transform.SpeedV);

    private void PushFrames()
    {
        foreach (var scene in scenes.Values) scene.PushFrame();
    }
}
