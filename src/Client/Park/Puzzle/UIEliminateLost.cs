namespace Client;

/// <summary>Appears when the players have lost a puzzle level, and gives them a hint for the next attempt.</summary>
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
