namespace Client;

/// <summary>What they wrote: each conversation from its oldest known message on, and the rows that the window shows of it.</summary>
public sealed partial class SocialChatMsgDataManager : Singleton<SocialChatMsgDataManager>, IOnClear, IStartsWithWorld
{
    /// <summary>After so many milliseconds of silence the time stands between two messages.</summary>
    private const long TimeRowInterval = 60_000;

    private readonly Dictionary<string, List<ChatMsgData>> messages = [];
    private readonly Dictionary<string, List<ShowChatMsgData>> rows = [];

    /// <summary>What was begun and not sent, by account: it is meant for nobody else.</summary>
    public Dictionary<string, string> Drafts { get; } = [];

    /// <summary>Numbers what the player sends, until the server has answered.</summary>
    public int Flag { get; set; } = 1;

    public void Init() { }

    /// <summary>Takes messages that have just been written.</summary>
    public void AddChatMsgData(string account, List<ChatMsgData>? list)
    {
        if (list is null) return;
        if (messages.TryGetValue(account, out var known)) known.AddRange(list);
        else messages[account] = list;
        var sessions = SocialSessionDataManager.Instance;
        if (!sessions.IsContainsSession(account)) EventDispatcher.Instance.DispatchEvent(EventType.IMChatAddNewSession);
        var isRead = sessions.IsReading(account) || list.TrueForAll(message => message.isSendMsg);
        if (!isRead) sessions.AddChatRedNum(account, 1);
        Rebuild();
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatMessageUpdate, account);
    }

    /// <summary>Takes older messages, the newest of them first.</summary>
    public void InsertHistoryChatMsgData(string account, List<ChatMsgData> page)
    {
        if (!messages.TryGetValue(account, out var known)) messages[account] = known = [];
        // What came live while the page was on its way is in it too.
        var older = page.Where(message => !known.Exists(one => one.messageId.Length > 0 && one.messageId == message.messageId))
            .Reverse()
            .ToList();
        known.InsertRange(0, older);
        Rebuild();
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatMessageHistoryUpdate, account, page.Count);
    }

    public void RevokeChatMsgData(string account, ChatMsgData message)
    {
        if (!messages.TryGetValue(account, out var known)
            || known.FindIndex(one => one.messageId == message.messageId) is not (>= 0 and var index))
            return;
        known.RemoveAt(index);
        Rebuild();
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatMessageUpdate, account);
    }

    /// <summary>The server has answered about what the player sent under a number.</summary>
    /// <param name="message">The server's record of it, if there is one.</param>
    public void SetSendChatMsgData(string account, ChatMsgData? message, int flag, bool isNotSend)
    {
        // Messages of others carry no number.
        if (flag < 1
            || !messages.TryGetValue(account, out var known)
            || known.FindLastIndex(one => one.flag == flag) is not (>= 0 and var index))
            return;
        if (message is not null)
        {
            message.imageSprite = known[index].imageSprite;
            known[index] = message;
        }
        known[index].isNotSend = isNotSend;
        Rebuild();
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatMessageUpdateNoMove, account);
    }

    /// <summary>A row of the conversation that is open.</summary>
    public ShowChatMsgData? GetData(int index) =>
        rows.TryGetValue(SocialSessionDataManager.Instance.CurrentSelectAccount, out var list) && index >= 0 && index < list.Count
            ? list[index]
            : null;

    /// <summary>Where a message stands in the conversation that is open.</summary>
    public int FindRow(ChatMsgData message) =>
        rows[SocialSessionDataManager.Instance.CurrentSelectAccount].FindIndex(row => row.ChatMsgData == message);

    /// <summary>What is known of a conversation, the oldest first.</summary>
    public IReadOnlyList<ChatMsgData> GetData(string account) => messages.GetValueOrDefault(account) ?? [];

    /// <summary>How many rows a conversation has, with those that say the time.</summary>
    public int GetChatMsgCount(string account) => rows.GetValueOrDefault(account)?.Count ?? 0;

    /// <summary>The oldest message that is known.</summary>
    public string GetUpChatMessageId(string account) =>
        messages.GetValueOrDefault(account)?.FirstOrDefault(message => message.messageId.Length > 0)?.messageId ?? "";

    public long GetLastChatMessageTime(string account) => messages.GetValueOrDefault(account)?.LastOrDefault()?.timeStamp ?? 0;

    public static bool IfAddSendTime(long time, long previousTime) => time - previousTime > TimeRowInterval;

    public static string FormatTimeStringYMDHMFromTimestamp(long milliseconds)
    {
        var provider = World.Current.Time.Provider;
        var time = TimeZoneInfo.ConvertTime(DateTimeOffset.FromUnixTimeMilliseconds(milliseconds), provider.LocalTimeZone);
        return time.ToString(time.Date == provider.GetLocalNow().Date ? "HH:mm" : "MM-dd HH:mm");
    }

    public void OnClear()
    {
        messages.Clear();
        rows.Clear();
        Drafts.Clear();
    }

    private void Rebuild()
    {
        rows.Clear();
        foreach (var (account, list) in messages)
        {
            var shown = rows[account] = [];
            long? before = null;
            foreach (var message in list)
            {
                if (before is not { } last || IfAddSendTime(message.timeStamp, last))
                    shown.Add(
                        new ShowChatMsgData
                        {
                            Type = ShowMessageType.TimeStamp, TimeInfo = FormatTimeStringYMDHMFromTimestamp(message.timeStamp)
                        });
                shown.Add(new ShowChatMsgData { Type = ShowMessageType.Message, ChatMsgData = message });
                before = message.timeStamp;
            }
        }
        foreach (var account in messages.Keys.ToList())
            SocialSessionDataManager.Instance.UpdateChatTime(account, GetLastChatMessageTime(account));
    }
}
