using PlayerInfo = DefProto.MatchThree.Types.Player;

namespace Client;

/// <summary>A player beside the board.</summary>
public sealed class UISubGameEliminatePlayerItem : Component
{
    private const int MostLetters = 4;

    /// <summary>Pale, as a darker face would look like somebody else.</summary>
    private static readonly Color gray = new(0.92f, 0.92f, 0.95f, 0.5f);

    public Image _HeadIconImg;
    public Text _NameTxt;

    [NotASetting]
    public PlayerInfo? PlayerData { get; private set; }

    public void SetData(PlayerInfo? player)
    {
        PlayerData = player;
        if (player is null) return;
        Object.IsActive = true;
        SetNameTxt(player.NickName);
        FormTeamDataManager.Instance.ShowHeadPic(_HeadIconImg, player.PhotoUrl);
    }

    public void SetNameTxt(string name)
    {
        // An emoji is two letters long, and stays whole or goes.
        var end = name.Length > MostLetters && char.IsHighSurrogate(name[MostLetters - 1]) ? MostLetters - 1 : MostLetters;
        _NameTxt.Value = name.Length > MostLetters ? name[..end] + "..." : name;
    }

    /// <summary>Only who moves is seen in colour.</summary>
    public void SetHeadGray(long currentPlayerId) => _HeadIconImg.Color = PlayerData?.Uid == currentPlayerId ? Color.White : gray;
}
