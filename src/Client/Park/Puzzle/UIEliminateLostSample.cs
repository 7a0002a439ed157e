/*
 * Fills the window for a lost level with fixed texts, including the hint that UIEliminateLost
 * writes when it opens.
 */
namespace Gallery;

public sealed class UIEliminateLostSample : Sample
{
    public void ShowChoice() => UIManager.Instance.OpenPopWindow(UIDef.EliminateLost, args: new UIEliminateEnd.UIEliminateData
    {
        Title = "挑战失败！",
        Info = "是否重新挑战难度LV3",
        TipInfo = "（凑齐三件相同物品即可消除）",
        LeftBtnInfo = new() { Info = "重新挑战" },
        RightBtnInfo = new() { Info = "暂时离开" },
    });
}
