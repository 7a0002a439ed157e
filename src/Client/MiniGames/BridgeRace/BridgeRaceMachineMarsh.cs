/*
 * Sets a racer's marsh speed ratio on entry and puts it back to 1 on exit or when the marsh times
 * out. The list also takes racers who enter while the marsh is inactive.
 */
namespace Client;

/// <summary>A marsh in the bridge race, which slows down the racers who walk through it.</summary>
public sealed class BridgeRaceMachineMarsh : BridgeRaceMachine
{
    private readonly List<BridgeRacePlayer> triggerPlayers = [];
    private TableBridgeRace_Buff? bufConfig;

    public override void TriggerPlayer(BridgeRacePlayer player, Vector3 dir)
    {
        // Remove takes out one entry only, so a duplicate would keep a racer listed after they
        // left.
        if (!triggerPlayers.Contains(player)) triggerPlayers.Add(player);
        if (IsActive && bufConfig is not null) player.SetMarshSpeedRatio(bufConfig.SpeedupParam);
    }

    public override void UntriggerPlayer(BridgeRacePlayer player)
    {
        triggerPlayers.Remove(player);
        if (IsActive) player.SetMarshSpeedRatio(1);
    }

    protected override void InitMachineState()
    {
        // Uses the first buff type only. Without one, bufConfig stays null and entering changes no
        // speed.
        if (config?.Buffs is [var type, ..]) bufConfig = TableManager.Instance.GetBridgeRace_Buff(row => row.Type == type);
    }

    protected override void TimeOutFinish()
    {
        base.TimeOutFinish();
        Util.DestroySceneObject(this);
        foreach (var player in triggerPlayers)
            if (player.IsAlive()) player.SetMarshSpeedRatio(1);
    }
}
