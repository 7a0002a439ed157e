namespace Gallery;

public sealed class UIVisitParkSample : Sample
{
    public void Usual() => UIManager.Instance.ShowSubPopWindow(UIDef.UIVisitPark);

    public void NobodyThere()
    {
        Usual();
        var park = new ParkAddress("192.168.1.20");
        World.Current.FindFirst<UIVisitPark>()!.tip.Value = ParkConnection.ExplainConnectionProblem(null, park);
    }

    public void NoAddress()
    {
        Usual();
        var window = World.Current.FindFirst<UIVisitPark>()!;
        window.address.Value = "192.168 1.5";
        window.OnClickGo();
    }
}
