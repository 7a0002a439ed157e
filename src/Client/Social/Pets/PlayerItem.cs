namespace Client;

/// <summary>Shows a player's portrait and name.</summary>
public sealed class PlayerItem : Component
{
    public Image head;
    public Text nickName;

    private Sprite? m_DefaultSprite;

    public void Show(long uid)
    {
        var data = DataManager.Instance;
        var (name, avatar) = uid == data.uid
            ? (data.nickName, data.roleData?.avatar ?? 0)
            : (data.CPName, data.CpAvatar);
        if (GameManager.Instance.GetPlayer(uid) is { } player) (name, avatar) = (player.playerData.nick_name, player.playerData.avatar);
        nickName.Value = name;
        Util.ShowHeadPic(head, avatar);
    }

    /// <summary>Shows a player from the current scene or from a team. The uid 0 stands for an empty seat.</summary>
    public void SetPlayerData(long uid)
    {
        var mate = CommonTeamController.Instance.TryGetTeamMemberInfo(uid);
        var known = GameManager.Instance.GetPlayer(uid)?.playerData;
        nickName.Value = known?.nick_name ?? mate?.NickName ?? "";
        var avatar = known?.avatar ?? mate?.Avatar ?? 0;
        head.Sprite = m_DefaultSprite;
        if (avatar != 0) Util.ShowHeadPic(head, avatar);
    }

    protected override void OnCreate() => m_DefaultSprite = head.Sprite;
}
