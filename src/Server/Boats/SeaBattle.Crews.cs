using DefProto;
using EOpCode = DefProto.CSBoatOperate.Types.EOpCode;

namespace Server;

/// <summary>Handles what players do in their boat, such as steering and going home.</summary>
public sealed partial class SeaBattle
{
    private static readonly TimeSpan MaxSilentTime = TimeSpan.FromSeconds(4);

    /// <summary>How long a boat may take to sail home before the server takes it there.</summary>
    private static readonly TimeSpan MaxReturnTime = TimeSpan.FromSeconds(25);

    /// <summary>
    /// Limits how far players can move their boats. Each centimetre counts as one use. The keys are the players' uids, so that the limit
    /// still applies when they set out again.
    /// </summary>
    private readonly RateLimit<long> moveLimit;

    private static readonly Refusal NotAtSea = new("OBE-301", "the player is in no boat");

    /// <summary>Stores the position of a boat, as sent by the client that moves it.</summary>
    [Route("room.boat.update")]
    public void UpdateBoatPosition(Player player, Scene scene, CSBoatUpdate request)
    {
        var sea = scene.Get<Sea>();
        if (sea.FindCrew(player) is not { } crew || crew.Simulator != player || request.Transform is not { Position: { } place } pose)
            return;
        if (!float.IsFinite(place.X + place.Y + place.Z + pose.Rotation + pose.Speed)) return;
        // Boats can't leave the water. Otherwise, a modified client could drive one through the players in the park.
        place.Y = SeaLevel;
        var ground = scene.Map.Ground;
        if (!ground.FindNearest(place, PositionTolerance, out _, ground.GetAreaMaskFrom("SeaLevel"))) return;
        // Boats can't keep jumping around. Otherwise, one that nobody sees could collect everything.
        var sailors = crew.Players.Where(sailor => sailor is not Resident).Select(sailor => sailor.Uid).ToList();
        if (!sailors.TrueForAll(moveLimit.IsUseAllowed)) return;
        // A new boat has no position yet, but it starts at its mooring.
        if (crew.Position == default && scene.Map.FindNumberedObjects("Boat", "ID").TryGetValue(crew.BoatId, out var mooring))
            crew.Transform = new Transform { Position = mooring.Transform.Position };
        var distance = System.Numerics.Vector2.Distance(crew.Position, new(place.X, place.Z));
        foreach (var uid in sailors) moveLimit.AddUse(uid, (int)(distance * 100));
        crew.Transform = pose;
        crew.SilentTime = default;
        sea.HasChanges = true;
    }

    /// <summary>Handles a pressed or released steering button.</summary>
    [Route("room.boat.operate")]
    public void HandleSteeringButton(Player player, Scene scene, CSBoatOperate request)
    {
        if (scene.Get<Sea>().FindCrew(player) is not { } crew) return;
        crew.RememberButtonState(player, request.Opcode, request.IsPressed);
        // Push the changes of both engines in one message. Otherwise, one engine would start first and turn the boat.
        var push = new SCBoatOperatePush();
        for (var seat = 0; seat < crew.EngineDirections.Length; seat++)
        {
            var worker = crew.Players[seat];
            // A resident has no buttons to press, so the player steers the resident's engine as well.
            if (worker != player && worker is not Resident) continue;
            var (before, now) = (crew.EngineDirections[seat], crew.GetEngineDirection(player, isLeftEngine: seat == 0));
            if (before == now) continue;
            crew.EngineDirections[seat] = now;
            if (before != 0) push.Data.Add(CreateEngineChange(worker, before, false));
            if (now != 0) push.Data.Add(CreateEngineChange(worker, now, true));
        }
        if (push.Data.Count > 0) scene.Push("room.boat.operate_push", push);
    }

    [Route("room.boat.attackstate")]
    public SCBoatAttackState AcknowledgeAiming(Player player, Scene scene, CSBoatAttackState request) => new();

    /// <summary>Makes a boat sail home, or lets its players steer again if they have changed their minds.</summary>
    [Route("room.boat.gotobasestate")]
    public Answer<SCBoatGotoBaseState> StartOrCancelReturn(Player player, Scene scene, CSBoatGotoBaseState request)
    {
        if (scene.Get<Sea>().FindCrew(player) is not { } crew) return NotAtSea;
        if (request.IsEnter) crew.ReturnRequests.TryAdd(player, Server.Clock.Now + MaxReturnTime);
        else crew.ReturnRequests.Remove(player);
        crew.IsGoingHome = request.IsEnter;
        foreach (var mate in crew.Players)
            mate.Push("room.boat.gotobasestate_push", new SCBoatGotoBaseStatePush { IsEnter = request.IsEnter });
        return new SCBoatGotoBaseState();
    }

    [Route("room.boat.transferleader")]
    public Answer<SCBoatTransferLeader> HandOverBoatControl(Player player, Scene scene, CSBoatTransferLeader request)
    {
        var sea = scene.Get<Sea>();
        if (sea.FindCrew(player) is not { } crew) return NotAtSea;
        ReplaceSimulator(sea, crew, player);
        return new SCBoatTransferLeader();
    }

    private void ReturnBoatIfOverdue(Sea sea, BoatCrew crew)
    {
        if (crew.ReturnRequests.FirstOrDefault(request => request.Value <= Server.Clock.Now).Key is not { } leaver) return;
        Notices.ShowWhoLeft(leaver, crew.Players);
        ReturnBoat(sea, crew);
    }

    /// <summary>Lets the other player's client move the boat if the current one has sent no position for a few seconds.</summary>
    private static void ReplaceSilentSimulator(Sea sea, BoatCrew crew)
    {
        crew.SilentTime = crew.ShouldMove ? crew.SilentTime + StepTime : default;
        if (crew.SilentTime < MaxSilentTime) return;
        crew.SilentTime = default;
        ReplaceSimulator(sea, crew, crew.Simulator);
    }

    /// <summary>Lets the other player's client move the boat. Nothing changes if that player is a resident.</summary>
    private static void ReplaceSimulator(Sea sea, BoatCrew crew, Player oldSimulator)
    {
        if (crew.Simulator != oldSimulator
            || crew.Players.FirstOrDefault(mate => mate != oldSimulator && mate is not Resident) is not { } next) return;
        crew.Simulator = next;
        sea.HasChanges = true;
    }

    private static SCBoatOperatePush.Types.Data CreateEngineChange(Player player, int direction, bool isPressed) =>
        new() { PlayerUid = player.Uid, Opcode = direction > 0 ? EOpCode.Forward : EOpCode.Backward, IsPressed = isPressed };
}
