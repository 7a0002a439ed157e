namespace Client;

public sealed partial class SelfPlayer : ITriggerListener
{
    public void OnTriggerEnter(Collider other)
    {
        if (other.IsTrigger) Zones.Enter(SceneMan.Instance.GetCurrentSceneController(), this, other);
    }

    /// <summary>Steps back, against the way that the character faces.</summary>
    public void BackForward(float length) => _controller.Teleport(Transform.Position - Transform.Forward * length);
}
