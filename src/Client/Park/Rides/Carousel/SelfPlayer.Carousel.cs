namespace Client;

public sealed partial class SelfPlayer
{
    private bool isAskedToLeave;

    /// <summary>Whoever wants to walk off a ride is asked first.</summary>
    protected override void CheckParkPlayState()
    {
        if (isAskedToLeave || moveVector == default) return;
        if (SceneMan.Instance.GetCurrentSceneController() is not SceneParkController { IsPlayingCarousel: true } park) return;
        isAskedToLeave = true;
        park.QueryQuitPlayCarousel(this, isLeaving =>
        {
            isAskedToLeave = false;
            if (isLeaving) jumpFlag = false;
        });
    }
}
