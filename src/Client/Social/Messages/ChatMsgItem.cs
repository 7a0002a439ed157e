/*
 * Shows one chat message in a row that may be given another message later. SetItemData turns on
 * the part that fits the message type, fills it and sets the row's height to match. Slow work ends
 * in callbacks: a loaded picture is stored in the message data and announced by an event, while
 * gift icons and voice playback change the row directly, and so first check that it still shows
 * what they were started for.
 */
using ChatMsgData = Client.SocialChatMsgDataManager.ChatMsgData;
using MessageType = Client.SocialChatMsgDataManager.MessageType;

namespace Client;

/// <summary>A private message in the open conversation, with the sender's portrait.</summary>
public sealed class ChatMsgItem : Component
{
    private const float TextWidth = 650;
    private const float DefaultHeight = 173;
    private const float GiftHeight = 200;
    private const float NoPictureHeight = 360;
    private const float LongestSide = 300;

    /// <summary>The maximum width and height of a loaded picture, in pixels. This is enough for high screen resolutions.</summary>
    private const int PicturePixels = 600;

    public Image head;
    public Text text;
    public UIRect textBack;
    public UIRect pictureMask;
    public Image picture;
    public SceneObject voice;
    public Text voiceLength;
    public Animator voicePlaying;
    public SceneObject notSupported;
    public SceneObject gift;
    public Image giftImage;
    public Text giftText;

    /// <summary>A mark for messages that couldn't be sent. It is null in messages from other players.</summary>
    public SceneObject? notSent;

    internal ChatMsgData? Message => message;

    private ChatMsgData? message;
    /// <summary>
    /// The recording whose animation is showing, or null. A completion callback compares itself
    /// with it.
    /// </summary>
    private MessagePlayer? playing;

    private static SocialSessionDataManager Sessions => SocialSessionDataManager.Instance;

    public void SetItemData(ChatMsgData? data)
    {
        if (data is null) return;
        // Runs only when the message changes, so a refresh of the same message leaves the
        // animation alone and adds no second listener. It must come before the assignment below,
        // which overwrites the old message.
        if (data != message) ShowVoiceAnimation(data.voiceUrl.Length > 0 ? MediaPlayer.Instance.FindMessagePlayer(data.voiceUrl) : null);
        message = data;
        ShowSenderPortrait(data);
        textBack.Object.IsActive = data.messageType == MessageType.TextMessage;
        voice.IsActive = data.messageType == MessageType.VoiceMessage;
        pictureMask.Object.IsActive = data.messageType == MessageType.ImageMessage;
        gift.IsActive = data.messageType == MessageType.GiftMessage;
        notSupported.IsActive = data.messageType == MessageType.None;
        notSent?.IsActive = data.isNotSend;
        var rect = Object.Get<UIRect>()!;
        // Only the height changes. Voice messages and unsupported ones use DefaultHeight.
        rect.Size = rect.Size with
        {
            Y = data.messageType switch
            {
                MessageType.TextMessage => ShowTextAndGetHeight(data.textMsgInfo),
                MessageType.ImageMessage => ShowPictureAndGetHeight(data),
                MessageType.GiftMessage => ShowGiftAndGetHeight(data),
                _ => DefaultHeight,
            },
        };
        voiceLength.Value = $"{data.audioDuration / 1000}s";
    }

    /// <summary>Opens the picture in full size.</summary>
    public void OnClickImage()
    {
        // Opens only once the row's own picture has loaded. The row shows the thumbnail, while the
        // sub-window gets the address of the full image.
        if (message is { imageSprite: not null } shown) UIManager.Instance.ShowSubPopWindow(
            UIDef.UIShowImage, args: shown.imageUrl, parent: Object.GetAbove<UISocialize>());
    }

    public void OnClickPlayVoice()
    {
        if (message is { voiceUrl.Length: > 0 } spoken && MediaPlayer.Instance.Create(spoken.voiceUrl) is { } player)
        {
            player.Start();
            ShowVoiceAnimation(player);
        }
    }

