using DefProto;

namespace Client;

/// <summary>A row in the list of players who can be invited to the lobby.</summary>
public sealed class LobbyGuestItem : Component
{
    public Text called;
    public Image picture;
    public Button ask;

    /// <summary>Shows why the player can't be invited now.</summary>
    public Text busy;

    private HouseGameUser guest = new();

    /// <param name="currentGame">The mini-game that this player is in, 0 if they are busy with something else, or null if they are
    /// available.</param>
    /// <param name="hasOpenInvitation">Whether this player still has an unanswered invitation.</param>
    /// <param name="isInLobby">Whether this player is already in the lobby.</param>
    public void SetData(HouseGameUser guest, long? currentGame, bool hasOpenInvitation, bool isInLobby)
    {
        this.guest = guest;
        called.Value = guest.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(picture, guest.PhotoUrl);
        ask.IsInteractable = !hasOpenInvitation;
        ask.Object.IsActive = currentGame is null && !isInLobby;
        busy.Value = isInLobby ? "已经来了" : currentGame is null ? "" : currentGame == 0
            ? "正在忙" : $"正在玩{SubGameManager.GetGameName((SubGameType)currentGame)}";
    }

    public void OnClickAsk()
    {
        ask.IsInteractable = false;
        GameService.Instance.InviteToLobby(
            guest.Uid,
            isInvited => Util.ShowFlyText(isInvited ? $"已邀请{guest.Nickname}" : $"{guest.Nickname}刚刚走开了", 2),
            (code, _) => RefusalTexts.ShowInviteeRefusal(code));
    }
}
