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

    /// <summary>One message.</summary>
    public sealed class ChatMsgData
    {
        /// <summary>The other of the two, whoever wrote it.</summary>
        public string sendMessageAccount = "";
        public bool isSendMsg;

        /// <summary>Empty until the server has answered.</summary>
        public string messageId = "";

        /// <summary>The number under which it was sent from here; 0 for all others.</summary>
        public int flag;
        public MessageType messageType;
        public string textMsgInfo = "";
        public string imageUrl = "";
        public string imageThumbUrl = "";

        /// <summary>The small picture, once it is there.</summary>
        public Sprite? imageSprite;

        /// <summary>The picture can't be had, and is not asked for again.</summary>
        public bool hasNoImage;
        public string voiceUrl = "";

        /// <summary>In milliseconds.</summary>
        public long audioDuration;
        public string giftName = "";
        public string giftIconUrl = "";
        public int giftNum = 1;

        /// <summary>Unix milliseconds.</summary>
        public long timeStamp;
        public bool isNotSend;

        public override string ToString()
        {
            var gift = giftName.Length > 0 ? $"giftName:{giftName}, {giftNum.ToString()}" : "";
            return $"ChatMsg{{{(isSendMsg ? "sendTo" : "recvFrom")} {sendMessageAccount},{messageType},{messageId},{timeStamp},"
                + $"{Slot("text", textMsgInfo)},{Slot("voiceUrl", voiceUrl)},{Slot("imageUrl", imageUrl)},{gift}}}";
        }

        private static string Slot(string name, string value) => value.Length > 0 ? $"{name}:{value}" : "";
    }

    /// <summary>One row of a conversation: a message, or the time.</summary>
    public sealed class ShowChatMsgData
    {
        public ShowMessageType Type;
        public ChatMsgData? ChatMsgData;
        public string TimeInfo = "";
    }
}
