namespace Client;

/// <summary>The level is won.</summary>
public sealed class UISeekWIn : UISeekResult
{
    /// <summary>There were rivals.</summary>
    public SceneObject words;

    private protected override string Sound => "Assets/Art_MiniGame/Content/Seek/Sound/Win";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        words.IsActive = MainUISeek.IsRanked;
    }
}
