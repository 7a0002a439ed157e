namespace Engine;

/// <summary>Updates all animators in a world every frame.</summary>
public sealed class Animations
{
    private readonly List<Animator> animators = [];
    private int at = -1;
    private int end;

    internal void Add(Animator animator) => animators.Add(animator);

    internal void Remove(Animator animator)
    {
        var index = animators.IndexOf(animator);
        if (index < 0) return;
        animators.RemoveAt(index);
        // If an animator is removed during the update, adjust the indexes so that no other animator is skipped.
        if (index <= at) at--;
        if (index < end) end--;
    }

    internal void Run(float deltaSeconds)
    {
        // Animators that are added during the update start in the next frame.
        end = animators.Count;
        for (at = 0; at < end; at++)
            if (!animators[at].IsDying) animators[at].AdvanceAndApplyPose(deltaSeconds);
        at = -1;
        end = 0;
    }
}
