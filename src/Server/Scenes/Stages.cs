using DefProto;

namespace Server;

/// <summary>Who stands on a scene's stage. The scene's host opens and closes it, and may send people off.</summary>
public sealed class Stages(ParkServer server) : Feature(server)
{
    private const int Places = 10;
    private static readonly Refusal Full = new("OBE-061", "当前舞台人数过多");
    private static readonly Refusal NotTheHost = new("OBE-062", "只有主持人可以这样做");

    [Route("room.stage.enter")]
    public Answer<SCStageEnter> Enter(Player player, Scene scene, CSStageEnter request)
    {
        var people = scene.Get<Performers>();
        if (people.Contains(player)) return new SCStageEnter();
        if (people.Count >= Places) return Full;
        people.Add(player);
        Tell(scene);
        return new SCStageEnter();
    }

    [Route("room.stage.exit")]
    public SCStageExit Exit(Player player, Scene scene, CSStageExit request)
    {
        Remove(scene, player.Uid);
        return new SCStageExit();
    }

    [Route("room.stage.kick")]
    public Answer<SCStageKick> Kick(Player player, Scene scene, CSStageKick request)
    {
        if (scene.Info.HostPlayerUid != player.Uid) return NotTheHost;
        Remove(scene, request.KickedPlayerId);
        return new SCStageKick();
    }

    [Route("room.stage.control")]
    public Answer<SCStageControl> Control(Player player, Scene scene, CSStageControl request)
    {
        if (scene.Info.HostPlayerUid != player.Uid) return NotTheHost;
        scene.StageState = request.Action == CSStageControl.Types.Action.Open ? Stage.Types.State.Open : Stage.Types.State.Close;
        return new SCStageControl();
    }

    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Get<Performers>().Count > 0) player.Push("room.stage.update", Describe(scene));
    }

    public override void OnLeaving(Scene scene, Player player) => Remove(scene, player.Uid);

    private static SCStageUpdate Describe(Scene scene) => new() { Players = { scene.Get<Performers>().Select(player => player.Uid) } };

    private static void Tell(Scene scene) => scene.Push("room.stage.update", Describe(scene));

    private static void Remove(Scene scene, long uid)
    {
        if (scene.Get<Performers>().RemoveAll(player => player.Uid == uid) > 0) Tell(scene);
    }
}
