/*
 * Shows the introduction before a match-three game in the gallery, by sending a running game whose
 * start still lies ahead.
 */
namespace Gallery;

public sealed class UISubGameEliminateStartSample : Sample
{
    /// <summary>
    /// Later than the one-second delay before the first highlight, so that a highlighted card can
    /// be seen.
    /// </summary>
    public override double SecondsUntilPicture => 1.6;

    public void ShowTwoPlayers() => Open(2);

    public void ShowFourPlayers() => Open(4);

    private static void Open(int playerCount)
    {
        var info = UISubGameEliminateSample.MakeInfo(playerCount);
        // Four seconds leave 2 seconds for the highlights after both delays.
        info.StartTime = TimeUtil.GetServerTimeStampToMilliseconds() + 4000;
        UISubGameEliminateSample.Show(info);
    }
}
