namespace Engine;

/// <summary>Runs the animators of one world.</summary>
public sealed class Animations
{
    private readonly List<Animator> animators = [];

    internal void Add(Animator animator) => animators.Add(animator);

    internal void Remove(Animator animator) => animators.Remove(animator);

    internal void Run(float delta)
    {
        // Clip events may switch animators on and off: those that are gone are skipped, newcomers begin next frame.
        for (var i = animators.Count - 1; i >= 0; i--)
            if (i < animators.Count && !animators[i].IsDying) animators[i].Evaluate(delta);
    }
}
