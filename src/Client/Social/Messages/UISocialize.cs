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
        else if (account.Length > 0) open.SelectWhenAvailable(account);
    }

    /// <param name="arg">The account of the friend whose conversation is shown, or null to let the player choose.</param>
    protected override void OnOpened(string? arg)
    {
        wanted = arg ?? "";
        ImManager.Instance.FetchSessions();
        ShowChatPanel(false);
        search.Changed.Add(OnSearch);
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
    public void Select(string account)
    {
        if (account == Sessions.CurrentSelectAccount) return;
        Sessions.CurrentSelectAccount = account;
        foreach (var row in sessionList.Rows.Values) row.Get<SessionItem>()!.ShowSelected(account);
        OpenChatPanel(account);
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_CLICK, ("ui_name", "private_chat"), ("param1", account));
    }

    /// <summary>Opens the conversation with a friend as soon as they appear in the list.</summary>
    private void SelectWhenAvailable(string account)
    {
        wanted = account;
        if (account.Length == 0 || !Sessions.IsContainsSession(account)) return;
        wanted = "";
        Select(account);
    }

    internal void ShowSeeionTip(string account, Vector3 position) => sessionTip.SetSessionTipPos(this, account, position);

    private void OpenChatPanel(string account)
    {
        StopRecording(false);
        m_RecordAccount = account;
        input.Value = Messages.Drafts.GetValueOrDefault(account, "");
        ShowChatPanel(true);
        if (Messages.GetChatMsgCount(account) == 0) RequestHistory("", FirstPage);
        ShowMessages();
        Sessions.SetChatRedNum(account, 0);
        ShowHeader();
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

    private void OnSearch(string key)
    {
        m_SearchKey = key;
        ShowSessions();
    }

    private void AddListeners()
    {
        var events = EventDispatcher.Instance;
        events.AddListener(EventType.IMChatSessionInit, OnSessionInit);
        events.AddListener(EventType.IMChatSessionUpdate, OnSessionUpdate);
        events.AddListener(EventType.IMChatRedUpdate, OnSessionUpdate);
        events.AddListener(EventType.IMChatAddNewSession, OnNewSession);
        events.AddListener<string>(EventType.IMChatMessageUpdate, OnMessageUpdate);
        events.AddListener<string>(EventType.IMChatMessageUpdateNoMove, OnMessageUpdateNoMove);
        events.AddListener<string, int>(EventType.IMChatMessageHistoryUpdate, OnHistoryUpdate);
        events.AddListener<string>(EventType.IMChatResetRequestHistoryState, OnNoHistory);
    }

    /// <summary>Asks the server for the name of someone who has started a new conversation.</summary>
    private void OnNewSession() => ImManager.Instance.FetchSessions();

    private void OnSessionInit()
    {
        // Scroll to the top only for the first list, because later updates must not move the rows.
        ShowSessions(!isFirst);
        ShowHeader();
        // Close the conversation if the person is no longer in the list, for example after they were let into the park.
        if (!Sessions.IsContainsSession(m_RecordAccount)) ShowChatPanel(false);
        SelectWhenAvailable(wanted);
        if (!isFirst) return;
        isFirst = false;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_UI_POP, ("ui_name", "social"), ("param1", Sessions.GetSessionDataCount()));
    }

    private void OnSessionUpdate()
    {
        sessionList.Refresh();
        ShowHeader();
    }

    private void ShowHeader() => header.SetData(Sessions.GetDataUid(m_RecordAccount));
}
