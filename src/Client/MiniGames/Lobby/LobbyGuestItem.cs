using DefProto;

namespace Client;

/// <summary>Somebody who could be asked into the lobby.</summary>
public sealed class LobbyGuestItem : Component
{
    public Text called;
    public Image picture;
    public Button ask;

    /// <summary>What they do who can't come.</summary>
    public Text busy;

    private HouseGameUser guest = new();

    /// <param name="game">The mini-game that they play, 0 for anything else; none for who is free.</param>
    /// <param name="isAsked">Who says no may be asked again.</param>
    /// <param name="isHere">They have just come.</param>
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
