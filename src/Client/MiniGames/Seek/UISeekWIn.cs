namespace Client;

/// <summary>Tells the player that they have won the level.</summary>
public sealed class UISeekWIn : UISeekResult
{
    /// <summary>A text that is shown only in ranked matches.</summary>
    public SceneObject words;

    private protected override string Sound => "Assets/Art_MiniGame/Content/Seek/Sound/Win";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        words.IsActive = MainUISeek.IsRanked;
    }
}
