namespace Engine;

/// <summary>A track of a clip with what it changes below one animator; nothing when that is missing there.</summary>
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
            part.Take(Track.Kind, Track.At(time));
        }
    }
}
