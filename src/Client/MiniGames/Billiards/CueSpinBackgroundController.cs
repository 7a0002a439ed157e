namespace Client;

/// <summary>The dark behind the large white ball; a press on it closes the ball.</summary>
public sealed class CueSpinBackgroundController : Component, IPointerDown
{
    public Collider coll;
    public SpinController spin;

    public void enableCollider() => coll.Enabled = true;

    public void disableCollider() => coll.Enabled = false;

    public void OnPointerDown(PointerEvent pointer) => spin.hideController();
}
