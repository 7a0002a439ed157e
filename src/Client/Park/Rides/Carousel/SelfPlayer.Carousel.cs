namespace Client;

public sealed partial class SelfPlayer
{
    private UIMsgSecondaryConfirm? leaveCarouselQuestion;

    /// <summary>Whoever wants to walk off a ride is asked first.</summary>
    protected override void CheckParkPlayState()
    {
        if (Park is not { } park || !WantsToWalk() || leaveCarouselQuestion.IsAlive()) return;
        if (park.IsPlayingGobang && !IsInBoardView) park.QuitPlayGobang();
        if (!park.IsPlayingCarousel) return;
        leaveCarouselQuestion = SceneParkController.QueryQuitPlayCarousel();
        QuestionEnd.When(leaveCarouselQuestion, () => Park is not { IsPlayingCarousel: true });
    }

    /// <summary>By a step, or by a click on something to go to. From many seats the player gets up for that, and goes there.</summary>
    private bool WantsToWalk()
    {
        if (!IsCarried || !IsFollowing()) return moveVector != default;
        if (ParkDataManager.Instance.IsSeated)
        {
            ParkDataManager.Instance.MoveInput();
            return false;
        }
        ClearTarget();
        return !NeedBackBoardView;
    }
}
