namespace Client;

/// <summary>Somebody's head and name.</summary>
public sealed class PlayerItem : Component
{
    public Image head;
    public Text nickName;

    public void Show(long uid)
    {
        var data = DataManager.Instance;
        var (name, avatar) = uid == data.uid ? (data.roleData?.nick_name ?? data.nickName, data.roleData?.avatar ?? 0) : (data.CPName, data.CpAvatar);
        if (GameManager.Instance.GetPlayer(uid) is { } player) (name, avatar) = (player.playerData.nick_name, player.playerData.avatar);
        nickName.Value = name;
        Util.ShowHeadPic(head, avatar);
    }
}
