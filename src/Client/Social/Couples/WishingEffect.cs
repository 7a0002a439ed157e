/*
 * Moves an effect in a straight line at an even speed, then triggers a finishing effect and
 * destroys its own object. CreateEffect prepares the object with the effect hidden, Play sets the
 * route and starts the timer, and OnFrame does the rest. Each flight needs a new object, because
 * the old one is gone after arrival.
 */
namespace Client;

/// <summary>The light of a wish that flies from a player's head to the wishing tree.</summary>
public sealed class WishingEffect : Component
{
    private SceneObject? effectGo;
    private Vector3 startPos;
    private Vector3 endPos;
    private float duration;
    private float timer;
    private bool isPlaying;

    public static WishingEffect CreateEffect(SceneObject? parent)
    {
        var thing = new SceneObject("WishingEffect");
        if (parent is not null) thing.SetParent(parent);
        var effect = thing.Add<WishingEffect>();
        // If the prefab can't be loaded, effectGo stays null. The flight then runs unseen but
        // still ends as usual.
        if (ResourceManager.Instance.LoadSceneObject("Assets/Art_Demo/Environment/RomanticPark/Effects/Prefabs/Magic_Wish.prefab")
            is { } wish)
        {
            wish.IsActive = false;
            wish.SetParent(thing);
            wish.Transform.ResetLocalTransform();
            effect.effectGo = wish;
        }
        return effect;
    }

    public void Play(Vector3 start, Vector3 end, float duration)
    {
        (startPos, endPos, this.duration, timer, isPlaying) = (start, end, duration, 0, true);
        Transform.Position = start;
        effectGo?.IsActive = true;
    }

    protected override void OnFrame()
    {
        if (!isPlaying) return;
        timer += World.Time.Delta;
        // Without a positive duration, the flight ends in its first frame, and nothing is divided
        // by zero.
        var share = duration > 0 ? Math.Clamp(timer / duration, 0, 1) : 1;
        if (share < 1)
        {
            Transform.Position = Vector3.Lerp(startPos, endPos, share);
            return;
        }
        isPlaying = false;
        SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.PlayWashingFinishEffect(Transform.Position);
        Object.Destroy();
    }
}
