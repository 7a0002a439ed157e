namespace Client;

/// <summary>Marks the message box that asks an owner whether to close their park while guests are in it.</summary>
public sealed class CloseParkQuestion : Component
{
    internal static bool HasGuests => ClientSettings.Current.HostApp.Guests.Count > 0;

    /// <summary>
    /// Asks an owner with guests once whether to close the park. Returns whether the window must stay open until they answer.
    /// </summary>
    public static bool TryAskBeforeClosingWindow() =>
        HasGuests && World.Current.FindAll<CloseParkQuestion>().Count == 0 && TryAskOwner(ClientSettings.Current.HostApp.Quit);

    internal static bool TryAskOwner(Action onConfirmed)
    {
        var question = string.Join('、', ClientSettings.Current.HostApp.Guests) + "还在你的乐园里，你离开后乐园就会关门。确认离开？";
        var box = UIManager.Instance.ShowMsgBox(question, "离开|取消", button =>
        {
            if (button is 0) onConfirmed();
        });
        return box?.Object.Add<CloseParkQuestion>() is not null;
    }
}
