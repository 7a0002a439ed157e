using DefProto;

namespace Client;

/// <summary>Somebody who could be asked into the lobby.</summary>
public sealed class LobbyGuestItem : Component
{
    public Text called;
    public Image picture;
    public Button ask;

    private HouseGameUser guest = new();

    public void SetData(HouseGameUser guest)
    {
        this.guest = guest;
        called.Value = guest.Nickname;
        FormTeamDataManager.Instance.ShowHeadPic(picture, guest.PhotoUrl);
        ask.IsInteractable = true;
    }

    public void OnClickAsk()
    {
        ask.IsInteractable = false;
        GameService.Instance.InviteHouseGuest(guest.Uid, isInvited => Util.ShowFlyText(isInvited ? $"已邀请{guest.Nickname}" : $"{guest.Nickname}刚刚走开了", 2));
    }
}
