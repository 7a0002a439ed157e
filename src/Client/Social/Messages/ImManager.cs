using DefProto;
using ChatMsgData = Client.SocialChatMsgDataManager.ChatMsgData;
using MessageType = Client.SocialChatMsgDataManager.MessageType;
using SessionData = Client.SocialSessionDataManager.SessionData;

namespace Client;

/// <summary>Sends and receives private messages through the park server. It also works during mini-games.</summary>
public sealed partial class ImManager : Singleton<ImManager>, IOnClear
{
    private const float HintTime = 0.5f;

    public void Init() { }

    public void FetchSessions(Action? done = null)
    {
        GameService.Instance.FetchMessageSessions(list =>
        {
            var sessions = list.Select(ConvertFromServer).ToList();
            SocialSessionDataManager.Instance.UpdateAllSessionData(sessions);
            done?.Invoke();
        });
    }

    /// <param name="oldestMessageId">The id of the oldest loaded message, or an empty string to load the newest messages.</param>
    public void PullMessageHistory(string targetAccount, string oldestMessageId, int count)
    {
        GameService.Instance.PullMessages(targetAccount, oldestMessageId, count, page =>
        {
            var messages = page.Select(ConvertFromServer).OfType<ChatMsgData>().ToList();
            if (messages.Count > 0) SocialChatMsgDataManager.Instance.InsertHistoryChatMsgData(targetAccount, messages);
            else EventDispatcher.Instance.DispatchEvent(EventType.IMChatResetRequestHistoryState, targetAccount);
        });
    }

    /// <param name="temporaryId">A number that identifies the message until the server has confirmed it.</param>
    public void SendIMMessage(string targetAccount, string text, int temporaryId) =>
        SendToServer(targetAccount, ImMessage.Types.Kind.Text, text, [], temporaryId);

    public void SendPicture(string targetAccount, byte[] picture, int temporaryId) =>
        SendToServer(targetAccount, ImMessage.Types.Kind.Picture, "", picture, temporaryId);

    public void SendVoice(string targetAccount, byte[] voice, int temporaryId) =>
        SendToServer(targetAccount, ImMessage.Types.Kind.Voice, "", voice, temporaryId);

    /// <param name="lastReadTime">The time of the last message that the player has seen, in Unix milliseconds, or 0 if there is
    /// none.</param>
    public void UploadReadMessage(string targetAccount, long lastReadTime)
    {
        if (lastReadTime > 0) GameService.Instance.ReportMessagesRead(targetAccount, lastReadTime);
    }

    /// <summary>Withdraws a message that the player has sent. The server allows this for two minutes.</summary>
    public void RevokeMessage(ChatMsgData message)
    {
        if (message.messageId.Length == 0) return;
        GameService.Instance.RevokeMessage(
            message.messageId,
            () => SocialChatMsgDataManager.Instance.RevokeChatMsgData(message.sendMessageAccount, message),
            (_, _) => Util.ShowFlyText("只能撤回两分钟内的消息"));
    }

    /// <param name="done">Receives true if the account was blocked, or false if that failed.</param>
    public void AddToBlack(string targetAccount, Action<bool> done)
    {
        GameService.Instance.BlockMessages(targetAccount, () => Finish("", true), (code, _) => Finish(code, false));

        void Finish(string code, bool isBlocked)
        {
            done(isBlocked);
            EventDispatcher.Instance.DispatchEvent(EventType.IBlackResult, isBlocked ? 0 : -1, code, targetAccount);
        }
    }

    internal void OnMessageComing(ImMessage push)
    {
        if (ConvertFromServer(push) is not { } message) return;
        SocialChatMsgDataManager.Instance.AddChatMsgData(message.sendMessageAccount, [message]);
        SoundManager.Instance.Play("letter");
        ShowMessageNotice(message);
    }

