namespace Client;

/// <summary>Something that the server wants the player to read.</summary>
public sealed class UIPushMsgBox : UIPopWindow
{
    public Text msg;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        msg.Value = arg as string ?? "";
    }
}
