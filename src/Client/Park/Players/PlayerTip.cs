namespace Client;

/// <summary>The tag above a player's head. It shows their name, their emoji and what they carry.</summary>
[RunsAt(RunsAtAttribute.AfterCamera)]
public sealed partial class PlayerTip : AdvanceComponent
{
    internal const float MaxTipDistance = 15;

    public SceneObject content;
    public SceneObject emojiPanel;
    public SceneObject resourcePanel;
    public Image imageEmoji;
    public Text nameText;
    public NameTag tag;
    public Text titleText;
    public Text textApple;
    public Text textWorm;
    public SceneObject hornObj;

    private Player player;
    private int emojiID = -1;
    private int specialEmojiID;
    private long specialEmojiEndTime;
    private int appleShowNum = -1;
    private int bugShowNum = -1;
    private TableEmoji? emojiConfig;
    private float emojiTime;
    private bool hasSendFinalEmoji;

    public void InitData(Player player)
    {
        this.player = player;
        tag.IsOwn = player.isSelf;
        SetPlayerTitle();
        HideEmoji();
        UpdateResource(0, 0);
    }

    public void SetPlayerTitle()
    {
        var title = player.playerData.titile;
        titleText.Value = title.Length == 0 ? "" : $"【{title}】";
        titleText.Object.IsActive = title.Length > 0;
        nameText.Value = player.playerData.nick_name;
    }

    /// <summary>Moves the tag to where the camera now sees the player's head.</summary>
    public void UpdateTip()
    {
        if (World.Visuals.MainCamera is not { } camera) return;
        var head = player.GetAvatarHeadObj()?.Transform.Position ?? player.Transform.Position;
        var point = head + new Vector3(0, 0.2f, 0);
        var center = CameraController.Instance?.GetCurrentCameraCenter() ?? camera.Transform.Position;
        // Hide the tag if the player isn't visible. Otherwise, the name would hang in the air.
        var visible = camera.IsPointInFront(point) && !IsHiddenForCeremony()
            && camera.Obstacles?.IsFadedOut(player.Object) != true
            && (Vector3.Distance(head, center) < MaxTipDistance || DataManager.Instance.IsPlayerOnStage(player.playerData.uid));
        tag.MoveAboveHead(camera, point, visible);
        // Update the player's own tag even if it is hidden, because it also rolls the player's dice.
        if (visible || player.isSelf) UpdateContent();
    }

    /// <summary>Runs after all characters and the camera have moved.</summary>
    protected override void OnAfterFrame() => UpdateTip();

    /// <summary>Shows an emoji for a while, instead of the one that the player has chosen.</summary>
    public void ShowSpecialEmoji(int emojiID, int durationMilliseconds)
    {
        specialEmojiID = emojiID;
        specialEmojiEndTime = TimeUtil.GetServerTimeStampToMilliseconds_FromCache() + durationMilliseconds;
    }

    /// <summary>Shows whether this player is speaking in the local player's voice channel.</summary>
    public void GuestVoiceAvailable(bool isSpeaking) => hornObj.IsActive = isSpeaking;

    /// <summary>Returns whether to hide the tag. During the local player's own ceremony, only the couple's names are shown.</summary>
    private bool IsHiddenForCeremony() => !player.IsInCpFlow && GameManager.Instance.selfPlayer is { IsInCpFlow: true };

    public void ShowItemChangeEffect(int itemType, int count)
    {
        if (!content.IsActive) return;
        Sound(itemType == 2 ? "worm" : count > 0 ? "item_in" : "item_out");
        if (LoadRisingEffect<ItemChangeTipController>(UIDef.UIItemChangeTip) is { } tip)
            tip.Show($"UI/Common/Textures/img_icon_item_{itemType}", count, GetTopOfTag());
    }

    public void ShowScoreIncEffect()
    {
        if (!content.IsActive) return;
        Sound("point");
        LoadRisingEffect<ScoreIncTipController>(UIDef.UIScoreIncTip)?.Show(GetTopOfTag());
    }

    /// <summary>Loads an effect that rises above the player's head, or returns null if something hides the player.</summary>
    private T? LoadRisingEffect<T>(string path) where T : Component
    {
        if (tag.IsBehindOthers || ResourceManager.Instance.LoadSceneObject(path)?.Get<T>() is not { } effect) return null;
        // Put the effect on the same layer as the tags, so that it doesn't cover windows.
        effect.Object.SetParent(Object.Parent);
        return effect;
    }

    /// <summary>Returns the top of the tag, where rising effects don't cover its text.</summary>
    private Vector3 GetTopOfTag()
    {
        var rect = content.Get<UIRect>()!;
        return World.Ui.ToWorld(rect.ToSurface(rect.Corner + rect.Actual * new Vector2(0.5f, 1)));
    }

    private void Sound(string soundName) => SoundManager.Instance.Play(soundName, MaxTipDistance, player.Transform.Position);

    private void UpdateContent()
    {
        var data = player.playerData;
        UpdateResource(data.appleNum, player.isSelf ? data.bugNum : 0);
        var now = TimeUtil.GetServerTimeStampToMilliseconds_FromCache();
        if (specialEmojiID > 0 && specialEmojiEndTime > now) ShowEmoji(specialEmojiID);
        else if (data.emoji > 0 && data.emojiEndTime > now) ShowEmoji(data.emoji);
        else if (emojiID > 0) HideEmoji();
        if (emojiConfig?.ImagePaths is not { Length: > 1 } frames) return;
        emojiTime += World.Time.Delta;
        var speed = emojiConfig.AnimSpeed == 0 ? 5 : emojiConfig.AnimSpeed;
        Util.LoadAndSetImageSprite(imageEmoji, frames[(int)(emojiTime * speed) % frames.Length]);
        if (player.isSelf) SendDiceResult(emojiConfig);
    }

    /// <summary>Chooses a random result for the player's dice, and sends it to all players.</summary>
    private void SendDiceResult(TableEmoji dice)
    {
        if (hasSendFinalEmoji || !dice.ShowEmojiAfterAnim || emojiTime <= dice.AnimTime || dice.EmojiIDs is not { Length: > 0 } faces)
            return;
        hasSendFinalEmoji = true;
        GameService.Instance.SendEmoji(faces[World.Random.Next(faces.Length)]);
    }

    private void ShowEmoji(int newEmojiId)
    {
        if (newEmojiId == emojiID) return;
        emojiID = newEmojiId;
        emojiTime = 0;
        hasSendFinalEmoji = false;
        emojiConfig = TableManager.Instance.GetEmojiByID(newEmojiId);
        emojiPanel.IsActive = emojiConfig is not null;
        Util.LoadAndSetImageSprite(imageEmoji, emojiConfig?.ImagePaths?.FirstOrDefault());
    }

    private void HideEmoji()
    {
        emojiID = -1;
        emojiConfig = null;
        emojiPanel.IsActive = false;
    }

    private void UpdateResource(int appleNum, int bugNum)
    {
        if (appleNum == appleShowNum && bugNum == bugShowNum) return;
        (appleShowNum, bugShowNum) = (appleNum, bugNum);
        resourcePanel.IsActive = appleNum > 0 || bugNum > 0;
        Show(textApple, appleNum);
        Show(textWorm, bugNum);

        static void Show(Text text, int count)
        {
            text.Object.Parent!.IsActive = count > 0;
            text.Value = $"x{count}";
        }
    }
}
