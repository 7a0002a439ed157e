namespace Client;

/// <summary>The dark background of the enlarged white ball. Clicking it closes the enlarged view.</summary>
public sealed class CueSpinBackgroundController : Component, IPointerDown
{
    public Collider coll;
    public SpinController spin;

    public void enableCollider() => coll.Enabled = true;

    public void disableCollider() => coll.Enabled = false;

    public void OnPointerDown(PointerEvent pointer) => spin.hideController();
}
