/*
 * Loads a ball, turns it to face its target and leaves the flight, the explosion and the removal
 * to DuelEffectShot.
 */
namespace Client;

/// <summary>The effect of a clown's ball that flies to a point and explodes.</summary>
public sealed class DuelEffectClownBullet : DuelEffectShot
{
    private const string PrefabPath = "Assets/Art_Demo/Environment/PK/Prefabs/ClownBullet.prefab";

    protected override string Explosion => "Assets/Art_Demo/Environment/PK/Effects/Prefabs/ExplosionFireballBlue.Prefab";

    public static void Play(Vector3 startPos, Vector3 endPos, float duration) =>
        ResourceManager.Instance.LoadSceneObject(PrefabPath)?.Get<DuelEffectClownBullet>()?.play(startPos, endPos, duration);

    public void play(Vector3 startPos, Vector3 endPos, float duration)
    {
        // Begin stores the path without moving anything, so the ball is put at its start here,
        // before the first OnFrame.
        Transform.Position = startPos;
        Transform.Rotation = Angle.Look(endPos - startPos);
        Begin(startPos, endPos, duration);
    }
}
