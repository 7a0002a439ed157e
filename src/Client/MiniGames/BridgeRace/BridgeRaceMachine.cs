using MachineType = DefProto.BridgeRace.Types.MachineType;

namespace Client;

/// <summary>Something in the racers' way. All clients see it move alike, since it goes by the server's clock.</summary>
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

    /// <summary>Milliseconds until its end; negative after it.</summary>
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

    /// <param name="dir">From the machine to the racer, level.</param>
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

    private protected void Report(BridgeRacePlayer player, Vector3 dir) =>
        GameService.Instance.BridgeRaceMachineHit(ID, player.playerData.uid, dir);
}
