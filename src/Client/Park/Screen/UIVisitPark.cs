using System.Collections;
using Platform;

namespace Client;

/// <summary>A window where the player enters the address of a friend's park to visit it. The address is saved for the next visit.</summary>
public sealed class UIVisitPark : UISubPopWindow
{
    private const string AddressKey = "friendPark";

    public InputField address;
    public Text tip;
    public Button go;

    private string offered = "";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        address.Value = ClientSettings.Preferences.Get(AddressKey) ?? "";
        AwaitAddress();
    }

    public void OnClickGo()
    {
        // If the player has pasted a new address next to the old one, remove the old one.
        var pasted = offered.Length > 0 ? ParkAddress.Read(address.Value.Replace(offered, ",")) : null;
        if ((pasted ?? ParkAddress.Read(address.Value)) is { } park) StartRoutine(Visit(park));
        else Stay("这个地址好像不对，请看看朋友发来的是什么。");
    }

    /// <summary>Checks whether a friend's park can be reached on both of its ports.</summary>
    /// <param name="tell">Receives the result of <see cref="TcpConnector.Recognise"/>, or the reason why the park can't be reached.</param>
    public static IEnumerator Find(ParkAddress park, Action<string?, Exception?> tell)
    {
        using var limit = new CancellationTokenSource(ResourceManager.LongestWait);
        using var list = ResourceManager.RequestVersionConfig(Global.UrlOf(park.ContentServer));
        var door = TcpConnector.Recognise(park.Host, park.Port, limit.Token);
        while (!(list.IsDone && door.IsCompleted) && list.Problem is null && !door.IsFaulted) yield return null;
        if (list.HasSucceeded && door.IsCompletedSuccessfully) tell(door.Result, null);
        else tell(null, list.Problem ?? door.Exception);
    }

    /// <summary>Takes the player to a friend's park. If the park isn't found, they stay where they are.</summary>
    private IEnumerator Visit(ParkAddress park)
    {
        offered = address.Value = $"{park}";
        go.IsInteractable = false;
        tip.Value = "正在找朋友的乐园……";
        return Find(park, (reached, problem) =>
        {
            go.IsInteractable = true;
            if (reached is null) Stay(ParkConnection.Explain(problem, park));
            else if (ClientSettings.Current.HostApp.GreetOwner(reached) is { } own) Stay(own);
            else
            {
                tip.Value = "";
                ClientSettings.Preferences.Set(AddressKey, $"{park}");
                GameManager.Instance.Leave(() => ClientSettings.Current.HostApp.Visit(park));
            }
        });
    }

    private void Stay(string reason)
    {
        tip.Value = reason;
        // Don't select the text while the player is already typing another address.
        if (!address.IsFocused) AwaitAddress();
    }

    /// <summary>Selects the address in the text field, so that typing or pasting replaces it.</summary>
    private void AwaitAddress()
    {
        offered = address.Value;
        address.Focus();
        address.SelectAll();
    }
}
