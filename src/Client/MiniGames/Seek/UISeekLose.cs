namespace Client;

/// <summary>Tells the player that they have lost the level. Either time ran out, or the opponents in a ranked match were faster.</summary>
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
