/*
 * Loads a coin and hands its path to DuelEffectShot, which moves it, shows the burst and destroys
 * it. Unlike the clown's ball, the coin isn't turned towards its target.
 */
namespace Client;

/// <summary>The effect of a coin that flies to a point and bursts.</summary>
public sealed class DuelEffectCollectCoin : DuelEffectShot
{
    private const string CoinEffectPath = "Assets/Art_Demo/Environment/PK/Effects/Prefabs/PowerOrbBlue.Prefab";

    protected override string Explosion => "Assets/Art_Demo/Environment/PK/Effects/Prefabs/CoinExplosionGold.Prefab";

    public static void Play(Vector3 startPos, Vector3 endPos, float duration) =>
        ResourceManager.Instance.LoadSceneObject(CoinEffectPath)?.Get<DuelEffectCollectCoin>()?.play(startPos, endPos, duration);

    public void play(Vector3 startPos, Vector3 endPos, float duration) => Begin(startPos, endPos, duration);
}
