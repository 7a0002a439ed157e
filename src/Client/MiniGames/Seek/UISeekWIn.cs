namespace Client;

/// <summary>The level is won.</summary>
public sealed class UISeekWIn : UISeekResult
{
    private protected override string Sound => "Assets/Art_MiniGame/Content/Seek/Sound/Win";
}
