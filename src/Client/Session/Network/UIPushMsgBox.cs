namespace Client;

/// <summary>Something that the server wants the player to read.</summary>
public sealed class UIPushMsgBox : UIPopWindow<string>
{
    public Text msg;

    protected override void OnOpened(string? arg)
    {
        msg.Value = arg ?? "";
    }
}
