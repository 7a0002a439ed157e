namespace Client;

/// <summary>Lets the player pick somebody from a list.</summary>
public sealed class UIFriendListController : UIPopWindow<UIFriendListController.UIFriendArg>
{
    public RowList list;
    public Toggle templateToggle;
    public SceneObject emptyObj;

    private readonly List<long> touched = [];
    private readonly HashSet<long> chosen = [];

    /// <summary>Who has talked along since the window was opened, or before; and the player.</summary>
    private readonly HashSet<long> company = [];
    private UIFriendArg m_Arg = new();

    public enum InvitationType
    {
        None = 0,

        /// <summary>Names come with how far the player is in the matching puzzle.</summary>
        Eliminate = 1,
    }

    protected override void OnOpened(UIFriendArg? arg)
    {
        EventDispatcher.Forget(this);
        EventDispatcher.Instance.AddListener<RoleData>(EventType.AvatarChanged, OnAvatarChanged);
        EventDispatcher.Instance.AddListener<Dictionary<long, VoiceBannerItemController>>(
            EventType.SelfVoiceRoomPlayerChange, OnCompanyChanged);
        company.Clear();
        company.Add(DataManager.Instance.uid);
        company.UnionWith(ParkDataManager.Instance.GetVoiceRoomPlayersId());
        touched.Clear();
        chosen.Clear();
        if (arg is { } known) m_Arg = known;
        var players = m_Arg.PlayerList;
        // The player's partner comes first.
        if (players.Remove(DataManager.Instance.CPId)) players.Insert(0, DataManager.Instance.CPId);
        if (m_Arg.IsMultipleSelect) templateToggle.Group = null;
        if (players.Count > 0) SelectPlayer(players[0], true);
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
        var result = touched.FindAll(chosen.Contains);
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

    /// <summary>A friend may still be on the way. Nobody goes from under the pointer.</summary>
    private void OnCompanyChanged(Dictionary<long, VoiceBannerItemController> talking)
    {
        m_Arg.PlayerList.AddRange(talking.Keys.Where(company.Add));
        ShowPlayers();
    }

    private void ShowPlayers()
    {
        emptyObj.IsActive = m_Arg.PlayerList.Count == 0;
        list.Show(
            m_Arg.PlayerList,
            (row, uid) => row.Get<UIFriendItem>()!.SetData(uid, SelectPlayer, chosen.Contains(uid), m_Arg.InvitationType));
    }

    private void SelectPlayer(long uid, bool selected)
    {
        if (!selected)
        {
            chosen.Remove(uid);
            return;
        }
        if (!touched.Contains(uid)) touched.Add(uid);
        chosen.Add(uid);
    }

    public sealed class UIFriendArg
    {
        public bool IsMultipleSelect;

        /// <summary>The uids to choose from. The list is empty when the window has closed.</summary>
        public List<long> PlayerList = [];

        /// <summary>Gets the chosen uids, or none when the window is closed without a choice.</summary>
        public Action<List<long>?>? SelectPlayersDelegate;

        public InvitationType InvitationType;
    }
}
