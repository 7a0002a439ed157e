namespace Client;

/// <summary>The time was up.</summary>
public sealed class UISeekLose : UISeekResult
{
    private protected override string Sound => "Assets/Art_MiniGame/Content/Seek/Sound/lose";
}
