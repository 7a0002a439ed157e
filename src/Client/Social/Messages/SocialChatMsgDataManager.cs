namespace Client;

/// <summary>Stores the private messages that have been loaded, and the rows that the window shows for each conversation.</summary>
public sealed partial class SocialChatMsgDataManager : Singleton<SocialChatMsgDataManager>, IOnClear, IStartsWithWorld
{
    /// <summary>The pause between two messages after which the window shows the time, in milliseconds.</summary>
    private const long TimeRowInterval = 60_000;

    private readonly Dictionary<string, List<ChatMsgData>> messages = [];
    private readonly Dictionary<string, List<ShowChatMsgData>> rows = [];

    /// <summary>Texts that the player has typed but not sent yet, by the account of the friend.</summary>
    public Dictionary<string, string> Drafts { get; } = [];

    /// <summary>The number that identifies the player's next message until the server has given it an id.</summary>
    public int Flag { get; set; } = 1;

    public void Init() { }

    /// <summary>Adds new messages to the end of a conversation.</summary>
    public void AddChatMsgData(string account, List<ChatMsgData>? newMessages)
    {
        if (newMessages is null) return;
        if (messages.TryGetValue(account, out var known)) known.AddRange(newMessages);
        else messages[account] = newMessages;
        var sessions = SocialSessionDataManager.Instance;
        if (!sessions.IsContainsSession(account)) EventDispatcher.Instance.DispatchEvent(EventType.IMChatAddNewSession);
        var isRead = sessions.IsReading(account) || newMessages.TrueForAll(message => message.isSendMsg);
        if (!isRead) sessions.AddChatRedNum(account, 1);
        RebuildRows();
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatMessageUpdate, account);
    }

    /// <summary>Adds older messages to the beginning of a conversation.</summary>
    /// <param name="olderMessages">The messages, newest first.</param>
    public void InsertHistoryChatMsgData(string account, List<ChatMsgData> olderMessages)
    {
        if (!messages.TryGetValue(account, out var known)) messages[account] = known = [];
        // Skip messages that were received while the older ones were being loaded.
        var older = olderMessages.Where(message => !known.Exists(one => one.messageId.Length > 0 && one.messageId == message.messageId))
            .Reverse()
            .ToList();
        known.InsertRange(0, older);
        RebuildRows();
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatMessageHistoryUpdate, account, olderMessages.Count);
    }

    public void RevokeChatMsgData(string account, ChatMsgData message)
    {
        if (!messages.TryGetValue(account, out var known)
            || known.FindIndex(one => one.messageId == message.messageId) is not (>= 0 and var index))
            return;
        known.RemoveAt(index);
        RebuildRows();
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatMessageUpdate, account);
    }

    /// <summary>Updates the player's message after the server has accepted or refused it.</summary>
    /// <param name="message">The message as the server has saved it, or null if it wasn't saved.</param>
    public void SetSendChatMsgData(string account, ChatMsgData? message, int temporaryId, bool hasFailed)
    {
        // The number 0 doesn't identify a message, because all messages from the server have it.
        if (temporaryId < 1
            || !messages.TryGetValue(account, out var known)
            || known.FindLastIndex(one => one.flag == temporaryId) is not (>= 0 and var index))
            return;
        if (message is not null)
        {
            message.imageSprite = known[index].imageSprite;
            known[index] = message;
        }
        known[index].isNotSend = hasFailed;
        RebuildRows();
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatMessageUpdateNoMove, account);
    }

    /// <summary>Returns a row of the open conversation, or null.</summary>
    public ShowChatMsgData? GetData(int rowIndex) =>
        rows.TryGetValue(SocialSessionDataManager.Instance.CurrentSelectAccount, out var list) && rowIndex >= 0 && rowIndex < list.Count
            ? list[rowIndex]
            : null;

    /// <summary>Returns the index of the row that shows a message in the open conversation.</summary>
    public int GetRowIndex(ChatMsgData message) =>
        rows[SocialSessionDataManager.Instance.CurrentSelectAccount].FindIndex(row => row.ChatMsgData == message);

    /// <summary>Returns the loaded messages of a conversation, oldest first.</summary>
    public IReadOnlyList<ChatMsgData> GetData(string account) => messages.GetValueOrDefault(account) ?? [];

    /// <summary>Returns the number of rows in a conversation, including those that show a time.</summary>
    public int GetChatMsgCount(string account) => rows.GetValueOrDefault(account)?.Count ?? 0;

    /// <summary>Returns the id of the oldest message that is loaded in a conversation, or an empty string.</summary>
    public string GetUpChatMessageId(string account) =>
        messages.GetValueOrDefault(account)?.FirstOrDefault(message => message.messageId.Length > 0)?.messageId ?? "";

    public long GetLastChatMessageTime(string account) => messages.GetValueOrDefault(account)?.LastOrDefault()?.timeStamp ?? 0;

    public static bool IfAddSendTime(long messageTime, long previousMessageTime) => messageTime - previousMessageTime > TimeRowInterval;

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

    private void RebuildRows()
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
