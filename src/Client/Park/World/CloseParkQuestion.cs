namespace Client;

/// <summary>Stands on the question whether a player closes their park over the heads of their guests.</summary>
public sealed class CloseParkQuestion : Component
{
    internal static bool IsDue => ClientSettings.Current.HostApp.Guests.Count > 0;

    /// <summary>
    /// Asks a player who closes the window, as leaving does. Whoever closes it while that question is open has answered it, and so
    /// nothing that goes wrong in the game keeps the window open.
    /// </summary>
    /// <returns>Whether they have to answer now.</returns>
    public static bool AskBeforeClosing() =>
        IsDue && World.Current.FindAll<CloseParkQuestion>().Count == 0 && Ask(ClientSettings.Current.HostApp.Quit);

    internal static bool Ask(Action leave)
    {
        var question = string.Join('、', ClientSettings.Current.HostApp.Guests) + "还在你的乐园里，你离开后乐园就会关门。确认离开？";
        var box = UIManager.Instance.ShowMsgBox(question, "离开|取消", button =>
        {
            if (button is 0) leave();
        });
        return box?.Object.Add<CloseParkQuestion>() is not null;
    }
}
