using System.Collections;

namespace Client;

/// <summary>Shakes the camera after large explosions on the match-three board.</summary>
public sealed partial class SubGameEliminate
{
    private const float ShakeTime = 0.5f;
    private const float ShakeWidth = 0.5f;

    private Routine? shaking;
    private Vector3 calmPosition;

    public void ShakeCamera()
    {
        if (World.Current.Visuals.MainCamera is not { } camera) return;
        // Don't save the position of a shaking camera, because the camera must return to its normal position afterwards.
        if (shaking is { IsDone: false }) shaking.Stop();
        else calmPosition = camera.Transform.LocalPosition;
        shaking = SubGameManager.Instance.StartRoutine(Shake(camera));
    }

    private IEnumerator Shake(Camera camera)
    {
        for (var elapsed = 0f; elapsed < ShakeTime && camera.IsAlive(); elapsed += World.Current.Time.Delta)
        {
            camera.Transform.LocalPosition = calmPosition + new Vector3(GetRandomOffset(), GetRandomOffset(), 0);
            yield return null;
        }
        if (camera.IsAlive()) camera.Transform.LocalPosition = calmPosition;

        static float GetRandomOffset() => (World.Current.Random.NextSingle() - 0.5f) * ShakeWidth;
    }
}
