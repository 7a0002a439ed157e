/*
 * Fills a chat row with the sender's name, the message's age and its text, or hides all three when
 * there is no message.
 */
using DefProto;

namespace Client;

/// <summary>A message in the chat.</summary>
public sealed class WorldChatMsgItem : Component
{
    public Text nameText;
    public Text timeText;
    public Text infoText;

    /// <param name="message">The message, or null for an empty row.</param>
    public void SetItemData(SceneChatMessageBody? message)
    {
        foreach (var text in new[] { nameText, timeText, infoText }) text.Object.IsActive = message is not null;
        nameText.Value = message is null ? "" : string.IsNullOrEmpty(message.NickName) ? "未知用户" : message.NickName;
        timeText.Value = message is null or { Timestamp: 0 } ? "" : FormatAge(message.Timestamp);
        infoText.Value = message?.Text ?? "";
    }

    private static string FormatAge(long timestamp)
    {
        // Integer division rounds down: 59 seconds gives 0 and reads as just now, 90 minutes reads
        // as 1 hour, and two days as 48 hours.
        var minutes = (TimeUtil.GetServerTimeStampToMilliseconds() - timestamp) / 60_000;
        return minutes < 1 ? "刚刚" : minutes < 60 ? $"{minutes}分钟" : $"{minutes / 60}小时";
    }
}
