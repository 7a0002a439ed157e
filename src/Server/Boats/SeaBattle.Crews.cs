using DefProto;
using EOpCode = DefProto.CSBoatOperate.Types.EOpCode;

namespace Server;

/// <summary>What crews do with their boats.</summary>
public sealed partial class SeaBattle
{
    private static readonly TimeSpan LongestUnheard = TimeSpan.FromSeconds(4);

    /// <summary>Who wants to go, goes, whatever their mate does.</summary>
    private static readonly TimeSpan LongestWayHome = TimeSpan.FromSeconds(25);

    private static readonly Refusal NotAtSea = new("OBE-301", "the player is in no boat");

    /// <summary>Where a boat is, from whoever steers it.</summary>
    [Route("room.boat.update")]
    public void Move(Player player, Scene scene, CSBoatUpdate request)
    {
        var sea = scene.Get<Sea>();
        if (sea.Find(player) is not { } crew || crew.Simulator != player || request.Transform is not { Position: { } place } pose) return;
        if (!float.IsFinite(place.X + place.Y + place.Z + pose.Rotation + pose.Speed)) return;
        crew.Transform = pose;
        crew.Unheard = default;
        sea.IsNews = true;
    }

    /// <summary>A press works when it comes back, for whoever pressed as well.</summary>
    [Route("room.boat.operate")]
    public void Operate(Player player, Scene scene, CSBoatOperate request)
    {
        if (scene.Get<Sea>().Find(player) is not { } crew) return;
        crew.Press(player, request.Opcode, request.IsPressed);
        // All in one message: an engine that hears of it later than the other turns the boat.
        var news = new SCBoatOperatePush();
        for (var seat = 0; seat < crew.Engines.Length; seat++)
        {
            var worker = crew.Players[seat];
            // A resident's engine does what the player beside them wants.
            if (worker != player && worker is not Resident) continue;
            var (before, now) = (crew.Engines[seat], crew.Steer(player, isLeft: seat == 0));
            if (before == now) continue;
            crew.Engines[seat] = now;
            if (before != 0) news.Data.Add(Describe(worker, before, false));
            if (now != 0) news.Data.Add(Describe(worker, now, true));
        }
        if (news.Data.Count > 0) scene.Push("room.boat.operate_push", news);
    }

    [Route("room.boat.attackstate")]
    public SCBoatAttackState Aim(Player player, Scene scene, CSBoatAttackState request) => new();

    /// <summary>
    /// Somebody wants to be taken home, or would rather steer again. A mate who takes the helm meanwhile, and lets it go, ends no wish
    /// and has none.
    /// </summary>
    [Route("room.boat.gotobasestate")]
    public Answer<SCBoatGotoBaseState> GoHome(Player player, Scene scene, CSBoatGotoBaseState request)
    {
        if (scene.Get<Sea>().Find(player) is not { } crew) return NotAtSea;
        if (request.IsEnter) crew.Leaver ??= (player, Server.Clock.Now + LongestWayHome);
        else if (crew.Leaver?.Player == player) crew.Leaver = null;
        crew.IsGoingHome = request.IsEnter;
        foreach (var mate in crew.Players)
            mate.Push("room.boat.gotobasestate_push", new SCBoatGotoBaseStatePush { IsEnter = request.IsEnter });
        return new SCBoatGotoBaseState();
    }

    [Route("room.boat.transferleader")]
    public Answer<SCBoatTransferLeader> TransferLeader(Player player, Scene scene, CSBoatTransferLeader request)
    {
        var sea = scene.Get<Sea>();
        if (sea.Find(player) is not { } crew) return NotAtSea;
        HandOver(sea, crew, player);
        return new SCBoatTransferLeader();
    }

    private void LetGo(Sea sea, BoatCrew crew)
    {
        if (crew.Leaver is not var (leaver, until) || Server.Clock.Now < until) return;
        Notices.TellWhoLeft(leaver, crew.Players);
        Free(sea, crew);
    }

    /// <summary>When whoever steers can't be heard, their mate takes over.</summary>
    private static void ListenTo(Sea sea, BoatCrew crew)
    {
        crew.Unheard = crew.ShouldMove ? crew.Unheard + StepTime : default;
        if (crew.Unheard < LongestUnheard) return;
        crew.Unheard = default;
        HandOver(sea, crew, crew.Simulator);
    }

    /// <summary>Residents have no client that could take over.</summary>
    private static void HandOver(Sea sea, BoatCrew crew, Player from)
    {
        if (crew.Simulator != from || crew.Players.FirstOrDefault(mate => mate != from && mate is not Resident) is not { } next) return;
        crew.Simulator = next;
        sea.IsNews = true;
    }

    private static SCBoatOperatePush.Types.Data Describe(Player player, int way, bool isPressed) =>
        new() { PlayerUid = player.Uid, Opcode = way > 0 ? EOpCode.Forward : EOpCode.Backward, IsPressed = isPressed };
}
