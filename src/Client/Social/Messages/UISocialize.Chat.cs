using ChatMsgData = Client.SocialChatMsgDataManager.ChatMsgData;
using MessageType = Client.SocialChatMsgDataManager.MessageType;
using ShowMessageType = Client.SocialChatMsgDataManager.ShowMessageType;

namespace Client;

/// <summary>The open conversation in the window for private messages. It loads older messages when the player scrolls up.</summary>
public sealed partial class UISocialize
{
    private const int FirstPage = 3;
    private const int NextPage = 5;
    private const float PullDistance = -1;

    /// <summary>The accounts whose older messages are being loaded.</summary>
    private readonly HashSet<string> loadingAccounts = [];

    /// <summary>Whether the server may have older messages than those that are loaded.</summary>
    private bool mayHaveOlder;
    private float lastScrolled;

    /// <summary>Sends the typed text, and keeps the input field active for the next message.</summary>
    public void OnClickSendMsg()
    {
        var words = input.Value;
        input.Value = "";
        input.Focus();
        if (string.IsNullOrWhiteSpace(words)) return;
        ImManager.Instance.SendIMMessage(Sessions.CurrentSelectAccount, words, Messages.Flag);
        ShowSentMessage(new ChatMsgData { messageType = MessageType.TextMessage, textMsgInfo = words });
    }

    protected override void OnAfterFrame()
    {
        if (chatPanel.IsActive) LoadOlderMessages();
    }

    /// <summary>Shows a message in the conversation before the server has confirmed it.</summary>
    private static void ShowSentMessage(ChatMsgData message)
    {
        message.sendMessageAccount = Sessions.CurrentSelectAccount;
        message.timeStamp = TimeUtil.GetLocalTimeStampToMilliseconds();
        message.isSendMsg = true;
        message.flag = Messages.Flag++;
        Messages.AddChatMsgData(message.sendMessageAccount, [message]);
    }

    /// <summary>Loads older messages if the player scrolls beyond the first one, or if the messages don't fill the window.</summary>
    private void LoadOlderMessages()
    {
        var view = chatList.View;
        var isPulled = lastScrolled >= PullDistance && view.Scrolled < PullDistance
            || view.Scrolled <= 0 && (World.Input.Frame.Wheel > 0 || view.Most <= 0);
        lastScrolled = view.Scrolled;
        if (isPulled && mayHaveOlder && chatList.Count > 0)
            RequestOlderMessages(Messages.GetUpChatMessageId(Sessions.CurrentSelectAccount), NextPage);
    }

    private void RequestOlderMessages(string beforeMessageId, int count)
    {
        var account = Sessions.CurrentSelectAccount;
        if (loadingAccounts.Add(account)) ImManager.Instance.PullMessageHistory(account, beforeMessageId, count);
    }

    private void ShowMessages(bool keepsPlace = false)
    {
        var count = Messages.GetChatMsgCount(Sessions.CurrentSelectAccount);
        chatList.Show(count, FillRow, GetRowTemplateName, keepsPlace, index => Messages.GetData(index)?.ChatMsgData);
        if (count > 0 && !keepsPlace) chatList.ScrollTo(count - 1);
        // Tell the server at once which messages the player has read, in case they quit the game.
        var seen = Messages.GetData(Sessions.CurrentSelectAccount).LastOrDefault(message => !message.isSendMsg);
        ImManager.Instance.UploadReadMessage(Sessions.CurrentSelectAccount, seen?.timeStamp ?? 0);
    }

    private static string GetRowTemplateName(int rowIndex) => Messages.GetData(rowIndex) switch
    {
        { Type: ShowMessageType.Message, ChatMsgData.isSendMsg: true } => "RightItemPrefab",
        { Type: ShowMessageType.Message } => "LeftItemPrefab",
        _ => "TimeStamp",
    };

    private static void FillRow(SceneObject row, int rowIndex)
    {
        var data = Messages.GetData(rowIndex);
        row.Get<TimeStamp>()?.SetTimeStampTxt(data?.TimeInfo ?? "");
        row.Get<ChatMsgItem>()?.SetItemData(data?.ChatMsgData);
    }

    private void OnMessagesChanged(string account)
    {
        if (account == Sessions.CurrentSelectAccount) ShowMessages();
    }

    private void OnMessagesChangedInPlace(string account)
    {
        if (account != Sessions.CurrentSelectAccount) return;
        // If the server has corrected a message's time, the number of rows may have changed.
        if (chatList.Count != Messages.GetChatMsgCount(account)) ShowMessages();
        else chatList.RefillVisibleRows();
    }

    /// <summary>Adds older messages above the visible ones, which stay where they are.</summary>
    private void OnOlderMessagesLoaded(string account, int count)
    {
        loadingAccounts.Remove(account);
        if (account != Sessions.CurrentSelectAccount) return;
        // Keep the first visible message in place. Ignore rows that show a time, because they may disappear.
        var read = chatList.Rows.Values.FirstOrDefault(row => row.Get<ChatMsgItem>() is not null);
        var message = read?.Get<ChatMsgItem>()!.Message;
        var below = read is null ? 0 : -read.Get<UIRect>()!.Offset.Y - chatList.View.Scrolled;
        ShowMessages(read is not null);
        if (message is not null) chatList.ScrollTo(Messages.GetRowIndex(message), below);
    }

    private void OnNoOlderMessages(string account)
    {
        loadingAccounts.Remove(account);
        if (account == Sessions.CurrentSelectAccount) mayHaveOlder = false;
    }
}
