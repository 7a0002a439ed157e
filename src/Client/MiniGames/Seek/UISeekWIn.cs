namespace Client;

/// <summary>The level is won.</summary>
public sealed class UISeekWIn : UISeekResult
{
    private protected override string Sound => "Assets/Art_MiniGame/Content/Seek/Sound/Win";

    /// <summary>Behind the result nothing is left to do, and the other one waits for a choice.</summary>
    public override void OnBtnClose()
    {
        OnClickReback();
        Close();
    }
}
