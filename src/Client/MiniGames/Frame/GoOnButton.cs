namespace Client;

/// <summary>
/// Stands in an offer for the button that leads on from the result behind it: nobody has to refuse a present first, and then
/// look for the way.
/// </summary>
public sealed class GoOnButton : Component
{
    public Button button;
    public Text label;

    private UISubPopWindow Offer => Get<UISubPopWindow>()!;

    private Button? Way => Offer.Below?.Get<RoundEnding>()?.WayOn;

    public void OnClickGoOn()
    {
        if (Way is not { } way) return;
        Offer.Close();
        way.Invoke();
    }

    protected override void OnFrame()
    {
        var way = Way;
        button.Object.IsActive = way is not null;
        label.Value = way?.Object.GetBelow<Text>(inactiveToo: true)?.Value ?? "";
    }
}
