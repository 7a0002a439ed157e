using ChatMsgData = Client.SocialChatMsgDataManager.ChatMsgData;
using MessageType = Client.SocialChatMsgDataManager.MessageType;
using ShowMessageType = Client.SocialChatMsgDataManager.ShowMessageType;

namespace Client;

/// <summary>The open conversation: its messages, older ones as the player asks for them, and what the player writes.</summary>
public sealed partial class UISocialize
{
    private const int FirstPage = 3;
    private const int NextPage = 5;
    private const float PullDown = -1;

    /// <summary>Whose older messages are on their way.</summary>
    private readonly HashSet<string> awaited = [];

    /// <summary>The server has not said yet that this is all.</summary>
    private bool mayHaveOlder;
    private float lastScrolled;

    /// <summary>The next line can be typed at once.</summary>
    public void OnClickSendMsg()
    {
        var words = input.Value;
        input.Value = "";
        input.Focus();
        if (string.IsNullOrWhiteSpace(words)) return;
        ImManager.Instance.SendIMMessage(Sessions.CurrentSelectAccount, words, Messages.Flag);
        ShowSent(new ChatMsgData { messageType = MessageType.TextMessage, textMsgInfo = words });
    }

    protected override void OnAfterFrame()
    {
        if (chatPanel.IsActive) PullOlder();
    }

    /// <summary>Shows at once what is on its way to the server.</summary>
    private static void ShowSent(ChatMsgData message)
    {
        message.sendMessageAccount = Sessions.CurrentSelectAccount;
        message.timeStamp = TimeUtil.GetLocalTimeStampToMilliseconds();
        message.isSendMsg = true;
        message.flag = Messages.Flag++;
        Messages.AddChatMsgData(message.sendMessageAccount, [message]);
    }

    /// <summary>
    /// Whoever pulls the oldest message down, or turns the wheel on it, gets what was before; so does who sees an end of
    /// it.
    /// </summary>
    private void PullOlder()
    {
        var view = chatList.View;
        var isPulled = lastScrolled >= PullDown && view.Scrolled < PullDown
            || view.Scrolled <= 0 && (World.Input.Frame.Wheel > 0 || view.Most <= 0);
        lastScrolled = view.Scrolled;
        if (isPulled && mayHaveOlder && chatList.Count > 0)
            PullHistory(Messages.GetUpChatMessageId(Sessions.CurrentSelectAccount), NextPage);
    }

    private void PullHistory(string before, int count)
    {
        var account = Sessions.CurrentSelectAccount;
        if (awaited.Add(account)) ImManager.Instance.PullMessageHistory(account, before, count);
    }

    private void ShowMessages(bool keepsPlace = false)
    {
        var count = Messages.GetChatMsgCount(Sessions.CurrentSelectAccount);
        chatList.Show(count, FillRow, KindOf, keepsPlace, index => Messages.GetData(index)?.ChatMsgData);
        if (count > 0 && !keepsPlace) chatList.GoTo(count - 1);
        // Told at once: whoever ends the game with the window open, or goes on to the next friend, has read them, too.
        var seen = Messages.GetData(Sessions.CurrentSelectAccount).LastOrDefault(message => !message.isSendMsg);
        ImManager.Instance.UploadReadMessage(Sessions.CurrentSelectAccount, seen?.timeStamp ?? 0);
    }

    private static string KindOf(int index) => Messages.GetData(index) switch
    {
        { Type: ShowMessageType.Message, ChatMsgData.isSendMsg: true } => "RightItemPrefab",
        { Type: ShowMessageType.Message } => "LeftItemPrefab",
        _ => "TimeStamp",
    };

    private static void FillRow(SceneObject row, int index)
    {
        var data = Messages.GetData(index);
        row.Get<TimeStamp>()?.SetTimeStampTxt(data?.TimeInfo ?? "");
        row.Get<ChatMsgItem>()?.SetItemData(data?.ChatMsgData);
    }

    private void OnMessageUpdate(string account)
    {
        if (account == Sessions.CurrentSelectAccount) ShowMessages();
    }

    private void OnMessageUpdateNoMove(string account)
    {
        if (account != Sessions.CurrentSelectAccount) return;
        // With the time that the server gives a message, a row that says it may have come.
        if (chatList.Count != Messages.GetChatMsgCount(account)) ShowMessages();
        else chatList.Refresh();
    }

    /// <summary>What was in view stays there, with the older messages above it.</summary>
    private void OnHistoryUpdate(string account, int count)
    {
        awaited.Remove(account);
        if (account != Sessions.CurrentSelectAccount) return;
        // Rows that say the time come and go; messages stay.
        var read = chatList.Rows.Values.FirstOrDefault(row => row.Get<ChatMsgItem>() is not null);
        var message = read?.Get<ChatMsgItem>()!.Message;
        var below = read is null ? 0 : -read.Get<UIRect>()!.Offset.Y - chatList.View.Scrolled;
        ShowMessages(read is not null);
        if (message is not null) chatList.GoTo(Messages.FindRow(message), below);
    }

    private void OnNoHistory(string account)
    {
        awaited.Remove(account);
        if (account == Sessions.CurrentSelectAccount) mayHaveOlder = false;
    }
}
