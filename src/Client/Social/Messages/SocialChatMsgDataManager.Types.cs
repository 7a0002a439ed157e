namespace Client;

public sealed partial class SocialChatMsgDataManager
{
    public enum MessageType
    {
        None = 0,
        TextMessage = 1,
        VoiceMessage = 2,
        ImageMessage = 3,
        GiftMessage = 4,
    }

    public enum ShowMessageType
    {
        None = 0,
        Message = 1,
        TimeStamp = 2,
    }

    /// <summary>A private message.</summary>
    public sealed class ChatMsgData
    {
        /// <summary>The friend's account, even if the player wrote the message.</summary>
        public string sendMessageAccount = "";
        public bool isSendMsg;

        /// <summary>The message's id on the server, or an empty string until the server has accepted the message.</summary>
        public string messageId = "";

        /// <summary>A number that identifies the player's new message until it has an id. 0 for messages from the server.</summary>
        public int flag;
        public MessageType messageType;
        public string textMsgInfo = "";
        public string imageUrl = "";
        public string imageThumbUrl = "";

        /// <summary>The preview of the picture, or null until it is loaded.</summary>
        public Sprite? imageSprite;

        /// <summary>Whether the picture has been requested. It is requested only once, even if it can't be loaded.</summary>
        public bool isImageRequested;
        public string voiceUrl = "";

        /// <summary>The length of the voice message, in milliseconds.</summary>
        public long audioDuration;
        public string giftName = "";
        public string giftIconUrl = "";
        public int giftNum = 1;

        /// <summary>When the message was sent, in Unix milliseconds.</summary>
        public long timeStamp;
        public bool isNotSend;

        public override string ToString()
        {
            var gift = giftName.Length > 0 ? $"giftName:{giftName}, {giftNum.ToString()}" : "";
            return $"ChatMsg{{{(isSendMsg ? "sendTo" : "recvFrom")} {sendMessageAccount},{messageType},{messageId},{timeStamp},"
                + $"{FormatField("text", textMsgInfo)},{FormatField("voiceUrl", voiceUrl)},{FormatField("imageUrl", imageUrl)},{gift}}}";
        }

        private static string FormatField(string name, string value) => value.Length > 0 ? $"{name}:{value}" : "";
    }

    /// <summary>A row in a private conversation. It shows either a message or a time.</summary>
    public sealed class ShowChatMsgData
    {
        public ShowMessageType Type;
        public ChatMsgData? ChatMsgData;
        public string TimeInfo = "";
    }
}
