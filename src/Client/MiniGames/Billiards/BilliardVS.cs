namespace Client;

/// <summary>Shows the two players of a billiards match, each with their cue, before it begins.</summary>
public sealed class BilliardVS : Component
{
    /// <summary>The cues, as the lobby has shown them.</summary>
    [NotASetting]
    public SceneObject? viewCue1, viewCue2;

    /// <summary>Raised when everybody has seen it; the animation calls <see cref="VsEnd"/>.</summary>
    public event Action? endAction;

    public void VsEnd() => endAction?.Invoke();
}
