using System.Numerics;

namespace Engine;

/// <summary>An object that is changed by animation clips.</summary>
internal sealed class AnimatedPart(SceneObject target)
{
    private readonly Vector3 restPosition = target.Transform.LocalPosition;
    private readonly Quaternion restRotation = target.Transform.LocalRotation;
    private readonly Vector3 restScale = target.Transform.LocalScale;
    private readonly UIRect? rect = target.Get<UIRect>();
    private Pose next = Pose.Rest;
    private Pose shown = Pose.Rest;
    private Pose blendStart;
    private float blendTimeLeft;
    private float blendDuration;
    private int used;

    public SceneObject Target => target;

    /// <summary>Starts a smooth transition from the current pose to the next one.</summary>
    /// <param name="duration">The length of the transition in seconds, or 0 to change the pose immediately.</param>
    public void StartBlend(float duration)
    {
        blendStart = shown;
        blendTimeLeft = blendDuration = duration;
    }

    public void SetAnimatedValue(TrackKind kind, Vector4 value)
    {
        used |= 1 << (int)kind;
        switch (kind)
        {
            case TrackKind.Move: next.Move = new Vector3(value.X, value.Y, value.Z); break;
            case TrackKind.Turn: next.Turn = new Quaternion(value.X, value.Y, value.Z, value.W); break;
            case TrackKind.Scale: next.Scale = new Vector3(value.X, value.Y, value.Z); break;
            case TrackKind.Show: target.IsActive = value.X >= 0.5f; break;
            case TrackKind.Alpha when target.Get<PictureInWorld>() is { } picture:
                picture.Color = picture.Color with { A = value.X }; break;
            case TrackKind.Alpha: (target.Get<AlphaGroup>() ?? target.Add<AlphaGroup>()).Alpha = value.X; break;
            case TrackKind.Fill when target.Get<Image>() is { } image: image.Fill = value.X; break;
            case TrackKind.Color when target.Get<Model>() is { } model: model.Color = new Color(value.X, value.Y, value.Z, value.W); break;
            case TrackKind.Color when target.Get<UIVisual>() is { } visual:
                visual.Color = new Color(value.X, value.Y, value.Z, value.W); break;
        }
    }

    /// <summary>Applies this frame's position, rotation and scale to the object.</summary>
    public void ApplyPose(float deltaSeconds)
    {
        var pose = next;
        next = Pose.Rest;
        if (!target.IsAlive) return;
        if (blendTimeLeft > 0 && (blendTimeLeft -= deltaSeconds) > 0)
            pose = Pose.Interpolate(pose, blendStart, blendTimeLeft / blendDuration);
        shown = pose;
        var transform = target.Transform;
        // Change the position only if a clip animates it, because other code may be moving the object.
        if ((used & 1 << (int)TrackKind.Move) != 0)
        {
            // The layout decides the position of a UI rectangle, so animations only shift it.
            if (rect is not null) rect.Shift = new Vector2(pose.Move.X, pose.Move.Y);
            else transform.LocalPosition = restPosition + pose.Move;
        }
        if ((used & 1 << (int)TrackKind.Turn) != 0) transform.LocalRotation = restRotation * pose.Turn;
        if ((used & 1 << (int)TrackKind.Scale) != 0) transform.LocalScale = restScale * pose.Scale;
    }

    private record struct Pose(Vector3 Move, Quaternion Turn, Vector3 Scale)
    {
        public static readonly Pose Rest = new(Vector3.Zero, Quaternion.Identity, Vector3.One);

        public static Pose Interpolate(Pose a, Pose b, float amount) =>
            new(Vector3.Lerp(a.Move, b.Move, amount), Quaternion.Lerp(a.Turn, b.Turn, amount), Vector3.Lerp(a.Scale, b.Scale, amount));
    }
}
