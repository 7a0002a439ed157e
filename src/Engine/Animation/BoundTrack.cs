namespace Engine;

/// <summary>A track of an animation clip, together with the object or component that it changes.</summary>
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
