/*
 * Shows the window for visiting a friend's park in the gallery: as it opens, with a connection
 * problem, and after an invalid address.
 */
namespace Gallery;

public sealed class UIVisitParkSample : Sample
{
    public void ShowWindow() => UIManager.Instance.ShowSubPopWindow(UIDef.UIVisitPark);

    public void ShowUnreachablePark()
    {
        // This text is the longest one, because it includes a hint for owners.
        ClientSettings.Current.HostApp.OpenParkToFriends();
        ShowWindow();
        var park = new ParkAddress("203.0.113.10");
        // Written straight into the tip, so the text appears without any attempt to connect.
        World.Current.FindFirst<UIVisitPark>()!.tip.Value = ParkConnection.ExplainConnectionProblem(null, park);
    }

    public void ShowInvalidAddress()
    {
        ShowWindow();
        var window = World.Current.FindFirst<UIVisitPark>()!;
        // A space stands where a dot belongs. OnClickGo then handles it like a real click.
        window.address.Value = "192.168 1.5";
        window.OnClickGo();
    }
}
