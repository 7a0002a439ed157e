/*
 * Waits on the countdown in TimeLeft and starts the trembling animation once, when 1000 ms or less
 * remain. At time-out it leaves smoke behind, removes itself and reports a hit for each racer in
 * range who can be hit.
 */
namespace Client;

/// <summary>A bomb in the bridge race. It trembles for a second before it explodes.</summary>
public sealed class BridgeRaceMachineBomb : BridgeRaceMachine
{
    private const float BOMB_RANGE = 2;
    private const int WarningTime = 1000;
    private const int SmokeTime = 4000;

    public Animator anim;

    private bool inWarningState;

    protected override void InitMachineState() => anim.Enabled = false;

    protected override void UpdateTime()
    {
        if (inWarningState || TimeLeft > WarningTime) return;
        anim.Enabled = inWarningState = true;
    }

    protected override void TimeOutFinish()
    {
        base.TimeOutFinish();
        // Kept before the bomb is destroyed, since the distance checks below still need it.
        var place = Transform.Position;
        if (ResourceManager.Instance.LoadSceneObject(SubGameBridgeRace.Folder + "Explosion") is { } smoke)
        {
            smoke.Transform.Position = place;
            smoke.DestroyAfter(SmokeTime);
        }
        Util.DestroySceneObject(this);
        foreach (var player in subGame?.Players ?? [])
        {
            var way = player.Transform.Position - place;
            // A racer exactly 2 units away is out of range.
            if (way.Length() < BOMB_RANGE && CanHit(player)) ReportHit(player, Maths.Normalize(way));
        }
    }
}
