using DefProto;

namespace Client;

/// <summary>Stores the player's private conversations, by the account of the friend.</summary>
public sealed partial class SocialSessionDataManager : Singleton<SocialSessionDataManager>, IOnClear, IStartsWithWorld
{
    private readonly Dictionary<string, SessionData> sessions = [];
    private readonly List<SessionData> shown = [];
    private readonly Dictionary<string, int> unread = [];

    public enum PlayerState
    {
        None = 0,

        /// <summary>The friend is online, but not in a scene.</summary>
        AppOnLine = 1,

        /// <summary>The friend is in a scene of the park.</summary>
        VMOnLine = 2,
        OffLine = 3,

        /// <summary>Someone who can't enter the player's park until the player lets them in.</summary>
        Outside = 4,
    }

    /// <summary>The account whose conversation is open in the window, or an empty string.</summary>
    public string CurrentSelectAccount { get; set; } = "";

    public bool IsInChat { get; set; }

    public string SearchKey { get; set; } = "";

    public void Init() { }

    /// <summary>Replaces the list of conversations with a new one from the server.</summary>
    public void UpdateAllSessionData(IEnumerable<SessionData> newSessions)
    {
        var (known, read) = (new Dictionary<string, SessionData>(sessions), new Dictionary<string, int>(unread));
        sessions.Clear();
        unread.Clear();
        foreach (var icon in icons.Values) icon.IsLoaded = false;
        foreach (var session in newSessions)
        {
            if (string.IsNullOrEmpty(session.Account)) continue;
            var count = session.UnreadCount;
            if (known.TryGetValue(session.Account, out var before))
            {
                // The new list contains no nicknames and locations, so keep the old ones.
                (session.PersonInfo, session.RemarkName) = (before.PersonInfo, before.RemarkName);
                if (session.State == PlayerState.AppOnLine && before.State == PlayerState.VMOnLine) session.State = before.State;
                // Without new messages, keep the lower unread count, because the server may not know yet what the player has read.
                if (session.NewestMsgTime <= before.NewestMsgTime) count = Math.Min(count, read.GetValueOrDefault(session.Account));
            }
            UpdateSessionData(session.Account, session);
            unread[session.Account] = IsReading(session.Account) ? 0 : count;
        }
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatRedUpdate);
        OnCSSocialFriendList();
    }

    /// <summary>Returns whether the player can see the given conversation at the moment.</summary>
    public bool IsReading(string account) => IsInChat && CurrentSelectAccount == account;

    public bool IsFriend(long uid) => sessions.Values.Any(session => session.PersonInfo?.Uid == uid);

    /// <summary>Asks the server where the player's friends are, and which nicknames the player has given them.</summary>
    public void OnCSSocialFriendList()
    {
        // Leave out players at the door, because they aren't in the park, and so many account names could make the request too long.
        var inside = sessions.Values.Where(session => session.State != PlayerState.Outside).Select(session => session.Account).ToList();
        if (inside.Count > 0) GameService.Instance.OnCSSocialFriendList(inside);
        else EventDispatcher.Instance.DispatchEvent(EventType.IMChatSessionInit);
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

    public void UpdateSocialFriendListData(string account, string nickname)
    {
        if (GetDataUid(account) is not { } session) return;
        session.RemarkName = nickname;
        session.PersonInfo?.Notes = nickname;
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatSessionUpdate);
    }

    public void UpdateSessionData(string account, SessionData session) => sessions[account] = session;

    /// <summary>Updates the list that the window shows. Friends in the park come first, and then those with the latest messages.</summary>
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

    public SessionData? GetData(int rowIndex) => rowIndex >= 0 && rowIndex < shown.Count ? shown[rowIndex] : null;

    public SessionData? GetDataUid(string? account) => string.IsNullOrEmpty(account) ? null : sessions.GetValueOrDefault(account);

    public bool IsContainsSession(string account) => sessions.ContainsKey(account);

    public void UpdateChatTime(string account, long lastMessageTime)
    {
        if (GetDataUid(account) is not { } session) return;
        session.NewestMsgTime = lastMessageTime;
        GetSessionDataList(SearchKey);
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatSessionUpdate);
    }

    public int GetChatRedNum(string account) => unread.GetValueOrDefault(account);

    public void SetChatRedNum(string account, int unreadCount)
    {
        var before = GetChatRedNum(account);
        unread[account] = unreadCount;
        if (before != unreadCount) EventDispatcher.Instance.DispatchEvent(EventType.IMChatRedUpdate);
    }

    public void AddChatRedNum(string account, int newMessageCount)
    {
        unread[account] = GetChatRedNum(account) + newMessageCount;
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatRedUpdate);
    }

    /// <summary>Returns whether there are unread messages in any conversation.</summary>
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

        /// <summary>The nickname that the player has given this friend. Empty or null if there is none.</summary>
        public string? RemarkName;

        /// <summary>The friend's nickname, or their real name if they have none.</summary>
        public string ShownName => string.IsNullOrEmpty(RemarkName) ? Name : RemarkName;

        public string HeadIconUrl = "";
        public PlayerState State;

        /// <summary>The uid of someone who can't enter the player's park until the player lets them in, or 0.</summary>
        public long Outside;
        public int UnreadCount;
        public string NewestMsg = "";

        /// <summary>When the last message was sent, in Unix milliseconds.</summary>
        public long NewestMsgTime;

        /// <summary>The friend's location and nickname, or null until the server has sent them.</summary>
        public DefProto.Social.Types.PersonInfo? PersonInfo;

        public override string ToString() =>
            $"SessionData{{{Account},{Name},{State},{UnreadCount},{HeadIconUrl},{NewestMsg},{NewestMsgTime}}}";
    }
}
