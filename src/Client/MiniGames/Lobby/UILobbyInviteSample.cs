using DefProto;

namespace Gallery;

public sealed class UILobbyInviteSample : Sample
{
    public void Usual() => UIManager.Instance.OpenPopWindow(
        UIDef.UILobbyInvite, args: new List<HouseGameUser> { new() { Uid = 1, Nickname = "安娜", PhotoUrl = "avatar:300001" }, new() { Uid = 2, Nickname = "本", PhotoUrl = "avatar:300002" } });

    public void Nobody() => UIManager.Instance.OpenPopWindow(UIDef.UILobbyInvite, args: new List<HouseGameUser>());
}
