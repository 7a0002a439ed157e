namespace Client;

/// <summary>Explains the parkour race.</summary>
public sealed class UIParkourIntroduce : UIPopWindow
{
    public static void ShowParkourIntrocue(string title, string[] texts, string[] pictures, Action? onClose) =>
        UIManager.Instance.OpenPopWindow(UIDef.UIParkourIntroduce, callBack: onClose);
}
