/*
 * Opens the game explanation window in two states that differ only in BanGameBtn. When it is
 * false, the window offers two buttons; when it is true, the same button data is passed but the
 * window shows BanTipStr instead of adding buttons.
 */
namespace Gallery;

public sealed class UIMatchGameSample : Sample
{
    public void ShowWaysToPlay() => Show(isGameClosed: false);

    public void Closed() => Show(isGameClosed: true);

    private static void Show(bool isGameClosed) =>
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourMatchGame, args: new UIMatchGame.MatchGameArg
    {
        Title = "默契对决",
        Info = "比赛期间两名玩家需要协力通过各种机关，抢在另一队玩家前率先到达终点！",
        LevelInfo = "(关卡进度3)",
        ImageInfos = ["UI/Parkour/BigTextures/img_explain_Parkour1", "UI/Parkour/BigTextures/img_explain_Parkour2"],
        MatchGameBtnItemDataList = [
            new() { BtnInfo = "匹配模式" },
            new() { BtnInfo = "私人比赛", showEnum = MatchGameBtnItem.ShowExpenditureEnum.Gold, ExpenditureTxtInfo = "X20" }
        ],
        BanGameBtn = isGameClosed,
        BanTipStr = "现在不能参加",
    });
}
