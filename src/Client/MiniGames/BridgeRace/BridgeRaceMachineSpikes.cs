/*
 * Derives the position of the spikes from server time instead of a running timer, so clients with
 * the same start time and settings agree. Racers are hit on entry if possible, then again from
 * UpdateTime while they stay in the area. Both paths go through HitPlayer, which stores the time
 * that the next interval is measured from.
 */
using SpikesState = DefProto.BridgeRace.Types.Machine.Types.SpikesState;

namespace Client;

/// <summary>Spikes in the bridge race, which come out of the ground at regular intervals.</summary>
public sealed class BridgeRaceMachineSpikes : BridgeRaceMachine
{
    private const double ReportInterval = 0.2;

    public Animator anim;

    /// <summary>The racers on the spikes, each with the time of their last reported hit, in seconds of real time.</summary>
    private readonly Dictionary<BridgeRacePlayer, double> inAreaPlayers = [];
    private readonly List<BridgeRacePlayer> due = [];
    private long timeOffset;
    private int switchTime;

    [NotASetting]
    public bool isUp { get; private set; }

    public override void TriggerPlayer(BridgeRacePlayer player, Vector3 dir)
    {
        // The time 0 means no hit yet, so a racer who can't be hit on entry needn't wait for an
        // interval later.
        inAreaPlayers.TryAdd(player, 0);
        if (IsActive && CanHit(player)) HitPlayer(player);
    }

    public override void UntriggerPlayer(BridgeRacePlayer player) => inAreaPlayers.Remove(player);

    protected override void InitMachineState()
    {
        if (config is not null)
        {
            switchTime = (int)(config.SwitchTime * 1000);
            if (machineData?.SpikesInitialState == SpikesState.Show) timeOffset = switchTime;
        }
        UpdateSpikes();
    }

    protected override void UpdateTime()
    {
        UpdateSpikes();
        if (!IsActive || inAreaPlayers.Count == 0 || subGame?.GameActing != true) return;
        // Hits are collected first because HitPlayer writes to inAreaPlayers, which is being
        // enumerated here.
        due.Clear();
        foreach (var (player, last) in inAreaPlayers)
            if (player.IsAlive() && CanHit(player) && World.Time.RealNow - last > ReportInterval) due.Add(player);
        foreach (var player in due) HitPlayer(player);
    }

    private void UpdateSpikes()
    {
        var passed = TimeUtil.GetServerTimeStampToMilliseconds_FromCache() + timeOffset - startTime;
        // With a switchTime of 2000 the cycle is 4000 ms: 1500 is down, 3500 is up. An offset of
        // 2000 swaps the halves. Zero would make the remainder throw.
        if (switchTime != 0) passed %= switchTime * 2;
        var up = passed > switchTime;
        if (up == isUp) return;
        isUp = up;
        anim.SetBool("IsUp", up);
    }

    private void HitPlayer(BridgeRacePlayer player)
    {
        inAreaPlayers[player] = World.Time.RealNow;
        ReportHit(player, default);
    }
}