    internal void OnMessageRevoke(ImMessage push)
    {
        if (ConvertFromServer(push) is not { } message) return;
        SocialChatMsgDataManager.Instance.RevokeChatMsgData(message.sendMessageAccount, message);
        // The withdrawn message may have been unread, so ask the server for the new number of unread messages.
        FetchSessions();
    }

    public void OnClear() { }

    /// <summary>Shows a notice about a new message, unless the player is reading the conversation.</summary>
    private void ShowMessageNotice(ChatMsgData message)
    {
        var (sessions, account) = (SocialSessionDataManager.Instance, message.sendMessageAccount);
        if (message.isSendMsg || sessions.IsReading(account)) return;
        // In the park, players see the effect of a gift, so they need no notice about it.
        if (message.messageType == MessageType.GiftMessage && SceneMan.Instance.GetActiveSceneType() != SceneType.StartScene) return;
        if (sessions.IsContainsSession(account)) ShowNotice();
        else FetchSessions(ShowNotice);

        void ShowNotice()
        {
            if (sessions.GetDataUid(account) is { } friend)
                LetterStrip.Show($"{friend.ShownName}：{GetPreview(message)}", "回信", () => UISocialize.Open(account));
        }
    }

    private static string GetPreview(ChatMsgData message) => message.messageType switch
    {
        MessageType.VoiceMessage => "[语音]",
        MessageType.ImageMessage => "[图片]",
        MessageType.GiftMessage => $"送了你{message.giftName}",
        _ => message.textMsgInfo.ReplaceLineEndings(" "),
    };

    private static void SendToServer(string account, ImMessage.Types.Kind kind, string text, byte[] media, int temporaryId)
    {
        GameService.Instance.SendMessage(account, kind, text, media, sent => Finish(sent, null), (code, _) => Finish(null, code));

        void Finish(ImMessage? sent, string? error)
        {
            if (error is not null) Util.ShowFlyText(error == "IM-001" ? "对方已将您拉黑，消息发送失败" : "消息发送失败");
            SocialChatMsgDataManager.Instance.SetSendChatMsgData(
                account, sent is null ? null : ConvertFromServer(sent), temporaryId, error is not null);
        }
    }

    private static SessionData ConvertFromServer(ImSession session) => new()
    {
        Account = session.Account,
        Name = session.Name,
        HeadIconUrl = session.Head,
        Outside = session.Outside,
        State = session.Outside != 0 ? SocialSessionDataManager.PlayerState.Outside
            : session.IsOnline ? SocialSessionDataManager.PlayerState.AppOnLine : SocialSessionDataManager.PlayerState.OffLine,
        UnreadCount = session.Unread,
        NewestMsg = session.Newest,
        NewestMsgTime = session.NewestTime,
    };

    /// <summary>Converts a message from the server. Returns null if this version of the game doesn't know its type.</summary>
    private static ChatMsgData? ConvertFromServer(ImMessage message)
    {
        var type = message.Kind switch
        {
            ImMessage.Types.Kind.Text => MessageType.TextMessage,
            ImMessage.Types.Kind.Voice => MessageType.VoiceMessage,
            ImMessage.Types.Kind.Picture => MessageType.ImageMessage,
            ImMessage.Types.Kind.Gift => MessageType.GiftMessage,
            _ => MessageType.None,
        };
        return type == MessageType.None ? null : new ChatMsgData
        {
            sendMessageAccount = message.Account,
            isSendMsg = message.IsOwn,
            messageId = message.Id,
            messageType = type,
            textMsgInfo = message.Text,
            imageUrl = type == MessageType.ImageMessage ? message.Url : "",
            imageThumbUrl = type == MessageType.ImageMessage ? message.Url : "",
            voiceUrl = type == MessageType.VoiceMessage ? message.Url : "",
            audioDuration = message.Duration,
            giftName = message.GiftName,
            giftIconUrl = message.GiftIcon,
            giftNum = message.GiftNum,
            timeStamp = message.Time,
        };
    }
}
