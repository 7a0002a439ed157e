using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>The chat unfolded over the main screen, to talk while the park goes on.</summary>
public sealed class MainWorldChat : Component
{
    public InputField input;
    public SceneObject minObj;

    public void Open()
    {
        minObj.IsActive = false;
        Object.IsActive = true;
        input.Focus();
    }

    public void OnClickSend()
    {
        if (input.Value.Length == 0) return;
        GameService.Instance.SendCSSceneChat(input.Value, ChatType.Scene, null, (_, _) => Util.ShowFlyText("发送失败", 0.5f));
        input.Value = "";
    }

    public void OnClickMin()
    {
        minObj.IsActive = true;
        Object.IsActive = false;
    }

    /// <summary>Enter sends; with nothing to send it goes back to the park.</summary>
    protected override void OnFrame()
    {
        if (!World.Input.Frame.Strokes.Contains(Key.Enter)) return;
        if (input.Value.Length == 0)
        {
            OnClickMin();
            return;
        }
        OnClickSend();
        input.Focus();
    }
}
