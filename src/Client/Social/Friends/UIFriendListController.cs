namespace Client;

/// <summary>Lets the player choose one or more others from a list, for example to invite them to a ride.</summary>
public sealed class UIFriendListController : UIPopWindow<UIFriendListController.UIFriendArg>
{
    public RowList list;
    public Toggle templateToggle;
    public SceneObject emptyObj;

    private readonly List<long> selectionOrder = [];
    private readonly HashSet<long> chosen = [];

    /// <summary>The uids of the player, and of everyone seen in their voice channel since the window opened.</summary>
    private readonly HashSet<long> company = [];
    private UIFriendArg m_Arg = new();

    public enum InvitationType
    {
        None = 0,

        /// <summary>Shows each player's level in the match-three game next to their name.</summary>
        Eliminate = 1,
    }

    protected override void OnOpened(UIFriendArg? arg)
    {
        EventDispatcher.RemoveListenersOf(this);
        EventDispatcher.Instance.AddListener<RoleData>(EventType.AvatarChanged, OnAvatarChanged);
        EventDispatcher.Instance.AddListener<Dictionary<long, VoiceBannerItemController>>(
            EventType.SelfVoiceRoomPlayerChange, OnVoicePlayersChanged);
        company.Clear();
        company.Add(DataManager.Instance.uid);
        company.UnionWith(ParkDataManager.Instance.GetVoiceRoomPlayersId());
        selectionOrder.Clear();
        chosen.Clear();
        if (arg is { } known) m_Arg = known;
        var players = m_Arg.PlayerList;
        // Put the player's partner at the top of the list.
        if (players.Remove(DataManager.Instance.CPId)) players.Insert(0, DataManager.Instance.CPId);
        if (m_Arg.IsMultipleSelect) templateToggle.Group = null;
        if (players.Count > 0) SetPlayerSelected(players[0], true);
        ShowPlayers();
    }

    public override void OnClosed()
    {
        base.OnClosed();
        m_Arg.PlayerList.Clear();
        chosen.Clear();
    }

    public void OnClickEnsure()
    {
        var result = selectionOrder.FindAll(chosen.Contains);
        if (result.Count == 0)
        {
            Util.ShowFlyText("请先选择一名好友");
            return;
        }
        m_Arg.SelectPlayersDelegate?.Invoke(result);
        Close();
    }

    public override void OnBtnClose()
    {
        if (m_IsClose) return;
        m_Arg.SelectPlayersDelegate?.Invoke(null);
        Close();
    }

    private void OnAvatarChanged(RoleData role) => ShowPlayers();

    /// <summary>Adds players who join the voice channel. Those who leave it stay in the list, so that the rows don't move.</summary>
    private void OnVoicePlayersChanged(Dictionary<long, VoiceBannerItemController> voicePlayers)
    {
        m_Arg.PlayerList.AddRange(voicePlayers.Keys.Where(company.Add));
        ShowPlayers();
    }

    private void ShowPlayers()
    {
        emptyObj.IsActive = m_Arg.PlayerList.Count == 0;
        list.Show(
            m_Arg.PlayerList,
            (row, uid) => row.Get<UIFriendItem>()!.SetData(uid, SetPlayerSelected, chosen.Contains(uid), m_Arg.InvitationType));
    }

    private void SetPlayerSelected(long uid, bool isSelected)
    {
        if (!isSelected)
        {
            chosen.Remove(uid);
            return;
        }
        if (!selectionOrder.Contains(uid)) selectionOrder.Add(uid);
        chosen.Add(uid);
    }

    public sealed class UIFriendArg
    {
        public bool IsMultipleSelect;

        /// <summary>The uids to choose from. The list is cleared when the window closes.</summary>
        public List<long> PlayerList = [];

        /// <summary>Receives the chosen uids, or null if the player closes the window without a choice.</summary>
        public Action<List<long>?>? SelectPlayersDelegate;

        public InvitationType InvitationType;
    }
}
