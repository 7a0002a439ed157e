namespace Engine;

/// <summary>
/// Carries the colours of the box on its object on over the whole window: one of another shape than the surface has
/// margins beside it.
/// </summary>
public sealed class Backdrop : Component
{
    internal string Style => Object.Get<Image>()?.Style ?? "";

    protected override void OnEnable() => World.Ui.Backdrops.Add(this);

    protected override void OnDisable() => World.Ui.Backdrops.Remove(this);
}
