/*
 * Opens WaittingInviteBox in the gallery with null as its argument.
 */
namespace Gallery;

public sealed class WaittingInviteBoxSample : Sample
{
    public void ShowWindow() => WaittingInviteBox.ShowBox(null);
}
