using DefProto;

namespace Client;

/// <summary>The people that the player writes with, by their account.</summary>
public sealed partial class SocialSessionDataManager : Singleton<SocialSessionDataManager>, IOnClear, IStartsWithWorld
{
    private readonly Dictionary<string, SessionData> sessions = [];
    private readonly List<SessionData> shown = [];
    private readonly Dictionary<string, int> unread = [];

    public enum PlayerState
    {
        None = 0,

        /// <summary>Online, but not in a scene.</summary>
        AppOnLine = 1,

        /// <summary>Somewhere in the park.</summary>
        VMOnLine = 2,
        OffLine = 3,

        /// <summary>The player keeps them out of the park, which is theirs.</summary>
        Outside = 4,
    }

    /// <summary>The conversation that is open in the window; empty for none.</summary>
    public string CurrentSelectAccount { get; set; } = "";

    public bool IsInChat { get; set; }

    public string SearchKey { get; set; } = "";

    public void Init() { }

    /// <summary>Takes the whole list of conversations in place of the old one.</summary>
    public void UpdateAllSessionData(IEnumerable<SessionData> list)
    {
        var (known, read) = (new Dictionary<string, SessionData>(sessions), new Dictionary<string, int>(unread));
        sessions.Clear();
        unread.Clear();
        foreach (var icon in icons.Values) icon.IsLoaded = false;
        foreach (var session in list)
        {
            if (string.IsNullOrEmpty(session.Account)) continue;
            var count = session.UnreadCount;
            if (known.TryGetValue(session.Account, out var before))
            {
                // Where they are and what the player calls them comes with the next answer.
                (session.PersonInfo, session.RemarkName) = (before.PersonInfo, before.RemarkName);
                if (session.State == PlayerState.AppOnLine && before.State == PlayerState.VMOnLine) session.State = before.State;
                // Nothing new has come since: what the player has read meanwhile the server didn't know yet.
                if (session.NewestMsgTime <= before.NewestMsgTime) count = Math.Min(count, read.GetValueOrDefault(session.Account));
            }
            UpdateSessionData(session.Account, session);
            unread[session.Account] = IsReading(session.Account) ? 0 : count;
        }
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatRedUpdate);
        OnCSSocialFriendList();
    }

    /// <summary>This conversation is before the player's eyes.</summary>
    public bool IsReading(string account) => IsInChat && CurrentSelectAccount == account;

    /// <summary>Whether the player writes with somebody whom they meet in the world.</summary>
    public bool IsFriend(long uid) => sessions.Values.Any(session => session.PersonInfo?.Uid == uid);

    /// <summary>Asks the server where those people are, and what the player calls them.</summary>
    public void OnCSSocialFriendList()
    {
        if (sessions.Count > 0) GameService.Instance.OnCSSocialFriendList(sessions.Keys);
    }

    public void SetSocialFriendListData(IDictionary<string, DefProto.Social.Types.PersonInfo> friends)
    {
        foreach (var (account, session) in sessions)
        {
            if (!friends.TryGetValue(account, out var info)) continue;
            session.PersonInfo = info;
            session.RemarkName = info.Notes;
            if (session.State == PlayerState.Outside) continue;
            if (info.SceneId != 0) session.State = PlayerState.VMOnLine;
            else if (session.State == PlayerState.VMOnLine) session.State = PlayerState.AppOnLine;
        }
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatSessionInit);
    }

    public void UpdateSocialFriendListData(string account, string notes)
    {
        if (GetDataUid(account) is not { } session) return;
        session.RemarkName = notes;
        session.PersonInfo?.Notes = notes;
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatSessionUpdate);
    }

    public void UpdateSessionData(string account, SessionData session) => sessions[account] = session;

    /// <summary>Chooses what the window shows: those in the park first, and the newest first among them and the others.</summary>
    public void GetSessionDataList(string? searchKey)
    {
        SearchKey = searchKey ?? "";
        shown.Clear();
        shown.AddRange(sessions.Values
            .Where(session => SearchKey.Length == 0 || Fits(session.Name) || Fits(session.RemarkName))
            .OrderBy(session => session.State != PlayerState.VMOnLine)
            .ThenByDescending(session => session.NewestMsgTime));

        bool Fits(string? name) => name?.Contains(SearchKey, StringComparison.Ordinal) == true;
    }

    public int GetSessionDataCount() => shown.Count;

    public SessionData? GetData(int index) => index >= 0 && index < shown.Count ? shown[index] : null;

    public SessionData? GetDataUid(string? account) => string.IsNullOrEmpty(account) ? null : sessions.GetValueOrDefault(account);

    public bool IsContainsSession(string account) => sessions.ContainsKey(account);

    public void UpdateChatTime(string account, long time)
    {
        if (GetDataUid(account) is not { } session) return;
        session.NewestMsgTime = time;
        GetSessionDataList(SearchKey);
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatSessionUpdate);
    }

    public int GetChatRedNum(string account) => unread.GetValueOrDefault(account);

    public void SetChatRedNum(string account, int count)
    {
        var before = GetChatRedNum(account);
        unread[account] = count;
        if (before != count) EventDispatcher.Instance.DispatchEvent(EventType.IMChatRedUpdate);
    }

    public void AddChatRedNum(string account, int count)
    {
        unread[account] = GetChatRedNum(account) + count;
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatRedUpdate);
    }

    /// <summary>Whether anything is unread.</summary>
    public bool GetAllChatRedNum() => unread.Values.Any(count => count > 0);

    public void OnClear()
    {
        sessions.Clear();
        shown.Clear();
        unread.Clear();
        icons.Clear();
        IsInChat = false;
        CurrentSelectAccount = SearchKey = "";
    }

    public sealed class SessionData
    {
        public string Account = "";
        public string Name = "";

        /// <summary>What the player calls them; empty or none for their own name.</summary>
        public string? RemarkName;

        /// <summary>The name that the player knows them by.</summary>
        public string ShownName => string.IsNullOrEmpty(RemarkName) ? Name : RemarkName;

        public string HeadIconUrl = "";
        public PlayerState State;

        /// <summary>The number by which the player lets them into the park again.</summary>
        public long Outside;
        public int UnreadCount;
        public string NewestMsg = "";

        /// <summary>Unix milliseconds.</summary>
        public long NewestMsgTime;

        /// <summary>Where they are, as far as the server has said.</summary>
        public DefProto.Social.Types.PersonInfo? PersonInfo;

        public override string ToString() =>
            $"SessionData{{{Account},{Name},{State},{UnreadCount},{HeadIconUrl},{NewestMsg},{NewestMsgTime}}}";
    }
}
