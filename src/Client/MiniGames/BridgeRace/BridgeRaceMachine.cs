using MachineType = DefProto.BridgeRace.Types.MachineType;

namespace Client;

/// <summary>
/// An obstacle in the bridge race, such as a bomb or spikes. It follows the server's clock, so that all clients show the same movement.
/// </summary>
public abstract class BridgeRaceMachine : AdvanceComponent
{
    private long deadTime;

    [NotASetting]
    public long ID { get; private set; }

    [NotASetting]
    public bool IsActive { get; private set; }

    protected long startTime { get; private set; }

    protected TableBridgeRace_Machine? config { get; private set; }

    protected DefProto.BridgeRace.Types.Machine? machineData { get; private set; }

    protected SubGameBridgeRace? subGame { get; private set; }

    /// <summary>Milliseconds until the obstacle disappears, or a negative number after that.</summary>
    protected long TimeLeft => deadTime < 1 ? long.MaxValue : deadTime - TimeUtil.GetServerTimeStampToMilliseconds_FromCache();

    public static TableBridgeRace_Machine? GetMachineTable(int machineType) =>
        TableManager.Instance.GetBridgeRace_Machine(row => row.Type == machineType);

    public static BridgeRaceMachine? CreateMachine(int machineType, int subType)
    {
        if (GetMachineTable(machineType) is not { TemplatePath: { } path } row) return null;
        if (machineType == (int)MachineType.Mtmarsh) path = path.Replace("{subtype}", $"{subType}", StringComparison.Ordinal);
        var machine = ResourceManager.Instance.LoadSceneObject(path)?.Get<BridgeRaceMachine>();
        machine?.config = row;
        return machine;
    }

    public void InitData(DefProto.BridgeRace.Types.Machine data)
    {
        IsActive = true;
        ID = data.Id;
        Transform.LocalPosition = data.Position;
        (startTime, deadTime, machineData) = (data.StartTimestamp, data.Deadline, data);
        InitMachineState();
    }

    /// <summary>Called when a racer touches the obstacle.</summary>
    /// <param name="dir">Horizontal direction from the obstacle to the racer.</param>
    public virtual void TriggerPlayer(BridgeRacePlayer player, Vector3 dir) { }

    public virtual void UntriggerPlayer(BridgeRacePlayer player) { }

    protected virtual void InitMachineState() { }

    protected virtual void UpdateTime() { }

    protected virtual void TimeOutFinish()
    {
        IsActive = false;
        subGame?.RemoveMachine(ID);
    }

    protected override void OnCreate() => subGame = SubGameManager.Instance.GetCurrentSubGame<SubGameBridgeRace>();

    protected override void OnFrame()
    {
        if (TimeLeft >= 0) UpdateTime();
        else if (IsActive) TimeOutFinish();
    }

    private protected bool CanHit(BridgeRacePlayer player) => player.ControlBySelf() && !player.Invincible() && subGame?.GameActing == true;

    private protected void ReportHit(BridgeRacePlayer player, Vector3 direction) =>
        GameService.Instance.BridgeRaceMachineHit(ID, player.playerData.uid, direction);
}
