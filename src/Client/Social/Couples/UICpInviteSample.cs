/*
 * Opens the partner invitation window in the gallery for player 1, with a price of 1314 or for
 * free, after adding two players to look up.
 */
using DefProto;

namespace Gallery;

public sealed class UICpInviteSample : Sample
{
    public void ShowWithPrice() => Open(1314);

    public void ShowForFree() => Open(0);

    private static void Open(long price)
    {
        Crowd.AddPlayers(2);
        UIManager.Instance.OpenPopWindow(UIDef.UICpInvite, args: new SCCoupleLevelDetail { TargetUid = 1, Price = price });
    }
}
