namespace Engine;

/// <summary>
/// A track of an animation clip, with the object or component that it changes. The target is null if the animator has no such object.
/// </summary>
internal readonly record struct BoundTrack(
    AnimationClip.Track Track, AnimatedPart? Part, Component? Component, Action<Component, float>? Set)
{
    public void Apply(float time)
    {
        if (Set is { } set)
        {
            if (Component.IsAlive()) set(Component, Track.At(time).X);
        }
        else if (Part is { Target.IsAlive: true } part)
        {
            part.SetValue(Track.Kind, Track.At(time));
        }
    }
}
