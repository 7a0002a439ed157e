/*
 * Plays one glove attack and then destroys itself. Play must come first, because it sets the
 * target and the direction that later steps use. The animation then calls StartHitAnim, which
 * fixes both ends of the flight, and OnFrame moves Box between them until Hit applies the effects.
 */
namespace Client;

/// <summary>A boxing glove that flies at a player and knocks them back.</summary>
public sealed class GloveProp : Component
{
    private const float FlightTime = 0.2f;
    private const int HitTime = 1000;

    public SceneObject Box;
    public SceneObject Spring;

    private Player targetPlayer;
    private Vector3 hitDir;
    private Vector3 startPos;
    private Vector3 targetPos;
    private float timer;
    private bool isGloveAnim;

    public void Play(Player attacker, Player target)
    {
        targetPlayer = target;
        // The knockback in Hit uses this direction too, even if the players move in the meantime.
        // Normalizing makes it independent of their distance.
        hitDir = Maths.Normalize(target.SeenPosition - attacker.SeenPosition);
        Transform.Position = attacker.SeenPosition + Vector3.UnitY;
        Transform.Rotation = Angle.Look(hitDir);
    }

    /// <summary>Lets the glove fly at its target. The animation calls this when the glove is wound up.</summary>
    public void StartHitAnim()
    {
        if (!targetPlayer.IsAlive())
        {
            Object.Destroy();
            return;
        }
        // Stops the animation from moving Box while OnFrame sets its position.
        if (Get<Animator>() is { } animator) animator.Enabled = false;
        Spring.IsActive = false;
        startPos = Box.Transform.Position;
        // Taken once, so the glove flies to where the player was at this moment and doesn't follow
        // them.
        targetPos = targetPlayer.SeenPosition + Vector3.UnitY;
        isGloveAnim = true;
    }

    protected override void OnFrame()
    {
        if (!isGloveAnim) return;
        timer += World.Time.Delta;
        // After 0.05 of the 0.2 seconds, the share is 0.25 and the glove is a quarter of the way
        // there.
        Box.Transform.Position = Maths.Lerp(startPos, targetPos, timer / FlightTime);
        if (timer < FlightTime) return;
        // The target can disappear during the flight, so this is checked again. The glove is
        // destroyed either way.
        if (targetPlayer.IsAlive()) Hit();
        Object.Destroy();
    }

    private void Hit()
    {
        targetPlayer.ShowHammerDizzEffect();
        if (ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Effects/Prefab/round_hit.prefab") is { } hit)
        {
            hit.Transform.Position = targetPos;
            hit.DestroyAfter(HitTime);
        }
        SoundManager.Instance.PlayEffectMusic(
            "Assets/Art_Demo/Environment/RomanticPark/Sound/Glove.mp3", volume: 0.5f, range: 15, position: targetPos);
        targetPlayer.BeatBackByGlove(hitDir);
    }
}