    /// <summary>Asks whether the player wants to withdraw a message that they have just sent.</summary>
    public void OnClickRevoke()
    {
        // Only the player's own messages qualify, and only with an id, by which the server finds
        // the message to withdraw.
        if (message is not { isSendMsg: true, messageId.Length: > 0 } own) return;
        UIManager.Instance.ShowSecondaryConfirm("", "撤回这条消息？",
        [
            new UIMsgSecondaryBtnItem.SecondaryItemData { BtnTxtInfo = "算了" },
            new UIMsgSecondaryBtnItem.SecondaryItemData
            {
                BtnTxtInfo = "撤回", OnBtnClickAction = () => ImManager.Instance.RevokeMessage(own)
            },
        ], UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);
    }

    /// <summary>Returns the size at which a message shows a picture. Pictures larger than 300 units are scaled down.</summary>
    internal static Vector2 ScalePictureToFit(float width, float height) =>
        new Vector2(width, height) / Math.Max(Math.Max(width, height) / LongestSide, 1);

    /// <summary>
    /// The account is read at dispatch, so the event names the conversation selected when a load
    /// ends, not when it began.
    /// </summary>
    private static void RefreshMessages() =>
        EventDispatcher.Instance.DispatchEvent(EventType.IMChatMessageUpdateNoMove, Sessions.CurrentSelectAccount);

    private void ShowVoiceAnimation(MessagePlayer? player)
    {
        // Set even when null, so that a callback still pending for an earlier recording no longer
        // matches.
        playing = player;
        voicePlaying.Object.IsActive = player is not null;
        if (player is null) return;
        voicePlaying.Play("ChatVoice");
        player.AddCompletedListener(_ =>
        {
            // Keep the animation if the row is playing another recording by now.
            if (IsAlive && playing == player) ShowVoiceAnimation(null);
        });
    }

    private void ShowSenderPortrait(ChatMsgData data)
    {
        // The player's own portrait comes from the app's account data, a friend's from the session
        // data. A sender without a session gets an empty url.
        var (account, url) = data.isSendMsg
            ? (HostAppInfo.Instance.account, DataManager.Instance.appIconUrl)
            : (data.sendMessageAccount, Sessions.GetDataUid(data.sendMessageAccount)?.HeadIconUrl ?? "");
        if (Sessions.GetOrLoadPortrait(account, url, RefreshMessages) is { } portrait) head.Sprite = portrait;
    }

    private float ShowTextAndGetHeight(string content)
    {
        text.Value = content;
        var size = text.Measure(TextWidth);
        text.Rect.Size = size;
        // The background is 60 wider and 55 higher than the text. Text 40 high gets a background
        // of 95 in a row of 145.
        textBack.Size = size + new Vector2(60, 55);
        return size.Y + 105;
    }

    private float ShowPictureAndGetHeight(ChatMsgData data)
    {
        picture.Sprite = data.imageSprite;
        if (data.imageSprite is { } sprite)
        {
            // A 600 by 400 sprite is divided by 2 and shown at 300 by 200, in a row 260 high. One
            // of 100 by 50 keeps its size, and as 50 + 60 is below DefaultHeight, the row gets
            // 173.
            picture.Rect.Size = pictureMask.Size = ScalePictureToFit(sprite.Width, sprite.Height);
            return Math.Max(pictureMask.Size.Y + 60, DefaultHeight);
        }
        // Until there is a sprite, the row holds an empty square of 300, which with the same
        // margin of 60 makes NoPictureHeight.
        pictureMask.Size = new Vector2(LongestSide);
        // The flag belongs to the message and not to the row, so it still holds after a refresh or
        // in another row.
        if (data.isImageRequested) return NoPictureHeight;
        // Request each picture only once, even if it can't be loaded.
        data.isImageRequested = true;
        MessageMedia.LoadPicture(data.imageThumbUrl, PicturePixels, loaded =>
        {
            data.imageSprite = loaded;
            // The refresh lets the row that now shows this message pick up the sprite. After a
            // failure there is nothing new to show.
            if (loaded is not null) RefreshMessages();
        });
        return NoPictureHeight;
    }

    private float ShowGiftAndGetHeight(ChatMsgData data)
    {
        giftText.Value = $"{data.giftName}x{data.giftNum}";
        MessageMedia.LoadPicture(data.giftIconUrl, PicturePixels, icon =>
        {
            // The icon isn't kept in the message data, so without this check a late one could
            // appear on a row that has moved on to another message.
            if (IsAlive && message == data && icon is not null) giftImage.Sprite = icon;
        });
        return GiftHeight;
    }
}
