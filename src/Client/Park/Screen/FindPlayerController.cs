namespace Client;

/// <summary>A window for finding people in the scene by name, and following them.</summary>
public sealed class FindPlayerController : UIPopWindow
{
    public RowList list;
    public InputField input;
    public SceneObject nobody;

    private string filter = "";

    /// <summary>
    /// All players except residents, including those in other scenes and mini-games, or who have just left. Only the park's owner knows
    /// them, to be able to ban them.
    /// </summary>
    private List<PlayerData> guests = [];

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        InitTable();
        if (DataManager.Instance.ownsPark) GameService.Instance.FetchGuests(OnGuestsReceived);
        EventDispatcher.Instance.AddListener<RoleData>(EventType.AvatarChanged, OnAvatarChanged);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerJoinScene, OnPlayersChanged);
        EventDispatcher.Instance.AddListener<List<Player>>(EventType.PlayerExitScene, OnPlayersChanged);
    }

    public void OnEndEdit()
    {
        if (input.Value == filter || m_IsClose) return;
        filter = input.Value;
        list.Clear();
        InitTable();
    }

    internal void FollowPlayer(long uid)
    {
        if (!GameManager.Instance.FollowPlayer(uid)) return;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_SEARCH_PLAYER, ("target_uid", uid));
        Close();
    }

    /// <summary>
    /// Lists everyone whose name matches the search. The player's team or partner comes first, and then those with a remark.
    /// </summary>
    private void InitTable()
    {
        var data = DataManager.Instance;
        var team = data.GetTeamPlayerId(data.selfTeamID);
        var found = GameManager.Instance.OtherPlayers.Values
            .Select(player => player.playerData)
            .Concat(guests.Where(player => GameManager.Instance.GetPlayer(player.uid) is null))
            .Where(player => player.nick_name.Contains(filter, StringComparison.OrdinalIgnoreCase))
            .OrderByFriends(player => player.uid)
            .OrderByDescending(player => GetRemark(player.uid).Length > 0)
            .OrderByDescending(player => team?.Contains(player.uid) ?? player.uid == data.CPId)
            .ToList();
        list.Show(
            found,
            (row, player) => row.Get<FindPlayerItemController>()!.InitData(this, player, GetRemark(player.uid)),
            player => player.uid);
        nobody.IsActive = found.Count == 0;
    }

    /// <summary>Returns a remark that helps to find out who is disturbing others unseen.</summary>
    private string GetRemark(long uid) => uid == DataManager.Instance.hostUID ? "（主持人）" : IsAway(uid) ? "（不在附近）" : "";

    /// <summary>Returns whether a guest is so far away that their name can't be seen. Only the park's owner knows.</summary>
    private bool IsAway(long uid) => guests.Exists(guest => guest.uid == uid)
        && (GameManager.Instance.GetPlayer(uid) is not { } player
            || Vector3.Distance(player.Transform.Position, GameManager.Instance.selfPlayer!.Transform.Position) > PlayerTip.MaxTipDistance);

    private void OnGuestsReceived(DefProto.SCHouseGuestList reply)
    {
        if (!IsAlive || m_IsClose) return;
        guests =
        [
            .. reply.Guests.Select(guest => new PlayerData
            {
                uid = guest.Uid, nick_name = guest.Nickname, avatar = MessageMedia.GetAvatarId(guest.PhotoUrl) ?? 0
            }),
        ];
        InitTable();
    }

    private void OnPlayersChanged(List<Player> changed) => InitTable();

    private void OnAvatarChanged(RoleData role)
    {
        foreach (var row in list.Rows) row.Get<FindPlayerItemController>()!.ChangeRoleData(role);
    }
}
