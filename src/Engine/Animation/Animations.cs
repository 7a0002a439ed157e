namespace Engine;

/// <summary>Runs the animators of one world.</summary>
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
        // Clip events switch animators off, themselves too: nobody is left out for it, or runs twice.
        if (index <= at) at--;
        if (index < end) end--;
    }

    internal void Run(float delta)
    {
        // Whoever comes in meanwhile begins next frame.
        end = animators.Count;
        for (at = 0; at < end; at++)
            if (!animators[at].IsDying) animators[at].Evaluate(delta);
        at = -1;
        end = 0;
    }
}
