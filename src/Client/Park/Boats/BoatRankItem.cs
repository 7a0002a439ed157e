namespace Client;

/// <summary>A row in the ranking of the sea battle. It shows a boat's name, kills and time at sea.</summary>
public sealed class BoatRankItem : Component
{
    public Text? BoatNameText;
    public Text? KillCountText;
    public Text? LiveTimeText;
    public Text? RankText;
    public Image? BgImg;
    public Image? BoatIcon;
    public Color NormalColor = Color.White;
    public Color SelfColor = Color.White;

    public void Show(BoatRankItemData data, bool isSelf, int rank)
    {
        if (data.boat is not { } boat) return;
        BoatIcon?.Color = boat.BoatMainColor;
        BoatNameText?.Value = boat.Name;
        KillCountText?.Value = data.KillNums.ToString();
        LiveTimeText?.Value = $"{(int)TimeSpan.FromMilliseconds(data.LivesTime).TotalMinutes}分钟";
        RankText?.Value = rank.ToString();
        BgImg?.Color = isSelf ? SelfColor : NormalColor;
    }
}
