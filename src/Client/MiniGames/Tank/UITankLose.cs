namespace Client;

/// <summary>The base is lost, or all tanks are, or the rivals of a ranked match have won.</summary>
public sealed class UITankLose : UITankResult
{
    public Text note;
    public Button nextBtn;
    public Button backBtn;
    public SceneObject? _againBtnObj;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (subGame is { IsSpector: true })
        {
            note.Value = "挑战失败";
            nextBtn.Object.IsActive = backBtn.Object.IsActive = false;
        }
        if (!SubGameTankBattle.IsRanked) return;
        _againBtnObj?.IsActive = false;
        // The base may still stand: the rivals were through first.
        note.Value = "这局没赢……下次一定能行！";
    }
}
