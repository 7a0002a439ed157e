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
        SelectAddress();
    }

    public void OnClickGo()
    {
        // If the player has pasted a new address next to the old one, ignore the old one.
        var pasted = offered.Length > 0 ? ParkAddress.FindIn(address.Value.Replace(offered, ",")) : null;
        if ((pasted ?? ParkAddress.FindIn(address.Value)) is { } park) StartRoutine(VisitPark(park));
        else ShowFailure("这个地址好像不对，请看看朋友发来的是什么。");
    }

    /// <summary>Checks whether a friend's park can be reached.</summary>
    /// <param name="onFinished">Receives the identity of the park's server, or the reason why the park can't be reached.</param>
    public static IEnumerator FindPark(ParkAddress park, Action<string?, Exception?> onFinished)
    {
        using var limit = new CancellationTokenSource(ResourceManager.ListTimeout);
        using var versionRequest = ResourceManager.RequestVersionConfig(park);
        var serverRequest = TcpConnector.IdentifyServer(park.Host, park.Port, limit.Token);
        while (!(versionRequest.IsDone && serverRequest.IsCompleted) && versionRequest.Problem is null && !serverRequest.IsFaulted)
            yield return null;
        if (versionRequest.HasSucceeded && serverRequest.IsCompletedSuccessfully) onFinished(serverRequest.Result, null);
        // The server has answered, but it has no list. Earlier versions need a second port for that.
        else if (serverRequest.IsCompletedSuccessfully) onFinished(null, new NoAnswerException($"{park}"));
        else onFinished(null, versionRequest.Problem ?? serverRequest.Exception);
    }

    /// <summary>Takes the player to a friend's park. If the park isn't found, they stay where they are.</summary>
    private IEnumerator VisitPark(ParkAddress park)
    {
        offered = address.Value = $"{park}";
        go.IsInteractable = false;
        tip.Value = "正在找朋友的乐园……";
        return FindPark(park, (reached, problem) =>
        {
            go.IsInteractable = true;
            if (reached is null) ShowFailure(ParkConnection.ExplainConnectionProblem(problem, park));
            else if (ClientSettings.Current.HostApp.GetMessageIfOwnPark(reached, park) is { } own) ShowFailure(own);
            else
            {
                tip.Value = "";
                ClientSettings.Preferences.Set(AddressKey, $"{park}");
                GameManager.Instance.LeavePark(() => ClientSettings.Current.HostApp.VisitPark(park));
            }
        });
    }

    private void ShowFailure(string reason)
    {
        tip.Value = reason;
        // Don't select the text while the player is already typing another address.
        if (!address.IsFocused) SelectAddress();
    }

    /// <summary>Selects the address in the text field, so that typing or pasting replaces it.</summary>
    private void SelectAddress()
    {
        offered = address.Value;
        address.Focus();
        address.SelectAll();
    }
}
