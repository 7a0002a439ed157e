namespace Client;

/// <summary>The time was up, or the rivals of a ranked match were quicker.</summary>
public sealed class UISeekLose : UISeekResult
{
    public Text title;

    private protected override string Sound => "Assets/Art_MiniGame/Content/Seek/Sound/lose";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (MainUISeek.IsRanked) title.Value = "挑战失败";
    }
}
