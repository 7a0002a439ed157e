namespace Client;

/// <summary>A card with information about another player, and with buttons, for example to follow or block them.</summary>
public sealed class UIPlayerInfo : UIPopWindow
{
    public Image headIcon;
    public SceneObject man;
    public SceneObject women;
    public Text nickName;
    public SceneObject cp;
    public Text cpNickName;
    public Button banBtn;
    public Text banBtnText;

    private long uid;

    private Player? Player => GameManager.Instance.GetPlayer(uid);

    /// <param name="arg">The player's uid, or their data if they may be in another scene.</param>
    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var found = arg as PlayerData;
        uid = found?.uid ?? (arg is long known ? known : 0);
        cp.IsActive = false;
        if ((Player?.playerData ?? found) is { } data)
        {
            Util.ShowHeadPic(headIcon, data.avatar, laughs: true);
            // The sex of players in other scenes isn't known.
            man.IsActive = Player is not null && data.isMale;
            women.IsActive = Player is not null && !data.isMale;
            nickName.Value = data.nick_name;
        }
        var isBlocked = ImManager.IsBlocked(uid);
        banBtn.IsInteractable = !isBlocked;
        banBtnText.Value = isBlocked ? "已拉黑" : "拉黑";
        GameService.Instance.GetCPInfo(uid, couple =>
        {
            if (!IsAlive) return;
            cp.IsActive = true;
            cpNickName.Value = string.IsNullOrEmpty(couple?.Account) ? "无" : couple.NickName;
        });
    }

    public void OnClickFollow()
    {
        GameManager.Instance.FollowPlayer(uid);
        Close();
    }

    public void OnClickGift()
    {
        if (FindNearbyPlayer() is { } player && player.CheckOtherPlayerCanInteractable())
            UIManager.Instance.OpenPopWindow(UIDef.UISendFKGift, args: player.playerData);
        Close();
    }

    public void OnClickProps()
    {
        if (FindNearbyPlayer() is { } player && player.CheckOtherPlayerCanInteractable()) ChoosePropsController.Open(uid);
        Close();
    }

    /// <summary>Opens the messages if the player on the card is a friend. Otherwise, sends them a friend request.</summary>
    public void OnClickFriend()
    {
        Close();
        ImManager.Instance.Meet(uid);
    }

    public void OnClickBan()
    {
        ImManager.AskToBlock(
            nickName.Value,
            () => GameService.Instance.BanPlayer(uid, true, nameof(UIPlayerInfo), () =>
            {
                Util.ShowFlyText("已将对方拉黑", 2);
                // The player may be reading wishes, and those of blocked players are hidden.
                GameService.Instance.QueryWishTreeList();
            }));
        Close();
    }

    /// <summary>
    /// Returns the player on the card if they are close enough. Otherwise, tells the local player why not, and returns null.
    /// </summary>
    private Player? FindNearbyPlayer()
    {
        if (Player is { IsInReach: true } player) return player;
        Util.ShowFlyText(Player is null ? "该玩家已离开" : "离TA太远了，先点“跟随”走过去吧");
        return null;
    }
}
