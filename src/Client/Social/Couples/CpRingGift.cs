/*
 * Glides a ring model from 4 units above the wishing tree to its parent's position: OnEnable sets
 * the start and resets the timer, and OnFrame moves the ring until the duration is over.
 */
namespace Client;

/// <summary>The ring that floats down from the wishing tree to a new couple.</summary>
public sealed class CpRingGift : Component
{
    private const float StartHeight = 4;

    public SceneObject? RingModelTrans;
    public float duration = 2;

    private bool isTween;
    private float timer;
    private Vector3 startPos;

    protected override void OnEnable()
    {
        isTween = false;
        if (RingModelTrans is null || SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.WishingTreeGO is not { } tree)
            return;
        (isTween, timer) = (true, 0);
        startPos = tree.Transform.Position + new Vector3(0, StartHeight, 0);
    }

    protected override void OnFrame()
    {
        if (!isTween) return;
        timer += World.Time.Delta;
        var share = Math.Clamp(timer / duration, 0, 1);
        // The parent's position is read in each frame, so the ring still lands on it if it moves.
        RingModelTrans!.Transform.Position = Vector3.Lerp(startPos, RingModelTrans.Parent?.Transform.Position ?? startPos, share);
        isTween = share < 1;
    }
}
