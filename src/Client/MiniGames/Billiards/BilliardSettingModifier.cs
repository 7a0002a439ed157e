namespace Client;

/// <summary>Changes the speed of time and the physics while the billiards scene is loaded, and restores them afterwards.</summary>
public sealed class BilliardSettingModifier : Component
{
    private (float Scale, float Step, Vector3 Gravity, float Bounce, float Sleep, int Iterations) before;

    protected override void OnCreate()
    {
        SetBilliardSettings();
    }

    protected override void OnDestroy()
    {
        ResetSettings();
        // Forget this match, so that the next one starts afresh.
        BilliardGameManager.Clear();
        BilliardGameManager.Release();
    }

    private void SetBilliardSettings()
    {
        var (time, physics) = (World.Time, World.Physics);
        before = (time.Scale, time.Step, physics.Gravity, physics.BounceThreshold, physics.SleepSpeed, physics.SolverIterations);
        (time.Scale, time.Step) = (2, 0.01f);
        physics.Gravity = new Vector3(0, 0, 10);
        (physics.BounceThreshold, physics.SleepSpeed, physics.SolverIterations) = (0, 1e-6f, 10);
    }

    private void ResetSettings()
    {
        var (time, physics) = (World.Time, World.Physics);
        (time.Scale, time.Step, physics.Gravity, physics.BounceThreshold, physics.SleepSpeed, physics.SolverIterations) = before;
    }
}
