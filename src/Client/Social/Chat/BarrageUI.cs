using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>A window where players write comments that fly over the stage, or turn off all comments.</summary>
public sealed class BarrageUI : UIPopWindow
{
    private const int MaxLength = 30;

    public Toggle toggle;
    public InputField input;
    public Text lengthText;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        toggle.SetWithoutEvent(BarrageDataManager.Instance.IsShow);
        toggle.Changed.Add(OnCommentsToggled);
        input.Changed.Add(_ => ShowCharacterCount());
        ShowCharacterCount();
        input.Focus();
    }

    public void SendMessage()
    {
        var text = input.Value;
        if (text.Length > MaxLength)
        {
            Util.ShowFlyText($"最多发送{MaxLength}字", 1);
            input.Focus();
            return;
        }
        if (text.Length > 0)
        {
            // The author sees their comment at once, so tell them if the server rejects it.
            GameService.Instance.SendCSSceneChat(text, ChatType.Normal, null, UIWorldChatPanel.ShowSendError);
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_STAGE_COMMENT, ("length", text.Length));
        }
        Close();
    }

    private static void OnCommentsToggled(bool isOn)
    {
        BarrageDataManager.Instance.IsShow = isOn;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_STAGE_COMMENT_SWITCH, ("switch", isOn ? "1" : "0"));
        // Hide the whole layer, so that comments that are already flying disappear, too.
        if (UIRoot.Instance.BulletComment is { } layer) layer.Transform.LocalScale = isOn ? Vector3.One : Vector3.Zero;
    }

    private void ShowCharacterCount()
    {
        lengthText.Value = $"{input.Value.Length}/{MaxLength}";
        lengthText.Style = input.Value.Length > MaxLength ? "bad" : "body";
    }
}
