namespace Client;

/// <summary>The window for private messages. The player's friends are on the left, and the open conversation is on the right.</summary>
public sealed partial class UISocialize : UIPopWindow<string>
{
    public LongList sessionList;
    public LongList chatList;
    public InputField search;
    public InputField input;
    public SceneObject chatPanel;
    public SceneObject placeholder;
    public SceneObject nobody;
    public ChatPlayerState header;
    public SocialSessionTip sessionTip;

    private string m_SearchKey = "";

    /// <summary>The account of the friend whose conversation is open, or an empty string.</summary>
    private string m_RecordAccount = "";

    /// <summary>The account of a friend whose conversation will open as soon as they appear in the list.</summary>
    private string wanted = "";
    private bool isFirst = true;

    private static SocialSessionDataManager Sessions => SocialSessionDataManager.Instance;

    private static SocialChatMsgDataManager Messages => SocialChatMsgDataManager.Instance;

    /// <summary>The open window, or null if the player isn't reading private messages.</summary>
    public static UISocialize? Current =>
        UIRoot.Existing?.letters?.Children.Select(child => child.Get<UISocialize>())
            .FirstOrDefault(window => window is { IsLeaving: false });

    /// <summary>Opens the window for private messages.</summary>
    /// <param name="account">The friend whose conversation is shown, or empty to let the player choose.</param>
    public static void Open(string account = "")
    {
        if (Current is not { } open) UIManager.Instance.ShowOnLayer(UIDef.UISocialize, UIRoot.Instance.letters, args: account);
        else if (account.Length > 0) open.SelectFriendWhenListed(account);
    }

    /// <param name="arg">The account of the friend whose conversation is shown, or null to let the player choose.</param>
    protected override void OnOpened(string? arg)
    {
        wanted = arg ?? "";
        ImManager.Instance.FetchSessions();
        ShowChatPanel(false);
        search.Changed.Add(OnSearchTextChanged);
        input.Changed.Add(words => Messages.Drafts[m_RecordAccount] = words);
        ShowSessions();
        Sessions.OnCSSocialFriendList();
        AddListeners();
    }

    public override void OnClosed()
    {
        base.OnClosed();
        StopRecording(false);
        Sessions.CurrentSelectAccount = Sessions.SearchKey = "";
        Sessions.IsInChat = false;
    }

    /// <summary>Opens the conversation with a friend, unless it is already open.</summary>
    public void SelectFriend(string account)
    {
        if (account == Sessions.CurrentSelectAccount) return;
        Sessions.CurrentSelectAccount = account;
        foreach (var row in sessionList.Rows.Values) row.Get<SessionItem>()!.HighlightIfSelected(account);
        OpenChatPanel(account);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, ("ui_name", "private_chat"), ("param1", account));
    }

    /// <summary>Opens the conversation with a friend as soon as they appear in the list.</summary>
    private void SelectFriendWhenListed(string account)
    {
        wanted = account;
        if (account.Length == 0 || !Sessions.IsContainsSession(account)) return;
        wanted = "";
        SelectFriend(account);
    }

    internal void ShowSeeionTip(string account, Vector3 position) => sessionTip.SetSessionTipPos(this, account, position);

    private void OpenChatPanel(string account)
    {
        StopRecording(false);
        m_RecordAccount = account;
        input.Value = Messages.Drafts.GetValueOrDefault(account, "");
        ShowChatPanel(true);
        if (Messages.GetChatMsgCount(account) == 0) RequestOlderMessages("", FirstPage);
        ShowMessages();
        Sessions.SetChatRedNum(account, 0);
        ShowConversationHeader();
        input.Focus();
    }

    private void ShowChatPanel(bool isShown)
    {
        chatPanel.IsActive = Sessions.IsInChat = isShown;
        placeholder.IsActive = !isShown;
        mayHaveOlder = isShown;
    }

    private void ShowSessions(bool keepsPlace = false)
    {
        Sessions.GetSessionDataList(m_SearchKey);
        var count = Sessions.GetSessionDataCount();
        nobody.IsActive = count == 0;
        sessionList.Show(
            count, (row, index) => row.Get<SessionItem>()!.SetData(this, Sessions.GetData(index)), keepsPlace: keepsPlace,
            keyOf: index => Sessions.GetData(index)?.Account);
    }

    private void OnSearchTextChanged(string searchText)
    {
        m_SearchKey = searchText;
        ShowSessions();
    }

    private void AddListeners()
    {
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.IMChatSessionInit, OnConversationsLoaded);
        events.AddListener(EventType.IMChatSessionUpdate, OnConversationsChanged);
        events.AddListener(EventType.IMChatRedUpdate, OnConversationsChanged);
        events.AddListener(EventType.IMChatAddNewSession, OnNewConversation);
        events.AddListener<string>(EventType.IMChatMessageUpdate, OnMessagesChanged);
        events.AddListener<string>(EventType.IMChatMessageUpdateNoMove, OnMessagesChangedInPlace);
        events.AddListener<string, int>(EventType.IMChatMessageHistoryUpdate, OnOlderMessagesLoaded);
        events.AddListener<string>(EventType.IMChatResetRequestHistoryState, OnNoOlderMessages);
    }

    /// <summary>Asks the server for the name of someone who has started a new conversation.</summary>
    private void OnNewConversation() => ImManager.Instance.FetchSessions();

    private void OnConversationsLoaded()
    {
        // Scroll to the top only for the first list, because later updates must not move the rows.
        ShowSessions(!isFirst);
        ShowConversationHeader();
        // Close the conversation if the person is no longer in the list, for example after they were let into the park.
        if (!Sessions.IsContainsSession(m_RecordAccount)) ShowChatPanel(false);
        SelectFriendWhenListed(wanted);
        if (!isFirst) return;
        isFirst = false;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "social"), ("param1", Sessions.GetSessionDataCount()));
    }

    private void OnConversationsChanged()
    {
        sessionList.RefillVisibleRows();
        ShowConversationHeader();
    }

    private void ShowConversationHeader() => header.SetData(Sessions.GetDataUid(m_RecordAccount));
}
