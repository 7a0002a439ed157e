namespace Client;

public sealed partial class SelfPlayer
{
    private bool isAskedToLeave;

    /// <summary>Whoever wants to walk off a ride is asked first.</summary>
    protected override void CheckParkPlayState()
    {
        if (isAskedToLeave || moveVector == default || Park is not { } park) return;
        if (park.IsPlayingGobang && !IsInBoardView) park.QuitPlayGobang();
        if (!park.IsPlayingCarousel) return;
        isAskedToLeave = true;
        park.QueryQuitPlayCarousel(this, isLeaving =>
        {
            isAskedToLeave = false;
            if (isLeaving) jumpFlag = false;
        });
    }
}
