using DefProto;
using Tables;

namespace Server;

/// <summary>Who stands on a scene's stage. The scene's host opens and closes it, and may send people off.</summary>
public sealed class Stages(ParkServer server) : Feature(server)
{
    private const int Places = 10;
    private const int Fireworks = 100021;
    private const int Bouquet = 100005;

    private static readonly Refusal Full = new("OBE-061", "当前舞台人数过多");
    private static readonly Refusal NotTheHost = new("OBE-062", "只有主持人可以这样做");
    private static readonly Refusal NoStage = new("OBE-063", "there is no stage here");
    private static readonly Refusal JustSentOff = new("OBE-064", "the host has just sent the player off", "主持人请你先休息一下，过一会儿再上台吧");
    private static readonly Refusal TooOften = new("OBE-065", "everybody has just moved", "大家刚刚才走过来，过一会儿再换吧");

    /// <summary>Who was sent off may try once more.</summary>
    private readonly RateLimit<long> rests = new(server.Clock, TimeSpan.FromSeconds(30), atOnce: 2);

    /// <summary>Everybody in the woods walks along each time.</summary>
    private readonly RateLimit<long> moves = new(server.Clock, TimeSpan.FromSeconds(30), atOnce: 4);

    /// <summary>Whether the stage is open; every scene tells so.</summary>
    internal Stage.Types.State State { get; private set; } = Stage.Types.State.Close;

    internal bool IsOpen => State == Stage.Types.State.Open;

    [Route("room.stage.enter")]
    public Answer<SCStageEnter> Enter(Player player, Scene scene, CSStageEnter request)
    {
        if (scene.Type != "stage") return NoStage;
        if (!rests.Allows(player.Uid)) return JustSentOff;
        var people = scene.Get<Performers>();
        if (people.Contains(player)) return new SCStageEnter();
        if (people.Count >= Places)
        {
            // Those who live here leave their place to a player.
            if (player is Resident || people.Find(other => other is Resident) is not { } resident) return Full;
            people.Remove(resident);
        }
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
        if (!Server.Get<Contests>().IsHost(player)) return NotTheHost;
        Remove(scene, request.KickedPlayerId);
        rests.AddUse(request.KickedPlayerId);
        Server.Get<Contests>().OnSentOff(request.KickedPlayerId);
        return new SCStageKick();
    }

    [Route("room.stage.control")]
    public Answer<SCStageControl> Control(Player player, Scene scene, CSStageControl request)
    {
        if (!Server.Get<Contests>().IsHost(player)) return NotTheHost;
        var opens = request.Action == CSStageControl.Types.Action.Open;
        if (request.Singing) scene.HasSinging = opens;
        else if (opens != IsOpen)
        {
            if (!MayMove()) return TooOften;
            Switch(opens);
        }
        return new SCStageControl();
    }

    internal bool MayMove() => moves.TryTake(AccountStore.Park);

    /// <summary>The host of a singing contest has fireworks and flowers for the singers, which cost nothing.</summary>
    internal bool Honour(Player host, Scene scene, Player singer, int gift)
    {
        if (gift is not (Fireworks or Bouquet) || scene.Type != "stage" || !Server.Get<Contests>().IsHost(host)) return false;
        if (Server.Tables.Get<TableGift>()?.Find(gift) is not { } row) return false;
        Server.Get<Goods>().Hand(host, scene, singer, row);
        return true;
    }

    /// <summary>Opens or closes the stage. Those in the woods go there and come back with it.</summary>
    internal void Switch(bool opens)
    {
        var state = opens ? Stage.Types.State.Open : Stage.Types.State.Close;
        if (state == State) return;
        State = state;
        foreach (var scene in Server.Get<Scenes>().All) scene.StageState = State;
        Server.Get<Contests>().OnStage();
    }

    public override void OnOpened(Scene scene) => scene.StageState = State;

    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Get<Performers>().Count > 0) player.Push("room.stage.update", Describe(scene));
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        Remove(scene, player.Uid);
        if (Server.Get<Contests>().IsHost(player)) scene.HasSinging = false;
    }

    private static SCStageUpdate Describe(Scene scene) => new() { Players = { scene.Get<Performers>().Select(player => player.Uid) } };

    private static void Tell(Scene scene) => scene.Push("room.stage.update", Describe(scene));

    private static void Remove(Scene scene, long uid)
    {
        if (scene.Get<Performers>().RemoveAll(player => player.Uid == uid) > 0) Tell(scene);
    }
}
