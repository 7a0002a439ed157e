namespace Client;

public sealed partial class SelfPlayer
{
    private UIMsgSecondaryConfirm? leaveCarouselQuestion;

    /// <summary>
    /// When a seated player starts to walk, lets them leave the chessboard, or asks whether they want to get off the carousel.
    /// </summary>
    protected override void CheckParkPlayState()
    {
        if (Park is not { } park || !WantsToWalk()) return;
        if (park.IsPlayingGobang && !IsInBoardView)
        {
            park.QuitPlayGobang();
            return;
        }
        if (!IsCarried) return;
        var continueWalk = PauseWalk();
        if (park.IsPlayingCarousel) AskToLeaveCarousel(continueWalk);
    }

    /// <summary>Asks whether the player wants to get off the carousel.</summary>
    /// <param name="onLeft">Runs after they have got off.</param>
    public void AskToLeaveCarousel(Action? onLeft = null)
    {
        if (leaveCarouselQuestion.IsAlive()) return;
        leaveCarouselQuestion = SceneParkController.QueryQuitPlayCarousel(onLeft);
        AutoClose.When(leaveCarouselQuestion, () => Park is not { IsPlayingCarousel: true });
    }

    /// <summary>
    /// Returns whether the player wants to walk. If they have clicked a destination, and can leave their seat freely, they get up at once,
    /// and the result is false.
    /// </summary>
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
