namespace Client;

/// <summary>A few words in the start scene, which the player closes.</summary>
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
