using ChatType = DefProto.CSSceneChat.Types.Type;

namespace Client;

/// <summary>A window for reading and writing messages in the scene's chat.</summary>
public sealed class UIWorldChatPanel : UISubPopWindow
{
    private const int DefaultMaxLength = 10;

    public InputField input;

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        var maxLength = TableManager.Instance.GetGlobalConfigList()?.FirstOrDefault()?.WorldChatLimitCount ?? DefaultMaxLength;
        input.MostLetters = maxLength;
        input.Value = WorldChatDataManager.Instance.Draft;
        input.Changed.Add(line =>
        {
            WorldChatDataManager.Instance.Draft = line;
            if (line.Length >= maxLength) Util.ShowFlyText($"最多输入{maxLength}字");
        });
        input.Focus();
    }

    public override void OnClosed()
    {
        base.OnClosed();
        EventDispatcher.Instance.DispatchEvent(EventType.WorldChatPanelClose);
    }

    /// <summary>Sends the message, and lets the player type the next one at once.</summary>
    public void OnClickSend()
    {
        SendText(input, ShowSendError);
        input.Focus();
    }

    /// <summary>Tells the player why their message wasn't sent.</summary>
    internal static void ShowSendError(string errorCode, string errorMessage)
    {
        var isForbidden = errorCode.Contains("OBE-019", StringComparison.Ordinal)
            || errorMessage.Contains("uncomfortable content", StringComparison.Ordinal);
        Util.ShowFlyText(isForbidden ? "不可发送违禁词汇！" : "发送失败");
    }

    /// <summary>Sends the text of a field, and restores it there if the server rejects it.</summary>
    internal static void SendText(InputField input, Action<string, string> onRejected)
    {
        var line = input.Value;
        if (line.Length == 0) return;
        input.Value = "";
        GameService.Instance.SendCSSceneChat(line, ChatType.Scene, null, (code, message) =>
        {
            if (input.IsAlive && input.IsEmpty) input.Value = line;
            onRejected(code, message);
        });
    }
}
