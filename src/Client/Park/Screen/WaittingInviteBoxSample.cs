namespace Gallery;

public sealed class WaittingInviteBoxSample : Sample
{
    public void Usual() => WaittingInviteBox.ShowBox(null);
}
