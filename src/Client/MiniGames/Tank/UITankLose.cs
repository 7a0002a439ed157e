using ItemType = DefProto.TankBattle.Types.MapItemType;

namespace Client;

/// <summary>
/// Tells the players that they have lost a level of the tank battle. In a ranked match, the opponents may have been faster.
/// </summary>
public sealed class UITankLose : UITankResult
{
    private const int Few = 5;

    public Text note;
    public Button nextBtn;
    public Button backBtn;
    public SceneObject? _againBtnObj;

    /// <summary>Shows how many enemies were left.</summary>
    public Text left;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (subGame is { IsSpector: true })
        {
            note.Value = "挑战失败";
            nextBtn.Object.IsActive = backBtn.Object.IsActive = false;
        }
        else if (gameData?.Map?.Items.Values.Any(item => item.ItemType == ItemType.Bastion) == true)
        {
            note.Value = "坦克都打光了……再来一次，一定能行！";
        }
        var enemies = subGame?.EnemiesLeft ?? 0;
        left.Object.IsActive = enemies > 0;
        left.Value = enemies <= Few ? $"就差{enemies}辆坦克啦！" : $"还剩{enemies}辆坦克";
        if (!SubGameTankBattle.IsRanked) return;
        _againBtnObj?.IsActive = false;
        // Don't give a reason, because the opponents in a ranked match may just have been faster.
        note.Value = "这局没赢……下次一定能行！";
    }
}
