namespace Client;

public sealed partial class SelfPlayer
{
    private UIMsgSecondaryConfirm? leaveCarouselQuestion;

    /// <summary>Whoever wants to walk off a ride is asked first.</summary>
    protected override void CheckParkPlayState()
    {
        if (leaveCarouselQuestion.IsAlive() || moveVector == default || Park is not { } park) return;
        if (park.IsPlayingGobang && !IsInBoardView) park.QuitPlayGobang();
        if (!park.IsPlayingCarousel) return;
        leaveCarouselQuestion = SceneParkController.QueryQuitPlayCarousel();
        QuestionEnd.When(leaveCarouselQuestion, () => Park is not { IsPlayingCarousel: true });
    }
}
