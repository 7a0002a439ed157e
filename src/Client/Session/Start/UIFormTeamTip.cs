namespace Client;

/// <summary>A few words in the start scene, which the player closes.</summary>
public sealed class UIFormTeamTip : Component
{
    public Text tip;

    private Action? onClose;

    public void SetTip(string text, Action? onClose)
    {
        tip.Value = text;
        this.onClose = onClose;
    }

    public void OnClickClose()
    {
        onClose?.Invoke();
        Object.Destroy();
    }
}
