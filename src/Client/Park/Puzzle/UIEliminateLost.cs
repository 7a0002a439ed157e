namespace Client;

/// <summary>A puzzle level is lost, and here is what to know for the next time.</summary>
public sealed class UIEliminateLost : UIEliminateEnd
{
    public Text m_TipTxt;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (m_UIEliminateData is { } data) SetTipTxt(data.TipInfo);
    }

    public void SetTipTxt(string text) => m_TipTxt.Value = text;
}
