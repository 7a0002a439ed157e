using System.Collections;
using Platform;

namespace Client;

/// <summary>Takes the player into the park of a friend, whose address they write down once.</summary>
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
        // Who clicks into the field before they paste has the new address beside the old one.
        var pasted = offered.Length > 0 ? ParkAddress.Read(address.Value.Replace(offered, ",")) : null;
        if ((pasted ?? ParkAddress.Read(address.Value)) is { } park) StartRoutine(Visit(park));
        else Stay("这个地址好像不对，请看看朋友发来的是什么。");
    }

    /// <summary>Looks for a friend's park, behind both of its ports.</summary>
    /// <param name="tell">Hears whom it has found there, as <see cref="TcpConnector.Recognise"/> has it, or why nobody.</param>
    public static IEnumerator Find(ParkAddress park, Action<string?, Exception?> tell)
    {
        using var limit = new CancellationTokenSource(ResourceManager.LongestWait);
        using var list = ResourceManager.RequestVersionConfig(Global.UrlOf(park.ContentServer));
        var door = TcpConnector.Recognise(park.Host, park.Port, limit.Token);
        while (!(list.IsDone && door.IsCompleted) && list.Problem is null && !door.IsFaulted) yield return null;
        if (list.HasSucceeded && door.IsCompletedSuccessfully) tell(door.Result, null);
        else tell(null, list.Problem ?? door.Exception);
    }

    /// <summary>Only who finds the friend's park gives up the place where they are.</summary>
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
        // Who is writing the next one already goes on.
        if (!address.IsFocused) AwaitAddress();
    }

    /// <summary>What is typed or pasted now takes the place of the address that stands there.</summary>
    private void AwaitAddress()
    {
        offered = address.Value;
        address.Focus();
        address.SelectAll();
    }
}
