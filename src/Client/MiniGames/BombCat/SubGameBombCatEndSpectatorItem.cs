namespace Client;

/// <summary>A player's row in the ranking after a round of Bomb Cat.</summary>
public sealed class SubGameBombCatEndSpectatorItem : Component
{
    private static readonly string[] Medals = ["🥇", "🥈", "🥉"];

    public Text _TitleTxt;
    public Image _HeadImg;
    public Text _NameTxt;

    public void SetData(DefProto.BombCat.Types.Player player)
    {
        _TitleTxt.Value = Medals.ElementAtOrDefault(player.Rank - 1) ?? $"{player.Rank}";
        _NameTxt.Value = player.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(_HeadImg, player.PhotoUrl);
    }
}
