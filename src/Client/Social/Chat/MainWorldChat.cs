using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>The chat unfolded over the main screen, to talk while the park goes on.</summary>
public sealed class MainWorldChat : Component
{
    public InputField input;
    public SceneObject minObj;

    private int changedAt;

    /// <summary>One press of Enter opens it or closes it.</summary>
    internal bool HasJustChanged => World.Time.Frame <= changedAt;

    public void Open()
    {
        minObj.IsActive = false;
        Object.IsActive = true;
        changedAt = World.Time.Frame;
        input.Focus();
    }

    public void OnClickSend()
    {
        if (input.Value.Length == 0) return;
        GameService.Instance.SendCSSceneChat(input.Value, ChatType.Scene, null, (_, _) => Util.ShowFlyText("发送失败"));
        input.Value = "";
    }

    public void OnClickMin()
    {
        minObj.IsActive = true;
        Object.IsActive = false;
        changedAt = World.Time.Frame;
    }

    /// <summary>Enter sends; with nothing to send it goes back to the park. The field has lost the keys to it by now.</summary>
    protected override void OnAfterFrame()
    {
        var strokes = World.Input.Frame.Strokes;
        if (HasJustChanged || (!strokes.Contains(Key.Enter) && !strokes.Contains(Key.Escape))) return;
        if (input.Value.Length == 0 || strokes.Contains(Key.Escape))
        {
            OnClickMin();
            return;
        }
        OnClickSend();
        input.Focus();
    }
}
