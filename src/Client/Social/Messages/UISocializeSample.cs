/*
 * Puts invented friends and messages straight into the data managers and then opens the social
 * window in different states. The methods build on each other: ShowFriends stores the friends
 * before it opens the window, ShowConversation adds messages to that and selects a friend, and the
 * two menu methods open a tip on one row of the result. Each stage needs the one before it,
 * because UISocialize.Current and the rows are used without a null check.
 */
using GameServer;
using ChatMsgData = Client.SocialChatMsgDataManager.ChatMsgData;
using MessageType = Client.SocialChatMsgDataManager.MessageType;
using PlayerState = Client.SocialSessionDataManager.PlayerState;

namespace Gallery;

public sealed class UISocializeSample : Sample
{
    /// <summary>
    /// Unix time in milliseconds. A fixed time keeps the samples the same on each run.
    /// </summary>
    private const long Noon = 1_767_268_800_000;

    public void ShowWithoutFriends() => UISocialize.Open();

    public void ShowFriends()
    {
        Meet();
        UISocialize.Open();
    }

    public void ShowConversation()
    {
        ShowFriends();
        AddMessages();
        Open("0");
    }

    public void ShowFriendMenu()
    {
        ShowConversation();
        var window = UISocialize.Current!;
        window.sessionList.Rows[1].Get<SessionItem>()!.ShowTip();
    }

    public void ShowWaitingPlayerMenu()
    {
        ShowConversation();
        // Row 4 exists because Meet adds seven people. If the list keeps their order, it is
        // account "4", the only one in the state Outside.
        UISocialize.Current!.sessionList.Rows[4].Get<SessionItem>()!.ShowTip();
    }

    private static void Open(string account) => UISocialize.Current!.SelectFriend(account);

    private static void Meet()
    {
        TableManager.Instance.LoadTables();
        DataManager.Instance.playerRoleList.Add(new RoleData { avatar = 300005 });
        (string, PlayerState, int)[] people =
        [
            ("小满", PlayerState.VMOnLine, 0), ("老船长", PlayerState.VMOnLine, 7), ("爱看日落的猫咪船长和他的小伙伴们", PlayerState.AppOnLine, 42),
            ("米朵", PlayerState.OffLine, 120), ("豆花", PlayerState.Outside, 0), ("晚星", PlayerState.OffLine, 0),
            ("大熊", PlayerState.OffLine, 0),
        ];
        var sessions = new List<SocialSessionDataManager.SessionData>();
        foreach (var (name, state, unread) in people)
        {
            // The count is read before the item is added, so it serves as the index. The third
            // person gets account "2", portrait 300003 and the time Noon - 2, which makes each
            // session one millisecond older than the one before.
            sessions.Add(new SocialSessionDataManager.SessionData
            {
                Account = $"{sessions.Count}",
                Name = name,
                State = state,
                UnreadCount = unread,
                HeadIconUrl = MessageMedia.GetPortraitUrl(300001 + sessions.Count),
                NewestMsgTime = Noon - sessions.Count,
            });
        }
        SocialSessionDataManager.Instance.UpdateAllSessionData(sessions);
    }

    private static void AddMessages()
    {
        var photo = ResourceManager.Instance.LoadSprite("Assets/GameRes/UI/Common/Textures/Emoji/emoji_01.png");
        ChatMsgData[] messages =
        [
            new() { messageType = MessageType.TextMessage, textMsgInfo = "你好呀！今天想去哪里玩？" },
            new()
            {
                messageType = MessageType.TextMessage, textMsgInfo = "我想先坐一圈小火车，再去湖边看看有没有人钓鱼。<color=#FF0000>你要不要一起来？</color>",
                isSendMsg = true
            },
            new() { messageType = MessageType.VoiceMessage, audioDuration = 4200, isSendMsg = true },
            new() { messageType = MessageType.ImageMessage, imageSprite = photo },
            new()
            {
                messageType = MessageType.GiftMessage, giftName = "鲜花", giftNum = 3,
                giftIconUrl = "Assets/GameRes/NewUI/Icon/Gift/gift_100001.png"
            },
            new() { messageType = MessageType.TextMessage, textMsgInfo = "谢谢！", isSendMsg = true, isNotSend = true },
        ];
        // Messages with isSendMsg get account "0" too, since this is the friend whose conversation
        // they belong to.
        foreach (var message in messages) (message.sendMessageAccount, message.timeStamp) = ("0", Noon);
        SocialChatMsgDataManager.Instance.AddChatMsgData("0", [.. messages]);
    }
}
