using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>A window for sending comments that fly over the stage. Players can also hide all comments there.</summary>
public sealed class BarrageUI : UIPopWindow
{
    private const int MaxLength = 30;

    public Toggle toggle;
    public InputField input;
    public Text lengthText;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        toggle.SetSilently(BarrageDataManager.Instance.IsShow);
        toggle.Changed.Add(OnCommentsToggled);
        input.Changed.Add(_ => ShowLength());
        ShowLength();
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
            // If the server rejects the comment, tell its author, because they still see it fly over the stage.
            GameService.Instance.SendCSSceneChat(text, ChatType.Normal, null, UIWorldChatPanel.ShowRefusal);
            TrackPointManager.TrackPoint(TrackPointManager.EVENT_STAGE_COMMENT, ("length", text.Length));
        }
        Close();
    }

    private static void OnCommentsToggled(bool isOn)
    {
        BarrageDataManager.Instance.IsShow = isOn;
        TrackPointManager.TrackPoint(TrackPointManager.EVENT_STAGE_COMMENT_SWITCH, ("switch", isOn ? "1" : "0"));
        // Hide the comments that are already flying. They continue if the player shows them again.
        if (UIRoot.Instance.BulletComment is { } layer) layer.Transform.LocalScale = isOn ? Vector3.One : Vector3.Zero;
    }

    private void ShowLength()
    {
        lengthText.Value = $"{input.Value.Length}/{MaxLength}";
        lengthText.Style = input.Value.Length > MaxLength ? "bad" : "body";
    }
}
