namespace Client;

/// <summary>A window with a message from the server.</summary>
public sealed class UIPushMsgBox : UIPopWindow<string>
{
    public Text msg;

    public override bool IsNotice => true;

    /// <summary>Opens a window for the message, even if another one is open, because the server sends each message only once.</summary>
    public static void ShowMessage(string text) => UIManager.Instance.OpenPopWindow(UIDef.UIPushMsgBox, args: text, forceOpen: true);

    /// <summary>If the scene changes before the player has read the message, it is shown again in the next scene.</summary>
    public override void ForceClear()
    {
        var text = msg.Value;
        if (!IsLeaving && !GameManager.CheckNull()) GameManager.Instance.AskWhenFree(this, () => ShowMessage(text), isNews: true);
        base.ForceClear();
    }

    protected override void OnOpened(string? arg)
    {
        msg.Value = arg ?? "";
    }
}
