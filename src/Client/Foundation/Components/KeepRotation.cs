namespace Client;

/// <summary>Keeps an object's rotation constant while its parent turns.</summary>
public sealed class KeepRotation : Component
{
    private Quaternion originRotation;

    public void SetKeepRotation(Quaternion rotation) => originRotation = rotation;

    protected override void OnStart() => originRotation = Transform.Rotation;

    protected override void OnFrame() => Transform.Rotation = originRotation;
}
