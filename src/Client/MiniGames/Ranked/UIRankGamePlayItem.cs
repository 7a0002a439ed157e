using GamePhase = DefProto.Qualifying.Types.GamePhase;

namespace Client;

/// <summary>A ranked match in a list, with its game, its result, and the points that the pair has won or lost.</summary>
public sealed class UIRankGamePlayItem : Component
{
    private const string WinColor = "00CA20";
    private const string LossColor = "FA4A6F";

    public Image img_Icon;
    public Text txt_WinInfo;
    public Text txt_Point;

    public void ShowInfo(int gameId, GamePhase result, int scoreChange)
    {
        var (color, label) = result switch
        {
            GamePhase.Win => (WinColor, "胜利"),
            GamePhase.Lose => (LossColor, "失败"),
            _ => ("", ""),
        };
        if (label.Length == 0) World.Log.Error($"未处理该类型：{result}");
        if (TableManager.Instance.GetSubGame(row => row.GameID == gameId) is { } game) Util.LoadAndSetImageSprite(img_Icon, game.Icon);
        txt_WinInfo.Value = Util.GetColorStr(label, color);
        txt_Point.Value = Util.GetColorStr($"{(scoreChange > 0 ? "+" : "")}{scoreChange}胜点", color);
    }
}
