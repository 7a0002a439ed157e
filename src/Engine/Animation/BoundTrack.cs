namespace Engine;

/// <summary>A track of an animation clip, together with the object or component that it changes.</summary>
internal readonly record struct BoundTrack(
    AnimationClip.Track Track, AnimatedPart? Part, Component? Component, Action<Component, float>? Set)
{
    public void ApplyValueAt(float time)
    {
        if (Set is { } set)
        {
            if (Component.IsAlive()) set(Component, Track.GetValueAt(time).X);
        }
        else if (Part is { Target.IsAlive: true } part)
        {
            part.SetAnimatedValue(Track.Kind, Track.GetValueAt(time));
        }
    }
}
