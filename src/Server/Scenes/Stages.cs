using DefProto;
using Tables;

namespace Server;

/// <summary>The stage, on which players and residents sing for others. The contest host can open it, close it and remove singers.</summary>
public sealed class Stages(ParkServer server) : Feature(server)
{
    private const int MaxPerformers = 10;
    private const int Fireworks = 100021;
    private const int Bouquet = 100005;

    /// <summary>How long players can stay on a full stage. This is enough for a song.</summary>
    private static readonly TimeSpan MinTurn = TimeSpan.FromMinutes(6);

    /// <summary>Time after which a player who comes back gets another turn. Before that, their last turn continues.</summary>
    private static readonly TimeSpan TurnInterval = TimeSpan.FromMinutes(20);

    private static readonly Refusal Full = new("OBE-061", "当前舞台人数过多");
    private static readonly Refusal EnteredOften = new(
        "OBE-068", "the player has just entered the stage several times", "你刚刚上过台，歇几秒再来吧");
    private static readonly Refusal NotTheHost = new("OBE-062", "只有主持人可以这样做");
    private static readonly Refusal NoStage = new("OBE-063", "there is no stage here");
    private static readonly Refusal JustSentOff = new("OBE-064", "the host has just sent the player off", "主持人请你先休息一下，过一会儿再上台吧");
    private static readonly Refusal TooOften = new("OBE-065", "everybody has just moved", "大家刚刚才走过来，过一会儿再换吧");

    /// <summary>Limits how often a player can return to the stage after the contest host has removed them.</summary>
    private readonly RateLimit<long> returnLimit = new(server.Clock, TimeSpan.FromSeconds(30), atOnce: 2);

    /// <summary>Limits how often the stage can open or close, because everyone in the woods has to move each time.</summary>
    private readonly RateLimit<long> switchLimit = new(server.Clock, TimeSpan.FromSeconds(30), atOnce: 4);

    /// <summary>Limits how often players can enter the stage, because the audience applauds each time.</summary>
    private readonly RateLimit<long> entryLimit = new(server.Clock, TimeSpan.FromSeconds(10), atOnce: 5);

    /// <summary>When each player's last turn on the stage began, by the player's uid.</summary>
    private readonly Dictionary<long, DateTimeOffset> entryTimes = [];

    /// <summary>Whether the stage is open. It opens and closes in all scenes at once.</summary>
    internal Stage.Types.State State { get; private set; } = Stage.Types.State.Close;

    internal bool IsOpen => State == Stage.Types.State.Open;

    [Route("room.stage.enter")]
    public Answer<SCStageEnter> EnterStage(Player player, Scene scene, CSStageEnter request)
    {
        if (scene.Type != "stage") return NoStage;
        if (!returnLimit.IsUseAllowed(player.Uid)) return JustSentOff;
        var performers = scene.Get<Performers>();
        if (performers.Contains(player)) return new SCStageEnter();
        if (!entryLimit.IsUseAllowed(player.Uid)) return EnteredOften;
        if (performers.Count >= MaxPerformers)
        {
            // If the stage is full, a resident makes room for the player, or else the player who has been on it for the longest time.
            // Strangers can't replace the owner's friends, but have to make room for them at once.
            var leaver = performers.Find(performer => performer is Resident)
                ?? performers.Find(performer => player.IsStranger
                    ? performer.IsStranger && HasHadTurn(performer) : performer.IsStranger || HasHadTurn(performer));
            if (player is Resident || leaver is null) return Full;
            performers.Remove(leaver);
            Notices.ShowToast(leaver, $"舞台满了，先让{player.Name}唱一会儿吧");
        }
        performers.Add(player);
        if (player is not Resident) entryLimit.AddUse(player.Uid);
        if (!entryTimes.TryGetValue(player.Uid, out var lastEntry) || Server.Clock.Now - lastEntry > TurnInterval)
            entryTimes[player.Uid] = Server.Clock.Now;
        PushPerformers(scene);
        return new SCStageEnter();
    }

    [Route("room.stage.exit")]
    public SCStageExit ExitStage(Player player, Scene scene, CSStageExit request)
    {
        RemovePerformer(scene, player.Uid);
        return new SCStageExit();
    }

    [Route("room.stage.kick")]
    public Answer<SCStageKick> KickPerformer(Player player, Scene scene, CSStageKick request)
    {
        if (!Server.Get<Contests>().TryActAsHost(player)) return NotTheHost;
        // Any stranger can become the host, but the owner's friends should be able to sing.
        if (!player.IsTrusted && Server.Find(request.KickedPlayerId) is { IsTrusted: true }) return NotTheHost;
        if (!RemovePerformer(scene, request.KickedPlayerId)) return new SCStageKick();
        returnLimit.AddUse(request.KickedPlayerId);
        Server.Get<Contests>().OnSingerSentOffStage(request.KickedPlayerId);
        return new SCStageKick();
    }

    [Route("room.stage.control")]
    public Answer<SCStageControl> ControlStage(Player player, Scene scene, CSStageControl request)
    {
        if (!Server.Get<Contests>().TryActAsHost(player)) return NotTheHost;
        var opens = request.Action == CSStageControl.Types.Action.Open;
        if (request.Singing) scene.HasSinging = opens;
        else if (opens != IsOpen)
        {
            if (!TryCountStageSwitch()) return TooOften;
            SetStageOpen(opens);
        }
        return new SCStageControl();
    }

    internal bool TryCountStageSwitch() => switchLimit.TryUse(AccountStore.ParkUid);

    /// <summary>Lets the contest host give a singer fireworks or flowers for free. Returns false if the gift isn't free.</summary>
    internal bool TryGiveFreeGift(Player host, Scene scene, Player singer, int giftId)
    {
        if (giftId is not (Fireworks or Bouquet) || scene.Type != "stage" || !Server.Get<Contests>().IsHost(host)) return false;
        if (Server.Tables.Get<TableGift>()?.Find(giftId) is not { } row) return false;
        Server.Get<Goods>().DeliverGift(host, scene, singer, row);
        return true;
    }

    /// <summary>Opens or closes the stage. Everyone in the woods moves to the stage when it opens, and back when it closes.</summary>
    internal void SetStageOpen(bool isOpen)
    {
        var state = isOpen ? Stage.Types.State.Open : Stage.Types.State.Close;
        if (state == State) return;
        State = state;
        foreach (var scene in Server.Get<Scenes>().All) scene.StageState = State;
        Server.Get<Contests>().OnStageOpenedOrClosed();
    }

    public override void OnOpened(Scene scene) => scene.StageState = State;

    public override void OnJoined(Scene scene, Player player)
    {
        if (scene.Get<Performers>().Count > 0) player.Push("room.stage.update", CreatePerformersMessage(scene));
    }

    public override void OnLeaving(Scene scene, Player player)
    {
        RemovePerformer(scene, player.Uid);
        if (Server.Get<Contests>().IsHost(player)) scene.HasSinging = false;
    }

    private bool HasHadTurn(Player performer) => Server.Clock.Now - entryTimes[performer.Uid] > MinTurn;

    private static SCStageUpdate CreatePerformersMessage(Scene scene) =>
        new() { Players = { scene.Get<Performers>().Select(player => player.Uid) } };

    private static void PushPerformers(Scene scene) => scene.Push("room.stage.update", CreatePerformersMessage(scene));

    private static bool RemovePerformer(Scene scene, long uid)
    {
        if (scene.Get<Performers>().RemoveAll(player => player.Uid == uid) == 0) return false;
        PushPerformers(scene);
        return true;
    }
}
