/*
 * Wraps the race's requests in Ask, which takes the route, the message and callbacks for success
 * and failure. The callbacks are optional, and several methods drop the server's answer and only
 * signal that it came. In the other direction, two pushes store their data in ParkourDataManager,
 * and the start push then raises an event for the course.
 */
using DefProto;
using Google.Protobuf.WellKnownTypes;

namespace GameServer;

/// <summary>Sends the player's actions in a parkour race to the server, and handles the message that starts a race.</summary>
public sealed partial class GameService
{
    public void ParkourGameQuit(Action<SCParkourQuit>? success = null, Action<string, string>? error = null) =>
        Ask("room.parkour.quit", new CSParkourQuit(), success, error);

    public void ParkourGameEnd(Action<SCParkourEnd>? success = null, Action<string, string>? error = null) =>
        Ask("room.parkour.end", new CSParkourEnd(), success, error);

    public void OnCSParkourRenew(bool isAgree, Action? success = null, Action<string, string>? error = null) =>
        Ask<SCParkourRenew>("room.parkour.renew", new CSParkourRenew { Agree = isAgree }, _ => success?.Invoke(), error);

    /// <summary>
    /// The rebornId is sent as given, without a check that such a checkpoint exists.
    /// </summary>
    public void ParkourDeath(int rebornId, Action? success = null, Action<string, string>? error = null) =>
        Ask<SCParkourDeath>("room.parkour.death", new CSParkourDeath { RebornId = rebornId }, _ => success?.Invoke(), error);

    /// <summary>Tells all players in the race what has happened to a piece of the course.</summary>
    public void ParkourMachineSync(int type, Any dat, Action? action_succ = null, Action<string, string>? action_error = null) =>
        Ask<SCMachineSync>(
            "room.machine.sync", new CSMachineSync { Data = new MachineData { Type = type, Data = dat } }, _ => action_succ?.Invoke(),
            action_error);

    /// <summary>
    /// The IDs are added to the message's own list, so the sequence is read once, here, and must
    /// not be null.
    /// </summary>
    public void ParkourMachineAction(
        IEnumerable<int> machineIDs, Action<SCMachineAction>? action_succ = null, Action<string, string>? action_error = null) =>
        Ask("room.machine.action", new CSMachineAction { ActiveMachineId = { machineIDs } }, action_succ, action_error);

    [Push("room.parkour.start_push")]
    private void OnSCParkourStartPush(SCParkourStartPush push)
    {
        // The time must be stored before the event is raised, because GameStartLimit reads it in
        // its handler to set the barriers and the countdown.
        ParkourDataManager.Instance.FennikBeginTimeStamp = push.BeginTimestamp;
        EventDispatcher.Instance.DispatchEvent(EventType.FennikParkourGameStart);
    }

    [Push("game.match.enter_push")]
    private void OnSCMatchEnterPush(SCMatchEnterPush push) => ParkourDataManager.Instance.OnMatchEnterPush(push, false);
}
