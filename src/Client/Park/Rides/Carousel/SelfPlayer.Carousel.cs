namespace Client;

public sealed partial class SelfPlayer
{
    private UIMsgSecondaryConfirm? leaveCarouselQuestion;

    /// <summary>Whoever wants to walk off a ride is asked first.</summary>
    protected override void CheckParkPlayState()
    {
        if (Park is not { } park || !WantsToWalk()) return;
        if (park.IsPlayingGobang && !IsInBoardView)
        {
            park.QuitPlayGobang();
            return;
        }
        if (!IsCarried) return;
        var goOn = TakeWay();
        if (park.IsPlayingCarousel) AskToGetOff(goOn);
    }

    /// <summary>Asks whoever rides on the carousel whether they want to leave it, for what they do <paramref name="then"/>.</summary>
    public void AskToGetOff(Action? then = null)
    {
        if (leaveCarouselQuestion.IsAlive()) return;
        leaveCarouselQuestion = SceneParkController.QueryQuitPlayCarousel(then);
        AutoClose.When(leaveCarouselQuestion, () => Park is not { IsPlayingCarousel: true });
    }

    /// <summary>By a step, or by a click on something to go to: who gets up for that goes there.</summary>
    private bool WantsToWalk()
    {
        if (!IsCarried || !IsFollowing()) return moveVector != default;
        if (ParkDataManager.Instance.IsSeated)
        {
            ParkDataManager.Instance.MoveInput();
            return false;
        }
        if (NeedBackBoardView) ClearTarget();
        return IsFollowing();
    }
}
