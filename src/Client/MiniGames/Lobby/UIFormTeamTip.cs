namespace Client;

/// <summary>A short message in the start scene. It stays until the player closes it.</summary>
public sealed class UIFormTeamTip : Component
{
    public Text TipContent;

    private Action? closeCallback;

    public void SetTip(string text) => TipContent.Value = text;

    public void SetCloseCallback(Action? callback) => closeCallback = callback;

    public void Close()
    {
        closeCallback?.Invoke();
        Object.Destroy();
    }
}
