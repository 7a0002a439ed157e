/*
 * Flies a bird along two straight legs, from above and behind a player down to a point over the
 * head, then up and away ahead. Play loads the prefab and hands over to play, which sets the three
 * points and starts the first leg; OnFrame then advances the active leg through Fly. At the end of
 * the first leg, the coin is dropped as a separate DuelEffectCommonBullet that takes over the
 * callback, so the bird's departure doesn't hold it up. The bird destroys itself after the second
 * leg.
 */
namespace Client;

/// <summary>A bird that swoops down in a duel, drops a coin on a player's head and flies off.</summary>
public sealed class DuelEffectBird : Component
{
    private const string PrefabPath = "Assets/Art_Demo/Environment/PK/Prefabs/Bird.prefab";
    private const float DropHeight = 1.5f;
    private const float DropTime = 0.5f;

    private Vector3 startPos;
    private Vector3 middlePos;
    private Vector3 endPos;
    private float firstStageDuration;
    private float secondStageDuration;
    private float timer;
    private bool isInFirstStage;
    private bool isInSecondStage;
    private Action? callback;

    /// <param name="approachTime">Seconds until the bird is above the player's head.</param>
    /// <param name="departureTime">Seconds that the bird takes to fly off.</param>
    /// <param name="callback">Runs when the coin has reached the player.</param>
    public static void Play(Vector3 headPos, Vector3 forward, float approachTime, float departureTime, Action? callback) =>
        ResourceManager.Instance.LoadSceneObject(PrefabPath)?.Get<DuelEffectBird>()?.play(
            headPos, forward, approachTime, departureTime, callback);

    public void play(Vector3 headPos, Vector3 forward, float approachTime, float departureTime, Action? callback)
    {
        // The distances assume that forward has length 1. For a head at (0, 2, 0) and a forward of
        // (0, 0, 1), the three points are (0, 6, -4), (0, 3.5, 0) and (0, 12, 15).
        startPos = headPos - forward * 4 + new Vector3(0, 4, 0);
        middlePos = headPos + new Vector3(0, DropHeight, 0);
        endPos = headPos + forward * 15 + new Vector3(0, 10, 0);
        (firstStageDuration, secondStageDuration, this.callback) = (approachTime, departureTime, callback);
        (isInFirstStage, isInSecondStage, timer) = (true, false, 0);
        Transform.Position = startPos;
        Transform.Rotation = Angle.Look(forward);
    }

    protected override void OnFrame()
    {
        if (isInFirstStage && Fly(startPos, middlePos, firstStageDuration))
        {
            (isInFirstStage, isInSecondStage, timer) = (false, true, 0);
            // The bird is at middlePos now, so a fall of DropHeight ends at headPos. The callback
            // runs about DropTime after the approach has ended.
            DuelEffectCommonBullet.Play(
                Transform.Position, Transform.Position - new Vector3(0, DropHeight, 0), DropTime,
                "Assets/Art_Demo/Environment/PK/Effects/Prefabs/PowerOrbBlue.Prefab",
                "Assets/Art_Demo/Environment/PK/Effects/Prefabs/CoinExplosionGold.Prefab", callback: callback);
        }
        else if (isInSecondStage && Fly(middlePos, endPos, secondStageDuration))
        {
            isInSecondStage = false;
            Object.Destroy();
        }
    }

    /// <summary>
    /// Returns true once the bird has arrived. Both legs share the timer, so it must be reset
    /// between them. A duration of 0 arrives in the first frame.
    /// </summary>
    private bool Fly(Vector3 from, Vector3 to, float duration)
    {
        timer += World.Time.Delta;
        var share = duration > 0 ? Math.Clamp(timer / duration, 0, 1) : 1;
        Transform.Position = Vector3.Lerp(from, to, share);
        return share >= 1;
    }
}
