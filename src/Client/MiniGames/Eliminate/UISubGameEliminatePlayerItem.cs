using PlayerInfo = DefProto.MatchThree.Types.Player;

namespace Client;

/// <summary>A player's name and avatar beside the match-three board.</summary>
public sealed class UISubGameEliminatePlayerItem : Component
{
    private const int MaxNameLength = 4;

    /// <summary>Pale tint for the avatars of players who are waiting for their turn.</summary>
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
        // Don't cut an emoji in half, because it can consist of two characters.
        var end = name.Length > MaxNameLength && char.IsHighSurrogate(name[MaxNameLength - 1]) ? MaxNameLength - 1 : MaxNameLength;
        _NameTxt.Value = name.Length > MaxNameLength ? name[..end] + "..." : name;
    }

    /// <summary>Shows the avatar in full colour during the player's turn, and pale at other times.</summary>
    public void SetHeadGray(long currentPlayerId) => _HeadIconImg.Color = PlayerData?.Uid == currentPlayerId ? Color.White : gray;
}
