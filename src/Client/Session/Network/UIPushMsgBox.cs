namespace Client;

/// <summary>Something that the server wants the player to read.</summary>
public sealed class UIPushMsgBox : UIPopWindow<string>
{
    public Text msg;

    public override bool IsNotice => true;

    /// <summary>It is said only once: one that is read already must not keep it out.</summary>
    public static void Tell(string text) => UIManager.Instance.OpenPopWindow(UIDef.UIPushMsgBox, args: text, forceOpen: true);

    /// <summary>Whoever is led elsewhere before they have read it reads it there.</summary>
    public override void ForceClear()
    {
        var text = msg.Value;
        if (!IsLeaving && !GameManager.CheckNull()) GameManager.Instance.AskWhenFree(this, () => Tell(text), isNews: true);
        base.ForceClear();
    }

    protected override void OnOpened(string? arg)
    {
        msg.Value = arg ?? "";
    }
}
