using DefProto;

namespace Client;

/// <summary>A row in the list of players who can be invited to the lobby.</summary>
public sealed class LobbyGuestItem : Component
{
    public Text called;
    public Image picture;
    public Button ask;

    /// <summary>Tells why the player can't be invited now.</summary>
    public Text busy;

    private HouseGameUser guest = new();

    /// <param name="game">The mini-game that this player is in, 0 if they are busy with something else, or null if they are
    /// available.</param>
    /// <param name="isAsked">Whether they haven't answered an earlier invitation yet.</param>
    /// <param name="isHere">Whether they are already in the lobby.</param>
    public void SetData(HouseGameUser guest, long? game, bool isAsked, bool isHere)
    {
        this.guest = guest;
        called.Value = guest.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(picture, guest.PhotoUrl);
        ask.IsInteractable = !isAsked;
        ask.Object.IsActive = game is null && !isHere;
        busy.Value = isHere ? "已经来了" : game is null ? "" : game == 0 ? "正在忙" : $"正在玩{SubGameManager.NameOf((SubGameType)game)}";
    }

    public void OnClickAsk()
    {
        ask.IsInteractable = false;
        GameService.Instance.InviteHouseGuest(
            guest.Uid,
            isInvited => Util.ShowFlyText(isInvited ? $"已邀请{guest.Nickname}" : $"{guest.Nickname}刚刚走开了", 2),
            (code, _) => RefusalTexts.TellOfGuest(code));
    }
}
